#pragma once

#include "core/events/NyEventProcessor.h"

#include <thread>

// Stands for the window manager, which runs the events of the GUI thread.
class GUIThread {
public:
    GUIThread()
    {
        requests = 0;
        NyEventProcessor::Global().SetRunner([] { ++requests; });
    }
    ~GUIThread() { NyEventProcessor::Global().SetRunner(nullptr); }

    // False when nobody asks for a run in time.
    static bool RunNext()
    {
        for (int i = 0; i < 5000 && requests == 0; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        const bool isRequested = requests.exchange(0) > 0;
        NyEventProcessor::Global().ProcessEvents();
        return isRequested;
    }

private:
    inline static std::atomic<int> requests;
};
