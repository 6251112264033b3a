#pragma once

#include "io/xml/NyTextSource.h"
#include "io/xml/NyXmlAttributes.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

// Remembers in which order the attributes of a document's elements had their names. Most elements are like
// one before them: their names need not be read and sorted again, and are shared.
class XmlAttributeNames {
public:
    void StartElement(const NyString& elementName);
    // As many as the last element of that kind had.
    int GetExpectedCount() const { return start->lastCount; }
    // Takes the next name from the source, when it has stood at this place before.
    bool SkipKnown(NyTextSource& source)
    {
        for (Step* const step : current->following) {
            if (source.Skip(step->assignment)) {
                current = step;
                return true;
            }
        }
        return false;
    }
    void Add(const NyString& name);
    // The values stand in the order of the names.
    NyXmlAttributes FinishElement(NyStringList values);

private:
    // A name behind those before it. After <e a="" b=""/> and <e a="" c=""/> the step a is followed by b and
    // c.
    struct Step {
        NyString name;
        std::string assignment; // the name in the markup, and the '=' behind it
        const Step* previous = nullptr;
        int place = -1; // among the attributes
        std::vector<Step*> following;
        // The names up to this one, when an element has ended here, and the places that they had if these are
        // not in order.
        NyXmlAttributes::SharedNames sortedNames;
        std::vector<int> places;
    };
    struct Start : Step {
        int lastCount = 0;
    };

    void SortNames();

    std::vector<std::unique_ptr<Step>> steps;
    std::array<Start, 64> starts; // by the first letter of the element's name
    Start* start = nullptr;
    Step* current = nullptr;
};
