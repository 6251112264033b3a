#pragma once

#include <cstdint>
#include <functional>

class NyDesktop;

// Calls a function again and again in the desktop's loops, until it is stopped or goes. The function may
// destroy the timer. Calls that were missed are not made up for.
class NyTimer {
public:
    NyTimer(NyDesktop& desktop, std::function<void()> onTime);
    NyTimer(const NyTimer&) = delete;
    NyTimer& operator=(const NyTimer&) = delete;
    ~NyTimer() { Stop(); }

    // Counts from now, also when it runs.
    void Start(int milliseconds);
    void Stop();
    bool IsRunning() const { return period > 0; }

private:
    friend class NyDesktop;
    void Fire(std::int64_t now);

    NyDesktop& desktop;
    const std::function<void()> onTime;
    int period = 0;
    std::int64_t dueTime = 0;
};
