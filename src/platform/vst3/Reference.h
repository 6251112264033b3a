#pragma once

#include "platform/vst3/Vst3.h"

#include <memory>

namespace Steinberg {

struct ReleaseReference {
    void operator()(FUnknown* object) const { object->release(); }
};

// Holds an object of the other side, or null.
template <class Interface>
using Reference = std::unique_ptr<Interface, ReleaseReference>;

// Adds a reference of one's own.
template <class Interface>
Reference<Interface> Hold(Interface* object)
{
    if (object)
        object->addRef();
    return Reference<Interface>(object);
}

} // namespace Steinberg
