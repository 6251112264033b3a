/*
 * Shows and edits the settings of a signal generator, with one panel for the shape and one for the
 * harmonics, of which the mode picks the active one. The controls are bound directly to the
 * generator's fields and its lock, so a setting holds before any handler runs. Handlers mostly end
 * in OnValueChanged, which puts off the costly part: ComputeChanges later computes the wave once
 * for a whole series of changes and then tells the listeners. Snapshots taken before a larger
 * change serve to report what it altered. Further settings open in dialogs, whose changes take the
 * same way.
 */
#include "graphs/signal/NySignalGeneratorEditor.h"

#include "controls/buttons/NyButton.h"
#include "controls/messages/NyMessageDialogWindow.h"
#include "controls/values/NyTracker.h"
#include "dialogs/presets/PresetButtons.h"
#include "dialogs/presets/PresetWindow.h"
#include "graphs/NyGraphEditor.h"
#include "graphs/envelope/NyEnvelopeEditor.h"
#include "graphs/signal/NySignalGeneratorEditorAdvanced.h"
#include "graphs/signal/NySignalGeneratorEditorHarmonicsGenerator.h"
#include "graphs/signal/NySignalGeneratorViewer.h"
#include "graphs/signal/NyStepSequencerEditor.h"
#include "graphs/signal/SignalWindowParts.h"
#include "gui/NyPanel.h"
#include "gui/layouts/Layouts.h"
#include "io/xml/NyXmlItem.h"
#include "values/NyValueNumber.h"
#include "values/UnitTexts.h"

#include <numbers>

namespace {

constexpr char Purpose[] =
    "Signal-generator is an incredible way to select a custom shape. It has several predefined signal shapes "
    "you can select directly by clicking on it and selecting requested shape in menu displayed afterwards. "
    "Or you can use the main shape tracker to select a combination of adjacent signals what provides you "
    "inexhaustible number of resulting shapes. Then you can use the custom shapes to combine selected signal "
    "with anything you can draw using envelopes. You can also combine the results with a fully featured step "
    "sequencer. Smoothing may diminish abrupt edges generate from the step sequencer for example. Finally "
    "you can use advanced features to perform more complicated transformations, add harmonics and much more.";
constexpr char ShapeHelp[] =
    "<name>Shape button</name> lets you edit shape of the oscillator. This is especially advantageous for "
    "low-frequency oscillators, where the shape matters despite it doesn't have any physical meaning.";
constexpr char ConvertHelp[] = "<name><img icon=down> button</name> converts current shape into "
                               "harmonic-based representation. Note that since the number of harmonics is "
                               "limited, the result will not perfectly resemble the original shape.";
constexpr char HarmonicsHelp[] =
    "<name>Harmonics button</name> lets you edit levels and phases of individual harmonics. This is "
    "especially advantageous for high-frequency oscillators, hence sound generators.";
constexpr char GeneratorHelp[] =
    "<name><img icon=process> button</name> shows a powerful harmonics generator, which can create unlimited "
    "number of various timbres and even analyze a sample and extract harmonics from it.";
constexpr char RandomizeHelp[] =
    "<name>Randomize button</name> selects random parameters for the harmonics generator, so you can use it "
    "to instantly get a random sound character. Hold <control>Ctrl</control> to slightly modify existing "
    "generator settings instead of completely changing them.";
constexpr char MagnitudesHelp[] =
    "<name>Magnitudes graph</name> contains levels of the individual harmonics.";
constexpr char PhasesHelp[] = "<name>Phases graph</name> contains phases of the individual harmonics.";

constexpr char GeneratorState[] = "value";
constexpr int LongestWaitForPainting = 50; // in milliseconds
constexpr int ShapeBarOpacity = 50;
constexpr NySize SignSize{11, 50};

// The signs of the modes stand upright. The function tells how much of a pixel is covered, by where its
// middle lies from 0 to 1.
template <class Cover>
NyAlphaMask MakeSign(NySize size, Cover cover)
{
    constexpr int Fine = 4; // samples along each side of a pixel
    NyAlphaMask sign(size);
    for (int y = 0; y < size.y; ++y) {
        for (int x = 0; x < size.x; ++x) {
            int covered = 0;
            // The 16 samples lie on a grid of 4 by 4, each in the middle of its cell, the first
            // one an eighth of a pixel from the corner. Each hit adds one.
            for (int i = 0; i < Fine * Fine; ++i)
                covered +=
                    cover((x + (i % Fine + 0.5) / Fine) / size.x, (y + (i / Fine + 0.5) / Fine) / size.y);
            // Half of the samples, 8 of 16, give 127, and all of them 255.
            sign.Row(y)[x] = static_cast<std::uint8_t>(255 * covered / (Fine * Fine));
        }
    }
    return sign;
}

// Two periods of a sine.
bool IsOnWave(double x, double y)
{
    const double angle = 4 * std::numbers::pi * y;
    // The distance is measured sideways, so the allowance grows where the wave runs slanted and
    // the stroke keeps about the same thickness: 0.065 at the turning points, and about 0.092
    // where it crosses the middle.
    return std::abs(x - 0.5 - 0.4 * std::sin(angle)) < 0.065 * std::hypot(1, std::cos(angle));
}

// Ten bars that become shorter.
bool IsOnBars(double x, double y)
{
    // Each tenth of the height holds a bar in its first 0.6 and a gap in the rest. The bar with
    // index 0 has the full width, index 2 half of it, and index 9 about 0.18.
    const double bar = std::floor(10 * y);
    return 10 * y - bar < 0.6 && x < 1 / (1 + 0.5 * bar);
}

// Takes null, for a dialog that has not been opened. A hidden one is left as it is.
void Refresh(NyControl* dialog)
{
    if (dialog && dialog->IsWindowVisible())
        dialog->ActualiseAndRelayout();
}

} // namespace

