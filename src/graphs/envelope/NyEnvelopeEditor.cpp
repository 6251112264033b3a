/*
 * Builds the graph, axes and preset buttons for editing one envelope, inside either an embedded
 * control or a dialog. The pane does the shared work: changes made in the graph travel to the
 * NotifyEvent of the host, while a loaded preset leads to Actualise, which renews the percent axes
 * and the curve. The dialog works on the caller's envelope itself and keeps a copy from before the
 * first edit for going back.
 */
#include "graphs/envelope/NyEnvelopeEditor.h"

#include "controls/buttons/NyButton.h"
#include "dialogs/presets/PresetButtons.h"
#include "graphs/ShowPercents.h"

NyEnvelopePane::NyEnvelopePane(
    NyControl& host, const NyString& editorID, NyEnvelope* envelope, NySynchronizer* lock)
    : editor(host.Add<NyGraphEditor>(editorID))
{
    graph.lock = lock;
    // Null is not passed on, because Actualise below reads its ranges from the graph's envelope.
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
    ShowPercents(editor.bottomAxis, xAxis, range.x);
    ShowPercents(editor.leftAxis, yAxis, range.y);
    graph.ShowChangedCurve();
}

NyEnvelopeEditorControl::NyEnvelopeEditorControl(
    NyControl* parent, const NyString& id, NyEnvelope* envelope, NySynchronizer* lock)
    : NyControl(parent, id)
    , pane(*this, "Graph", envelope, lock)
{
    pane.editor.SetControlType(NyControlType::NoBackground);
    SetEnabled(envelope != nullptr);
}

// The backup is copied out of the graph, so pane has to stay declared before backup in the class.
NyEnvelopeEditor::NyEnvelopeEditor(
    const NyString& id, const NyString& caption, NyEnvelope& envelope, NySynchronizer* lock)
    : NyWindow(nullptr, id, caption, NyCaptionType::Normal)
    , pane(*this, "graph", &envelope, lock)
    , backup(pane.graph.CopyEnvelope())
{
    SetCaptionButtons(NyCaptionButtons::Help);
    NyButton& cancel = *NyDialogButtonBar::CreateOkCancel(*this).second;
    cancel.ClickEvent.Connect(this, &NyEnvelopeEditor::RestoreBackup);
}

bool NyEnvelopeEditor::QueryClose()
{
    RestoreBackup();
    return true;
}
