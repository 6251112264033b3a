#pragma once

#include "core/text/NyStringUtils.h"

#include <map>

// Finds many items of a list by their texts, without case. Of equal ones the first is found, unless the text
// is exactly that of one whose case matters.
class NyTextIndex {
public:
    template <class Items>
    explicit NyTextIndex(const Items& items)
    {
        for (int i = 0; i < items.Count(); ++i)
            entries.emplace(items[i]->GetText(), Entry{i, items[i]->CaseMatters()});
    }

    // -1 when there is none, and for an empty text.
    int Find(const NyString& text) const
    {
        const auto [first, end] = entries.equal_range(text);
        if (text.IsEmpty() || first == end)
            return -1;
        const auto exact = std::find_if(
            first, end, [&](const auto& entry) { return entry.second.caseMatters && entry.first == text; });
        return (exact != end ? exact : first)->second.index;
    }

private:
    struct IsBefore {
        bool operator()(const NyString& a, const NyString& b) const
        {
            return NyStringUtils::CompareNoCase(a, b) < 0;
        }
    };
    struct Entry {
        int index;
        bool caseMatters;
    };
    std::multimap<NyString, Entry, IsBefore> entries;
};

// The same for one search.
template <class Items>
int FindByText(const Items& items, const NyString& text)
{
    int alike = -1;
    for (int i = 0; i < items.Count() && !text.IsEmpty(); ++i) {
        const NyString own = items[i]->GetText();
        if (NyStringUtils::CompareNoCase(own, text) != 0)
            continue;
        if (!items[i]->CaseMatters() || own == text)
            return i;
        if (alike < 0)
            alike = i;
    }
    return alike;
}
