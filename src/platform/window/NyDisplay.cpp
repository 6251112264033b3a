/*
 * Uses the steady clock, so changing the system time moves no timer.
 */
#include "platform/window/NyDisplay.h"

#include <chrono>

std::int64_t NyDisplay::Now() const
{
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}
