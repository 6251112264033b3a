/*
 * Ties graphs to the editor that shows them. A graph leaves its editor when it is destroyed, a
 * graph with ranges builds its scales from the editor's view, and an overlay graph is drawn
 * through a control of its own.
 */
#include "graphs/NyGraph.h"

#include "graphics/NyDrawer.h"
#include "graphs/NyGraphEditor.h"

NyGraph::~NyGraph()
{
    if (shownBy)
        shownBy->RemoveGraph(*this);
}

NyColor NyGraph::GetColor(const NyDrawer& drawer) const
{
    NyColor color = ownColor.alpha != 0 ? ownColor : drawer.GetStyleColor(colorIndex);
    // The lower bound of 1 holds even for an opacity of 0.
    color.alpha = static_cast<std::uint8_t>(std::clamp(color.alpha * opacity, 1.0f, 255.0f));
    return color;
}

NyGraph::NyOverlayPainter::NyOverlayPainter(
    NyControl* parent, const NyString& id, NyGraphEditor& ofEditor, NyGraph& painted)
    : NyControl(parent, id)
    , editor(ofEditor)
    , graph(painted)
{
    SetControlType(NyControlType::NoBackground);
    placing.overlay = true;
    sizing.autoSize = false;
    handling.acceptsInput = false;
    handling.tabStop = false;
    handling.mouseTransparent = true;
    look.hasPressedLook = false;
}

void NyGraph::NyOverlayPainter::Paint(NyDrawer& drawer)
{
    if (!graph.shown)
        return;
    const NyRect& place = editor.GetOverlayRect();
    // The painter's origin is the corner of the overlay rectangle: with its left at 48, the
    // editor's x of 60 is drawn at 12.
    NyDrawer inEditor(drawer, {-place.left, -place.top});
    graph.Draw(editor, inEditor);
}

void NyGraphWithRanges::UpdateView(NyGraphEditor& editor)
{
    const NyGraphRange range = GetRange();
    xScale = {range.x.Part(editor.GetViewX()), editor.GetScaleX().pixels};
    yScale = {range.y.Part(editor.GetViewY()), editor.GetScaleY().pixels};
}