// The generator has to be bound first, since the controls made here take the addresses of its
// fields. Without a wish for compact rows, the kind of the rows decides: value buttons are laid
// out compactly.
NySignalGeneratorEditor::NySignalGeneratorEditor(NyControl* parent, const NyString& id,
    NySignalGeneratorBinding edited, NyValueControlKind kindOfRows, std::optional<bool> compact)
    : NyControl(parent, id)
    , generator(std::move(edited))
    , rowKind(kindOfRows)
{
    handling.tabStop = false;
    saving.saveSubControlState = false; // all that they show is saved with the generator
    AddRandomButton(generator->presets, *this);
    AddPresetButtons(generator->presets, *this);
    generator->presets.PresetLoadedEvent.Connect(this, &NySignalGeneratorEditor::OnPresetLoaded);
    typeMenu.ChoiceEvent.Connect(this, [this](const NyOnItemParams<int>& choice) {
        ShowingFailure(*this, [&] { OnSignalTypeMenu(choice.item); });
    });

    AddModeButtons();
    modePanels = &AddLayout<NyLayoutSwitch>();
    // The panels have to be added in the order of the modes, as UpdateModeControls uses the mode
    // as an index into them.
    modePanels->Add(AddShapePanel(compact.value_or(rowKind == NyValueControlKind::ValueButton)));
    modePanels->Add(AddHarmonicsPanel());
    // Computes the first wave, takes the first snapshot and picks the panel, so the buttons and
    // panels must exist by now.
    Actualise();
}

NySignalGeneratorEditor::~NySignalGeneratorEditor()
{
    // A shared generator lives on, so changes that still wait for the timer are computed now. The
    // listeners are not told any more.
    if (hasChanges)
        generator->Compute();
    // The children point to members of this class, such as the signs, the bar graphs and the axis,
    // so they have to go before these do.
    DeleteChildren();
}

void NySignalGeneratorEditor::AddModeButtons()
{
    const NySize signSize{ScaleX(SignSize.x), ScaleY(SignSize.y)};
    // The signs are kept in members because the buttons are given their addresses.
    shapeSign = MakeSign(signSize, IsOnWave);
    harmonicsSign = MakeSign(signSize, IsOnBars);

    auto& column = AddLayout<NyLayoutLeft>();
    column.Add(AddModeButton(Mode::Normal, shapeSign, ShapeHelp));
    convertButton = &Add<NyButton>("ModeNormal", NyContentHandle::FromStdIcon(NyStdIcon::Down), this,
        &NySignalGeneratorEditor::OnConvertToHarmonics);
    convertButton->SetHelp(Translate(ConvertHelp));
    convertButton->placing.ratio.y = 0;
    column.Add(*convertButton);
    column.Add(AddModeButton(Mode::Harmonics, harmonicsSign, HarmonicsHelp));
}

