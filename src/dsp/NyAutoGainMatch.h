#pragma once

#include "dsp/NyBiquadCascade.h"
#include "dsp/NyDelayLine.h"
#include "dsp/NyRunningAverage.h"

#include <vector>

// Brings what an effect gives out to the loudness of what it got. In its first two seconds it only turns
// down.
class NyAutoGainMatch {
public:
    static constexpr int MaxChannels = 8;

    // The latency is that of the effect, in samples. Only blocks longer than the longest expected allocate.
    void Setup(double sampleRate, int channelCount, int latency, int longestBlock = 0);

    void MeasureInput(const float* const* channels, int count, int channelCount);
    void AssumeInput(float meanSquare); // for an effect without an input
    void MeasureOutputAndMatch(float* const* channels, int count, int channelCount);

private:
    void AddSquares(const float* samples, NyChannelFilter& filter, int count);
    void AddTo(NyRunningAverage& mean, int channelCount);
    double MatchingGain() const;

    NyBiquadCascade kWeighting;
    NyChannelFilter inputFilters[MaxChannels];
    NyChannelFilter outputFilters[MaxChannels];
    NyDelayLine delays[MaxChannels];
    NyRunningAverage inputMean;
    NyRunningAverage outputMean;
    std::vector<float> squares; // of a block, summed over its channels
    std::vector<float> work;
    int holdSamples = 0; // left of the first two seconds
    double gain = 1;     // at the end of the last block
};
