/*
 * Keeps posted events in a queue under the library lock and asks a runner, if one is set, to have
 * them processed. Processing takes one event at a time and locks anew for each, so handlers can
 * post more meanwhile.
 */
#include "core/NyEventProcessor.h"

#include "core/NyEvent.h"
#include "core/NyGlobal.h"

NyEventProcessor& NyEventProcessor::Global()
{
    static constinit NyGlobal<NyEventProcessor> processor;
    return *processor;
}

NyEventProcessor::~NyEventProcessor()
{
    const NyLockGuard guard(LibraryLock());
    // CancelQueued has to take the event out of the queue, or this loop would not end.
    while (!queue.IsEmpty())
        (*queue.begin())->CancelQueued();
}

void NyEventProcessor::ProcessEvents()
{
    for (;;) {
        NyLockGuard guard(LibraryLock());
        if (queue.IsEmpty())
            return;
        queue.Take()->ProcessOne(*this, guard);
    }
}

void NyEventProcessor::SetRunner(void (*requestRun)())
{
    NyLockGuard guard(LibraryLock());
    runner = requestRun;
    // Events posted before there was a runner would otherwise lie unnoticed until the next one.
    if (!queue.IsEmpty())
        RequestRun(guard);
}

void NyEventProcessor::AddEvent(NyEventBase& event, NyLockGuard& libraryLock)
{
    queue.Append(&event);
    RequestRun(libraryLock);
}

// Without the lock, since the runner is foreign code.
void NyEventProcessor::RequestRun(NyLockGuard& libraryLock) const
{
    // Copied under the lock, as SetRunner may change it afterwards. The caller's guard is unlocked
    // on return.
    void (*const requestRun)() = runner;
    libraryLock.Unlock();
    if (requestRun)
        requestRun();
}
