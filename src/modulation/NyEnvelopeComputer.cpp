/*
 * Turns an envelope into a list of items, each a shape evaluated from its own origin, and
 * evaluates them while moving forward through the list. Build lays out the plain segments first;
 * JoinSmoothSegments then fits the smooth ones to the slopes around them, and RoundCorners comes
 * last because it reads the finished segments. GetValue and the renderers share current and lastX
 * and only advance, so a smaller x needs Seek first.
 */
#include "modulation/NyEnvelopeComputer.h"

#include "core/Negligible.h"
#include "core/Rounding.h"

using namespace EnvelopeSegments;

namespace {

using ControlPoint = NyEnvelope::ControlPoint;
using Type = NyEnvelope::Type;

constexpr double Flat = 1e-20;     // a difference in y, or a curvature
constexpr double Narrowest = 1e-8; // of a segment that is more than a jump

// Wider than NyEnvelope::SmallestGap, so points that ClampPoints has pushed just that far apart
// still count as a jump.
bool IsJump(const ControlPoint& from, const ControlPoint& to)
{
    return std::abs(to.x - from.x) <= Narrowest;
}

Polynomial Constant(double y)
{
    return {{y}};
}

Polynomial Quadratic(double y, double width, double height, double c)
{
    return {{y, height / width * (1 - c), height * c / (width * width)}};
}

// Below 0, the curve of the opposite curvature, turned about its middle.
Polynomial FourthOrder(double y, double width, double height, double c)
{
    // With u = t / width this is (1 - c)u + cu^4, and for c <= 0 its counterpart. Halfway, c = 1
    // gives 0.0625 of the height and c = -1 gives 0.9375.
    Polynomial curve = c > 0 ? Polynomial{{y, 1 - c, 0, 0, c}} : Polynomial{{y, 1 - 3 * c, 6 * c, -4 * c, c}};
    double scale = height;
    for (int power = 1; power <= 4; ++power)
        curve.a[power] *= scale /= width;
    return curve;
}

// Slopes that would take it far out of the envelope's range are limited.
Polynomial Cubic(
    const NyEnvelope& envelope, double y, double width, double height, double startSlope, double endSlope)
{
    constexpr double MostRanges = 30; // that a slope climbs across the width
    const double steepest = MostRanges * (envelope.maxY - envelope.minY) / width;
    startSlope = std::clamp(startSlope, -steepest, steepest);
    endSlope = std::clamp(endSlope, -steepest, steepest);
    // Solved so that the curve arrives at y + height with endSlope at t = width.
    const double second = (3 * height - width * (2 * startSlope + endSlope)) / (width * width);
    const double third = (height - width * (width * second + startSlope)) / (width * width * width);
    return {{y, startSlope, second, third}};
}

Shape MakePeriodicShape(const ControlPoint& from, const ControlPoint& to)
{
    const double width = to.x - from.x;
    const int repeats = NyEnvelopeComputer::GetRepeatCount(from.c);
    // The number of repeats does not depend on the sign of c, so here the sign chooses the end to
    // start from.
    const auto [first, second] = from.c >= -Negligible ? std::pair(from.y, to.y) : std::pair(to.y, from.y);
    switch (from.type) {
    case Type::Stairs:
        return repeats > 1 ? Shape(Stairs{from.y, width / repeats, (to.y - from.y) / repeats})
                           : Constant(from.y);
    case Type::Pulses:
        return from.c > Flat ? Pulses{to.y, from.y, width / (2 * repeats)}
                             : Pulses{from.y, to.y, width / (2 * repeats)};
    case Type::Saw:
        return Saw{first, second - first, repeats / width};
    case Type::Triangles:
        return Triangles{first, second - first, (2 * repeats - 1) / width};
    default:
        return Sines{first, second - first, (2 * repeats - 1) / width};
    }
}

// A smooth segment is level until its neighbours are known.
Shape MakeShape(const ControlPoint& from, const ControlPoint& to)
{
    const double width = to.x - from.x;
    const double height = to.y - from.y;
    if (IsJump(from, to) || !NyEnvelope::PropertiesOf(from.type).usesC)
        return Constant(from.y);
    // Relies on the periodic types being last in the enum. It has to come before IsLinear, which
    // is true for a periodic type with c = 0.
    if (from.type >= Type::Stairs)
        return MakePeriodicShape(from, to);
    if (std::abs(height) < Flat)
        return Constant(from.y);
    if (from.IsLinear())
        return Polynomial{{from.y, height / width}};

    switch (from.type) {
    case Type::Mode1:
        return Quadratic(from.y, width, height, from.c);
    case Type::Mode2:
        return FourthOrder(from.y, width, height, from.c);
    case Type::Mode3:
        return Exponencial{from.y, width, height, std::exp(3 * from.c)};
    case Type::Free1:
        return Bezier{from.y, width * (from.cx + 1) / 2, height * (from.c + 1) / 2, width, height};
    default:
        // Opposite curvatures make the second half the first one turned about the middle.
        return Double{FourthOrder(from.y, width / 2, height / 2, from.c),
            FourthOrder(from.y + height / 2, width / 2, height / 2, -from.c), width / 2};
    }
}

// Level at the ends and at the bottom of a valley, else between the slopes towards the neighbours.
double SlopeThrough(const NyEnvelope& envelope, int index)
{
    const ControlPoint& before = envelope.points[std::max(index - 1, 0)];
    const ControlPoint& point = envelope.points[index];
    const ControlPoint& after = envelope.points[std::min(index + 1, envelope.Count() - 1)];
    // At either end of the envelope, point and neighbour are the same one, which IsJump reports as
    // a jump. Points (0, 0), (1, 1) and (3, 0) give the middle one (-0.5 + 1) / 2 = 0.25.
    if (IsJump(before, point) || IsJump(point, after) || point.y - Flat <= std::min(before.y, after.y))
        return 0;
    return ((after.y - point.y) / (after.x - point.x) + (point.y - before.y) / (point.x - before.x)) / 2;
}

} // namespace

