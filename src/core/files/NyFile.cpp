/*
 * Answers questions about paths, changes files and folders, and lists folders entry by entry.
 * FindFiles runs a Finder and DeleteTree runs WalkTree; both read folders through
 * NyFileEnumerator. At its first link the enumerator starts a LinkFollower, so that a silent
 * server holds up the listing only for a limited time. Failed changes become exceptions in
 * CheckCall, while the questions just give false.
 */
#include "core/files/NyFile.h"

#include "core/files/Paths.h"
#include "core/threads/NyThread.h"

#include <array>
#include <cerrno>
#include <chrono>
#include <climits>
#include <cstdio>
#include <fcntl.h>
#include <memory>
#include <mntent.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace fs = std::filesystem;

namespace {

bool IsBareDrive(const NyString& path)
{
    return path.Length() == 2 && path[1] == u':';
}

// Throws with the system's reason when the call has failed.
template <class... Arguments>
void CheckCall(int result, const NyString& text, const Arguments&... arguments)
{
    if (result == 0)
        return;
    // Comes before the text is built, since formatting may itself change errno.
    KeepSystemError();
    throw NyException::WithSystemText(text, arguments...);
}

int RenameWithoutReplacing(const std::string& from, const std::string& to)
{
    if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0)
        return 0;
    if (errno != EINVAL)
        return -1;
    // This file system cannot promise it, so look first.
    struct stat status;
    // lstat does not follow links, so even a link that leads nowhere counts as taken. EEXIST then
    // gives the caller the same reason as renameat2 would.
    if (lstat(to.c_str(), &status) == 0) {
        errno = EEXIST;
        return -1;
    }
    return std::rename(from.c_str(), to.c_str());
}

// It always answers. All else may be a server, or a program that asks one.
bool IsLocalDisk(const mntent& mount)
{
    const std::string_view device = mount.mnt_fsname;
    const std::string_view type = mount.mnt_type;
    return (device.starts_with("/dev/") && device != "/dev/fuse") || type == "tmpfs" || type == "zfs";
}

// Without those of local disks.
std::set<std::string> FindMountPointsIn(const NyString& folder)
{
    std::set<std::string> names;
    std::error_code error;
    // The mount table holds real paths, so the folder has to be resolved before comparing. If that
    // fails, realFolder is empty, equals no parent, and the result is an empty set.
    const fs::path realFolder = fs::canonical(ToSystemPath(folder), error);
    const auto close = [](FILE* list) { endmntent(list); };
    const std::unique_ptr<FILE, decltype(close)> list(setmntent("/proc/self/mounts", "r"), close);
    mntent mount{};
    std::array<char, 2 * PATH_MAX> line;
    while (list && getmntent_r(list.get(), &mount, line.data(), line.size())) {
        const fs::path path = mount.mnt_dir;
        // Only mounts directly in the folder count: for /home, /home/nas gives "nas", while
        // /home/nas/music is passed over. The root has no file name and is skipped.
        if (!path.has_filename() || path.parent_path() != realFolder)
            continue;
        if (IsLocalDisk(mount))
            names.erase(path.filename()); // it may lie over its automounter
        else
            names.insert(path.filename());
    }
    return names;
}

// Finds the links of a folder that lead to no folder, on a thread of its own: the server behind one of them
// may not answer.
class LinkFollower final : public NyThread {
public:
    // Shared by the thread and the waiting side, because either may be gone before the other is
    // done with it.
    struct Findings {
        NyLock lock;
        std::set<std::string> others;
        std::atomic<bool> areComplete{false};
        std::atomic<bool> isOver{false}; // the thread has ended, or nobody waits for it any more
        NySemaphore progress;
    };

    explicit LinkFollower(fs::path folderOfLinks)
        : folder(std::move(folderOfLinks))
    {
        mayGetStuck = true;
    }
    // Must happen in this destructor: by the time the base's runs, the members that Thread uses
    // are destroyed.
    ~LinkFollower() override { StopAndWait(); }

