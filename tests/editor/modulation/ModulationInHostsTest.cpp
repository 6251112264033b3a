/*
 * Drives one effect through its VST2 and its VST3 adapter and checks that host, editor and saved
 * state agree on its parameters. The tests speak to a Host, which two subclasses translate into
 * their standard, and reach the user's side by sending jobs to the GUI thread, where they work on
 * the newest ModulationEditor. Automation goes in with Play and shows up in texts, samples or the
 * editor; edits made in the editor come back through TakeEdits. OpenEditor has to come before any
 * such job, because ModulationEditor::last names no editor of this host until then.
 */
#include "controls/values/NyControlValue.h"
#include "dialogs/WindowServices.h"
#include "editor/NyEditor.h"
#include "graphs/envelope/NyEnvelopeEditor.h"
#include "graphs/signal/NySignalGeneratorEditor.h"
#include "gui/layouts/Layouts.h"
#include "io/NyModule.h"
#include "platform/window/NyMemoryDisplay.h"
#include "plugin/NyAudioEffectPluginToAudioPluginAdapter.h"
#include "plugin/editor/NyGUIThread.h"
#include "plugin/vst2/NyAudioPluginVSTAdapter.h"
#include "plugin/vst3/NyAudioPluginVST3Adapter.h"
#include "tests/plugin/vst3/Vst3Host.h"
#include "tests/support/ModulatedEffect.h"
#include "tests/support/SettingsFolder.h"
#include "tests/support/Skin.h"
#include "tests/support/Soon.h"

#include <gmock/gmock.h>

#include <map>
#include <mutex>
#include <random>
#include <ranges>
#include <thread>

// An effect with a signal generator, an ADSR and an envelope, between a host, its audio thread and a user.

using namespace Steinberg;

namespace {

using Plugin = NyAudioEffectPluginToAudioPluginAdapter;
using Special = NyPluginSpecialParameter;

// Samples in one block, for both hosts. The 1280 blocks of the automation test therefore last
// 81920 samples.
constexpr int BlockSize = 64;
const std::string Lfo = "Band 1 - Tremolo - LFO - ";
void* const HostWindow = reinterpret_cast<void*>(1);

// Shows the generator and the envelope side by side and links both graphs with the effect. The
// contents can be created again while the editor lives, so wave and curve are to be read anew for
// each use and not kept.
class ModulationEditor final : public NyEditor {
public:
    explicit ModulationEditor(Plugin& ofPlugin)
        : NyEditor(ofPlugin, {900, 400})
        , plugin(ofPlugin)
    {
        // By now the members have their first values, so what CreateEditorContents puts into wave
        // and curve stays. From the constructor of the base class the override could not be
        // reached.
        Build();
        // The lambda goes through this to wave and curve when the event comes, so it finds the new
        // controls after the contents have been recreated.
        plugin.SettingsChangedEvent.Connect(this, [this] { wave->Actualise(), curve->Actualise(); });
        last = this;
    }
    // The effect belongs to the plug-in and lives longer than the editor. Its pointers to the
    // graphs are taken back here, before the base class is torn down.
    ~ModulationEditor() override { Link(nullptr, nullptr); }

    // Set by the newest editor and not cleared when that closes, so it may be used only while an
    // editor is open.
    inline static ModulationEditor* last = nullptr;
    NySignalGeneratorEditor* wave = nullptr;
    NyEnvelopeEditorControl* curve = nullptr;

private:
    // Runs again with RecreateEditorContents. Link comes last, since it needs both new controls,
    // and it overwrites the pointers to the old ones.
    void CreateEditorContents() override
    {
        wave = &Add<NySignalGeneratorEditor>("LFO", &effect.generator);
        curve = &Add<NyEnvelopeEditorControl>("Curve", &effect.envelope, effect.effectLock);
        auto& row = AddLayout<NyLayoutHorizontal>();
        row.Add(*wave);
        row.Add(*curve);
        Link(wave, &curve->pane.graph);
    }
    void ProcessUpdate() override { }
    // The places are fixed: specials[0] must hold the generator and specials[2] the envelope, or
    // std::get throws. Null for both cuts the connection.
    void Link(NySignalGeneratorEditorLink* ofGenerator, NyCurveEditorLink* ofEnvelope)
    {
        std::get<Special::SignalGenerator>(effect.specials[0].object).editor = ofGenerator;
        std::get<Special::Envelope>(effect.specials[2].object).editor = ofEnvelope;
    }

