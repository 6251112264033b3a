#include "gui/windows/NyWindowDrag.h"

#include "gui/windows/NyTopLevel.h"

namespace {

// A window along one axis.
struct Extent {
    int start;
    int length;

    // The edge that is not dragged stays where it is.
    Extent DraggedTo(int pointer, bool atStart, bool atEnd, int least, int most) const
    {
        const int wanted = atStart ? length - pointer : atEnd ? pointer : length;
        const int allowed = std::max({std::min(wanted, most), least, 1});
        return {atStart ? start + length - allowed : start, allowed};
    }
};

} // namespace

void NyWindowDrag::Track(NyPoint point)
{
    if (isMoving) {
        if (point == grip || !NyTopLevel::Of(window).GetSystemWindow()->MoveWithPointer())
            window.SetWindowPosition(window.geometry.position + point - grip);
        return;
    }

    const NyRect rect = ComputeTrackRect(point);
    if (window.IsEmbedded())
        window.SetSize({rect.Width(), rect.Height()});
    else
        window.SetWindowRect(rect);
}

NyRect NyWindowDrag::ComputeTrackRect(NyPoint point) const
{
    const NyControlGeometry& now = window.geometry;
    const NySize least = now.minSize;
    const NySize most = window.GetMaxTrackSize();
    const Extent x =
        Extent{now.position.x, now.size.x}.DraggedTo(point.x, edges.left, edges.right, least.x, most.x);
    const Extent y =
        Extent{now.position.y, now.size.y}.DraggedTo(point.y, edges.top, edges.bottom, least.y, most.y);
    return RectAt({x.start, y.start}, {x.length, y.length});
}