    const std::shared_ptr<Findings> findings = std::make_shared<Findings>();

private:
    int Thread() override
    {
        std::error_code end;
        for (fs::directory_iterator entry(folder, end);
             !end && entry != fs::directory_iterator() && !findings->isOver; entry.increment(end)) {
            std::error_code error;
            if (entry->is_symlink(error) && !entry->is_directory(error)) {
                // Taken only after the link has been looked at. Were it held during that look, a
                // silent server would block the readers of the findings too.
                const NyLockGuard guard(findings->lock);
                findings->others.insert(entry->path().filename());
            }
            findings->progress.Unlock();
        }
        // Set before the semaphore is raised, so that the waiter woken by it finds the loop
        // condition met and does not wait once more.
        findings->areComplete = true;
        findings->progress.Unlock();
        return 0;
    }
    // Whoever sets isOver second does the deleting. If it was already true, the waiter has given
    // up and released the object, which must then delete itself.
    void Finished() override { deleteWhenFinished = findings->isOver.exchange(true); }

    const fs::path folder;
};

// Links that have not answered in time count as folders: the user may want to open them.
std::function<bool(const fs::path& link)> FollowLinksIn(const fs::path& folder)
{
    constexpr int PatienceWithOne = 500;
    constexpr std::chrono::seconds PatienceWithAll(2);
    const auto end = std::chrono::steady_clock::now() + PatienceWithAll;
    auto follower = std::make_unique<LinkFollower>(folder);
    const auto findings = follower->findings;
    follower->Start();
    while (!findings->areComplete) {
        // Goes on while each entry reports within PatienceWithOne and the total time is not used
        // up. Many links that are slow but answer thus cost about two seconds at most, not the sum
        // of their delays.
        if (findings->progress.Lock(PatienceWithOne) && std::chrono::steady_clock::now() < end)
            continue;
        // False before the exchange means that the thread still runs, and destroying the follower
        // would wait for it. If it was true, the thread has finished and the unique_ptr deletes it
        // as usual.
        if (!findings->isOver.exchange(true))
            follower.release(); // it deletes itself
        break;
    }
    // Holds the findings, not the follower, so it works after that is gone. The lock is still
    // needed, as an abandoned thread may add one more name.
    return [findings](const fs::path& link) {
        const NyLockGuard guard(findings->lock);
        return !findings->others.contains(link.filename());
    };
}

// One search through a folder and those below it.
class Finder {
public:
    Finder(const NyFileSearch& whatToFind, NyStringList& results)
        : search(whatToFind)
        , found(results)
    {
    }

    void List(const NyString& folder, const NyString& prefix)
    {
        // The order matters: a folder that enters refuses is not recorded as entered, so it can
        // still be listed when reached by another path.
        if ((search.enters && !search.enters(folder)) || !IsNew(folder))
            return;
        // A recursive search needs the folders even when they are not wanted as results; the test
        // below keeps them out of the list.
        NyFileEnumerator entries(folder, search.folders || search.recursive, search.files, search.filter);
        for (NyFileEnumerator::Entry entry; entries.Next(entry);) {
            const NyString name = CombinePath(prefix, entry.name);
            const NyString path = CombinePath(folder, entry.name);
            if (!entry.isDirectory || search.folders)
                found.Append(name);
            if (search.recursive && entry.isDirectory)
                ListBelow(path, name);
        }
    }

private:
    // A folder that cannot be read, or has gone meanwhile, holds nothing.
    void ListBelow(const NyString& folder, const NyString& prefix)
    {
        try {
            List(folder, prefix);
        } catch (const NyException&) {
            // If the folder can still be listed, the failure has another cause and goes on to the
            // caller. The start folder does not pass through here, so its failure is always
            // reported.
            if (NyFile::DirectoryAccessible(folder))
                throw;
        }
    }

    bool IsNew(const NyString& folder)
    {
        // Device and inode identify the real folder whatever path led to it, which ends loops of
        // links. A folder that stat cannot read counts as new, leaving the failure to the listing.
        struct stat status;
        return stat(ToSystemPath(folder).c_str(), &status) != 0
            || entered.emplace(status.st_dev, status.st_ino).second;
    }

    const NyFileSearch& search;
    NyStringList& found;
    std::set<std::pair<dev_t, ino_t>> entered;
};

} // namespace

