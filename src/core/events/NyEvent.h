#pragma once

#include "core/NyObject.h"
#include "core/containers/NyFifo.h"
#include "core/events/NyEventParams.h"
#include "core/events/NyEventProcessor.h"
#include "core/events/NyHandlerList.h"

class NyEventBase;

// Whoever receives events derives from this. Its connections end when it is destroyed, which must not happen
// while another thread may be calling its handlers: posted events call them on the GUI thread.
class NyEventTarget : public NyObject {
public:
    NyEventTarget() = default;
    NyEventTarget(const NyEventTarget&) = delete;
    NyEventTarget& operator=(const NyEventTarget&) = delete;
    ~NyEventTarget() override;

private:
    friend class NyEventBase;
    NyList<NyEventBase*> events; // each once
};

// What all events have in common. An event is a target itself, so that events can be connected to events.
class NyEventBase : public NyEventTarget {
public:
    // Drops the firings that wait. The handlers stay connected.
    virtual void CancelQueued() = 0;
    virtual void DisconnectTarget(NyEventTarget& target) = 0;

protected:
    void Remember(NyEventTarget& target);
    void Forget(NyEventTarget& target);

private:
    friend class NyEventProcessor;
    // Takes the oldest firing of this processor, lets go of the library lock and calls the handlers.
    virtual void ProcessOne(NyEventProcessor& processor, NyLockGuard& libraryLock) = 0;
};

// A notification with parameters of type Params, the first of them the processor and the sender.
//
//     button.ClickEvent.Connect(this, &Editor::OnClick);
//     ClickEvent.Post(this, x, y);
//
// Posting queues a firing: the handlers run later, on the GUI thread. Any thread may post, connect and
// disconnect. Sending calls the handlers at once.
template <class Params, class Additionals = NyHandlerNoAdditionals>
class NyEvent : public NyEventBase {
public:
    ~NyEvent() override;

    // The handler is a member function of the target or anything that can be called, with the parameters or
    // without. One that is connected twice is called twice.
    template <class Target, class Handler>
    void Connect(Target* target, Handler handler)
    {
        Connect(target, Additionals(), handler);
    }
    template <class Target, class Handler>
    void Connect(Target* target, Additionals additionals, Handler handler);
    // Fires the next event whenever this one fires, posted or sent like this one.
    void RelayTo(NyEvent& next);
    void DisconnectTarget(NyEventTarget& target) override;
    void DisconnectAll();
    bool IsConnected() const { return !handlers.IsEmpty(); }

    // Queues a firing. False, and next to no work, when nothing is connected.
    template <class Sender, class... Values>
    bool Post(Sender* sender, Values&&... values)
    {
        return IsConnected() && PostOn(NyEventProcessor::Global(), sender, std::forward<Values>(values)...);
    }
    template <class Sender, class... Values>
    bool PostOn(NyEventProcessor& processor, Sender* sender, Values&&... values)
    {
        return IsConnected() && Queue(Params{&processor, sender, std::forward<Values>(values)...});
    }
    void CancelQueued() override;
    // Drops the waiting firings whose parameters the test holds for.
    template <class Test>
    void CancelQueuedIf(Test test);

    // True when a handler was called.
    template <class Sender, class... Values>
    bool Send(Sender* sender, Values&&... values)
    {
        return IsConnected() && Call(Params{nullptr, sender, std::forward<Values>(values)...});
    }

protected:
    using HandlerList = NyHandlerList<NyEventTarget, Params, Additionals>;

    bool Queue(Params params);
    bool Call(const Params& params) { return HandlerList::Call(handlers.Current(), params); }

    HandlerList handlers;

private:
    void ProcessOne(NyEventProcessor& processor, NyLockGuard& libraryLock) override;

    NyFifo<Params> queue;
};

// The sibling without a queue: calls its handlers at once. A receiver that goes must disconnect itself.
template <class Params, class Additionals = NyHandlerNoAdditionals>
class NyCallback : public NyObject {
public:
    template <class Receiver, class Handler>
    void Connect(Receiver* receiver, Handler handler)
    {
        handlers.Append(receiver, Additionals(), handler);
    }
    void Disconnect(const NyObject* receiver) { handlers.Remove(receiver); }

    template <class Sender, class... Values>
    bool Call(Sender* sender, Values&&... values)
    {
        return !handlers.IsEmpty()
            && HandlerList::Call(
                handlers.Current(), Params{nullptr, sender, std::forward<Values>(values)...});
    }

private:
    using HandlerList = NyHandlerList<NyObject, Params, Additionals>;
    HandlerList handlers;
};

template <class Params, class Additionals>
NyEvent<Params, Additionals>::~NyEvent()
{
    const NyLockGuard guard(LibraryLock());
    NyEvent::CancelQueued();
    DisconnectAll();
}

template <class Params, class Additionals>
template <class Target, class Handler>
void NyEvent<Params, Additionals>::Connect(Target* target, Additionals additionals, Handler handler)
{
    const NyLockGuard guard(LibraryLock());
    handlers.Append(target, std::move(additionals), handler);
    Remember(*target);
}

template <class Params, class Additionals>
void NyEvent<Params, Additionals>::RelayTo(NyEvent& next)
{
    Connect(
        &next, [&next](const Params& params) { params.processor ? next.Queue(params) : next.Call(params); });
}

template <class Params, class Additionals>
void NyEvent<Params, Additionals>::DisconnectTarget(NyEventTarget& target)
{
    const NyLockGuard guard(LibraryLock());
    if (handlers.Remove(&target))
        Forget(target);
}

template <class Params, class Additionals>
void NyEvent<Params, Additionals>::DisconnectAll()
{
    const NyLockGuard guard(LibraryLock());
    while (const auto current = handlers.Current())
        NyEvent::DisconnectTarget(*(*current)[0]->receiver);
}

template <class Params, class Additionals>
bool NyEvent<Params, Additionals>::Queue(Params params)
{
    NyLockGuard guard(LibraryLock());
    if (!IsConnected())
        return false;
    NyEventProcessor& processor = *params.processor;
    queue.Append(std::move(params));
    processor.AddEvent(*this, guard);
    return true;
}

template <class Params, class Additionals>
void NyEvent<Params, Additionals>::CancelQueued()
{
    const NyLockGuard guard(LibraryLock());
    for (const Params& params : queue)
        params.processor->RemoveEvent(*this);
    queue.Clear();
}

template <class Params, class Additionals>
template <class Test>
void NyEvent<Params, Additionals>::CancelQueuedIf(Test test)
{
    const NyLockGuard guard(LibraryLock());
    for (auto firing = queue.begin(); (firing = std::find_if(firing, queue.end(), test)) != queue.end();) {
        NyEventProcessor* const processor = firing->processor;
        processor->RemoveFiring(
            *this, std::ranges::count(queue.begin(), firing, processor, &Params::processor));
        firing = queue.Remove(firing);
    }
}

template <class Params, class Additionals>
void NyEvent<Params, Additionals>::ProcessOne(NyEventProcessor& processor, NyLockGuard& libraryLock)
{
    const auto oldest = std::ranges::find(queue, &processor, &Params::processor);
    std::rotate(queue.begin(), oldest, std::next(oldest));
    const Params params = queue.Take();
    const auto current = handlers.Current();
    libraryLock.Unlock();
    HandlerList::Call(current, params); // a handler may have destroyed this event
}
