#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

// The jobs that other threads give to the thread of a desktop, and for which they may wait.
class NyJobQueue {
public:
    enum class When { NextTurn, OutsideHandlers };
    struct Entry;

    // From any thread.
    std::shared_ptr<Entry> Add(const void* owner, std::function<void()> job, When when);
    // True when the job is done. With a negative timeout it waits for ever.
    bool WaitFor(const Entry& entry, int timeout);
    void Drop(const void* owner);
    // Nobody waits for a job of a closed queue unless it has begun.
    void SetClosed(bool closed);

    // False when no job may run now.
    bool RunNext(bool isOutsideHandlers);
    bool WaitsForHandlers() const { return waitingForHandlers > 0; }
    // The jobs that are running count as done, unless they had to run outside handlers.
    void ReleaseCallers();

private:
    std::shared_ptr<Entry> Take(bool isOutsideHandlers);

    std::mutex lock;
    std::condition_variable changed;
    std::deque<std::shared_ptr<Entry>> waiting;
    std::vector<Entry*> running;
    std::atomic<int> waitingForHandlers{0};
    bool isClosed = false;
};
