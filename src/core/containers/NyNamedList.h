#pragma once

#include "core/containers/NyKeyed.h"
#include "core/containers/NyList.h"

#include <memory>
#include <utility>

// A list whose elements have names, or numbers as keys. Names compare without case. BinarySearch and
// InsertSorted need a sorted list.
template <class T, class Key = NyString>
class NyNamedList : public NyList<T> {
public:
    using NyList<T>::NyList;
    using NyList<T>::Sort;

    // -1 when there is none.
    int Find(const Key& key) const
    {
        for (int i = 0; i < this->Count(); ++i) {
            if (CompareAt(i, key) == 0)
                return i;
        }
        return -1;
    }

    // Any of those with an equal key, or -1.
    int BinarySearch(const Key& key) const
    {
        int first = 0;
        int last = this->Count() - 1;
        while (first <= last) {
            const int middle = first + (last - first) / 2;
            const int order = CompareAt(middle, key);
            if (order == 0)
                return middle;
            if (order < 0)
                first = middle + 1;
            else
                last = middle - 1;
        }
        return -1;
    }

    // The new element goes before those with an equal key. Returns its index.
    int InsertSorted(T item)
    {
        int first = 0;
        int last = this->Count();
        while (first < last) {
            const int middle = first + (last - first) / 2;
            if (CompareAt(middle, NyKeyOf(item)) < 0)
                first = middle + 1;
            else
                last = middle;
        }
        return this->Insert(first, std::move(item));
    }

    void Sort() { Sort(0, this->Count() - 1); }
    void Sort(int first, int last)
    {
        Sort(first, last, [](const T& a, const T& b) { return NyCompareKeys(NyKeyOf(a), NyKeyOf(b)); });
    }

private:
    int CompareAt(int index, const Key& key) const { return NyCompareKeys(NyKeyOf((*this)[index]), key); }
};

// Owns its objects: removing one deletes it, Take hands it over.
template <class T>
using NyObjectList = NyNamedList<std::unique_ptr<T>>;

template <class Key, class Value>
inline constexpr bool NyMovesAsBytes<NyKeyedValue<Key, Value>> = NyMovesAsBytes<Key>&& NyMovesAsBytes<Value>;

using NyStringIntList = NyNamedList<NyKeyedValue<NyString, int>>;
using NyStringPairList = NyNamedList<NyKeyedValue<NyString, NyString>>;
using NySortedPairList = NyNamedList<NyKeyedValue<int, int>, int>;
