#include "core/Negligible.h"
#include "raster/NyDotQueue.h"
#include "raster/NyRasteriser.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

namespace {

using Wide = std::int64_t;

Wide MultiplyDivide(Wide a, Wide b, Wide divisor)
{
    return static_cast<Wide>(static_cast<__int128>(a) * b / divisor);
}
double MultiplyDivide(double a, double b, double divisor)
{
    return a * b / divisor;
}

template <class T>
struct Segment {
    NyVector2DT<T> from;
    NyVector2DT<T> to;
};

template <class T>
struct Box {
    T left;
    T top;
    T right;
    T bottom;

    enum Side { Left = 1, Right = 2, Above = 4, Below = 8 };
    int SidesOf(const NyVector2DT<T>& point) const
    {
        return (point.x < left ? Left : 0) | (point.x > right ? Right : 0) | (point.y < top ? Above : 0)
            | (point.y > bottom ? Below : 0);
    }
    // False for what is not a number, too.
    bool Holds(const NyVector2DT<T>& point) const
    {
        return left <= point.x && point.x <= right && top <= point.y && point.y <= bottom;
    }
};

// Keeps the part of the segment inside the box, from left to right. False when there is none.
template <class T>
bool ClipSegment(const Box<T>& box, Segment<T>& segment)
{
    auto& [a, b] = segment;
    if (a.x > b.x)
        std::swap(a, b);

    if (box.SidesOf(a) & box.SidesOf(b))
        return false;
    if (box.SidesOf(a) & box.Left) {
        a.y += MultiplyDivide(b.y - a.y, box.left - a.x, b.x - a.x);
        a.x = box.left;
    }
    if (box.SidesOf(b) & box.Right) {
        b.y -= MultiplyDivide(b.y - a.y, b.x - box.right, b.x - a.x);
        b.x = box.right;
    }

    if (box.SidesOf(a) & box.SidesOf(b))
        return false;
    const auto moveTo = [&](T y, NyVector2DT<T>& end) {
        end.x += MultiplyDivide(b.x - a.x, y - end.y, b.y - a.y);
        end.y = y;
    };
    const int sides = box.SidesOf(a) | box.SidesOf(b);
    if (sides & box.Above)
        moveTo(box.top, a.y < box.top ? a : b);
    if (sides & box.Below)
        moveTo(box.bottom, a.y > box.bottom ? a : b);
    return true;
}

// Steps from one end to the other along the longer axis. The pixel nearest to the ideal line and its
// neighbour on the line's side share a coverage of 255.
template <class Plot>
void WalkLine(Wide position, Wide end, Wide side, Wide sideEnd, Plot plot)
{
    const Wide length = std::abs(end - position);
    const Wide rise = 256 * std::abs(sideEnd - side);
    const int step = end < position ? -1 : 1;
    const int sideStep = sideEnd < side ? -1 : 1;

    // How far the ideal line lies beside the pixel, in 256ths: a whole number and a fraction of the length.
    Wide distance = 0;
    Wide fraction = 0;
    for (; position != end; position += step) {
        const int shared = static_cast<int>(distance < 0 && fraction > 0 ? distance + 1 : distance);
        plot(position, side, 255 - std::abs(shared));
        if (shared != 0)
            plot(position, shared > 0 ? side + sideStep : side - sideStep, std::abs(shared));

        distance += rise / length;
        fraction += rise % length;
        if (fraction >= length) {
            fraction -= length;
            ++distance;
        }
        if (distance >= 128) {
            distance -= 256;
            side += sideStep;
        }
    }
    plot(end, sideEnd, 255);
}

template <class Plot>
void DrawLine(const NyRect& clip, NyRasteriser::Point from, NyRasteriser::Point to, Plot plot)
{
    Segment<Wide> line{{from.x, from.y}, {to.x, to.y}};
    if (clip.IsEmpty() || !ClipSegment<Wide>({clip.left, clip.top, clip.right, clip.bottom}, line))
        return;
    const auto& [a, b] = line;
    if (std::abs(b.x - a.x) > std::abs(b.y - a.y))
        WalkLine(a.x, b.x, a.y, b.y, plot);
    else
        WalkLine(a.y, b.y, a.x, b.x, [&](Wide y, Wide x, int coverage) { plot(x, y, coverage); });
}

// Spreads a point over the four pixels around it.
[[gnu::always_inline]] inline void PlotPoint(
    NyDotQueue& dots, double x, double y, NyRasteriser::Point offset = {})
{
    const int left = static_cast<int>(x);
    const int top = static_cast<int>(y);
    const int right = static_cast<int>((x - left) * 255);
    const int low = static_cast<int>((y - top) * 255);
    const auto plot = [&](int pixelX, int pixelY, int weight) {
        if (weight > 0)
            dots.Plot(Wide{pixelX} + offset.x, Wide{pixelY} + offset.y, weight);
    };
    plot(left + 1, top + 1, ((right + 1) * low) >> 8);
    plot(left + 1, top, ((right + 1) * (255 - low)) >> 8);
    plot(left, top + 1, ((256 - right) * low) >> 8);
    plot(left, top, ((256 - right) * (255 - low)) >> 8);
}

} // namespace