double NyEnvelopeComputer::Item::GetValue(double x) const
{
    return std::visit([t = x - origin](const auto& curve) { return curve(t); }, shape);
}

double NyEnvelopeComputer::Item::GetSlope(double x, double offset) const
{
    // A curve without a Slope of its own is sampled at t and t + offset. The sign of the offset
    // picks the side, so that at either end of a segment only its own stretch is used.
    const auto slopeOf = [t = x - origin, offset](const auto& curve) {
        if constexpr (requires { curve.Slope(t); })
            return curve.Slope(t);
        else
            return (curve(t + offset) - curve(t)) / offset;
    };
    return std::visit(slopeOf, shape);
}

int NyEnvelopeComputer::GetRepeatCount(double curvature)
{
    constexpr int MostRepeats = 64;
    // A curvature of 0.5 repeats 16 times. The least is 1, since callers divide by the count.
    return std::max(1, static_cast<int>(RoundHalfUp(MostRepeats * curvature * curvature)));
}

void NyEnvelopeComputer::Reserve(int pointCount)
{
    items.reserve(2 * static_cast<std::size_t>(pointCount) + 1); // a segment and a corner for each
}

// Item i leads to point i, item i + 1 away from it, until corners are put between them.
void NyEnvelopeComputer::Build(const NyEnvelope& envelope)
{
    const auto& points = envelope.points;
    current = 0;
    lastX = minX = envelope.minX;
    maxX = envelope.maxX;
    zeroFrom = Endless;
    items.clear();
    items.push_back(
        {0, Endless, Constant(points.empty() ? (envelope.minY + envelope.maxY) / 2 : points[0].y)});
    if (points.size() < 2)
        return;

    // The last item is endless at each step, so that a failure leaves a curve that can be evaluated.
    for (std::size_t i = 0; i < points.size(); ++i) {
        // Made before the last item is closed, since MakeShape may throw.
        const Shape shape =
            i + 1 < points.size() ? MakeShape(points[i], points[i + 1]) : Constant(points[i].y);
        items.back().end = points[i].x;
        items.push_back({points[i].x, Endless, shape});
    }
    JoinSmoothSegments(envelope);
    RoundCorners(envelope);
}

void NyEnvelopeComputer::JoinSmoothSegments(const NyEnvelope& envelope)
{
    for (int i = 0; i + 1 < envelope.Count(); ++i) {
        const ControlPoint& from = envelope.points[i];
        const ControlPoint& to = envelope.points[i + 1];
        if (IsJump(from, to) || (from.type != Type::Smooth1 && from.type != Type::Smooth2))
            continue;
        // Smooth1 takes the slopes of the items before and after. As the loop goes from left to
        // right, a smooth neighbour before is already a cubic, while one after is still level and
        // gives 0. Smooth2 looks at the points only and does not depend on the order.
        const bool followsCurves = from.type == Type::Smooth1;
        const double startSlope = followsCurves ? items[i].GetSlopeLeft(from.x) : SlopeThrough(envelope, i);
        const double endSlope =
            followsCurves ? items[i + 2].GetSlopeRight(to.x) : SlopeThrough(envelope, i + 1);
        items[i + 1].shape = Cubic(envelope, from.y, to.x - from.x, to.y - from.y, startSlope, endSlope);
    }
}

