#include "core/events/NyEvent.h"

NyEventTarget::~NyEventTarget()
{
    const NyLockGuard guard(LibraryLock());
    while (!events.IsEmpty())
        events[0]->DisconnectTarget(*this);
}

void NyEventBase::Remember(NyEventTarget& target)
{
    if (std::ranges::find(target.events, this) == target.events.end())
        target.events.Append(this);
}

void NyEventBase::Forget(NyEventTarget& target)
{
    target.events.RemoveAt(static_cast<int>(std::ranges::find(target.events, this) - target.events.begin()));
}
