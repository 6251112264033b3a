/*
 * Loads a plug-in library, looks up its exports by name and picks the VST 2 or VST 3 host for it.
 */
#include "tools/host/HostedPlugin.h"

#include "core/NyException.h"

#include <dlfcn.h>

// RTLD_NOW makes an unresolved symbol fail here, at loading, instead of at a later call.
PluginLibrary::PluginLibrary(const std::string& path)
    : handle(dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL))
{
    if (!handle)
        throw NyException("{0}", NyString::FromUTF8(dlerror()));
}

PluginLibrary::~PluginLibrary()
{
    dlclose(handle);
}

void* PluginLibrary::Find(const char* name) const
{
    void* const found = dlsym(handle, name);
    if (!found)
        throw NyException("The library does not export \"{0}\".", NyString::FromConstant(name));
    return found;
}

std::unique_ptr<HostedPlugin> OpenPlugin(const PluginLibrary& library, Standard standard)
{
    return standard == Standard::Vst2 ? OpenVst2Plugin(library) : OpenVst3Plugin(library);
}