    Plugin& plugin;
    ModulatedEffect& effect = static_cast<ModulatedEffect&>(plugin.GetEffect());
};

// What the plug-in needs to open an editor in a test: windows with the test skin, a
// ModulationEditor and a display that lives in memory.
constexpr NyEditorFactory Editors{
    .createWindows = [](NyDesktop& desktop) -> std::unique_ptr<NyObject> {
        return std::make_unique<NyWindows>(desktop, MakeWindowServices([] { return MakeSkin(); }));
    },
    .createEditor = [](NyAudioPlugin& plugin) -> std::unique_ptr<NyPluginEditor> {
        // The cast holds because MakePlugin gives this factory to nothing but a Plugin.
        return std::make_unique<ModulationEditor>(static_cast<Plugin&>(plugin));
    },
    .defaultSize = {900, 400},
    .connect = []() -> std::unique_ptr<NyDisplay> {
        auto display = std::make_unique<NyMemoryDisplay>();
        // The window of the host, with room for the 900 by 400 of the editor.
        display->CreateForeignWindow({0, 0, 1000, 600});
        // None of these conditions ever comes true, so no wait is cut short while a test still
        // works with the display.
        for (int minute = 0; minute < 10; ++minute)
            display->ThenWaitUntil([] { return false; });
        return display;
    },
};

// What both standards have in common.
class Host {
public:
    using Values = std::map<int, double>;

    virtual ~Host() = default;

    virtual std::string GetName(int index) = 0;
    virtual std::string GetText(int index) = 0;
    // Normalised in both standards, from 0 to 1.
    virtual double GetValue(int index) = 0;
    virtual std::vector<char> Save() = 0;
    // Takes a copy, because one host passes on a writable pointer to the bytes and the other moves
    // them into its stream. Answers whether the plug-in took them.
    virtual bool Load(std::vector<char> state) = 0;
    virtual void Activate() = 0;
    virtual bool OpenEditor() = 0;
    // What the plug-in has reported since the last call.
    virtual Values TakeEdits() = 0;

    // A block of ones with that automation. Answers the last sample.
    float Play(const Values& automation = {})
    {
        std::array<float, BlockSize> left, right;
        left.fill(1);
        right.fill(1);
        // Both hosts use these arrays for input and output alike, so after Process they hold what
        // the plug-in made. As the input is one throughout, the last sample is the gain at the end
        // of the block.
        float* channels[]{left.data(), right.data()};
        Process(channels, automation);
        return left.back();
    }
    // Asks the plug-in itself and not through the standard, so the name is whole even where a host
    // gets a shortened one.
    std::string GetID(int index) const { return plugin->GetParameterID(index).ToUTF8String(); }
    // Throws for an unknown name, so a misspelt one ends the test instead of going on as an index.
    int Find(const std::string& name) const
    {
        for (int i = 0; i < plugin->GetParameterCount(); ++i) {
            if (GetID(i) == name)
                return i;
        }
        throw std::runtime_error("There is no parameter " + name);
    }

    // Not owned. MakePlugin sets it, and it is good for as long as the adapter that took the
    // plug-in.
    Plugin* plugin = nullptr;

protected:
    virtual void Process(float** channels, const Values& automation) = 0;
    // Called while the members of the subclasses are being initialised, which works because the
    // Host part is complete by then. The editor factory is set before the adapter gets the
    // plug-in.
    std::unique_ptr<Plugin> MakePlugin()
    {
        auto made = std::make_unique<Plugin>("Tremolo", "Somebody", ModulatedEffect::Factory<>);
        made->editor.SetFactory(Editors);
        plugin = made.get();
        return made;
    }
};

class Vst2Host final : public Host {
public:
    // A longer name may arrive as just its end; the first test accepts that.
    static constexpr std::size_t LongestName = 24;

