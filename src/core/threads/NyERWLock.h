#pragma once

#include "core/threads/NyLock.h"

#include <atomic>
#include <cstdint>

// A lock for many readers or one writer.
//
// A thread that holds it may take it again in either mode, at next to no cost, and releases its holds in any
// order. Waiting writers go before new readers. A reader may become a writer as soon as every other reader is
// waiting for the same: of several, one writes while the others still hold their read mode.
class NyERWLock {
public:
    enum Mode { Read, Write };

    NyERWLock() = default;
    NyERWLock(const NyERWLock&) = delete;
    NyERWLock& operator=(const NyERWLock&) = delete;
    ~NyERWLock();

    // True when the calling thread got it in time.
    bool Acquire(Mode mode, int timeout = NyForever);
    void Release(Mode mode);

private:
    // What one thread holds. Only that thread touches its counts.
    struct Holder {
        std::atomic<void*> thread{};
        int holds[2] = {}; // by mode
        std::atomic<Holder*> next{};

        bool Covers(Mode mode) const { return (holds[mode] | holds[Write]) != 0; }
    };
    struct Request {
        Mode mode;
        bool reading; // the thread holds read mode already
        bool waiting = false;
        bool getsFirstHolder = false;
    };
    // How many threads do what. A writer does not count as a reader, whatever else it holds.
    struct Census {
        std::uint64_t writing : 3;
        std::uint64_t firstHolderInUse : 1;
        std::uint64_t reading : 15;
        std::uint64_t waitingToRead : 15;
        std::uint64_t waitingToWrite : 15;
        std::uint64_t readingMeanwhile : 15; // those of the waiting writers that hold read mode

        bool SomebodyWaits() const { return waitingToRead || waitingToWrite; }
        void CountWaiting(const Request& request, int change);
        bool Admit(Request& request);
    };

    Holder* OwnHolder();
    Holder* ClaimHolder();
    Holder* Enter(Holder* own, Mode mode, int timeout);
    bool TryToEnter(Request& request);
    bool WaitToEnter(Request& request, int timeout);
    void Leave(Holder& own, Mode mode);
    template <class Change>
    bool ChangeCensus(Change change);

    std::atomic<Census> census{Census{}};
    Holder holders;     // the first goes with a change of the census, the others are claimed one by one
    std::mutex waiting; // whoever waits starts and ends it under this
    std::condition_variable left;
};

// Holds a reader/writer lock until the end of the scope. A null pointer holds nothing.
class [[nodiscard]] NySyncLocker {
public:
    NySyncLocker(NyERWLock* toHold, NyERWLock::Mode inMode, int timeout = NyForever)
        : lock(toHold)
        , mode(inMode)
    {
        if (lock && !lock->Acquire(mode, timeout))
            throw NyException("Could not acquire emulated synchronization object.");
    }
    NySyncLocker(const NySyncLocker&) = delete;
    NySyncLocker& operator=(const NySyncLocker&) = delete;
    ~NySyncLocker()
    {
        if (lock)
            lock->Release(mode);
    }

private:
    NyERWLock* lock;
    NyERWLock::Mode mode;
};
