/*
 * Turns the pointer and key events of a graph editor into edits of the envelope. Mouse sorts the
 * events: a press starts a stroke or a drag, each move carries it on, and the release ends it and
 * posts what is still pending. Between events only drag and previous are kept, and drag names its
 * points by PointId, because a host may change the list meanwhile. Each edit is made under the
 * lock, and listeners are told after the lock is released. Methods that compute a way from
 * previous need it to hold the last pointer position, so it is updated after they have run.
 */
#include "graphs/envelope/NyEnvelopeGraph.h"

#include "graphs/envelope/NyEnvelopeGraphMenu.h"

// What the pointer and the keys do to an envelope.

namespace {

using Kind = NySystemEvent::Kind;

constexpr double FineStep = 0.0001;     // of the range, for a pixel with Shift
// Curvature runs from -1 to 1, so the whole span takes 400 pixels.
constexpr double CurvatureStep = 0.005; // for a pixel
constexpr double SmoothingStep = 0.05;  // for a notch of the wheel
constexpr int StrokeLead = 3;           // pixels that pen and eraser clear ahead of the pointer

// What a stroke passes over since its last step.
struct Columns {
    // A stroke from 10 to 20 covers 11 to 23: column 10 was dealt with by the last step, and three
    // more lie ahead. From 20 to 10 it covers 7 to 19. With both the same, at 10, it covers 7 to
    // 13.
    Columns(int x, int previousX)
        : first(previousX < x ? previousX + 1 : x - StrokeLead)
        , last(previousX > x ? previousX - 1 : x + StrokeLead)
    {
    }
    bool Contain(int x) const { return x >= first && x <= last; }

    int first;
    int last;
};

// How far the value lies on the way from one end to the other, from 0 to 1. Where all three are the same,
// the share stays what it was.
double ShareBetween(double value, double from, double to, double oldShare)
{
    // Also works when the ends run downwards: 3 on the way from 5 to 1 gives 0.5. If the ends are
    // equal but the value differs, the division gives an infinity, which the clamp turns into 0 or
    // 1. Only 0 / 0 gives NaN, which the clamp would let through.
    const double share = (value - from) / (to - from);
    return std::isnan(share) ? oldShare : std::clamp(share, 0.0, 1.0);
}

// Whether the segment that starts at the first point is drawn as a straight line to the second.
// The type of the first point decides, since a segment belongs to the point it starts at.
bool IsStraight(const NyEnvelope::ControlPoint& from, const NyEnvelope::ControlPoint& to)
{
    using enum NyEnvelope::Type;
    if (from.type == Smooth1 || from.type == Smooth2)
        return false; // their neighbours bend them
    // These types are ruled out by name, so IsLinear alone does not make them straight. Between
    // equal heights they count as straight all the same.
    const bool isStepOrWave = from.type == Stairs || from.type == Pulses || from.type == Sines;
    return from.y == to.y || (from.IsLinear() && !isStepOrWave);
}

// Moves what is dragged by the same way along one axis, until the first point meets the end of the range or a
// point that stays: so a drag beyond them spoils no shape and no neighbour. Whether they went the whole way.
template <class IsDragged>
bool MoveTogether(
    NyEnvelope& envelope, double NyEnvelope::ControlPoint::*coordinate, double way, IsDragged isDragged)
{
    const bool isAlongX = coordinate == &NyEnvelope::ControlPoint::x;
    const NyInterval range =
        isAlongX ? NyInterval{envelope.minX, envelope.maxX} : NyInterval{envelope.minY, envelope.maxY};
    // A locked or fixed point does not move even if it is dragged. Along x it then bounds its
    // neighbours, just like a point that is not dragged.
    const auto moves = [&](const NyEnvelope::ControlPoint& point) {
        return isDragged(point) && !point.isLocked && !(isAlongX ? point.isXFixed : point.isYFixed);
    };
    auto& points = envelope.points;
    // The ways that all moving points can go. Each point narrows them further, so the most
    // hemmed-in one decides for all and the distances between them stay. In a range from 0 to 10,
    // points at 2 and 9 that are to go up by 3 leave 1 as the highest way, so both go up by 1 and
    // the result is false.
    NyInterval ways{-range.Length(), range.Length()};
    for (std::size_t i = 0; i < points.size(); ++i) {
        if (!moves(points[i]))
            continue;
        NyInterval room = range;
        // Only a neighbour that stays is a bound. Two neighbours that both move keep their
        // distance, so they need no check against each other. SmallestGap keeps the points from
        // meeting and so from changing their order.
        if (isAlongX && i > 0 && !moves(points[i - 1]))
            room.low = points[i - 1].x + NyEnvelope::SmallestGap;
        if (isAlongX && i + 1 < points.size() && !moves(points[i + 1]))
            room.high = points[i + 1].x - NyEnvelope::SmallestGap;
        const double place = points[i].*coordinate;
        // Holding the bounds at 0 or beyond keeps standing still among the possible ways. Without
        // it a point that is already outside its room would be pushed even by a drag of length 0.
        ways.low = std::max(ways.low, std::min(room.low - place, 0.0));
        ways.high = std::min(ways.high, std::max(room.high - place, 0.0));
    }
    const double possible = ways.Clamp(way);
    for (NyEnvelope::ControlPoint& point : points) {
        if (moves(point))
            point.*coordinate += possible;
    }
    return possible == way;
}

} // namespace

