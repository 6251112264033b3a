#pragma once

#include <atomic>

// A number that threads read and write as they like: every access is whole, and nothing more is promised.
template <class T>
class NyRelaxed {
public:
    constexpr NyRelaxed(T initial = {})
        : value(initial)
    {
    }
    NyRelaxed(const NyRelaxed& other)
        : value(T(other))
    {
    }
    NyRelaxed& operator=(const NyRelaxed& other) { return *this = T(other); }
    NyRelaxed& operator=(T newValue)
    {
        value.store(newValue, std::memory_order_relaxed);
        return *this;
    }
    operator T() const { return value.load(std::memory_order_relaxed); }

private:
    std::atomic<T> value;
};
