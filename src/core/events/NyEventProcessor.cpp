/*
 * Runs posted events one at a time, in the order of posting. AddEvent appends an entry and asks
 * the runner for a run; ProcessEvents then takes entries off the front until none is left. The
 * library lock guards the queue: ProcessOldest takes it afresh for each entry and hands it on to
 * the event.
 */
#include "core/events/NyEventProcessor.h"

#include "core/NyGlobal.h"
#include "core/events/NyEvent.h"

NyEventProcessor& NyEventProcessor::Global()
{
    static constinit NyGlobal<NyEventProcessor> processor;
    return *processor;
}

NyEventProcessor::~NyEventProcessor()
{
    const NyLockGuard guard(LibraryLock());
    while (!queue.IsEmpty())
        (*queue.begin())->CancelQueued();
}

void NyEventProcessor::ProcessEvents()
{
    try {
        while (ProcessOldest()) { }
    } catch (...) {
        RequestRunForRest();
        throw;
    }
}

// False when nothing waits.
void NyEventProcessor::RemoveFiring(NyEventBase& event, std::ptrdiff_t olderFirings)
{
    // Entries of other events do not count down olderFirings: with 1, this event's first entry
    // stays and its second goes.
    queue.Remove(
        std::ranges::find_if(queue, [&](auto* queued) { return queued == &event && olderFirings-- == 0; }));
}

bool NyEventProcessor::ProcessOldest()
{
    NyLockGuard guard(LibraryLock());
    if (queue.IsEmpty())
        return false;
    queue.Take()->ProcessOne(*this, guard);
    return true;
}

void NyEventProcessor::SetRunner(void (*requestRun)())
{
    runner = requestRun;
    RequestRunForRest();
}

void NyEventProcessor::AddEvent(NyEventBase& event, NyLockGuard& libraryLock)
{
    queue.Append(&event);
    RequestRun(libraryLock);
}

void NyEventProcessor::RequestRunForRest() const
{
    NyLockGuard guard(LibraryLock());
    if (!queue.IsEmpty())
        RequestRun(guard);
}

// Without the lock, since the runner is foreign code.
void NyEventProcessor::RequestRun(NyLockGuard& libraryLock) const
{
    void (*const requestRun)() = runner;
    libraryLock.Unlock();
    if (requestRun)
        requestRun();
}
