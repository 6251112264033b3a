#pragma once

#include "core/containers/NyNamedList.h"

#include <array>
#include <bit>

// Finds values by text, without case, or by number. It is made for some hundred entries: a key's hash chooses
// a bucket, and the bucket is kept sorted.
template <class Key, class Value, int BucketCount = 32>
class NyHashMap {
public:
    using Entry = NyKeyedValue<Key, Value>;

    int Count() const { return count; }
    bool IsEmpty() const { return count == 0; }

    // Null when there is none.
    Value* Find(const Key& key)
    {
        Bucket& bucket = buckets[IndexOf(key)];
        const int index = bucket.BinarySearch(key);
        return index < 0 ? nullptr : &bucket[index].value;
    }
    const Value* Find(const Key& key) const { return const_cast<NyHashMap*>(this)->Find(key); }

    // An entry with the same key stays beside the new one.
    void Insert(const Key& key, Value value)
    {
        buckets[IndexOf(key)].InsertSorted({key, std::move(value)});
        ++count;
    }

    void Clear()
    {
        for (Bucket& bucket : buckets)
            bucket.Clear();
        count = 0;
    }

    // Calls f with every entry, bucket by bucket, each bucket in the order of its keys.
    template <class Function>
    void ForEach(Function&& f) const
    {
        for (const Bucket& bucket : buckets) {
            for (const Entry& entry : bucket)
                f(entry);
        }
    }

private:
    static_assert(std::has_single_bit(static_cast<unsigned>(BucketCount)));
    using Bucket = NyNamedList<Entry, Key>;

    static std::size_t IndexOf(const Key& key)
    {
        if constexpr (std::integral<Key>)
            return static_cast<std::size_t>(key) % BucketCount;
        else
            return key.GetHash() % BucketCount;
    }

    std::array<Bucket, BucketCount> buckets;
    int count = 0;
};

template <class Value, int BucketCount = 32>
using NyStringMap = NyHashMap<NyString, Value, BucketCount>;
using NyStringPairMap = NyStringMap<NyString>;
