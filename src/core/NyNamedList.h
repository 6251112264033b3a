#pragma once

#include "core/NyList.h"
#include "core/NyStringUtils.h"

#include <memory>

// The text by which a list finds and sorts an element: the string itself, or the `key` or `name` of a record,
// of an object, or of what a pointer points to.
template <class T>
const NyString& NyNameOf(const T& item)
{
    if constexpr (std::is_same_v<T, NyString>)
        return item;
    else if constexpr (requires { item.key; })
        return item.key;
    else if constexpr (requires { item.name; })
        return item.name;
    else
        return NyNameOf(*item);
}

// A list whose elements have names. Names compare without case. BinarySearch and InsertSorted need a sorted
// list.
template <class T>
class NyNamedList : public NyList<T> {
public:
    using NyList<T>::NyList;

    // -1 when there is none.
    int Find(const NyString& name) const
    {
        for (int i = 0; i < this->Count(); ++i) {
            if (CompareAt(i, name) == 0)
                return i;
        }
        return -1;
    }

    int BinarySearch(const NyString& name) const
    {
        const int index = LowerBound(name);
        return index < this->Count() && CompareAt(index, name) == 0 ? index : -1;
    }

    // The new element goes before those with an equal name. Returns its index.
    int InsertSorted(T item)
    {
        const int index = LowerBound(NyNameOf(item));
        return this->Insert(index, std::move(item));
    }

    void Sort();

private:
    int CompareAt(int index, const NyString& name) const
    {
        return NyStringUtils::CompareNoCase(NyNameOf((*this)[index]), name);
    }

    // The index of the first element whose name is not below the given one.
    int LowerBound(const NyString& name) const
    {
        int first = 0;
        int last = this->Count();
        while (first < last) {
            const int middle = first + (last - first) / 2;
            if (CompareAt(middle, name) < 0)
                first = middle + 1;
            else
                last = middle;
        }
        return first;
    }
};

// Owns its objects: removing one deletes it, Take hands it over.
template <class T>
using NyObjectList = NyNamedList<std::unique_ptr<T>>;
