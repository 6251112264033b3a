/*
 * Measures the K-weighted power of an effect's input and output as running means over 0.4 seconds,
 * and scales the output by the root of their ratio. After Setup, a block goes through
 * MeasureInput, then the effect, then MeasureOutputAndMatch. Both measurements share `squares` and
 * `work`, so they must not run at the same time.
 */
#include "dsp/NyAutoGainMatch.h"

#include "platform/vector/VectorArithmetic.h"

#include <algorithm>
#include <cmath>
#include <limits>

void NyAutoGainMatch::Setup(double sampleRate, int channelCount, int latency, int longestBlock)
{
    squares.reserve(static_cast<std::size_t>(longestBlock));
    work.reserve(static_cast<std::size_t>(longestBlock));
    inputMean.SetLength(0.4 * sampleRate);
    outputMean.SetLength(0.4 * sampleRate);
    kWeighting.DesignKWeighting(sampleRate);
    for (int i = 0; i < channelCount; ++i) {
        inputFilters[i].Reset();
        outputFilters[i].Reset();
        // SetLength makes 0 a delay of one sample, so without latency an empty line lets the
        // signal pass at once. The delay lets both means cover the same stretch of the signal.
        if (latency > 0)
            delays[i].SetLength(latency);
        else
            delays[i] = {};
    }
    holdSamples = static_cast<int>(2 * sampleRate);
}

void NyAutoGainMatch::MeasureInput(const float* const* channels, int count, int channelCount)
{
    squares.assign(static_cast<std::size_t>(count), 0.0f);
    work.resize(static_cast<std::size_t>(count));
    for (int i = 0; i < channelCount; ++i) {
        delays[i].Process(channels[i], work.data(), count);
        AddSquares(work.data(), inputFilters[i], count);
    }
    AddTo(inputMean, channelCount);
}

void NyAutoGainMatch::AssumeInput(float meanSquare)
{
    // A mean over one value is that value, so it holds from now on. Setup gives the mean its long
    // length again and clears it, so this must follow Setup.
    inputMean.SetLength(1);
    inputMean.Add(&meanSquare, 1);
}

void NyAutoGainMatch::MeasureOutputAndMatch(float* const* channels, int count, int channelCount)
{
    squares.assign(static_cast<std::size_t>(count), 0.0f);
    work.resize(static_cast<std::size_t>(count));
    for (int i = 0; i < channelCount; ++i)
        AddSquares(channels[i], outputFilters[i], count);
    AddTo(outputMean, channelCount);

    double newGain = MatchingGain();
    if (holdSamples > 0) {
        holdSamples -= count;
        newGain = std::min(newGain, 1.0);
    }
    // The gain moves in a straight line from the last block's end to the new value, to avoid a
    // jump between blocks.
    const auto step = static_cast<float>((newGain - gain) / count);
    for (int i = 0; i < channelCount; ++i)
        VectorCopyRamped(channels[i], channels[i], count, static_cast<float>(gain), step);
    gain = newGain;
}

void NyAutoGainMatch::AddSquares(const float* samples, NyChannelFilter& filter, int count)
{
    kWeighting.Process(filter, samples, work.data(), count);
    VectorMultiply(work.data(), work.data(), count);
    VectorAdd(squares.data(), work.data(), count);
}

// A block with a sample that is no number counts as silence.
void NyAutoGainMatch::AddTo(NyRunningAverage& mean, int channelCount)
{
    const int count = static_cast<int>(squares.size());
    // A NaN would stay in the sum of the running average until the end of the round after this
    // one.
    if (!VectorIsWithin(squares.data(), count, std::numeric_limits<float>::infinity()))
        std::fill(squares.begin(), squares.end(), 0.0f);
    ScaleFloatArray(squares.data(), count, 1 / static_cast<float>(channelCount));
    mean.Add(squares.data(), count);
}

double NyAutoGainMatch::MatchingGain() const
{
    // Almost silent output would give a huge gain, so it is left as it is. Otherwise a mean square
    // of 0.04 against 0.01 gives a gain of 2. The inner maximum keeps rounding errors below 0 away
    // from the root.
    if (outputMean.Mean() < 1e-10)
        return 1;
    return std::clamp(std::sqrt(std::max(inputMean.Mean(), 0.0) / outputMean.Mean()), 0.01, 100.0);
}