bool NyEnvelopeGraph::Mouse(NyGraphEditor& editor, const NySystemEvent& event)
{
    const NyPoint pixel = editor.ToLocal(event.position);
    switch (event.kind) {
    case Kind::ButtonDown:
        return OnButtonDown(editor, event, pixel);
    case Kind::ButtonUp:
        return OnButtonUp(editor, event, pixel);
    case Kind::DoubleClick:
        // With Alt a double click is the editor's, which zooms. One on a zoomer is the zoomer's.
        if (!event.IsLeft(Kind::DoubleClick) || event.Holds(NyModifier::Alt)
            || !editor.GetClientRect().Contains(pixel))
            return false;
        OnDoubleClick(editor, pixel);
        return true;
    case Kind::PointerMove:
        OnPointerMove(editor, event, pixel);
        return true;
    case Kind::Wheel:
        return OnWheel(editor, event, pixel);
    case Kind::KeyDown:
    case Kind::KeyUp:
        return OnKey(editor, event);
    default:
        return false;
    }
}

// Drops the drag without EndDrag, so an open rectangle selects nothing. Edits already made stay,
// and are posted now, since the release may never arrive here.
void NyEnvelopeGraph::CaptureLost(NyGraphEditor&)
{
    drag.reset();
    PostPendingChange();
}

bool NyEnvelopeGraph::OnButtonDown(NyGraphEditor& editor, const NySystemEvent& event, NyPoint pixel)
{
    const bool withCtrl = event.Holds(NyModifier::Ctrl);
    if (event.button == NyMouseButton::Right) {
        // A plain right press is left to others; the menu opens on the release, in OnButtonUp.
        if (!withCtrl)
            return false;
        EraseStroke(editor, pixel, pixel.x);
    } else if (event.button == NyMouseButton::Middle) {
        DrawStroke(editor, pixel, pixel.x);
    } else {
        NotifyChange(false);
        // Done before the test of the area, so that a press outside the graph cannot carry on an
        // old drag.
        drag.reset();
        if (!editor.GetLocalRect().Contains(pixel))
            return false;
        // The stroke starts and ends at the same column, so it has no direction, and AddPoint
        // drops no neighbour.
        if (withCtrl || IsInDrawingMode())
            DrawStroke(editor, pixel, pixel.x);
        else
            BeginDrag(pixel, event.Holds(NyModifier::Shift));
        editor.Invalidate();
    }
    // The next move measures its way, or the columns of its stroke, from here.
    previous = pixel;
    return true;
}

