/*
 * Checks that a file lock keeps a second holder waiting, gives up with an exception after a while,
 * and is free again once released.
 */
#include "core/files/NyFileLock.h"

#include "core/NyException.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <csignal>
#include <optional>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

TEST(NyFileLock, KeepsTheNextOneWaitingButNotForEver)
{
    const TemporaryFolder folder;
    std::optional<NyFileLock> held(folder.Path("lock"));
    std::atomic<bool> isFree{false};
    std::jthread next([&] {
        const NyFileLock lock(folder.Path("lock"));
        EXPECT_TRUE(isFree);
    });
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    // Set before the release, so the waiting thread sees true if it really waited.
    isFree = true;
    held.reset();
    next.join();

    held.emplace(folder.Path("lock"));
    // The child inherits the open files. A lock that lasted until every copy of its descriptor was
    // closed would stay held while the child sleeps, so the release must end it for the child as
    // well.
    const pid_t forked = fork();
    if (forked == 0) {
        sleep(5);
        _exit(0);
    }
    held.reset();
    EXPECT_NO_THROW(NyFileLock(folder.Path("lock")));
    kill(forked, SIGKILL);
    waitpid(forked, nullptr, 0);

    const NyFileLock stuck(folder.Path("lock"));
    EXPECT_THROW(NyFileLock(folder.Path("lock")), NyException);
    EXPECT_THROW(NyFileLock(folder.Path("missing/lock")), NyException);
}
