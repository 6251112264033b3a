/*
 * Moves, resizes, maximizes and minimizes the window that a control belongs to. The position and
 * size are kept in the geometry of the root control, and SendBounds passes them on to the system
 * window. A press on the border or on a free area starts a drag in the top level, with the root
 * capturing the pointer. The rectangle saved by Maximize doubles as the mark that the window is
 * maximized, until Restore takes it out.
 */
#include "gui/windows/NyTopLevel.h"
#include "gui/windows/NyWindows.h"

// Where a window lies on the screen, and how the user moves and resizes it.

void NyControl::SetWindowPosition(NyPoint screenPosition)
{
    GetRoot().geometry.position = screenPosition;
    TopLevel().SendBounds();
}

void NyControl::SetWindowRect(const NyRect& screenRect)
{
    GetRoot().geometry.position = {screenRect.left, screenRect.top};
    // This may enlarge the size to the minimum or return early when it is unchanged, so SendBounds
    // follows separately and passes on the position in either case.
    GetRoot().OnSystemResize({screenRect.Width(), screenRect.Height()});
    TopLevel().SendBounds();
}

void NyControl::SuggestWindowSize(NySize hostSize)
{
    if (NySystemWindow* system = TopLevel().GetSystemWindow())
        system->SuggestSize(hostSize.x, hostSize.y);
}

void NyControl::OnSystemResize(NySize newSize)
{
    if (newSize == GetEffectiveSize())
        return;
    // A collapsed window keeps its full size for when it expands.
    if (!IsCollapsed())
        geometry.size = LargerOf(newSize, geometry.minSize);
    Relayout();
}

void NyControl::MoveWindowInsideWorkArea(NyPoint screenPosition)
{
    const NyRect area = NyWindows::Get().GetSystem().GetWorkArea(screenPosition);
    const NySize extent = GetRoot().GetEffectiveSize();
    // Edges are inclusive, hence the 1: in an area from 0 to 1919, a window 400 wide can start at
    // 1520 at most. The maximum is taken last, so a window larger than the area keeps its left and
    // top edges inside.
    SetWindowPosition({std::max(std::min(screenPosition.x, area.right - extent.x + 1), area.left),
        std::max(std::min(screenPosition.y, area.bottom - extent.y + 1), area.top)});
}

void NyControl::CenterOnScreen()
{
    const NyRect area =
        GetOwner() ? GetOwner()->GetWindowWorkArea() : NyWindows::Get().GetSystem().GetWorkArea();
    const NySize extent = GetRoot().GetEffectiveSize();
    const NyPoint centred = CenterOf(area) - NyPoint{extent.x / 2, extent.y / 2};
    SetWindowPosition(LargerOf(centred, {area.left, area.top})); // its caption can be seen
}

NyRect NyControl::GetWindowWorkArea() const
{
    // The host may have moved an embedded window since its position was last stored.
    TopLevel().FetchPosition();
    return NyWindows::Get().GetSystem().GetWorkArea(CenterOf(GetRoot().GetRectInParent()));
}

bool NyControl::IsMovable() const
{
    return WindowOptions().movable && !IsEmbedded();
}

bool NyControl::IsDragging() const
{
    return TopLevel().drag.IsRunning();
}

NySize NyControl::GetMaxTrackSize() const
{
    const NyWindowOptions& options = WindowOptions();
    const NySize least = GetRoot().geometry.minSize;
    // An axis that cannot be resized has its minimum as its maximum.
    return {
        options.resizable.x ? options.maxSize.x : least.x, options.resizable.y ? options.maxSize.y : least.y};
}

bool NyControl::BeginWindowDrag(const NySystemEvent& event)
{
    if (!event.IsLeft(NySystemEvent::Kind::ButtonDown))
        return false;
    // The border is tested first, so a press there resizes even where the window could also be
    // moved. False means that no drag was tried.
    if (const NyEdges edges = HitTestResizeBorder(event.position); edges.Any())
        BeginResize(event.position, edges);
    else if (IsMovable() && (!WindowOptions().dragByCaptionOnly || IsDragArea(event.position)))
        BeginMove(event.position);
    else
        return false;
    return true;
}

