/*
 * Checks the life of a thread: start, stop, waiting, priority, signals, its finished event and its
 * own deletion. TestThread runs a function given by the test, and UntilStopped is a body that
 * lasts until a stop is requested. A started thread counts as started until somebody has waited
 * for it, even when its body has returned.
 */
#include "core/NyThread.h"

#include <gtest/gtest.h>

#include <csignal>
#include <functional>
#include <thread>

#include <sys/resource.h>

namespace {
class TestThread : public NyThread {
public:
    explicit TestThread(std::function<int(TestThread&)> threadBody)
        : body(std::move(threadBody))
    {
    }
    // Waits here, while body still exists and Thread still leads to this class; the base
    // destructor would be too late.
    ~TestThread() override { StopAndWait(); }

    using NyThread::IsStopRequested;
    using NyThread::Sleep;

protected:
    int Thread() override { return body(*this); }

private:
    std::function<int(TestThread&)> body;
};

int UntilStopped(TestThread& thread)
{
    // Sleep returns false once a stop is requested, so the loop ends without waiting out its ten
    // seconds.
    while (thread.Sleep(10'000)) { }
    return 5;
}
} // namespace

TEST(NyThread, RunsAgainOnlyWhenSomebodyWaitedForItsEnd)
{
    std::atomic<int> runs = 0;
    TestThread thread([&](TestThread&) { return ++runs; });
    // Waiting for a thread that was not started succeeds at once.
    EXPECT_TRUE(thread.Wait());
    thread.RequestStop();
    thread.Start(); // takes the request back
    // The body has returned, but nobody has waited yet, so the thread still counts as started.
    while (thread.Result() == NyThread::NoResult)
        std::this_thread::yield();
    EXPECT_TRUE(thread.IsStarted());
    EXPECT_TRUE(thread.Wait());
    EXPECT_FALSE(thread.IsStarted());
    thread.Start();
    EXPECT_TRUE(thread.Wait());
    EXPECT_EQ(runs, 2);
}

TEST(NyThread, AStopEndsTheSleep)
{
    TestThread thread(&UntilStopped);
    thread.Start();
    EXPECT_FALSE(thread.Wait(20));
    thread.RequestStop();
    EXPECT_TRUE(thread.Wait());
}

TEST(NyThread, RunsNothingThatWasStoppedBeforeTheStart)
{
    std::atomic<bool> ran = false;
    {
        TestThread thread([&](TestThread&) { return ran = true; });
        // Setting a priority before Start already makes the thread, which then holds back its
        // body. The destructor has to end it without running that body.
        thread.SetPriority(NyThread::Priority::Low);
        EXPECT_TRUE(thread.IsStarted());
        EXPECT_FALSE(thread.Wait(20));
    }
    EXPECT_FALSE(ran);
}

TEST(NyThread, HasItsPriorityAndNoSignalsButFaults)
{
    int nice = 0;
    sigset_t blocked;
    TestThread thread([&](TestThread&) {
        // On Linux each thread has its own nice value, read by its thread id.
        nice = getpriority(PRIO_PROCESS, static_cast<id_t>(gettid()));
        // Without a new set, this reads the mask and changes nothing.
        return pthread_sigmask(SIG_SETMASK, nullptr, &blocked);
    });
    thread.SetPriority(NyThread::Priority::Lowest);
    thread.Start();
    thread.Wait();
    EXPECT_EQ(nice, 10);
    EXPECT_TRUE(sigismember(&blocked, SIGTERM) && sigismember(&blocked, SIGALRM));
    EXPECT_FALSE(sigismember(&blocked, SIGSEGV));
}

TEST(NyThread, TellsItsEndEvenAfterAFailure)
{
    // Both are declared before the thread and so outlive it.
    NyEventProcessor processor;
    NyEventTarget target;
    const NyThread* ended = nullptr;
    TestThread thread([](TestThread&) -> int { throw NyException("No."); });
    thread.eventProcessor = &processor;
    thread.finished.Connect(&target, [&](const NyOnThreadNotifyParams& params) { ended = params.sender; });
    thread.Start();
    thread.Wait();
    // The event waits in the processor and is delivered here, on the thread of the test.
    processor.ProcessEvents();
    EXPECT_EQ(ended, &thread);
}

TEST(NyThread, DeletesItselfWhenToldTo)
{
    NySemaphore deleted;
    struct Notice {
        NySemaphore* semaphore;
        // The body of the thread holds the last reference to the notice, so the semaphore is
        // unlocked when the thread object is destroyed.
        ~Notice() { semaphore->Unlock(); }
    };
    for (const bool stoppedBefore : {false, true}) {
        auto notice = std::make_shared<Notice>(&deleted);
        auto* thread = new TestThread([notice = std::move(notice)](TestThread&) { return 0; });
        thread->deleteWhenFinished = true;
        // In the second round the thread exists before Start, held back by its priority.
        if (stoppedBefore)
            thread->SetPriority(NyThread::Priority::Low);
        thread->Start();
        EXPECT_TRUE(deleted.Lock(5000));
    }
}

TEST(NyThread, Stress)
{
    std::atomic<int> rounds = 0;
    const auto startAndStop = [&] {
        for (int i = 0; i < 100; ++i) {
            // The body refers to i, which is allowed because the destructor waits for the thread
            // before i changes.
            TestThread thread([&](TestThread& self) {
                while (self.Sleep(i % 3))
                    ++rounds;
                return 0;
            });
            thread.Start();
            // Odd rounds give the thread a millisecond; even ones stop it right after the start,
            // perhaps before its body runs.
            if (i % 2)
                thread.Wait(1);
        }
    };
    std::thread other(startAndStop);
    startAndStop();
    other.join();
    EXPECT_GT(rounds, 0);
}

// The process ends while threads of the library run: they are stopped and waited for.
TEST(NyThreadDeathTest, TheProcessEndsInOrder)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto endWithThreadsRunning = [] {
        static NySemaphore running;
        const auto body = [](TestThread& thread) {
            running.Unlock();
            UntilStopped(thread);
            return std::fputs("stopped ", stderr);
        };
        static TestThread* forgotten = new TestThread(body);
        static TestThread* selfDeleting = new TestThread(body);
        static TestThread* neverStarted = new TestThread(body);
        selfDeleting->deleteWhenFinished = true;
        forgotten->Start();
        selfDeleting->Start();
        neverStarted->SetPriority(NyThread::Priority::Low);
        // Two locks, one for each started thread: both bodies run before the process exits. Each
        // then prints "stopped " once, and the thread that was never started prints nothing.
        running.Lock();
        running.Lock();
        std::exit(0);
    };
    EXPECT_EXIT(endWithThreadsRunning(), testing::ExitedWithCode(0), "^stopped stopped $");
}
