/*
 * Checks events, which either call their handlers at once through Send or queue a firing on a
 * processor through PostOn, to be run by ProcessEvents. The tests share a listener that writes
 * what it hears to a list, so that one comparison shows which handlers ran and in which order.
 * Much of the code is about lifetime: listeners, events and processors go while firings wait or
 * even while handlers run, and nothing may reach them afterwards. Callbacks, which have no queue,
 * and keyboard shortcuts, which choose handlers by key, come last.
 */
#include "core/events/NyOnKeyboardShortcut.h"

#include "tests/support/NyStringPrinter.h"

#include <gmock/gmock.h>

#include <thread>

using testing::ElementsAre;

namespace {
// Logs the item itself, or -1 or -2 from the handlers that see no item, so the list tells which
// one was called.
class Listener : public NyEventTarget {
public:
    // A listener that is to be destroyed in a test writes to a log that outlives it; without one
    // it uses its own list.
    explicit Listener(NyList<int>* valueLog = nullptr)
        : log(valueLog ? valueLog : &values)
    {
    }
    void OnItem(const NyOnItemParams<int>& params) { log->Append(params.item); }
    void OnAnything(const NyOnNotifyParams&) { log->Append(-1); }
    void OnNothing() { log->Append(-2); }

    NyList<int> values;

private:
    NyList<int>* log;
};

// Members are destroyed in reverse order, so the listener goes while the event and the processor
// still exist.
class NyEventTest : public testing::Test {
protected:
    NyEventProcessor processor;
    NyEvent<NyOnItemParams<int>> event;
    Listener listener;
};
} // namespace

TEST_F(NyEventTest, HandlersTakeTheParametersOrPartOfThemOrNothing)
{
    event.Connect(&listener, &Listener::OnItem);
    event.Connect(&listener, &Listener::OnAnything);
    event.Connect(&listener, &Listener::OnNothing);
    event.Connect(
        &listener, [this](const NyOnItemParams<int>& params) { listener.values.Append(10 * params.item); });
    event.Connect(&listener, [this] { listener.values.Append(-3); });
    EXPECT_TRUE(event.Send(&listener, 7));
    // Handlers run in the order of connecting, and Send is done with them when it returns.
    EXPECT_THAT(listener.values, ElementsAre(7, -1, -2, 70, -3));
}

TEST_F(NyEventTest, FiringsRunInTheOrderOfPosting)
{
    // Nothing is connected yet, so there is nothing to post and the result is false.
    EXPECT_FALSE(event.PostOn(processor, &listener, 0));
    NyEvent<NyOnItemParams<int>> other;
    event.Connect(&listener, &Listener::OnItem);
    // Posts 4 while the queue is being run. It goes behind 2 and 3, which already wait, and still
    // runs within the same ProcessEvents.
    event.Connect(&listener, [&](const NyOnItemParams<int>& params) {
        if (params.item == 1)
            other.PostOn(processor, &listener, 4);
    });
    other.Connect(&listener, &Listener::OnItem);
    event.PostOn(processor, &listener, 1);
    other.PostOn(processor, &listener, 2);
    event.PostOn(processor, &listener, 3);
    EXPECT_THAT(listener.values, ElementsAre());
    processor.ProcessEvents();
    EXPECT_THAT(listener.values, ElementsAre(1, 2, 3, 4));
}

TEST_F(NyEventTest, WhoeverRunsTheQueueHearsOfWhatIsPosted)
{
    // Static, so that the runner can count without capturing anything; it is reset because a
    // repeated test would find the old value.
    static int requests;
    requests = 0;
    event.Connect(&listener, &Listener::OnItem);
    event.PostOn(processor, &listener, 1);
    // One firing waits already, so setting the runner must call it at once, or that firing would
    // wait until the next post.
    processor.SetRunner([] { ++requests; });
    EXPECT_EQ(requests, 1) << "for the one that waits";
    event.PostOn(processor, &listener, 2);
    EXPECT_EQ(requests, 2);
    processor.SetRunner(nullptr);
    event.PostOn(processor, &listener, 3);
    EXPECT_EQ(requests, 2);
}

