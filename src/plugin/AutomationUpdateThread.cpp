/*
 * Merges requests: while the flag is set, more of them change nothing; it is cleared before
 * posting, so later ones count anew.
 */
#include "plugin/AutomationUpdateThread.h"

void AutomationUpdateThread::RequestUpdate()
{
    if (!isRequested.exchange(true))
        wakeUp.Unlock();
}

int AutomationUpdateThread::Thread()
{
    constexpr int UpdateInterval = 100; // milliseconds
    do {
        wakeUp.Lock();
        if (isRequested.exchange(false))
            UpdateEvent.Post(&UpdateEvent);
    } while (Sleep(UpdateInterval));
    return 0;
}
