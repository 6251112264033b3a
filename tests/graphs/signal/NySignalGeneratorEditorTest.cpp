/*
 * Tests the editor of a signal generator, with the fixture as the host. Adapters number the
 * parameters of the effect, and whatever they send is noted by name. The tests work on rows,
 * graphs, windows and presets, then look at the settings of the generator, the names sent and
 * whether the output fits the settings. Taking the names empties the list, so each check covers
 * what happened since the last one. Where a test writes to the generator directly, as a host
 * might, it has to update the editor itself.
 */
#include "graphs/signal/NySignalGeneratorEditor.h"

#include "controls/buttons/NyButton.h"
#include "controls/edits/NyEdit.h"
#include "controls/values/NyTracker.h"
#include "dialogs/files/NyFileDialog.h"
#include "effect/ParameterFactory.h"
#include "graphs/NyGraphEditor.h"
#include "graphs/signal/NyStepSequencerEditor.h"
#include "gui/NyCaptionButton.h"
#include "tests/support/GuiTest.h"
#include "tests/support/ModulatedEffect.h"

#include <gmock/gmock.h>

#include <fstream>
#include <numbers>
#include <sys/stat.h>
#include <thread>

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;
using Mode = NySignalSettings::Mode;

// The editor of an effect's generator, with the test as the host.
class SignalEditor : public GuiTest, public NyAutomationOwner {
protected:
    // Indices into the adapters, so the order must be the one in which they are created.
    enum Block { Main, StepValues, StepTypes, Transformations, ShapeHarmonics, Harmonics };

    SignalEditor()
    {
        // The record of the effect must know the editor, as it would in a plug-in.
        std::get<NyPluginSpecialParameter::SignalGenerator>(effect.specials[0].object).editor = &editor;
        int first = 0;
        for (const auto& adapter : adapters) {
            // Gives each adapter the sum of the counts before it: with counts of 4 and 32 the
            // first three would start at 0, 4 and 36. Has to be done before anything is sent,
            // since the names are found through these numbers.
            adapter->firstIndex = std::exchange(first, first + adapter->count);
            adapter->EditorCreated();
        }
        editor.NotifyEvent.Connect(&window, [this] { ++notices; });
        editor.SetCaption("LFO", NyCaptionType::Normal);
        Open(editor, {500, 320});
    }
    // The editor works on the generator in the effect, which is a member of this class and is
    // destroyed before the window.
    ~SignalEditor() override { window.DeleteChildren(); }

    // Turns the host's number into one local to an adapter. The ranges of the adapters do not
    // overlap, so at most one of them fits.
    void SendAutomation(int index, double) override
    {
        for (const auto& adapter : adapters) {
            if (const int local = index - adapter->firstIndex; local >= 0 && local < adapter->count)
                sent.push_back(adapter->GetName(local).ToUTF8String());
        }
    }
    // Nothing is updated from here; a test that wants the editor to follow the host asks the
    // adapters for it.
    void NeedUpdateEditor(NyAutomationAdapter&) override { }
    // A type is sent twice, so that the host sees a change.
    std::vector<std::string> TakeSent()
    {
        // Merges only neighbours: Shape, Shape, Skew becomes Shape, Skew, while a name that comes
        // back later is kept.
        sent.erase(std::ranges::unique(sent).begin(), sent.end());
        return std::exchange(sent, {});
    }

    // Computes the output anew and compares. True means that the settings had not run ahead of the
    // output. Afterwards the output is up to date in either case, so a second call tells nothing
    // about the time before.
    bool IsComputed()
    {
        const SignalPeriod before = generator.Output();
        generator.Compute();
        return before == generator.Output();
    }

    // Of the children with that id, from the first on.
    NyControl& Nth(const NyString& id, int place, NyControl& parent)
    {
        // Looks at direct children only. The place is counted down just where the id fits: for
        // place 1 the first match lowers it to 0 and the second is returned.
        for (NyControl* const child : parent.GetChildren()) {
            if (child->GetID() == id && place-- == 0)
                return *child;
        }
        throw std::runtime_error("There are not so many.");
    }
    void OpenCustomShape() { Click(Nth("edit", 0, Find("Trackers"))); }
    void OpenSteps() { Click(Nth("edit", 1, Find("Trackers"))); }
    void OpenHarmonicsGenerator()
    {
        // Goes to the page of the harmonics first, where the button for the generator is.
        Click(Nth("ModeNormal", 2, editor));
        Click(Find("Generator"));
    }
    // A place in the area of a graph, from 0 to 1.
    static NyPoint At(const NyGraphEditor& graph, double x, double y)
    {
        return {RoundToPixel(graph.GetScaleX().ToPixel(x)), RoundToPixel(graph.GetScaleY().ToPixel(y))};
    }
    void ClickGraph(const NyString& id, double x, double y, Button button = Button::Left)
    {
        auto& graph = Find<NyGraphEditor>(id);
        Click(graph, At(graph, x, y), button);
    }

