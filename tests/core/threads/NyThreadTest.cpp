/*
 * Takes real threads through start, stop, wait, priority, the notice of their end, self-deletion
 * and the end of the process. A TestThread hands itself to a function, so a test states in place
 * what its thread does, and UntilStopped is the body that just sleeps until it is told to stop.
 * Some tests end a whole process in the child of a death test; where threads must be running by
 * then, a semaphore holds back the exit.
 */
#include "core/threads/NyThread.h"

#include "core/NyGlobal.h"

#include <gtest/gtest.h>

#include <barrier>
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
    // The running thread uses Thread() and body, which are gone once this destructor is through.
    // It has to end here, as the base class would be too late.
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
    while (thread.Sleep(10'000)) { }
    return 5;
}
} // namespace

TEST(NyThread, RunsAgainOnlyWhenSomebodyWaitedForItsEnd)
{
    std::atomic<int> runs = 0;
    TestThread thread([&](TestThread&) { return ++runs; });
    EXPECT_TRUE(thread.Wait());
    thread.RequestStop();
    thread.Start(); // takes the request back
    // Polls instead of calling Wait, as the end must stay uncollected: the body has returned 1 by
    // then, yet IsStarted holds until the Wait below.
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
        // A priority set before Start already brings the thread into being: IsStarted is true and
        // Wait runs out of time, though the body has not been entered. The stop then ends it
        // without entering the body.
        thread.SetPriority(NyThread::Priority::Low);
        EXPECT_TRUE(thread.IsStarted());
        EXPECT_FALSE(thread.Wait(20));
        thread.RequestStop();
        EXPECT_TRUE(thread.Wait(10'000));
        thread.SetPriority(NyThread::Priority::Low);
    }
    EXPECT_FALSE(ran);
}

TEST(NyThread, HasItsPriorityAndNoSignalsButFaults)
{
    int nice = 0;
    sigset_t blocked;
    TestThread thread([&](TestThread&) {
        nice = getpriority(PRIO_PROCESS, static_cast<id_t>(gettid()));
        return pthread_sigmask(SIG_SETMASK, nullptr, &blocked);
    });
    thread.SetPriority(NyThread::Priority::Lowest);
    thread.Start();
    thread.Wait();
    EXPECT_EQ(nice, 10);
    EXPECT_TRUE(sigismember(&blocked, SIGTERM) && sigismember(&blocked, SIGALRM));
    // A fault whose signal is blocked kills the process without running its handler, so SIGSEGV
    // has to stay open.
    EXPECT_FALSE(sigismember(&blocked, SIGSEGV));
}

TEST(NyThreadDeathTest, OnlyAPriorityAboveNormalTakesARight)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto askInAHostWithLowPriority = [] {
        constexpr uid_t Nobody = 65534;
        constexpr rlimit NoRight{};
        // At nice 15 the host is already below the 10 of Lowest, and without a right it may not
        // climb back. SetPriority must accept that quietly and throw for High. Root loses its
        // privilege through setuid; for other users that call fails and changes nothing.
        setpriority(PRIO_PROCESS, 0, 15);
        setrlimit(RLIMIT_NICE, &NoRight);
        [[maybe_unused]] const int isRefusedUnlessRoot = setuid(Nobody);
        TestThread thread(&UntilStopped);
        thread.SetPriority(NyThread::Priority::Lowest);
        EXPECT_THROW(thread.SetPriority(NyThread::Priority::High), NyException);
        std::exit(testing::Test::HasFailure());
    };
    EXPECT_EXIT(askInAHostWithLowPriority(), testing::ExitedWithCode(0), "");
}

TEST(NyThread, TellsItsEndEvenAfterAFailure)
{
    NyEventProcessor processor;
    NyEventTarget target;
    const NyThread* ended = nullptr;
    TestThread thread([](TestThread&) -> int { throw NyException("No."); });
    thread.eventProcessor = &processor;
    thread.finished.Connect(&target, [&](const NyOnThreadNotifyParams& params) { ended = params.sender; });
    thread.Start();
    thread.Wait();
    processor.ProcessEvents();
    EXPECT_EQ(ended, &thread);
}

