/*
 * Condenses a stream of magnitude spectra into a single one, either by averaging or by keeping the
 * highest values. Make chooses the implementation; the caller then passes each spectrum to Add and
 * may call Read at any point, since reading changes nothing. Each spectrum, and the target of
 * Read, must have room for as many bins as Make was given.
 */
#include "analysis/NySpectrumSummary.h"

#include "platform/vector/VectorArithmetic.h"
#include "platform/vector/VectorMath.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <vector>

namespace {

// Nothing is ever taken off a sum, which would leave the rounding errors of a burst behind. The ring holds
// the spectra of this round, then those left of the last one, each with all that followed it added.
class AverageOfLatest final : public NySpectrumSummary {
public:
    AverageOfLatest(int bins, int spectra)
        : binCount(bins)
        , capacity(spectra)
        , ring(static_cast<std::size_t>(bins) * static_cast<std::size_t>(spectra))
        , sum(static_cast<std::size_t>(bins))
    {
    }

    void Add(const float* spectrum) override
    {
        std::copy_n(spectrum, binCount, ring.data() + position * binCount);
        VectorAdd(sum.data(), spectrum, binCount);
        filled = std::min(filled + 1, capacity);
        if (++position == capacity)
            FinishRound();
    }

    void Read(float* summary) const override
    {
        if (filled == 0) {
            std::fill_n(summary, binCount, LeastMagnitude);
            return;
        }
        // The sum has the spectra of this round, the slot at the position those of the last round
        // from there on. With a capacity of 4 and one spectrum in the new round, that makes 1 new
        // and 3 old ones. During the first round the slot is still 0, and filled counts what the
        // sum holds.
        VectorAdd(summary, sum.data(), ring.data() + position * binCount, binCount);
        ScaleFloatArray(summary, binCount, 1 / static_cast<float>(filled));
    }

    void Reset() override
    {
        // Read adds a slot of the ring even in the first round, so the ring must be cleared along
        // with the sum.
        std::fill(ring.begin(), ring.end(), 0.0f);
        std::fill(sum.begin(), sum.end(), 0.0f);
        position = filled = 0;
    }

private:
    // Turns the spectra A, B, C, D into A+B+C+D, B+C+D, C+D, D. It has to go backwards, since each
    // step adds a slot that is already complete.
    void FinishRound()
    {
        for (float* last = ring.data() + (capacity - 1) * binCount; last != ring.data(); last -= binCount)
            VectorAdd(last - binCount, last, binCount);
        std::fill(sum.begin(), sum.end(), 0.0f);
        position = 0;
    }

    int binCount;
    int capacity;
    std::vector<float> ring; // one spectrum after the other
    std::vector<float> sum;  // of this round
    int position = 0;
    int filled = 0;
};

// The mean of logarithms is a geometric one: magnitudes of 1 and 0.01 read as 0.1, not as 0.505.
class AverageOfAll final : public NySpectrumSummary {
public:
    explicit AverageOfAll(int bins)
        : levels(static_cast<std::size_t>(bins))
        , sum(static_cast<std::size_t>(bins))
    {
    }

    void Add(const float* spectrum) override
    {
        VectorLogarithm(levels.data(), spectrum, static_cast<int>(levels.size()));
        std::transform(sum.begin(), sum.end(), levels.begin(), sum.begin(), std::plus<>());
        ++count;
    }

    void Read(float* summary) const override
    {
        for (const double bin : sum)
            *summary++ = count > 0 ? static_cast<float>(std::exp(bin / count)) : LeastMagnitude;
    }

    void Reset() override
    {
        std::fill(sum.begin(), sum.end(), 0.0);
        count = 0;
    }

private:
    std::vector<float> levels;
    std::vector<double> sum; // a float would drift away within hours
    int count = 0;
};

class Maximum final : public NySpectrumSummary {
public:
    Maximum(int bins, double remainder)
        : highest(static_cast<std::size_t>(bins))
        , remainderPerSpectrum(static_cast<float>(remainder))
    {
    }

    void Add(const float* spectrum) override
    {
        const int bins = static_cast<int>(highest.size());
        // The old peaks shrink before the comparison, so that a new spectrum enters at its full
        // height.
        ScaleFloatArray(highest.data(), bins, remainderPerSpectrum);
        VectorTakeLarger(highest.data(), spectrum, bins);
    }

    void Read(float* summary) const override { std::copy(highest.begin(), highest.end(), summary); }
    void Reset() override { std::fill(highest.begin(), highest.end(), 0.0f); }

private:
    std::vector<float> highest;
    float remainderPerSpectrum;
};

} // namespace

std::unique_ptr<NySpectrumSummary> NySpectrumSummary::Make(
    Kind kind, int bins, int averagedSpectra, double spectraPerSecond)
{
    switch (kind) {
    case AverageSinceReset:
        return std::make_unique<AverageOfAll>(bins);
    case FallingMaximum:
        // With 10 spectra per second, each Add leaves exp(-0.1), about 0.905, of a peak, and ten
        // of them leave 1/e.
        return std::make_unique<Maximum>(bins, std::exp(-1 / spectraPerSecond));
    case MaximumSinceReset:
        return std::make_unique<Maximum>(bins, 1);
    default:
        return std::make_unique<AverageOfLatest>(bins, averagedSpectra);
    }
}