    // Half a second of 100 Hz, then of 200 Hz.
    NyString WriteTone()
    {
        constexpr std::uint32_t Rate = 44100;
        // Eleven words of four bytes make the 44 bytes of a WAV header. The sound takes 2 * Rate
        // bytes, two for each sample, and the size near the start adds the 36 header bytes that
        // follow it. The words are written as they lie in memory, so a little-endian machine is
        // needed.
        const std::uint32_t header[]{0x46464952, 36 + 2 * Rate, 0x45564157, 0x20746D66, 16, 0x10001, Rate,
            2 * Rate, 0x100002, 0x61746164, 2 * Rate};
        std::ofstream file(home / "tone.wav", std::ios::binary);
        file.write(reinterpret_cast<const char*>(header), sizeof header);
        for (std::uint32_t i = 0; i < Rate; ++i) {
            // Half a second holds 50 whole periods of 100 Hz, so the second tone sets in at a zero
            // of the first. The periods are 441 and 220.5 samples long.
            const double hertz = i < Rate / 2 ? 100 : 200;
            const auto value =
                static_cast<std::int16_t>(9000 * std::sin(2 * std::numbers::pi * hertz * i / Rate));
            file.write(reinterpret_cast<const char*>(&value), sizeof value);
        }
        return home.Path("tone.wav");
    }
    void ThenChoose(const NyString& name)
    {
        // The name is copied, because this runs later, when the file dialog is open.
        Then([=, this] {
            auto& dialog = Find<NyFileDialog>();
            dialog.SetDirectory(home.Path());
            dialog.SetFileName(name);
            Click(Find("ok"));
        });
    }

    ModulatedEffect effect;
    NySignalGenerator& generator = effect.generator;
    NyParameterPanel* const noPanel = nullptr;
    // Refer to the effect and to this fixture as their owner. There is no panel, so a null pointer
    // is passed.
    const NyAutomationAdapters adapters = CreateParameterAdapters(effect, *this, noPanel);
    NySignalGeneratorEditor& editor = window.Add<NySignalGeneratorEditor>("LFO", &generator);
    std::vector<std::string> sent;
    int notices = 0;
};

} // namespace

TEST_F(SignalEditor, RowsViewerAndMenuReachTheOutputAndTheHost)
{
    // The rows still show the old depth. Moving another row must not write that old value back
    // over the host's.
    generator.stepDepth = 0.25; // by a host whose change is not shown yet
    Wheel(Find("Smoothness"), 3);
    EXPECT_GT(generator.smoothness, 0);
    EXPECT_EQ(generator.stepDepth, 0.25);
    EXPECT_TRUE(IsComputed());
    // One row sends its whole group, not just the value that was moved.
    EXPECT_THAT(TakeSent(), ElementsAre("Shape", "Custom morph", "Step sequencer", "Smoothness"));

    NyControl& viewer = Find("Viewer");
    Drag(viewer, {}, {100, 0});
    // The phase follows the pointer as a share of the width of the viewer.
    EXPECT_DOUBLE_EQ(generator.operations.phase, 100.0 / viewer.GetClientRect().Width());
    EXPECT_THAT(TakeSent(), ElementsAre("Phase"));
    // Far more than the range allows, so the phase stops at -1.
    Wheel(viewer, -300);
    EXPECT_EQ(generator.operations.phase, -1);
    DoubleClick(viewer);
    EXPECT_EQ(generator.operations.phase, 0);

    // Empties the list, so that the check after Escape sees only what the menu has sent.
    TakeSent();
    RightClick(viewer);
    Key(NyKey::Escape);
    EXPECT_THAT(sent, IsEmpty());
    RightClick(viewer);
    // Home and Enter choose the first shape of the menu.
    Key(NyKey::Home);
    Key(NyKey::Enter);
    EXPECT_EQ(TextOf("Shape"), "Exponencial");
    EXPECT_THAT(sent, Contains("Shape"));
    EXPECT_TRUE(IsComputed());
}

