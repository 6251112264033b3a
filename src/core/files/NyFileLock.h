#pragma once

#include "core/text/NyString.h"

// Keeps other processes that lock the same file waiting until the end of the scope; so does a second one in
// this process. An exception ends the wait when the one who holds the lock seems to be stuck. The file only
// serves as a lock: it is made when missing, and stays.
class [[nodiscard]] NyFileLock {
public:
    explicit NyFileLock(const NyString& path);
    NyFileLock(const NyFileLock&) = delete;
    NyFileLock& operator=(const NyFileLock&) = delete;
    ~NyFileLock();

private:
    bool LockInTime() const;

    int file;
};
