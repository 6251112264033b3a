#include "core/threads/NyThread.h"

#include "core/NyGlobal.h"

#include <cassert>
#include <csignal>

#include <sys/resource.h>
#include <unistd.h>

namespace {
struct SystemThread {
    pthread_t handle;
    NyThread* owner; // null once that deletes itself
    bool mayGetStuck;
    bool hasLeft = false;
};

// Until this thread ends, whatever the host does.
void KeepLibraryLoaded()
{
    struct Hold {
        ~Hold() { } // not trivial, or the system would see nothing to wait for
    };
    [[maybe_unused]] static thread_local const Hold hold;
}

// Every system thread that nobody has joined yet. Whoever joins one takes it out first: its handle may be
// that of a new thread right after.
class SystemThreads {
public:
    void AddThisThread(NyThread& owner)
    {
        const NyLockGuard guard(lock);
        threads.Append({pthread_self(), &owner, owner.mayGetStuck});
    }

    void DisownThisThread()
    {
        const NyLockGuard guard(lock);
        if (SystemThread* own = Find(pthread_self()))
            own->owner = nullptr;
    }

    // The last act of a thread that has no owner: the next such thread joins it, or the end of the library.
    void LeaveThisThread()
    {
        const NyLockGuard guard(lock);
        for (int i = threads.Count() - 1; i >= 0; --i) {
            if (threads[i].hasLeft)
                pthread_join(threads.Take(i).handle, nullptr);
        }
        if (SystemThread* own = Find(pthread_self()))
            own->hasLeft = true;
    }

    void Join(pthread_t handle)
    {
        NyLockGuard guard(lock);
        const SystemThread* thread = Find(handle);
        if (!thread)
            return; // the library ends and joins it
        threads.RemoveAt(static_cast<int>(thread - threads.begin()));
        guard.Unlock();
        pthread_join(handle, nullptr);
    }

    // Calls stop with every owner, which cannot go meanwhile, and gives the threads, which the caller joins.
    template <class Stop>
    NyList<SystemThread> StopAndTakeAll(Stop stop)
    {
        const NyLockGuard guard(lock);
        for (const SystemThread& thread : threads) {
            if (thread.owner)
                stop(*thread.owner);
        }
        return std::exchange(threads, {});
    }

    // A process that has been forked has none of them, and finds the lock as it was at that moment.
    bool AreInThisProcess() const { return process == getpid(); }

private:
    SystemThread* Find(pthread_t handle)
    {
        SystemThread* const found = std::ranges::find(threads, handle, &SystemThread::handle);
        return found == threads.end() ? nullptr : found;
    }

    const pid_t process = getpid();
    NyLock lock;
    NyList<SystemThread> threads;
};

constinit NyGlobal<SystemThreads> systemThreads;

// Signals are the host's affair, but a fault shall still reach its crash handler.
sigset_t BlockedSignals()
{
    sigset_t signals;
    sigfillset(&signals);
    for (const int fault : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGTRAP, SIGABRT})
        sigdelset(&signals, fault);
    return signals;
}

// The creator may be a real-time thread; its scheduling is not inherited.
int CreateNormalThread(pthread_t* handle, void* (*enter)(void*), void* argument)
{
    const sigset_t blocked = BlockedSignals();
    const sched_param noPriority{};
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    pthread_attr_setinheritsched(&attributes, PTHREAD_EXPLICIT_SCHED);
    pthread_attr_setschedpolicy(&attributes, SCHED_OTHER);
    pthread_attr_setschedparam(&attributes, &noPriority);
    pthread_attr_setsigmask_np(&attributes, &blocked);
    const int error = pthread_create(handle, &attributes, enter, argument);
    pthread_attr_destroy(&attributes);
    return error;
}
} // namespace

NyThread::~NyThread()
{
    assert(state == State::None && "the most derived destructor must call StopAndWait");
}

void NyThread::Start()
{
    std::unique_lock guard(stateLock);
    stopRequested = false;
    CreateSystemThread(guard);
    OpenGate();
}

