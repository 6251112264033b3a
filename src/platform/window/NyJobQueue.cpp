/*
 * Keeps jobs from other threads until the desktop's thread runs them one at a time, while their
 * givers may wait. An entry goes from Waiting to Running to Done, or from Waiting to Dropped, with
 * its state guarded by the lock. Jobs run without the lock, so a job may itself use the queue.
 */
#include "platform/window/NyJobQueue.h"

#include <algorithm>
#include <utility>

struct NyJobQueue::Entry {
    enum class State { Waiting, Running, Done, Dropped };

    const void* owner;
    std::function<void()> job;
    When when;
    State state = State::Waiting;
};

std::shared_ptr<NyJobQueue::Entry> NyJobQueue::Add(const void* owner, std::function<void()> job, When when)
{
    const auto entry = std::make_shared<Entry>(Entry{owner, std::move(job), when});
    const std::lock_guard guard(lock);
    waiting.push_back(entry);
    waitingForHandlers += when == When::OutsideHandlers;
    return entry;
}

bool NyJobQueue::WaitFor(const Entry& entry, int timeout)
{
    const auto isSettled = [&] {
        return entry.state == Entry::State::Waiting ? isClosed : entry.state != Entry::State::Running;
    };
    std::unique_lock guard(lock);
    if (timeout < 0)
        changed.wait(guard, isSettled);
    else
        changed.wait_for(guard, std::chrono::milliseconds(timeout), isSettled);
    return entry.state == Entry::State::Done;
}

void NyJobQueue::Drop(const void* owner)
{
    // Declared before the guard, so destroyed after it: a destructor that called the queue would
    // otherwise lock the mutex twice.
    std::vector<std::function<void()>> dropped; // their data go after the lock
    const std::lock_guard guard(lock);
    for (const auto& entry : waiting) {
        if (entry->owner != owner)
            continue;
        dropped.push_back(std::exchange(entry->job, nullptr));
        entry->state = Entry::State::Dropped;
        waitingForHandlers -= entry->when == When::OutsideHandlers;
    }
    std::erase_if(waiting, [owner](const auto& entry) { return entry->owner == owner; });
    changed.notify_all();
}

void NyJobQueue::SetClosed(bool closed)
{
    const std::lock_guard guard(lock);
    isClosed = closed;
    changed.notify_all();
}

bool NyJobQueue::RunNext(bool isOutsideHandlers)
{
    const std::shared_ptr<Entry> entry = Take(isOutsideHandlers);
    if (!entry)
        return false;
    // The job and what it captured are destroyed at the end of this statement, before a waiting
    // caller can see Done and go on.
    std::exchange(entry->job, nullptr)();

    const std::lock_guard guard(lock);
    // Jobs can nest but end in reverse order, so on one thread the last element is this entry.
    running.pop_back();
    entry->state = Entry::State::Done;
    changed.notify_all();
    return true;
}

std::shared_ptr<NyJobQueue::Entry> NyJobQueue::Take(bool isOutsideHandlers)
{
    const std::lock_guard guard(lock);
    // Inside a handler, a NextTurn job may overtake older OutsideHandlers ones.
    const auto next = std::ranges::find_if(
        waiting, [&](const auto& entry) { return isOutsideHandlers || entry->when == When::NextTurn; });
    if (isClosed || next == waiting.end())
        return nullptr;
    std::shared_ptr<Entry> entry = std::move(*next);
    waiting.erase(next);
    waitingForHandlers -= entry->when == When::OutsideHandlers;
    entry->state = Entry::State::Running;
    running.push_back(entry.get());
    return entry;
}

void NyJobQueue::ReleaseCallers()
{
    const std::lock_guard guard(lock);
    // The released jobs still run; RunNext later removes them and sets Done again.
    for (Entry* entry : running) {
        if (entry->when == When::NextTurn)
            entry->state = Entry::State::Done;
    }
    changed.notify_all();
}