TEST_F(SignalEditor, ChangesAreComputedOnceForAPictureAndAlsoWithoutOne)
{
    auto& smoothness = Find<NyControlValue>("Smoothness");
    // Three changes before the editor has a chance to draw must end in a single computation and
    // one notice.
    for (const double place : {0.2, 0.4, 0.6})
        smoothness.SetNormalizedValue(place);
    Settle();
    Pass(500);
    EXPECT_EQ(notices, 1);

    // An invisible editor is not drawn, so the computation must not depend on drawing.
    editor.SetVisible(false);
    smoothness.SetNormalizedValue(1);
    Pass(500);
    EXPECT_EQ(notices, 2);
    EXPECT_TRUE(IsComputed());
}

TEST_F(SignalEditor, AShapeBecomesHarmonicsWhichAreDrawnAndRandomised)
{
    NyControl& convert = Nth("ModeNormal", 1, editor);
    generator.shape = 13;
    // The shape was set behind the editor's back, so the editor has to read it before it is
    // converted.
    editor.Actualise();
    Click(convert);
    EXPECT_EQ(generator.mode, Mode::Harmonics);
    EXPECT_NEAR(generator.harmonics.magnitudes[1], 0.69, 0.02); // a saw
    // The harmonics now replace the shape: converting again is impossible and the viewer gives way
    // to their graphs.
    EXPECT_FALSE(convert.IsEnabled() || Find("Viewer").IsVisible());
    EXPECT_THAT(TakeSent(), Contains("Harmonics - Level 2"));

    // Shows ten harmonics. A click at 0.25 falls on 0.25 * 10 = 2.5 and so on index 2, and 0.95
    // falls on index 9. Names count from 1, hence Level 3 and Phase 10.
    Find<NyControlValue>("Count").ChooseStep(9);
    ClickGraph("Magnitudes", 0.25, 0.9);
    ClickGraph("Phases", 0.95, 0.5);
    EXPECT_NEAR(generator.harmonics.magnitudes[2], 0.9, 0.02);
    EXPECT_NEAR(generator.harmonics.phases[9], 0.5, 0.02);
    EXPECT_THAT(TakeSent(), ElementsAre("Harmonics - Level 3", "Harmonics - Phase 10"));
    EXPECT_TRUE(IsComputed());
    // With 256 harmonics 0.999 * 256 is 255.7, so the click meets the very last one.
    Find<NyControlValue>("Count").ChooseStep(255);
    ClickGraph("Magnitudes", 0.999, 0.4);
    EXPECT_NEAR(generator.harmonics.magnitudes[255], 0.4, 0.02);

    const auto seed = generator.harmonics.seed;
    // With Ctrl the button only varies the settings a little: the seed stays and the slope moves
    // by no more than 0.1. Without it a new seed is drawn.
    Hold(NyModifier::Ctrl);
    Click(Find("Random", &Find("ModeHarmonics")));
    EXPECT_EQ(generator.harmonics.seed, seed);
    EXPECT_NEAR(generator.harmonics.slope, -0.5, 0.1001);
    EXPECT_THAT(TakeSent(), AllOf(Contains("Generator - Slope"), Contains(StartsWith("Harmonics - Level"))));
    Hold(0);
    Click(Find("Random", &Find("ModeHarmonics")));
    EXPECT_NE(generator.harmonics.seed, seed);

    Click(Nth("ModeNormal", 0, editor));
    EXPECT_TRUE(convert.IsEnabled() && Find("Viewer").IsVisible());
    EXPECT_TRUE(IsComputed());
}

