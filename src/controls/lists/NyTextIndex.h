#pragma once

#include "core/text/NyStringUtils.h"

#include <map>

// Finds many items of a list by their texts, without case. Of equal ones the first is found.
class NyTextIndex {
public:
    template <class Items>
    explicit NyTextIndex(const Items& items)
    {
        for (int i = 0; i < items.Count(); ++i)
            indexes.emplace(items[i]->GetText(), i);
    }

    // -1 when there is none, and for an empty text.
    int Find(const NyString& text) const
    {
        const auto found = indexes.find(text);
        return text.IsEmpty() || found == indexes.end() ? -1 : found->second;
    }

private:
    struct IsBefore {
        bool operator()(const NyString& a, const NyString& b) const
        {
            return NyStringUtils::CompareNoCase(a, b) < 0;
        }
    };
    std::map<NyString, int, IsBefore> indexes;
};

// The same for one search.
template <class Items>
int FindByText(const Items& items, const NyString& text)
{
    for (int i = 0; i < items.Count() && !text.IsEmpty(); ++i) {
        if (NyStringUtils::CompareNoCase(items[i]->GetText(), text) == 0)
            return i;
    }
    return -1;
}
