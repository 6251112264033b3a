#pragma once

#include "graphs/envelope/NyEnvelopeGraph.h"
#include "gui/windows/NyWindow.h"
#include "presets/NyPresetManager.h"

// What both editors below are made of: it fills their client area with a graph between axes in percents, and
// puts the buttons of its presets into their caption. Their NotifyEvent follows each change of the envelope.
class NyEnvelopePane : public NyEventTarget {
public:
    NyEnvelopePane(NyControl& host, const NyString& editorID, NyEnvelope* envelope, NySynchronizer* lock);

    // After the envelope was changed from outside.
    void Actualise();

    NyEnvelopeGraph graph;
    NyGraphEditor& editor;
    NyPresetManager presets{graph, "nyenvelope"};

private:
    NyAxisRendererPercents xAxis{0, 0, 0};
    NyAxisRendererPercents yAxis{0, 0, 0};
};

// Edits an envelope within another window. The envelope and its lock are borrowed. Without an envelope the
// control is disabled: enable it when its graph gets one.
class NyEnvelopeEditorControl : public NyControl {
public:
    NyEnvelopeEditorControl(
        NyControl* parent, const NyString& id, NyEnvelope* envelope, NySynchronizer* lock = nullptr);

    void Actualise() override { pane.Actualise(); }

    NyEnvelopePane pane;
};

// A dialog that edits an envelope in place. Cancel and Escape put the old one back, and tell nobody of that.
// A click beside the dialog may close it too, but keeps what was drawn.
class NyEnvelopeEditor : public NyWindow {
public:
    NyEnvelopeEditor(
        const NyString& id, const NyString& caption, NyEnvelope& envelope, NySynchronizer* lock = nullptr);

    void RestoreBackup() { pane.graph.ReplaceEnvelope(backup); }
    void Actualise() override { pane.Actualise(); }
    bool QueryClose() override;

    NyEnvelopePane pane;

private:
    const NyEnvelope backup;
};
