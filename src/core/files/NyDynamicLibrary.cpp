/*
 * Loads a shared library with dlopen, looks up its exports and passes service calls on to it. A
 * failed load leaves a null handle and does not throw; CheckLoaded turns that into an exception on
 * first use.
 */
#include "core/files/NyDynamicLibrary.h"

#include "core/NyException.h"
#include "core/files/Paths.h"

#include <dlfcn.h>

// RTLD_NOW makes a library with unresolved functions fail here, not at some later call.
NyDynamicLibrary::NyDynamicLibrary(const NyString& file)
    : fileName(file)
    , handle(file.IsEmpty() ? nullptr : dlopen(ToSystemPath(file).c_str(), RTLD_NOW | RTLD_LOCAL))
{
}

NyDynamicLibrary::~NyDynamicLibrary()
{
    services.reset(); // their code lies in the library
    if (handle)
        dlclose(handle);
}

void NyDynamicLibrary::CheckLoaded() const
{
    if (!handle)
        throw NyException("Dynamic link library has not been loaded.");
}

void* NyDynamicLibrary::GetFunction(const NyString& name) const
{
    CheckLoaded();
    return dlsym(handle, name.ToUTF8String().c_str());
}

int NyDynamicLibrary::AccessService(const NyString& service, const NyCallbackArguments& arguments) const
{
    CheckLoaded();
    if (!services)
        throw NyException("The library does not support Veltrane service access.");
    return services->AccessService(service, arguments);
}
