#pragma once

#include "core/containers/NyList.h"
#include "core/threads/NyLock.h"

#include <atomic>
#include <functional>
#include <memory>

// What a handler carries beside its receiver and function: nothing, and it takes every firing.
struct NyHandlerNoAdditionals {
    template <class Params>
    bool Accepts(const Params&) const
    {
        return true;
    }
};

// The handlers of an event or a callback, in the order in which they were connected.
//
// Changes are made under the library lock; calls run without it, on the list as it was when they began. So a
// handler may connect, disconnect and destroy whatever it likes: who has gone is not called any more.
template <class Receiver, class Params, class Additionals>
class NyHandlerList {
public:
    struct Handler {
        Receiver* receiver;
        Additionals additionals;
        std::function<void(const Params&)> function;
        std::atomic<bool> connected{true};
    };
    using Handlers = NyList<std::shared_ptr<Handler>>;
    using Snapshot = std::shared_ptr<const Handlers>;

    NyHandlerList() = default;
    NyHandlerList(const NyHandlerList&) = delete;
    NyHandlerList& operator=(const NyHandlerList&) = delete;
    ~NyHandlerList() { Clear(); }

    // Needs no lock.
    bool IsEmpty() const { return !occupied.load(std::memory_order_relaxed); }

    // Null when there is no handler.
    Snapshot Current() const
    {
        if (IsEmpty())
            return nullptr;
        const NyLockGuard guard(LibraryLock());
        return handlers;
    }

    // The function is a member function of the receiver or anything that can be called, with the parameters
    // or without.
    template <class Target, class Function>
    void Append(Target* receiver, Additionals additionals, Function function)
    {
        auto handler = std::make_shared<Handler>(receiver, std::move(additionals), Bind(receiver, function));
        const NyLockGuard guard(LibraryLock());
        Handlers changed = handlers ? *handlers : Handlers();
        changed.Append(std::move(handler));
        Replace(std::move(changed));
    }

    // Removes all handlers of the receiver. False when it had none.
    bool Remove(const Receiver* receiver)
    {
        const NyLockGuard guard(LibraryLock());
        if (!handlers)
            return false;
        Handlers kept;
        for (const std::shared_ptr<Handler>& handler : *handlers) {
            if (handler->receiver == receiver)
                handler->connected = false;
            else
                kept.Append(handler);
        }
        const bool removed = kept.Count() < handlers->Count();
        if (removed)
            Replace(std::move(kept));
        return removed;
    }

    void Clear()
    {
        while (const Snapshot current = Current())
            Remove((*current)[0]->receiver);
    }

    // True when a handler was called. The parameters are a copy that the additionals may complete.
    static bool Call(const Snapshot& handlers, Params params)
    {
        bool called = false;
        if (!handlers)
            return called;
        for (const std::shared_ptr<Handler>& handler : *handlers) {
            if (!handler->connected || !handler->additionals.Accepts(params))
                continue;
            handler->function(params);
            called = true;
        }
        return called;
    }

private:
    template <class Target, class Function>
    static std::function<void(const Params&)> Bind(Target* target, Function function)
    {
        if constexpr (std::is_invocable_v<Function, Target*, const Params&>)
            return [=](const Params& params) { std::invoke(function, target, params); };
        else if constexpr (std::is_invocable_v<Function, const Params&>)
            return function;
        else if constexpr (std::is_member_function_pointer_v<Function>)
            return [=](const Params&) { std::invoke(function, target); };
        else
            return [=](const Params&) mutable { function(); };
    }

    void Replace(Handlers&& changed)
    {
        handlers = changed.IsEmpty() ? nullptr : std::make_shared<const Handlers>(std::move(changed));
        occupied.store(handlers != nullptr, std::memory_order_relaxed);
    }

    Snapshot handlers;
    std::atomic<bool> occupied{false};
};