TEST_F(SignalEditor, PresetsStatesAndDescriptionsAreShown)
{
    generator.smoothness = 0.5;
    generator.steps.types[4] = 7;
    // Storing a preset asks for a name in a window that waits, so the answer is queued before.
    Then([&] { Key(NyKey::Enter); }); // its name
    generator.presets.AppendPreset(&editor);
    generator.smoothness = generator.steps.types[4] = 0;
    // Leaves for another page, which is no change for the host. The preset has to bring the first
    // page back.
    Click(Nth("ModeNormal", 2, editor));
    EXPECT_THAT(TakeSent(), IsEmpty());
    ClickCaption(editor, "presetnext");
    // Of the steps only the changed one is sent: index 4 is called Shape 5.
    EXPECT_THAT(TakeSent(), ElementsAre("Shape", "Custom morph", "Step sequencer", "Smoothness", "Shape 5"));
    EXPECT_EQ(TextOf("Smoothness"), "50.0%");
    EXPECT_TRUE(Find("Viewer").IsVisible());

    NyXmlItem state;
    editor.SaveState(state);
    // Gets no generator and so has its own, which makes the comparison of the outputs meaningful.
    auto& other = window.Add<NySignalGeneratorEditor>("Other");
    other.LoadState(state);
    EXPECT_EQ(other.GetGenerator().Output(), generator.Output());
    generator.operations.skew = 1;
    // A state without content must leave the settings alone and not reset them.
    editor.LoadState(NyXmlItem());
    EXPECT_EQ(generator.operations.skew, 1);

    NyXmlItem description;
    description.SetAttribute("TYPE", "saw");
    other.LoadFromXml(description);
    EXPECT_EQ(other.GetGenerator().shape, 12);
    description.SetAttribute("TYPE", "Square");
    // An unknown type is refused with an exception, not replaced by some default.
    EXPECT_THROW(other.LoadFromXml(description), NyException);
}

TEST_F(SignalEditor, ACancelledShapeLeavesTheOutput)
{
    // Without any depth the custom shape would not be heard in the output, and the test could not
    // see the change.
    generator.envelopeDepth = 1;
    editor.Actualise();
    const SignalPeriod before = generator.Output();
    Then([&] {
        auto& graph = Find<NyGraphEditor>();
        Drag(graph, At(graph, 0.75, 0), {30, -60});
        // Gives the editor time to compute while the window is still open, since the drag is meant
        // to be heard at once.
        Pass(100);
        EXPECT_NE(generator.Output(), before);
        Click(Find("cancelbutton"));
    });
    // Returns when the window is closed. The old output must be back by then, without further
    // waiting.
    OpenCustomShape();
    EXPECT_EQ(generator.Output(), before);
}

TEST_F(SignalEditor, StepsAreDrawnWithTheirShapeAndCancelledWhole)
{
    generator.stepDepth = 1;
    const NyStepSequence before = generator.steps;
    for (const bool byEscape : {false, true}) {
        OpenSteps();
        // Eight steps share the width: 0.05 * 8 = 0.4 is step 0, and 0.3 * 8 = 2.4 below is step
        // 2. The height runs from -1 to 1, so 0.75 means 0.5.
        ClickGraph("graph", 0.05, 0.75);
        Click(Find("Type19"));
        // The right button gives the step the chosen type. It also sets the lowest value, although
        // the height of 0.5 would mean 0.
        ClickGraph("graph", 0.3, 0.5, Button::Right);
        EXPECT_NEAR(generator.steps.values[0], 0.5, 0.02);
        EXPECT_EQ(generator.steps.values[2], -1);
        EXPECT_THAT(std::span(generator.steps.types).first(3), ElementsAre(0, 0, 19));
        EXPECT_THAT(TakeSent(), ElementsAre("Value 1", "Shape 3", "Value 3"));
        ClickCaption(TopWindow(), "StepBaseLowest");
        EXPECT_FALSE(generator.steps.baseLowest);
        Wheel(Find("Count"), 1);
        EXPECT_EQ(generator.steps.count, 9);
        EXPECT_TRUE(IsComputed());

        byEscape ? Key(NyKey::Escape) : Click(Find("cancelbutton"));
        EXPECT_EQ(generator.steps, before);
        // The host has already heard of the changes, so taking them back has to be sent too, under
        // the same names.
        EXPECT_THAT(TakeSent(), ElementsAre("Value 1", "Shape 3", "Value 3"));
        EXPECT_TRUE(IsComputed());
    }

    OpenSteps();
    Click(Find("RandomValues"));
    EXPECT_GE(TakeSent().size(), 7u);
    // Only eight steps are in use, so the value with index 8 is not randomised.
    EXPECT_EQ(generator.steps.values[8], before.values[8]);
    Click(Find("okbutton"));
    EXPECT_NE(generator.steps, before);
}

