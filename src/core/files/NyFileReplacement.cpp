#include "core/files/NyFileReplacement.h"

#include "core/NyException.h"
#include "core/files/NyFile.h"
#include "core/files/Paths.h"

#include <atomic>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

constexpr mode_t AccessRights = 0777;
constexpr mode_t OwnerMayWrite = 0600;    // until the file is whole, even when the target is protected
constexpr mode_t RightsOfNewFiles = 0666; // less what the user's mask takes away

NyException CouldNotCreate(const NyString& file)
{
    return NyException(NyError::Open,
        "File \"{0}\" could not be created. Make sure there is no write-protected file already existing.",
        file);
}

constexpr char CopyStart[] = ".veltrane-"; // then the process and a number

bool IsCopyName(std::string_view name)
{
    return name.starts_with(CopyStart)
        && name.find_first_not_of("0123456789-", std::size(CopyStart) - 1) == std::string_view::npos;
}

// A process that is killed while it saves leaves its copy behind. Only in the user's settings can nobody else
// have made such a file.
void RemoveAbandonedCopies(const fs::path& folder)
{
    constexpr std::chrono::days LongestSave(1);
    const std::string settings = ToSystemPath(NyFile::GetSystemPath(NyFile::SystemPathKind::UserData)) + '/';
    if (!(folder.native() + '/').starts_with(settings))
        return;
    for (const fs::directory_entry& entry : fs::directory_iterator(folder)) {
        std::error_code error; // another process may be removing it too
        if (IsCopyName(entry.path().filename().native()) && entry.is_regular_file(error)
            && entry.last_write_time(error) < fs::file_time_type::clock::now() - LongestSave && !error)
            fs::remove(entry.path(), error);
    }
}

} // namespace

NyFileReplacement::NyFileReplacement(const NyString& file)
    : name(file)
    , target(ToSystemPath(NyFile::FollowLinks(NormalizePath(file))))
{
    if (target.empty())
        throw CouldNotCreate(name);
    struct stat status;
    if (lstat(target.c_str(), &status) == 0) {
        if (!S_ISREG(status.st_mode)) // such as a device, which nothing may take the place of
            throw CouldNotCreate(name);
        targetRights = status.st_mode & AccessRights;
    }
    Create(targetRights.value_or(RightsOfNewFiles) | OwnerMayWrite);
    GuardEntrance("Remove abandoned copies", [&] { RemoveAbandonedCopies(fs::path(target).parent_path()); });
}

NyFileReplacement::~NyFileReplacement()
{
    if (!isCommitted)
        unlink(ToSystemPath(path).c_str());
}

void NyFileReplacement::Create(mode_t rights)
{
    static std::atomic<unsigned> counter;
    const NyString folder = GetPathDirectory(FromSystemPath(target));
    int file = -1;
    do {
        path = CombinePath(folder, FormatText("{0}{1}-{2}", CopyStart, getpid(), ++counter));
        file = open(ToSystemPath(path).c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, rights);
    } while (file < 0 && errno == EEXIST);
    if (file < 0) {
        KeepSystemError();
        NyException failure = CouldNotCreate(name);
        failure.message += " " + GetSystemErrorText(); // mostly it is the folder that refuses
        throw failure;
    }
    close(file);
}

void NyFileReplacement::Commit()
{
    const std::string written = ToSystemPath(path);
    if (!Flush() || std::rename(written.c_str(), target.c_str()) != 0)
        throw NyException(NyError::Data, "Error writing to file \"{0}\". Probably disk full.", name);
    isCommitted = true;

    // The new name reaches the disk with the folder. When that fails the old contents may come back after a
    // power cut, whole.
    const int folder = open(fs::path(target).parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder >= 0) {
        fsync(folder);
        close(folder);
    }
}

// The file is opened anew, since a stream may have created it anew.
bool NyFileReplacement::Flush() const
{
    const int file = open(ToSystemPath(path).c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return false;
    if (targetRights)
        fchmod(file, *targetRights); // some disks keep no rights
    const bool isSafe = fsync(file) == 0;
    return close(file) == 0 && isSafe;
}
