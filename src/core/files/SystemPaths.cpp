#include "core/NyGlobal.h"
#include "core/files/NyFile.h"
#include "core/files/Paths.h"

#include <array>
#include <cstdlib>
#include <dlfcn.h>
#include <fstream>
#include <memory>
#include <pwd.h>
#include <string>
#include <string_view>
#include <unistd.h>

namespace {

constexpr char MakerFolder[] = "Veltrane";

// Empty unless it is an absolute path.
NyString ReadPath(const char* path)
{
    return path && path[0] == '/' ? NormalizePath(FromSystemPath(path)) : NyString();
}

NyString GetPathVariable(const char* name)
{
    return ReadPath(std::getenv(name));
}

NyString FindHomeOfUser()
{
    std::array<char, 16384> texts;
    passwd user{};
    passwd* found = nullptr;
    getpwuid_r(getuid(), &user, texts.data(), texts.size(), &found);
    const NyString home = ReadPath(found ? found->pw_dir : nullptr);
    return home.IsEmpty() ? "/" : home;
}

// What the user database says. It may be on a server, so it is asked once.
struct UserEntry {
    NyString home = FindHomeOfUser();
};
constinit NyGlobal<UserEntry> userEntry;

// A service or a container may run without the variable, and its user may be in no database. Then the root
// serves: nothing is found there, and whoever saves is told why he cannot.
NyString GetHome()
{
    const NyString home = GetPathVariable("HOME");
    return home.IsEmpty() ? userEntry->home : home;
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