TEST_F(SignalEditor, StepPresetsComeBackAndStayWithinTheLimits)
{
    NyStepSequencerEditor shaped(&window, "Shaped", "Steps", generator, &editor);
    generator.steps.types[7] = 5;
    const NyStepSequence saved = generator.steps;
    Then([&] { Key(NyKey::Enter); }); // its name
    shaped.presets.AppendPreset(&window);
    generator.steps.count = 3;
    // Value 31 lies beyond the three steps in use, but it has to come back as well: a preset keeps
    // unused steps too.
    generator.steps.values[31] = generator.steps.types[7] = 0;
    shaped.presets.StepPreset(1);
    EXPECT_EQ(generator.steps, saved);

    NyXmlItem absurd("preset");
    // Each value is brought to the nearest limit: 4000 steps become 32, a value of 1e30 becomes 1
    // and type 200 becomes 36.
    absurd.SetAttribute("Count", 4000);
    absurd.SetAttribute("Item0", "1e30");
    absurd.SetAttribute("Item1", "-7");
    absurd.SetAttribute("Types31", 200);
    shaped.presets.LoadPreset(absurd);
    EXPECT_EQ(generator.steps.count, 32);
    EXPECT_EQ(generator.steps.values[0], 1);
    EXPECT_EQ(generator.steps.types[31], 36);

    int count = 8;
    std::array<float, 32> values{};
    // This form of the editor works on a bare count and array with its own range. The same preset
    // is therefore limited to 0 and 2 here, and a count of -1 becomes 2.
    NyStepSequencerEditor plain(&window, "Plain", "Steps", count, values, {0, 2}, 0);
    absurd.SetAttribute("Count", -1);
    plain.presets.LoadPreset(absurd);
    EXPECT_EQ(count, 2);
    EXPECT_THAT(std::span(values).first(2), ElementsAre(2, 0));
    EXPECT_EQ(Find<NyGraphEditor>("graph", &plain).leftAxis.range, (NyInterval{0, 2}));

    // A stored envelope may have any range, and labels every 20 % would fill the memory.
    NyStepSequencerEditor vast(&window, "Vast", "Steps", count, values, {0, 1e9}, 0);
    // A label every 0.2 over this range would make five thousand million of them, so the axis has
    // none at all.
    EXPECT_EQ(Find<NyGraphEditor>("graph", &vast).leftAxis.renderer, nullptr);
}

TEST_F(SignalEditor, TheAdvancedWindowEditsOperationsAndLoadsASample)
{
    Click(Find("Advanced"));
    Wheel(Find("phase5"), 1);
    // Three ways of counting meet here: the row with 5 in its id changes index 3, which the host
    // knows as Phase 4.
    EXPECT_GT(generator.operations.harmonicPhase[3], 0);
    Wheel(Find<NyTracker>("8"), -1);
    EXPECT_THAT(TakeSent(), ElementsAre("Phase 4", "Level 7"));
    EXPECT_TRUE(IsComputed());
    Wheel(Find("Skew"), 1);
    // Skew sends the whole group of four, unlike the levels and phases above, which are sent one
    // by one.
    EXPECT_EQ(TakeSent().size(), 4u);
    generator.operations.skew = -0.5; // as when a host has loaded a state
    editor.Actualise();
    EXPECT_EQ(TextOf("Skew"), "-50.0%");

    NyControl& transform = Find("Transform");
    EXPECT_FALSE(Find<NyGraphEditor>({}, &transform).IsEnabled());
    ClickCaption(transform, "Enabled");
    EXPECT_TRUE(generator.operations.transformEnable && Find<NyGraphEditor>({}, &transform).IsEnabled());

    home.Write("broken.wav", "This is no sound.");
    // The order of these two matters: the first is used up by the file dialog, the second by the
    // error message that follows it.
    ThenChoose("broken.wav");
    Then([&] { Key(NyKey::Enter); }); // the error
    ClickCaption(Find("CustomSample"), "Load");
    EXPECT_FALSE(generator.hasCustomSample || Find("Depth").IsEnabled());

    WriteTone();
    ThenChoose("tone.wav");
    ClickCaption(Find("CustomSample"), "Load");
    Wheel(Find("Depth"), 1);
    EXPECT_GT(generator.customSampleDepth, 0);
    // The tone was written with a peak of 9000, about 0.27 of full scale, so loading must have
    // raised it to 1.
    EXPECT_NEAR(std::ranges::max(generator.customSample), 1, 1e-3);
}

