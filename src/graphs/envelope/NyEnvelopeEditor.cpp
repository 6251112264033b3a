#include "graphs/envelope/NyEnvelopeEditor.h"

#include "controls/buttons/NyButton.h"
#include "dialogs/presets/PresetButtons.h"

namespace {

void ShowRange(NyGraphAxis& axis, NyAxisRendererPercents& renderer, const NyInterval& range)
{
    constexpr int Step = 20;
    constexpr double Farthest = 100; // a range beyond it would have too many labels, and gets even ones
    const bool isLabeled = std::max(std::abs(range.low), std::abs(range.high)) <= Farthest;
    if (isLabeled)
        renderer.SetRange(RoundToPixel(100 * range.low), RoundToPixel(100 * range.high), Step);
    axis.range = range;
    axis.renderer = isLabeled ? &renderer : nullptr;
}

} // namespace

NyEnvelopePane::NyEnvelopePane(
    NyControl& host, const NyString& editorID, NyEnvelope* envelope, NySynchronizer* lock)
    : editor(host.Add<NyGraphEditor>(editorID))
{
    graph.lock = lock;
    if (envelope)
        graph.SetEnvelope(envelope);
    graph.ChangeEvent.RelayTo(host.NotifyEvent);

    editor.geometry.minClientSize = {300, 200};
    editor.saving.enableSaveState = false; // or the next showing would replace its envelope with this one
    editor.AddGraph(graph);
    host.SetClientControl(&editor);
    Actualise();

    AddPresetButtons(presets, host);
    presets.PresetLoadedEvent.Connect(this, &NyEnvelopePane::Actualise);
}

void NyEnvelopePane::Actualise()
{
    const NyGraphRange range = graph.GetRange();
    ShowRange(editor.bottomAxis, xAxis, range.x);
    ShowRange(editor.leftAxis, yAxis, range.y);
    graph.ShowHostChange();
}

NyEnvelopeEditorControl::NyEnvelopeEditorControl(
    NyControl* parent, const NyString& id, NyEnvelope* envelope, NySynchronizer* lock)
    : NyControl(parent, id)
    , pane(*this, "Graph", envelope, lock)
{
    pane.editor.SetControlType(NyControlType::NoBackground);
    SetEnabled(envelope != nullptr);
}

NyEnvelopeEditor::NyEnvelopeEditor(
    const NyString& id, const NyString& caption, NyEnvelope& envelope, NySynchronizer* lock)
    : NyWindow(nullptr, id, caption, NyCaptionType::Normal)
    , pane(*this, "graph", &envelope, lock)
    , backup(pane.graph.CopyEnvelope())
{
    SetCaptionButtons(NyCaptionButtons::Help);
    NyDialogButtonBar::CreateOkCancel(*this);
}

NyModalValue NyEnvelopeEditor::ShowModal(std::optional<NyControl*> owner)
{
    const NyWatched<> self(this);
    const NyModalValue result = NyWindow::ShowModal(owner);
    if (self && result != NyModalValue::Ok)
        RestoreBackup();
    return result;
}
