/*
 * Keeps the control points of a curve in order and within its range, answers which point or
 * stretch of the x axis belongs to an x, and moves it all to and from XML. Loading replaces the
 * points and ends in ClampPoints, because the lookups and NyEnvelopeComputer take ascending x for
 * granted. The points are public, so code that edits them has to restore that order itself.
 * GetSmoothingRange builds on GetPointRange and tells the computer where a rounded corner starts
 * and ends.
 */
#include "modulation/NyEnvelope.h"

#include "core/Negligible.h"
#include "core/NyException.h"
#include "io/xml/NyXmlItem.h"
#include "modulation/NyEnvelopeComputer.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <tuple>

namespace {

using ControlPoint = NyEnvelope::ControlPoint;

constexpr double Farthest = 1e30; // of a stored coordinate, so that what is computed from it stays a number

constexpr const char* SmoothDescription =
    "Fast, no curvature, provides smooth connection between neighboring segments.";
// Indexed by the number of the type, so the rows follow the order of the enum. IsLinear and the
// computer's MakeShape decide by the first two columns.
constexpr NyEnvelope::TypeProperties Types[NyEnvelope::TypeCount]{
    {false, true, true, "Fastest, minimal curvature freedom."},
    {false, true, true, "Fast, average curvature freedom."},
    {false, true, true, "Very slow, very high curvature freedom."},
    {true, true, false, "Normal speed, curvature adjustable in both axes."},
    {false, true, true, "Double curved shape."},
    {false, false, true, SmoothDescription},
    {false, false, true, SmoothDescription},
    {false, true, false, "Stairs-like image, curvature controls number of stairs."},
    {false, true, false, "Pulses, curvature controls number of pulses."},
    {false, true, false, "Saw, curvature controls number of saw teeth."},
    {false, true, false, "Triangles, curvature controls number of triangles."},
    {false, true, false, "Sines, curvature controls number of waves."},
};

// The bits of the attribute "Flags".
constexpr std::pair<bool ControlPoint::*, int> FlagBits[]{{&ControlPoint::isXFixed, 1},
    {&ControlPoint::isYFixed, 2}, {&ControlPoint::hasSymmetricSmoothing, 4},
    {&ControlPoint::hasSymmetricRange, 8}, {&ControlPoint::isSelected, 16}, {&ControlPoint::isLocked, 64}};

void SaveFlags(const ControlPoint& point, NyXmlItem& item)
{
    // A selected point fixed in x gives 1 + 16 = 17. Bit 32 has no flag here, so it is not
    // written.
    int bits = 0;
    for (const auto& [flag, bit] : FlagBits)
        bits |= point.*flag ? bit : 0;
    item.SetAttribute("Flags", bits);
}

// The older attribute "fixed" knows nothing of smoothing.
void LoadFlags(ControlPoint& point, const NyXmlItem& item)
{
    const bool isOld = !item.HasAttribute("Flags");
    const std::int64_t bits = NyStringUtils::TextToInt64(item.GetAttribute(isOld ? "fixed" : "Flags", {}));
    for (const auto& [flag, bit] : FlagBits)
        point.*flag = (bits & bit) != 0;
    if (isOld)
        point.hasSymmetricSmoothing = point.hasSymmetricRange = true;
}

template <class Enum>
void StoreWord(const NyStoreContext& context, const NyString& key, Enum& value, Enum usual)
{
    // The usual value is left out when storing and filled in when loading, so both directions must
    // pass the same one. GetCachedAttribute takes no key and has to follow HasAttribute directly.
    if (!context.isStoring)
        value = context.item.HasAttribute(key) ? ParseIdentifier<Enum>(context.GetCachedAttribute()) : usual;
    else if (value != usual)
        context.item.SetAttribute(key, GetIdentifier(value));
}

void StoreRanges(const NyStoreContext& context, NyEnvelope& envelope)
{
    context.StoreNumber("MinX", envelope.minX, -Farthest, Farthest, 0);
    context.StoreNumber("MinY", envelope.minY, -Farthest, Farthest, 0);
    context.StoreNumber("MaxX", envelope.maxX, -Farthest, Farthest, 1);
    context.StoreNumber("MaxY", envelope.maxY, -Farthest, Farthest, 1);
    if (context.isStoring)
        return;
    // The limits are loaded one by one, so they can contradict each other: a lone MinX of 2 meets
    // the default MaxX of 1, and both go back to 0 and 1.
    if (envelope.minX >= envelope.maxX)
        std::tie(envelope.minX, envelope.maxX) = std::pair(0, 1);
    if (envelope.minY >= envelope.maxY)
        std::tie(envelope.minY, envelope.maxY) = std::pair(0, 1);
}

} // namespace