void NyRasteriser::Line(Point from, Point to, NyColor color, NyColorOp op)
{
    const NyPixelOperator* pixelOperator = NyPixelOperator::Find(op);
    if (!pixelOperator)
        return;
    NyDotQueue dots(bitmap, clip, *pixelOperator, color);
    DrawLine(clip, from, to, [&](Wide x, Wide y, int coverage) { dots.Plot(x, y, coverage); });
}

void NyRasteriser::LineTo(Point to, NyColor color, NyColorOp op)
{
    if (to == bitmap.currentPoint || !NyPixelOperator::Find(op))
        return;
    Line(bitmap.currentPoint, to, color, op);
    bitmap.currentPoint = to;
}

void NyRasteriser::PolyLine(std::span<const Point> points, NyColor color, NyColorOp op)
{
    if (points.empty() || !NyPixelOperator::Find(op))
        return;
    bitmap.currentPoint = points.front();
    for (const Point& point : points)
        LineTo(point, color, op);
}

void NyRasteriser::DottedLine(Point from, Point to, NyColor evenColor, NyColor oddColor)
{
    const NyPixelOperator& blend = *NyPixelOperator::Find(NyColorOp::Alphablend);
    NyDotQueue even(bitmap, clip, blend, evenColor);
    NyDotQueue odd(bitmap, clip, blend, oddColor);
    DrawLine(clip, from, to, [&](Wide x, Wide y, int) { ((x + y) % 2 == 0 ? even : odd).Plot(x, y, 255); });
}

// The point wanders along the line in steps of one pixel. Adding up the steps, not multiplying, is what makes
// the same line always hit the same pixels.
void NyRasteriser::LineDouble(PointDouble from, PointDouble to, NyColor color, NyColorOp op)
{
    const NyPixelOperator* pixelOperator = NyPixelOperator::Find(op);
    if (!pixelOperator || clip.left >= clip.right || clip.top >= clip.bottom)
        return;

    const Box<double> box{double(clip.left), double(clip.top), double(clip.right), double(clip.bottom)};
    Segment<double> line{from, to};
    if (!ClipSegment(box, line))
        return;
    auto [start, end] = line;
    // An end that is no finite number, or too far away to be cut exactly, has not come to the edge.
    constexpr double Rounding = 1.0 / 256; // shifts no coverage
    const Box<double> reached{
        box.left - Rounding, box.top - Rounding, box.right + Rounding, box.bottom + Rounding};
    if (!reached.Holds(start) || !reached.Holds(end))
        return;

    // Cut to a single point, the right end may lie a rounding error to the left of the other.
    const PointDouble way{std::max(end.x - start.x, 0.0), end.y - start.y};
    const double length = std::sqrt(way.x * way.x + way.y * way.y);
    PointDouble step{1, 0};
    if (length != 0)
        step = {1 / length * way.x, 1 / length * way.y};

    NyDotQueue dots(bitmap, clip, *pixelOperator, color);
    constexpr double SteepStep = 0.001;
    if (std::abs(step.x) >= SteepStep) {
        do {
            PlotPoint(dots, start.x, start.y);
            start = start + step;
        } while (start.x <= end.x);
        return;
    }
    if (end.y < start.y) {
        std::swap(start, end);
        step = {-step.x, -step.y};
    }
    do {
        PlotPoint(dots, start.x, start.y);
        start = start + step;
    } while (start.y <= end.y);
}

void NyRasteriser::LineToDouble(PointDouble to, NyColor color, NyColorOp op)
{
    const PointDouble way = to - bitmap.currentPointDouble;
    const bool isThere = std::abs(way.x) < Negligible && std::abs(way.y) < Negligible;
    if (isThere || !NyPixelOperator::Find(op))
        return;
    LineDouble(bitmap.currentPointDouble, to, color, op);
    bitmap.currentPointDouble = to;
}

// Walks as LineDouble does, but needs no cutting: no piece is wider than a pixel, so one that leaves the
// bitmap may as well end just outside.
void NyRasteriser::Curve(
    int left, std::span<const double> rows, std::span<const Point> offsets, NyColor color, NyColorOp op)
{
    constexpr int Margin = 4; // around the bitmap; it also keeps every point from being negative
    const NyPixelOperator* pixelOperator = NyPixelOperator::Find(op);
    if (!pixelOperator)
        return;
    const auto bounded = [bottom = bitmap.Height() + 2.0 * Margin](
                             double row) { return std::min(bottom, std::max(0.0, row + Margin)); };

    NyDotQueue dots(bitmap, clip, *pixelOperator, color);
    for (int i = 0; i + 1 < std::ssize(rows); ++i) {
        const double start = bounded(rows[i]);
        const double rise = bounded(rows[i + 1]) - start;
        const double length = std::sqrt(1 + rise * rise);
        const double step = 1 / length;
        for (int k = 0; k <= length; ++k) {
            for (const Point& offset : offsets)
                PlotPoint(dots, k * step, start + k * step * rise, {left + i + offset.x, offset.y - Margin});
        }
    }
}
