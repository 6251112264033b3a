#include "core/containers/NyList.h"
#include "raster/NyRasteriser.h"

#include <algorithm>

namespace {

// A side of the polygon that crosses rows, from its upper end to its lower one.
struct Edge {
    NyRasteriser::Point top;
    NyRasteriser::Point bottom;
    int turn;    // 1 where the outline runs down, -1 where it runs up
    int joint;   // the column from which the outline came to the upper end
    int lastRow; // the row of the lower end, unless the edge that goes on from there has it
};

// What an edge covers of a row.
struct Crossing {
    int first;
    int last;
    int turn;
};

// Where the outline goes on in the same direction, both edges cross the row between them as one.
void Join(Edge& edge, Edge& next)
{
    if (edge.turn != next.turn)
        return;
    Edge& upper = edge.turn > 0 ? edge : next;
    Edge& lower = edge.turn > 0 ? next : edge;
    --upper.lastRow;
    lower.joint = upper.bottom.x;
}

NyList<Edge> MakeEdges(std::span<const NyRasteriser::Point> points)
{
    NyList<Edge> edges;
    if (points.empty())
        return edges;
    edges.Reserve(static_cast<int>(points.size()));
    NyRasteriser::Point previous = points.back();
    for (const NyRasteriser::Point& point : points) {
        if (previous.y < point.y)
            edges.Append({previous, point, 1, previous.x, point.y});
        else if (previous.y > point.y)
            edges.Append({point, previous, -1, point.x, previous.y});
        previous = point;
    }
    for (int i = 0; i < edges.Count(); ++i)
        Join(edges[i], edges[(i + 1) % edges.Count()]);
    return edges;
}

// From the upper end afresh for each row, so that no rounding adds up.
int ColumnAt(const Edge& edge, int y)
{
    const std::int64_t width = std::int64_t{edge.bottom.x} - edge.top.x;
    const std::int64_t height = std::int64_t{edge.bottom.y} - edge.top.y;
    const std::int64_t way = std::int64_t{y} - edge.top.y;
    return static_cast<int>(edge.top.x + static_cast<__int128>(width) * way / height);
}

// From left to right.
NyList<Crossing> FindCrossings(const NyList<Edge>& edges, int y)
{
    NyList<Crossing> crossings;
    for (const Edge& edge : edges) {
        if (y < edge.top.y || y > edge.lastRow)
            continue;
        const int x = ColumnAt(edge, y);
        const int from = y == edge.top.y ? edge.joint : x;
        crossings.Append({std::min(x, from), std::max(x, from), edge.turn});
    }
    std::ranges::sort(crossings, {}, &Crossing::first);
    return crossings;
}

// Calls paint(first, last) for each span of a row. The outline belongs to the polygon, and so does what it
// goes around more often in one direction than in the other. No pixel is painted twice.
template <class Paint>
void ForEachSpan(const NyList<Crossing>& crossings, Paint paint)
{
    int windings = 0;
    int first = crossings[0].first;
    int last = first;
    for (const Crossing& crossing : crossings) {
        if (windings == 0 && crossing.first > last) {
            paint(first, last);
            first = crossing.first;
        }
        last = std::max(last, crossing.last);
        windings += crossing.turn;
    }
    paint(first, last);
}

} // namespace

void NyRasteriser::FillPolygon(std::span<const Point> points, NyColor color, NyColorOp op)
{
    const NyList<Edge> edges = MakeEdges(points);
    if (edges.IsEmpty())
        return;
    const auto [highest, lowest] = std::ranges::minmax(points, {}, &Point::y);
    const int end = std::min(lowest.y, clip.bottom);
    for (int y = std::max(highest.y, clip.top); y <= end; ++y)
        ForEachSpan(FindCrossings(edges, y), [&](int first, int last) { HLine(first, y, last, color, op); });
}