NyEdges NyControl::HitTestResizeBorder(NyPoint point) const
{
    constexpr int CornerFactor = 4; // corners are easier to hit

    const NyWindowOptions& options = WindowOptions();
    // A child beneath the point takes precedence over the border.
    if (IsCollapsed() || options.backgroundBitmap || IsMaximized() || FindChildAt(point))
        return {};
    const NyPoint rest = geometry.size - point;
    const int corner = CornerFactor * options.resizeBorder;
    // With a border of 4 the corner reaches 16. The point (10, 12) then hits both left and top,
    // while (10, 100) in a large window hits neither, as its band is only 4.
    const bool isInCorner = std::min(point.x, rest.x) <= corner && std::min(point.y, rest.y) <= corner;
    const int band = isInCorner ? corner : options.resizeBorder;

    NyEdges edges;
    edges.right = options.resizable.x && rest.x < band;
    // Right wins over left where a narrow window has both bands at one point. An embedded window
    // offers only its right and bottom edges.
    edges.left = options.resizable.x && !edges.right && point.x < band && !IsEmbedded();
    edges.bottom = options.resizable.y && rest.y < band;
    edges.top = options.resizable.y && !edges.bottom && point.y < band && !IsEmbedded();
    return edges;
}

void NyControl::BeginResize(NyPoint, NyEdges edges)
{
    if (IsMaximized())
        return;
    TopLevel().drag.BeginResize(edges);
    GetRoot().Capture();
}

void NyControl::BeginMove(NyPoint point)
{
    if (IsMaximized())
        return;
    TopLevel().drag.BeginMove(point);
    GetRoot().Capture();
}

void NyControl::Maximize()
{
    NyTopLevel& window = TopLevel();
    if (!CanMaximize() || IsMaximized())
        return;
    // A running drag would go on changing the bounds that are set below.
    window.drag.End();
    GetRoot().ReleaseCapture();
    // From here on IsMaximized is true. CanMaximize has ruled out a collapsed window, so the
    // stored size is the one in use.
    window.rectBeforeMaximizing = RectAt(GetRoot().geometry.position, GetRoot().geometry.size);
    const NyRect area = GetWindowWorkArea();
    if (IsEmbedded())
        GetRoot().SetSize({area.Width(), area.Height()}); // so that the host hears of it
    else
        SetWindowRect(area);
}

void NyControl::Restore()
{
    NyTopLevel& window = TopLevel();
    window.drag.End();
    GetRoot().ReleaseCapture();
    // Only the minimizing is undone here; the saved rectangle stays, so a window that was
    // maximized before still counts as maximized.
    if (IsMinimized())
        return window.GetSystemWindow()->Restore();
    // Emptied before the size changes, so that handlers of the resize see a window that is no
    // longer maximized.
    const std::optional<NyRect> rect = std::exchange(window.rectBeforeMaximizing, {});
    if (rect && IsEmbedded())
        GetRoot().SetSize({rect->Width(), rect->Height()});
    else if (rect)
        SetWindowRect(*rect);
}

bool NyControl::CanMaximize() const
{
    const NyWindowOptions& options = WindowOptions();
    return !GetRoot().IsCollapsed() && !options.backgroundBitmap && options.resizable == NyFill{true, true};
}

bool NyControl::IsMaximized() const
{
    return TopLevel().rectBeforeMaximizing.has_value();
}

void NyControl::Minimize()
{
    if (!CanMinimize())
        return;
    // Climbs to the owner as long as the window is shown with it, so a dialog takes the windows
    // beneath it along.
    for (NyControl* root = &GetRoot(); root; root = root->IsShownWithOwner() ? root->GetOwner() : nullptr) {
        root->topLevel->drag.End();
        root->ReleaseCapture();
        if (root->IsWindowVisible())
            root->topLevel->GetSystemWindow()->Minimize();
    }
}

bool NyControl::CanMinimize() const
{
    const NyControl* const owner = GetOwner();
    // One embedded window anywhere up the chain of owners prevents it.
    return !IsEmbedded() && (!owner || owner->CanMinimize());
}

bool NyControl::IsMinimized() const
{
    // Visibility is asked first, since a window that is shown has a system window.
    return IsWindowVisible() && TopLevel().GetSystemWindow()->IsMinimized();
}
