#pragma once

#include <array>
#include <atomic>
#include <optional>

// Hands values from one thread to one other, in their order and without a lock. It holds as many as it was
// made for; what comes while it is full is lost.
template <class T, unsigned Capacity>
class NyMailbox {
public:
    // For the one thread.
    void Put(const T& value)
    {
        const unsigned end = putCount.load(std::memory_order_relaxed);
        if (end - takenCount.load(std::memory_order_acquire) == Capacity)
            return;
        values[end % Capacity] = value;
        putCount.store(end + 1, std::memory_order_release);
    }

    // For the other. Nothing when it is empty.
    std::optional<T> Take()
    {
        const unsigned begin = takenCount.load(std::memory_order_relaxed);
        if (begin == putCount.load(std::memory_order_acquire))
            return std::nullopt;
        const T value = values[begin % Capacity];
        takenCount.store(begin + 1, std::memory_order_release);
        return value;
    }

private:
    static_assert((Capacity & (Capacity - 1)) == 0, "the counts must wrap with the places");

    std::array<T, Capacity> values{};
    std::atomic<unsigned> putCount{0};
    std::atomic<unsigned> takenCount{0};
};
