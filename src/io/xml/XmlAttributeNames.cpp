/*
 * Keeps the attribute names seen so far as a tree of steps, in which a path from a start spells
 * out one order of names. StartElement has to come first; then each name moves `current` one step
 * on, through SkipKnown or Add, and FinishElement turns the values into sorted attributes. The
 * sorted names are worked out once for each step where an element ends.
 */
#include "io/xml/XmlAttributeNames.h"

#include <algorithm>

void XmlAttributeNames::StartElement(const NyString& elementName)
{
    constexpr std::size_t MostSteps = 1000;
    if (steps.size() > MostSteps) {
        // The starts go first, as they point into `steps`. Finished elements keep their names
        // through the shared pointer.
        starts = {};
        steps.clear();
    }
    start = &starts[elementName[0] % starts.size()];
    current = start;
}

void XmlAttributeNames::Add(const NyString& name)
{
    const auto known = std::ranges::find(current->following, name, &Step::name);
    if (known != current->following.end()) {
        current = *known;
        return;
    }
    constexpr std::size_t MostFollowing = 8;
    Step& step = *steps.emplace_back(std::make_unique<Step>());
    step.name = name;
    step.assignment = name.ToUTF8String() + '=';
    step.previous = current;
    step.place = current->place + 1;
    // Beyond eight followers a step serves only the current element and is not found again.
    if (current->following.size() < MostFollowing)
        current->following.push_back(&step);
    current = &step;
}

NyXmlAttributes XmlAttributeNames::FinishElement(NyStringList values)
{
    start->lastCount = values.Count();
    if (values.IsEmpty())
        return {};
    if (!current->sortedNames)
        SortNames();
    if (current->places.empty())
        return {current->sortedNames, std::move(values)};
    NyStringList sortedValues;
    sortedValues.Reserve(values.Count());
    // For <e b="1" a="2"/> the places are 1, 0, so the values become 2, 1.
    for (const int place : current->places)
        sortedValues.Append(std::move(values[place]));
    return {current->sortedNames, std::move(sortedValues)};
}

// Of equal names the last comes first.
void XmlAttributeNames::SortNames()
{
    std::vector<const Step*> sorted;
    // Collected from the last name back to the first; the stable sort keeps that order among equal
    // names.
    for (const Step* step = current; step != start; step = step->previous)
        sorted.push_back(step);
    std::ranges::stable_sort(sorted,
        [](const Step* a, const Step* b) { return NyStringUtils::CompareNoCase(a->name, b->name) < 0; });

    NyStringList names;
    names.Reserve(std::ssize(sorted));
    for (const Step* const step : sorted) {
        names.Append(step->name);
        current->places.push_back(step->place);
    }
    // Empty places tell FinishElement that the values can stay in their order.
    if (std::ranges::is_sorted(current->places))
        current->places.clear();
    current->sortedNames = std::make_shared<const NyStringList>(std::move(names));
}
