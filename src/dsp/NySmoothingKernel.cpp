/*
 * Smooths a curve with a bell of 2 * radius + 1 taps that add up to 1. SetRadius makes the taps;
 * each pass first copies the source into the work buffer, with radius more values at either end,
 * and then runs over that copy, tap by tap or through the FFT. This copy is what lets the target
 * be the source. The work buffer and the spectrum are kept between calls, so one object cannot
 * serve two threads at the same time.
 */
#include "dsp/NySmoothingKernel.h"

#include "platform/vector/VectorArithmetic.h"
#include "platform/vector/VectorMath.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace {

// Beyond this radius, the way over the spectrum is the shorter one. Its rounding errors are as large
// everywhere as at the highest value, so it is none for curves that people read in decibels.
constexpr int LargestDirectRadius = 30;

} // namespace

void NySmoothingKernel::SetRadius(double newRadius)
{
    // After 2.3 the radius is 3, and a later 2.9 keeps the bell that was made for 2.3.
    const int rounded = static_cast<int>(std::ceil(newRadius));
    if (rounded == radius)
        return;
    radius = rounded;
    taps.assign(static_cast<std::size_t>(2 * radius + 1), 1.0f);
    for (int k = 1; k <= radius; ++k) {
        // The bell follows the exact radius, only the number of taps the rounded one. For 2.5 the
        // outermost tap, at k = 3, is exp(-5.76), about 0.003 before scaling.
        const double x = 2 * k / newRadius;
        taps[radius - k] = taps[radius + k] = static_cast<float>(std::exp(-x * x));
    }
    const int count = static_cast<int>(taps.size());
    const double sum = VectorSum(taps.data(), count);
    // Kept from before the scaling, so that MaximizeExtended can undo it.
    total = static_cast<float>(sum);
    ScaleFloatArray(taps.data(), count, static_cast<float>(1 / sum));
    // PrepareSpectrum compares sizes only, so without this it would go on using the spectrum of
    // the old taps.
    spectrum.clear();
}

void NySmoothingKernel::ConvolveCircular(float* target, const float* source, int count)
{
    if (count <= 0)
        return;
    work.resize(static_cast<std::size_t>(count + 2 * radius));
    // The index of the value that lies radius steps before the first, also when the radius spans
    // several periods. With 5 values and radius 7 the copy starts at 3, and source value 0 lands
    // at work index 7. The outer remainder turns 5 into 0 when the radius is a multiple of the
    // count.
    int from = (count - radius % count) % count;
    for (std::size_t at = 0; at < work.size(); from = 0) {
        const std::size_t run = std::min(work.size() - at, static_cast<std::size_t>(count - from));
        std::copy_n(source + from, run, work.data() + at);
        at += run;
    }
    if (radius > LargestDirectRadius)
        ConvolveBySpectrum(target, count);
    else
        ConvolveDirectly(target, count);
}

void NySmoothingKernel::ConvolveExtended(float* target, const float* source, int count)
{
    if (count <= 0)
        return;
    Extend(source, count);
    ConvolveDirectly(target, count);
}

void NySmoothingKernel::MaximizeExtended(float* target, const float* source, int count)
{
    if (count <= 0)
        return;
    Extend(source, count);
    VectorCopyScaled(target, work.data(), count, taps[0]);
    // The taps are scaled to add up to 1, so the maxima come out too low by the factor total. The
    // scaling after the loop makes the middle tap count as 1 again.
    for (int k = 1; k <= 2 * radius; ++k) {
        for (int i = 0; i < count; ++i)
            target[i] = std::max(target[i], work[i + k] * taps[k]);
    }
    ScaleFloatArray(target, count, total);
}

void NySmoothingKernel::Extend(const float* source, int count)
{
    // The ends are read from the source, so the count must be at least 1, which both callers
    // check.
    work.resize(static_cast<std::size_t>(count + 2 * radius));
    float* const middle = std::fill_n(work.data(), radius, source[0]);
    float* const end = std::copy_n(source, count, middle);
    std::fill_n(end, radius, source[count - 1]);
}

void NySmoothingKernel::ConvolveDirectly(float* target, int count) const
{
    // Goes over the whole curve once for each tap, so that target[i] gathers work[i + k] *
    // taps[k]. The bell is symmetric, so the taps need not be reversed.
    VectorCopyScaled(target, work.data(), count, taps[0]);
    for (int k = 1; k <= 2 * radius; ++k)
        VectorAddScaled(target, work.data() + k, count, taps[k]);
}

void NySmoothingKernel::ConvolveBySpectrum(float* target, int count)
{
    // The product of spectra wraps round, but this spoils only the first 2 * radius results, which
    // are not copied. With 1000 values and radius 40, work holds 1080 values, the size is 2048,
    // and the results are taken from 80 to 1079.
    const int size = static_cast<int>(std::bit_ceil(work.size()));
    PrepareSpectrum(size);
    work.resize(static_cast<std::size_t>(size));
    fft.Forward(work.data());
    VectorMultiplySpectrum(work.data(), spectrum.data(), size);
    fft.Inverse(work.data());
    std::copy_n(work.data() + 2 * radius, count, target);
}

void NySmoothingKernel::PrepareSpectrum(int size)
{
    if (static_cast<int>(spectrum.size()) == size)
        return;
    // The taps, followed by zeros up to the FFT size. The FFT gets its size here as well, so it
    // matches the spectrum whenever the early return is taken.
    spectrum = taps;
    spectrum.resize(static_cast<std::size_t>(size));
    fft.normaliseInverse = true;
    fft.SetSize(size);
    fft.Forward(spectrum.data());
}
