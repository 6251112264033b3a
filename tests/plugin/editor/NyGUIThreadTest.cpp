/*
 * Drives plug-ins through their VST2 and VST3 adapters as a host would, while a FakeEditor lives
 * on the real GUI thread. A test sets a switch in the shared counts or sends a key, lets the GUI
 * thread catch up by Drain or Soon, and then looks at what has come back to the host. Vst2Instance
 * gathers that in its callback, Vst3ViewTest in its frame and handler. Reports wait until the host
 * itself calls in, by an idle call, a timer, a block or a close, so a test has to make that call
 * before it can expect them.
 */
#include "plugin/NyAudioEffectPluginToAudioPluginAdapter.h"
#include "plugin/vst2/NyAudioPluginVSTAdapter.h"
#include "plugin/vst3/NyAudioPluginVST3Adapter.h"
#include "tests/plugin/editor/FakeEditor.h"
#include "tests/plugin/vst3/Vst3Host.h"
#include "tests/support/GainEffect.h"
#include "tests/support/SettingsFolder.h"
#include "tests/support/Soon.h"

#include <gmock/gmock.h>

#include <random>
#include <sys/wait.h>

// The editor between the threads of a host and the GUI thread, all of them real.

using namespace Steinberg;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

FakeEditor::Counts& counts = FakeEditor::counts;
void* const HostWindow = reinterpret_cast<void*>(FakeEditor::HostWindow);

void EndStall()
{
    // The store has to come first: a waiter woken by notify_all reads the value again and would go
    // back to sleep on a true.
    counts.stalls = false;
    counts.stalls.notify_all();
}

// Returns when the GUI thread has done all that was asked of it.
void Drain(NyAudioPlugin& plugin)
{
    // An empty function is queued for the next turn and waited for without a time limit. The tests
    // therefore call EndStall before they come here.
    NyGUIThread::Global().Call(
        plugin, "Drain", [] {}, NyDesktop::When::NextTurn, NyDesktop::Forever);
}

// Ownership goes to the caller and on to an adapter. What seen gets is a plain pointer, good only
// as long as that adapter keeps the plug-in.
std::unique_ptr<NyAudioPlugin> MakePlugin(NyAudioPlugin*& seen)
{
    auto made =
        std::make_unique<NyAudioEffectPluginToAudioPluginAdapter>("Louder", "Somebody", GainEffect::Factory);
    made->editor.SetFactory(FakeEditor::Factory);
    seen = made.get();
    return made;
}

// A VST2 host with one plug-in, tied to the thread that makes it. Nothing here deletes the effect;
// effClose in the destructor is the call that ends its life.
class Vst2Instance {
public:
    // This body runs after the members are initialised, so calls to the host from the constructor
    // of the adapter come before user is set. Hear has to allow a null instance for them.
    Vst2Instance() { effect->user = this; }
    ~Vst2Instance() { Call(effClose); }

    std::intptr_t Call(std::int32_t opcode, void* pointer = nullptr, std::int32_t index = 0)
    {
        return effect->dispatcher(effect, opcode, index, 0, pointer, 0);
    }
    bool Open() { return Call(effEditOpen, HostWindow); }
    // Needs a call that succeeds, since the pointer is followed without a check. The test of a
    // failing opening asks through Call instead.
    const ERect& Rect()
    {
        ERect* rect = nullptr;
        Call(effEditGetRect, &rect);
        return *rect;
    }
    // The key travels as the index, and the answer tells whether it was taken. Press drops that
    // answer and waits for the effects of the key.
    bool Offer(FakeEditor::Key key) { return Call(effEditKeyDown, nullptr, key); }
    void Press(FakeEditor::Key key) { Offer(key), Drain(*plugin); }
    void Process()
    {
        float samples[8] = {};
        float* channels[] = {samples, samples};
        effect->processReplacing(effect, channels, channels, 8);
    }

