#include "analysis/NyIntegratedLoudness.h"

#include "platform/vector/VectorArithmetic.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr double AbsoluteGate = 1.1724653045822964e-7; // -70 LUFS
constexpr double RelativeGate = 0.15848931924611134;   // -8 dB

} // namespace

NyIntegratedLoudness::NyIntegratedLoudness()
{
    history.reserve(HistoryLength); // the audio thread fills it
}

void NyIntegratedLoudness::SetSampleRate(double sampleRate)
{
    stepLength = std::max(1, static_cast<int>(0.4 * sampleRate) / StepsPerBlock);
    samplesOfStep = stepCount = 0;
    steps = {};
}

void NyIntegratedLoudness::Reset()
{
    samplesOfStep = stepCount = 0;
    steps = {};
    history.clear();
    oldest = 0;
    gatedSum = 0;
    gatedCount = 0;
    power = 0;
}

void NyIntegratedLoudness::Add(const float* const* channels, int channelCount, int count)
{
    for (int at = 0; at < count;) {
        const int run = std::min(count - at, stepLength - samplesOfStep);
        double& sum = steps[stepCount % StepsPerBlock];
        for (int channel = 0; channel < channelCount; ++channel) {
            const float* const samples = channels[channel] + at;
            sum += LoudnessWeight(channel) * VectorDotProduct(samples, samples, run);
        }
        at += run;
        samplesOfStep += run;
        if (samplesOfStep == stepLength)
            FinishStep();
    }
}

void NyIntegratedLoudness::FinishStep()
{
    samplesOfStep = 0;
    if (++stepCount >= StepsPerBlock)
        AddBlock(std::accumulate(steps.begin(), steps.end(), 0.0) / (StepsPerBlock * stepLength));
    steps[stepCount % StepsPerBlock] = 0;
}

void NyIntegratedLoudness::AddBlock(double blockPower)
{
    if (static_cast<int>(history.size()) < HistoryLength) {
        history.push_back(blockPower);
    } else {
        history[oldest] = blockPower;
        oldest = (oldest + 1) % HistoryLength;
    }
    if (blockPower > AbsoluteGate) {
        gatedSum += blockPower;
        ++gatedCount;
    }

    const double threshold = gatedCount > 0 ? gatedSum / gatedCount * RelativeGate : 0;
    double sum = 0;
    int count = 0;
    for (const double past : history) {
        const bool counts = past > threshold;
        sum += counts ? past : 0;
        count += counts;
    }
    power = count > 0 ? sum / count : 0;
}
