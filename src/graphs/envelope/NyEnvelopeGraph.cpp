/*
 * Lets the user edit an envelope through its points, curvature handles, smoothing ranges and
 * lines. A pointer position is turned into a grip by a series of hit tests, and the grip also
 * decides the cursor. The hit tests and range queries read the envelope under the lock and call
 * each other while holding it, so the lock has to allow nesting in one thread. Points carry
 * numbers as identities, by which they are found again after their indices have shifted. Changes
 * are posted at once or wait for PostPendingChange, depending on notifiesAtOnce.
 */
#include "graphs/envelope/NyEnvelopeGraph.h"

#include "io/xml/NyXmlItem.h"

namespace {

constexpr const char* UsageLines[]{
    "<control>Left mouse button</control> can be used to select points. If there is a <i>point</i>, you can "
    "move it (or the entire selection) by dragging it. If there is a <i>curvature circle</i>, you can setup "
    "tension by dragging it. If there is a <i>line</i>, you can drag both edge points of it. If there is a "
    "<i>smoothing controller</i>, you can drag its size. Hold <control>Shift</control> to drag more "
    "accurately. Hold <control>Ctrl</control> to create a new point and remove any points above or below.",
    "<control>Left mouse button double click</control> can be used to create a new point. If there is a "
    "<i>point</i>, it will be removed instead. If there is a <i>curvature circle</i>, zero tension will be "
    "set. If there is a <i>smoothing controller</i>, zero size will be set.",
    "<control>Right mouse button</control> shows a context menu relevant to object under the cursor or the "
    "entire selection. Hold <control>Ctrl</control> to create or remove any points above or below.",
    "<control>Middle mouse button</control> drag creates a new point and removes any points above or below. "
    "It is equal to holding Ctrl and dragging using left mouse button.",
    "<control>Mouse wheel</control> over a point modifies its smoothing controller. If the point is "
    "selected, the entire selection is modified.",
    "<control>Ctrl+A</control> selects all points. <control>Delete</control> deletes all selected points.",
};

// How many pixels away the pointer may be.
constexpr int PointReach = 5;
constexpr int HandleReach = 4;
constexpr int CurveReach = 2;

// Tests a square, not a circle: with a reach of 5, an offset of 5 pixels along both axes still
// counts.
bool IsNear(NyPoint a, NyPoint b, int reach)
{
    return std::abs(a.x - b.x) <= reach && std::abs(a.y - b.y) <= reach;
}

// The first match wins, so of several points in reach the one with the lowest index is taken. A
// count of 0 or less gives NoPoint, which covers the Count() - 1 of an empty envelope.
template <class Test>
int FindIndex(int count, Test test)
{
    for (int i = 0; i < count; ++i) {
        if (test(i))
            return i;
    }
    return NyEnvelopeGraph::NoPoint;
}

// To the nearest line of the grid or end of the range; from the very middle, upwards.
double SnapToGrid(NyGraphAxis& axis, const NyInterval& range, double value)
{
    std::vector<double>& grid = axis.gridValues;
    if (grid.empty())
        return value;
    // The first snap adds the shares 0 and 1, which are the ends of the range, and sorts. This
    // leaves at least three entries for the search below. As long as gridPrepared stays true,
    // values added later are neither sorted nor completed with the ends.
    if (!std::exchange(axis.gridPrepared, true)) {
        grid.push_back(0);
        grid.push_back(1);
        std::ranges::sort(grid);
    }
    const double share = range.ShareOf(value);
    // Leaving the first and last entry out of the search keeps both upper[-1] and *upper inside
    // the grid, even for shares below 0 or above 1. With the grid 0, 0.25, 0.5, 1 and a share of
    // 0.3, upper is at 0.5; the distance 0.05 to 0.25 is less than the 0.2 to 0.5, so 0.25 wins.
    const auto upper = std::upper_bound(grid.begin() + 1, grid.end() - 1, share);
    return range.At(share - upper[-1] < *upper - share ? upper[-1] : *upper);
}

// From 3 to 100 units the axis is labeled 1, 2, 3 and so on. Any other count takes the override
// away, so that labels of an earlier envelope do not remain.
void ShowUnits(NyGraphAxis& axis, NyAxisRendererIntegers& renderer, int units)
{
    const bool isShown = units >= 3 && units <= 100;
    if (isShown)
        renderer.SetRange(1, units, 1);
    axis.rendererOverride = isShown ? &renderer : nullptr;
}

} // namespace