    // Hear is static and is given just the AEffect, so this is its way back to the host. It can be
    // set only once the adapter exists.
    Vst2Host() { effect->user = this; }
    // Nothing here deletes the adapter made with new; effClose ends it. The call comes while
    // editsLock and edits still exist, should the plug-in report something as it closes.
    ~Vst2Host() override { Call(effClose); }

    std::string GetName(int index) override { return Ask(effGetParamName, index); }
    std::string GetText(int index) override { return Ask(effGetParamDisplay, index); }
    double GetValue(int index) override { return effect->getParameter(effect, index); }
    std::vector<char> Save() override
    {
        char* state = nullptr;
        // The plug-in answers with a pointer to its own memory and the size, so the bytes are
        // copied at once. Index 0, here and in Load, means the whole bank and not one program.
        const std::intptr_t size = Call(effGetChunk, &state);
        return {state, state + size};
    }
    bool Load(std::vector<char> state) override
    {
        return Call(effSetChunk, state.data(), 0, std::ssize(state));
    }
    void Activate() override { Call(effMainsChanged, nullptr, 0, 1); }
    bool OpenEditor() override { return Call(effEditOpen, HostWindow); }
    Values TakeEdits() override
    {
        // Has to come before the lock: the plug-in may call Hear from within, which takes the same
        // mutex, and a std::mutex must not be locked twice by one thread.
        Call(effEditIdle);
        const std::scoped_lock guard(editsLock);
        return std::exchange(edits, {});
    }

private:
    void Process(float** channels, const Values& automation) override
    {
        // This standard has no position within a block for a parameter, so the values are set
        // before the block and count from its start.
        for (const auto& [index, value] : automation)
            effect->setParameter(effect, index, static_cast<float>(value));
        effect->processReplacing(effect, channels, channels, BlockSize);
    }
    // Pointer and index come first because they are needed most; the dispatcher itself wants index
    // and value before the pointer.
    std::intptr_t Call(std::int32_t opcode, void* pointer = nullptr, int index = 0, std::intptr_t value = 0)
    {
        return effect->dispatcher(effect, opcode, index, value, pointer, 0);
    }
    std::string Ask(std::int32_t opcode, int index)
    {
        // Zeroed, so an opcode that writes nothing gives an empty string.
        char text[256] = {};
        Call(opcode, text, index);
        return text;
    }
    // The callback of the host. It may run on the audio thread or on the one that asks for idle
    // time, hence the lock, and it keeps the newest value for each index.
    static std::intptr_t Hear(
        AEffect* from, std::int32_t opcode, int index, std::intptr_t, void*, float value)
    {
        if (opcode == audioMasterAutomate) {
            Vst2Host& host = *static_cast<Vst2Host*>(from->user);
            const std::scoped_lock guard(host.editsLock);
            host.edits[index] = value;
        }
        // 2400 stands for VST 2.4. Whatever else is asked gets 0, the answer of a host that does
        // not know the opcode. This needs no user pointer, so the version can be asked while the
        // adapter is being made.
        return opcode == audioMasterVersion ? 2400 : 0;
    }

    std::mutex editsLock; // they may come at the end of a block too
    Values edits;
    // Declared last, since making the adapter can already lead to calls of Hear, and the lock and
    // the edits have to exist before that.
    AEffect* const effect = (new NyAudioPluginVSTAdapter(Hear, MakePlugin()))->getAeffect();
};

class Vst3Host final : public Host {
public:
    static constexpr std::size_t LongestName = 127;

    Vst3Host()
    {
        // The standard wants initialize before other work with the component. Without the handler,
        // no edit would reach TakeEdits.
        component->initialize(nullptr);
        controller->setComponentHandler(&handler);
    }