// The new thread does nothing until its gate opens.
void NyThread::CreateSystemThread(std::unique_lock<std::mutex>& guard)
{
    if (state == State::None) {
        *systemThreads; // the new thread could not make it while this one is making another global
        if (const int error = CreateNormalThread(&handle, &Enter, this)) {
            KeepSystemError(error);
            throw NyException("Could not create system thread.");
        }
        state = State::Created;
    }
    changed.wait(guard, [this] { return id != 0 || state == State::None; }); // somebody may have stopped it
}

void NyThread::OpenGate()
{
    if (state == State::Created)
        state = State::Running;
    changed.notify_all();
}

void NyThread::SetPriority(Priority priority)
{
    constexpr int NiceValues[] = {19, 10, 5, 0, -5, -10, -15};
    std::unique_lock guard(stateLock);
    CreateSystemThread(guard);
    if (HasEnded())
        return;
    const int niceValue = NiceValues[static_cast<int>(priority)];
    if (setpriority(PRIO_PROCESS, static_cast<id_t>(id), niceValue) != 0 && priority > Priority::Normal) {
        KeepSystemError();
        throw NyException("Could not set thread priority.");
    }
}

void NyThread::RequestStop()
{
    const std::lock_guard guard(stateLock);
    stopRequested = true;
    changed.notify_all();
    WakeForStop();
}

bool NyThread::Sleep(int milliseconds)
{
    std::unique_lock guard(stateLock);
    return !NyWaitFor(changed, guard, milliseconds, [this] { return stopRequested.load(); });
}

bool NyThread::IsStarted() const
{
    const std::lock_guard guard(stateLock);
    return state != State::None;
}

bool NyThread::Wait(int timeout)
{
    std::unique_lock guard(stateLock);
    if (stopRequested)
        OpenGate(); // one that was never started ends without running the body
    if (!NyWaitFor(changed, guard, timeout, [this] { return HasEnded(); }))
        return false;
    if (state == State::None)
        return true;

    const pthread_t ended = handle;
    state = State::None;
    id = 0;
    result = NoResult;
    stopRequested = false;
    guard.unlock();
    systemThreads->Join(ended);
    return true;
}

void NyThread::StopAndWait()
{
    EndBody();
    Wait();
}

// Also lets a thread go that was never started.
void NyThread::EndBody()
{
    const std::lock_guard guard(stateLock);
    stopRequested = true;
    OpenGate();
    WakeForStop();
}

// All are told to stop before the first one is waited for, since that may take each of them a while.
bool NyThread::StopAll()
{
    if (!systemThreads->AreInThisProcess())
        return false;
    timespec end{};
    clock_gettime(CLOCK_REALTIME, &end); // that of timed joins
    end.tv_sec += 2;

    bool haveEnded = true;
    NyList<SystemThread> ending;
    do {
        ending = systemThreads->StopAndTakeAll([](NyThread& thread) { thread.EndBody(); });
        for (const SystemThread& thread : ending) {
            if (thread.mayGetStuck)
                haveEnded &= pthread_timedjoin_np(thread.handle, nullptr, &end) == 0;
            else
                pthread_join(thread.handle, nullptr);
        }
    } while (!ending.IsEmpty());
    return haveEnded;
}

void* NyThread::Enter(void* object)
{
    NyThread& thread = *static_cast<NyThread*>(object);
    if (thread.mayGetStuck)
        KeepLibraryLoaded();
    systemThreads->AddThisThread(thread);
    thread.WaitForGate();
    GuardEntrance("NyThreadProc", [&] { thread.Run(); });
    if (!thread.deleteWhenFinished) {
        thread.MarkEnded(State::Ended);
        return nullptr;
    }
    systemThreads->DisownThisThread();
    thread.MarkEnded(State::None); // nobody shall wait for this thread
    delete &thread;
    systemThreads->LeaveThisThread();
    return nullptr;
}

void NyThread::WaitForGate()
{
    std::unique_lock guard(stateLock);
    id = gettid();
    changed.notify_all();
    changed.wait(guard, [this] { return state == State::Running; });
}

void NyThread::Run()
{
    if (stopRequested)
        return;
    try {
        result = Thread();
    } catch (const NyException&) { // a body that failed has ended all the same
    }
    Finished();
    if (eventProcessor)
        finished.PostOn(*eventProcessor, this);
}

void NyThread::MarkEnded(State endState)
{
    const std::lock_guard guard(stateLock);
    state = endState;
    changed.notify_all();
}
