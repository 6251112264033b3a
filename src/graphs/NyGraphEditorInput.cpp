/*
 * Turns system events into zooming, scrolling and calls on the graphs. A drag of the view lives in
 * three fields, its kind and two points in view coordinates: the press sets them, ContinueDrag
 * follows the pointer, and the release or a lost capture ends it. Zooming at a point, by a
 * selection or by a digit sets the zoomers first and then calls OnZoomChanged, which brings the
 * views and the graphs up to date and repaints.
 */
#include "graphs/NyGraphEditor.h"

#include "controls/scrolling/NyScrollBar.h"
#include "controls/scrolling/NyZoomer.h"

// What the pointer and the keys do to a graph editor, and what of that reaches its graphs.

namespace {

using Kind = NySystemEvent::Kind;

constexpr char Purpose[] = "Graph editor will show and edit one or more graphs.";
constexpr char ZoomersHelp[] =
    "<control>Zoomers</control> below and on the right control zoom and position of the view.";
constexpr char WheelHelp[] =
    "<control>Mouse wheel</control> zooms in or out. Alternatively you can zoom in using <control>Alt + "
    "right button double click</control> and out using <control>Alt + left button double click</control>. "
    "You can also use keyboard <control>numbers 0 to 9</control> to quickly set zoom level.";
constexpr char SelectionHelp[] =
    "<control>Drag a rectangle using the left mouse button while holding Alt</control> zooms into the "
    "selected rectangle if possible.";
constexpr char ScrollHelp[] =
    "<control>Drag using the left mouse button while holding Alt and Ctrl</control> to scroll the view. "
    "This is not possible when zoomed all the way out.";

constexpr double ZoomPerDigit = 0.75;

bool TakesInput(const NyGraph* graph)
{
    return graph->interactive && graph->shown;
}

bool IsArrow(int key)
{
    // Takes the codes of the four arrows as one run, with Left first and Down last.
    return key >= NyKey::Left && key <= NyKey::Down;
}

} // namespace

void NyGraphEditor::ZoomInAt(NyPoint local)
{
    if (options.zoomX)
        zoomerX.ZoomInAt(PixelToViewX(local.x));
    // zoomerY counts from the top, so a view height of 0.8 is 0.2 to it.
    if (options.zoomY)
        zoomerY.ZoomInAt(1 - PixelToViewY(local.y));
    OnZoomChanged();
}

void NyGraphEditor::ZoomOutAt(NyPoint local)
{
    if (options.zoomX)
        zoomerX.ZoomOutAt(PixelToViewX(local.x));
    if (options.zoomY)
        zoomerY.ZoomOutAt(1 - PixelToViewY(local.y));
    OnZoomChanged();
}

// The gestures of the view come first, then the graphs, then the wheel and the keys of the view.
bool NyGraphEditor::ProcessSystemEvent(const NySystemEvent& event)
{
    if (options.zoomX && options.zoomY && ProcessGesture(event))
        return true;
    const NyWatched<> self(this); // a graph may run a menu
    for (int i = 0; !area.IsEmpty() && i < graphs.Count(); ++i) {
        // Mouse may have destroyed the editor. Returning at once when self is empty keeps the loop
        // and the base class from touching its members.
        if ((TakesInput(graphs[i]) && graphs[i]->Mouse(*this, event)) || !self)
            return true;
    }
    return NyControl::ProcessSystemEvent(event);
}

bool NyGraphEditor::ProcessGesture(const NySystemEvent& event)
{
    const NyPoint local = ToLocal(event.position);
    if (options.coordinatesHint && (event.kind == Kind::PointerMove || event.kind == Kind::PointerLeave))
        Invalidate();
    if (event.kind == Kind::PointerMove)
        return ContinueDrag(local);
    if (event.IsLeft(Kind::ButtonUp)) {
        // Any drag ends here, before Alt is looked at, so letting go of Alt first does not leave
        // it running. After a scroll the release still goes on to the graphs.
        if (std::exchange(drag, Drag::None) != Drag::ZoomSelection)
            return false;
        ZoomToSelection();
        return true;
    }

    if (!event.Holds(NyModifier::Alt) || !area.Contains(local))
        return false;
    if (event.IsLeft(Kind::ButtonDown)) {
        drag = event.Holds(NyModifier::Ctrl) ? Drag::Scroll : Drag::ZoomSelection;
        dragStart = dragEnd = PixelToView(local);
        Invalidate();
        return true;
    }
    if (event.IsLeft(Kind::DoubleClick))
        ZoomOutAt(local);
    else if (event.kind == Kind::DoubleClick && event.button == NyMouseButton::Right)
        ZoomInAt(local);
    return false;
}

