/*
 * Sets up and takes the locks that rest on pthread mutexes and semaphores, and keeps the pointer
 * to the process-wide lock. Both kinds of mutex come from one helper and differ by the attribute
 * their constructor adds. Finite waits run to a fixed end on the monotonic clock.
 */
#include "core/threads/NyLock.h"

#include <atomic>
#include <cerrno>
#include <ctime>

namespace {
// Both are initialized before any constructor of a global runs, so such a constructor may lock
// already.
constinit NyLock ownLibraryLock;
constinit std::atomic<NySynchronizer*> libraryLock{&ownLibraryLock};

// One that its thread may lock again.
template <class SetKind>
void InitializeMutex(pthread_mutex_t& mutex, SetKind setKind)
{
    pthread_mutexattr_t attributes;
    pthread_mutexattr_init(&attributes);
    pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
    setKind(&attributes);
    pthread_mutex_init(&mutex, &attributes);
    pthread_mutexattr_destroy(&attributes);
}

timespec MonotonicTimeAfter(int milliseconds)
{
    timespec time;
    clock_gettime(CLOCK_MONOTONIC, &time);
    // With 600'000'000 ns on the clock, 2500 ms make this 1'100'000'000: the seconds grow by 2 + 1
    // and 100'000'000 ns remain, as tv_nsec must stay below a second.
    const long nanoseconds = time.tv_nsec + milliseconds % 1000 * 1'000'000L;
    time.tv_sec += milliseconds / 1000 + nanoseconds / 1'000'000'000;
    time.tv_nsec = nanoseconds % 1'000'000'000;
    return time;
}
} // namespace

NyAudioLock::NyAudioLock()
{
    InitializeMutex(mutex, [](pthread_mutexattr_t* attributes) {
        pthread_mutexattr_setprotocol(attributes, PTHREAD_PRIO_INHERIT);
    });
}

NyMutex::NyMutex()
{
    InitializeMutex(mutex, [](pthread_mutexattr_t* attributes) {
        pthread_mutexattr_setrobust(attributes, PTHREAD_MUTEX_ROBUST);
    });
}

bool NyMutex::Lock(int timeout)
{
    int error = 0;
    if (timeout == NyForever) {
        error = pthread_mutex_lock(&mutex);
    } else if (timeout <= 0) {
        error = pthread_mutex_trylock(&mutex);
    } else {
        const timespec end = MonotonicTimeAfter(timeout);
        error = pthread_mutex_clocklock(&mutex, CLOCK_MONOTONIC, &end);
    }
    // The last holder died, and this thread has the mutex now. Unlocking it without this call
    // would make it unusable for good.
    if (error == EOWNERDEAD)
        error = pthread_mutex_consistent(&mutex);
    return error == 0;
}

bool NySemaphore::Lock(int timeout)
{
    const timespec end = MonotonicTimeAfter(std::max(timeout, 0));
    int result = 0;
    // A signal handler may interrupt the wait. Since the end is absolute, starting again does not
    // prolong it.
    do {
        result = timeout == NyForever ? sem_wait(&permissions)
                                      : sem_clockwait(&permissions, CLOCK_MONOTONIC, &end);
    } while (result != 0 && errno == EINTR);
    return result == 0;
}

NySynchronizer& LibraryLock()
{
    return *libraryLock.load(std::memory_order_acquire);
}

void ShareLibraryLock(NySynchronizer* lock)
{
    libraryLock.store(lock ? lock : &ownLibraryLock, std::memory_order_release);
}