    // Hands the effect its own chunk back, as a host does that saves and restores in one go. The
    // memory stays with the effect and is not freed here.
    void Reload()
    {
        void* state = nullptr;
        const std::intptr_t size = Call(effGetChunk, &state);
        effect->dispatcher(effect, effSetChunk, 0, size, state, 0);
    }

    NyAudioPlugin* plugin = nullptr;
    std::vector<float> values; // that the host has heard
    std::vector<int> widths;
    int changes = 0;

private:
    static std::intptr_t Hear(
        AEffect* from, std::int32_t opcode, std::int32_t index, std::intptr_t, void*, float opt)
    {
        // Checks the thread at each call, so one report made straight from the GUI thread fails
        // whatever test is running.
        auto* const instance = static_cast<Vst2Instance*>(from->user);
        EXPECT_TRUE(!instance || instance->thread == std::this_thread::get_id());
        if (opcode == audioMasterAutomate)
            instance->values.push_back(opt);
        // The new width comes as the index of this opcode; the height, in the value, is not
        // recorded.
        if (opcode == audioMasterSizeWindow)
            instance->widths.push_back(index);
        if (opcode == audioMasterUpdateDisplay)
            instance->HearOfChange();
        return opcode == audioMasterVersion ? 2400 : 0;
    }

    // Does at once what hosts may.
    void HearOfChange()
    {
        // Both calls below enter the effect again while it is still inside its own call to the
        // host, so the adapter must not hold a lock or half-changed state across that call.
        ++changes;
        Reload();
        Call(effEditClose);
    }

    const std::thread::id thread = std::this_thread::get_id();
    // Has to stay below plugin: MakePlugin fills plugin in while effect is initialised, and the
    // initialiser of plugin would set it back to null if it ran later.
    AEffect* const effect = (new NyAudioPluginVSTAdapter(Hear, MakePlugin(plugin)))->getAeffect();
};

class NyGUIThreadTest : public testing::Test {
protected:
    // The checks stand in the destructor and not in the tests because the instances local to a
    // test, and the members of a derived fixture, are gone only by now.
    ~NyGUIThreadTest() override
    {
        EXPECT_EQ(counts.editors + counts.managers + counts.dialogs, 0);
        EXPECT_FALSE(NyEventProcessor::Global().HasRunner()) << "the thread ends with the last plug-in";
    }

    SettingsFolder folder;
};

class Vst3ViewTest : public NyGUIThreadTest {
protected:
    Vst3ViewTest()
    {
        adapter->initialize(nullptr);
        adapter->setComponentHandler(&handler);
        frame.onResize = [this](int width, int) { widths.push_back(width); };
    }
    void TearDown() override
    {
        view.reset();
        adapter.reset();
        EXPECT_THAT(frame.loop.timers, IsEmpty());
        // One reference left on each of the three host objects makes 3. A larger sum means that
        // the view or the adapter has not released something.
        EXPECT_EQ(frame.loop.references + frame.references + handler.references, 3);
    }

    // Keeps the order of a host: frame, size, window. Drain then waits for the editor, so callers
    // can send keys at once.
    void Attach(IPlugView& any)
    {
        ViewRect rect{};
        EXPECT_EQ(any.setFrame(&frame), kResultOk);
        EXPECT_EQ(any.getSize(&rect), kResultOk);
        EXPECT_EQ(any.attached(HostWindow, kPlatformTypeX11EmbedWindowID), kResultOk);
        Drain(*plugin);
    }
    void Press(FakeEditor::Key key) { view->onKeyDown(key, 0, 0), Drain(*plugin); }

    HostHandler handler;
    HostFrame frame;
    std::vector<int> widths;
    // The order of these three matters: the initialiser of adapter fills in plugin, and view is
    // created by adapter.
    NyAudioPlugin* plugin = nullptr;
    Reference<Vst::IEditController> adapter{new NyAudioPluginVST3Adapter(MakePlugin(plugin))};
    Reference<IPlugView> view{adapter->createView("editor")};
};

} // namespace