bool NyEnvelopeGraph::OnButtonUp(NyGraphEditor& editor, const NySystemEvent& event, NyPoint pixel)
{
    constexpr int AnyKey = NyModifier::Shift | NyModifier::Ctrl | NyModifier::Alt;
    // With a modifier held, the release goes on to the code below. So the end of an erasing stroke
    // with Ctrl posts its change and opens no menu.
    if (event.button == NyMouseButton::Right && !(event.modifiers & AnyKey)) {
        OpenMenuAt(editor, pixel);
        return true;
    }
    const bool endsDrag = drag && event.button == NyMouseButton::Left;
    if (endsDrag) {
        EndDrag(event.Holds(NyModifier::Shift));
        editor.Invalidate();
    }
    // The call has to come first: with endsDrag in front, the short circuit would skip the posting
    // after each drag.
    return PostPendingChange() || endsDrag;
}

// Tries three things in turn: delete the point under the pointer, clear the curvature or smoothing
// there, or add a point.
void NyEnvelopeGraph::OnDoubleClick(NyGraphEditor& editor, NyPoint pixel)
{
    if (DeletePointAt(editor, pixel))
        return;
    editor.Invalidate();
    if (ResetAt(pixel))
        return PostChange();

    NyLockGuard guard(lock);
    envelope->DeselectAll();
    guard.Unlock();
    // The drag has no point yet. AddPoint enters the new one, so the user can pull it along while
    // the button is still down. It must therefore be set before the call. If the envelope is full,
    // AddPoint drops the drag again.
    drag = Drag{Grip::Point};
    previous = pixel;
    AddPoint(editor, pixel);
}

void NyEnvelopeGraph::OnPointerMove(NyGraphEditor& editor, const NySystemEvent& event, NyPoint pixel)
{
    const bool withCtrl = event.Holds(NyModifier::Ctrl);
    // A running drag goes first, so pressing Ctrl in the middle of one does not turn it into a
    // stroke.
    if (drag) {
        if (drag->grip == Grip::Rectangle)
            drag->end = ToPlace(pixel);
        else if (ContinueDrag(editor, pixel, event.Holds(NyModifier::Shift)))
            NotifyChange(true);
        else
            drag.reset();
        editor.Invalidate();
    } else if (editor.IsButtonDown(NyMouseButton::Middle)
        || (editor.IsButtonDown(NyMouseButton::Left) && (withCtrl || IsInDrawingMode()))) {
        // Starting from the previous column covers those that a fast pointer has jumped over
        // between two events.
        DrawStroke(editor, pixel, previous.x);
    } else if (withCtrl && editor.IsButtonDown(NyMouseButton::Right)) {
        EraseStroke(editor, pixel, previous.x);
    }
    // Comes last, since the drags and strokes above still need the old position.
    previous = pixel;
}

bool NyEnvelopeGraph::OnWheel(NyGraphEditor& editor, const NySystemEvent& event, NyPoint pixel)
{
    NyLockGuard guard(lock);
    // False leaves the wheel to others, for instance in drawing mode or over a locked point.
    const int index = IsInDrawingMode() ? NoPoint : HitTestSmoothing(pixel);
    if (index == NoPoint || envelope->points[index].isLocked)
        return false;

    const auto turn = [&](double amount) {
        return std::clamp(amount + event.GetWheelSteps() * SmoothingStep, 0.0, 1.0);
    };
    const ControlPoint& hit = envelope->points[index];
    for (ControlPoint& point : envelope->points) {
        // The wheel turns the point that was hit. If that one is selected, the other selected
        // points turn along with it, each from its own amount.
        if (point.isLocked || (&point != &hit && !(hit.isSelected && point.isSelected)))
            continue;
        point.smoothX1 = turn(point.smoothX1);
        // The right side takes the left amount after its turn, so both are equal from then on.
        // From 0.2 and 0.6, a notch up gives 0.25 on both sides.
        point.smoothX2 = point.hasSymmetricSmoothing ? point.smoothX1 : turn(point.smoothX2);
    }
    guard.Unlock();
    // Posted at once, as a notch has no button release that a pending change could wait for.
    PostChange();
    editor.Invalidate();
    return true;
}

