#include "analysis/NyCurveSampler.h"

#include "analysis/NySpectralAnalyzer.h"

#include <algorithm>

namespace {

constexpr int LastPoint = NySpectralAnalyzer::PointCount - 1;

} // namespace

void NyCurveSampler::SetView(double low, double high, int columnCount)
{
    columns.clear();
    pointsPerColumn = (high - low) * NySpectralAnalyzer::PointCount / std::max(columnCount, 1);
    const double step = (high - low) / std::max(columnCount - 1, 1);
    for (int i = 0; i < columnCount; ++i) {
        const double position = std::clamp(low + i * step, 0.0, 1.0) * LastPoint;
        const int point = std::min(static_cast<int>(position), LastPoint - 1);
        columns.push_back({point, static_cast<float>(position - point)});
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
    const auto run = [&](auto sample) {
        for (const Column& column : columns)
            take(std::min(1.0f, std::max(0.0f, sample(column.point, column.next))));
    };
    if (pointsPerColumn <= 1) {
        run([=](int point, float next) {
            return heights[point] + (heights[point + 1] - heights[point]) * next;
        });
    } else if (pointsPerColumn <= 3) {
        run([=](int point, float) { return std::max(heights[point], heights[point + 1]); });
    } else {
        const int reach = static_cast<int>(pointsPerColumn) / 2;
        run([=](int point, float) {
            return *std::max_element(
                heights + std::max(point - reach, 0), heights + std::min(point + reach, LastPoint) + 1);
        });
    }
}