NyButton& NySignalGeneratorEditor::AddModeButton(Mode mode, const NyAlphaMask& sign, const NyString& help)
{
    auto& button = Add<NyButton>(
        "ModeNormal", NyContentHandle::FromAlphaMask(&sign), this, &NySignalGeneratorEditor::OnModeButton);
    button.SetHelp(Translate(help));
    button.switchable = true;
    button.SetSwitchedValue(static_cast<int>(mode));
    // Both buttons are bound to the mode of the generator, each with its own value. OnModeButton
    // therefore needs no argument and reads the mode from there.
    button.BindGroupValue(NyValueBinding<int>(&generator->mode, &generator->Lock()));
    return button;
}

NyControl& NySignalGeneratorEditor::AddShapePanel(bool compact)
{
    auto& panel = Add<NyContainer>("ModeNormal");
    auto& trackers = panel.Add<NyContainer>("Trackers");
    trackers.SetControlType(NyControlType::Panel); // a text on a track cannot be read on the ground of graphs
    panel.AddLayout<NyLayoutTop>().Add(trackers);
    auto& right = trackers.AddLayout<NyLayoutRight>();
    AddRows(trackers, compact);
    right.Add(trackers.Add<NyButton>("Advanced", NyContentHandle::FromString(Translate("Advanced")), this,
        &NySignalGeneratorEditor::OnAdvanced));

    auto& viewer = panel.Add<NySignalGeneratorViewer>("Viewer", &*generator);
    viewer.phase.emplace(&generator->operations.phase, &generator->Lock());
    // Moving the phase in the viewer counts as a change like any other, and the event relayed
    // below tells about it separately.
    viewer.NotifyEvent.Connect(this, &NySignalGeneratorEditor::OnValueChanged);
    viewer.PhaseChangedEvent.RelayTo(PhaseChangedEvent);
    viewer.RightClickEvent.Connect(this, &NySignalGeneratorEditor::ShowSignalTypeMenu);
    panel.SetClientControl(&viewer);
    return panel;
}

void NySignalGeneratorEditor::AddRows(NyControl& panel, bool compact)
{
    // A plain setting takes a label and a value, an edited one also a button. In the compact form
    // two and three cells fill a line of five; otherwise each setting has a line of three.
    auto& grid = panel.AddLayout<NyLayoutGrid>(compact ? 5 : 3);
    const auto addPlain = [&](const NyString& label, const NyString& id, NyControlValue::Held value) {
        NyControlValue& row = AddRow(panel, label, id, std::move(value));
        if (!compact) {
            // The value also covers the column in which other lines have their edit button.
            grid.SetSpan(row, 2, 1);
            grid.SkipCell();
        }
    };
    const auto addEdited = [&](const NyString& label, const NyString& id, double& depth, Handler edit) {
        AddRow(panel, label, id, BindSetting(*generator, depth));
        auto& button =
            panel.Add<NyButton>("edit", NyContentHandle::FromString(Translate("Edit")), this, edit);
        button.placing.ratio.x = 0;
        grid.Add(button);
    };
    const auto addSmoothness = [&] {
        addPlain("Smoothness", "Smoothness", BindSetting(*generator, generator->smoothness));
    };

    // The shape is a fraction, so that it can lie between two neighbours: 2.5 is halfway from
    // shape 2 to shape 3. The last whole shape is the upper limit.
    auto shape =
        std::make_unique<NyValueNumber<double>>(NyValueBinding<double>(&generator->shape, &generator->Lock()),
            0, SignalShapeCount - 1, &NyUnit::SignalShape);
    shape->grid = shape->step = 0.01;
    shape->largeStep = 0.1;
    shape->defaultValue = NySignalSettings::UsualShape;
    addPlain("Main shape", "Shape", std::move(shape));
    addEdited(
        "Custom shape", "EnvelopeDepth", generator->envelopeDepth, &NySignalGeneratorEditor::EditSignalShape);
    // The place of this row depends on the form: second in the compact one, to fill up the first
    // line after the custom shape, and last in the other.
    if (compact)
        addSmoothness();
    addEdited(
        "Step sequencer", "StepDepth", generator->stepDepth, &NySignalGeneratorEditor::OnEditStepSequencer);
    if (!compact)
        addSmoothness();

    // The main shape has to remain the first row that is added, as this code and OnSignalTypeMenu
    // reach it by its index.
    rows[0]->textEntryAllowed = false;
    // Other kinds of rows give null here and keep their look.
    if (auto* const tracker = dynamic_cast<NyTracker*>(rows[0])) {
        // The names of two shapes fit into no field beside a track, and cannot be read on one.
        tracker->showValueBox = false;
        tracker->SetControlType(NyControlType::Edit);
        tracker->barAlpha = ShapeBarOpacity;
    }
}

