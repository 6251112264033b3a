#pragma once

#include <atomic>
#include <concepts>

// A sequence of random numbers that the whole process draws from. Draws on several threads at once may repeat
// a value. The upper half of a number is the more random one.
template <std::unsigned_integral Number>
class NyRandomSequence {
public:
    explicit NyRandomSequence(Number seed)
        : state(seed)
    {
    }

    void Restart(Number seed) { state.store(seed, std::memory_order_relaxed); }

    Number Next()
    {
        const Number next = state.load(std::memory_order_relaxed) * 214013 + 2531011;
        state.store(next, std::memory_order_relaxed);
        return next;
    }

private:
    std::atomic<Number> state;
};

// Both start from the clock.
extern NyRandomSequence<unsigned> NyRandom;
extern NyRandomSequence<unsigned long> NyRandom64;

// Draws from NyRandom: 0 to 65535, and a number from 0 to 1.
inline unsigned DrawRandom()
{
    return NyRandom.Next() >> 16;
}
inline double DrawRandomFraction()
{
    return (DrawRandom() & 0x7FFF) / 32767.0;
}
// From just above -1 to 1.
inline double DrawRandomBipolar()
{
    return (static_cast<int>(DrawRandom() & 0x7FFF) - 16383) / 16384.0;
}
