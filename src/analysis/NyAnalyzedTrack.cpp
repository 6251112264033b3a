/*
 * Keeps the looks of a track and passes its audio on, as a mono mix to the spectrum and channel by
 * channel to the attached meters. One lock guards looks and format, the other the meters and the
 * channel count that the audio thread uses. Where both are needed, lock comes first and audioLock
 * second; the reverse order elsewhere could deadlock. AddBlock takes only audioLock.
 */
#include "analysis/NyAnalyzedTrack.h"

#include "platform/vector/VectorArithmetic.h"

#include <algorithm>

const char* const NyTrackLooks::names[IndexCount] = {"Lead vocal", "Drumset", "Bass", "Guitar", "Vocals",
    "Percussion", "Acoustic guitar", "Keyboard", "Piano", "Organ", "Pad", "Lead", "Synth", "Strings",
    "Orchestra", "Effects", "A", "B", "C", "D", "E", "F", "G", "H", "I", "J", "K", "L", "M", "N", "O", "P",
    "Q", "R", "S", "T", "U", "V", "W", "X", "Y", "Z"};

// The first four have colours of their own. The others go round the colour circle, a little brighter every
// five.
NyTrackLooks NyTrackLooks::Default(int nameIndex)
{
    constexpr NyColor firstColors[] = {NyColor::FromRGB(0, 0, 0), NyColor::FromRGB(100, 0, 0),
        NyColor::FromRGB(0, 0, 100), NyColor::FromRGB(0, 100, 0)};
    constexpr int FirstCount = static_cast<int>(std::size(firstColors));

    NyTrackLooks looks;
    looks.name = NyString::FromConstant(names[nameIndex]);
    looks.showArea = nameIndex < FirstCount;
    // Indices 4 to 15, the last names before the single letters.
    looks.thickLine = nameIndex >= FirstCount && nameIndex < 16;
    if (nameIndex < FirstCount) {
        looks.color = firstColors[nameIndex];
        return looks;
    }
    const int further = nameIndex - FirstCount;
    // Steps of three eighths visit all eight hues before one returns: 0, 3, 6, 1, 4, 7, 2, 5.
    const float hue = static_cast<float>(3 * further % 8) * 0.125f;
    // The division by 5 is one of integers: the first five get about 0.42, the next five 0.53.
    // From index 29 on the value reaches 1 and is capped below.
    const float value = static_cast<float>(further / 5 + 1) / 6 * 0.7f + 0.3f;
    looks.color.alpha = 255;
    looks.color.SetHSVFloat(hue, 1, std::min(value, 1.0f));
    return looks;
}

NyTrackLooks NyAnalyzedTrack::GetLooks() const
{
    const NyLockGuard guard(lock);
    return looks;
}

void NyAnalyzedTrack::SetLooks(const NyTrackLooks& newLooks)
{
    const NyLockGuard guard(lock);
    looks = newLooks;
}

void NyAnalyzedTrack::Attach(NyChannelMeter& meter)
{
    const NyLockGuard guard(lock);
    meter.frontChannels = int{frontChannels};
    // Before the first Setup there is no rate yet; that Setup then prepares the meters already in
    // the list.
    if (rate > 0)
        meter.Setup(rate, channelCount);
    const NyLockGuard audioGuard(audioLock);
    meters.Append(&meter);
    isMetered = true;
}

// The meter must be attached. Once this returns, the audio thread no longer uses it, because
// AddBlock walks the list under the same lock.
void NyAnalyzedTrack::Detach(NyChannelMeter& meter)
{
    const NyLockGuard guard(audioLock);
    meters.RemoveAt(static_cast<int>(std::find(meters.begin(), meters.end(), &meter) - meters.begin()));
    isMetered = !meters.IsEmpty();
}

void NyAnalyzedTrack::Setup(int channels, double sampleRate, const NySpectralAnalyzer::Settings& expected)
{
    if (sampleRate == rate) // hosts set up again at any time, also while the picture is all there is
        spectrum.Reserve(expected);
    else
        spectrum.Setup(sampleRate, expected);
    const NyLockGuard guard(lock);
    rate = sampleRate;
    const NyLockGuard audioGuard(audioLock);
    channelCount = std::clamp(channels, 0, MaxChannels);
    for (NyChannelMeter* const meter : meters) {
        meter->frontChannels = int{frontChannels};
        meter->Setup(rate, channelCount);
    }
}

void NyAnalyzedTrack::AddBlock(const float* const* channels, int count, bool withSpectrum)
{
    if (!withSpectrum && !isMetered)
        return;
    const NyLockGuard guard(audioLock);
    // Without channels there is nothing to mix, and the share in AddMix would divide by zero.
    if (withSpectrum && channelCount > 0)
        AddMix(channels, count);
    for (NyChannelMeter* const meter : meters)
        meter->Process(channels, count);
}

void NyAnalyzedTrack::AddMix(const float* const* channels, int count)
{
    // Mixing in short runs needs only a fixed buffer on the stack: 1200 samples go as 512, 512 and
    // 176.
    constexpr int RunLength = 512;
    float mix[RunLength];
    // The mix is the average, so it is never louder than the loudest channel.
    const float share = 1 / static_cast<float>(channelCount);
    for (int at = 0; at < count; at += RunLength) {
        const int run = std::min(RunLength, count - at);
        VectorCopyScaled(mix, channels[0] + at, run, share);
        for (int i = 1; i < channelCount; ++i)
            VectorAddScaled(mix, channels[i] + at, run, share);
        spectrum.AddSamples(mix, run);
    }
}
