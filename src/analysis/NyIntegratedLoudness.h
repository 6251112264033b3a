#pragma once

#include <array>
#include <vector>

// Surrounds count more than the channels in front.
constexpr double LoudnessWeight(int channel, int frontChannels)
{
    return channel < frontChannels ? 1 : 1.41;
}

// The mean power of a whole programme without its quiet parts. Blocks of 0.4 seconds, one every 0.1 seconds,
// count when they come close to the mean of all that are no silence.
class NyIntegratedLoudness {
public:
    void SetSampleRate(double sampleRate); // before the first samples; the past stays
    void Reset();

    // K-weighted samples.
    void Add(const float* const* channels, int channelCount, int frontChannels, int count);
    double Power() const { return power; }

private:
    static constexpr int StepsPerBlock = 4;

    // All blocks since the reset that are equally loud, to a tenth of a decibel: they pass the gate together.
    struct Level {
        double sum = 0;
        int count = 0;
    };

    void FinishStep();
    void AddBlock(double blockPower);

    int stepLength = 1;
    int samplesOfStep = 0;
    int stepCount = 0;
    std::array<double, StepsPerBlock> steps{}; // the weighted squares of the latest ones

    std::vector<Level> levels;
    double gatedSum = 0;
    int gatedCount = 0;
    double power = 0;
};
