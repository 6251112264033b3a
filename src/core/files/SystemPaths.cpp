#include "core/NyGlobal.h"
#include "core/files/NyFile.h"
#include "core/files/Paths.h"

#include <cerrno>
#include <cstdlib>
#include <dlfcn.h>
#include <fstream>
#include <memory>
#include <string>
#include <string_view>

namespace {

constexpr char MakerFolder[] = "Veltrane";

// Empty unless the variable holds an absolute path.
NyString GetPathVariable(const char* name)
{
    const char* value = std::getenv(name);
    return value && value[0] == '/' ? NormalizePath(FromSystemPath(value)) : NyString();
}

NyString GetHome()
{
    NyString home = GetPathVariable("HOME");
    if (home.IsEmpty()) {
        KeepSystemError(ENOENT);
        throw NyException::WithSystemText("Could not retrieve system path.");
    }
    return home;
}

NyString GetBaseFolder(const char* variable, const NyString& usualInHome)
{
    const NyString folder = GetPathVariable(variable);
    return folder.IsEmpty() ? CombinePath(GetHome(), usualInHome) : folder;
}

NyString GetConfigurationFolder()
{
    return GetBaseFolder("XDG_CONFIG_HOME", ".config");
}

// The text between the quotes, where '\' keeps the next character as it is.
std::string Unquote(std::string_view quoted)
{
    std::string text;
    for (std::size_t i = 1; i < quoted.size() && quoted[i] != '"'; ++i) {
        if (quoted[i] == '\\' && i + 1 < quoted.size())
            ++i;
        text.push_back(quoted[i]);
    }
    return text;
}

// The user may have moved these folders; the desktop keeps a list of lines such as
// XDG_DESKTOP_DIR="$HOME/Desktop".
NyString GetUserFolder(std::string_view key)
{
    constexpr std::string_view Home = "$HOME";
    std::ifstream list(ToSystemPath(CombinePath(GetConfigurationFolder(), "user-dirs.dirs")));
    for (std::string line; std::getline(list, line);) {
        if (!line.starts_with(key) || line.substr(key.size(), 2) != "=\"")
            continue;
        const std::string folder = Unquote(std::string_view(line).substr(key.size() + 1));
        if (folder.starts_with(Home))
            return NormalizePath(CombinePath(GetHome(), FromSystemPath(folder.substr(Home.size()))));
        if (folder.starts_with('/'))
            return NormalizePath(FromSystemPath(folder));
    }
    return GetHome();
}

NyString FindOwnLibrary()
{
    static const char ownSymbol = 0;
    Dl_info library{};
    if (!dladdr(&ownSymbol, &library) || !library.dli_fname)
        return {};
    const std::unique_ptr<char, decltype(&std::free)> path(realpath(library.dli_fname, nullptr), std::free);
    return FromSystemPath(path ? path.get() : library.dli_fname);
}

// Found once, since the host may have named the library by a way from the current folder, and go elsewhere.
struct OwnLibrary {
    NyString path = FindOwnLibrary();
};
constinit NyGlobal<OwnLibrary> ownLibrary;

// A bundle holds its libraries in Contents/<platform> and its data in Contents/Resources.
NyString GetDataFolder()
{
    const NyString contents = GetPathDirectory(GetPathDirectory(NyFile::GetLibraryPath()));
    const NyString resources = CombinePath(contents, "Resources");
    const bool isBundle = GetFileName(contents) == "Contents" && NyFile::DirectoryExists(resources);
    return isBundle ? resources : "/usr/share";
}

} // namespace

NyString NyFile::GetSystemPath(SystemPathKind kind)
{
    switch (kind) {
    case SystemPathKind::Data:
        return CombinePath(GetDataFolder(), MakerFolder);
    case SystemPathKind::UserData:
        return CombinePath(GetConfigurationFolder(), MakerFolder);
    case SystemPathKind::OwnData:
        return CombinePath(GetSystemPath(SystemPathKind::UserData), RemoveFileExtension(GetLibraryPath()));
    case SystemPathKind::User:
        return GetHome();
    case SystemPathKind::Documents:
    case SystemPathKind::UserDocuments:
        return GetUserFolder("XDG_DOCUMENTS_DIR");
    case SystemPathKind::ProgramFiles:
        return "/opt";
    case SystemPathKind::Components:
        return "/usr/lib";
    case SystemPathKind::StartMenu:
    case SystemPathKind::StartMenuPrograms:
        return "/usr/share/applications";
    case SystemPathKind::UserStartMenu:
    case SystemPathKind::UserStartMenuPrograms:
        return CombinePath(GetBaseFolder("XDG_DATA_HOME", ".local/share"), "applications");
    case SystemPathKind::Desktop:
    case SystemPathKind::UserDesktop:
        return GetUserFolder("XDG_DESKTOP_DIR");
    case SystemPathKind::System:
        return "/usr";
    case SystemPathKind::Fonts:
        return "/usr/share/fonts";
    case SystemPathKind::Temp:
        break;
    }
    const NyString folder = GetPathVariable("TMPDIR");
    return folder.IsEmpty() ? "/tmp" : folder;
}

NyString NyFile::GetLibraryPath()
{
    return ownLibrary->path;
}
