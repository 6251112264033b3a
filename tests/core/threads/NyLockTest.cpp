/*
 * Checks the locks with real threads: who gets in, who has to wait and what is left after a
 * release. OnAnotherThread makes a single attempt from outside, since the same thread may take
 * most of these locks again. Contender keeps a second thread inside a lock for as long as a test
 * needs it, with two semaphores carrying the signals. The later tests deal with the order of
 * readers and writers, and a stress run mixes all modes.
 */
#include "core/threads/NyERWLock.h"

#include <gtest/gtest.h>

#include <fstream>
#include <thread>

namespace {
// Runs the function on another thread and hands back what it returns.
template <class Function>
auto OnAnotherThread(Function function)
{
    // The result needs a default value, so the function cannot return void. Joining at once keeps
    // the captured references valid.
    decltype(function()) result{};
    std::thread([&] { result = function(); }).join();
    return result;
}

// A thread that takes a mode, holds it until Release, and tells when it has got it.
class Contender {
public:
    Contender(NyERWLock& lock, NyERWLock::Mode mode)
        : thread([&lock, mode, this] {
            const NySyncLocker locker(&lock, mode);
            // Leaves one permission, and a successful HasGotIt uses it up, so it tells the news
            // once. The thread then stays in the lock until Release.
            got.Unlock();
            release.Lock();
        })
    {
    }
    ~Contender() { Release(); }

    bool HasGotIt(int timeout) { return got.Lock(timeout); }
    void Release()
    {
        // Release may be called by the test and again by the destructor, and the second call must
        // do nothing.
        if (!thread.joinable())
            return;
        // The permission has to come before the join, or both threads would wait for each other.
        // The lock must also be free for the mode by then, as a thread still waiting for it cannot
        // end.
        release.Unlock();
        thread.join();
    }

private:
    NySemaphore got;
    NySemaphore release;
    // Declared last so that both semaphores exist before the thread starts to use them.
    std::thread thread;
};

// Whether the system runs this thread before all ordinary ones: its priority, the 18th field, is negative
// then.
bool IsUrgent()
{
    std::ifstream status("/proc/thread-self/stat");
    std::string field;
    for (int i = 0; i < 18; ++i)
        status >> field;
    return field.starts_with('-');
}

// Soon is the limit for things that must happen, so it is rarely used up. AWhile is waited out in
// full when something must not happen, so it is short. Both are in milliseconds.
constexpr int Soon = 5000;
constexpr int AWhile = 30;
} // namespace

TEST(NySynchronizer, IsHeldByOneThreadThatMayTakeItAgain)
{
    NyLock lock;
    NyAudioLock audioLock;
    NyMutex mutex;
    for (NySynchronizer* each : std::initializer_list<NySynchronizer*>{&lock, &audioLock, &mutex}) {
        NyLockGuard outer(each);
        {
            const NyLockGuard inner(each);
        }
        // The inner guard has given back its hold, but the outer one still counts, so another
        // thread must fail.
        EXPECT_FALSE(OnAnotherThread([=] { return each->Lock(0); }));
        outer.Unlock();
        // The thread that took the lock must also be the one to release it, hence the Unlock in
        // the same expression.
        EXPECT_TRUE(OnAnotherThread([=] { return each->Lock(0) && (each->Unlock(), true); }));
    }
    const NyLockGuard nothing(nullptr);
}

