#include "analysis/NySpectrumSummary.h"

#include "platform/vector/VectorArithmetic.h"

#include <algorithm>
#include <vector>

namespace {

constexpr float BelowEverything = -400;

// Keeps the spectra, so that each can be taken off the sum again when its time is up.
class AverageOfLatest final : public NySpectrumSummary {
public:
    AverageOfLatest(int bins, int spectra)
        : binCount(bins)
        , capacity(spectra)
        , latest(static_cast<std::size_t>(bins) * static_cast<std::size_t>(spectra))
        , sum(static_cast<std::size_t>(bins))
    {
    }

    void Add(const float* spectrum) override
    {
        float* const oldest = latest.data() + position * binCount;
        VectorSlideSum(sum.data(), spectrum, oldest, binCount);
        std::copy_n(spectrum, binCount, oldest);
        position = (position + 1) % capacity;
        filled = std::min(filled + 1, capacity);
    }

    void Read(float* summary) const override
    {
        if (filled == 0)
            std::fill_n(summary, binCount, Floor);
        else
            VectorCopyScaled(summary, sum.data(), binCount, 1.0 / filled);
    }

    void Reset() override
    {
        std::fill(latest.begin(), latest.end(), 0.0f);
        std::fill(sum.begin(), sum.end(), 0.0);
        position = filled = 0;
    }

private:
    int binCount;
    int capacity;
    std::vector<float> latest; // one spectrum after the other
    std::vector<double> sum;
    int position = 0;
    int filled = 0;
};

class AverageOfAll final : public NySpectrumSummary {
public:
    explicit AverageOfAll(int bins)
        : sum(static_cast<std::size_t>(bins))
    {
    }

    void Add(const float* spectrum) override
    {
        for (double& bin : sum)
            bin += *spectrum++;
        ++count;
    }

    void Read(float* summary) const override
    {
        for (const double bin : sum)
            *summary++ = count > 0 ? static_cast<float>(bin / count) : Floor;
    }

    void Reset() override
    {
        std::fill(sum.begin(), sum.end(), 0.0);
        count = 0;
    }

private:
    std::vector<double> sum; // a float would drift away within hours
    int count = 0;
};

class Maximum final : public NySpectrumSummary {
public:
    Maximum(int bins, double fallPerSpectrum)
        : highest(static_cast<std::size_t>(bins), BelowEverything)
        , fall(static_cast<float>(fallPerSpectrum))
    {
    }

    void Add(const float* spectrum) override
    {
        const int bins = static_cast<int>(highest.size());
        VectorAddConstant(highest.data(), bins, -fall);
        VectorTakeLarger(highest.data(), spectrum, bins);
    }

    void Read(float* summary) const override { std::copy(highest.begin(), highest.end(), summary); }
    void Reset() override { std::fill(highest.begin(), highest.end(), BelowEverything); }

private:
    std::vector<float> highest;
    float fall;
};

} // namespace

std::unique_ptr<NySpectrumSummary> NySpectrumSummary::Make(
    Kind kind, int bins, int averagedSpectra, double spectraPerSecond)
{
    switch (kind) {
    case AverageSinceReset:
        return std::make_unique<AverageOfAll>(bins);
    case FallingMaximum:
        return std::make_unique<Maximum>(bins, 1 / spectraPerSecond);
    case MaximumSinceReset:
        return std::make_unique<Maximum>(bins, 0);
    default:
        return std::make_unique<AverageOfLatest>(bins, averagedSpectra);
    }
}
