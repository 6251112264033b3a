/*
 * Combines and reshapes curves of PointCount magnitudes. Hold and FindCollisions merge several
 * curves into one, while Shape and Normalize change a single curve in place. ToHeights leaves the
 * linear scale for decibels, so it has to come after the others. Only Shape uses state, a kernel
 * whose radius it sets before each use.
 */
#include "analysis/NyCurveShaper.h"

#include "analysis/NySpectralAnalyzer.h"
#include "core/Rounding.h"
#include "platform/vector/VectorArithmetic.h"
#include "platform/vector/VectorMath.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int PointCount = NySpectralAnalyzer::PointCount;
constexpr double OctavesPerPoint = 0.0097322265625;
constexpr float DecibelsPerNeper = 8.685889f;

double ToGain(double decibels)
{
    return std::pow(10, decibels * 0.05);
}

void Tilt(float* curve, double slope, double gain)
{
    // A slope of 3 dB per octave makes about 0.029 dB per point. Point 0 gets the gain alone.
    const double step = ToGain(slope * OctavesPerPoint);
    double factor = ToGain(gain);
    for (int i = 0; i < PointCount; ++i, factor *= step)
        curve[i] *= static_cast<float>(factor);
}

void Flatten(float* curve, int bands)
{
    for (int band = 0; band < bands; ++band) {
        // Multiplying before dividing spreads the remainder over the bands and leaves no gap.
        // There must not be more bands than points: an empty one has no highest point.
        float* const first = curve + band * PointCount / bands;
        float* const end = curve + (band + 1) * PointCount / bands;
        std::fill(first, end, *std::max_element(first, end));
    }
}

} // namespace

void NyCurveShaper::Hold(float* held, const float* latest, double decay)
{
    // The decay applies to power, so 0.25 halves a magnitude.
    ScaleFloatArray(held, PointCount, static_cast<float>(std::sqrt(decay)));
    VectorTakeLarger(held, latest, PointCount);
    VectorRaiseToFloor(held, PointCount, 1e-20f); // far below what is shown, and above the slow denormals
}

// The lower one of the strongest pair is the second highest of all.
void NyCurveShaper::FindCollisions(float* collisions, std::span<const float* const> curves)
{
    constexpr float Leak = 0.003f;
    float highest[PointCount] = {};
    std::fill_n(collisions, PointCount, 0.0f);
    for (const float* const curve : curves) {
        float lower[PointCount];
        std::copy_n(curve, PointCount, lower);
        // Compared before `highest` takes in this curve, which would else collide with itself.
        // Values of 0.5, 0.2 and 0.4 bring the collision to 0, 0.2 and 0.4.
        VectorTakeSmaller(lower, highest, PointCount);
        VectorTakeLarger(collisions, lower, PointCount);
        VectorTakeLarger(highest, curve, PointCount);
    }
    VectorAddConstant(collisions, PointCount, -Leak);
    VectorRaiseToFloor(collisions, PointCount, 0);
}

void NyCurveShaper::Shape(float* curve, const Settings& settings)
{
    Tilt(curve, settings.slope, settings.gain);
    const double radius = std::min<double>(RoundHalfUp(settings.smoothness * PointCount), PointCount);
    if (radius > 2) {
        kernel.SetRadius(radius);
        if (settings.keepsPeaks)
            kernel.MaximizeExtended(curve, curve, PointCount);
        else
            kernel.ConvolveExtended(curve, curve, PointCount);
    }
    // Comes after the smoothing, which would blur the steps between bands.
    Flatten(curve, settings.bands);
}

void NyCurveShaper::Normalize(float* curve)
{
    const float highest = VectorMaximum(curve, PointCount);
    if (highest > 1e-6f)
        ScaleFloatArray(curve, PointCount, 1 / highest);
}

void NyCurveShaper::ToHeights(float* curve, double floor)
{
    const float lowest = static_cast<float>(floor);
    // With a floor of -60, a magnitude of 0.1 becomes -20 dB, then 40, then 0.667. The floor must
    // be negative.
    VectorLogarithm(curve, curve, PointCount);
    ScaleFloatArray(curve, PointCount, DecibelsPerNeper);
    // Catches the infinite logarithm of 0. What lies below the display floor still gets a negative
    // height.
    VectorRaiseToFloor(curve, PointCount, -200);
    VectorAddConstant(curve, PointCount, -lowest);
    ScaleFloatArray(curve, PointCount, -1 / lowest);
}
