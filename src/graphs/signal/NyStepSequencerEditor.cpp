/*
 * Edits a step sequence in place, either as plain bars or, for a generator, as steps with shapes;
 * whether graph.shaped is set decides which controls are built and how the graph draws. Drawn
 * bars, the count and the base are written straight to the edited data, while random steps,
 * presets and Cancel work on a copy that SetSteps writes back under the lock. SetSteps then posts
 * an event for each changed step, if there is a link, and a general notification.
 */
#include "graphs/signal/NyStepSequencerEditor.h"

#include "controls/buttons/NyButton.h"
#include "controls/values/AddValueControl.h"
#include "dialogs/presets/PresetButtons.h"
#include "graphs/NyGraphEditor.h"
#include "graphs/ShowPercents.h"
#include "graphs/signal/DrawWave.h"
#include "gui/NyCaptionButton.h"
#include "gui/NyPanel.h"
#include "gui/layouts/Layouts.h"
#include "io/xml/NyXmlItem.h"
#include "modulation/ModulationEditors.h"
#include "modulation/NySignalGenerator.h"
#include "values/NyValueNumber.h"

namespace {

constexpr int FewestSteps = 2;
constexpr int TypePictureSize = 32;
constexpr int TypeColumns = 4;
constexpr int FillOpacity = 100;

} // namespace

// Without shapes the base class draws its bars. Otherwise the whole period is rendered under the
// lock, and the slower mapping to pixels and drawing work on that local copy.
void NyStepSequencerEditor::StepGraph::Draw(NyGraphEditor& editor, NyDrawer& drawer)
{
    if (!shaped)
        return NyBarGraph::Draw(editor, drawer);
    SignalPeriod period;
    {
        const NyLockGuard guard(lock);
        shaped->RenderSteps(period, 1);
    }

    const NyRect& shownArea = editor.GetArea();
    const auto rowOf = [&](double value) {
        return editor.GetScaleY().ToPixel(valueRange.ShareOf(valueRange.Clamp(value)));
    };
    std::vector<double> rows(std::max(shownArea.Width(), 0));
    // Each column takes the sample at its share of the period: with 300 columns, column 150 reads
    // the one halfway through. The index stays below the period's size because x is below the
    // number of rows.
    for (std::size_t x = 0; x < rows.size(); ++x)
        rows[x] = RoundHalfUp(rowOf(period[x * period.size() / rows.size()]));

    const NyDrawerClipGuard clip(drawer, shownArea, NyDrawerClipGuard::Intersect);
    const NyColor color = GetColor(drawer);
    DrawWave(
        drawer, {shownArea.left, RoundToPixel(rowOf(baseValue))}, rows, {color.Faded(FillOpacity), color});
}

// With NoType selected only the height changes and the step keeps its shape. The type is written
// through a binding with the same lock that Draw takes.
void NyStepSequencerEditor::StepGraph::SetValue(int index, float value)
{
    NyBarGraph::SetValue(index, value);
    if (!shaped || selectedType == NoType)
        return;
    NyValueBinding<int>(&shaped->types[index], lock).Set(selectedType);
    TypeEvent.Post(this, index);
}

NyStepSequencerEditor::NyStepSequencerEditor(NyControl* ownerWindow, const NyString& id,
    const NyString& caption, int& count, Values values, NyInterval range, double base)
    : NyWindow(ownerWindow, id, caption, NyCaptionType::Normal)
    , stepCount(count)
{
    // The graph must be set up before Build, which reads the steps through it and shows them.
    graph.values = values;
    graph.valueRange = range;
    graph.baseValue = base;
    Build();
}

NyStepSequencerEditor::NyStepSequencerEditor(NyControl* ownerWindow, const NyString& id,
    const NyString& caption, NySignalGenerator& edited, NySignalGeneratorEditorLink* generatorEditor)
    : NyWindow(ownerWindow, id, caption, NyCaptionType::Normal)
    , stepCount(edited.steps.count)
    , link(generatorEditor)
{
    graph.values = edited.steps.values;
    graph.valueRange = {-1, 1};
    graph.shaped = &edited.steps;
    graph.lock = &edited.Lock();
    if (link) {
        graph.ItemEvent.RelayTo(link->StepValueEvent);
        graph.TypeEvent.RelayTo(link->StepTypeEvent);
    }
    Build();
}

