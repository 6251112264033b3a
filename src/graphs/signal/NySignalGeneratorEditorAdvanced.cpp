/*
 * Puts the less common settings of a generator under controls bound straight to its fields, so an
 * edit lands in the generator and the window's NotifyEvent then passes the word on. The rows of
 * the shape panel and the added harmonics are also reported to the link, the former as one common
 * change, the latter with their index. The depth of the sample and the two curves go out through
 * NotifyEvent alone. Actualise works the other way: it reads the generator's flags to decide which
 * panels take input.
 */
#include "graphs/signal/NySignalGeneratorEditorAdvanced.h"

#include "controls/buttons/NyButton.h"
#include "controls/containers/AddLabeledControl.h"
#include "controls/values/NyTracker.h"
#include "graphs/envelope/NyEnvelopeEditor.h"
#include "graphs/signal/SignalWindowParts.h"
#include "gui/NyCaptionButton.h"
#include "gui/NyPanel.h"
#include "gui/layouts/Layouts.h"
#include "modulation/ModulationEditors.h"
#include "modulation/NySignalGenerator.h"
#include "values/UnitTexts.h"

namespace {

constexpr char CustomSampleHelp[] = "<name>Custom sample panel</name> contains paramters of the custom "
                                    "sample you can load and mix with the other sources.";
constexpr char ShapeHelp[] = "<name>Shape panel</name> contains paramters modifying shape of the signal.";
constexpr char HarmonicsHelp[] =
    "<name>Harmonics panel</name> lets you add separate harmonics of the original signal.";
constexpr char TransformHelp[] =
    "<name>Shape transformation graph</name> lets you perform arbitrary modification on the graph shape. Y "
    "axis represents position in the source signal attached to position in the target signal.";
constexpr char AmplitudeTransformHelp[] =
    "<name>Amplitude transformation graph</name> lets you perform arbitrary modification on the graph "
    "amplitude. X axis represents original values, Y axis defines resulting values.";

// The share of the turn, which other texts add, does not fit beside a track.
NyString FormatWholeDegrees(double turn)
{
    // Keeps what stands before the first space, so this relies on NyUnit::Degrees writing the
    // degrees first and a space after them.
    const NyString text = NyUnit::Degrees.toText(turn);
    return text.Mid(0, text.Find(u' '));
}

// Stands at namespace scope because the rows are given its address, which has to stay valid as
// long as they do.
constexpr NyUnit PhaseUnit{FormatWholeDegrees, ParseDegrees};

NyTracker& AddRow(NyControl& panel, const NyString& label, const NyString& id, NyControlValue::Held value)
{
    auto& tracker = panel.Add<NyTracker>(id, std::move(value));
    AddLabeledControl(panel, NyContentHandle::FromString(Translate(label)), tracker);
    return tracker;
}

} // namespace

NySignalGeneratorEditorAdvanced::NySignalGeneratorEditorAdvanced(
    NyControl* ownerWindow, NySignalGenerator& edited, NySignalGeneratorEditorLink& generatorEditor)
    : NyWindow(ownerWindow, "AdvancedShapeEditor", Translate("Advanced settings"))
    , generator(edited)
    , link(generatorEditor)
{
    geometry.minClientSize.x = 300;
    saving.saveSubControlState = false;
    NyDialogButtonBar::CreateOkCancel(*this, false);

    auto& container = Add<NyContainer>("Container");
    AddLayout<NyLayoutTop>().Add(container);
    customSamplePanel = &AddCustomSamplePanel(container);
    // A braced list is evaluated from left to right, so the panels are created in the order in
    // which they are stacked.
    for (NyControl* panel : {customSamplePanel, &AddShapePanel(container), &AddHarmonicsPanel(container)})
        container.AddLayout<NyLayoutTop>().Add(*panel);

    auto& row = AddLayout<NyLayoutHorizontal>();
    shapeTransformation = &AddTransformation("Transform", "Shape transformation", TransformHelp,
        generator.transform, generator.operations.transformEnable);
    amplitudeTransformation = &AddTransformation("AmplitudeTransform", "Amplitude transformation",
        AmplitudeTransformHelp, generator.amplitudeTransform, generator.operations.amplitudeTransformEnable);
    row.Add(*shapeTransformation);
    row.Add(*amplitudeTransformation);
    // Comes last because it dereferences the three control pointers, which are null until the
    // lines above have set them.
    Actualise();
}

NyControl& NySignalGeneratorEditorAdvanced::AddCustomSamplePanel(NyControl& parent)
{
    NyPanel& panel = AddCaptionedPanel(parent, "CustomSample", "Custom sample", CustomSampleHelp);
    // Loading sits in the caption because Actualise disables the panel's children while there is
    // no custom sample, and caption buttons stay alive then. As a child of the panel it could not
    // be used to load the first sample.
    NyCaptionButton& load = panel.AddCaptionButton(
        std::make_unique<NyCaptionButton>("Load", NyContentHandle::FromString(Translate("Load sample"))));
    load.ClickEvent.Connect(this, &NySignalGeneratorEditorAdvanced::OnLoadSample);
    AddRow(panel, "Depth", "Depth", BindSetting(generator, generator.customSampleDepth))
        .NotifyEvent.RelayTo(NotifyEvent);
    return panel;
}