    std::string GetName(int index) override
    {
        Vst::ParameterInfo info{};
        // This call counts by index, while the others here take a parameter ID. The same number
        // serves for both, so this host relies on the adapter using the index as the ID.
        controller->getParameterInfo(index, info);
        return NyString(static_cast<const char16_t*>(info.title)).ToUTF8String();
    }
    std::string GetText(int index) override
    {
        String128 text{};
        controller->getParamStringByValue(index, GetValue(index), text);
        return NyString(static_cast<const char16_t*>(text)).ToUTF8String();
    }
    double GetValue(int index) override { return controller->getParamNormalized(index); }
    std::vector<char> Save() override
    {
        HostStream stream;
        // Component and controller are the same object here, so its one state is enough, and Load
        // needs no second call for the controller.
        component->getState(&stream);
        return stream.bytes;
    }
    bool Load(std::vector<char> state) override
    {
        HostStream stream(std::move(state));
        return component->setState(&stream) == kResultOk;
    }
    void Activate() override { component->setActive(true); }
    bool OpenEditor() override
    {
        view.reset(controller->createView("editor"));
        // Before attached, because on X11 a view gets the run loop for its timers from the frame.
        view->setFrame(&frame);
        return view->attached(HostWindow, kPlatformTypeX11EmbedWindowID) == kResultOk;
    }
    Values TakeEdits() override
    {
        // Lets the timers of the plug-in run first, so edits that wait for them are in the handler
        // before it is emptied. If an ID comes twice, the later value wins.
        frame.loop.FireTimers();
        Values edits;
        for (const auto& [id, value] : std::exchange(handler.edits, {}))
            edits[static_cast<int>(id)] = value;
        return edits;
    }

private:
    void Process(float** channels, const Values& automation) override
    {
        // Each parameter gets a queue of its own with a single value. The changes must live until
        // process has returned, as the data merely points to them.
        HostChanges changes;
        for (const auto& [index, value] : automation)
            changes.queues.emplace_back(index, std::vector{value});
        // The output is a copy of the input bus and so points to the same channels: the plug-in
        // works in place.
        Vst::AudioBusBuffers input{2, 0, channels}, output = input;
        // The zeros also choose 32-bit samples and realtime processing, and leave the plug-in
        // without a list for changes of its own.
        Vst::ProcessData data{};
        data.numSamples = BlockSize;
        data.numInputs = data.numOutputs = 1;
        data.inputs = &input;
        data.outputs = &output;
        data.inputParameterChanges = &changes;
        processor->process(data);
    }

