/*
 * Build works out once which bins belong to each point of the axis, and Map applies that to one
 * spectrum after another. The low points blend two neighbouring bins; from where points lie more
 * than one bin apart, each takes the maximum of a range. Build must have run before Map, which
 * relies on at least one blend.
 */
#include "analysis/NyBinMap.h"

#include "analysis/NySpectrumSummary.h"
#include "platform/vector/VectorMath.h"

#include <algorithm>
#include <cmath>

void NyBinMap::Build(int fftSize, double sampleRate, double lowFrequency, double highFrequency, int points)
{
    lowest = std::log10(lowFrequency);
    step = (std::log10(highFrequency) - lowest) / points;
    pointCount = points;
    blends.clear();
    bounds.clear();

    const int lastBin = fftSize / 2 - 1;
    const auto positionOf = [&](double point) {
        return std::min(GetFrequency(point), sampleRate / 2 - 1) * fftSize / sampleRate;
    };
    int point = 0;
    double position = positionOf(0);
    for (double previous = position; point < points && position - previous <= 1;) {
        // One below the last bin, since Map also reads the bin after it.
        const int bin = std::min(static_cast<int>(position), lastBin - 1);
        blends.push_back({bin, static_cast<float>(std::min(position - bin, 1.0))});
        previous = position;
        position = positionOf(++point);
    }
    // Ranges meet halfway between points, and the end is exclusive: edges at 100.2 and 102.9
    // become 101 and 103, so bins 101 and 102.
    const auto boundBefore = [&](int at) { return static_cast<int>(std::ceil(positionOf(at - 0.5))); };
    if (point < points)
        bounds.push_back(boundBefore(point));
    while (point < points) {
        // Positions are capped just below half the sample rate, so equal bounds mean that no bins
        // are left. Map fills the remaining points with the floor.
        const int bound = boundBefore(++point);
        if (bound == bounds.back())
            break; // past the highest frequency there is
        bounds.push_back(bound);
    }
}

// In the middle of the point's share of the axis.
double NyBinMap::GetFrequency(double point) const
{
    return std::pow(10, lowest + (point + 0.5) * step);
}

void NyBinMap::Map(const float* bins, float* points) const
{
    float* const end = points + pointCount;
    std::vector<float> levels(static_cast<std::size_t>(blends.back().bin + 2));
    VectorLogarithm(levels.data(), bins, static_cast<int>(levels.size()));
    for (const Blend& blend : blends)
        *points++ = levels[blend.bin] + (levels[blend.bin + 1] - levels[blend.bin]) * blend.next;

    float* const highest = points;
    for (std::size_t i = 1; i < bounds.size(); ++i)
        *points++ = *std::max_element(bins + bounds[i - 1], bins + bounds[i]);
    // The maximum is taken first, so only one logarithm per point is needed.
    VectorLogarithm(highest, highest, static_cast<int>(points - highest));
    std::fill(points, end, NySpectrumSummary::Floor);
}