TEST_F(NyGUIThreadTest, AHostWaitsForABusyThreadOnlySoLong)
{
    Vst2Instance instance;
    counts.stalls = true;
    // The stalled thread cannot tell the true size, so the host gets 800 for now, and Open returns
    // true before there is an editor. The 640 of the editor reaches the host at the first idle
    // call after the stall.
    EXPECT_EQ(instance.Rect().right, 800);
    EXPECT_TRUE(instance.Open());
    EndStall();
    Drain(*instance.plugin);
    EXPECT_TRUE(instance.plugin->IsEditorOpen());
    instance.Call(effEditIdle);
    EXPECT_THAT(instance.widths, ElementsAre(640)) << "the true size follows";

    counts.stalls = true;
    // The key keeps the GUI thread busy, so the host gives up waiting and counts it as not taken.
    // Saving the state and asking for the known size must work all the same.
    EXPECT_FALSE(instance.Offer(FakeEditor::Stall));
    void* state = nullptr;
    EXPECT_GT(instance.Call(effGetChunk, &state), 0);
    EXPECT_EQ(instance.Rect().right, 640);
    EndStall();
}

TEST_F(NyGUIThreadTest, AnOpeningThatFailsCanBeTriedAgain)
{
    Vst2Instance instance;
    counts.fails = true;
    // Open may return true while the building is still going on, as in the test above, so it is
    // repeated until the failure has become known.
    EXPECT_TRUE(Soon([&] { return !instance.Open(); }));
    ERect* rect = nullptr;
    EXPECT_TRUE(Soon([&] { return instance.Call(effEditGetRect, &rect) == 0; }));
    counts.fails = false;
    // 99 is not the window that FakeEditor::HostWindow names, so this opening has to fail although
    // counts.fails is off again.
    EXPECT_TRUE(Soon([&] { return instance.Call(effEditOpen, reinterpret_cast<void*>(99)) == 0; }));
    EXPECT_FALSE(instance.plugin->IsEditorOpen());
    EXPECT_TRUE(instance.Open());
    EXPECT_FALSE(instance.Offer(FakeEditor::Unknown));
    EXPECT_TRUE(Soon([&] { return instance.Offer(FakeEditor::TurnKnob); }));
    EXPECT_EQ(counts.editors, 1);
}

TEST_F(NyGUIThreadTest, TheHostHearsTheNewestOfEachOnItsOwnThread)
{
    Vst2Instance instance;
    Vst2Instance second;
    const ERect& secondRect = second.Rect();
    instance.Open();
    Drain(*instance.plugin);
    // Fetches the size after the opening, so that no report of 640 is left over and widths can be
    // expected to hold 660 alone.
    instance.Rect();
    instance.Call(effEditIdle);
    for (const auto key :
        {FakeEditor::TurnKnob, FakeEditor::Enlarge, FakeEditor::TurnKnob, FakeEditor::Enlarge})
        instance.Press(key);
    // While the editor is open a block delivers nothing; the idle call does, and only the newest
    // value. Two turns of the knob, to 0.25 and 0.125, arrive as 0.125, and two enlargements, to
    // 650 and 660, as 660.
    instance.Process();
    EXPECT_THAT(instance.values, IsEmpty());
    instance.Call(effEditIdle);
    instance.Call(effEditIdle);
    EXPECT_THAT(instance.widths, ElementsAre(660));
    EXPECT_EQ(instance.Rect().right, 660);
    EXPECT_NE(secondRect.right, 660);

    instance.Press(FakeEditor::TurnKnob);
    instance.Call(effEditClose);
    // Once the editor is closed a block delivers again. The host hears 0.0625, the value the
    // parameter has by then, and not the 0 passed here.
    instance.plugin->SendAutomation(0, 0);
    instance.Process();
    EXPECT_THAT(instance.values, ElementsAre(0.125f, 0.0625f, 0.0625f));
}

