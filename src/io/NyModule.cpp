#include "io/NyModule.h"

#include "core/files/NyFile.h"
#include "core/files/Paths.h"
#include "core/threads/NyLock.h"
#include "io/streams/NyStdFileStream.h"

namespace {

constexpr char GlobalDataFolder[] = "Data";

constinit NyLock lifeLock;
constinit NyModule* instance = nullptr; // stays to the end of the process when somebody still holds it
constinit int holds = 0;

NyString MakeFolder(const NyString& path)
{
    try {
        NyFile::CreatePath(path);
    } catch (const NyException&) {
        // Whoever writes into the folder reports it.
    }
    return path;
}

// What another library of the family gets: it may outlive all plug-ins of this one.
class OwnServices : public NyServices {
public:
    int AccessService(const NyString& service, const NyCallbackArguments& arguments) override
    {
        return NyModule::Get().AccessService(service, arguments);
    }

private:
    NyModuleHold hold;
};

} // namespace

constinit NyModule::Maker NyModule::make = [] { return std::make_unique<NyModule>(); };
constinit std::span<const std::uint8_t> NyModule::builtInResources;

NyModuleHold::NyModuleHold()
{
    const NyLockGuard guard(lifeLock);
    if (holds == 0)
        instance = NyModule::make().release();
    ++holds;
}

NyModuleHold::~NyModuleHold()
{
    const NyLockGuard guard(lifeLock);
    if (--holds > 0)
        return;
    delete instance;
    instance = nullptr;
    ShareLibraryLock(nullptr);
}

// Called by another library of the family that has loaded this one. Deleting the services ends their use.
extern "C" [[gnu::visibility("default")]] NyServices* NyLibraryDLLInitialize(NySynchronizer* libraryLock)
{
    return GuardEntrance<NyServices*>("NyLibraryDLLInitialize", nullptr, [&] {
        const NyLockGuard guard(lifeLock);
        const bool isUnused = holds == 0; // else somebody may be holding the lock of today
        auto services = std::make_unique<OwnServices>();
        if (isUnused)
            ShareLibraryLock(libraryLock);
        return services.release();
    });
}

NyModule::NyModule()
    : name(RemoveFileExtension(NyFile::GetLibraryPath()))
{
    AddService("NyRegisterAllPlugins", [this](const NyCallbackArguments& arguments) {
        RegisterAllPlugins(NyString::FromCString(arguments.GetPointer<const char>(0)));
        return 0;
    });
    try {
        LoadResources();
    } catch (const NyException&) {
        // Whoever needs a resource that is missing has another in its place.
    }
}

NyModule& NyModule::Get()
{
    return *instance;
}

// A library without resources of its own may have them in a file beside it.
void NyModule::LoadResources()
{
    if (!builtInResources.empty())
        resources.LoadFromMemory(builtInResources);
    const NyString path = ChangeFileExtension(NyFile::GetLibraryPath(), "nyrf");
    if (resources.IsEmpty() && NyFile::Exists(path))
        resources.LoadFromFile(path);
}

NyString NyModule::GetDataPath(const NyString& folder)
{
    return MakeFolder(
        NormalizePath(CombinePath(NyFile::GetSystemPath(NyFile::SystemPathKind::UserData), folder)));
}

NyString NyModule::GetOwnDataPath()
{
    return MakeFolder(NyFile::GetSystemPath(NyFile::SystemPathKind::OwnData));
}

NyString NyModule::GetGlobalDataPath()
{
    return GetDataPath(GlobalDataFolder);
}

NyString NyModule::FindDocumentation(const NyString& fileName) const
{
    const auto within = [&](const NyString& data) {
        return CombinePath(CombinePath(data, docFolder), fileName);
    };
    const NyString own = within(GetGlobalDataPath());
    return NyFile::Exists(own)
        ? own
        : within(CombinePath(NyFile::GetSystemPath(NyFile::SystemPathKind::Data), GlobalDataFolder));
}

NyString NyModule::LoadDocumentation(const NyString& document) const
{
    try {
        return NyStdFileStream(FindDocumentation(document + ".txt"), NyStdFileStream::OpenRead).ReadAllText();
    } catch (const NyException&) {
        return {};
    }
}

int NyModule::AccessService(const NyString& service, const NyCallbackArguments& arguments) const
{
    const int index = services.Find(service);
    return index < 0 ? -1 : services[index].value(arguments);
}

void NyModule::DLLLoaded(NyDynamicLibrary& library)
{
    using Introduction = decltype(&NyLibraryDLLInitialize);
    const auto introduce = reinterpret_cast<Introduction>(library.GetFunction("NyLibraryDLLInitialize"));
    if (introduce)
        library.services.reset(introduce(&LibraryLock()));
}
