#pragma once

#include "core/events/NyCallbackArguments.h"
#include "core/text/NyString.h"

// What a library of the family does for the others, asked for by name.
class NyServices : public NyObject {
public:
    // -1 when there is no such service.
    virtual int AccessService(const NyString& service, const NyCallbackArguments& arguments) = 0;
};

// A library that is loaded while the program runs, and unloaded with this object.
class NyDynamicLibrary {
public:
    explicit NyDynamicLibrary(const NyString& fileName);
    NyDynamicLibrary(const NyDynamicLibrary&) = delete;
    NyDynamicLibrary& operator=(const NyDynamicLibrary&) = delete;
    ~NyDynamicLibrary();

    const NyString& GetFileName() const { return fileName; }
    // Throws when nothing is loaded.
    void CheckLoaded() const;
    // Null when the library exports no such name.
    void* GetFunction(const NyString& name) const;
    // Throws when the library has no services.
    int AccessService(const NyString& service, const NyCallbackArguments& arguments) const;

    std::unique_ptr<NyServices> services; // given by NyModule::DLLLoaded

private:
    NyString fileName;
    void* handle;
};
