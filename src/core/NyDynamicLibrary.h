#pragma once

#include "core/NyString.h"

// A library that is loaded while the program runs, and unloaded with this object.
class NyDynamicLibrary {
public:
    explicit NyDynamicLibrary(const NyString& fileName);
    NyDynamicLibrary(const NyDynamicLibrary&) = delete;
    NyDynamicLibrary& operator=(const NyDynamicLibrary&) = delete;
    ~NyDynamicLibrary();

    const NyString& GetFileName() const { return fileName; }
    bool IsLoaded() const { return handle != nullptr; }
    // Throws when nothing is loaded.
    void CheckLoaded() const;
    // Null when the library exports no such name.
    void* GetFunction(const NyString& name) const;

private:
    NyString fileName;
    void* handle;
};
