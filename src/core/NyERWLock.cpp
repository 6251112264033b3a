/*
 * Lets many threads read or one write, and lets a thread that holds the lock take it again, even
 * for writing while it reads. Each thread counts its own holds in a Holder, while the census
 * counts threads and changes in single atomic steps. Only the first hold of a kind and the last
 * release reach the census. The mutex and the condition come into play when somebody has to wait.
 */
#include "core/NyERWLock.h"

namespace {
// Counts a thread among those that wait, or with -1 no longer.
template <class Census>
void CountWaiting(Census& census, NyERWLock::Mode mode, bool reading, int change)
{
    if (mode == NyERWLock::Read) {
        census.waitingToRead += change;
        return;
    }
    census.waitingToWrite += change;
    // Readers that wait to write are counted apart, because they keep their read hold while they
    // wait.
    if (reading)
        census.readingMeanwhile += change;
}
} // namespace

NyERWLock::~NyERWLock()
{
    for (Holder* holder = holders.next; holder;)
        delete std::exchange(holder, holder->next);
}

bool NyERWLock::Acquire(Mode mode, int timeout)
{
    Holder& own = OwnHolder();
    const bool reading = own.reads > 0;
    // A writer may also read, and a reader may read again. Neither asks the census, so a waiting
    // writer cannot block a thread that already reads.
    const bool holdsEnough = own.writes > 0 || (reading && mode == Read);
    if (!holdsEnough && !TryEnter(mode, reading, false) && !WaitToEnter(mode, reading, timeout)) {
        // A thread that holds nothing gives its Holder back. One that still reads needs it for its
        // later release.
        if (!reading)
            own.thread.store({}, std::memory_order_release);
        return false;
    }
    ++(mode == Read ? own.reads : own.writes);
    return true;
}

void NyERWLock::Release(Mode mode)
{
    Holder& own = OwnHolder();
    --(mode == Read ? own.reads : own.writes);
    if (own.writes > 0 || (mode == Read && own.reads > 0))
        return;

    // A writer that also reads becomes a plain reader again, in the same step that ends the
    // writing.
    const bool staysReading = own.reads > 0;
    // Comes before Leave, since another thread may get the lock and destroy it after that.
    if (!staysReading)
        own.thread.store({}, std::memory_order_release);
    Leave(mode, staysReading);
}

NyERWLock::Holder& NyERWLock::OwnHolder()
{
    const pthread_t self = pthread_self();
    for (Holder* holder = &holders; holder; holder = holder->next.load(std::memory_order_acquire)) {
        // Relaxed order is enough, as only the thread itself enters its own id.
        if (holder->thread.load(std::memory_order_relaxed) == self)
            return *holder;
    }
    return ClaimHolder(self);
}

// Holders are used again and again; there are as many as threads ever met here.
NyERWLock::Holder& NyERWLock::ClaimHolder(pthread_t thread)
{
    for (Holder* holder = &holders;; holder = holder->next) {
        pthread_t nobody{};
        if (holder->thread.load(std::memory_order_relaxed) == nobody
            && holder->thread.compare_exchange_strong(nobody, thread, std::memory_order_acquire))
            return *holder;

        if (!holder->next.load(std::memory_order_acquire)) {
            auto fresh = std::make_unique<Holder>();
            Holder* none = nullptr;
            // If another thread has appended first, the new Holder is deleted and the loop goes on
            // with the other one.
            if (holder->next.compare_exchange_strong(none, fresh.get()))
                fresh.release();
        }
    }
}

// Changes the census in one step, unless `change` refuses by returning false.
template <class Change>
bool NyERWLock::ChangeCensus(Change change)
{
    Census now = census.load(std::memory_order_relaxed);
    for (;;) {
        Census next = now;
        if (!change(next))
            return false;
        if (census.compare_exchange_weak(now, next, std::memory_order_acq_rel, std::memory_order_relaxed))
            return true;
    }
}

bool NyERWLock::TryEnter(Mode mode, bool reading, bool waited)
{
    return ChangeCensus([=](Census& next) {
        // Takes effect only together with the entry. A refused change is dropped whole, so the
        // thread stays counted as waiting.
        if (waited)
            CountWaiting(next, mode, reading, -1);
        if (next.writing)
            return false;
        if (mode == Read) {
            ++next.reading;
            // New readers stand back while a writer waits, so they cannot hold it off for ever.
            return next.waitingToWrite == 0;
        }
        next.reading -= reading;
        next.writing = 1;
        // The readers left over must all be waiting to write themselves. If two readers both want
        // to write, the second finds 1 reader left and 1 waiting, and enters; otherwise they would
        // wait for each other for ever.
        return next.reading == next.readingMeanwhile;
    });
}

bool NyERWLock::WaitToEnter(Mode mode, bool reading, int timeout)
{
    if (timeout != NyForever && timeout <= 0)
        return false;

    // Held from the counting to the wait, so a thread that leaves in between cannot notify too
    // early.
    std::unique_lock guard(waiting);
    const auto countWaiting = [=, this](int change) {
        ChangeCensus([=](Census& next) { return CountWaiting(next, mode, reading, change), true; });
    };
    countWaiting(1);
    if (NyWaitFor(left, guard, timeout, [=, this] { return TryEnter(mode, reading, true); }))
        return true;
    countWaiting(-1);
    left.notify_all(); // readers may have stood behind this writer
    return false;
}

void NyERWLock::Leave(Mode mode, bool staysReading)
{
    const auto leave = [=](Census& next) {
        if (mode == Write)
            next.writing = 0;
        else
            --next.reading;
        next.reading += staysReading;
    };
    // Refuses when somebody waits, since a wake-up is then needed. Without waiters the mutex is
    // not touched.
    const auto leaveUnseen = [&](Census& next) { return leave(next), !next.SomebodyWaits(); };
    while (!ChangeCensus(leaveUnseen)) {
        // Nobody stops waiting while this is held. So nobody can get the lock and destroy it before the end.
        const std::lock_guard guard(waiting);
        // The waiters may have gone before the mutex was taken. Then nothing is changed and the
        // loop tries the quick way again.
        if (ChangeCensus([&](Census& next) { return leave(next), next.SomebodyWaits(); })) {
            left.notify_all();
            return;
        }
    }
}