// Delete acts when it is released. Its press is taken too, or both would go to the host.
// Ctrl+A acts on its press as well, since Ctrl is often the first of the two to be let go.
bool NyEnvelopeGraph::OnKey(NyGraphEditor& editor, const NySystemEvent& event)
{
    NyLockGuard guard(lock);
    // The kind is not looked at, so the selection is made on the press and again on the release,
    // which changes nothing more.
    if (event.keyCode == 'A' && event.Holds(NyModifier::Ctrl)) {
        envelope->SelectAll();
        guard.Unlock();
        editor.Invalidate();
        return true;
    }
    // With nothing selected the key is not taken.
    if (event.keyCode != NyKey::Delete || envelope->GetSelectedCount() == 0)
        return false;
    if (event.kind == Kind::KeyUp) {
        envelope->DeleteSelected();
        guard.Unlock();
        // The dragged point may be among those just deleted.
        drag.reset();
        PostChange();
        editor.Invalidate();
    }
    return true;
}

void NyEnvelopeGraph::OpenMenuAt(NyGraphEditor& editor, NyPoint pixel)
{
    bool canInsert = true;
    // Finds the points the menu is for, as ids, because their indices may change while the menu is
    // open. The lock is held only in here and not during the menu. The tests run from the smallest
    // target to the largest: a point, a handle, a smoothing controller, then the curve, which
    // gives both ends of its segment.
    const auto collect = [&]() -> PointList {
        const NyLockGuard guard(lock);
        if (IsInDrawingMode())
            return CollectSelection();
        if (const int i = HitTestPoint(pixel); i != NoPoint) {
            canInsert = false;
            // A selected point stands for the whole selection, any other for itself alone.
            return envelope->points[i].isSelected ? CollectSelection() : PointList{Identify(i)};
        }
        if (const int i = HitTestCurvatureHandle(pixel); i != NoPoint)
            return {Identify(i)};
        if (const int i = HitTestSmoothing(pixel); i != NoPoint)
            return {Identify(i)};
        if (const int i = HitTestCurve(pixel); i != NoPoint)
            return {Identify(i), Identify(i + 1)};
        return CollectSelection();
    };
    const PointList points = collect();
    ShowPointMenu(editor, pixel, points, canInsert);
}

void NyEnvelopeGraph::ShowPointMenu(
    NyGraphEditor& editor, NyPoint pixel, const PointList& points, bool canInsert)
{
    CaptureLost(editor); // the menu gets the release of a button that is still held
    NyEnvelopeGraphMenu(editor, *this, pixel, points, canInsert).ExecuteMenu();
}

// Clears the curvature or the smoothing beneath the pointer. False when there is neither.
bool NyEnvelopeGraph::ResetAt(NyPoint pixel)
{
    // Changes the envelope without telling anyone; OnDoubleClick posts the change after this lock
    // is released.
    const NyLockGuard guard(lock);
    auto& points = envelope->points;
    if (const int i = HitTestCurvatureHandle(pixel); i != NoPoint && !points[i].isLocked) {
        points[i].c = points[i].cx = 0;
        return true;
    }
    if (const int i = HitTestSmoothing(pixel); i != NoPoint && !points[i].isLocked) {
        points[i].smoothX1 = points[i].smoothX2 = 0;
        return true;
    }
    return false;
}

void NyEnvelopeGraph::AddPoint(NyGraphEditor& editor, NyPoint pixel, int direction)
{
    NyLockGuard guard(lock);
    auto& points = envelope->points;
    // At the limit nothing is added. The drag that OnDoubleClick has prepared must go too, as it
    // would have no point.
    if (envelope->Count() >= maximumPoints)
        return drag.reset();

    const Place place = ToSnappedPlace(editor, pixel);
    const int index = envelope->IndexAtX(place.x) + 1;
    // The new point takes its types from the point to its left, whose segment it splits, or from
    // the first point if none is to the left. It is a copy, because the insertion may move the
    // elements of the vector. Curvature and smoothing amounts are not taken over.
    const ControlPoint model = points.empty() ? ControlPoint() : points[std::max(index - 1, 0)];
    points.insert(points.begin() + index,
        {.x = place.x,
            .y = place.y,
            .type = model.type,
            .smoothingType = model.smoothingType,
            .hasSymmetricSmoothing = model.hasSymmetricSmoothing,
            .hasSymmetricRange = model.hasSymmetricRange});
    // Identified before ClampPoints works on the list, so that the point can be found again
    // afterwards by its id.
    const PointId added = Identify(index);
    envelope->ClampPoints();
    // Only a drag still without a point takes the new one; a drag that already has its point keeps
    // it.
    if (drag && drag->point == PointId{})
        drag->point = added;
    if (const int kept = IndexOf(added); kept != NoPoint && direction != 0)
        DropNeedlessNeighbor(kept, direction < 0 ? -1 : 1, pixel);
    guard.Unlock();

    editor.Invalidate();
    NotifyChange(true);
}