TEST_F(NyGUIThreadTest, TheHostHearsOfOtherChangesInTheCallsOfTheEditorOnly)
{
    Vst2Instance instance;
    instance.Open();
    instance.Press(FakeEditor::ChangeSetting);
    instance.Process();
    // Loading a state in between must not drop the waiting report; it still comes with the next
    // idle call, and once only.
    instance.Reload();
    EXPECT_EQ(instance.changes, 0);
    instance.Call(effEditIdle);
    instance.Call(effEditIdle);
    EXPECT_EQ(instance.changes, 1);
    EXPECT_FALSE(instance.plugin->IsEditorOpen()) << "the host has closed it meanwhile";

    instance.Open();
    instance.Press(FakeEditor::ChangeSetting);
    // Closing delivers what is waiting. HearOfChange closes once more from within, which must not
    // bring a second report.
    instance.Call(effEditClose);
    EXPECT_EQ(instance.changes, 2);
}

TEST_F(NyGUIThreadTest, DialogsEndWithTheirEditorAndBeforeAnythingIsDeleted)
{
    Vst2Instance owner;
    auto other = std::make_unique<Vst2Instance>();
    // Three ways to end: the host closes the editor, the editor is rebuilt under its dialogs, or
    // an unrelated plug-in is deleted. The last has to end the dialogs of owner too.
    const std::function<void()> ends[] = {
        [&] { owner.Call(effEditClose); },
        [&] { owner.Press(FakeEditor::Rebuild); },
        [&] { other.reset(); },
    };
    counts.rebuilds = 0;
    for (const auto& end : ends) {
        owner.Open();
        Drain(*owner.plugin);
        // Press returns while a dialog is up, so the GUI thread goes on taking work during a
        // dialog, and the second key opens another on top of the first.
        owner.Press(FakeEditor::OpenDialog);
        owner.Press(FakeEditor::OpenDialog);
        EXPECT_EQ(counts.dialogs, 2);
        end();
        EXPECT_TRUE(Soon([] { return counts.dialogs == 0; }));
        // The count may reach 0 while the handlers that opened the dialogs are still returning.
        // OutsideHandlers makes the next round wait until they have been left.
        NyGUIThread::Global().Call(
            *owner.plugin, "", [] {}, NyDesktop::When::OutsideHandlers, NyDesktop::Forever);
    }
    EXPECT_EQ(counts.rebuilds, 1);
    EXPECT_TRUE(Soon([&] { return owner.Offer(FakeEditor::OpenDialog); })) << "a key that opens one is taken";
}

TEST_F(NyGUIThreadTest, APluginGoesOnlyWhenNoEventOfItIsBeingHandled)
{
    Vst2Instance withEditor;
    // This editor stays open to the end, so the GUI thread does not stop when the other instance
    // goes.
    withEditor.Open();
    auto instance = std::make_unique<Vst2Instance>();
    NyAudioPlugin& plugin = *instance->plugin;
    std::atomic<int> progress = 0;
    NyEvent<NyOnNotifyParams> event;
    event.Connect(&plugin, [&] {
        progress = 1;
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        progress = 2;
    });
    event.Post(&plugin);
    EXPECT_TRUE(Soon([&] { return progress > 0; }));
    // Starts within the 100 ms of the handler and must block until it is over; a progress of 1
    // afterwards would mean that the plug-in went while its handler ran.
    instance.reset();
    EXPECT_EQ(progress, 2);
}

TEST_F(NyGUIThreadTest, TheLoopGoesOnAfterAFailure)
{
    Vst2Instance instance;
    instance.Open();
    Drain(*instance.plugin);
    counts.loopFails = true;
    // The test only sets the switch, so seeing it false again shows that the loop has been through
    // the failure.
    EXPECT_TRUE(Soon([] { return !counts.loopFails; }));
    EXPECT_TRUE(Soon([&] { return instance.Offer(FakeEditor::TurnKnob); }));
}

