#pragma once

#include "core/NyException.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <initializer_list>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>

// Whether a value may be moved to another address byte by byte. True of plain data, and of a class whose
// objects never point into themselves and that says so here.
template <class T>
inline constexpr bool NyMovesAsBytes = std::is_trivially_copyable_v<T>;
template <>
inline constexpr bool NyMovesAsBytes<NyString> = true;
template <class T>
inline constexpr bool NyMovesAsBytes<std::unique_ptr<T>> = true;

// The growable array of the library. Its storage is the smallest power of two that holds the elements, and
// what a removal frees goes back at once. Indexes given to Insert and Move are clamped; others must exist.
template <class T>
class NyList {
public:
    using value_type = T;
    using iterator = T*;
    using const_iterator = const T*;
    static constexpr int MaxCount = 1 << 30;

    NyList() = default;
    NyList(std::initializer_list<T> source)
    {
        Allocate(static_cast<int>(source.size()));
        for (const T& item : source)
            new (items + count++) T(item);
    }
    NyList(const NyList& other) { CopyFrom(other); }
    NyList(NyList&& other) noexcept { Swap(other); }
    NyList& operator=(const NyList& other)
    {
        if (this != &other) {
            Clear();
            CopyFrom(other);
        }
        return *this;
    }
    NyList& operator=(NyList&& other) noexcept
    {
        if (this != &other) {
            Clear();
            Swap(other);
        }
        return *this;
    }
    ~NyList() { Clear(); }

    int Count() const { return count; }
    bool IsEmpty() const { return count == 0; }
    int Capacity() const { return capacity; }
    T& operator[](int index) { return items[index]; }
    const T& operator[](int index) const { return items[index]; }
    T& Last() { return items[count - 1]; }
    const T& Last() const { return items[count - 1]; }
    T* begin() { return items; }
    T* end() { return items + count; }
    const T* begin() const { return items; }
    const T* end() const { return items + count; }
    std::size_t size() const { return static_cast<std::size_t>(count); } // for the standard library

    bool operator==(const NyList& other) const
    {
        return std::equal(begin(), end(), other.begin(), other.end());
    }

    // Makes room for `total` elements, so that appending them moves nothing.
    void Reserve(int total)
    {
        if (total > capacity)
            Allocate(total);
    }

    // Returns the new count.
    int Append(T item)
    {
        if (count == capacity)
            Allocate(count + 1);
        new (items + count) T(std::move(item));
        return ++count;
    }

    void AppendCopies(int copies, const T& value)
    {
        const T item = value; // it may lie in this list
        Reserve(count + copies);
        for (int i = 0; i < copies; ++i)
            new (items + count++) T(item);
    }

    // Returns the index that the item got.
    int Insert(int index, T item)
    {
        index = std::clamp(index, 0, count);
        Append(std::move(item));
        std::rotate(items + index, items + count - 1, items + count);
        return index;
    }

    // Removes the element and hands it to the caller: what a list of owned objects gives up stays alive.
    T Take(int index)
    {
        CheckIndex(index);
        T item = std::move(items[index]);
        RemoveAt(index);
        return item;
    }

    void RemoveAt(int index)
    {
        CheckIndex(index);
        if constexpr (NyMovesAsBytes<T>) {
            items[index].~T();
            MoveBytes(items + index, items + index + 1, count - index - 1);
            --count;
        } else {
            std::move(items + index + 1, items + count, items + index);
            items[--count].~T();
        }
        Compact();
    }

    void Truncate(int newCount)
    {
        newCount = std::max(newCount, 0);
        if (newCount >= count)
            return;
        std::destroy(items + newCount, items + count);
        count = newCount;
        Compact();
    }

    void Clear() noexcept
    {
        std::destroy(items, items + count);
        std::free(static_cast<void*>(items));
        items = nullptr;
        capacity = count = 0;
    }

    void Move(int from, int to)
    {
        if (count == 0)
            return;
        from = std::clamp(from, 0, count - 1);
        to = std::clamp(to, 0, count - 1);
        if (from < to)
            std::rotate(items + from, items + from + 1, items + to + 1);
        else
            std::rotate(items + to, items + from, items + from + 1);
    }

    void Swap(int first, int second) { std::swap(items[first], items[second]); }

    void Swap(NyList& other) noexcept
    {
        std::swap(capacity, other.capacity);
        std::swap(items, other.items);
        std::swap(count, other.count);
    }

    // Appends all elements to the target and leaves this list without storage.
    void MoveAllTo(NyList& target)
    {
        if (this == &target)
            return;
        if (target.IsEmpty()) {
            target.Clear();
            Swap(target);
            return;
        }
        target.Reserve(target.count + count);
        for (T& item : *this)
            target.Append(std::move(item));
        Clear();
    }

protected:
    void CheckIndex(int index) const
    {
        if (index < 0 || index >= count)
            throw NyException("Index out of range.");
    }

private:
    static int CapacityFor(int total)
    {
        if (total > MaxCount)
            throw NyException("Out of memory.");
        return total <= 0 ? 0 : static_cast<int>(std::bit_ceil(static_cast<unsigned>(total)));
    }
    static void MoveBytes(T* to, const T* from, int number)
    {
        std::memmove(static_cast<void*>(to), static_cast<const void*>(from),
            sizeof(T) * static_cast<std::size_t>(number));
    }

    void Compact()
    {
        if (CapacityFor(count) != capacity)
            Allocate(count);
    }

    // Moves the elements to storage for `total` of them.
    void Allocate(int total)
    {
        static_assert(alignof(T) <= alignof(std::max_align_t));
        if (total == 0)
            return Clear();

        const int newCapacity = CapacityFor(total);
        const std::size_t bytes = sizeof(T) * static_cast<std::size_t>(newCapacity);
        T* newItems = nullptr;
        if constexpr (NyMovesAsBytes<T>) {
            newItems = static_cast<T*>(std::realloc(static_cast<void*>(items), bytes));
            if (!newItems)
                throw NyException("Out of memory.");
        } else {
            newItems = static_cast<T*>(std::malloc(bytes));
            if (!newItems)
                throw NyException("Out of memory.");
            for (int i = 0; i < count; ++i) {
                new (newItems + i) T(std::move(items[i]));
                items[i].~T();
            }
            std::free(static_cast<void*>(items));
        }
        items = newItems;
        capacity = newCapacity;
    }

    void CopyFrom(const NyList& other)
    {
        Reserve(other.count);
        for (const T& item : other)
            new (items + count++) T(item);
    }

    int capacity = 0;
    T* items = nullptr;
    int count = 0;
};