// It is needless when it lies on the straight line from the point beyond it to the pointer, and without it
// that line remains.
void NyEnvelopeGraph::DropNeedlessNeighbor(int index, int side, NyPoint pixel)
{
    constexpr double Unseen = 0.5; // pixels
    // Without a point beyond the neighbour there is no line to compare with. If there is one, the
    // neighbour exists too.
    if (index + 2 * side < 0 || index + 2 * side >= envelope->Count())
        return;
    const ControlPoint& added = envelope->points[index];
    const ControlPoint& neighbor = envelope->points[index + side];
    const ControlPoint& beyond = envelope->points[index + 2 * side];
    // Maps a pixel column to the pixel row of the line at that column. With the point beyond at
    // (100, 200) and the pointer at (120, 180), the line passes row 190 at column 110. A neighbour
    // there at row 190.3 is 0.3 off, so it may go.
    const NyPixelScale line{
        {xScale.ToPixel(beyond.x), 1.0 * pixel.x}, {yScale.ToPixel(beyond.y), 1.0 * pixel.y}};
    const double distance = line.ToPixel(xScale.ToPixel(neighbor.x)) - yScale.ToPixel(neighbor.y);
    // Without the neighbour, the segment starts at whichever of the two remaining points is
    // further left, and that one's type shapes it.
    const bool leavesLine = side < 0 ? IsStraight(beyond, added) : IsStraight(added, beyond);
    if (IsErasable(neighbor) && std::abs(distance) <= Unseen && leavesLine)
        envelope->points.erase(envelope->points.begin() + index + side);
}

// False means that nothing was deleted, and lets OnDoubleClick try its next step.
bool NyEnvelopeGraph::DeletePointAt(NyGraphEditor& editor, NyPoint pixel)
{
    NyLockGuard guard(lock);
    const int index = HitTestPoint(pixel);
    if (envelope->Count() <= minimumPoints || index == NoPoint || !IsErasable(envelope->points[index]))
        return false;
    envelope->points.erase(envelope->points.begin() + index);
    envelope->ClampPoints();
    guard.Unlock();

    NotifyChange(true);
    editor.Invalidate();
    return true;
}

void NyEnvelopeGraph::DrawStroke(NyGraphEditor& editor, NyPoint pixel, int previousX)
{
    NyLockGuard guard(lock);
    const bool snaps = envelope->snapToGridX;
    // With snapping, the column goes to its grid line and then one pixel outwards, so that a point
    // on that line is inside. The limits let a stroke beside the range still reach the end points:
    // if maxX is at column 400, a pen resting at 420 gets 400 for both ends instead of 417 and
    // 423.
    const auto fit = [&](int column, int outwards) {
        if (snaps)
            column = RoundToPixel(xScale.ToPixel(PixelToX(editor, column, true))) + outwards;
        return std::max(RoundToPixel(xScale.ToPixel(envelope->minX)),
            std::min(RoundToPixel(xScale.ToPixel(envelope->maxX)), column));
    };
    Columns columns(pixel.x, previousX);
    columns.first = fit(columns.first, -1);
    columns.last = fit(columns.last, 1);
    const auto isTouched = [&](const ControlPoint& point) {
        return columns.Contain(ToPixel({point.x, 0}).x);
    };

    // Without snapping, the stroke clears its way and puts one new point there. With snapping, the
    // points stay and only take the new height.
    std::erase_if(envelope->points,
        [&](const ControlPoint& point) { return !snaps && isTouched(point) && IsErasable(point); });
    // Has to be known before the list is tidied below. A point that was kept carries the stroke,
    // so no new one is needed.
    const bool hasKeptAny = std::ranges::any_of(envelope->points, isTouched);
    const double y = ToSnappedPlace(editor, pixel).y;
    for (ControlPoint& point : envelope->points) {
        if (isTouched(point) && !point.isYFixed)
            point.y = y;
    }
    envelope->ClampPoints();
    envelope->RemoveDuplicatePoints();
    guard.Unlock();

    NotifyChange(true);
    editor.Invalidate();
    // Called after the unlock, as AddPoint takes the lock itself. The sign gives the side the
    // stroke came from: from 10 to 20 it is -10, so the left neighbour is the one that may be
    // dropped.
    if (!hasKeptAny)
        AddPoint(editor, pixel, previousX - pixel.x);
}

