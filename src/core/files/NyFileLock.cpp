#include "core/files/NyFileLock.h"

#include "core/NyException.h"
#include "core/files/Paths.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

NyFileLock::NyFileLock(const NyString& path)
    : file(open(ToSystemPath(path).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666))
{
    if (file < 0) {
        KeepSystemError();
        throw NyException::WithSystemText("Could not lock file \"{0}\".", path);
    }
    // Some network disks have no locks. There it is better to go on without than not to save at all.
    while (flock(file, LOCK_EX) != 0 && errno == EINTR) { }
}

NyFileLock::~NyFileLock()
{
    close(file);
}
