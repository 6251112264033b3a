/*
 * Sums weighted squares into a ring of four steps, and makes a block of the latest four whenever a
 * step is full. Each block goes into a histogram of levels, from which the gated mean is computed
 * anew. So neither memory nor work grows with the length of the programme. SetSampleRate has to
 * come first, as it makes room for the levels.
 */
#include "analysis/NyIntegratedLoudness.h"

#include "platform/vector/VectorArithmetic.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

constexpr double AbsoluteGate = 1.1724653045822964e-7; // -70 LUFS
constexpr double RelativeGate = 0.15848931924611134;   // -8 dB

// Ten to a decibel, from -130 to 70 dB. What is louder belongs to the last one.
constexpr double Faintest = 1e-13;
constexpr int LevelCount = 2000;

int LevelOf(double power)
{
    // A power of 0.001 gives level 1000. The caller passes only powers above Faintest, so the
    // index is never negative.
    return static_cast<int>(std::min(100 * std::log10(power / Faintest), LevelCount - 1.0));
}

} // namespace

void NyIntegratedLoudness::SetSampleRate(double sampleRate)
{
    // 4800 samples at 48 kHz. With a length of 0, Add would never advance.
    stepLength = std::max(1, static_cast<int>(0.4 * sampleRate) / StepsPerBlock);
    samplesOfStep = stepCount = 0;
    steps = {};
    levels.resize(LevelCount); // the audio thread fills them
}

void NyIntegratedLoudness::Reset()
{
    samplesOfStep = stepCount = 0;
    steps = {};
    std::fill(levels.begin(), levels.end(), Level());
    gatedSum = 0;
    gatedCount = 0;
    power = 0;
}

void NyIntegratedLoudness::Add(const float* const* channels, int channelCount, int frontChannels, int count)
{
    for (int at = 0; at < count;) {
        // Stops at the end of a step, so the blocks do not depend on how the samples are
        // portioned.
        const int run = std::min(count - at, stepLength - samplesOfStep);
        double& sum = steps[stepCount % StepsPerBlock];
        for (int channel = 0; channel < channelCount; ++channel) {
            const float* const samples = channels[channel] + at;
            sum += LoudnessWeight(channel, frontChannels) * VectorDotProduct(samples, samples, run);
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
    // The count has moved on, so this is the oldest step, cleared only after its block was summed.
    steps[stepCount % StepsPerBlock] = 0;
}

void NyIntegratedLoudness::AddBlock(double blockPower)
{
    if (blockPower > Faintest) {
        Level& level = levels[LevelOf(blockPower)];
        level.sum += blockPower;
        ++level.count;
    }
    if (blockPower > AbsoluteGate) {
        gatedSum += blockPower;
        ++gatedCount;
    }

    // The threshold moves with every block, so all levels are judged again. While no block has
    // passed the absolute gate it is 0, and every level that has blocks counts.
    const double threshold = gatedCount > 0 ? gatedSum / gatedCount * RelativeGate : 0;
    double sum = 0;
    int count = 0;
    for (const Level& level : levels) {
        // Compares the mean of the level without dividing; an empty one fails with 0 > 0. Three
        // blocks of 0.01 and one of 0.0001 give a threshold near 0.0012, which drops the last.
        const bool counts = level.sum > threshold * level.count;
        sum += counts ? level.sum : 0;
        count += counts ? level.count : 0;
    }
    power = count > 0 ? sum / count : 0;
}