void NyEnvelopeGraph::EraseStroke(NyGraphEditor& editor, NyPoint pixel, int previousX)
{
    // At rest on 50, the step back to 49 makes the columns 50 to 53 instead of 47 to 53.
    const Columns columns(pixel.x, previousX == pixel.x ? previousX - 1 : previousX); // at rest, to the right
    NyLockGuard guard(lock);
    const std::size_t erased = std::erase_if(envelope->points, [&](const ControlPoint& point) {
        return columns.Contain(ToPixel({point.x, 0}).x) && IsErasable(point);
    });
    envelope->ClampPoints();
    guard.Unlock();

    if (erased > 0)
        NotifyChange(true);
    editor.Invalidate();
}

void NyEnvelopeGraph::BeginDrag(NyPoint pixel, bool keepSelection)
{
    const NyLockGuard guard(lock);
    const auto [grip, index] = FindGrip(pixel);
    if (grip != Grip::Rectangle) {
        // Taking hold of something leaves the selection as it is.
        drag = Drag{grip, Identify(index)};
        // These two shape a whole segment, so its other end is remembered as well, and
        // ContinueDrag can tell whether the two are still neighbours.
        if (grip == Grip::Line || grip == Grip::Curvature)
            drag->segmentEnd = Identify(index + 1);
        return;
    }
    // The corners are kept as values of the envelope, not as pixels, so they stay right when the
    // view changes.
    drag = Drag{.grip = grip, .start = ToPlace(pixel), .end = ToPlace(pixel)};
    if (!keepSelection)
        envelope->DeselectAll();
}

// False when what was dragged is gone.
bool NyEnvelopeGraph::ContinueDrag(NyGraphEditor& editor, NyPoint pixel, bool finely)
{
    const NyLockGuard guard(lock);
    auto& points = envelope->points;
    // Looked up anew for each move, as the list may have changed since the last one. For a
    // segment, the drag also ends when another point has come between its ends.
    const int index = IndexOf(drag->point);
    if (index == NoPoint || (drag->segmentEnd != PointId{} && IndexOf(drag->segmentEnd) != index + 1))
        return false;

    if (drag->grip == Grip::Curvature)
        DragCurvature(points[index], points[index + 1], pixel);
    else if (drag->grip == Grip::Line)
        DragLine(editor, points[index], points[index + 1], pixel, finely);
    else if (drag->grip == Grip::SmoothingLeft || drag->grip == Grip::SmoothingRight)
        DragSmoothing(index, pixel);
    else if (IsMovable(points[index]))
        DragPoints(editor, points[index], pixel, finely);
    // A point that cannot be moved does not end the drag.
    return true;
}

void NyEnvelopeGraph::DragPoints(NyGraphEditor& editor, ControlPoint& dragged, NyPoint pixel, bool finely)
{
    const NyGraphRange range = GetRange();
    // Shift moves by the way of the pointer and does not snap: 5 pixels in a range of 10 give
    // 0.005. The y difference is turned round because pixels count downwards.
    const Place target = !finely ? ToSnappedPlace(editor, pixel)
                                 : Place{dragged.x + (pixel.x - previous.x) * FineStep * range.x.Length(),
                                     dragged.y + (previous.y - pixel.y) * FineStep * range.y.Length()};
    const auto isDragged = [&](const ControlPoint& point) {
        return &point == &dragged || (drag->grip == Grip::Selection && point.isSelected);
    };
    const auto move = [&](double ControlPoint::*coordinate, double to) {
        // Adding the difference can miss the target by a rounding error. When nothing stood in the
        // way, the exact value is set, so a snapped point lies right on its grid line.
        if (MoveTogether(GetEnvelope(), coordinate, to - dragged.*coordinate, isDragged))
            dragged.*coordinate = to; // to the last digit
    };
    // The point under the pointer leads: if it is fixed along an axis, the rest of the selection
    // does not move along it either.
    if (!dragged.isXFixed)
        move(&ControlPoint::x, target.x);
    if (!dragged.isYFixed)
        move(&ControlPoint::y, target.y);
    envelope->ClampPoints();
}

