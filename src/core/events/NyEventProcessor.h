#pragma once

#include "core/containers/NyFifo.h"

#include <atomic>

class NyEventBase;
class NyLockGuard;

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
    // meanwhile. What a handler throws reaches the caller; the rest stays for the next run, which is
    // requested at once.
    void ProcessEvents();

    // Whoever runs the queue names a function that has it run soon, which is called when something was
    // posted. Any thread may call it, even just after it was taken back, and never waits in it. Null when
    // nobody runs the queue any more: what is posted then stays until somebody does.
    void SetRunner(void (*requestRun)());
    bool HasRunner() const { return runner != nullptr; }

    // For events, which hold the library lock. An event stands here once for each of its firings. Adding one
    // lets go of the lock.
    void AddEvent(NyEventBase& event, NyLockGuard& libraryLock);
    void RemoveEvent(NyEventBase& event) { queue.RemoveAll(&event); }
    void RemoveFiring(NyEventBase& event, std::ptrdiff_t olderFirings);

private:
    bool ProcessOldest();
    void RequestRunForRest() const;
    void RequestRun(NyLockGuard& libraryLock) const;

    NyFifo<NyEventBase*> queue;
    std::atomic<void (*)()> runner{nullptr};
};
