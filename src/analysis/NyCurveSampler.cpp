/*
 * Turns a curve of fixed points into one value per screen column. SetView works out where each
 * column lies on the curve, and the Sample methods then read any set of heights through those
 * columns. ForEachColumn chooses by zoom: it interpolates when columns are denser than points, and
 * otherwise takes a maximum so that narrow peaks survive.
 */
#include "analysis/NyCurveSampler.h"

#include "analysis/NySpectralAnalyzer.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr int PointCount = NySpectralAnalyzer::PointCount;
constexpr int LastPoint = PointCount - 1;

// The heights of the points that stand above both their neighbours. All others are 0, and so are the ends,
// which always lie in a column.
std::array<float, PointCount> FindPeaks(const float* heights)
{
    std::array<float, PointCount> peaks{};
    for (int i = 1; i < LastPoint; ++i)
        peaks[i] = heights[i] > std::max(heights[i - 1], heights[i + 1]) ? heights[i] : 0;
    return peaks;
}

} // namespace

void NyCurveSampler::SetView(double low, double high, int columnCount)
{
    columns.clear();
    // A single column would otherwise divide by zero.
    const double step = (high - low) / std::max(columnCount - 1, 1);
    pointsPerColumn = step * LastPoint;
    for (int i = 0; i < columnCount; ++i) {
        const double position = std::clamp(low + i * step, 0.0, 1.0) * LastPoint;
        const int point = std::min(static_cast<int>(position), LastPoint - 1);
        const double nearest = std::round(position);
        // Columns at 10, 10.25 and 10.5 lie 0.25 points apart, so only the first owns point 10.
        // The bit above one half covers a point exactly between two columns. A column without a
        // point gets index 0, where the peak is always 0.
        const bool ownsPoint = std::abs(position - nearest) < pointsPerColumn * 0.501; // never neither of two
        columns.push_back(
            {point, static_cast<float>(position - point), ownsPoint ? static_cast<int>(nearest) : 0});
    }
}

void NyCurveSampler::Sample(const float* heights, float* values) const
{
    ForEachColumn(heights, [&](float value) { *values++ = value; });
}

void NyCurveSampler::SampleCoverages(const float* heights, std::uint8_t* coverages) const
{
    ForEachColumn(heights, [&](float value) { *coverages++ = static_cast<std::uint8_t>(value * 255); });
}

template <class Take>
void NyCurveSampler::ForEachColumn(const float* heights, Take take) const
{
    // The order of the arguments matters: std::max returns its first one when the second is not a
    // number, so such a height becomes 0, and the conversion to a byte stays in range.
    const auto run = [&](auto sample) {
        for (const Column& column : columns)
            take(std::min(1.0f, std::max(0.0f, sample(column))));
    };
    // Interpolation alone would cut off a peak that falls between two columns, so the column that
    // owns the point shows its full height.
    if (pointsPerColumn <= 1) {
        const std::array<float, PointCount> peaks = FindPeaks(heights);
        run([&](const Column& column) {
            const float* const at = heights + column.point;
            return std::max(at[0] + (at[1] - at[0]) * column.next, peaks[column.own]);
        });
    } else if (pointsPerColumn <= 2) {
        run([=](const Column& column) { return std::max(heights[column.point], heights[column.point + 1]); });
    } else {
        // At 3 points per column the reach is 2, so five points are searched: neighbouring columns
        // overlap, and no point between them is missed.
        const int reach = static_cast<int>(pointsPerColumn + 1) / 2;
        run([=](const Column& column) {
            return *std::max_element(heights + std::max(column.point - reach, 0),
                heights + std::min(column.point + reach, LastPoint) + 1);
        });
    }
}
