#pragma once

#include "core/text/NyIdentifiers.h"

#include <filesystem>
#include <functional>
#include <optional>
#include <set>

// One choice of a file dialog: a name for people, and the extensions (without '.') of the files to show.
// Without extensions it stands for all files.
struct NyFileFilter {
    NyString name;
    NyStringList extensions;
};

class NyFileFilterList : public NyList<NyFileFilter> {
public:
    using NyList<NyFileFilter>::NyList;

    bool Accepts(const NyString& fileName) const;
};

// What to look for in a folder.
struct NyFileSearch {
    bool folders = false;
    bool files = false;
    bool recursive = false;
    NyString relativeTo = {};                 // names are given from here; else whole paths
    const NyFileFilterList* filter = nullptr; // of files
    std::function<bool(const NyString& folder)> enters = nullptr; // whether a folder is listed at all
};

// The files and folders of the machine. Paths are those of core/files/Paths.h.
class NyFile {
public:
    enum class SystemPathKind {
        Data,      // what came with the library: "Veltrane" in its bundle's Resources, else in /usr/share
        UserData,  // "Veltrane" in the user's configuration folder
        User,      // the home folder
        Documents, // for all users, which is the same as UserDocuments here
        UserDocuments,
        ProgramFiles,
        Components, // what programs share
        StartMenu,  // the start menus are the desktop's folders of applications
        UserStartMenu,
        StartMenuPrograms,
        UserStartMenuPrograms,
        Desktop, // for all users, which is the same as UserDesktop here
        UserDesktop,
        System,
        Fonts,
        Temp,
        OwnData, // the folder in UserData that bears this library's name
    };
    // The folder is not created.
    static NyString GetSystemPath(SystemPathKind kind);
    // The real path of the file that this code was loaded from.
    static NyString GetLibraryPath();
    // Appends the roots of the file system, of which there is one.
    static void GetDrives(NyStringList& drives) { drives.Append("/"); }

    // The empty path and a bare drive ("C:") count as existing folders. None of these throws.
    static bool Exists(const NyString& path);
    // Not the opposite: what the system cannot look at now may well be there.
    static bool IsMissing(const NyString& path);
    static bool FileExists(const NyString& path); // a regular one or a link to one: no pipe, no device
    static bool DirectoryExists(const NyString& path);
    static bool DirectoryAccessible(const NyString& path); // exists and can be listed

    // Sorted by name, but for a recursive search, which gives each folder's contents after the folder. Links
    // are followed; each real folder is entered once. A path that names a file gives that file.
    static NyStringList FindFiles(const NyString& path, const NyFileSearch& search);

    // Nothing happens when the folder is there.
    static void CreateDirectory(const NyString& path);
    static void CreatePath(const NyString& path); // with every folder above it
    // The file that the path leads to. It need not exist.
    static NyString FollowLinks(const NyString& path);
    // Never replaces what is there.
    static void Rename(const NyString& from, const NyString& to);
    // Gives a file another name, so that a new one can take its place. Returns that name.
    static NyString SetAside(const NyString& path, const NyString& reason = "damaged");
    static void Delete(const NyString& path);
    static void RemoveDirectory(const NyString& path); // an empty one

    // Removes the folder and all it holds, or only the latter. A link is removed itself, never followed.
    static void DeleteTree(const NyString& path, bool keepRoot = false);
    using TreeVisitor = std::function<void(const NyString& path, bool isDirectory)>;
    // Visits all files and folders from `path` on, each folder after what it holds. Links count as files.
    static void WalkTree(const NyString& path, const TreeVisitor& visit, bool skipRoot = false);

    // Starts a program, looked up in PATH when it has no folder, or else opens a document with its program.
    // Gives the exit code after waiting, else 0. A working directory stays the process's own.
    static int Execute(
        const NyString& file, const NyStringList& arguments, const NyString& directory, bool wait);
    // These never throw. False when nothing could be started.
    static bool ExecuteWWW(const NyString& address); // or the path of a local page
    static bool ExecuteMail(const NyString& address, const NyString& subject);
};

template <>
inline constexpr std::string_view NyIdentifiersOf<NyFile::SystemPathKind>[] {
    "data", "userdata", "user", "documents", "userdocuments", "programfiles", "components", "startmenu",
        "userstartmenu", "startmenuprograms", "userstartmenuprograms", "desktop", "userdesktop", "system",
        "fonts", "temp"
};

// Lists one folder entry by entry, in the system's order. The empty path lists the roots.
class NyFileEnumerator {
public:
    struct Entry {
        NyString name;
        bool isDirectory = false; // or a link to one, or to a server that does not answer
        bool isLink = false;
    };

    NyFileEnumerator(const NyString& path, bool includeDirectories, bool includeFiles,
        const NyFileFilterList* filter = nullptr);

    bool Next(Entry& entry);
    // Whether a link or a mount point leads from the entry to what may be a server. Whoever looks there waits
    // until it answers; this function does not.
    bool LeadsAway(const Entry& entry);

private:
    bool Accept(const Entry& entry) const;
    void CheckListing(const std::error_code& error) const;

    NyString path;
    bool includeDirectories;
    bool includeFiles;
    const NyFileFilterList* filter;
    bool isAtRoots;
    std::filesystem::directory_iterator next;
    std::function<bool(const std::filesystem::path& link)> leadsToFolder; // once there was a link
    std::optional<std::set<std::string>> mountPoints; // their names in this folder, when they were needed
};
