#include "core/NyThread.h"

#include "core/NyGlobal.h"

#include <cassert>
#include <csignal>

#include <sys/resource.h>
#include <unistd.h>

namespace {
// Every system thread that nobody has joined yet. One whose object deleted itself has no owner.
struct SystemThread {
    pthread_t handle;
    NyThread* owner;
};

class SystemThreads {
public:
    void Add(SystemThread thread)
    {
        const NyLockGuard guard(lock);
        for (int i = threads.Count() - 1; i >= 0; --i) {
            if (!threads[i].owner) // it is at its last instructions
                pthread_join(threads.Take(i).handle, nullptr);
        }
        threads.Append(thread);
    }

    void Disown(pthread_t handle)
    {
        const NyLockGuard guard(lock);
        threads[IndexOf(handle)].owner = nullptr;
    }

    void Join(pthread_t handle)
    {
        pthread_join(handle, nullptr);
        const NyLockGuard guard(lock);
        threads.RemoveAt(IndexOf(handle));
    }

    // Calls f with one of them while its owner cannot go. False when there is none left.
    template <class Function>
    bool WithOne(Function f)
    {
        const NyLockGuard guard(lock);
        if (threads.IsEmpty())
            return false;
        f(threads[0]);
        return true;
    }

private:
    int IndexOf(pthread_t handle) const
    {
        int index = 0;
        while (threads[index].handle != handle)
            ++index;
        return index;
    }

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
    if (state != State::None)
        return;
    if (const int error = CreateNormalThread(&handle, &Enter, this)) {
        KeepSystemError(error);
        throw NyException("Could not create system thread.");
    }
    state = State::Created;
    changed.wait(guard, [this] { return id != 0; });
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
    if (state == State::Ended)
        return;
    if (setpriority(PRIO_PROCESS, static_cast<id_t>(id), NiceValues[static_cast<int>(priority)]) != 0) {
        KeepSystemError();
        throw NyException("Could not set thread priority.");
    }
}

void NyThread::RequestStop()
{
    const std::lock_guard guard(stateLock);
    stopRequested = true;
    changed.notify_all();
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
    if (!NyWaitFor(changed, guard, timeout, [this] { return state == State::None || state == State::Ended; }))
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
    if (!IsCurrentThread()) {
        Wait();
        return;
    }
    // The object deletes itself. Whoever starts or ends threads next will join this one.
    systemThreads->Disown(handle);
    state = State::None;
}

// Also lets a thread go that was never started.
void NyThread::EndBody()
{
    const std::lock_guard guard(stateLock);
    stopRequested = true;
    OpenGate();
}

bool NyThread::IsCurrentThread() const
{
    const std::lock_guard guard(stateLock);
    return state != State::None && pthread_equal(handle, pthread_self());
}

void NyThread::StopAll()
{
    NyThread* owner = nullptr;
    pthread_t handle{};
    const auto stop = [&](const SystemThread& thread) {
        handle = thread.handle;
        owner = thread.owner;
        if (owner)
            owner->EndBody();
        if (owner && owner->deleteWhenFinished)
            owner = nullptr;
    };
    while (systemThreads->WithOne(stop)) {
        if (owner)
            owner->Wait();
        else
            systemThreads->Join(handle);
    }
}

void* NyThread::Enter(void* object)
{
    NyThread& thread = *static_cast<NyThread*>(object);
    systemThreads->Add({pthread_self(), &thread});
    thread.WaitForGate();
    GuardEntrance("NyThreadProc", [&] { thread.Run(); });
    if (thread.deleteWhenFinished)
        delete &thread;
    else
        thread.MarkEnded();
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

void NyThread::MarkEnded()
{
    const std::lock_guard guard(stateLock);
    state = State::Ended;
    changed.notify_all();
}