NyControlValue& NySignalGeneratorEditor::AddRow(
    NyControl& panel, const NyString& label, const NyString& id, NyControlValue::Held value)
{
    NyControlValue& row = *AddLabelledValueControl(
        panel, rowKind, NyContentHandle::FromString(Translate(label)), id, std::move(value));
    // The change is noted before it is relayed, so a listener of ValuesChangedEvent hears of it
    // while the wave may still be the old one. Whoever needs the new wave waits for NotifyEvent.
    row.NotifyEvent.Connect(this, &NySignalGeneratorEditor::OnValueChanged);
    row.NotifyEvent.RelayTo(ValuesChangedEvent);
    // UpdateControls refreshes the controls in this list, so a row that is left out would show old
    // values after a preset is loaded.
    rows.Append(&row);
    return row;
}

NyControl& NySignalGeneratorEditor::AddHarmonicsPanel()
{
    auto& panel = Add<NyContainer>("ModeHarmonics");
    // At least one harmonic remains.
    auto count = std::make_unique<NyValueNumber<int>>(
        NyValueBinding<int>(&generator->harmonics.count, &generator->Lock()), 1, NySignalHarmonics::MaxCount);
    count->defaultValue = NySignalHarmonics::UsualCount;
    rows.Append(AddValueControl(panel, NyValueControlKind::Tracker,
        NyContentHandle::FromString(Translate("Count")), "Count", std::move(count)));
    // This row has a handler of its own, because the axis must follow the count. Unlike the rows
    // of the shape panel, it is not relayed to ValuesChangedEvent.
    rows.Last()->NotifyEvent.Connect(this, &NySignalGeneratorEditor::OnHarmonicCountChanged);

    auto& buttons = panel.AddLayout<NyLayoutLeft>();
    auto& generate = panel.Add<NyButton>("Generator", NyContentHandle::FromStdIcon(NyStdIcon::Process), this,
        &NySignalGeneratorEditor::OnGenerator);
    generate.SetHelp(Translate(GeneratorHelp));
    generate.geometry.minClientSize.x = 32;
    buttons.Add(generate);
    auto& random = panel.Add<NyButton>("Random", NyContentHandle::FromString(Translate("Randomize")), this,
        &NySignalGeneratorEditor::OnRandomize);
    random.SetHelp(Translate(RandomizeHelp));
    buttons.Add(random);

    NySignalHarmonics& harmonics = generator->harmonics;
    auto& column = panel.AddLayout<NyLayoutVertical>();
    column.Add(
        AddBars(panel, "Magnitudes", magnitudes, harmonics.magnitudes, HarmonicLevelEvent, MagnitudesHelp));
    column.Add(AddBars(panel, "Phases", phases, harmonics.phases, HarmonicPhaseEvent, PhasesHelp));
    return panel;
}

// Ties a bar graph to one list of harmonic values and puts it into an editor of its own. Changing
// a bar counts as a change of the signal and is also relayed to the given event.
NyControl& NySignalGeneratorEditor::AddBars(NyControl& panel, const NyString& id, NyBarGraph& bars,
    NySignalHarmonics::Values& values, NyEvent<NyOnItemParams<int>>& event, const NyString& help)
{
    bars.values = values;
    // The graph looks at the generator's own count under its lock, so it follows a new count
    // without being told.
    bars.count = &generator->harmonics.count;
    bars.lock = &generator->Lock();
    bars.ItemEvent.Connect(this, &NySignalGeneratorEditor::OnValueChanged);
    bars.ItemEvent.RelayTo(event);

    auto& editor = panel.Add<NyGraphEditor>(id);
    editor.SetControlType(NyControlType::NoBackground);
    editor.SetHelp(Translate(help));
    editor.options.zoomX = editor.options.zoomY = editor.options.bottomLabels = false;
    // The editors of magnitudes and phases share this axis, so one call of UpdateHarmonicAxis
    // serves both.
    editor.bottomAxis.renderer = &harmonicAxis;
    editor.AddGraph(bars, true);
    return editor;
}

void NySignalGeneratorEditor::LoadFromXml(const NyXmlItem& element)
{
    NyControl::LoadFromXml(element);
    // Without the attribute the generator keeps the shape it has.
    if (!element.HasAttribute("type"))
        return;
    const NyString name = element.GetAttribute();
    const int shape = FindIdentifier(SignalShapeNames, name);
    // An unknown name is refused before the shape is touched.
    if (shape < 0)
        throw NyException("Invalid caption type identifier to parse ({0}).", name);
    SetShape(shape);
    Actualise();
}