bool NyGraphEditor::ContinueDrag(NyPoint local)
{
    if (drag == Drag::ZoomSelection) {
        dragEnd = PixelToView(local);
        Invalidate();
    } else if (drag == Drag::Scroll) {
        // The content follows the pointer. In a view of 0.2 to 0.6, a move to the right by a
        // quarter of the area makes way.x 0.1 and the view 0.1 to 0.5. The sign for y is the
        // opposite one because zoomerY counts from the top.
        const ViewPoint way = PixelToView(local) - dragStart;
        zoomerX.SetPosition(zoomerX.GetPosition() - way.x);
        zoomerY.SetPosition(zoomerY.GetPosition() + way.y);
        OnZoomChanged();
        // Measured in the new view. If a zoomer has stopped at an end, the drag goes on from where
        // the pointer is now, so turning back moves the view at once.
        dragStart = PixelToView(local);
    }
    return drag != Drag::None;
}

void NyGraphEditor::ZoomToSelection()
{
    const auto [left, right] = std::minmax(dragStart.x, dragEnd.x);
    const auto [bottom, top] = std::minmax(dragStart.y, dragEnd.y);
    // An Alt click without a move spans nothing and does not zoom; nor does a flat selection.
    // Heights of 0.5 to 0.8 give zoomerY a position of 0.2 and a page of 0.3.
    if (left < right && bottom < top) {
        zoomerX.SetValues(0, 1, left, right - left);
        zoomerY.SetValues(0, 1, 1 - top, top - bottom);
    }
    // Needed without a zoom too, to repaint without the selection.
    OnZoomChanged();
}

void NyGraphEditor::OnCaptureLost()
{
    // An unfinished selection is dropped without zooming.
    drag = Drag::None;
    for (NyGraph* const graph : graphs)
        graph->CaptureLost(*this);
    Invalidate();
}

bool NyGraphEditor::OnWheel(const NySystemEvent& event)
{
    if (event.GetWheelSteps() < 0)
        ZoomOutAt(ToLocal(event.position));
    else
        ZoomInAt(ToLocal(event.position));
    return true;
}

bool NyGraphEditor::OnKeyDown(const NySystemEvent& event)
{
    const int key = event.keyCode;
    if (!IsArrow(key))
        return NyControl::OnKeyDown(event);
    NyScrollBar& bar = (key == NyKey::Left || key == NyKey::Right ? zoomerX : zoomerY).GetScrollBar();
    if (key == NyKey::Left || key == NyKey::Up)
        bar.StepBackward(true);
    else
        bar.StepForward(true);
    return true;
}

bool NyGraphEditor::OnKeyUp(const NySystemEvent& event)
{
    return IsArrow(event.keyCode) || NyControl::OnKeyUp(event);
}

// As the digits stand on the keyboard: 1 shows the whole, and 0 the least.
bool NyGraphEditor::OnCharacter(const NySystemEvent& event)
{
    if (event.character < u'0' || event.character > u'9' || !(options.zoomX || options.zoomY))
        return false;
    // The digits are turned so that 1 gives the exponent 0 and 0 gives 9: key 1 sets a ratio of 1,
    // key 2 sets 0.75, key 3 about 0.56 and key 0 about 0.075.
    const double ratio = std::pow(ZoomPerDigit, (event.character - u'0' + 9) % 10);
    if (options.zoomX)
        zoomerX.SetZoomRatio(ratio);
    if (options.zoomY)
        zoomerY.SetZoomRatio(ratio);
    OnZoomChanged();
    return true;
}

NyStdCursor NyGraphEditor::GetCursorAt(NyPoint local)
{
    if (drag != Drag::None)
        return drag == Drag::Scroll ? NyStdCursor::Move : NyStdCursor::Cross;
    for (NyGraph* const graph : graphs) {
        if (const auto cursor = TakesInput(graph) ? graph->GetCursor(*this, local) : std::nullopt)
            return *cursor;
    }
    const std::uint8_t held = GetInputModifiers();
    if ((held & NyModifier::Alt) && (options.zoomX || options.zoomY))
        return held & NyModifier::Ctrl ? NyStdCursor::Move : NyStdCursor::Cross;
    return NyControl::GetCursorAt(local);
}

void NyGraphEditor::GetHelpText(NyXmlItem& description) const
{
    NyControl::GetHelpText(description);
    // Dragging is described just for this case, because ProcessGesture runs only with both zoomers
    // on.
    if (options.zoomX && options.zoomY)
        DescribeUsage(
            description, "Graph editor", Purpose, {ZoomersHelp, WheelHelp, SelectionHelp, ScrollHelp});
    else if (options.zoomX || options.zoomY)
        DescribeUsage(description, "Graph editor", Purpose, {ZoomersHelp});
    else
        DescribeUsage(description, "Graph editor", Purpose, {});
    for (const NyGraph* const graph : graphs)
        graph->HelpText(description);
}
