/*
 * Process cuts the samples into short runs, weights them and hands them to Measure, which feeds
 * the running means or the integration. UpdatePower then publishes one power, which the getters
 * read without the lock. Everything else that changes the measurement holds the lock. Reset and
 * Free call ResetValues while they hold it, so one thread must be able to take it twice.
 */
#include "analysis/NyLoudnessMeter.h"

#include "analysis/IsAudio.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double WindowSeconds[] = {0.4, 3}; // by the mode
constexpr int RunLength = 256;
constexpr float Silence[RunLength] = {};

} // namespace

void NyLoudnessMeter::Setup(double sampleRate, int channels)
{
    const NyLockGuard guard(lock);
    NyChannelMeter::Setup(sampleRate, channels);
    kWeighting.DesignKWeighting(sampleRate);
    for (NyChannelFilter& filter : filters)
        filter.Reset();
    if (Keeps(Integrated))
        integrated.SetSampleRate(sampleRate);
    for (const Mode window : WindowModes) {
        // Only windows that are kept get a length: 19200 samples for 0.4 seconds at 48 kHz.
        for (int i = 0; Keeps(window) && i < channelCount; ++i)
            means[window][i].SetLength(WindowSeconds[window] * sampleRate);
    }
}

void NyLoudnessMeter::Process(const float* const* channels, int count)
{
    float weighted[MaxChannels][RunLength];
    const float* sources[MaxChannels];
    float* targets[MaxChannels];

    const NyLockGuard guard(lock);
    const int first = firstChannel;
    for (int at = 0; at < count; at += RunLength) {
        const int run = std::min(RunLength, count - at);
        for (int i = 0; i < channelCount; ++i) {
            // With six channels and a first channel of 2, the last two inputs are silence. They
            // still pass through, so that all windows advance equally.
            const bool isThere = first + i < channelCount && IsAudio(channels[first + i] + at, run);
            sources[i] = isThere ? channels[first + i] + at : Silence;
            targets[i] = weighted[i];
        }
        // Runs even when the prefilter is off: Integrated needs the result, and the filter states
        // stay current for when it is switched on.
        kWeighting.ProcessChannels(filters, sources, targets, channelCount, run);
        Measure(sources, targets, run);
    }
}

void NyLoudnessMeter::Measure(const float* const* plain, const float* const* weighted, int count)
{
    const float* const* const measured = prefilter ? weighted : plain;
    for (const Mode window : WindowModes) {
        for (int i = 0; Keeps(window) && i < channelCount; ++i)
            means[window][i].AddSquares(measured[i], count);
    }
    // Not Keeps(): a meter that stands alone integrates only while it is in this mode.
    if (mode == Integrated)
        integrated.Add(weighted, channelCount, frontChannels, count);
    UpdatePower();
}

void NyLoudnessMeter::AddPeak(int channel, double, int sampleCount)
{
    if (!standalone)
        return;
    const NyLockGuard guard(lock);
    // Else the filter would carry the samples from before the gap into those after it.
    filters[channel].Reset();
    for (int at = 0; at < sampleCount; at += RunLength) {
        for (const Mode window : WindowModes)
            means[window][channel].Add(Silence, std::min(RunLength, sampleCount - at));
    }
    UpdatePower();
}

void NyLoudnessMeter::UpdatePower()
{
    if (mode == Integrated) {
        power = integrated.Power();
        return;
    }
    double sum = 0;
    for (int i = 0; i < channelCount; ++i)
        sum += LoudnessWeight(i, frontChannels) * means[mode][i].Mean();
    power = sum;
    // Integrated returns above, so it leaves the highest value alone.
    highestPower = std::max<double>(highestPower, sum);
}

void NyLoudnessMeter::SetMode(Mode newMode)
{
    const NyLockGuard guard(lock);
    mode = newMode;
    // A maximum over one window says nothing about another. UpdatePower starts it again at the
    // present power.
    highestPower = 0.0;
    UpdatePower();
}

void NyLoudnessMeter::ResetValues()
{
    const NyLockGuard guard(lock);
    integrated.Reset();
    highestPower = 0.0;
    UpdatePower();
}

void NyLoudnessMeter::Reset()
{
    const NyLockGuard guard(lock);
    for (int i = 0; i < MaxChannels; ++i) {
        filters[i].Reset();
        for (const Mode window : WindowModes)
            means[window][i].Reset();
    }
    // Comes last, since UpdatePower would else take the highest value from the old means.
    ResetValues();
}

void NyLoudnessMeter::Free()
{
    const NyLockGuard guard(lock);
    for (auto& channels : means) {
        // Only Setup gives the means a length again.
        for (NyRunningAverage& mean : channels)
            mean = {};
    }
    ResetValues();
}

double NyLoudnessMeter::ToLoudness(double meanSquare)
{
    // BS.1770 subtracts 0.691 dB, and -23 LUFS is the zero here: 23 - 0.691 = 22.309. The lower
    // limit keeps the logarithm finite, at about -177.7.
    return 10 * std::log10(std::max(meanSquare, 1e-20)) + 22.309;
}

NyString NyLoudnessMeter::FormatLoudness(double loudness)
{
    if (loudness < -100)
        return "silence";
    const NyString text = NyString::FromDouble(loudness, 1);
    // A value such as -0.04 rounds to a zero with a sign.
    return text == "-0.0" ? NyString("0.0") : text;
}