void NyStepSequencerEditor::Build()
{
    // Taken before any control exists that could change the steps, as this is what Cancel
    // restores.
    atOpening = GetSteps();
    saving.saveSubControlState = false;
    geometry.minClientSize.x = 380; // for all that stands in the caption
    SetCaptionButtons(NyCaptionButtons::Help);
    if (graph.shaped) {
        NyCaptionButton& base = AddCaptionButton(std::make_unique<NyCaptionButton>("StepBaseLowest",
            NyContentHandle::FromString(Translate("Base on 0%")), true,
            NyValueBinding<bool>(&graph.shaped->baseLowest, graph.lock)));
        base.separated = true;
        base.ClickEvent.Connect(this, &NyStepSequencerEditor::OnSettingChanged);
    }
    AddRandomButton(presets, *this);
    AddPresetButtons(presets, *this);

    NyButton& cancel = *NyDialogButtonBar::CreateOkCancel(*this).second;
    cancel.ClickEvent.Connect(this, &NyStepSequencerEditor::OnCancel);
    AddCountRow();
    if (graph.shaped) {
        AddTypes();
        AddRandomButtons();
    }

    graph.count = &stepCount;
    graph.ItemEvent.Connect(this, [this] { PostNotify(); });
    graphEditor = &Add<NyGraphEditor>("graph");
    graphEditor->geometry.minClientSize = {300, 200};
    graphEditor->options.zoomX = graphEditor->options.zoomY = false;
    graphEditor->bottomAxis.renderer = &stepAxis;
    graphEditor->AddGraph(graph, true);
    SetClientControl(graphEditor);
    // Comes last because it uses the count tracker and the graph editor made above.
    Actualise();
}

void NyStepSequencerEditor::AddCountRow()
{
    AddLayout<NyLayoutGrid>(2);
    countTracker = AddValueControl(*this, NyValueControlKind::Tracker,
        NyContentHandle::FromString(Translate("Number of steps")), "Count",
        std::make_unique<NyValueNumber<int>>(
            NyValueBinding<int>(&stepCount, graph.lock), FewestSteps, NyStepSequence::MaxCount));
    countTracker->NotifyEvent.Connect(this, &NyStepSequencerEditor::OnSettingChanged);
}

void NyStepSequencerEditor::AddTypes()
{
    auto& panel = Add<NyContainer>("Types");
    AddLayout<NyLayoutLeft>().Add(panel);
    NyLayout& top = panel.AddLayout<NyLayoutTop>();
    NyLayout& grid = panel.AddLayout<NyLayoutGrid>(TypeColumns);

    const NyColor color = CreateDrawer().GetStyleColor(NyStdColor::Shape);
    // Sized in full before the loop, since each button is given the address of its picture and
    // later growth would move them.
    typePictures.resize(StepTypeCount);
    for (int type = 0; type < StepTypeCount; ++type) {
        typePictures[type] = MakeWavePicture(
            GetStepTypeTable(type), {TypePictureSize, TypePictureSize}, TypePictureSize - 1, color);
        auto& button = panel.Add<NyButton>(
            FormatText("Type{0}", type), NyContentHandle::FromBitmap(&typePictures[type]));
        // The buttons share selectedType as one group. Switching the active button off stores
        // NoType, so that drawing changes heights alone again.
        button.switchable = button.unswitchable = true;
        button.SetSwitchedValue(type);
        button.SetUnswitchedValue(StepGraph::NoType);
        button.BindGroupValue(&graph.selectedType);
        (type == 0 ? top : grid).Add(button);
    }
}

void NyStepSequencerEditor::AddRandomButtons()
{
    auto& row = AddLayout<NyLayoutTop>();
    row.Add(Add<NyButton>("RandomValues", NyContentHandle::FromString(Translate("Random values")), this,
        &NyStepSequencerEditor::OnRandomValues));
    row.Add(Add<NyButton>("RandomShapes", NyContentHandle::FromString(Translate("Random shapes")), this,
        &NyStepSequencerEditor::OnRandomShapes));
}

void NyStepSequencerEditor::Actualise()
{
    countTracker->Actualise();
    UpdateStepAxis();
    UpdateBase();
    Invalidate();
}

// Escape does what Cancel does.
bool NyStepSequencerEditor::QueryClose()
{
    OnCancel();
    return true;
}

