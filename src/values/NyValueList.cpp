/*
 * Treats an index into a list of names as a value with one step for each name. Typed names, places
 * and steps all become an index, which Replace brings into the list and writes only when it
 * differs.
 */
#include "values/NyValueList.h"

#include "core/Rounding.h"
#include "core/text/NyCharFilter.h"
#include "io/xml/NyXmlItem.h"

NyValueList::NyValueList(NyValueBinding<int> edited, NyStringList choices)
    : names(std::move(choices))
    , variable(std::move(edited))
{
    Clamp();
    defaultIndex = Get();
}

const NyCharFilter::Interface& NyValueList::GetCharFilter() const
{
    return NyCharFilter::AllFilter;
}

double NyValueList::GetNormalised() const
{
    // With a single name the division would be by 0.
    return names.Count() < 2 ? 0 : static_cast<double>(Get()) / (names.Count() - 1);
}

NyString NyValueList::NameOf(int index) const
{
    return index >= 0 && index < names.Count() ? names[index] : NyString();
}

int NyValueList::IndexAt(double place) const
{
    // With four names a place of 0.5 gives 1.5, and so index 2.
    return static_cast<int>(RoundHalfUp(std::max(0.0, std::min(1.0, place)) * (names.Count() - 1)));
}

bool NyValueList::Clamp()
{
    const int held = Get();
    return Replace(held, held);
}

// Another thread may have changed the variable since it was read: what has not changed is never written back.
bool NyValueList::Replace(int before, int index)
{
    // The 0 has to come last: the highest index of an empty list is -1.
    index = std::max(std::min(index, names.Count() - 1), 0);
    if (index == before)
        return false;
    variable.Set(index);
    return Get() != before;
}

bool NyValueList::StepBy(int amount)
{
    // Cut before the sum, so that a huge amount does not overflow it.
    return Assign(Get() + std::clamp(amount, -names.Count(), names.Count()));
}

bool NyValueList::Parse(const NyString& text)
{
    const int index = FindName(text);
    return index >= 0 && Assign(index);
}

void NyValueList::Load(const NyXmlItem& item)
{
    NyStorable::Load(item);
    Clamp();
}

void NyValueList::LoadDefinition(const NyXmlItem& item)
{
    key = item.GetAttribute("id", key);
    // A value without a default becomes the default too. With both, SetDefault goes back to the
    // default, not to the value.
    const bool hasDefault = item.HasAttribute("default");
    if (hasDefault) {
        Parse(item.GetAttribute());
        defaultIndex = Get();
    }
    if (!item.HasAttribute("value"))
        return;
    Parse(item.GetAttribute());
    if (!hasDefault)
        defaultIndex = Get();
}