TEST_F(SignalEditor, TheHarmonicsWindowAnalysesAFileWhereTheMarkIs)
{
    // Looks for the field each time, because the window is closed and opened again during the
    // test.
    const auto log = [&] { return Find<NyEdit>("Log").GetText().ToUTF8String(); };
    OpenHarmonicsGenerator();
    const auto before = generator.harmonics.magnitudes;
    Click(Find("NewSeed"));
    EXPECT_NE(generator.harmonics.magnitudes, before);
    EXPECT_THAT(TakeSent(), Contains(StartsWith("Harmonics - Level")));
    EXPECT_EQ(log(), "Sample not loaded or too short.");

    // Puts the mark into the first half of the file, where the tone has 100 Hz.
    generator.harmonics.samplePosition = 0.1;
    const NyString path = WriteTone();
    ThenChoose("tone.wav");
    Click(Find("File"));
    EXPECT_THAT(log(), StartsWith("Sample analyzed"));
    EXPECT_EQ(generator.harmonics.sampleFilePath, path);
    const SignalPeriod early = generator.Output();
    auto& graph = Find<NyGraphEditor>("Sample");
    // Half the width further, the mark is at 0.6 and so in the part with 200 Hz. There 44100 / 200
    // gives a period of 220.5 samples, which the expression allows for.
    Drag(graph, At(graph, 0.1, 0.5), {graph.GetArea().Width() / 2, 0});
    EXPECT_NEAR(generator.harmonics.samplePosition, 0.6, 0.01);
    EXPECT_THAT(log(), testing::ContainsRegex("period 22[0-3] "));
    EXPECT_NE(generator.Output(), early);
    Click(Find("closebutton"));

    // The stored path is read again, unless it leads to something that would never answer.
    NyXmlItem state;
    generator.Save(state);
    // Opening a pipe for reading blocks until somebody writes to it, and nobody does here. If it
    // were opened like a file, the test would hang.
    ASSERT_EQ(mkfifo((home / "pipe.wav").c_str(), 0600), 0);
    for (const NyString& stored : {home.Path("pipe.wav"), path}) {
        state.FindSubItem("Harmonics")->SetAttribute("SampleFilePath", ToStoredPath(stored));
        generator.Load(state);
        OpenHarmonicsGenerator();
        EXPECT_EQ(generator.harmonics.sample != nullptr, stored == path);
        Click(Find("closebutton"));
    }
}

// The thread sanitiser judges this one.
TEST_F(SignalEditor, AHostAutomatesWhileTheUserEdits)
{
    // Brings the host's changes into the editor on the thread of the test. The adapters' own
    // request for an update does nothing in this fixture.
    const auto showChanges = [&] {
        for (const auto& adapter : adapters)
            adapter->UpdateEditor();
        Settle();
    };
    std::jthread host([&](std::stop_token stop) {
        for (int i = 0; !stop.stop_requested(); ++i) {
            // Each round sets one parameter in every block. The index runs through all of them in
            // turn, and the value takes the seven places from 0 to 1 in steps of a sixth.
            for (int block = Main; block <= Harmonics; ++block)
                adapters[block]->SetValue(i % adapters[block]->count, i % 7 / 6.0, false);
            adapters[Harmonics]->Randomize(0.1);
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
    });
    // From here on windows are opened, used and left while the other thread keeps writing to the
    // same generator.
    Drag(Find("Viewer"), {}, {50, 0});
    OpenSteps();
    ClickGraph("graph", 0.5, 0.5);
    showChanges();
    Click(Find("cancelbutton"));
    OpenHarmonicsGenerator();
    Wheel(Find("Slope"), 1);
    showChanges();
    Click(Find("closebutton"));
    ClickGraph("Magnitudes", 0.5, 0.5);
    Click(Nth("ModeNormal", 0, editor));
    Click(Find("Advanced"));
    showChanges();
    // Assigning an empty thread asks the old one to stop and waits for its end. Only then do the
    // values set below stay as they are.
    host = {};

    // Skew runs from -1 to 1, so 0.75 means 0.75 * 2 - 1 = 0.5. For the shape, 1 means the last
    // one.
    adapters[Transformations]->SetValue(1, 0.75, false);
    adapters[Main]->SetValue(0, 1, false);
    showChanges();
    EXPECT_EQ(TextOf("Skew"), "50.0%");
    // Searches only inside the editor, as the advanced window is still open.
    EXPECT_EQ(TextOf("Shape", &editor), "Mess");
    EXPECT_TRUE(IsComputed());
}