// Brings everything up to date at once, after the settings were replaced as a whole. The wave
// comes first, so that the controls and dialogs are refreshed with the new one. Listeners are not
// told; that is up to the caller.
void NySignalGeneratorEditor::Actualise()
{
    Compute();
    UpdateControls();
    for (const auto& dialog : dialogs)
        Refresh(dialog.get());
}

// For a change that came from outside: just the dialog concerned is refreshed, and the wave is
// computed later. No notice is marked as owed, so the change is not reported back.
void NySignalGeneratorEditor::ShowHostChange(Window window)
{
    UpdateControls();
    Refresh(dialogs[static_cast<int>(window)].get());
    ComputeSoon();
}

void NySignalGeneratorEditor::GetHelpText(NyXmlItem& description) const
{
    NyControl::GetHelpText(description);
    DescribeUsage(description, "Signal-generator editor", Purpose, {});
}

bool NySignalGeneratorEditor::SaveState(NyXmlItem& element) const
{
    NyControl::SaveState(element);
    // The whole generator goes into one sub-item, which LoadState looks for by the same name.
    generator->Save(element.GetOrAddSubItem(GeneratorState));
    return true;
}

void NySignalGeneratorEditor::LoadState(const NyXmlItem& element)
{
    NyControl::LoadState(element);
    // A state without the sub-item leaves the generator as it is. The stored element is constant
    // here, so the generator loads from a copy.
    if (const NyXmlItem* const stored = element.FindSubItem(GeneratorState)) {
        NyXmlItem settings;
        settings.CopyFrom(*stored);
        generator->Load(settings);
    }
    Actualise();
}

void NySignalGeneratorEditor::UpdateControls()
{
    for (NyControlValue* const row : rows)
        row->Actualise();
    UpdateHarmonicAxis();
    UpdateModeControls();
    Invalidate();
}

void NySignalGeneratorEditor::UpdateModeControls()
{
    // Read through a binding, which takes the generator's lock for it.
    const int mode = NyValueBinding<int>(&generator->mode, &generator->Lock()).Get();
    convertButton->SetEnabled(mode == static_cast<int>(Mode::Normal));
    // The panel is switched only when the mode differs from the one shown, so calling this after
    // any change costs little.
    if (std::exchange(shownMode, mode) != mode)
        modePanels->SetActive(modePanels->GetControls()[mode]);
}

void NySignalGeneratorEditor::UpdateHarmonicAxis()
{
    harmonicAxis.SetRange(0, NyValueBinding<int>(&generator->harmonics.count, &generator->Lock()).Get(), 1);
}

// Only sets the value, under the lock. The caller has to see to the wave and the controls:
// LoadFromXml through Actualise, OnSignalTypeMenu through the notice of the first row.
void NySignalGeneratorEditor::SetShape(int shape)
{
    const NyLockGuard guard(generator->Lock());
    generator->shape = shape;
}

void NySignalGeneratorEditor::Compute()
{
    generator->Compute();
    // Remembers the settings that belong to the computed wave. OnPresetLoaded compares against
    // them.
    computed = SignalSnapshot(*generator);
}

// The timer is for an editor that cannot be seen, and so is not painted.
void NySignalGeneratorEditor::ComputeSoon()
{
    // Only the first change starts the timer. Later ones do not restart it, so a long drag of a
    // tracker cannot keep putting off the computation.
    if (!std::exchange(hasChanges, true))
        StartTimer(LongestWaitForPainting);
    Invalidate();
}

// Does what has been put off, and nothing if there is none, so it can be called at any time. The
// notice follows the computation, so listeners find the new wave. Each flag is cleared before its
// work is done, so a change made by a listener is noted afresh and not lost.
void NySignalGeneratorEditor::ComputeChanges()
{
    StopTimer();
    if (std::exchange(hasChanges, false))
        Compute();
    if (std::exchange(owesNotice, false))
        PostNotify();
}

void NySignalGeneratorEditor::OnValueChanged()
{
    owesNotice = true;
    ComputeSoon();
}

void NySignalGeneratorEditor::OnModeButton()
{
    UpdateModeControls();
    OnValueChanged();
}

