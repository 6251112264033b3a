#include "raster/NyDotQueue.h"
#include "raster/NyRasteriser.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

// The smoothed edges depend on where a value is rounded to single precision: each conversion to float below
// decides pixels.

namespace {

using Wide = std::int64_t;

// The largest radius whose square fits an int.
constexpr int MaxRadius = 46340;

// The centres of the four corner arcs. Those of a circle fall together.
struct ArcCenters {
    Wide left;
    Wide top;
    Wide right;
    Wide bottom;
};

// Where an arc crosses a column: between the pixels `outer` and `outer` - 1, counted from the centre.
struct ArcCrossing {
    int outer;
    int coverage; // of the outer pixel; the inner one has the rest
};

ArcCrossing CrossingAt(int radius, int column)
{
    const float height = static_cast<float>(std::sqrt(double(radius * radius - column * column)));
    const int outer = static_cast<int>(height + 1.0);
    const float gap = static_cast<float>(outer - double(height));
    return {outer, static_cast<int>(255 - 255 * double(gap))};
}

// From the axes to the diagonals, in all octants at once. No pixel is drawn twice.
void PlotArcs(NyDotQueue& dots, const ArcCenters& centers, int radius)
{
    const auto plotFour = [&](int x, int y, int coverage) {
        dots.Plot(centers.right + x, centers.bottom + y, coverage);
        dots.Plot(centers.right + x, centers.top - y, coverage);
        dots.Plot(centers.left - x, centers.bottom + y, coverage);
        dots.Plot(centers.left - x, centers.top - y, coverage);
    };
    const auto plotEight = [&](int along, int across, int coverage) {
        plotFour(along, across, coverage);
        plotFour(across, along, coverage);
    };
    if (radius == 0)
        return;

    int column = 1;
    ArcCrossing crossing = CrossingAt(radius, column);
    while (crossing.outer > column + 1) {
        plotEight(column, crossing.outer, crossing.coverage);
        plotEight(column, crossing.outer - 1, 255 - crossing.coverage);
        crossing = CrossingAt(radius, ++column);
    }
    if (crossing.outer == column + 1) {
        plotEight(column, crossing.outer, crossing.coverage);
        plotFour(column, column, 255 - crossing.coverage);
    } else {
        plotFour(column, column, crossing.coverage);
    }
}

// Full up to the radius, nothing from one pixel beyond it.
int RimCoverage(int radius, Wide x, Wide y)
{
    const float distance = static_cast<float>(std::sqrt(double(x * x + y * y)));
    const float inside = static_cast<float>(float(radius) - double(distance));
    return static_cast<int>(255 * std::clamp(inside + 1.0, 0.0, 1.0));
}

// Half the width of a disc's row. It is measured half a pixel nearer to the centre.
int DiscHalfWidth(int radius, Wide row)
{
    const double y = std::abs(row) - 0.5;
    const float squared = static_cast<float>(radius * radius - y * y);
    return static_cast<int>(float(std::sqrt(double(squared))) + 0.5);
}

// The same for the corners of a round rectangle, which take in a little more.
int CornerWidth(int radius, int row)
{
    const float y = static_cast<float>(row - 0.5);
    const float ySquared = y * y;
    const float squared = static_cast<float>(radius * radius - double(ySquared));
    return static_cast<int>(float(std::sqrt(double(squared))) + double(0.99F));
}

int LimitRadius(const NyRect& rect, int radius)
{
    const Wide halfWidth = (Wide{rect.right} - rect.left) / 2;
    const Wide halfHeight = (Wide{rect.bottom} - rect.top) / 2;
    const Wide limited = std::min({Wide{radius}, halfWidth, halfHeight, Wide{MaxRadius}});
    return static_cast<int>(std::max<Wide>(limited, -MaxRadius));
}

} // namespace

void NyRasteriser::Circle(Point center, int radius, NyColor color, NyColorOp op)
{
    const Wide x = center.x;
    const Wide y = center.y;
    const NyPixelOperator* pixelOperator = NyPixelOperator::Find(op);
    if (!pixelOperator || std::abs(Wide{radius}) > MaxRadius || x - radius > clip.right
        || x + radius < clip.left || y - radius > clip.bottom || y + radius < clip.top)
        return;

    NyDotQueue dots(bitmap, clip, *pixelOperator, color);
    dots.Plot(x, y + radius, 255);
    dots.Plot(x, y - radius, 255);
    dots.Plot(x + radius, y, 255);
    dots.Plot(x - radius, y, 255);
    PlotArcs(dots, {x, y, x, y}, radius);
}