TEST_F(NyEventTest, WhoeverGoesIsForgotten)
{
    {
        Listener shortLived(&listener.values);
        event.Connect(&shortLived, &Listener::OnItem);
        // Must leave the connection of the other listener alone. Both of that one's connections
        // end with it, so the firing of 1 finds no handler.
        event.DisconnectTarget(listener); // is not connected
        event.Connect(&shortLived, &Listener::OnItem);
        event.PostOn(processor, &listener, 1);
    }
    EXPECT_FALSE(event.IsConnected());
    processor.ProcessEvents();

    event.Connect(&listener, &Listener::OnItem);
    {
        NyEvent<NyOnItemParams<int>> shortLived;
        shortLived.Connect(&listener, &Listener::OnItem);
        // 2 and 4 are dropped with their event, while 3, queued between them by another event,
        // must survive.
        shortLived.PostOn(processor, &listener, 2);
        event.PostOn(processor, &listener, 3);
        shortLived.PostOn(processor, &listener, 4);
    }
    processor.ProcessEvents();
    event.PostOn(processor, &listener, 5);
    event.CancelQueued();
    processor.ProcessEvents();
    {
        NyEventProcessor shortLived;
        // This firing goes with its processor, and the event must not keep anything that points
        // there.
        event.PostOn(shortLived, &listener, 6);
    }
    {
        NyEventProcessor other;
        NyEvent<NyOnItemParams<int>> shortLived;
        shortLived.Connect(&listener, &Listener::OnItem);
        // One event waits on two processors: 8 is run before the event goes, 7 is not and has to
        // vanish from the queue that remains.
        shortLived.PostOn(processor, &listener, 7);
        shortLived.PostOn(other, &listener, 8);
        other.ProcessEvents();
    }
    processor.ProcessEvents();
    EXPECT_THAT(listener.values, ElementsAre(3, 8));
}

TEST_F(NyEventTest, AHandlerMayDestroyWhatIsBeingCalled)
{
    auto owned = std::make_unique<NyEvent<NyOnItemParams<int>>>();
    auto second = std::make_unique<Listener>(&listener.values);
    owned->Connect(&listener, &Listener::OnItem);
    // Destroys the listener whose turn is next in the same firing, so the handler connected below
    // must be skipped and 1 is logged once.
    owned->Connect(&listener, [&] { second.reset(); });
    owned->Connect(second.get(), &Listener::OnItem);
    owned->PostOn(processor, &listener, 1);
    processor.ProcessEvents();
    // The handler destroys the event that is calling it, and with it the connection that holds the
    // handler. 2 is logged before that, and 3 is dropped from the queue.
    owned->Connect(&listener, [&] { owned.reset(); });
    owned->PostOn(processor, &listener, 2);
    owned->PostOn(processor, &listener, 3);
    processor.ProcessEvents();
    EXPECT_THAT(listener.values, ElementsAre(1, 2));
}

TEST_F(NyEventTest, AThrowingHandlerLeavesTheRestForTheNextRun)
{
    static bool isRunRequested;
    event.Connect(&listener, [&](const NyOnItemParams<int>& params) {
        if (params.item == 1)
            throw NyException("No.");
        listener.values.Append(params.item);
    });
    event.PostOn(processor, &listener, 1);
    event.PostOn(processor, &listener, 2);
    processor.SetRunner([] { isRunRequested = true; });
    // Setting the runner with firings waiting has already called it, so the flag is cleared to
    // catch just the request made after the exception.
    isRunRequested = false;
    EXPECT_THROW(processor.ProcessEvents(), NyException);
    EXPECT_THAT(listener.values, ElementsAre());
    EXPECT_TRUE(isRunRequested);
    // The firing that threw is used up, otherwise this run would throw again; the one behind it
    // stays queued.
    processor.ProcessEvents();
    EXPECT_THAT(listener.values, ElementsAre(2));
}

TEST_F(NyEventTest, ARelayPostsWhatWasPostedAndSendsWhatWasSent)
{
    NyEvent<NyOnItemParams<int>> next;
    event.RelayTo(next);
    next.Connect(&listener, [&](const NyOnItemParams<int>& params) {
        EXPECT_EQ(params.sender, &listener);
        // The sign shows how the relay passed the item on: positive if it came through this
        // processor. Send runs at once, so -2 is logged before the posted 1.
        listener.values.Append(params.processor == &processor ? params.item : -params.item);
    });
    event.PostOn(processor, &listener, 1);
    event.Send(&listener, 2);
    processor.ProcessEvents();
    EXPECT_THAT(listener.values, ElementsAre(-2, 1));
}

