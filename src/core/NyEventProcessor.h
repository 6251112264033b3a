#pragma once

#include "core/NyFifo.h"

class NyEventBase;

// The queue of posted events. The global one is run on the GUI thread, after each message and whenever the
// host lets the editor idle.
class NyEventProcessor {
public:
    static NyEventProcessor& Global();

    NyEventProcessor() = default;
    NyEventProcessor(const NyEventProcessor&) = delete;
    NyEventProcessor& operator=(const NyEventProcessor&) = delete;
    ~NyEventProcessor();

    // Calls the handlers of all posted firings in the order of posting, those included that handlers post
    // meanwhile. What a handler throws reaches the caller; the rest stays for the next run.
    void ProcessEvents();

    // For events, which hold the library lock. An event stands here once for each of its firings.
    void AddEvent(NyEventBase& event) { queue.Append(&event); }
    void RemoveEvent(NyEventBase& event) { queue.RemoveAll(&event); }

private:
    NyFifo<NyEventBase*> queue;
};