NyControl& NySignalGeneratorEditorAdvanced::AddShapePanel(NyControl& parent)
{
    NyPanel& panel = AddCaptionedPanel(parent, "Shape", "Shape", ShapeHelp);
    const auto add = [&](const NyString& label, const NyString& id, double& setting, const NyUnit& unit) {
        NyTracker& tracker = AddRow(panel, label, id, BindSetting(generator, setting, {-1, 0, &unit}));
        tracker.NotifyEvent.RelayTo(NotifyEvent);
        tracker.NotifyEvent.RelayTo(link.TransformationsChangedEvent);
    };
    NySignalOperations& operations = generator.operations;
    add("Phase", "Phase", operations.phase, PhaseUnit);
    add("Skew", "Skew", operations.skew, NyUnit::Percent);
    add("Full skew", "FullSkew", operations.fullSkew, NyUnit::Percent);
    add("Halve", "Halve", operations.halve, NyUnit::Percent);
    return panel;
}

NyControl& NySignalGeneratorEditorAdvanced::AddHarmonicsPanel(NyControl& parent)
{
    NyPanel& panel = AddCaptionedPanel(parent, "Harmonics", "Harmonics", HarmonicsHelp);
    auto& grid = panel.AddLayout<NyLayoutGrid>(3);
    NySignalOperations& operations = generator.operations;
    // The first harmonic is the signal's own fundamental, so index k stands for harmonic k + 2.
    // For k = 0 the label and id are "2", the phase track is "phase2", and the events carry 0, not
    // 2.
    for (int k = 0; k < NySignalOperations::AddedHarmonics; ++k) {
        // The handler outlives this call. Its reference leads to the event inside the link, which
        // outlives the window, while k is copied because the loop variable moves on and then ends.
        const auto report = [&](NyTracker& tracker, NyEvent<NyOnItemParams<int>>& event) {
            tracker.NotifyEvent.RelayTo(NotifyEvent);
            tracker.NotifyEvent.Connect(this, [this, &event, k] { event.Post(this, k); });
        };
        const NyString number = NyString::FromInt64(k + 2);
        report(AddRow(panel, number, number, BindSetting(generator, operations.harmonicLevel[k], {-1})),
            link.ShapeHarmonicLevelEvent);
        auto& phase = panel.Add<NyTracker>(
            "phase" + number, BindSetting(generator, operations.harmonicPhase[k], {.unit = &PhaseUnit}));
        grid.Add(phase);
        report(phase, link.ShapeHarmonicPhaseEvent);
    }
    return panel;
}

NyControl& NySignalGeneratorEditorAdvanced::AddTransformation(
    const NyString& id, const NyString& caption, const NyString& help, NyEnvelope& curve, bool& enabled)
{
    auto& editor = Add<NyEnvelopeEditorControl>(id, &curve, &generator.Lock());
    editor.SetCaption(Translate(caption), NyCaptionType::Small);
    editor.geometry.minClientSize.x = 370; // for all that stands in its caption
    editor.SetHelp(Translate(help));
    editor.NotifyEvent.RelayTo(NotifyEvent);
    // The button is bound to the flag itself, so the click handler has nothing to store and need
    // not know which of the two buttons was pressed.
    NyCaptionButton& enable = editor.AddCaptionButton(
        std::make_unique<NyCaptionButton>("Enabled", NyContentHandle::FromStdIcon(NyStdIcon::Enable), true,
            NyValueBinding<bool>(&enabled, &generator.Lock())));
    enable.ClickEvent.Connect(this, &NySignalGeneratorEditorAdvanced::OnTransformationEnabled);
    return editor;
}

void NySignalGeneratorEditorAdvanced::Actualise()
{
    customSamplePanel->handling.childrenEnabled =
        NyValueBinding<bool>(&generator.hasCustomSample, &generator.Lock()).Get();
    UpdateTransformationPanels();
    Invalidate();
}

// What has no effect is dimmed. The buttons in its caption stay alive.
void NySignalGeneratorEditorAdvanced::UpdateTransformationPanels()
{
    // Both flags are read under one lock. It is given back before the editors are refreshed, since
    // they were handed the same lock and their layout should not hold up others waiting for it.
    NyLockGuard guard(generator.Lock());
    shapeTransformation->handling.childrenEnabled = generator.operations.transformEnable;
    amplitudeTransformation->handling.childrenEnabled = generator.operations.amplitudeTransformEnable;
    guard.Unlock();
    shapeTransformation->ActualiseAndRelayout();
    amplitudeTransformation->ActualiseAndRelayout();
}

void NySignalGeneratorEditorAdvanced::OnTransformationEnabled()
{
    UpdateTransformationPanels();
    PostNotify();
}

void NySignalGeneratorEditorAdvanced::OnLoadSample()
{
    LoadChosenAudioFile(
        *this, Translate("Load custom sample"), [this](NyAudioSample&& sample, const NyString&) {
            // The sample is handed over before the refresh, because Actualise reads
            // hasCustomSample to enable the depth row. The path is not used here.
            generator.SetCustomSample(sample);
            ActualiseAndRelayout();
            PostNotify();
        });
}
