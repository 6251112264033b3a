#pragma once

#include "core/NyException.h"
#include "core/containers/NySort.h"

#include <algorithm>
#include <bit>
#include <concepts>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <initializer_list>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>

#include <malloc.h>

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
        : NyList()
    {
        AppendRange(source.begin(), source.end());
    }
    NyList(const NyList& other)
        : NyList()
    {
        AppendRange(other.begin(), other.end());
    }
    NyList(NyList&& other) noexcept { Swap(other); }
    // The source may be a part of an element that goes away with the old contents.
    NyList& operator=(NyList other) noexcept
    {
        Swap(other);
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
    void Reserve(std::int64_t total)
    {
        if (total > capacity)
            Allocate(total);
    }

    // Returns the new count.
    int Append(T item)
    {
        if (count == capacity)
            Allocate(std::int64_t{count} + 1);
        new (items + count) T(std::move(item));
        return ++count;
    }

    // Appends what the function returns. It is made in its place and never moved.
    template <std::invocable Make>
    void AppendResult(Make make)
    {
        if (count == capacity)
            Allocate(std::int64_t{count} + 1);
        new (items + count) T(make());
        ++count;
    }

    void AppendCopies(int copies, const T& value)
    {
        const T item = value; // it may lie in this list
        Reserve(std::int64_t{count} + copies);
        for (int i = 0; i < copies; ++i)
            new (items + count++) T(item);
    }

    // Returns the index that the item got.
    int Insert(int index, T item)
    {
        index = std::clamp(index, 0, count);
        if constexpr (NyMovesAsBytes<T>) {
            if (count == capacity)
                Allocate(std::int64_t{count} + 1);
            MoveBytes(items + index + 1, items + index, count - index);
            new (items + index) T(std::move(item));
            ++count;
        } else {
            Append(std::move(item));
            std::rotate(items + index, items + count - 1, items + count);
        }
        return index;
    }

    // Removes the element and hands it to the caller: what a list of owned objects gives up stays alive.
    T Take(int index)
    {
        CheckIndex(index);
        T item = std::move(items[index]);
        if constexpr (NyMovesAsBytes<T>) {
            items[index].~T();
            MoveBytes(items + index, items + index + 1, count - index - 1);
            --count;
        } else {
            std::move(items + index + 1, items + count, items + index);
            items[--count].~T();
        }
        Compact();
        return item;
    }

    // The element goes when it has left the list, so its destructor may look at the list.
    void RemoveAt(int index) { Take(index); }

    void Truncate(int newCount)
    {
        newCount = std::max(newCount, 0);
        if (newCount >= count)
            return;
        const int removed = std::exchange(count, newCount) - newCount;
        std::destroy_n(items + newCount, removed);
        Compact();
    }

    void Clear() noexcept
    {
        if (!items)
            return;
        T* const removed = std::exchange(items, nullptr);
        capacity = 0;
        std::destroy_n(removed, std::exchange(count, 0));
        std::free(static_cast<void*>(removed));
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
        target.Reserve(std::int64_t{target.count} + count);
        for (T& item : *this)
            target.Append(std::move(item));
        Clear();
    }

    // `compare` gives a negative number, 0 or a positive one. Equal elements may change places.
    template <class Compare>
    void Sort(int first, int last, Compare compare)
    {
        NySort(items, first, last, compare);
    }

    // Ascending by what `key` gives for an element. Equal elements keep their order.
    template <class Key>
    void SortBy(Key key)
    {
        std::ranges::stable_sort(*this, {}, key);
    }

private:
    void CheckIndex(int index) const
    {
        if (index < 0 || index >= count)
            throw NyException("Index out of range.");
    }

    static int CapacityFor(std::int64_t total)
    {
        if (total > MaxCount)
            throw NyException("Out of memory.");
        return total <= 0 ? 0 : static_cast<int>(std::bit_ceil(static_cast<std::uint64_t>(total)));
    }
    // The first few elements share one small block: moving them about costs more than it saves.
    static std::size_t BytesFor(int elements)
    {
        constexpr std::size_t SmallestBlock = 64;
        return std::max(SmallestBlock, sizeof(T) * static_cast<std::size_t>(elements));
    }
    // Whether the block that is there will do. For the same reason a small one stays when less is needed, and
    // is there when the list grows again.
    bool HasBlockFor(int newCapacity) const
    {
        constexpr std::size_t SmallBlock = 256;
        if (newCapacity < capacity)
            return BytesFor(capacity) <= SmallBlock;
        return BytesFor(newCapacity) <= malloc_usable_size(items);
    }
    static void MoveBytes(T* to, const T* from, int number)
    {
        if (number == 0)
            return;
        std::memmove(static_cast<void*>(to), static_cast<const void*>(from),
            sizeof(T) * static_cast<std::size_t>(number));
    }

    void Compact()
    {
        if (count <= capacity / 2)
            Allocate(count);
    }

    // Moves the elements to storage for `total` of them.
    void Allocate(std::int64_t total)
    {
        static_assert(alignof(T) <= alignof(std::max_align_t));
        if (total == 0)
            return Clear();

        const int newCapacity = CapacityFor(total);
        if (items && HasBlockFor(newCapacity)) {
            capacity = newCapacity;
            return;
        }
        T* const newItems = static_cast<T*>(std::malloc(BytesFor(newCapacity)));
        if (!newItems)
            throw NyException("Out of memory.");
        if constexpr (NyMovesAsBytes<T>) {
            MoveBytes(newItems, items, count);
        } else {
            std::uninitialized_move_n(items, count, newItems);
            std::destroy_n(items, count);
        }
        std::free(static_cast<void*>(items));
        items = newItems;
        capacity = newCapacity;
    }

    void AppendRange(const T* first, const T* last)
    {
        Reserve(count + (last - first));
        std::uninitialized_copy(first, last, items + count);
        count += static_cast<int>(last - first);
    }

    T* items = nullptr;
    int count = 0;
    int capacity = 0;
};
