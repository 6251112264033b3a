#pragma once

#include "core/NyGlobal.h"
#include "core/files/NyDynamicLibrary.h"
#include "io/NyResourcePack.h"
#include "io/streams/NyConsoleStream.h"

#include <functional>

// What this library is in its process: a name, resources, folders, and services for other libraries of the
// family. There is one such object while somebody has a NyModuleHold.
class NyModule : public NyObject {
public:
    NyModule();
    NyModule(const NyModule&) = delete;
    NyModule& operator=(const NyModule&) = delete;

    // Only for those who live while a NyModuleHold does.
    static NyModule& Get();

    // These make the folder if they can.
    static NyString GetDataPath(const NyString& folder); // among the user's data
    static NyString GetOwnDataPath();                    // of this library
    static NyString GetGlobalDataPath();                 // of the whole family
    // The path of a file in the documentation folder: the user's own, else the one that came with the
    // library. It need not exist.
    NyString FindDocumentation(const NyString& fileName) const;
    // The text for people that bears this name, or nothing.
    NyString LoadDocumentation(const NyString& document) const;

    // Offers this library's services to one that has just been loaded, and asks for that one's.
    virtual void DLLLoaded(NyDynamicLibrary& library);
    // -1 when there is no such service, whatever the case of its letters.
    int AccessService(const NyString& service, const NyCallbackArguments& arguments) const;

    const NyString name; // that of the library's file
    NyResourcePack resources;
    NyConsoleStream console;
    NyStringList documentationFiles; // in the documentation folder: more chapters for the manual, in HTML

protected:
    using Service = std::function<int(const NyCallbackArguments& arguments)>;
    void AddService(const NyString& service, Service answer)
    {
        services.Append({service, std::move(answer)});
    }
    // For a library that brings more plug-ins than its own.
    virtual void RegisterAllPlugins(const NyString&) { }

    NyString docFolder = "Doc";

private:
    friend class NyModuleHold;
    friend class NyBuiltInResources;
    template <class Module>
    friend class NyModuleClass;

    void LoadResources();

    using Maker = std::unique_ptr<NyModule> (*)();
    static Maker make;
    static std::span<const std::uint8_t> builtInResources;

    NyNamedList<NyKeyedValue<NyString, Service>> services;
};

// Keeps the module object alive: the first one makes it, or throws, and the last one takes it along.
//
// The plug-in adapters of both standards have one as their first base, so that it goes when all else of them
// has gone. An entry point has one while it makes an adapter.
class NyModuleHold {
public:
    NyModuleHold();
    NyModuleHold(const NyModuleHold&) = delete;
    NyModuleHold& operator=(const NyModuleHold&) = delete;
    ~NyModuleHold();

private:
    NyGlobalsInUse globals;
};

// Two constants beside the entry points tell what the library is made of.
//
// The class of its module object, when that is not NyModule itself: `const NyModuleClass<Module> ownClass;`
template <class Module>
class NyModuleClass {
public:
    NyModuleClass()
    {
        NyModule::make = []() -> std::unique_ptr<NyModule> { return std::make_unique<Module>(); };
    }
};

// The resource pack that lies in the library's own file.
class NyBuiltInResources {
public:
    explicit NyBuiltInResources(std::span<const std::uint8_t> pack) { NyModule::builtInResources = pack; }
};