void NySignalGeneratorEditor::OnConvertToHarmonics()
{
    // The analysis reads the computed output, which must first catch up with the settings. The
    // snapshot is taken after that and before the harmonics are replaced.
    ComputeChanges();
    const SignalSnapshot before(*generator);
    generator->AnalyzeWaveform(generator->Output());
    before.PostChanges(*generator, *this, this);
    // Picks up the mode that the generator has after the analysis, and owes the listeners a
    // notice.
    OnModeButton();
}

void NySignalGeneratorEditor::OnPresetLoaded()
{
    // The old settings are gone by now, but the last snapshot still holds them. This has to come
    // before Actualise, which replaces that snapshot with the new settings.
    computed.PostChanges(*generator, *this, this);
    Actualise();
    // Sent directly, since Actualise has just computed the wave and there is nothing to wait for.
    PostNotify();
}

void NySignalGeneratorEditor::OnHarmonicCountChanged()
{
    UpdateHarmonicAxis();
    OnValueChanged();
}

void NySignalGeneratorEditor::OnRandomize()
{
    constexpr double Slightly = 0.1;
    constexpr double Wholly = 1;
    const SignalSnapshot before(*generator);
    // With Ctrl held the settings move by a strength of 0.1, otherwise by 1.
    generator->RandomizeGenerator(GetInputModifiers() & NyModifier::Ctrl ? Slightly : Wholly);
    // Randomizing alters the settings of the harmonics generator; the harmonics are then made from
    // them. Both steps lie between the snapshot and its comparison, so they are reported together.
    generator->GenerateHarmonics();
    before.PostChanges(*generator, *this, this);
    OnValueChanged();
}

void NySignalGeneratorEditor::ShowSignalTypeMenu()
{
    typeMenu.Show(*this);
}

void NySignalGeneratorEditor::OnSignalTypeMenu(int choice)
{
    // Two special values stand for commands; any other choice is the index of a shape.
    if (choice == NySignalTypeMenu::Presets) {
        // A preset window from an earlier choice is destroyed by the assignment.
        presetWindow = std::make_unique<PresetWindow>(generator->presets, this);
        presetWindow->Show();
    } else if (choice == NySignalTypeMenu::Randomize) {
        generator->presets.RandomizeFromPresets(this);
    } else {
        SetShape(choice);
        rows[0]->Actualise();
        // Takes the same way as a change by hand: the wave is computed soon, and
        // ValuesChangedEvent is relayed.
        rows[0]->PostNotify();
    }
}

// A cancelled window brings the old shape back without any event, so each close counts as a change.
void NySignalGeneratorEditor::EditSignalShape()
{
    const auto onChange = [this] {
        OnValueChanged();
        CustomShapeChangedEvent.Post(this);
    };
    // This editor may be destroyed while the modal window is open. It is watched, and nothing of
    // it is touched afterwards unless it is still there.
    const NyWatched<> self(this);
    NyEnvelopeEditor window(
        "signalenvelopeeditor", Translate("Edit signal shape"), generator->envelope, &generator->Lock());
    window.NotifyEvent.Connect(this, onChange);
    window.ShowModal(this);
    if (self)
        onChange();
}

void NySignalGeneratorEditor::OnAdvanced()
{
    ShowDialog<NySignalGeneratorEditorAdvanced>(Window::Advanced, *generator, *this);
}

void NySignalGeneratorEditor::OnEditStepSequencer()
{
    ShowDialog<NyStepSequencerEditor>(
        Window::StepSequencer, "StepSequencerEditor", Translate("Step sequencer"), *generator, this);
}

void NySignalGeneratorEditor::OnGenerator()
{
    ShowDialog<NySignalGeneratorEditorHarmonicsGenerator>(
        Window::HarmonicsGenerator, *generator, *this, rowKind);
}

// Each kind of dialog has one slot, so opening it again replaces the former one. Changes in the
// dialog are treated like those of the editor's own controls.
template <class Dialog, class... Arguments>
void NySignalGeneratorEditor::ShowDialog(Window kind, Arguments&&... arguments)
{
    std::unique_ptr<NyControl>& dialog = dialogs[static_cast<int>(kind)];
    // The old dialog goes before the new one is built. The assignment alone would build the new
    // one first, and both would exist for a moment.
    dialog.reset();
    dialog = std::make_unique<Dialog>(this, std::forward<Arguments>(arguments)...);
    dialog->NotifyEvent.Connect(this, &NySignalGeneratorEditor::OnValueChanged);
    dialog->Show();
}