TEST_F(NyGUIThreadTest, BearsTwoHostThreadsThatDoAnything)
{
    const auto host = [](unsigned seed) {
        // The fixed seeds 1 and 2 repeat the same steps in each run; only the interleaving of the
        // two threads varies. There are no expectations here: the thread check in Hear and the
        // fixture are the judges.
        std::minstd_rand random(seed);
        std::optional<Vst2Instance> instance;
        const std::function<void()> steps[] = {
            [&] { instance.reset(); },
            [&] { instance->Open(); },
            [&] { instance->Open(); },
            [&] { instance->Call(effEditClose); },
            [&] { instance->Call(effEditIdle); },
            [&] { instance->Rect(); },
            [&] { instance->Process(); },
            [&] { instance->Offer(FakeEditor::OpenDialog); },
            [&] { instance->Offer(FakeEditor::Enlarge); },
            [&] { instance->Offer(FakeEditor::TurnKnob); },
            [&] { instance->Offer(FakeEditor::ChangeSetting); },
            [&] { instance->Offer(FakeEditor::Rebuild); },
        };
        for (int i = 0; i < 1500; ++i) {
            // The first step leaves the optional empty, and the others follow it unchecked, so it
            // has to be filled again before each step.
            if (!instance)
                instance.emplace();
            steps[random() % std::size(steps)]();
        }
    };
    const std::jthread first(host, 1);
    const std::jthread second(host, 2);
}

TEST_F(NyGUIThreadTest, AHostMayExitWhateverTheThreadDoes)
{
    static constexpr auto openDialog = [] {
        // A process that hangs on its way out is ended by the signal after 60 seconds, and the
        // test fails instead of waiting forever.
        alarm(60);
        // Never deleted, so the process exits with editor and dialog still there. Being static, it
        // can also be used by the lambda below without a capture.
        static auto* const instance = new Vst2Instance();
        instance->Open();
        Soon([] { return instance->Offer(FakeEditor::OpenDialog) && counts.dialogs > 0; });
        return instance;
    };
    const auto leave = [] { openDialog(), std::exit(counts.dialogs > 0 ? 0 : 1); };
    const auto leaveWhileItIsStuck = [] {
        Vst2Instance& instance = *openDialog();
        counts.stalls = true;
        instance.Offer(FakeEditor::Stall);
        std::exit(0);
    };
    const auto leaveInAFork = [] {
        openDialog();
        // Only the calling thread lives on in the child, which therefore has to get through exit
        // without a GUI thread to answer it.
        const pid_t child = fork();
        if (child == 0)
            std::exit(0);
        int status = 0;
        waitpid(child, &status, 0);
        std::exit(WIFEXITED(status) ? 0 : 1); // a leak checker misses there what the threads hold here
    };
    // This style runs the test program anew for each death test instead of merely forking, which
    // matters in a process that has started threads.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(leave(), testing::ExitedWithCode(0), "");
    EXPECT_EXIT(leaveWhileItIsStuck(), testing::ExitedWithCode(0), "");
    EXPECT_EXIT(leaveInAFork(), testing::ExitedWithCode(0), "");
}

TEST_F(Vst3ViewTest, CostsNothingUntilItIsAsked)
{
    EXPECT_EQ(adapter->createView("Editor"), nullptr);
    EXPECT_EQ(adapter->createView(nullptr), nullptr);
    EXPECT_EQ(view->isPlatformTypeSupported("X11EmbedWindowID"), kResultTrue);
    EXPECT_EQ(view->isPlatformTypeSupported("HWND"), kResultFalse);
    EXPECT_EQ(Query<IPlugView>(*view).get(), view.get());
    ViewRect rect{10, 10, 20, 900};
    // Before it is attached the view knows no limits and refuses to answer. Afterwards the same
    // rectangle, 10 wide, is widened to 300 from its left edge, so right becomes 310, while bottom
    // stays at 900.
    EXPECT_EQ(view->checkSizeConstraint(&rect), kResultFalse);
    EXPECT_EQ(view->removed(), kResultOk);
    EXPECT_FALSE(NyEventProcessor::Global().HasRunner());

    adapter.reset(); // the view holds it
    Attach(*view);
    EXPECT_EQ(view->checkSizeConstraint(&rect), kResultOk);
    EXPECT_EQ(std::pair(rect.right, rect.bottom), std::pair(310, 900));
}