// The axes may point to renderers that are members of this graph, so they have to let go before
// these are destroyed. An override that belongs to another graph is left in place.
NyEnvelopeGraph::~NyEnvelopeGraph()
{
    if (viewer && viewer->bottomAxis.rendererOverride == &unitsX)
        viewer->bottomAxis.rendererOverride = nullptr;
    if (viewer && viewer->leftAxis.rendererOverride == &unitsY)
        viewer->leftAxis.rendererOverride = nullptr;
}

void NyEnvelopeGraph::SetEnvelope(NyPointerHolder<NyEnvelope> shownEnvelope)
{
    envelope = std::move(shownEnvelope);
    // A drag in progress belongs to the envelope that has just been given up.
    drag.reset();
    ShowChangedCurve();
}

// Without notifiesAtOnce nothing is posted here; the flag waits for PostPendingChange.
void NyEnvelopeGraph::NotifyChange(bool changed)
{
    if (notifiesAtOnce)
        PostChange();
    else
        isChangePending = changed;
}

void NyEnvelopeGraph::PostChange()
{
    ChangeEvent.Post(this);
    EditedEvent.Post(this);
}

bool NyEnvelopeGraph::PostPendingChange()
{
    // Cleared before posting, so that a listener which calls this method again does not post the
    // same change twice.
    const bool wasPending = std::exchange(isChangePending, false);
    if (wasPending)
        PostChange();
    return wasPending;
}

// Numbers are given on first demand and written into the point. 0 stands for a point without one,
// so the first number handed out is 1.
NyEnvelopeGraph::PointId NyEnvelopeGraph::Identify(int index)
{
    static std::uint64_t lastNumber = 0; // for all graphs, since points travel with copies of their envelope
    std::uint64_t& number = envelope->points[index].mark.number;
    if (number == 0)
        number = ++lastNumber;
    return PointId{number};
}

int NyEnvelopeGraph::IndexIn(const NyEnvelope& curve, PointId id)
{
    // Points without a number carry 0, so an empty id would otherwise find the first of them.
    if (id == PointId{})
        return NoPoint;
    return FindIndex(curve.Count(), [&](int i) { return IdOf(curve.points[i]) == id; });
}

NyEnvelopeGraph::PointList NyEnvelopeGraph::CollectSelection()
{
    // When nothing is selected, the whole envelope counts as the selection. The list holds ids
    // instead of indices, so it stays usable when points are inserted or removed.
    const bool takesAll = envelope->GetSelectedCount() == 0;
    PointList selection;
    for (int i = 0; i < envelope->Count(); ++i) {
        if (takesAll || envelope->points[i].isSelected)
            selection.push_back(Identify(i));
    }
    return selection;
}

int NyEnvelopeGraph::HitTestPoint(NyPoint pixel) const
{
    const NyLockGuard guard(lock);
    return FindIndex(envelope->Count(), [&](int i) {
        return IsNear(ToPixel({envelope->points[i].x, envelope->points[i].y}), pixel, PointReach);
    });
}

int NyEnvelopeGraph::HitTestCurvatureHandle(NyPoint pixel)
{
    const NyLockGuard guard(lock);
    computer.Build(GetEnvelope());
    // A handle belongs to the segment that starts at its point. The last point starts none and is
    // left out, since HandleOf reads the next point as well.
    return FindIndex(envelope->Count() - 1, [&](int i) {
        return HasCurvatureHandle(envelope->points[i])
            && IsNear(ToPixel(HandleOf(GetEnvelope(), computer, i)), pixel, HandleReach);
    });
}

int NyEnvelopeGraph::HitTestCurve(NyPoint pixel)
{
    const NyLockGuard guard(lock);
    const double x = xScale.ToValue(pixel.x);
    // Only the vertical distance in the pointer's own column counts, so a steep stretch of the
    // curve leaves less room to either side than a flat one.
    if (std::abs(ToPixel({x, ComputeValueAt(x)}).y - pixel.y) > CurveReach)
        return NoPoint;
    const int index = envelope->IndexAtX(x);
    // The last point starts no segment. FindGrip relies on this when it looks at the point after
    // the index.
    return index + 1 < envelope->Count() ? index : NoPoint;
}