// One thread runs the events while others post, connect and go.
TEST_F(NyEventTest, Stress)
{
    // Each thread posts its own range, such as 4000 to 7999 for the second, so all 12000 numbers
    // differ and a doubled or lost firing can be told.
    constexpr int Posts = 4000;
    std::atomic<int> running = 3;
    event.Connect(&listener, &Listener::OnItem);
    const auto work = [&](int first) {
        for (int i = 0; i < Posts; ++i) {
            event.PostOn(processor, &listener, first + i);
            // Made and destroyed in each pass while the main thread runs events. It is never
            // posted, and every sixteenth time it is also a target of the shared event, which must
            // forget it.
            NyEvent<NyOnStringParams> own;
            own.Connect(&listener, [] { ADD_FAILURE() << "it went before it was run"; });
            if (i % 16 == 0)
                event.Connect(&own, [] {});
        }
        --running;
    };
    std::vector<std::thread> threads;
    for (int i = 0; i < 3; ++i)
        threads.emplace_back(work, i * Posts);
    while (running > 0)
        processor.ProcessEvents();
    for (std::thread& thread : threads)
        thread.join();
    // A thread may post after the last pass of the loop has looked, so one more run is needed once
    // all have ended.
    processor.ProcessEvents();

    ASSERT_EQ(listener.values.Count(), 3 * Posts);
    std::sort(listener.values.begin(), listener.values.end());
    // With the count right, no equal neighbours in the sorted list means that each number arrived
    // exactly once.
    EXPECT_EQ(std::adjacent_find(listener.values.begin(), listener.values.end()), listener.values.end());
}

TEST(NyCallback, CallsAtOnceUntilTheReceiverDisconnects)
{
    NyCallback<NyOnStringParams> callback;
    Listener receiver;
    NyString heard;
    callback.Connect(&receiver, [&](const NyOnStringParams& params) { heard += params.text; });
    callback.Connect(&receiver, &Listener::OnAnything);
    EXPECT_TRUE(callback.Call(&receiver, "a"));
    callback.Disconnect(&receiver);
    // One Disconnect removes both handlers of the receiver, and Call reports that nobody was
    // called.
    EXPECT_FALSE(callback.Call(&receiver, "b"));
    EXPECT_EQ(heard, "a");
    EXPECT_THAT(receiver.values, ElementsAre(-1));
}

TEST_F(NyEventTest, AShortcutFiresForItsKeyAndModifiers)
{
    using namespace NyModifier;
    NyOnKeyboardShortcut shortcuts;
    const auto log = [this](const NyOnKeyboardShortcutParams& params) {
        listener.values.Append(params.values[0]);
    };
    shortcuts.Connect(&listener, {.keyCode = 'S', .modifiers = Ctrl, .values = {1}}, log);
    // With atLeast, further modifiers are allowed: Ctrl and Shift fire this one but not the exact
    // one above. A mouse button held down does not spoil the exact match.
    shortcuts.Connect(&listener, {.keyCode = 'S', .modifiers = Ctrl, .atLeast = true, .values = {2}}, log);
    shortcuts.Connect(&listener, {.keyCode = 'P', .preview = true, .values = {3}}, log);

    const struct {
        NyKeyPress key;
        bool preview;
        std::vector<int> fired;
    } cases[] = {
        {{'S', Ctrl}, false, {1, 2}},
        {{'S', Ctrl | LeftButton}, false, {1, 2}},
        {{'S', Ctrl | Shift}, false, {2}},
        {{'S', Shift}, false, {}},
        {{'S', Ctrl}, true, {}},
        {{'P'}, true, {3}},
        {{'P'}, false, {}},
    };
    for (const auto& [key, preview, fired] : cases) {
        SCOPED_TRACE(testing::Message() << key.keyCode << " with " << int{key.modifiers});
        listener.values.Clear();
        // PostKey tells at once whether a shortcut matches, though the handlers run later. The
        // preview flag has to match too, so 'P' fires in the preview pass and not in the normal
        // one.
        EXPECT_EQ(shortcuts.PostKey(processor, &listener, key, preview), !fired.empty());
        processor.ProcessEvents();
        EXPECT_THAT(listener.values, testing::ElementsAreArray(fired));
    }
    EXPECT_TRUE(shortcuts.HasShortcut({'S', Ctrl}));
    EXPECT_FALSE(shortcuts.HasPreviewShortcut({'S', Ctrl}));
    EXPECT_TRUE(shortcuts.HasPreviewShortcut({'P'}));
}
