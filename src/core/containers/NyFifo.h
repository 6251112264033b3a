#pragma once

#include <cstddef>
#include <utility>
#include <vector>

// First in, first out. It keeps its storage: once it has grown, steady use allocates nothing.
template <class T>
class NyFifo {
public:
    bool IsEmpty() const { return first == items.size(); }
    auto begin() { return items.begin() + static_cast<std::ptrdiff_t>(first); }
    auto end() { return items.end(); }

    void Append(T item)
    {
        if (items.size() == items.capacity() && first > items.size() / 2)
            DropTaken();
        items.push_back(std::move(item));
    }

    // The oldest one. There must be one.
    T Take()
    {
        T item = std::move(items[first++]);
        if (IsEmpty())
            Clear();
        return item;
    }

    // Returns the place of the next one.
    auto Remove(typename std::vector<T>::iterator place) { return items.erase(place); }

    void RemoveAll(const T& item)
    {
        DropTaken();
        std::erase(items, item);
    }

    void Clear()
    {
        items.clear();
        first = 0;
    }

private:
    void DropTaken()
    {
        items.erase(items.begin(), begin());
        first = 0;
    }

    std::vector<T> items;
    std::size_t first = 0;
};
