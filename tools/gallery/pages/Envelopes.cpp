/*
 * Shows envelopes as controls in a window, in a modal editor, and with the point menu open. Two
 * functions build a new sample envelope for each call, so changes made on one page do not reach
 * another. The window keeps the envelopes of the first page, as the controls get their addresses.
 * The two dialogs work on local ones that are declared before them and so outlive them.
 */
#include "graphs/envelope/NyEnvelopeEditor.h"
#include "graphs/envelope/NyEnvelopeGraphMenu.h"
#include "tools/gallery/GalleryPage.h"

namespace {

using Type = NyEnvelope::Type;

NyEnvelope MakeNote()
{
    NyEnvelope note;
    // Fields that are left out keep the defaults of the point type. x rises from point to point up
    // to 1, and both ends have isXFixed set.
    note.points = {{.c = -0.8, .isXFixed = true}, {.x = 0.15, .y = 0.95, .c = -0.6},
        {.x = 0.4, .y = 0.55, .c = 0.2, .type = Type::Sines, .smoothX1 = 0.5, .isSelected = true},
        {.x = 0.7, .y = 0.7, .c = 0.6, .cx = -0.5, .type = Type::Free1, .isLocked = true},
        {.x = 1, .y = 0.05, .isXFixed = true}};
    return note;
}

NyEnvelope MakeWave()
{
    NyEnvelope wave;
    // Needed because the wave has points below zero, at -0.2 and -0.8.
    wave.minY = -1;
    wave.points = {{.y = -0.2, .type = Type::Smooth1, .isXFixed = true},
        {.x = 0.25, .y = 0.8, .c = 0.25, .type = Type::Stairs},
        {.x = 0.6, .y = -0.8, .c = 0.7, .type = Type::Double1}, {.x = 1, .y = 0.3, .isXFixed = true}};
    return wave;
}

const GalleryPage envelopes("Envelopes", [](GalleryWindow& window) {
    auto& row = window.AddLayout<NyLayoutHorizontal>();
    const auto add = [&](const NyString& caption, NyEnvelope* envelope) {
        auto& control = window.Add<NyEnvelopeEditorControl>(caption, envelope);
        control.SetCaption(caption, NyCaptionType::Normal);
        row.Add(control);
    };
    add("Note", &window.Keep<NyEnvelope>(MakeNote()));
    add("Wave", &window.Keep<NyEnvelope>(MakeWave()));
    // The case of a control without an envelope.
    add("Nothing", nullptr);
});

const GalleryPage editor("Envelope editor", [](NyControl* owner) {
    NyEnvelope wave = MakeWave();
    NyEnvelopeEditor("EnvelopeEditor", "Edit signal shape", wave).ShowModal(owner);
});

const GalleryPage menu("Envelope menu", [](NyControl* owner) {
    NyEnvelope note = MakeNote();
    // MakeNote marks its third point as selected, which is undone here before the dialog gets the
    // envelope.
    note.DeselectAll();
    NyEnvelopeEditor dialog("EnvelopeEditor", "Envelope", note);
    dialog.Show(owner);
    NyControl::ProcessMessages(); // the first painting makes the grid
    NyEnvelopePane& pane = dialog.pane;
    pane.graph.ShowPointMenu(pane.editor, {150, 100}, pane.graph.CollectSelection(), true);
});

} // namespace
