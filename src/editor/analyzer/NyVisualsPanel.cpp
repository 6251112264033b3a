/*
 * Lets the user edit the looks of the window's own track, and choose from a list which tracks the
 * window draws. The controls work on local copies of the looks: a change goes through Editing,
 * which writes that one field to the track and reports it to the global list. The way back is
 * RebuildRows, which fills the rows and the form from the tracks again. Refresh follows only the
 * global switch that disables all instances.
 */
#include "editor/analyzer/NyVisualsPanel.h"

#include "controls/buttons/NyCheckBox.h"
#include "controls/buttons/NyStaticSwitchButton.h"
#include "controls/containers/AddLabeledControl.h"
#include "controls/edits/NyEdit.h"
#include "controls/scrolling/NyScroller.h"
#include "dialogs/colours/NyColorButton.h"
#include "dialogs/presets/PresetButtons.h"
#include "editor/analyzer/NyCutLabel.h"
#include "gui/layouts/Layouts.h"

namespace {

using Change = NyTrackList::Change;

constexpr char PanelHelp[] =
    "<name>This instance panel</name> contains visual properties of analyzer/sonogram for this instance and "
    "these parameters are shared between instances. So for example when you set color to red, this track "
    "will be red in all instances of the plugin.";
constexpr char PresetsHelp[] =
    "<name>Presets button</name> of this panel keeps only the name, color and line of this track. The one at "
    "the top of the window keeps the knobs, the view and the MIDI settings, too.";
constexpr char NameHelp[] =
    "<name>Name</name> defines name of this instance. Until you leave the field with <control>Tab</control> "
    "or a click, the space bar types.";
constexpr char ColorHelp[] =
    "<name>Color</name> controls color of the analyzer and sonogram graphs for this instance.";
constexpr char ThickLineHelp[] =
    "<name>Thick line</name> controls if the analyzer line should be thick for this instance.";
constexpr char ShowAreaHelp[] =
    "<name>Fill the graph</name> controls if the area under the analyzer line should be filled for better "
    "visibility for this instance.";
constexpr char TracksHelp[] =
    "<name>Tracks</name> lists all instances of the plugin. <control>Check</control> those that this window "
    "shall draw. The color, <control>Thick</control> and <control>Fill</control> belong to the track, and "
    "change in all windows.";
constexpr char DisableHelp[] =
    "<name>Global disable</name> button enables or disables all instances. You can use this to save CPU for "
    "rendering for example.";

constexpr int RowHeight = 28;
constexpr int SwitchHeight = 12;

// The control edits one field of a copy of the looks. Each change goes to the track, and to all editors.
template <class Field>
NyControl& Editing(
    NyControl& control, NyAnalyzedTrack& track, const NyTrackLooks& copy, Field NyTrackLooks::*field)
{
    // The handler holds references to the track and the copy, so both have to outlive the control.
    control.NotifyEvent.Connect(&control, [&track, &copy, field] {
        // Starts from the looks that the track has now, not from the copy: another window may have
        // changed other fields since the copy was made, and writing all of it back would undo
        // that.
        NyTrackLooks looks = track.GetLooks();
        looks.*field = copy.*field;
        track.SetLooks(looks);
        // The type of the field picks the report: the name is a string and counts as a change of
        // the tracks, while the colour and the switches count as a change of looks.
        NyTrackList::Global().Report(std::is_same_v<Field, NyString> ? Change::Tracks : Change::Looks);
    });
    return control;
}

NyButton& AddColorButton(NyControl& parent, NyAnalyzedTrack& track, NyTrackLooks& copy)
{
    // The button is bound to the colour in the copy, which is where the handler from Editing looks
    // for the new value.
    auto& button = parent.Add<NyColorSelectButton>("Color", &copy.color);
    Editing(button, track, copy, &NyTrackLooks::color);
    return button;
}

} // namespace

// Whether the track is shown here, its colour, its name, and beneath that how its curve is drawn.
class NyVisualsPanel::TrackRow final : public NyContainer {
public:
    TrackRow(NyControl* parent, NyVisualsPanel& panel, NyTrackPointer shownTrack)
        : NyContainer(parent)
        , track(std::move(shownTrack))
        , shownBox(Add<NyCheckBox>(NyString()))
    {
        placing.ratio.y = 0;
        shownBox.geometry.minClientSize.y = RowHeight;
        // Whether a track is shown belongs to the effect of this window and not to the track, so
        // this does not go through Editing and changes no other window's choice.
        shownBox.NotifyEvent.Connect(this, [this, &panel] {
            panel.effect.SetShown(*track, shownBox.IsChecked());
            panel.PostNotify();
        });
        AddLayout<NyLayoutLeft>().Add(shownBox);

        NyButton& color = AddColorButton(*this, *track, looks);
        color.SetShowBackground(false);
        AddLayout<NyLayoutLeft>().Add(color);

        nameLabel = &Add<NyCutLabel>("Name", NyTrackLooks::Default(0).name);
        nameLabel->SetFont(NyStdFont::Bold);
        nameLabel->placing.ratio.x = 100;
        SetClientControl(nameLabel);

        auto& switches = AddLayout<NyLayoutBottom>();
        switches.Add(AddSwitch("ThickLine", "Thick", &NyTrackLooks::thickLine));
        switches.Add(AddSwitch("ShowArea", "Fill", &NyTrackLooks::showArea));
    }