    // Members are destroyed from the last to the first, so the view goes first and the plug-in
    // before the handler and the frame it may still call.
    HostHandler handler;
    HostFrame frame;
    Reference<Vst::IComponent> component{new NyAudioPluginVST3Adapter(MakePlugin())};
    Reference<Vst::IAudioProcessor> processor = Query<Vst::IAudioProcessor>(*component);
    Reference<Vst::IEditController> controller = Query<Vst::IEditController>(*component);
    Reference<IPlugView> view;
};

// Searches depth first, a control before its children, and answers the first match or null. Most
// callers here use the result unchecked, so the ID has to exist.
NyControl* FindIn(NyControl& control, const NyString& id)
{
    if (control.GetID() == id)
        return &control;
    for (NyControl* const child : control.GetChildren()) {
        if (NyControl* const found = FindIn(*child, id))
            return found;
    }
    return nullptr;
}

template <class Standard>
class ModulationInHosts : public testing::Test {
protected:
    // Runs the job on the GUI thread and returns when it is done. Callers count on that: their
    // jobs write into local variables by reference. The editor is looked up inside the call, on
    // the thread that creates it.
    template <class Job>
    void OnGUIThread(Job job)
    {
        NyGUIThread::Global().Call(
            *standard.plugin, "Test", [&] { job(*ModulationEditor::last); }, NyDesktop::When::NextTurn,
            NyDesktop::Forever);
    }
    // Until the editor looks like that.
    template <class Test>
    bool SoonInEditor(Test test)
    {
        return Soon([&] {
            bool isReached = false;
            OnGUIThread([&](ModulationEditor& editor) { isReached = test(editor); });
            return isReached;
        });
    }
    // Takes the second point of the envelope, wherever it is, to that height.
    void DragSecondPoint(double share)
    {
        OnGUIThread([&](ModulationEditor& editor) {
            NyEnvelopePane& pane = editor.curve->pane;
            // A copy made before the drag, so all three events use the same x although the point
            // moves meanwhile. Throws if there are fewer than two points.
            const NyEnvelope::ControlPoint point = pane.graph.CopyEnvelope().points.at(1);
            const auto at = [&](double height) {
                return pane.editor.ToWindow({RoundToPixel(pane.editor.GetScaleX().ToPixel(point.x)),
                    RoundToPixel(pane.editor.GetScaleY().ToPixel(height))});
            };
            using enum NySystemEvent::Kind;
            // (y + 1) / 2 takes -1 to 0, 0 to 0.5 and 1 to 1. The share for the other two events
            // is already on that scale.
            pane.graph.Mouse(pane.editor, {.kind = ButtonDown, .position = at((point.y + 1) / 2)});
            pane.graph.Mouse(pane.editor, {.kind = PointerMove, .position = at(share)});
            pane.graph.Mouse(pane.editor, {.kind = ButtonUp, .position = at(share)});
        });
    }
    void TurnRow(const NyString& id, double place)
    {
        OnGUIThread([&](ModulationEditor& editor) {
            // Throws if the control with that ID is no NyControlValue.
            dynamic_cast<NyControlValue&>(*FindIn(*editor.wave, id)).SetNormalizedValue(place);
        });
    }
    // All that the host hears until it has heard of that value.
    Host::Values HearUntil(int index, double value)
    {
        // TakeEdits forgets what it has answered, so the edits of each try are gathered here. The
        // tolerance of 0.01 leaves room for a drag that ends on a whole pixel.
        Host::Values heard;
        EXPECT_TRUE(Soon([&] {
            for (const auto& [edited, newest] : standard.TakeEdits())
                heard[edited] = newest;
            return heard.contains(index) && std::abs(heard[index] - value) < 0.01;
        })) << standard.GetName(index);
        return heard;
    }

    // The order counts: the host goes first at the end, while the module and the settings folder
    // are still there for its plug-in.
    SettingsFolder folder;
    NyModuleHold module;
    Standard standard;
};

using Standards = testing::Types<Vst2Host, Vst3Host>;
TYPED_TEST_SUITE(ModulationInHosts, Standards);

} // namespace

// Hosts remember automation by the number of a parameter. If a block moved, old projects would
// steer something else, so the places are pinned here, some as plain numbers and some relative to
// the start of a block.
TYPED_TEST(ModulationInHosts, TheBlocksStandInTheOrderOfTheirAge)
{
    Host& host = this->standard;
    const int lfo = host.Find(Lfo + "Shape");
    const int steps = host.Find(Lfo + "Step sequencer - Value 1");
    EXPECT_LT(lfo, steps);

    // The same value reads differently by range: 0.25 is 25.0% for the height of a point, but
    // -50.0% for its curvature, which runs from -100% to 100% (0.25 * 2 - 1 = -0.5).
    const struct {
        int index;
        std::string name;
        double value;
        std::string text;
    } cases[]{
        {1, "Note - Attack", 0.5, "625 ms"},
        {10, "Note - Reserved", 0.25, "0.250000"},
        {11 + 5, "Curve - Point 2 Y", 0.25, "25.0%"},
        {11 + 6, "Curve - Point 2 curvature", 0.25, "-50.0%"},
        {31, Lfo + "Shape", 1, "Mess"},
        {lfo + 3, Lfo + "Smoothness", 0.75, "75.0%"},
        {steps + 63, Lfo + "Step sequencer - Shape 32", 19.0 / 37, "Sine saw"},
        {steps + 64, Lfo + "Transformations - Phase", 1, "100.0%"},
        {steps + 68, Lfo + "Shape harmonics - Level 1", 0, "-100.0%"},
        {steps + 219, Lfo + "Harmonics - Phase 64", 0.25, "25.0%"},
    };
    for (const auto& [index, name, value, text] : cases) {
        host.Play({{index, value}});
        EXPECT_EQ(host.GetID(index), name);
        const std::string shown = host.GetName(index);
        // "Curve - Point 2 curvature" has 25 characters, so VST2 with its 24 may show the end of
        // it, while VST3 has to show it whole.
        EXPECT_TRUE(shown == name || (name.size() > TypeParam::LongestName && name.ends_with(shown)))
            << shown;
        EXPECT_EQ(host.GetText(index), text);
    }
}