TEST_F(Vst3ViewTest, SizesGoBothWaysAndNeverBack)
{
    Attach(*view);
    frame.loop.FireTimers();
    widths.clear(); // a slow building has the host hear the default size first
    Press(FakeEditor::Enlarge);
    frame.loop.FireTimers();
    for (const int width : {700, 710, 720}) {
        ViewRect rect{0, 0, width, 400};
        EXPECT_EQ(view->onSize(&rect), kResultOk);
        EXPECT_TRUE(Soon([&] { return counts.width == width; }));
        rect.right += 5; // the host has gone on
        // With the GUI thread held up, the second onSize is still undone when the timers fire. A
        // report of the old width, 700 against the 705 of the host, would show in widths here.
        counts.stalls = true;
        view->onKeyDown(FakeEditor::Stall, 0, 0);
        view->onSize(&rect);
        frame.loop.FireTimers();
        EndStall();
    }
    EXPECT_THAT(widths, ElementsAre(650));

    view->removed();
    view->attached(HostWindow, kPlatformTypeX11EmbedWindowID);
    EXPECT_EQ(frame.loop.timers.size(), 1) << "a host need not name its frame again";
}

TEST_F(Vst3ViewTest, EditsLeaveByTheTimerAndNoEchoUndoesThem)
{
    Attach(*view);
    Press(FakeEditor::TurnKnob);
    frame.loop.FireTimers();
    Press(FakeEditor::TurnKnob);

    // The first turn, to 0.25, has been reported, and the second, to 0.125, is waiting. The host
    // now plays back 0.25, which must not replace the newer value; removing the view then reports
    // 0.125.
    HostChanges echo({{0, {0.25}}});
    HostChanges withBlock;
    Vst::ProcessData data{};
    data.inputParameterChanges = &echo;
    data.outputParameterChanges = &withBlock;
    Query<Vst::IAudioProcessor>(*adapter)->process(data);
    EXPECT_THAT(withBlock.queues, IsEmpty());
    view->removed();
    EXPECT_THAT(handler.edits, ElementsAre(Pair(0, 0.25), Pair(0, 0.125)));
}

TEST_F(Vst3ViewTest, TheViewAttachedLastHasTheEditor)
{
    Attach(*view);
    Reference<IPlugView> second(adapter->createView("editor"));
    Attach(*second);
    view->removed();
    Drain(*plugin);
    EXPECT_TRUE(plugin->IsEditorOpen());
    EXPECT_EQ(frame.loop.timers.size(), 1);
    second.reset(); // without a removed
    Drain(*plugin);
    EXPECT_FALSE(plugin->IsEditorOpen());
    // Closing does not delete the editor: one is still counted, and it goes only with the plug-in.
    EXPECT_EQ(counts.editors, 1);
}

TEST_F(Vst3ViewTest, OtherChangesLeaveByTheTimerAndWithTheView)
{
    int changes = 0;
    // Saves, loads and removes the view from within the report, so the timer that delivers it must
    // bear losing its own view.
    handler.second.onChange = [&] {
        ++changes;
        HostStream saved;
        EXPECT_EQ(adapter->getState(&saved), kResultOk);
        HostStream loaded(saved.bytes);
        EXPECT_EQ(adapter->setState(&loaded), kResultOk);
        view->removed();
    };
    Attach(*view);
    Press(FakeEditor::ChangeSetting);
    HostStream state;
    adapter->getState(&state);
    adapter->setState(&state);
    EXPECT_EQ(changes, 0);
    frame.loop.FireTimers();
    EXPECT_EQ(changes, 1);
    EXPECT_THAT(frame.loop.timers, IsEmpty()) << "the host has removed the view meanwhile";

    Attach(*view);
    Press(FakeEditor::ChangeSetting);
    view->removed();
    EXPECT_EQ(changes, 2);
}