// Returns a copy made under the lock, including values beyond the count. For plain bars the types
// and baseLowest keep their defaults.
NyStepSequence NyStepSequencerEditor::GetSteps() const
{
    const NyLockGuard guard(graph.lock);
    if (graph.shaped)
        return *graph.shaped;
    NyStepSequence steps;
    steps.count = stepCount;
    std::ranges::copy(graph.values, steps.values.begin());
    return steps;
}

void NyStepSequencerEditor::SetSteps(const NyStepSequence& steps)
{
    NyLockGuard guard(graph.lock);
    // GetSteps takes the lock that is already held here, so it must be one that its holder can
    // take again. Holding it throughout keeps other holders from changing the steps between this
    // copy and the write.
    const NyStepSequence before = GetSteps();
    if (graph.shaped) {
        *graph.shaped = steps;
    } else {
        stepCount = steps.count;
        std::ranges::copy(steps.values, graph.values.begin());
    }
    // Released before the events are posted, so that no listener runs under this guard.
    guard.Unlock();

    // Compares all MaxCount steps, including those beyond the count. A change of the count or base
    // alone reaches listeners only through PostNotify below.
    for (int i = 0; link && i < NyStepSequence::MaxCount; ++i) {
        if (steps.types[i] != before.types[i])
            link->StepTypeEvent.Post(this, i);
        if (steps.values[i] != before.values[i])
            link->StepValueEvent.Post(this, i);
    }
    Actualise();
    Relayout(); // for the caption to show the base
    PostNotify();
}

void NyStepSequencerEditor::UpdateStepAxis()
{
    stepAxis.SetRange(0, GetSteps().count, 1);
}

// Steps that rise from the lowest value are labelled as if that were 0.
void NyStepSequencerEditor::UpdateBase()
{
    // Only the labels move, not the range of the values: with the lowest base, -1 reads 0%, 0
    // reads 50% and 1 reads 100%.
    NyInterval labeled = graph.valueRange;
    if (graph.shaped) {
        const bool isLowest = GetSteps().baseLowest;
        graph.baseValue = isLowest ? -1 : 0;
        labeled.low = isLowest ? 0 : -1;
    }
    ShowPercents(graphEditor->leftAxis, valueAxis, labeled);
}

// The count tracker and the base button have already written their value through a binding, so
// only the display and the notification remain.
void NyStepSequencerEditor::OnSettingChanged()
{
    Actualise();
    PostNotify();
}

void NyStepSequencerEditor::OnRandomValues()
{
    NyStepSequence steps = GetSteps();
    // Steps beyond the count keep their values and reappear unchanged when the count is raised.
    for (float& value : std::span(steps.values).first(steps.count))
        value = static_cast<float>(DrawRandomBipolar());
    SetSteps(steps);
}

void NyStepSequencerEditor::OnRandomShapes()
{
    NyStepSequence steps = GetSteps();
    for (std::uint8_t& type : std::span(steps.types).first(steps.count))
        type = static_cast<std::uint8_t>(DrawRandom() % StepTypeCount);
    SetSteps(steps);
}

bool NyStepSequencerEditor::StorePreset(NyXmlItem& preset, const PresetStoring& storing)
{
    NyStepSequence steps = GetSteps();
    if (!AskNewPresetName(preset, storing))
        return false;
    Store({true, preset}, steps);
    return true;
}

bool NyStepSequencerEditor::LoadPreset(NyXmlItem& preset, NyObject*)
{
    // Starts from the current steps because Store doesn't handle baseLowest, which thus stays as
    // it is.
    NyStepSequence steps = GetSteps();
    Store({false, preset}, steps);
    // NaN becomes 0 first, as clamping can't be relied on to remove it. In a range from -1 to 1, a
    // stored 1.5 becomes 1.
    for (float& value : steps.values)
        value = static_cast<float>(graph.valueRange.Clamp(std::isnan(value) ? 0 : value));
    if (graph.shaped)
        steps.Limit();
    SetSteps(steps);
    return true;
}

// Serves both directions, writing with true in the context and reading with false. The count must
// come first: it sets how many types are handled and has to lie within MaxCount for that span to
// be valid. The values are handled in full, whatever the count.
void NyStepSequencerEditor::Store(const NyStoreContext& context, NyStepSequence& steps) const
{
    context.StoreNumber("Count", steps.count, FewestSteps, NyStepSequence::MaxCount);
    context.StoreFloatList(steps.values, "Item");
    if (graph.shaped)
        context.StoreByteList(std::span(steps.types).first(steps.count), "Types");
}