TEST(NyThread, DeletesItselfWhenToldTo)
{
    NySemaphore deleted;
    struct Notice {
        NySemaphore* semaphore;
        ~Notice()
        {
            TestThread other([](TestThread&) { return 0; }); // what it owns may have threads too
            other.Start();
            other.Wait();
            semaphore->Unlock();
        }
    };
    for (const bool stoppedBefore : {false, true}) {
        auto notice = std::make_shared<Notice>(&deleted);
        // std::function needs a body that can be copied, hence the shared pointer. After the move
        // the thread holds the only one, so Notice goes when the thread object does.
        auto* thread = new TestThread([notice = std::move(notice)](TestThread&) { return 0; });
        thread->deleteWhenFinished = true;
        if (stoppedBefore)
            thread->SetPriority(NyThread::Priority::Low);
        thread->Start();
        EXPECT_TRUE(deleted.Lock(5000));
    }
}

// Each call returns, and the priority is that of the thread only.
TEST(NyThread, MayBeStartedAndStoppedByAnybody)
{
    TestThread thread([](TestThread&) { return 0; });
    std::barrier together(3);
    const int usualNice = getpriority(PRIO_PROCESS, 0);
    const auto use = [&](void (*call)(TestThread&)) {
        for (int i = 0; i < 200; ++i) {
            together.arrive_and_wait();
            call(thread);
        }
        EXPECT_EQ(getpriority(PRIO_PROCESS, 0), usualNice);
    };
    std::thread starter(use, [](TestThread& shared) { shared.Start(); });
    std::thread setter(use, [](TestThread& shared) { shared.SetPriority(NyThread::Priority::Lowest); });
    use([](TestThread& shared) { shared.StopAndWait(); });
    starter.join();
    setter.join();
}

TEST(NyThread, Stress)
{
    std::atomic<int> rounds = 0;
    const auto startAndStop = [&] {
        for (int i = 0; i < 100; ++i) {
            // The body refers to i, which stays valid because the destructor waits for the thread.
            // Even rounds do not wait after Start, so the stop may come before the body has begun.
            TestThread thread([&](TestThread& self) {
                while (self.Sleep(i % 3))
                    ++rounds;
                return 0;
            });
            thread.Start();
            if (i % 2)
                thread.Wait(1);
        }
    };
    std::thread other(startAndStop);
    startAndStop();
    other.join();
    EXPECT_GT(rounds, 0);
}

namespace {
NySemaphore running;
std::barrier allAreStopping(2);

int UntilAllAreStopped(TestThread& thread)
{
    running.Unlock();
    UntilStopped(thread);
    // Both threads meet here after their stop. Were they stopped and awaited one by one, the first
    // would never finish.
    allAreStopping.arrive_and_wait();
    return std::fputs("stopped ", stderr);
}

struct ThreadOwner {
    ThreadOwner() { thread.Start(); }
    TestThread thread{&UntilAllAreStopped};
};
constinit NyGlobal<ThreadOwner> threadOwner;

[[noreturn]] void ExitWithThreadsRunning()
{
    *threadOwner;
    static TestThread* selfDeleting = new TestThread(&UntilAllAreStopped);
    static TestThread* neverStarted = new TestThread(&UntilAllAreStopped);
    selfDeleting->deleteWhenFinished = true;
    selfDeleting->Start();
    neverStarted->SetPriority(NyThread::Priority::Low);
    // One Lock for each of the two started bodies, so that neither is still on its way at the
    // exit.
    running.Lock();
    running.Lock();
    std::exit(0);
}
} // namespace

// The process ends while threads of the library run: they are stopped together and waited for.
TEST(NyThreadDeathTest, TheProcessEndsInOrder)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(ExitWithThreadsRunning(), testing::ExitedWithCode(0), "^stopped stopped $");
}

TEST(NyThreadDeathTest, TheProcessMayEndWhileAnotherThreadDeletesItsPlugIns)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto exitWhileThreadsGo = [] {
        auto plugIns = std::make_unique<NyGlobalsInUse>();
        std::vector<std::unique_ptr<TestThread>> threads;
        for (int i = 0; i < 20; ++i) {
            threads.push_back(std::make_unique<TestThread>(&UntilStopped));
            threads.back()->Start();
        }
        std::thread([plugIns = std::move(plugIns), threads = std::move(threads)]() mutable {
            running.Unlock();
            // Ends the threads while the main thread may be in exit, and before the captures are
            // destroyed, plugIns among them.
            threads.clear();
        }).detach();
        running.Lock();
        std::exit(0);
    };
    EXPECT_EXIT(exitWhileThreadsGo(), testing::ExitedWithCode(0), "");
}
