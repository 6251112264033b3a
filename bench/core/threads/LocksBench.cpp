/*
 * Compares what it costs to take and release the standard locks, NyLock and NyERWLock without any
 * contention. Every benchmark owns a local lock that no other thread sees. In the names, Free
 * means that nobody holds the lock before the round, not that the code is lock-free. Held means
 * that the same thread already has it, so that the round is a nested entry.
 */
#include "core/threads/NyERWLock.h"

#include <benchmark/benchmark.h>

#include <shared_mutex>
#include <thread>

// Each lock is taken and released once a round: while nobody holds it, and while this thread does.

namespace {
// The standard locks are cheaper in a process that never had a second thread. A host always has.
[[maybe_unused]] const bool threadsWereSeen = (std::thread([] {}).join(), true);

template <class Lock>
void LockOnce(benchmark::State& state, Lock& lock)
{
    for (auto round : state) {
        lock.lock();
        // Makes the compiler treat memory as changed between the two calls, so that it cannot move
        // memory accesses across this point.
        benchmark::ClobberMemory();
        lock.unlock();
    }
}

void StandardFree(benchmark::State& state)
{
    std::recursive_mutex mutex;
    LockOnce(state, mutex);
}

void StandardHeld(benchmark::State& state)
{
    // A recursive mutex is required here, since locking a plain std::mutex twice in one thread is
    // undefined.
    std::recursive_mutex mutex;
    const std::lock_guard guard(mutex);
    LockOnce(state, mutex);
}

// Has no counterpart for a held lock, because std::shared_mutex may not be taken again by a thread
// that owns it.
void StandardSharedFree(benchmark::State& state)
{
    std::shared_mutex mutex;
    for (auto round : state) {
        const std::shared_lock guard(mutex);
        benchmark::ClobberMemory();
    }
}

void NyLockFree(benchmark::State& state)
{
    NyLock lock;
    for (auto round : state) {
        const NyLockGuard guard(lock);
        benchmark::ClobberMemory();
    }
}

void NyLockHeld(benchmark::State& state)
{
    NyLock lock;
    const NyLockGuard outer(lock);
    for (auto round : state) {
        const NyLockGuard guard(lock);
        benchmark::ClobberMemory();
    }
}

template <NyERWLock::Mode Mode>
void NyERWLockFree(benchmark::State& state)
{
    NyERWLock lock;
    for (auto round : state) {
        const NySyncLocker locker(&lock, Mode);
        benchmark::ClobberMemory();
    }
}

template <NyERWLock::Mode Mode>
void NyERWLockHeld(benchmark::State& state)
{
    NyERWLock lock;
    // The outer hold is for writing in both variants, so the Read variant times a reader's entry
    // by the thread that is already the writer.
    const NySyncLocker outer(&lock, NyERWLock::Write);
    for (auto round : state) {
        const NySyncLocker locker(&lock, Mode);
        benchmark::ClobberMemory();
    }
}
} // namespace

BENCHMARK(StandardFree);
BENCHMARK(StandardSharedFree);
BENCHMARK(NyLockFree);
BENCHMARK(NyERWLockFree<NyERWLock::Read>);
BENCHMARK(NyERWLockFree<NyERWLock::Write>);
BENCHMARK(StandardHeld);
BENCHMARK(NyLockHeld);
BENCHMARK(NyERWLockHeld<NyERWLock::Read>);
BENCHMARK(NyERWLockHeld<NyERWLock::Write>);
