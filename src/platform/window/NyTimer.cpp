/*
 * Keeps a running timer in the desktop's list and works out when it is next due.
 */
#include "platform/window/NyTimer.h"

#include "platform/window/NyDesktop.h"

NyTimer::NyTimer(NyDesktop& ofDesktop, std::function<void()> function)
    : desktop(ofDesktop)
    , onTime(std::move(function))
{
}

void NyTimer::Start(int milliseconds)
{
    if (!IsRunning())
        desktop.timers.push_back(this);
    period = std::max(milliseconds, 1);
    dueTime = desktop.Now() + period;
}

void NyTimer::Stop()
{
    if (IsRunning())
        std::erase(desktop.timers, this);
    period = 0;
}

void NyTimer::Fire(std::int64_t now)
{
    // With a period of 20, a due time of 100 becomes 120 when fired at 105, but 170 at 150.
    dueTime = dueTime + period > now ? dueTime + period : now + period;
    const std::function<void()> function = onTime; // it may outlive the timer
    function();
}
