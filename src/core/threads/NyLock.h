#pragma once

#include "core/NyException.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <mutex>

#include <pthread.h>
#include <semaphore.h>

// A time-out in milliseconds that never ends. The clock of all time-outs is one that nobody sets.
inline constexpr int NyForever = -1;

// What a thread can hold. Every Lock that succeeds needs its Unlock.
class NySynchronizer {
public:
    // True when the calling thread got it in time.
    virtual bool Lock(int timeout = NyForever) = 0;
    virtual void Unlock() = 0;

protected:
    ~NySynchronizer() = default;
};

// The lock for short work. The thread that holds it may lock it again. A time-out of 0 only tries; every
// other one waits for as long as it takes.
class NyLock final : public NySynchronizer {
public:
    constexpr NyLock() = default;

    bool Lock(int timeout = NyForever) override
    {
        if (timeout == 0)
            return mutex.try_lock();
        mutex.lock();
        return true;
    }
    void Unlock() override { mutex.unlock(); }

private:
    std::recursive_mutex mutex;
};

// The lock for what the audio thread may have to wait for. While it does, the thread that holds the lock runs
// as urgently, so that nobody else on a busy machine keeps the audio waiting. Time-outs are those of NyLock.
class NyAudioLock final : public NySynchronizer {
public:
    NyAudioLock();
    NyAudioLock(const NyAudioLock&) = delete;
    NyAudioLock& operator=(const NyAudioLock&) = delete;
    ~NyAudioLock() { pthread_mutex_destroy(&mutex); }

    bool Lock(int timeout = NyForever) override
    {
        return (timeout == 0 ? pthread_mutex_trylock(&mutex) : pthread_mutex_lock(&mutex)) == 0;
    }
    void Unlock() override { pthread_mutex_unlock(&mutex); }

private:
    pthread_mutex_t mutex;
};

// A lock that keeps its time-outs and survives a thread that ended while holding it: the next one gets it.
class NyMutex final : public NySynchronizer {
public:
    NyMutex();
    NyMutex(const NyMutex&) = delete;
    NyMutex& operator=(const NyMutex&) = delete;
    ~NyMutex() { pthread_mutex_destroy(&mutex); }

    bool Lock(int timeout = NyForever) override;
    void Unlock() override { pthread_mutex_unlock(&mutex); }

private:
    pthread_mutex_t mutex;
};

// Counts permissions: Unlock adds one, Lock waits for one and takes it. Starts with none. Unlock never waits,
// so that the audio thread may wake another with it.
class NySemaphore final : public NySynchronizer {
public:
    NySemaphore() { sem_init(&permissions, 0, 0); }
    NySemaphore(const NySemaphore&) = delete;
    NySemaphore& operator=(const NySemaphore&) = delete;
    ~NySemaphore() { sem_destroy(&permissions); }

    bool Lock(int timeout = NyForever) override;
    void Unlock() override { sem_post(&permissions); }

private:
    sem_t permissions;
};

// Holds a lock until the end of the scope. A null pointer holds nothing.
class [[nodiscard]] NyLockGuard {
public:
    explicit NyLockGuard(NySynchronizer* toHold, int timeout = NyForever)
        : lock(toHold)
    {
        if (lock && !lock->Lock(timeout))
            throw NyException("Could not acquire mutex.");
    }
    explicit NyLockGuard(NySynchronizer& toHold, int timeout = NyForever)
        : NyLockGuard(&toHold, timeout)
    {
    }
    NyLockGuard(const NyLockGuard&) = delete;
    NyLockGuard& operator=(const NyLockGuard&) = delete;
    ~NyLockGuard() { Unlock(); }

    // Lets go before the scope ends.
    void Unlock()
    {
        if (lock)
            std::exchange(lock, nullptr)->Unlock();
    }

private:
    NySynchronizer* lock;
};

// Holds a lock until the end of the scope if that was free. For threads that must not wait.
class [[nodiscard]] NyTryLockGuard {
public:
    explicit NyTryLockGuard(NySynchronizer& toTry)
        : lock(toTry.Lock(0) ? &toTry : nullptr)
    {
    }
    NyTryLockGuard(const NyTryLockGuard&) = delete;
    NyTryLockGuard& operator=(const NyTryLockGuard&) = delete;
    ~NyTryLockGuard()
    {
        if (lock)
            lock->Unlock();
    }

    explicit operator bool() const { return lock; }

private:
    NySynchronizer* lock;
};

// The process-wide lock of all event lists and queues. It is there before any other object of the library and
// after all of them. Nobody calls foreign code or waits while holding it.
NySynchronizer& LibraryLock();
// Takes over the lock of another library of the family, so that both share one, or with null the own one
// again. Only while nothing can be locked.
void ShareLibraryLock(NySynchronizer* lock);

// Waits until the condition holds, and tells whether it does.
template <class Condition>
bool NyWaitFor(
    std::condition_variable& changed, std::unique_lock<std::mutex>& guard, int timeout, Condition condition)
{
    if (timeout != NyForever)
        return changed.wait_for(guard, std::chrono::milliseconds(std::max(timeout, 0)), condition);
    changed.wait(guard, condition);
    return true;
}
