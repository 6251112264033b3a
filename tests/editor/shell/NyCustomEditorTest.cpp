/*
 * Tests the whole plugin editor, from its size and modes to its slots, style and talk with the
 * host. Each instance joins a plugin, a recording host and an editor in a host window, and some
 * tests open two to tell shared values from separate ones. Input goes through the simulated
 * display or straight into the plugin. Changes made behind the editor's back show up only after
 * time has passed, so Pass or Settle comes before such checks.
 */
#include "controls/buttons/NyButton.h"
#include "controls/buttons/NyCheckBox.h"
#include "controls/containers/NyTabSet.h"
#include "controls/scrolling/NyScroller.h"
#include "controls/values/NyKnob.h"
#include "controls/values/NySelector.h"
#include "controls/values/NyTracker.h"
#include "controls/values/NyValueButton.h"
#include "editor/shell/StyleFile.h"
#include "gui/Clipboard.h"
#include "tests/support/EditorTest.h"
#include "tests/support/GainEffect.h"

#include <fstream>
#include <numbers>

namespace {

using Effect = QuellmereAudioEffectPlugin;
using Mode = NyCustomEditor::Mode;

class Editor : public EditorTest {
protected:
    // Gives access to the number inside the effect itself. Writing through it goes past
    // SetParameter, so the editor has to discover the change on its own.
    static NyRelaxed<double>& ValueOf(Instance& instance, int index)
    {
        return instance.plugin.GetEffect().GetParameter(index).As<NyPluginParameter::Float>().value;
    }
    NyString ShownText(Instance& instance, const NyString& id) { return TextOf(id, &instance.editor); }
    void ClickSlot(Instance& instance, int slot)
    {
        auto& selector = Find<NySelector>("presets", &instance.editor);
        Click(selector, NyPoint{selector.GetItemRect(slot).left + 5, 10});
    }
    // Plays a sine of amplitude 0.5 that repeats every 32 samples, which is 1500 Hz at a rate of
    // 48000. The buffer holds 256 whole periods. Input and output are the same buffers, and the
    // channels after the first two are null.
    static void PlayTone(NyAudioPlugin& plugin)
    {
        std::array<float, 8192> left{};
        for (std::size_t i = 0; i < left.size(); ++i)
            left[i] = static_cast<float>(0.5 * std::sin(static_cast<double>(i) * std::numbers::pi / 16));
        auto right = left;
        std::array<float*, 16> channels{left.data(), right.data()};
        plugin.ProcessAudio(channels.data(), channels.data(), static_cast<int>(left.size()), true);
    }
};

TEST_F(Editor, OpensInTheProductsSizeOrInTheStoredOneAsFarAsItsContentsAllow)
{
    NyCustomEditor& first = OpenInstance().editor;
    EXPECT_EQ(first.GetSize(), (NyEditorSize{800, 450}));
    EXPECT_TRUE(first.IsResizable());

    first.SuggestSize({900, 500});
    Pass(300);
    first.StoreEditorSizeAsDefault();
    EXPECT_EQ(OpenInstance().editor.GetSize(), (NyEditorSize{900, 500}));

    // A width of 60 is less than the contents need and is raised to the minimum, while the height
    // of 700 is kept.
    PluginConfiguration::SetDefaultSize("Quellmere", NySize{60, 700});
    EXPECT_EQ(OpenInstance().editor.GetSize(), (NyEditorSize{first.GetMinimalSize().width, 700}));

    // The second rectangle is the smaller work area: 3000 by 1800 is cut to its 1366 by 740, not
    // to the full height of 768.
    display.monitors = {{{0, 0, 1366, 768}, {0, 0, 1366, 740}}};
    PluginConfiguration::SetDefaultSize("Quellmere", NySize{3000, 1800});
    EXPECT_EQ(OpenInstance().editor.GetSize(), (NyEditorSize{1366, 740})) << "of a larger screen";

    first.ResetDefaultSize();
    EXPECT_EQ(OpenInstance().editor.GetSize(), (NyEditorSize{800, 450}));
}

TEST_F(Editor, ShowsTheAudioOnlyWhileItCanBeSeenAndIsClosedByTheHostAlone)
{
    Instance& own = OpenInstance();
    own.plugin.SetSampleRate(48000);
    const NyControl& graph = Find("Graph", &own.editor);
    Pass(100);
    // Taken before any sound is played, as the reference for all later comparisons.
    const NyBitmap silent = Picture(graph);
    const auto showsSilence = [&] {
        const NyBitmap now = Picture(graph);
        // The row after the last one serves as the end of the pixels, so the whole picture is
        // compared.
        return std::equal(now.Pixels(), now.Row(now.Height()), silent.Pixels());
    };
    PlayTone(own.plugin);
    Pass(100);
    EXPECT_FALSE(showsSilence());

    // Gives the editor the chance to take Escape as a wish to close, which it must not do inside a
    // host.
    Click(graph);
    Key(NyKey::Escape);
    EXPECT_TRUE(own.plugin.IsEditorOpen());

    // While the host window is unmapped the editor must not update, however much time passes. Once
    // it is mapped again, 100 ms have to be enough to catch up with the value of 2 seconds.
    display.Unmap(own.hostWindow);
    ValueOf(own, Effect::Averaging) = 1; // an update would bring these to the knob
    Pass(1000);
    ValueOf(own, Effect::Averaging) = 2;
    Pass(1000);
    EXPECT_NE(ShownText(own, "Average"), "2000 ms");
    display.Map(own.hostWindow);
    Pass(100);
    EXPECT_EQ(ShownText(own, "Average"), "2000 ms");

    // Leaves a menu open on purpose: when the host window is destroyed, the menu has to go too, or
    // the display would still list a window.
    ClickCaption(own.editor, "ChannelMode");
    display.Destroy(own.hostWindow);
    Settle();
    EXPECT_FALSE(own.plugin.IsEditorOpen());
    EXPECT_TRUE(display.Windows().empty());
}

TEST_F(Editor, KeysThatComeThroughTheHostReachTheControlOrTheMenuInFront)
{
    using enum NyWindowMessage::Kind;
    Instance& own = OpenInstance();
    // The result tells the host whether the key was used. Nothing has the focus yet, so Home is
    // left to the host.
    EXPECT_FALSE(own.editor.HandleKey({.kind = KeyDown, .key = NyKey::Home}));
    Find("Gain", &own.editor).SetFocus();
    EXPECT_TRUE(own.editor.HandleKey({.kind = KeyDown, .key = NyKey::Up}));
    EXPECT_GT(ValueOf(own, Effect::Gain), 0);
    // The focused knob takes Up but has no use for a space, which must stay available to the host.
    EXPECT_FALSE(own.editor.HandleKey({.kind = Character, .character = U' '}));

    ClickCaption(own.editor, "ChannelMode");
    // The menu takes the key, although it was handed to the editor: the menu closes and the editor
    // stays.
    own.editor.HandleKey({.kind = KeyDown, .key = NyKey::Escape});
    Settle();
    EXPECT_EQ(&TopWindow(), &own.editor);
}

TEST_F(Editor, AnotherModeRebuildsItAndHoldsForNewOnes)
{
    Instance& own = OpenInstance();
    EXPECT_NO_THROW(Find<NyKnob>("Gain", &own.editor));
    // Compared after the rebuild, which must neither lose caption buttons nor add them a second
    // time.
    const int captionButtons = own.editor.GetCaptionButtonList().Count();

    own.editor.SetMode(Mode::Sliders);
    Settle();
    // A point near the left end of the slider, far below its middle, so the gain turns negative.
    Click(Find<NyTracker>("Gain", &own.editor), NyPoint{10, 10});
    EXPECT_LT(ValueOf(own, Effect::Gain), 0);
    EXPECT_EQ(own.editor.GetCaptionButtonList().Count(), captionButtons);

    own.editor.SetMode(Mode::Buttons);
    // Comes directly after the change of mode, before Settle, so that the slot changes while the
    // rebuild is still fresh.
    own.plugin.SelectSlot(2); // finds none of the controls that have gone
    Settle();
    EXPECT_NO_THROW(Find<NyValueButton>("Gain", &own.editor));
    // An instance opened later starts in the mode last chosen, without being told.
    EXPECT_NO_THROW(Find<NyValueButton>("Gain", &OpenInstance().editor));
}

TEST_F(Editor, KnobsFollowStatesOtherInstancesAndTheView)
{
    Instance& own = OpenInstance();
    Instance& other = OpenInstance();
    // Saved before anything is moved, so loading it later has to undo both the gain and the choice
    // of view.
    const NySharedMemory state = own.plugin.SaveState();

    Drag(Find("Gain", &own.editor), {}, {0, -40});
    Drag(Find("Average", &own.editor), {}, {0, -40});
    Pass(100);
    // Gain belongs to one instance and now differs, while Average is shared: the drag in one
    // editor also moves the knob in the other.
    EXPECT_NE(ShownText(own, "Gain"), ShownText(other, "Gain"));
    EXPECT_NE(ShownText(other, "Average"), "100 ms");
    EXPECT_EQ(ShownText(other, "Average"), ShownText(own, "Average"));

    auto& tabs = Find<NyTabSet>({}, &own.editor);
    Click(tabs, NyPoint{tabs.GetTabRect(Effect::Sonogram).left + 20, 10});
    // The sonogram has no use for Decay, so the knob is disabled together with its label. Gain
    // stays available.
    EXPECT_FALSE(Find("Decay", &own.editor).IsEnabled());
    EXPECT_FALSE(Find("DecayLabel", &own.editor).IsEnabled());
    EXPECT_TRUE(Find("Gain", &own.editor).IsEnabled());

    own.plugin.LoadState({state.Data(), state.Size()});
    Settle();
    EXPECT_EQ(ShownText(own, "Gain"), ShownText(other, "Gain"));
    EXPECT_TRUE(Find("Decay", &own.editor).IsEnabled());
}

TEST_F(Editor, TheHostHearsOfKnobsAndOfTheBypassAndPanicStartsAnew)
{
    Instance& own = OpenInstance(GainEffect::Factory);
    Drag(Find("Gain", &own.editor), {}, {0, -40});
    const int index = own.plugin.parameters.FindByID("Gain");
    EXPECT_GT(own.plugin.GetParameter(index), 0.5);
    // Compares the whole map, so automation of any other parameter would fail as well.
    EXPECT_EQ(own.host.automation, (std::map<int, double>{{index, own.plugin.GetParameter(index)}}));

    ClickCaption(own.editor, "Bypass");
    EXPECT_TRUE(own.plugin.isBypassed);
    EXPECT_EQ(own.host.bypass, true);

    NyControl& bypass = FindCaptionButton(own.editor, "Bypass");
    // The colour of the button while the bypass is on, kept to see later that its light has gone
    // out.
    const NyColor lit = Pixel(bypass, NyPoint{4, 4});
    auto& effect = static_cast<GainEffect&>(own.plugin.GetEffect());
    const int preparations = effect.preparations;
    // Writes the flag without telling the editor. The button has to go dark by the plugin's state,
    // not by a click on it.
    own.plugin.isBypassed = false;
    ClickCaption(own.editor, "Panic");
    EXPECT_GT(effect.preparations, preparations);
    EXPECT_NE(Pixel(bypass, NyPoint{4, 4}), lit);
}

TEST_F(Editor, TheHostHearsOfWhatTheUserChangesAndOfNothingElse)
{
    Instance& own = OpenInstance();
    Instance& other = OpenInstance();
    other.editor.Detach();
    NyControllers& controllers = own.plugin.controllers;
    // Sets a parameter the way a host does, without the editor's controls.
    const auto automate = [&](const NyString& id) {
        own.plugin.SetParameter(own.plugin.parameters.FindByID(id), 1, false);
    };
    // The first controller gets a target and is enabled before the state is saved and the cases
    // begin. The later cases can then compare a controller in use with one that is not set up.
    controllers.SetTarget(controllers.records[0], 0);
    automate("MIDI controllers - Controller 1 Enabled");
    Pass(100);
    const NySharedMemory state = own.plugin.SaveState();
    auto& tabs = Find<NyTabSet>({}, &own.editor);
    auto& rows = Find<NyScroller>("GraphList", &own.editor).GetContainer().GetChildren();

    // The cases run in this order on one instance, and each starts from what the earlier ones
    // left. Loading the state, for example, takes back the two knobs before it. What comes from
    // the host must not be reported back to it, and neither must a turn of the wheel, which only
    // alters the view.
    const struct {
        const char* name;
        std::function<void()> act;
        bool isHeard;
    } cases[] = {
        {"a knob",
            [&] {
                Drag(Find("Gain", &own.editor), {}, {0, -40});
            },
            true},
        {"a knob that all share",
            [&] {
                Drag(Find("Average", &own.editor), {}, {0, -40});
            },
            true},
        {"a state from the host",
            [&] {
                own.plugin.LoadState({state.Data(), state.Size()});
            },
            false},
        {"a tab",
            [&] {
                Click(tabs, NyPoint{tabs.GetTabRect(Effect::Sonogram).left + 20, 10});
            },
            true},
        {"a track that is hidden", [&] { Click(Find<NyCheckBox>({}, rows[1])); }, true},
        {"the line of another track", [&] { Click(Find("ThickLine", rows[1])); }, true},
        {"an assignment", [&] { controllers.records[0].channel = 3; }, true},
        {"its values, by automation", [&] { automate("MIDI controllers - Controller 1 Value"); }, false},
        {"one that is not set up", [&] { automate("MIDI controllers - Controller 2 Enabled"); }, false},
        {"one that learns", [&] { controllers.records[1].channel = 1; }, true},
        {"the bypass of the host", [&] { own.plugin.SetBypassed(true); }, false},
        {"the wheel", [&] { Wheel(Find("Graph", &own.editor), 1); }, false},
        {"a slot", [&] { ClickSlot(own, 3); }, true},
    };
    for (const auto& [name, act, isHeard] : cases) {
        // The count starts anew for each case, and the time after the act lets the editor compare
        // and report before the count is read.
        own.host.changes = 0;
        act();
        Pass(100);
        EXPECT_EQ(own.host.changes > 0, isHeard) << name;
    }

    own.host.changes = 0;
    // No time passes before Detach, so only a last comparison during closing can notice this
    // change.
    ValueOf(own, Effect::Gain) = 1;
    own.editor.Detach();
    EXPECT_EQ(own.host.changes, 1) << "closing looks once more";
    // Written while no editor is attached. Reopening has to take this value as its starting point,
    // or the count would rise to 2.
    ValueOf(own, Effect::Gain) = 2;
    ShowInHostWindow(own.editor);
    Pass(100);
    EXPECT_EQ(own.host.changes, 1) << "what happens while it is closed is not the user's";
}

TEST_F(Editor, TheChannelModeIsChosenInTheCaption)
{
    Instance& own = OpenInstance();
    const auto shown = [&] {
        return static_cast<NyButton&>(FindCaptionButton(own.editor, "ChannelMode")).GetContent()->GetText();
    };
    EXPECT_EQ(shown(), "L+R");

    ClickCaption(own.editor, "ChannelMode");
    // Surround cannot be chosen while it is not activated. The click changes nothing and leaves
    // the menu open, which the next click depends on.
    ClickMenuItem(static_cast<int>(ChannelMode::Surround)); // which nobody has activated
    EXPECT_EQ(own.plugin.channelMode, ChannelMode::LeftAndRight);
    ClickMenuItem(static_cast<int>(ChannelMode::MidAndSide));
    EXPECT_EQ(shown(), "M+S");
    EXPECT_TRUE(own.plugin.GetEffect().description.hostState->midSideMode);

    // Goes past the menu and its disabled entry: the mode that cannot be used falls back to L+R.
    own.plugin.SetChannelMode(ChannelMode::Surround); // as a state may bring it
    Settle();
    EXPECT_EQ(shown(), "L+R");
}

TEST_F(Editor, SlotsAreChosenComparedCopiedAndPasted)
{
    Instance& own = OpenInstance();
    const auto& selector = Find<NySelector>("presets", &own.editor);
    const auto click = [&](Instance& instance, const NyString& id) { Click(Find(id, &instance.editor)); };
    // Goes into slot 0, the one chosen at the start, and marks it for the checks below.
    ValueOf(own, Effect::Gain) = 12;

    // The button returns to the slot chosen before the present one. At first that is slot 1; after
    // the clicks on 0 and 5 it is 0, where the gain of 12 still stands.
    click(own, "AH");
    EXPECT_EQ(selector.GetSelected(), 1);
    ClickSlot(own, 0);
    ClickSlot(own, 5);
    EXPECT_EQ(ValueOf(own, Effect::Gain), 0);
    click(own, "AH");
    EXPECT_EQ(selector.GetSelected(), 0);
    EXPECT_EQ(ShownText(own, "Gain"), "+12.00 dB");

    Instance& other = OpenInstance();
    own.plugin.SetChannelMode(ChannelMode::Left);
    ClickSlot(other, 3);
    ValueOf(other, Effect::Gain) = -6;
    // Neither of these two may change the slot: the first is plain text and not in the clipboard's
    // own format, the second has that format but an element that is never closed.
    CopyTextToClipboard("<NyAudioPluginSettings/>");
    click(other, "paste");
    display.clipboard["NyAudioPluginSettings"] = "<NyAudioPluginSettings parameterGain='1'><a>";
    click(other, "paste");
    EXPECT_EQ(ValueOf(other, Effect::Gain), -6);

    click(own, "copy");
    click(other, "paste");
    EXPECT_EQ(ShownText(other, "Gain"), "+12.00 dB");
    // The copy carries the parameters of a slot but not the channel mode, which was set to Left in
    // the source.
    EXPECT_EQ(other.plugin.channelMode, ChannelMode::LeftAndRight);
    // Pasting filled slot 3 alone, so slot 0 still has its default.
    ClickSlot(other, 0);
    EXPECT_EQ(ValueOf(other, Effect::Gain), 0);
}

TEST_F(Editor, TheSlotOfALoadedStateCanBeComparedToo)
{
    Instance& own = OpenInstance();
    // Each text lists the slots reached by three presses, A being slot 0. Loading 1 while A is
    // current makes A the partner, hence ABA. Loading 0 when A is already current keeps the former
    // partner B, hence BAB. That ends on B, so loading 2 gives BCB.
    for (const auto& [stored, expected] : {std::pair(1, "ABA"), {1, "ABA"}, {0, "BAB"}, {2, "BCB"}}) {
        NyXmlItem state("settings");
        state.SetAttribute("PresetIndex", stored);
        own.plugin.Store({false, state});
        std::string heard;
        for (int i = 0; i < 3; ++i) {
            Click(Find("AH", &own.editor));
            heard += static_cast<char>('A' + own.plugin.GetCurrentSlot());
        }
        EXPECT_EQ(heard, expected) << "after " << stored;
    }
}

TEST_F(Editor, TheStyleIsKeptForTheNextStartUnlessItsFileIsBrokenOrGone)
{
    // Acts out a new start: a fresh skin takes what the style file holds, and its colour is read
    // back through the saved settings.
    const auto colorAtNextStart = [] {
        const auto style = MakeSkin();
        StyleFile::ApplyTo(*style);
        NyXmlItem settings;
        style->SaveSettings(settings);
        return settings.GetAttribute("maincolor3", {});
    };
    NyCustomEditor& editor = OpenInstance().editor;
    NyXmlItem red;
    red.SetAttribute("maincolor3", "FF0000FF");
    editor.GetStyle().ApplySettings(red);
    editor.GetStyle().Load(&windows);
    windows.RelayoutWindowsOfStyle();

    // Queued first, because OnEditStyle returns only when its window is closed. The style must be
    // in the file by then.
    Then([&] { TopWindow().Close(); });
    editor.OnEditStyle();
    EXPECT_EQ(colorAtNextStart(), "FF0000FF");

    // The colour itself is readable, but the markup after it is broken. The file is then ignored
    // as a whole and the skin keeps its own colour.
    std::ofstream(ToSystemPath(CombinePath(NyModule::GetOwnDataPath(), "Style.cfg")))
        << "<StyleConfiguration maincolor3='00FF00FF'><";
    EXPECT_EQ(colorAtNextStart(), "12A3F1FF");

    StyleFile::Save(editor.GetStyle());
    StyleFile::Delete();
    // Nothing is left to delete the second time, and that must not be an error.
    StyleFile::Delete();
    EXPECT_EQ(colorAtNextStart(), "12A3F1FF");
}

} // namespace
