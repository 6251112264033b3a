#pragma once

#include <chrono>
#include <functional>
#include <thread>

// Waits for what another thread does. False when it has not happened after a minute.
inline bool Soon(const std::function<bool()>& isReached)
{
    using namespace std::chrono;
    for (const auto end = steady_clock::now() + 1min; !isReached(); std::this_thread::sleep_for(2ms)) {
        if (steady_clock::now() > end)
            return false;
    }
    return true;
}
