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

void NyEventProcessor::RequestRun() const
{
    if (void (*const requestRun)() = runner)
        requestRun();
}
