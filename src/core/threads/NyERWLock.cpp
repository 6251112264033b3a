// The whole state of the lock is one word, the census: how many threads read, write and wait. A thread enters
// and leaves by changing that word in one atomic step, and touches the mutex only when somebody has to wait.
//
// The census counts threads, not holds. How often a thread holds each mode stands in its holder, which no
// other thread touches: so taking the lock again is only an increment. The first holder is handed out with
// the same step of the census; further threads claim one from a chain that only grows.
//
// Two rules keep a waiter from being missed. Whoever waits counts itself into the census while it holds the
// mutex. Whoever leaves a census with waiters in it does so under the mutex too, and wakes them.

#include "core/threads/NyERWLock.h"

#include <thread>

namespace {
// The same as pthread_self(), without a call.
void* CurrentThread()
{
    return __builtin_thread_pointer();
}
} // namespace

NyERWLock::~NyERWLock()
{
    for (Holder* holder = holders.next; holder;)
        delete std::exchange(holder, holder->next);
}

bool NyERWLock::Acquire(Mode mode, int timeout)
{
    Holder* own = OwnHolder();
    if (!own || !own->Covers(mode))
        own = Enter(own, mode, timeout);
    if (!own)
        return false;
    ++own->holds[mode];
    return true;
}

void NyERWLock::Release(Mode mode)
{
    Holder& own = *OwnHolder();
    --own.holds[mode];
    if (!own.Covers(mode))
        Leave(own, mode);
}

// Null when the calling thread holds nothing.
NyERWLock::Holder* NyERWLock::OwnHolder()
{
    const void* self = CurrentThread();
    Holder* holder = &holders;
    while (holder && holder->thread.load(std::memory_order_relaxed) != self)
        holder = holder->next.load(std::memory_order_acquire);
    return holder;
}

// For a thread that has entered while another had the first holder. Holders stay for the next such thread.
NyERWLock::Holder* NyERWLock::ClaimHolder()
{
    for (Holder* holder = &holders;; holder = holder->next) {
        if (!holder->next.load(std::memory_order_acquire)) {
            auto* fresh = new Holder;
            Holder* none = nullptr;
            if (!holder->next.compare_exchange_strong(none, fresh))
                delete fresh;
        }
        void* nobody = nullptr;
        if (holder->next.load()->thread.compare_exchange_strong(nobody, CurrentThread()))
            return holder->next;
    }
}

// Returns the holder of the calling thread, null after the time-out.
NyERWLock::Holder* NyERWLock::Enter(Holder* own, Mode mode, int timeout)
{
    Request request{mode, own != nullptr};
    if (!TryToEnter(request) && !WaitToEnter(request, timeout))
        return nullptr;
    if (own)
        return own;
    if (!request.getsFirstHolder)
        return ClaimHolder();
    holders.thread.store(CurrentThread(), std::memory_order_relaxed);
    return &holders;
}

// Changes the census in one step, unless `change` refuses by returning false. Inline, since a call would cost
// about as much as the step.
template <class Change>
[[gnu::always_inline]] inline bool NyERWLock::ChangeCensus(Change change)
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

bool NyERWLock::TryToEnter(Request& request)
{
    return ChangeCensus([&](Census& next) { return next.Admit(request); });
}

bool NyERWLock::WaitToEnter(Request& request, int timeout)
{
    if (timeout != NyForever && timeout <= 0)
        return false;

    std::unique_lock guard(waiting);
    ChangeCensus([&](Census& next) { return next.CountWaiting(request, 1), true; });
    request.waiting = true;
    if (NyWaitFor(left, guard, timeout, [&] { return TryToEnter(request); }))
        return true;
    ChangeCensus([&](Census& next) { return next.CountWaiting(request, -1), true; });
    left.notify_all(); // readers may have stood behind this writer
    return false;
}

void NyERWLock::Census::CountWaiting(const Request& request, int change)
{
    if (request.mode == Read) {
        waitingToRead += change;
        return;
    }
    waitingToWrite += change;
    if (request.reading)
        readingMeanwhile += change;
}

// Counts the thread in if it may enter. Otherwise this census is void.
inline bool NyERWLock::Census::Admit(Request& request)
{
    if (writing)
        return false;
    if (request.waiting)
        CountWaiting(request, -1);
    request.getsFirstHolder = !request.reading && !firstHolderInUse;
    firstHolderInUse |= request.getsFirstHolder;
    if (request.mode == Read) {
        ++reading;
        return waitingToWrite == 0;
    }
    reading -= request.reading;
    writing = 1;
    return reading == readingMeanwhile;
}

// The thread no longer holds the mode. After writing it may still read.
void NyERWLock::Leave(Holder& own, Mode mode)
{
    const bool readsOn = own.holds[Read] > 0;
    const bool freesFirstHolder = !readsOn && &own == &holders;
    if (!readsOn)
        own.thread.store(nullptr, std::memory_order_release);

    const auto leaveWhile = [=, this](bool somebodyWaits) {
        return ChangeCensus([=](Census& next) {
            if (mode == Read)
                --next.reading;
            else
                next.writing = 0;
            next.reading += readsOn;
            next.firstHolderInUse &= !freesFirstHolder;
            return next.SomebodyWaits() == somebodyWaits;
        });
    };
    while (!leaveWhile(false)) {
        // Nobody stops waiting while this is held, so nobody can get the lock and destroy it too early.
        std::unique_lock guard(waiting);
        if (!leaveWhile(true))
            continue;
        left.notify_all();
        guard.unlock();
        std::this_thread::yield(); // else this thread may be back before the others have woken up
        return;
    }
}