TEST(NyAudioLock, ItsHolderIsAsUrgentAsWhoWaits)
{
    NyAudioLock lock;
    NyLockGuard guard(lock);
    std::atomic<bool> mayBeUrgent = true;
    std::thread audio([&] {
        const sched_param urgent{.sched_priority = 10};
        // Without the right to use real-time scheduling this call fails, and the flag then ends
        // the wait below and skips the test.
        mayBeUrgent = pthread_setschedparam(pthread_self(), SCHED_FIFO, &urgent) == 0;
        const NyLockGuard waiting(lock);
    });
    // The main thread holds the lock and watches its own priority, which should rise once the
    // urgent thread waits for it.
    for (int i = 0; i < Soon && mayBeUrgent && !IsUrgent(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    // Read before the unlock, since the borrowed priority ends with it.
    const bool wasUrgent = IsUrgent();
    guard.Unlock();
    // The skip below leaves the function, so the thread has to be joined first.
    audio.join();
    if (!mayBeUrgent)
        GTEST_SKIP() << "This user may not start urgent threads.";
    EXPECT_TRUE(wasUrgent);
    EXPECT_FALSE(IsUrgent());
}

TEST(NyMutex, KeepsItsTimeOutAndSurvivesItsHolder)
{
    NyMutex mutex;
    {
        const NyLockGuard guard(mutex);
        EXPECT_FALSE(OnAnotherThread([&] { return mutex.Lock(AWhile); }));
    }
    // The thread ends without unlocking. The mutex must then pass to the next one who asks and not
    // stay locked for good.
    std::thread([&] { mutex.Lock(); }).join();
    EXPECT_TRUE(mutex.Lock());
    mutex.Unlock();
}

TEST(NySemaphore, CountsPermissions)
{
    NySemaphore semaphore;
    // A new semaphore has no permissions, and a guard that cannot lock in time throws.
    EXPECT_THROW(NyLockGuard(semaphore, 0), NyException);
    semaphore.Unlock();
    semaphore.Unlock();
    EXPECT_TRUE(semaphore.Lock());
    // Permissions have no owner: one thread may take both, and the third attempt fails.
    EXPECT_TRUE(semaphore.Lock(0));
    EXPECT_FALSE(semaphore.Lock(1));
}

TEST(NyERWLock, AWaitingWriterGoesBeforeNewReadersButNotBeforeOldOnes)
{
    NyERWLock lock;
    ASSERT_TRUE(lock.Acquire(NyERWLock::Read));
    Contender writer(lock, NyERWLock::Write);
    EXPECT_FALSE(writer.HasGotIt(AWhile));
    // The lock is only read at this moment, but a new reader is refused because a writer waits.
    EXPECT_FALSE(OnAnotherThread([&] { return lock.Acquire(NyERWLock::Read, 0); }));
    // This thread already reads. If it had to queue behind the writer, which waits for it, neither
    // could go on.
    EXPECT_TRUE(lock.Acquire(NyERWLock::Read, 0));
    lock.Release(NyERWLock::Read);
    // Read was acquired twice, so only the second release lets the writer in.
    lock.Release(NyERWLock::Read);
    EXPECT_TRUE(writer.HasGotIt(Soon));
    EXPECT_THROW(NySyncLocker(&lock, NyERWLock::Read, 0), NyException);
}

TEST(NyERWLock, AWriterThatGivesUpLetsReadersThrough)
{
    NyERWLock lock;
    const NySyncLocker reading(&lock, NyERWLock::Read);
    std::thread writer([&] { EXPECT_FALSE(lock.Acquire(NyERWLock::Write, 3 * AWhile)); });
    // Gives the writer time to start waiting, so that the reader arrives behind it.
    std::this_thread::sleep_for(std::chrono::milliseconds(AWhile));
    Contender reader(lock, NyERWLock::Read);
    // The first read hold is never released here, so the reader can only get in because the
    // departing writer wakes it.
    EXPECT_TRUE(reader.HasGotIt(Soon));
    writer.join();
}

TEST(NyERWLock, AWriterMayReadOnAfterWriting)
{
    NyERWLock lock;
    lock.Acquire(NyERWLock::Write);
    lock.Acquire(NyERWLock::Read);
    Contender reader(lock, NyERWLock::Read);
    EXPECT_FALSE(reader.HasGotIt(AWhile));
    // The read hold taken inside the write remains, so other readers may enter now but writers may
    // not.
    lock.Release(NyERWLock::Write);
    EXPECT_TRUE(reader.HasGotIt(Soon));
    EXPECT_FALSE(OnAnotherThread([&] { return lock.Acquire(NyERWLock::Write, 0); }));
    reader.Release();
    lock.Release(NyERWLock::Read);
    // Succeeds only if each hold has been counted back to zero.
    EXPECT_TRUE(OnAnotherThread(
        [&] { return lock.Acquire(NyERWLock::Write, 0) && (lock.Release(NyERWLock::Write), true); }));
}

// Readers that become writers, writers that read, in all mixes: no write is lost and nobody is left behind.
TEST(NyERWLock, Stress)
{
    NyERWLock lock;
    int written = 0; // only the lock guards it
    std::atomic<int> allWrites = 0;
    const auto work = [&](unsigned random) {
        int ownWrites = 0;
        const auto anyMode = [&] {
            random = random * 1103515245 + 12345;
            // Uses a higher bit because the lowest bit of this generator merely alternates.
            return random >> 16 & 1 ? NyERWLock::Write : NyERWLock::Read;
        };
        for (int round = 0; round < 3000; ++round) {
            const NySyncLocker outer(&lock, anyMode());
            const NySyncLocker middle(&lock, anyMode());
            // Odd rounds wait without limit and even ones only try. The outer holds may be reads,
            // so several readers can ask to write at once, and the run ends only if the lock does
            // not leave them waiting for each other. A round without the write is not counted.
            if (!lock.Acquire(NyERWLock::Write, round % 2 ? NyForever : 0))
                continue;
            ++written;
            ++ownWrites;
            // Releases only the hold taken by hand. The two lockers give theirs back at the end of
            // the round, also after continue.
            lock.Release(NyERWLock::Write);
        }
        allWrites += ownWrites;
    };
    std::vector<std::thread> threads;
    for (unsigned seed = 1; seed <= 6; ++seed)
        threads.emplace_back(work, seed);
    for (std::thread& thread : threads)
        thread.join();
    // Two threads writing at once could lose an increment of the plain integer, and the sums would
    // then differ.
    EXPECT_EQ(written, allWrites);
    // Proves that no hold is left over after all the mixed rounds.
    EXPECT_TRUE(lock.Acquire(NyERWLock::Write, 0));
    lock.Release(NyERWLock::Write);
}
