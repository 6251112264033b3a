/*
 * Shows one number as a vertical line and lets the user drag it sideways. A left press within
 * reach of the line starts a drag, pointer moves then write through the value pointer and post
 * ChangeEvent, and the release ends it. Drawing, hit testing and dragging all convert between the
 * number and its place on the axis, so a derived class has to keep its two conversions inverse to
 * each other.
 */
#include "graphs/NyLineGraph.h"

#include "graphics/NyDrawer.h"
#include "graphs/NyGraphEditor.h"

namespace {

constexpr int LineOpacity = 120;
constexpr int EmphasisOpacity = 128; // of that
constexpr int Reach = 3;             // of the pointer, to either side

} // namespace

void NyLineGraphVertical::Draw(NyGraphEditor& editor, NyDrawer& drawer)
{
    if (!value)
        return;
    const NyRect& area = editor.GetArea();
    const NyDrawerClipGuard clip(drawer, editor.GetFrame(), NyDrawerClipGuard::Intersect);
    const auto drawLine = [&](double x, NyColor color) {
        drawer.MoveToDouble({x, static_cast<double>(area.top)});
        drawer.LineToDouble({x, static_cast<double>(area.bottom)}, color, NyColorOp::Alphablend);
    };

    const NyColor color = GetColor(drawer).Faded(LineOpacity);
    const int x = RoundToPixel(GetPixel());
    drawLine(x, color);
    if (emphasized) {
        drawLine(x - 1, color.Faded(EmphasisOpacity));
        drawLine(x + 1, color.Faded(EmphasisOpacity));
    }
    if (isDragged)
        editor.hint = {editor.FormatX(*value)};
}

bool NyLineGraphVertical::Mouse(NyGraphEditor& editor, const NySystemEvent& event)
{
    using Kind = NySystemEvent::Kind;
    if (!value)
        return false;
    const int x = editor.ToLocal(event.position).x;
    if (event.IsLeft(Kind::ButtonDown) && IsHit(x)) {
        isDragged = true;
    } else if (isDragged && event.IsLeft(Kind::ButtonUp)) {
        // The number stays where the last move left it; the release posts no ChangeEvent of its
        // own.
        isDragged = false;
    } else if (isDragged && event.kind == Kind::PointerMove) {
        *value = PositionToValue(GetRange().x.Clamp(xScale.ToValue(x)));
        ChangeEvent.Post(this);
    } else {
        return false;
    }
    editor.Invalidate();
    return true;
}

std::optional<NyStdCursor> NyLineGraphVertical::GetCursor(NyGraphEditor&, NyPoint point)
{
    // The arrow stays during a drag even when the pointer goes past the end of the range, where
    // the clamp holds the line back.
    if (isDragged || IsHit(point.x))
        return NyStdCursor::ArrowLeftRight;
    return {};
}

bool NyLineGraphVertical::IsHit(int x) const
{
    return value && std::abs(TruncateToPixel(GetPixel()) - x) <= Reach;
}