bool NyFileFilterList::Accepts(const NyString& fileName) const
{
    const NyString extension = GetFileExtension(fileName);
    // An empty list accepts nothing, whereas a filter without extensions accepts every name.
    return std::any_of(begin(), end(), [&](const NyFileFilter& filter) {
        return filter.extensions.IsEmpty() || filter.extensions.Find(extension) >= 0;
    });
}

bool NyFile::Exists(const NyString& path)
{
    return path.IsEmpty() || access(ToSystemPath(path).c_str(), F_OK) == 0;
}

bool NyFile::IsMissing(const NyString& path)
{
    const std::string file = ToSystemPath(path);
    // Other errors prove nothing: for a file in a folder that may not be searched, errno is
    // EACCES, and both this and Exists give false.
    return access(file.c_str(), F_OK) != 0 && (errno == ENOENT || errno == ENOTDIR);
}

bool NyFile::FileExists(const NyString& path)
{
    std::error_code error;
    return fs::is_regular_file(ToSystemPath(path), error);
}

bool NyFile::DirectoryExists(const NyString& path)
{
    if (path.IsEmpty() || IsBareDrive(path))
        return true;
    struct stat status;
    return stat(ToSystemPath(path).c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

bool NyFile::DirectoryAccessible(const NyString& path)
{
    return path.IsEmpty() || (DirectoryExists(path) && access(ToSystemPath(path).c_str(), R_OK | X_OK) == 0);
}

NyStringList NyFile::FindFiles(const NyString& path, const NyFileSearch& search)
{
    NyStringList found;
    const NyString start = NormalizePath(path);
    // For start /a/b and relativeTo /a the prefix is "b", so a file c in it is given as "b/c".
    const NyString prefix =
        search.relativeTo.IsEmpty() ? start : GetRelativePath(start, NormalizePath(search.relativeTo));
    if (DirectoryExists(start)) {
        Finder(search, found).List(start, prefix);
        if (!search.recursive)
            found.Sort();
    } else if (search.files && Exists(start) && (!search.filter || search.filter->Accepts(start))) {
        found.Append(prefix);
    }
    return found;
}

void NyFile::CreateDirectory(const NyString& path)
{
    if (DirectoryExists(path))
        return;
    const int result = mkdir(ToSystemPath(path).c_str(), 0777);
    if (result != 0 && errno == EEXIST && DirectoryExists(path))
        return; // somebody else was quicker
    CheckCall(result, "Could not create path \"{0}\".", path);
}

void NyFile::CreatePath(const NyString& path)
{
    for (int end = 0; end < path.Length();) {
        // Searching from end + 1 skips a leading '/': "/a/b" creates "/a", then "/a/b".
        const int separator = path.Find(u'/', end + 1);
        end = separator < 0 ? path.Length() : separator;
        CreateDirectory(path.Mid(0, end));
    }
}

void NyFile::Rename(const NyString& from, const NyString& to)
{
    // Otherwise the file itself would count as the existing target and the call would fail.
    if (from == to)
        return;
    CheckCall(RenameWithoutReplacing(ToSystemPath(from), ToSystemPath(to)),
        "Could not rename file \"{0}\" to \"{1}\".", from, to);
}

NyString NyFile::FollowLinks(const NyString& path)
{
    constexpr int MostLinks = 40; // as the system has it
    fs::path file = ToSystemPath(path);
    std::error_code error;
    // A relative target starts at the link's folder; an absolute one replaces the whole path, as
    // operator/ does. The count ends loops of links.
    for (int i = 0; i < MostLinks && fs::is_symlink(file, error); ++i)
        file = file.parent_path() / fs::read_symlink(file, error);
    return FromSystemPath(file.native());
}

NyString NyFile::SetAside(const NyString& path, const NyString& reason)
{
    NyString kept = FormatText("{0}.{1}", path, reason);
    // Tries "x.damaged", then "x.damaged-2", "x.damaged-3" and so on. Should somebody take the
    // name before Rename does, that throws and replaces nothing.
    for (int i = 2; Exists(kept); ++i)
        kept = FormatText("{0}.{1}-{2}", path, reason, i);
    Rename(path, kept);
    return kept;
}

void NyFile::Delete(const NyString& path)
{
    CheckCall(unlink(ToSystemPath(path).c_str()), "Could not delete file \"{0}\".", path);
}

void NyFile::RemoveDirectory(const NyString& path)
{
    CheckCall(rmdir(ToSystemPath(path).c_str()), "Could not remove directory \"{0}\".", path);
}

void NyFile::DeleteTree(const NyString& path, bool keepRoot)
{
    // Roots have no name, and a path that ends in '/' or ".." would lead through a link.
    const NyString root = NormalizePath(path);
    const NyString name = GetFileName(root);
    if (name.IsEmpty() || name == "." || name == ".." || IsBareDrive(root))
        throw NyException("Could not remove directory \"{0}\".", path);

    // Works because a folder is visited after its contents, when rmdir finds it empty.
    WalkTree(
        root,
        [](const NyString& item, bool isDirectory) { isDirectory ? RemoveDirectory(item) : Delete(item); },
        keepRoot);
}

void NyFile::WalkTree(const NyString& path, const TreeVisitor& visit, bool skipRoot)
{
    struct stat status;
    // A path that lstat cannot read is visited as a file too, so that the visitor's own call meets
    // the error. skipRoot has no effect here, and the recursion below does not pass it on.
    if (lstat(ToSystemPath(path).c_str(), &status) != 0 || !S_ISDIR(status.st_mode))
        return visit(path, false);

    NyStringList names; // read first, since the visitor may remove them
    NyFileEnumerator entries(path, true, true);
    for (NyFileEnumerator::Entry entry; entries.Next(entry);)
        names.Append(entry.name);
    for (const NyString& name : names)
        WalkTree(CombinePath(path, name), visit);
    if (!skipRoot)
        visit(path, true);
}

NyFileEnumerator::NyFileEnumerator(
    const NyString& folder, bool withDirectories, bool withFiles, const NyFileFilterList* fileFilter)
    : path(folder)
    , includeDirectories(withDirectories)
    , includeFiles(withFiles)
    , filter(fileFilter)
    , isAtRoots(folder.IsEmpty())
{
    if (isAtRoots)
        return;
    std::error_code error;
    next = fs::directory_iterator(ToSystemPath(path), error);
    CheckListing(error);
}

void NyFileEnumerator::CheckListing(const std::error_code& error) const
{
    if (!error)
        return;
    KeepSystemError(error.value());
    throw NyException::WithSystemText("Could not access path \"{0}\" to get file list.", path);
}

bool NyFileEnumerator::Next(Entry& entry)
{
    // The root is given once. After that, next is still the end iterator, so the following call
    // returns false.
    if (std::exchange(isAtRoots, false)) {
        entry = {.name = "/", .isDirectory = true};
        return includeDirectories;
    }
    while (next != fs::directory_iterator()) {
        std::error_code error;
        const bool isLink = next->is_symlink(error);
        // Made at the first link and kept for the rest, so a folder without links costs no thread.
        if (isLink && !leadsToFolder)
            leadsToFolder = FollowLinksIn(next->path().parent_path());
        // Filled before the increment, which moves next on to another entry.
        entry = {FromSystemPath(next->path().filename().native()),
            isLink ? leadsToFolder(next->path()) : next->is_directory(error), isLink};
        next.increment(error);
        CheckListing(error);
        if (Accept(entry))
            return true;
    }
    return false;
}

bool NyFileEnumerator::LeadsAway(const Entry& entry)
{
    // Read once, at the first question; later mounts are not noticed. The names are only valid for
    // entries of this folder.
    if (!mountPoints)
        mountPoints = path.IsEmpty() ? std::set<std::string>() : FindMountPointsIn(path);
    return entry.isLink || mountPoints->contains(ToSystemPath(entry.name));
}

bool NyFileEnumerator::Accept(const Entry& entry) const
{
    if (entry.isDirectory)
        return includeDirectories;
    // The filter concerns files alone; folders pass whatever they are called.
    return includeFiles && (!filter || filter->Accepts(entry.name));
}