TYPED_TEST(ModulationInHosts, EditorAndHostFollowEachOther)
{
    Host& host = this->standard;
    const int height = host.Find("Curve - Point 2 Y");
    const int smoothness = host.Find(Lfo + "Smoothness");
    ASSERT_TRUE(host.OpenEditor());

    // Atomic, since the GUI thread sets it and the test reads it.
    std::atomic<bool> isShown = false;
    this->OnGUIThread([&](ModulationEditor& editor) {
        editor.curve->NotifyEvent.Connect(editor.curve, [&] { isShown = true; });
    });
    // Sustain makes 0.5 of the ones. With the point at 0.5 the output is to end at 0.5 * 0.5 =
    // 0.25; after the first block it is at 0.375, midway between the two, and the next block gets
    // there without new automation.
    EXPECT_NEAR(host.Play({{host.Find("Note - Sustain"), 0.5}}), 0.5, 1e-4);
    EXPECT_NEAR(host.Play({{height, 0.5}}), 0.375, 1e-4) << "its last part begins half-way there";
    EXPECT_NEAR(host.Play(), 0.25, 1e-4);
    EXPECT_TRUE(Soon([&] { return isShown.load(); }));

    this->TurnRow("Smoothness", 0.3);
    // These are the first edits taken in this test, so an echo of the automated height would still
    // be among them.
    EXPECT_FALSE(this->HearUntil(smoothness, 0.3).contains(height)) << "what came from the host stays here";

    // Becomes null when the old curve is destroyed, which need not have happened when the job
    // returns. Waiting for it makes sure that the drag below tests the links of the new controls.
    NyWatched<> oldCurve;
    this->OnGUIThread([&](ModulationEditor& editor) {
        oldCurve = editor.curve;
        editor.RecreateEditorContents();
    });
    ASSERT_TRUE(this->SoonInEditor([&](ModulationEditor&) { return !oldCurve; }));
    this->DragSecondPoint(0.75);
    this->HearUntil(height, 0.75);
}

TYPED_TEST(ModulationInHosts, AutomatedValuesAreShownRandomisedAndLoadedAgain)
{
    Host& host = this->standard;
    const int attack = host.Find("Note - Attack");
    const int height = host.Find("Curve - Point 2 Y");
    const int shape = host.Find(Lfo + "Shape");
    const auto texts = [&] {
        return std::vector{host.GetText(attack), host.GetText(height), host.GetText(shape)};
    };
    host.Activate();
    ASSERT_TRUE(host.OpenEditor());

    for (int block = 0; block < 1280; ++block) { // longer than values glide
        // Rises for 320 blocks and then stays at 1. Block 160 has 0.5, so attack gets 0.25 and
        // height 0.125; the last 960 blocks repeat the final values until nothing glides any more.
        const double place = std::min(block / 320.0, 1.0);
        host.Play({{attack, place / 2}, {height, place / 4}, {shape, place}});
    }
    const auto automated = texts();
    EXPECT_THAT(automated, testing::ElementsAre("625 ms", "25.0%", "Mess"));
    EXPECT_TRUE(this->SoonInEditor([](ModulationEditor& editor) {
        return dynamic_cast<NyControlValue&>(*FindIn(*editor.wave, "Shape")).GetContent()->GetText()
            == "Mess";
    }));

    const std::vector<char> state = host.Save();
    host.plugin->GenerateRandomSettings(1);
    // Without a difference here, the comparison after loading would prove nothing.
    EXPECT_NE(texts(), automated);
    ASSERT_TRUE(host.Load(state));
    EXPECT_EQ(texts(), automated);
}