void NyRasteriser::FillCircle(Point center, int radius, NyColor color, NyColorOp op)
{
    const NyPixelOperator* pixelOperator = NyPixelOperator::Find(op);
    if (!pixelOperator || radius <= 0 || radius > MaxRadius)
        return;

    // From here on all coordinates count from the centre.
    const Wide left = Wide{clip.left} - center.x;
    const Wide right = Wide{clip.right} - center.x;
    const Wide top = std::max<Wide>(-radius, Wide{clip.top} - center.y);
    const Wide bottom = std::min<Wide>(radius, Wide{clip.bottom} - center.y);
    NyDotQueue rim(bitmap, clip, *pixelOperator, color);
    for (Wide y = top; y <= bottom; ++y) {
        const int halfWidth = DiscHalfWidth(radius, y);
        const Wide first = std::max<Wide>(-halfWidth, left);
        const Wide last = std::min<Wide>(halfWidth, right);
        // The first and the last row belong to the rim, and so do both ends of the others.
        const bool isRim = (y == top && y < 0) || y == bottom;
        const Wide step = isRim ? 1 : std::max<Wide>(last - first, 1);
        for (Wide x = first; x <= last; x += step)
            rim.Plot(center.x + x, center.y + y, RimCoverage(radius, x, y));
        if (isRim)
            continue;
        const int row = static_cast<int>(center.y + y);
        FillRectangle(
            {static_cast<int>(center.x + first + 1), row, static_cast<int>(center.x + last - 1), row}, color,
            op);
    }
}

void NyRasteriser::RoundRectangle(const NyRect& rect, int radius, NyColor color, NyColorOp op)
{
    const NyPixelOperator* pixelOperator = NyPixelOperator::Find(op);
    if (!pixelOperator)
        return;

    radius = LimitRadius(rect, radius);
    const ArcCenters centers{Wide{rect.left} + radius, Wide{rect.top} + radius, Wide{rect.right} - radius,
        Wide{rect.bottom} - radius};
    NyDotQueue dots(bitmap, clip, *pixelOperator, color);
    for (const int y : {rect.top, rect.bottom}) {
        const Wide end = std::min<Wide>(centers.right - 1, clip.right);
        for (Wide x = std::max<Wide>(centers.left, clip.left); x <= end; ++x)
            dots.Plot(x, y, 255);
    }
    for (const int x : {rect.left, rect.right}) {
        const Wide end = std::min<Wide>(centers.bottom - 1, clip.bottom);
        for (Wide y = std::max<Wide>(centers.top, clip.top); y <= end; ++y)
            dots.Plot(x, y, 255);
    }
    dots.Plot(centers.right, rect.bottom, 255);
    dots.Plot(centers.right, rect.top, 255);
    dots.Plot(rect.right, centers.bottom, 255);
    dots.Plot(rect.left, centers.bottom, 255);
    PlotArcs(dots, centers, radius);
}

void NyRasteriser::FillRoundRectangle(const NyRect& rect, int radius, NyColor color, NyColorOp op)
{
    const NyPixelOperator* pixelOperator = NyPixelOperator::Find(op);
    if (!pixelOperator || rect.IsEmpty())
        return;

    radius = std::max(0, LimitRadius(rect, radius));
    const int left = rect.left + radius;
    const int right = rect.right - radius;
    FillRectangle({rect.left, rect.top + radius, rect.right, rect.bottom - radius}, color, op);

    NyDotQueue rim(bitmap, clip, *pixelOperator, color);
    const auto fillRow = [&](int y, int distance) {
        if (y < clip.top || y > clip.bottom)
            return;
        const int width = CornerWidth(radius, distance);
        const int full = distance == radius ? 0 : width - 1; // pixels inside the rim
        for (int x = full + 1; x <= width; ++x) {
            const int coverage = RimCoverage(radius, x, distance);
            rim.Plot(left - x, y, coverage);
            rim.Plot(right + x, y, coverage);
        }
        FillRectangle({left - full, y, right + full, y}, color, op);
    };
    for (int distance = 1; distance <= radius; ++distance) {
        fillRow(rect.top + radius - distance, distance);
        fillRow(rect.bottom - radius + distance, distance);
    }
}
