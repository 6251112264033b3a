#include "audiofiles/NyAudioSample.h"

#include "core/NyException.h"

#include <cassert>
#include <cstring>

namespace {

template <class Number>
Number Read(const std::uint8_t* bytes)
{
    Number number;
    std::memcpy(&number, bytes, sizeof number);
    return number;
}

template <int Bytes, class Convert>
void Deinterleave(NyAudioSample& sample, std::span<const std::uint8_t> data, int channels, Convert convert)
{
    const std::size_t frameSize = static_cast<std::size_t>(channels) * Bytes;
    sample.SetSize(channels, static_cast<int>(data.size() / frameSize));
    for (int channel = 0; channel < channels; ++channel) {
        float* const target = sample.Channel(channel);
        for (int i = 0; i < sample.SampleCount(); ++i)
            target[i] = convert(data.data() + i * frameSize + channel * Bytes);
    }
}

} // namespace

void NyAudioSample::SetSize(int channels, int samples)
{
    assert(channels >= 1 && channels <= MaxChannels && samples >= 0);
    if (channels == channelCount && samples == sampleCount && !blocks[0].empty())
        return;
    Clear();
    for (int channel = 0; channel < channels; ++channel)
        blocks[channel].resize(static_cast<std::size_t>(samples) + 2);
    channelCount = channels;
    sampleCount = samples;
}

void NyAudioSample::SetFormat(int channels, double rate, int samples, bool silence)
{
    if (silence || rate != sampleRate)
        Clear();
    sampleRate = rate;
    SetSize(channels, samples);
}

void NyAudioSample::Clear()
{
    for (std::vector<float>& block : blocks)
        block = std::vector<float>();
    sampleCount = 0;
}

void NyAudioSample::ConvertFromInterleaved(
    std::span<const std::uint8_t> data, int bitsPerSample, int channels, bool isFloat)
{
    using Bytes = const std::uint8_t*;
    switch (bitsPerSample) {
    case 8:
        return Deinterleave<1>(*this, data, channels, [](Bytes at) { return (*at - 127) * (1.0f / 127); });
    case 16:
        return Deinterleave<2>(
            *this, data, channels, [](Bytes at) { return Read<std::int16_t>(at) * (1.0f / 32767); });
    case 24:
        return Deinterleave<3>(*this, data, channels, [](Bytes at) {
            return static_cast<float>(
                (Read<std::int8_t>(at + 2) * 65536 + Read<std::uint16_t>(at)) / 8388607.0);
        });
    case 32:
        if (isFloat)
            return Deinterleave<4>(*this, data, channels, Read<float>);
        return Deinterleave<4>(*this, data, channels,
            [](Bytes at) { return static_cast<float>(Read<std::int32_t>(at) * 4.656613150633165e-10); });
    default:
        throw NyException("Invalid source bitrate.");
    }
}