int NyEnvelopeGraph::HitTestSmoothing(NyPoint pixel) const
{
    const NyLockGuard guard(lock);
    if (envelope->Count() < 2)
        return NoPoint;
    return FindIndex(envelope->Count(), [&](int i) {
        const NyPoint middle = ToPixel({envelope->points[i].x, envelope->points[i].y});
        const NyEnvelope::Range range = envelope->GetSmoothingRange(i);
        // The range is widened to at least SmoothingReach on either side of the point, so that a
        // smoothing of size zero can still be grabbed and dragged open.
        const int left = std::min(TruncateToPixel(xScale.ToPixel(range.low)), middle.x - SmoothingReach);
        const int right = std::max(TruncateToPixel(xScale.ToPixel(range.high)), middle.x + SmoothingReach);
        return std::abs(middle.y - pixel.y) <= PointReach && pixel.x >= left && pixel.x <= right;
    });
}

NyVector2DT<double> NyEnvelopeGraph::GetCurvatureHandle(int index)
{
    const NyLockGuard guard(lock);
    computer.Build(GetEnvelope());
    return HandleOf(GetEnvelope(), computer, index);
}

double NyEnvelopeGraph::PixelToX(NyGraphEditor& editor, int pixel, bool snap) const
{
    const double x = xScale.ToValue(pixel);
    return snap ? SnapToGrid(editor.bottomAxis, GetRange().x, x) : x;
}

double NyEnvelopeGraph::PixelToY(NyGraphEditor& editor, int pixel, bool snap) const
{
    const double y = yScale.ToValue(pixel);
    return snap ? SnapToGrid(editor.leftAxis, GetRange().y, y) : y;
}

NyGraphRange NyEnvelopeGraph::GetRange() const
{
    const NyLockGuard guard(lock);
    return {{envelope->minX, envelope->maxX}, {envelope->minY, envelope->maxY}};
}

void NyEnvelopeGraph::UpdateView(NyGraphEditor& editor)
{
    NyGraphWithRanges::UpdateView(editor);
    // ShowChangedCurve and the destructor reach the editor through this.
    viewer = &editor;

    // Both unit counts are copied in one go and the lock is released before the axes are touched,
    // which keeps it held no longer than the reading takes.
    NyLockGuard guard(lock);
    const NyVector2DT<int> units{envelope->overrideUnitsX, envelope->overrideUnitsY};
    guard.Unlock();
    ShowUnits(editor.bottomAxis, unitsX, units.x);
    ShowUnits(editor.leftAxis, unitsY, units.y);
}

std::optional<NyStdCursor> NyEnvelopeGraph::GetCursor(NyGraphEditor&, NyPoint pixel)
{
    // A running drag decides first, so the cursor does not change when the pointer leaves the
    // dragged object or a modifier key is pressed.
    if (drag)
        return CursorOf(drag->grip);

    const std::uint8_t held = GetInputModifiers();
    if (held & NyModifier::Alt)
        return std::nullopt;
    if (IsInDrawingMode())
        return NyStdCursor::Pen;
    // Ctrl brings the pen only where nothing was hit; over a point, handle or line the cursor of
    // that grip stays.
    const Grip grip = FindGrip(pixel).grip;
    return grip == Grip::Rectangle && (held & NyModifier::Ctrl) ? NyStdCursor::Pen : CursorOf(grip);
}

void NyEnvelopeGraph::HelpText(NyXmlItem& description) const
{
    for (const char* const line : UsageLines)
        description.AddSubItem("controlitem").text = Translate(NyString::FromConstant(line));
}

bool NyEnvelopeGraph::Store(NyXmlItem& element) const
{
    CopyEnvelope().Store({true, element});
    return true;
}

void NyEnvelopeGraph::Load(const NyXmlItem& element)
{
    ReplaceEnvelope(ReadEnvelope(element));
}

// Ranges and units may be new too.
void NyEnvelopeGraph::ShowChangedCurve()
{
    if (NyGraphEditor* const editor = viewer.Get()) {
        UpdateView(*editor);
        editor->Invalidate();
    }
}

bool NyEnvelopeGraph::Drag::Encloses(const ControlPoint& candidate) const
{
    // The rectangle may be drawn in any direction: with a start at 5 and an end at 2, a value of 3
    // lies inside. Values exactly on the edge count too.
    const auto isBetween = [](double value, double a, double b) {
        return value >= std::min(a, b) && value <= std::max(a, b);
    };
    return grip == Grip::Rectangle && isBetween(candidate.x, start.x, end.x)
        && isBetween(candidate.y, start.y, end.y);
}

NyStdCursor NyEnvelopeGraph::CursorOf(Grip grip)
{
    // There is no default case, so that compilers can warn when a new grip is missing here.
    switch (grip) {
    case Grip::Rectangle:
        break;
    case Grip::Point:
    case Grip::Selection:
        return NyStdCursor::Move;
    case Grip::Curvature:
        return NyStdCursor::Link;
    case Grip::Line:
        return NyStdCursor::ArrowUpDown;
    case Grip::SmoothingLeft:
    case Grip::SmoothingRight:
        return NyStdCursor::ArrowLeftRight;
    }
    return NyStdCursor::Arrow;
}

