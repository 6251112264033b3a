#include "core/files/NyFileLock.h"

#include "core/NyException.h"
#include "core/files/Paths.h"

#include <cerrno>
#include <chrono>
#include <cstdint>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

namespace {
std::int64_t GetTimeOf(int file)
{
    struct stat status = {};
    fstat(file, &status);
    return status.st_mtim.tv_sec * 1'000'000'000 + status.st_mtim.tv_nsec;
}
} // namespace

NyFileLock::NyFileLock(const NyString& path)
    : file(open(ToSystemPath(path).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666))
{
    if (file >= 0 && LockInTime())
        return;
    KeepSystemError();
    if (file >= 0)
        close(file);
    throw NyException::WithSystemText("Could not lock file \"{0}\".", path);
}

// False when one other process has held the lock for two seconds. Whoever gets it marks the file with the
// time, so that those who wait for their turn see that it goes on.
bool NyFileLock::LockInTime() const
{
    using namespace std::chrono;
    auto end = steady_clock::now() + 2s;
    std::int64_t mark = GetTimeOf(file);
    while (flock(file, LOCK_EX | LOCK_NB) != 0) {
        if (errno == EINTR)
            continue;
        // Some network disks have no locks. There it is better to go on without than not to save at all.
        if (errno != EWOULDBLOCK)
            return true;
        if (const std::int64_t newMark = GetTimeOf(file); newMark != mark) {
            mark = newMark;
            end = steady_clock::now() + 2s;
        }
        if (steady_clock::now() > end)
            return false;
        std::this_thread::sleep_for(5ms);
    }
    futimens(file, nullptr);
    return true;
}

NyFileLock::~NyFileLock()
{
    flock(file, LOCK_UN); // a process that was forked meanwhile would keep it
    close(file);
}