const NyEnvelope::TypeProperties& NyEnvelope::PropertiesOf(Type type)
{
    if (type < Type::Mode1 || type > Type::Sines)
        throw NyException("Invalid control point type.");
    return Types[static_cast<int>(type)];
}

bool NyEnvelope::ControlPoint::IsLinear() const
{
    // A curvature that the type does not use is ignored. The smooth types use none and so count as
    // linear, as does a periodic type with c at 0; MakeShape sorts out both before it asks.
    constexpr double Straight = 1e-20;
    const TypeProperties& properties = PropertiesOf(type);
    return (!properties.usesCx || std::abs(cx) < Straight) && (!properties.usesC || std::abs(c) < Straight);
}

void NyEnvelope::ControlPoint::Store(const NyStoreContext& context)
{
    context.StoreNumber("x", x, -Farthest, Farthest, 0);
    context.StoreNumber("y", y, -Farthest, Farthest, 0);
    context.StoreNumber("c", c, -1, 1, 0);
    context.StoreNumber("cx", cx, -1, 1, 0);
    // Needs c, which is therefore loaded first: without a stored type, c = 0 means Mode2 and c =
    // 0.5 means Mode3.
    StoreWord(context, "Type", type, std::abs(c) < Negligible ? Type::Mode2 : Type::Mode3);
    if (context.isStoring)
        SaveFlags(*this, context.item);
    else
        LoadFlags(*this, context.item);
    StoreWord(context, "SmoothingType", smoothingType, Smoothing::Mode1);
    context.StoreNumber("SmoothX1", smoothX1, 0, 1, 0);
    if (hasSymmetricSmoothing)
        smoothX2 = smoothX1;
    else
        context.StoreNumber("SmoothX2", smoothX2, 0, 1, 0);
}

void NyEnvelope::AddEndPoints(double startY, double endY)
{
    points.push_back({.x = minX, .y = startY, .isXFixed = true});
    points.push_back({.x = maxX, .y = endY, .isXFixed = true});
}

void NyEnvelope::ClampPoints()
{
    for (ControlPoint& point : points) {
        // Unlike std::clamp, this is defined for a reversed range too, where it yields the
        // minimum.
        point.x = std::max(std::min(point.x, maxX), minX);
        point.y = std::max(std::min(point.y, maxY), minY);
    }
    const bool wasInOrder = std::ranges::is_sorted(points, {}, &ControlPoint::x);

    int kept = 0;
    for (int i = 0; i < Count(); ++i) {
        ControlPoint point = points[i];
        // Points that are fixed in x or locked stay, the others give way. A free point at 0 after
        // a fixed one at 0 goes to 1e-10; a free one at 1 before a fixed one at 1 goes to 1 -
        // 1e-10.
        if (!point.isXFixed && !point.isLocked) {
            if (kept > 0 && points[kept - 1].x >= point.x)
                point.x = points[kept - 1].x + SmallestGap;
            else if (i + 1 < Count() && point.x >= points[i + 1].x)
                point.x = points[i + 1].x - SmallestGap;
        }
        // After a fixed point at maxX = 1, a free one would go to 1 + 1e-10 and is dropped here.
        if (point.x >= minX && point.x <= maxX)
            points[kept++] = point;
    }
    points.resize(static_cast<std::size_t>(kept));

    if (!wasInOrder || !std::ranges::is_sorted(points, {}, &ControlPoint::x))
        SortPoints();
}

// Of points with one x, those that cannot move at all come first.
void NyEnvelope::SortPoints()
{
    // Stable, because points of one x form a jump and their order is its direction: y 0 before y 1
    // rises.
    std::ranges::stable_sort(points, {},
        [](const ControlPoint& point) { return std::pair(point.x, !(point.isXFixed && point.isYFixed)); });
}

