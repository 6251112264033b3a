/*
 * Defines the two process-wide sequences and seeds them during static initialization, one with the
 * clock's milliseconds, the other with a wrapping product of its microseconds.
 */
#include "core/NyRandom.h"

#include <chrono>

namespace {

template <class Unit>
unsigned long Now()
{
    const auto time = std::chrono::system_clock::now().time_since_epoch();
    return static_cast<unsigned long>(std::chrono::duration_cast<Unit>(time).count());
}

unsigned long ClockSeed64()
{
    const unsigned long time = Now<std::chrono::microseconds>();
    return (time + 1) * (time * 0xABCDEF12);
}

} // namespace

NyRandomSequence<unsigned> NyRandom(static_cast<unsigned>(Now<std::chrono::milliseconds>()));
NyRandomSequence<unsigned long> NyRandom64(ClockSeed64());