bool NyEnvelopeGraph::IsMovable(const ControlPoint& point)
{
    // A point fixed along one axis only still moves along the other.
    return !point.isLocked && !(point.isXFixed && point.isYFixed);
}

bool NyEnvelopeGraph::HasCurvatureHandle(const ControlPoint& point)
{
    const NyEnvelope::TypeProperties& properties = NyEnvelope::PropertiesOf(point.type);
    return properties.usesC || properties.usesCx;
}

// The caller has to build values from this same curve beforehand, and index must not be that of
// the last point, because the point after it is read.
NyEnvelopeGraph::Place NyEnvelopeGraph::HandleOf(
    const NyEnvelope& curve, NyEnvelopeComputer& values, int index)
{
    constexpr double Upright = 0.00001; // the width of a segment that is as good as vertical
    const ControlPoint& from = curve.points[index];
    const ControlPoint& to = curve.points[index + 1];
    // Here cx and c, from -1 to 1, place the handle in the box between both points: -1 is at the
    // first, 0 in the middle, 1 at the second. With heights of 2 and 4 and a c of 0.5, the share
    // is 0.75 and the handle lies at 3.5.
    if (!NyEnvelope::PropertiesOf(from.type).hasHandleOnCurve)
        return {std::lerp(from.x, to.x, (1 + from.cx) / 2), std::lerp(from.y, to.y, (1 + from.c) / 2)};
    // A nearly vertical segment runs through many heights at almost the same x, so the middle of
    // both ends is taken instead of a value of the curve.
    if (std::abs(to.x - from.x) < Upright)
        return {from.x, (from.y + to.y) / 2};
    const double x = (from.x + to.x) / 2;
    values.Seek(x);
    return {x, values.GetValue(x)};
}

NyPoint NyEnvelopeGraph::ToPixel(Place place) const
{
    return {TruncateToPixel(xScale.ToPixel(place.x)), TruncateToPixel(yScale.ToPixel(place.y))};
}

// Snapped along the axes for which the envelope asks for it. Under the lock.
NyEnvelopeGraph::Place NyEnvelopeGraph::ToSnappedPlace(NyGraphEditor& editor, NyPoint pixel) const
{
    return {
        PixelToX(editor, pixel.x, envelope->snapToGridX), PixelToY(editor, pixel.y, envelope->snapToGridY)};
}

// Under the lock.
double NyEnvelopeGraph::ComputeValueAt(double x)
{
    // Built again for each query, since the envelope may have changed since the last one.
    computer.Build(GetEnvelope());
    return computer.GetValue(x);
}

bool NyEnvelopeGraph::IsInDrawingMode() const
{
    const NyLockGuard guard(lock);
    return envelope->drawingMode != 0;
}

// What may not be changed is passed over.
NyEnvelopeGraph::Hit NyEnvelopeGraph::FindGrip(NyPoint pixel)
{
    const NyLockGuard guard(lock);
    const auto& points = envelope->points;
    const auto isFree = [&](int index) { return index != NoPoint && !points[index].isLocked; };

    // Points are tested first: they lie on the curve and within their own smoothing range, so a
    // later test would take the pointer away from them. A point that cannot move falls through to
    // the other tests. A point that is the only one selected is dragged as a single point.
    if (const int i = HitTestPoint(pixel); i != NoPoint && IsMovable(points[i]))
        return {points[i].isSelected && envelope->GetSelectedCount() > 1 ? Grip::Selection : Grip::Point, i};
    if (const int i = HitTestCurvatureHandle(pixel); isFree(i))
        return {Grip::Curvature, i};
    // Only the column matters for the side, hence the arbitrary height of 0. The column of the
    // point itself counts as right.
    if (const int i = HitTestSmoothing(pixel); isFree(i))
        return {pixel.x < ToPixel({points[i].x, 0}).x ? Grip::SmoothingLeft : Grip::SmoothingRight, i};
    // Dragging a line moves both of its points, so one locked end is enough to rule it out. The
    // order of the checks matters: i + 1 is looked at only when i is a real index.
    if (const int i = HitTestCurve(pixel); isFree(i) && isFree(i + 1))
        return {Grip::Line, i};
    return {Grip::Rectangle, NoPoint};
}