void NyEnvelope::RemoveDuplicatePoints()
{
    // Compares neighbours only, so the points must be sorted. Both coordinates have to agree, or
    // the two ends of a jump would be merged.
    const auto duplicates = std::ranges::unique(points, [](const ControlPoint& a, const ControlPoint& b) {
        return std::abs(a.x - b.x) < Negligible && std::abs(a.y - b.y) < Negligible;
    });
    points.erase(duplicates.begin(), duplicates.end());
}

int NyEnvelope::IndexAtX(double x) const
{
    const auto beyond = std::ranges::find_if(points, [x](const ControlPoint& point) { return point.x > x; });
    return static_cast<int>(beyond - points.begin()) - 1;
}

int NyEnvelope::FindSegment(double x) const
{
    const int index = IndexAtX(x);
    // With points at 0, 0.5 and 1, x = 0.7 gives 1 and x = 1 gives 3. Without points, IndexAtX
    // gives -1, which equals Count() - 1, and the result is 0.
    return index == Count() - 1 ? Count() : index;
}

NyEnvelope::Range NyEnvelope::GetPointRange(int index) const
{
    const ControlPoint& point = points[index];
    const bool isFirst = index == 0;
    const bool isLast = index == Count() - 1;
    // Half the way to each neighbour, so that the ranges of two points meet but do not overlap. A
    // missing neighbour counts as endlessly far, which leaves the decision to the other one. For
    // points at 0, 0.2 and 1, the middle one gets 0.1 to 0.3 if symmetric, else 0.1 to 0.6.
    const double left = isFirst ? NyEnvelopeComputer::Endless : (point.x - points[index - 1].x) / 2;
    const double right = isLast ? NyEnvelopeComputer::Endless : (points[index + 1].x - point.x) / 2;
    if (!point.hasSymmetricRange && !isFirst && !isLast)
        return {point.x - left, point.x + right};
    const double nearer = std::min(left, right);
    return {point.x - nearer, point.x + nearer};
}

NyEnvelope::Range NyEnvelope::GetSmoothingRange(int index) const
{
    const ControlPoint& point = points[index];
    const Range range = GetPointRange(index);
    // Smoothing 0 yields the point itself and 1 the whole range; 0.5 from x = 0.2 towards 0.1
    // yields 0.15.
    return {std::lerp(point.x, range.low, point.smoothX1),
        std::lerp(point.x, range.high, point.hasSymmetricSmoothing ? point.smoothX1 : point.smoothX2)};
}

double NyEnvelope::GetValueAt(double x) const
{
    return NyEnvelopeComputer(*this).GetValue(x);
}

int NyEnvelope::GetSelectedCount() const
{
    return static_cast<int>(std::ranges::count(points, true, &ControlPoint::isSelected));
}

void NyEnvelope::SelectAll()
{
    for (ControlPoint& point : points)
        point.isSelected = true;
}

void NyEnvelope::DeselectAll()
{
    for (ControlPoint& point : points)
        point.isSelected = false;
}

void NyEnvelope::DeleteSelected()
{
    std::erase_if(points, [](const ControlPoint& point) { return point.isSelected && point.IsDeletable(); });
}

void NyEnvelope::Store(const NyStoreContext& context)
{
    using Limits = std::numeric_limits<int>;
    context.StoreNumber("DrawingMode", drawingMode, 0, 255, 0);
    context.StoreSwitch("SnapToGridX", snapToGridX, false);
    context.StoreSwitch("SnapToGridY", snapToGridY, false);
    context.StoreNumber("OverrideUnitsX", overrideUnitsX, Limits::min(), Limits::max(), 0);
    context.StoreNumber("OverrideUnitsY", overrideUnitsY, Limits::min(), Limits::max(), 0);
    if (storeRanges)
        StoreRanges(context, *this);

    if (context.isStoring) {
        // Otherwise saving twice into one item would double the points.
        context.item.DeleteSubItemsNamed("Point");
        for (ControlPoint& point : points)
            point.Store({true, context.item.AddSubItem("Point")});
        return;
    }
    points.clear();
    for (NyXmlItemIterator items(context.item, "Point"); NyXmlItem* const item = items.Next();)
        points.emplace_back().Store({false, *item});
    // Comes after the ranges, to which it clamps: a point's own Store limits the coordinates only
    // to Farthest.
    ClampPoints();
}
