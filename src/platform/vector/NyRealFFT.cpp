/*
 * Transforms real signals to spectra and back, in one of two ways chosen by size. Small sizes are
 * summed directly from the definition. Larger ones get a plan of passes, factors and work memory
 * in the constructor, which every later call hands to the passes for this processor. Both ways
 * keep the same layout and scale, so callers see no difference but rounding.
 */
#include "platform/vector/NyRealFFT.h"

#include "platform/vector/FFTPlan.h"
#include "platform/vector/ForThisProcessor.h"
#include "platform/vector/VectorArithmetic.h"
#include "platform/vector/VectorMath.h"

#include <bit>
#include <cmath>
#include <complex>
#include <numbers>

namespace {

// 64 pairs, the fewest that give the first pass eight columns, a full group of factors.
constexpr int SmallestFastSize = 128;

// e^(-2 pi i * index / size)
std::complex<double> Root(int index, int size)
{
    return std::polar(1.0, -2 * std::numbers::pi * index / size);
}

// The first pass reads its factors as it reads values, in groups of eight.
void AppendFirstTwiddles(std::vector<float>& twiddles, int pairs)
{
    for (int leg = 1; leg < 8; ++leg) {
        for (int group = 0; group < pairs / 8; group += 8) {
            for (int i = 0; i < 8; ++i)
                twiddles.push_back(static_cast<float>(Root(leg * (group + i), pairs).real()));
            for (int i = 0; i < 8; ++i)
                twiddles.push_back(static_cast<float>(Root(leg * (group + i), pairs).imag()));
        }
    }
}

// For each column the factors of all legs lie together, as RunPass takes them.
void AppendTwiddles(std::vector<float>& twiddles, int radix, int length)
{
    for (int column = 0; column < length / radix; ++column) {
        for (int leg = 1; leg < radix; ++leg) {
            const std::complex<double> root = Root(leg * column, length);
            twiddles.push_back(static_cast<float>(root.real()));
            twiddles.push_back(static_cast<float>(root.imag()));
        }
    }
}

NyFFTPlan MakePlan(int size)
{
    NyFFTPlan plan;
    plan.pairs = size / 2;
    plan.passes.push_back({8, 1, 0});
    AppendFirstTwiddles(plan.twiddles, plan.pairs);
    for (int stride = 8; stride < plan.pairs;) {
        const int length = plan.pairs / stride; // of the transforms that are still to do
        // An odd power of two takes one radix 8, and the even rest is done in fours: 1024 pairs
        // leave a length of 128, which becomes 8, 4, 4. The length here starts at 8 or more, so
        // the strides end exactly at pairs.
        const int radix = std::countr_zero(static_cast<unsigned>(length)) % 2 == 0 ? 4 : 8;
        plan.passes.push_back({radix, stride, static_cast<int>(plan.twiddles.size())});
        AppendTwiddles(plan.twiddles, radix, length);
        stride *= radix;
    }
    for (int k = 0; k < plan.pairs / 2; ++k) {
        // Includes the half and the -i that separating even and odd values needs.
        const std::complex<double> factor = std::complex<double>(0, -0.5) * Root(k, size);
        plan.splitRe.push_back(static_cast<float>(factor.real()));
        plan.splitIm.push_back(static_cast<float>(factor.imag()));
    }
    return plan;
}

} // namespace

struct NyRealFFT::Plan {
    // Work begins at a cache line, so that no vector lies on two.
    struct alignas(64) Line {
        float values[16];
    };

    explicit Plan(int transformSize)
        : size(transformSize)
    {
        if (size < SmallestFastSize)
            return;
        fast = MakePlan(size);
        work.resize(static_cast<std::size_t>(size) / 8);
    }

    float* Work(int part) { return work.data()[part * size / 16].values; }

    int size;
    NyFFTPlan fast;
    std::vector<Line> work;
};

namespace {

// Small transforms by their definition.
void TransformForward(float* values, int size)
{
    // Enough for bins 0 to 32 of the largest small size, 64. They are collected apart because
    // values is still being read.
    std::complex<double> bins[SmallestFastSize / 4 + 1];
    for (int k = 0; k <= size / 2; ++k) {
        for (int i = 0; i < size; ++i)
            bins[k] += static_cast<double>(values[i]) * Root(k * i % size, size);
    }
    values[0] = static_cast<float>(bins[0].real());
    if (size > 1)
        values[1] = static_cast<float>(bins[size / 2].real());
    for (int k = 1; k < size / 2; ++k) {
        values[2 * k] = static_cast<float>(bins[k].real());
        values[2 * k + 1] = static_cast<float>(bins[k].imag());
    }
}

void TransformBackward(float* values, int size)
{
    double sums[SmallestFastSize / 2];
    for (int i = 0; i < size; ++i) {
        // Bins 0 and size / 2 count once, the latter with alternating sign. The others count
        // twice, for their conjugates in the upper half.
        sums[i] = values[0];
        if (size > 1)
            sums[i] += i % 2 == 0 ? values[1] : -values[1];
        for (int k = 1; k < size / 2; ++k) {
            const std::complex<double> bin(values[2 * k], values[2 * k + 1]);
            sums[i] += 2 * (bin * std::conj(Root(k * i % size, size))).real();
        }
    }
    for (int i = 0; i < size; ++i)
        values[i] = static_cast<float>(sums[i]);
}

// Chosen at each call. One plan suits both, as the groups of eight do not depend on the lanes.
const NyFFTPasses& Passes()
{
    return NyProcessorHasAVX2 ? NyFFTWithAVX2 : NyFFTForEveryProcessor;
}

} // namespace

NyRealFFT::NyRealFFT(int size)
    : plan(std::make_unique<Plan>(size))
{
}

NyRealFFT::~NyRealFFT() = default;
// The source is left without a plan: it may only be destroyed or assigned to.
NyRealFFT::NyRealFFT(NyRealFFT&&) noexcept = default;
NyRealFFT& NyRealFFT::operator=(NyRealFFT&&) noexcept = default;

int NyRealFFT::Size() const
{
    return plan->size;
}

void NyRealFFT::Forward(float* values)
{
    if (plan->size < SmallestFastSize)
        return TransformForward(values, plan->size);
    float* const work[2] = {plan->Work(0), plan->Work(1)};
    Passes().forward(plan->fast, values, work);
}

void NyRealFFT::Inverse(float* values)
{
    if (plan->size < SmallestFastSize)
        return TransformBackward(values, plan->size);
    float* const work[2] = {plan->Work(0), plan->Work(1)};
    Passes().inverse(plan->fast, values, work);
}

void NyRealFFT::PowerSpectrum(const float* signal, const float* window, float* power)
{
    if (plan->size >= SmallestFastSize) {
        float* const work[2] = {plan->Work(0), plan->Work(1)};
        return Passes().power(plan->fast, signal, window, power, work);
    }
    float values[SmallestFastSize];
    VectorMultiply(values, signal, window, plan->size);
    TransformForward(values, plan->size);
    // Bin size / 2 sits where the imaginary part of bin 0 would be, and would otherwise be counted
    // into it.
    values[1] = 0;
    VectorMagnitude(power, values, plan->size / 2);
    VectorMultiply(power, power, plan->size / 2);
}