// A handle on the curve bends it by the way of the pointer; any other goes where the pointer is.
void NyEnvelopeGraph::DragCurvature(ControlPoint& from, const ControlPoint& to, NyPoint pixel) const
{
    const NyEnvelope::TypeProperties& properties = NyEnvelope::PropertiesOf(from.type);
    // On the curve, 20 pixels change the curvature by 0.1. Otherwise the share of the way from
    // start to end is stretched from 0..1 to -1..1, so 0.75 becomes 0.5. The old curvature is
    // shrunk the same way to serve as the old share, which keeps it when pointer and both ends are
    // at one value.
    const auto bend = [&](double& curvature, int way, double pointer, double start, double end) {
        curvature = properties.hasHandleOnCurve
            ? std::clamp(curvature + way * CurvatureStep, -1.0, 1.0)
            : 2 * ShareBetween(pointer, start, end, (curvature + 1) / 2) - 1;
    };
    const NyPoint way = previous - pixel;
    const Place pointer = ToPlace(pixel);
    if (properties.usesCx)
        bend(from.cx, way.x, pointer.x, from.x, to.x);
    // The sign is turned on a rising segment: 10 pixels upwards change c by -0.05 there, and by
    // 0.05 on a falling or level one.
    if (properties.usesC)
        bend(from.c, to.y > from.y ? -way.y : way.y, pointer.y, from.y, to.y);
}

void NyEnvelopeGraph::DragLine(
    NyGraphEditor& editor, ControlPoint& from, ControlPoint& to, NyPoint pixel, bool finely)
{
    // Beside its own segment the curve would never reach the pointer, and the line would run away.
    const Place pointer = ToSnappedPlace(editor, pixel);
    // The way that brings the curve to the pointer: with the curve at 0.4 and the pointer at 0.7,
    // both ends go up by 0.3. An end that is locked or fixed in y stays, and the other moves
    // alone.
    const double way = finely ? (previous.y - pixel.y) * FineStep * GetRange().y.Length()
                              : pointer.y - ComputeValueAt(NyInterval{from.x, to.x}.Clamp(pointer.x));
    MoveTogether(GetEnvelope(), &ControlPoint::y, way,
        [&](const ControlPoint& point) { return &point == &from || &point == &to; });
    envelope->ClampPoints();
}

void NyEnvelopeGraph::DragSmoothing(int index, NyPoint pixel)
{
    ControlPoint& point = envelope->points[index];
    const NyEnvelope::Range range = envelope->GetPointRange(index);
    const bool isLeft = drag->grip == Grip::SmoothingLeft;
    double& amount = isLeft ? point.smoothX1 : point.smoothX2;
    // The amount is the share of the way from the point to the edge of its range on that side:
    // with the point at 5, the edge at 3 and the pointer at 4 it is 0.5. Beyond the edge it stays
    // at 1, and on the wrong side of the point at 0.
    amount = ShareBetween(ToPlace(pixel).x, point.x, isLeft ? range.low : range.high, amount);
    if (point.hasSymmetricSmoothing)
        point.smoothX1 = point.smoothX2 = amount;
}

// Needs a drag to be set. Only the rectangle has work left here, as the other grips have changed
// the envelope with each move.
void NyEnvelopeGraph::EndDrag(bool keepSelection)
{
    if (drag->grip == Grip::Rectangle) {
        const NyLockGuard guard(lock);
        for (ControlPoint& point : envelope->points)
            point.isSelected = (keepSelection && point.isSelected) || drag->Encloses(point);
    }
    drag.reset();
}
