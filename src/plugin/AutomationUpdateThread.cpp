#include "plugin/AutomationUpdateThread.h"

int AutomationUpdateThread::Thread()
{
    constexpr int UpdateInterval = 100; // milliseconds
    const NyEventProcessor& guiEvents = NyEventProcessor::Global();
    do {
        if (guiEvents.HasRunner() && isRequested.exchange(false))
            UpdateEvent.Post(&UpdateEvent);
    } while (Sleep(UpdateInterval));
    return 0;
}
