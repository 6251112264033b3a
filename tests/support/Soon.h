#pragma once

#include <chrono>
#include <functional>
#include <thread>

// Waits for what another thread does. False when it has not happened after a minute.
inline bool Soon(const std::function<bool()>& isReached)
{
    for (int i = 0; i < 60'000; ++i) {
        if (isReached())
            return true;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return false;
}
