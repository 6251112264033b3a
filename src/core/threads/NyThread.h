#pragma once

#include "core/events/NyEvent.h"
#include "core/text/NyIdentifiers.h"

#include <sys/types.h>

// A thread of the library. A class derives from it, overrides Thread and calls StopAndWait first in its
// destructor, so that the body never sees a member that has gone.
//
//     int Thread() override
//     {
//         while (Sleep(50))
//             UpdateMeters();
//         return 0;
//     }
class NyThread {
public:
    enum class Priority { Idle, Lowest, Low, Normal, High, Highest, Critical };
    static constexpr int NoResult = -2;

    NyThread() = default;
    NyThread(const NyThread&) = delete;
    NyThread& operator=(const NyThread&) = delete;
    virtual ~NyThread();

    // Also takes back a request to stop. To run the body again, wait for its end first.
    void Start();
    // Also before the start. To raise it above normal takes a right that most users don't have. It stays
    // lower than asked for when the user gave the host less.
    void SetPriority(Priority priority);
    void RequestStop();
    // True when the body has ended, or never began. A thread that has been given a priority is about to
    // begin, unless a stop was requested.
    bool Wait(int timeout = NyForever);
    void StopAndWait();

    // True from the start until somebody has waited for the end.
    bool IsStarted() const;
    // What the body returned, until somebody has waited for the end.
    int Result() const { return result; }

    // Fires on this processor, if there is one, when the body has ended.
    NyEvent<NyOnThreadNotifyParams> finished;
    NyEventProcessor* eventProcessor = nullptr;
    bool deleteWhenFinished = false;
    // Set before the start, for a body that may wait for something that never answers. The library then stays
    // loaded until it ends, and the end of the process waits for it for two seconds only.
    bool mayGetStuck = false;

protected:
    virtual int Thread() = 0;
    virtual void Finished() { }
    // For a body that waits for something else than Sleep: ends that wait. Called at every request to stop,
    // on the thread that makes it, and must not wait itself.
    virtual void WakeForStop() { }

    bool IsStopRequested() const { return stopRequested; }
    // False at once when a stop is or becomes requested, else true after the time.
    bool Sleep(int milliseconds);

private:
    friend class NyProcess;
    enum class State { None, Created, Running, Ended };

    // At the end of the library. False when a thread is stuck, or when they all are in the process that this
    // one was forked from. What they use must stay then.
    static bool StopAll();
    static void* Enter(void* object);
    void CreateSystemThread(std::unique_lock<std::mutex>& guard);
    void OpenGate();
    void WaitForGate();
    void Run();
    void MarkEnded(State endState);
    void EndBody();
    bool HasEnded() const { return state == State::None || state == State::Ended; } // or never began

    mutable std::mutex stateLock;
    std::condition_variable changed; // the state, the id or the request to stop
    State state = State::None;
    pthread_t handle{};
    pid_t id = 0;
    std::atomic<bool> stopRequested{false};
    std::atomic<int> result{NoResult};
};

template <>
inline constexpr std::string_view NyIdentifiersOf<NyThread::Priority>[] {
    "Idle", "Lowest", "Low", "Normal", "High", "Highest", "Critical"
};