TYPED_TEST(ModulationInHosts, EverybodyWorksOnThemAtOnceAndTheResultIsKept)
{
    Host& host = this->standard;
    std::vector<int> special;
    for (int i = 0; i < host.plugin->GetParameterCount(); ++i) {
        if (const std::string name = host.GetID(i);
            name.starts_with(Lfo) || name.starts_with("Note") || name.starts_with("Curve"))
            special.push_back(i);
    }
    ASSERT_EQ(special.size(), 224u + 11 + 20);
    ASSERT_TRUE(host.OpenEditor());
    this->OnGUIThread([](ModulationEditor& editor) {
        const NyList<NyControl*>& rows = FindIn(editor, "StepDepth")->GetParent()->GetChildren();
        // Several rows have a button called "edit". FindIn would give the first, so the search
        // runs from the end.
        const auto lastFirst = rows | std::views::reverse;
        NyControl& stepsButton = **std::ranges::find(lastFirst, NyString("edit"), &NyControl::GetID);
        for (NyControl* const button :
            {FindIn(editor, "Advanced"), FindIn(editor, "Generator"), &stepsButton})
            button->ClickEvent.Send(button, 0, 0);
        // The window of the editor and one for each of the three buttons.
        EXPECT_EQ(NyWindows::Get().GetSystem().GetWindows().Count(), 4);
    });

    std::atomic<int> blocks = 0;
    // Declared after what it uses, so if an assertion leaves the test early, the thread is stopped
    // and joined before special and blocks go.
    std::jthread audio([&](const std::stop_token& stop) {
        for (std::minstd_rand random; !stop.stop_requested(); ++blocks) {
            Host::Values automation;
            for (int i = 0; i < 40; ++i)
                automation[special[random() % special.size()]] = static_cast<double>(random() % 101) / 100;
            const auto start = std::chrono::steady_clock::now();
            // A failure leaves just this lambda. The thread then ends, blocks stands still, and
            // the next round fails as it waits.
            ASSERT_TRUE(std::isfinite(host.Play(automation)));
            // Under a sanitiser a block is long. Without a pause as long, the editor hardly gets the lock.
            const auto busy = std::chrono::steady_clock::now() - start;
            // A block of 5 ms is followed by a pause of 11 ms, so the audio thread is busy for
            // less than a third of the time.
            std::this_thread::sleep_for(std::chrono::milliseconds(1) + 2 * busy);
        }
    });
    for (int round = 0; round < 6; ++round) {
        // At least eleven more blocks since the round began, so each round really runs beside the
        // audio thread.
        ASSERT_TRUE(Soon([&, seen = blocks.load()] { return blocks > seen + 10; }));
        this->DragSecondPoint(round / 6.0);
        this->TurnRow("Shape", round / 6.0);
        const std::vector<char> state = host.Save();
        host.plugin->GenerateRandomSettings(round % 2 == 0 ? 1 : 0.2);
        // The texts are not looked at; what counts is that they are read while the other threads
        // write.
        for (const int index : special)
            host.GetText(index);
        EXPECT_TRUE(host.Load(state));
        host.TakeEdits();
        this->OnGUIThread([](ModulationEditor&) {
            for (NyControl* const window : NyWindows::Get().GetSystem().GetWindows())
                window->Repaint();
        });
    }
    // Assigning an empty jthread stops the old one and waits for it. From here on no block changes
    // the values that are compared.
    audio = {};

    const int attack = host.Find("Note - Attack");
    const double before = host.GetValue(attack);
    host.plugin->GenerateRandomSettings(1);
    EXPECT_NE(host.GetValue(attack), before);

    TypeParam other;
    ASSERT_TRUE(other.Load(host.Save()));
    for (const int index : special) {
        const std::string name = host.GetID(index);
        // The comparison is limited to these parameters; the others are passed over.
        const bool isStored = name.starts_with("Curve") || name == "Note - Attack" || name == "Note - Sustain"
            || (name.starts_with(Lfo) && index < host.Find(Lfo + "Step sequencer - Value 9"));
        if (isStored) {
            EXPECT_NEAR(other.GetValue(index), host.GetValue(index), 1e-5) << name;
        }
    }
    host.Play(), other.Play(); // fading in and gliding
    EXPECT_NEAR(other.Play(), host.Play(), 1e-4);
}
