#include "analysis/NyLoudnessMeter.h"

#include "analysis/IsAudio.h"

#include <algorithm>
#include <cmath>

void NyLoudnessMeter::Setup(double sampleRate, int channels)
{
    const NyLockGuard guard(lock);
    channelCount = std::clamp(channels, 0, MaxChannels);
    kWeighting.DesignKWeighting(sampleRate);
    for (NyChannelFilter& filter : filters)
        filter.Reset();
    if (mode == Integrated)
        integrated.SetSampleRate(sampleRate);
    for (int i = 0; mode != Integrated && i < channelCount; ++i)
        means[i].SetLength((mode == Momentary ? 0.4 : 3) * sampleRate);
}

void NyLoudnessMeter::Process(const float* const* channels, int count)
{
    constexpr int RunLength = 256;
    static constexpr float silence[RunLength] = {};
    float weighted[MaxChannels][RunLength];
    const float* sources[MaxChannels];
    float* targets[MaxChannels];

    const NyLockGuard guard(lock);
    for (int at = 0; at < count; at += RunLength) {
        const int run = std::min(RunLength, count - at);
        for (int i = 0; i < channelCount; ++i) {
            sources[i] = IsAudio(channels[i] + at, run) ? channels[i] + at : silence;
            targets[i] = weighted[i];
        }
        kWeighting.ProcessChannels(filters, sources, targets, channelCount, run);
        Measure(targets, run);
    }
}

void NyLoudnessMeter::Measure(const float* const* weighted, int count)
{
    if (mode == Integrated) {
        integrated.Add(weighted, channelCount, count);
        power = integrated.Power();
        return;
    }
    for (int i = 0; i < channelCount; ++i) {
        means[i].AddSquares(weighted[i], count);
        double sum = 0;
        for (int j = 0; j < channelCount; ++j)
            sum += LoudnessWeight(j) * means[j].Mean();
        power = sum;
        highestPower = std::max<double>(highestPower, sum);
    }
}

void NyLoudnessMeter::Reset()
{
    const NyLockGuard guard(lock);
    for (int i = 0; i < MaxChannels; ++i) {
        filters[i].Reset();
        means[i].Reset();
    }
    integrated.Reset();
    power = highestPower = 0.0;
}

double NyLoudnessMeter::ToLoudness(double meanSquare)
{
    return 10 * std::log10(std::max(meanSquare, 1e-20)) + 22.309;
}

NyString NyLoudnessMeter::FormatLoudness(double loudness)
{
    return loudness < -100 ? NyString("silence") : NyString::FromDouble(loudness, 1);
}
