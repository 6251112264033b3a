#pragma once

#include "core/threads/NyLock.h"
#include "core/threads/NyRelaxed.h"

#include <functional>

// The variable that a value or a control edits: one of its own, or of its owner. One that belongs to somebody
// else must outlive it.
template <class T>
class NyValueBinding {
public:
    NyValueBinding(T initial = {})
        : own(initial)
    {
    }
    template <class Stored>
    NyValueBinding(Stored* variable)
    {
        Bind<Stored>(variable);
    }
    template <class Stored>
    NyValueBinding(NyRelaxed<Stored>* variable)
    {
        Bind<Stored>(variable);
    }
    // For one that has to be looked up, or whose owner wants to know.
    NyValueBinding(std::function<T()> reader, std::function<void(T)> writer)
        : read(std::move(reader))
        , write(std::move(writer))
    {
    }
    // One that other threads touch too: each access holds the lock, if there is one.
    template <class Stored>
    NyValueBinding(Stored* variable, NySynchronizer* lock)
    {
        Bind<Stored>(variable, lock);
    }

    T Get() const { return read ? read() : own; }
    void Set(T value) { write ? write(value) : void(own = value); }

private:
    template <class Stored, class Variable>
    void Bind(Variable* variable, NySynchronizer* lock = nullptr)
    {
        read = [variable, lock] {
            const NyLockGuard guard(lock);
            return static_cast<T>(static_cast<Stored>(*variable));
        };
        write = [variable, lock](T value) {
            const NyLockGuard guard(lock);
            *variable = static_cast<Stored>(value);
        };
    }

    T own{};
    std::function<T()> read;
    std::function<void(T)> write;
};