// From the last point to the first, each item moving once into room at the end: those still to be looked at
// keep their places.
void NyEnvelopeComputer::RoundCorners(const NyEnvelope& envelope)
{
    bool isZeroSoFar = true;
    const auto noteZero = [&](double x, double y) {
        isZeroSoFar = isZeroSoFar && std::abs(y) < Negligible;
        if (isZeroSoFar)
            zeroFrom = x;
    };

    const auto& points = envelope.points;
    // For n points there are n + 1 items; a corner for each makes 2n + 1, the number that Reserve
    // provides for.
    items.resize(items.size() + points.size());
    auto done = items.end();
    for (int i = envelope.Count() - 1; i >= 0; --i) {
        // At most two items are written per point, from the back, so items[i] and items[i + 1] are
        // still unchanged when RoundCorner reads them.
        const Item& leaving = *--done = items[i + 1];
        const ControlPoint& point = points[i];
        if ((i > 0 && IsJump(points[i - 1], point))
            || (i + 1 < envelope.Count() && IsJump(point, points[i + 1])))
            continue;
        noteZero(point.x, point.y);
        if (const std::optional<Item> corner = RoundCorner(envelope, i)) {
            noteZero(corner->end, leaving.GetValue(corner->end));
            // The item that leads to the point now stops where the corner starts. The one that
            // leaves it keeps its origin, so its shape stays in place although it is first used at
            // the corner's end.
            items[i].end = corner->origin;
            *--done = *corner;
        }
    }
    // Closes the gap behind item 0, which never moved: 3 points with one corner use 5 of 7 places.
    items.erase(items.begin() + 1, done);
}

// Nothing when there is nothing to round.
std::optional<NyEnvelopeComputer::Item> NyEnvelopeComputer::RoundCorner(
    const NyEnvelope& envelope, int index) const
{
    constexpr double LeastSmoothing = 1e-5;
    const ControlPoint& point = envelope.points[index];
    if (std::abs(point.smoothX1) < LeastSmoothing && std::abs(point.smoothX2) < LeastSmoothing)
        return std::nullopt;
    const auto [start, end] = envelope.GetSmoothingRange(index);
    const double width = end - start;
    const double startY = items[index].GetValue(start);
    const double height = items[index + 1].GetValue(end) - startY;
    // Equal ends alone do not mean a level curve: both sides of a peak may be at the same height,
    // so the point is compared too.
    if (width <= 0 || (std::abs(height) < Negligible && std::abs(startY - point.y) < Negligible))
        return std::nullopt;

    const double startSlope = items[index].GetSlopeLeft(start);
    const double endSlope = items[index + 1].GetSlopeRight(end);
    // Where the tangents at both ends cross, counted from start. Slopes 1 and -1 over a width of
    // 0.2 with height 0 cross at 0.1. Parallel ones get Endless, which fails the test below and
    // leads to a cubic.
    const double tangentsMeet = std::abs(endSlope - startSlope) < Negligible
        ? Endless
        : (endSlope * width - height) / (endSlope - startSlope);
    const bool isBezier = point.smoothingType == NyEnvelope::Smoothing::Mode1
        && tangentsMeet >= NyEnvelope::SmallestGap && tangentsMeet <= width - NyEnvelope::SmallestGap;

    const Shape shape = isBezier
        ? Shape(Bezier{startY, tangentsMeet, startSlope * tangentsMeet, width, height})
        : Cubic(envelope, startY, width, height, startSlope, endSlope);
    return Item{start, end, shape};
}

void NyEnvelopeComputer::Seek(double x)
{
    if (x >= lastX)
        return;
    // An x equal to an end belongs to the next item, as in Advance.
    while (current > 0 && items[current - 1].end > x)
        --current;
    lastX = x;
}

void NyEnvelopeComputer::Advance(double x)
{
    while (current + 1 < items.size() && x >= items[current].end)
        ++current;
    lastX = x;
}

double NyEnvelopeComputer::GetValue(double x)
{
    Advance(x);
    return items[current].GetValue(x);
}

template <class Value>
void NyEnvelopeComputer::RenderRuns(Value* values, double x, double step, int count)
{
    Advance(x);
    while (count > 0) {
        const Item& item = items[current];
        // The number of values before the item ends: from x = 0 in steps of 0.1 to an end of 0.25
        // there are 3, at 0, 0.1 and 0.2.
        const double reach = std::ceil((item.end - x) / step);
        // Compared as a double, so that the cast below cannot overflow. With step 0, or in the
        // last item, the rest is one run.
        const bool endsItem = current + 1 < items.size() && step > 0 && reach < count;
        const int run = endsItem ? static_cast<int>(std::max(reach, 0.0)) : count;
        const auto render = [=, t = x - item.origin](const auto curve) {
            for (int i = 0; i < run; ++i)
                values[i] = static_cast<Value>(curve(t + i * step));
        };
        std::visit(render, item.shape);

        values += run;
        count -= run;
        x += run * step;
        if (endsItem) {
            // Rounding may leave x just below the end, where the next item does not hold yet.
            x = std::max(x, item.end);
            ++current;
        }
    }
    // One step past the last value, so a block that follows directly needs no Seek.
    lastX = x;
}

void NyEnvelopeComputer::Render(double* values, double x, double step, int count)
{
    RenderRuns(values, x, step, count);
}

void NyEnvelopeComputer::RenderFloat(float* values, double x, double step, int count)
{
    RenderRuns(values, x, step, count);
}
