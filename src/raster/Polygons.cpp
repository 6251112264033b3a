#include "core/NyList.h"
#include "raster/NyRasteriser.h"

#include <algorithm>

namespace {

// A side of the polygon that crosses rows, from its upper end to its lower one.
struct Edge {
    int x; // on the current row
    NyRasteriser::Point top;
    NyRasteriser::Point bottom;
    bool runsDown; // whether the outline does, here
};

NyList<Edge> MakeEdges(std::span<const NyRasteriser::Point> points)
{
    NyList<Edge> edges;
    if (points.empty())
        return edges;
    edges.Reserve(static_cast<int>(points.size()));
    NyRasteriser::Point previous = points.back();
    for (const NyRasteriser::Point& point : points) {
        if (previous.y < point.y)
            edges.Append({previous.x, previous, point, true});
        else if (previous.y > point.y)
            edges.Append({point.x, point, previous, false});
        previous = point;
    }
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

// From the top, then from the left. Edges that leave the same corner lie as they do on the next row.
bool StartsBefore(const Edge& a, const Edge& b)
{
    if (a.top != b.top)
        return a.top.y != b.top.y ? a.top.y < b.top.y : a.top.x < b.top.x;
    const auto slope = [](const Edge& edge) {
        return (double(edge.bottom.x) - edge.top.x) / (double(edge.bottom.y) - edge.top.y);
    };
    return slope(a) < slope(b);
}

// The last edge of the span that begins with the given one. Edges that run the other way close a span; where
// two of them meet in a corner, both belong to it. Two that meet and part again in one place do not count.
int FindSpanEnd(const NyList<Edge>& edges, int first)
{
    const int count = edges.Count();
    const auto closes = [&](int i) { return edges[i].runsDown != edges[first].runsDown; };
    int last = first + 1;
    while (last < count) {
        if (last + 1 < count && edges[last].x == edges[last + 1].x
            && edges[last].runsDown != edges[last + 1].runsDown)
            last += 2;
        else if (closes(last))
            break;
        else
            ++last;
    }
    if (last < count && edges[last].x != edges[last - 1].x) {
        while (last + 1 < count && closes(last + 1))
            ++last;
    }
    return std::min(last, count - 1);
}

// Calls paint(first, last) for each span of a row. Spans do not overlap, and none is empty.
template <class Paint>
void ForEachSpan(const NyList<Edge>& edges, const NyRect& clip, Paint paint)
{
    int unpainted = clip.left;
    for (int i = 0; i < edges.Count();) {
        const int last = FindSpanEnd(edges, i);
        unpainted = std::max(unpainted, edges[i].x);
        if (unpainted > clip.right)
            return;
        if (edges[last].x >= clip.left) {
            const int end = std::max(unpainted, std::min(edges[last].x, clip.right));
            paint(unpainted, end);
            unpainted = end + 1;
        }
        i = last + 1;
    }
}

} // namespace

void NyRasteriser::FillPolygon(std::span<const Point> points, NyColor color, NyColorOp op)
{
    NyList<Edge> edges = MakeEdges(points);
    if (edges.IsEmpty())
        return;
    std::sort(edges.begin(), edges.end(), StartsBefore);

    NyList<Edge> crossing; // the current row, from left to right
    const Edge* next = edges.begin();
    for (int y = std::max(clip.top, next->top.y); y <= clip.bottom; ++y) {
        const Edge* alive = std::remove_if(
            crossing.begin(), crossing.end(), [y](const Edge& edge) { return edge.bottom.y < y; });
        crossing.Truncate(static_cast<int>(alive - crossing.begin()));
        for (; next != edges.end() && next->top.y <= y; ++next) {
            if (next->bottom.y >= y)
                crossing.Append(*next);
        }
        if (crossing.IsEmpty())
            return;
        for (Edge& edge : crossing)
            edge.x = ColumnAt(edge, y);
        std::stable_sort(
            crossing.begin(), crossing.end(), [](const Edge& a, const Edge& b) { return a.x < b.x; });
        ForEachSpan(crossing, clip, [&](int first, int last) { HLine(first, y, last, color, op); });
    }
}