    void Update(bool isShown)
    {
        // Assigned in place, because the colour button and the two switches point into this
        // member.
        looks = track->GetLooks();
        nameLabel->SetContent(NyContentHandle::FromString(GetShownName(*track)));
        shownBox.SetChecked(isShown);
    }

    const NyTrackPointer track;

private:
    NyControl& AddSwitch(const NyString& id, const NyString& text, bool NyTrackLooks::*flag)
    {
        auto& label = Add<NyStaticSwitchButton>(id, Translate(text), &(looks.*flag));
        label.SetFont(NyStdFont::Small);
        label.geometry.minClientSize.y = SwitchHeight;
        return Editing(label, *track, looks, flag);
    }

    // Holds defaults after construction. RebuildRows calls Update on each row, new or kept, and
    // that brings in the real looks.
    NyTrackLooks looks;
    NyCheckBox& shownBox;
    NyStatic* nameLabel = nullptr;
};

NyVisualsPanel::NyVisualsPanel(NyControl* parent, const NyString& id, QuellmereAudioEffectPlugin& shownEffect)
    : NyPanel(parent, id)
    , effect(shownEffect)
    , shownLooks(effect.GetTrack().GetLooks())
{
    SetCaption(Translate("This instance"), NyCaptionType::Normal);
    SetHelp(Translate(PanelHelp));
    AddPresetButtons(effect.GetVisualPresets(), AddLayout<NyLayoutTop>(), *this, {.withMenu = true})
        .SetHelp(Translate(PresetsHelp));
    BuildForm();
    BuildTrackList();

    disableButton = &Add<NyButton>("GlobalDisable", NyContentHandle::FromString(Translate("Global disable")));
    disableButton->switchable = true;
    // The switch works on the one global flag, so it may also change from another window; Refresh
    // keeps the button up to date.
    disableButton->BindSwitchedValue(&NyTrackList::Global().disabled);
    disableButton->SetHelp(Translate(DisableHelp));
    AddLayout<NyLayoutBottom>().Add(*disableButton);
}

// Defined here because destroying the rows needs the complete TrackRow, which the header only
// declares.
NyVisualsPanel::~NyVisualsPanel() = default;

void NyVisualsPanel::BuildForm()
{
    NyAnalyzedTrack& track = effect.GetTrack();
    const auto addRow = [this](const NyString& label, NyControl& control, const NyString& help) {
        control.SetHelp(Translate(help));
        AddLabeledControl(*this, NyContentHandle::FromString(Translate(label)), control);
    };
    const auto addBox = [&](const NyString& id, bool NyTrackLooks::*flag) -> NyControl& {
        return Editing(Add<NyCheckBox>(id, NyContentHandle(), &(shownLooks.*flag)), track, shownLooks, flag);
    };

    AddLayout<NyLayoutGrid>(2);
    nameEdit = &Add<NyEdit>("Name", shownLooks.name);
    // Connected before the handler that Editing adds in the next statement. That one copies the
    // name from shownLooks to the track, so the new text has to be there first.
    nameEdit->NotifyEvent.Connect(this, [this] { shownLooks.name = nameEdit->GetText(); });
    addRow("Name", Editing(*nameEdit, track, shownLooks, &NyTrackLooks::name), NameHelp);
    addRow("Color", AddColorButton(*this, track, shownLooks), ColorHelp);
    addRow("Thick line", addBox("ThickLine", &NyTrackLooks::thickLine), ThickLineHelp);
    addRow("Fill the graph", addBox("ShowArea", &NyTrackLooks::showArea), ShowAreaHelp);
}

void NyVisualsPanel::BuildTrackList()
{
    trackList = &Add<NyScroller>("GraphList", NyScroller::VerticalBar, NyControlType::Control);
    trackList->SetCaption(Translate("Tracks"), NyCaptionType::Small);
    trackList->SetCaptionButtons(0);
    trackList->SetHelp(Translate(TracksHelp));
    rowLayout = &trackList->GetContainer().AddLayout<NyLayoutVertical>();
    SetClientControl(trackList);
}

void NyVisualsPanel::RebuildRows(std::span<const NyTrackPointer> tracks)
{
    {
        // Holds back drawing while rows come, go and change. The block ends before the form is
        // updated and the panel laid out anew.
        const NyInvalidationSuspender suspender(*this);
        FollowTracks(rows, tracks, [this](const NyTrackPointer& track) {
            auto row = std::make_unique<TrackRow>(&trackList->GetContainer(), *this, track);
            rowLayout->Add(*row);
            return row;
        });
        for (const auto& row : rows)
            row->Update(effect.IsShown(*row->track));
        trackList->Actualise();
    }
    ShowOwnLooks();
    Relayout();
}

// The caret stays where it is while the user types the name.
void NyVisualsPanel::ShowOwnLooks()
{
    // Typing has already put the new name into shownLooks, so the report that follows from it
    // finds no difference here and does not set the text again. A name that comes from elsewhere,
    // such as a preset or another window, differs and replaces the text.
    const NyTrackLooks before = std::exchange(shownLooks, effect.GetTrack().GetLooks());
    if (shownLooks.name != before.name)
        nameEdit->SetText(shownLooks.name);
}

void NyVisualsPanel::Refresh()
{
    const bool isDisabled = NyTrackList::Global().disabled;
    // Compares with the state shown last, so that the button is updated only when the flag has
    // changed.
    if (std::exchange(isShownDisabled, isDisabled) != isDisabled)
        disableButton->Actualise();
}
