#pragma once

#include <memory>
#include <utility>

// Points to an object that it owns, or that belongs to somebody else. Where the object is always owned,
// std::unique_ptr says so.
template <class T>
class NyPointerHolder {
public:
    NyPointerHolder() = default;
    NyPointerHolder(T* borrowed) { Borrow(borrowed); }
    template <class Derived>
    NyPointerHolder(std::unique_ptr<Derived> given)
    {
        Own(std::move(given));
    }
    NyPointerHolder(NyPointerHolder&& other) noexcept { *this = std::move(other); }
    // An object that is owned stays so when it comes again as a borrowed one.
    NyPointerHolder& operator=(NyPointerHolder&& other) noexcept
    {
        if (other.object != object || other.owned)
            owned = std::move(other.owned);
        object = std::exchange(other.object, nullptr);
        return *this;
    }

    void Own(std::unique_ptr<T> newObject)
    {
        object = newObject.get();
        owned = std::move(newObject);
    }
    void Borrow(T* newObject)
    {
        object = newObject;
        owned.reset();
    }
    // Deletes an owned object. A borrowed one stays.
    void Reset()
    {
        if (owned)
            Borrow(nullptr);
    }

    T* Get() const { return object; }
    T* operator->() const { return object; }
    explicit operator bool() const { return object != nullptr; }

private:
    T* object = nullptr;
    std::unique_ptr<T> owned;
};
