#pragma once

#include "core/NyObject.h"

#include <array>
#include <cstdint>
#include <memory>

// Up to four arguments of a call that is known by a number or a name only: whole numbers or pointers, which
// the caller keeps alive, or objects that go with the block.
class NyCallbackArguments {
public:
    NyCallbackArguments() = default;
    template <class... Values>
    explicit NyCallbackArguments(Values... given)
        : values{ToWord(given)...}
    {
    }

    void Own(int index, std::unique_ptr<NyObject> object)
    {
        values[index] = ToWord(object.get());
        owned[index] = std::move(object);
    }

    std::intptr_t GetNumber(int index) const { return values[index]; }
    template <class T>
    T* GetPointer(int index) const
    {
        return reinterpret_cast<T*>(values[index]);
    }

private:
    static std::intptr_t ToWord(std::intptr_t number) { return number; }
    static std::intptr_t ToWord(const void* pointer) { return reinterpret_cast<std::intptr_t>(pointer); }

    std::array<std::intptr_t, 4> values{};
    std::array<std::unique_ptr<NyObject>, 4> owned;
};
