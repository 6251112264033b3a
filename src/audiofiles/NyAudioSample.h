#pragma once

#include "core/text/NyString.h"

#include <cstdint>
#include <span>
#include <vector>

// Decoded audio in memory: up to eight channels of floats.
class NyAudioSample {
public:
    static constexpr int MaxChannels = 8;

    // The samples stay when nothing changes; else they are silent.
    void SetSize(int channels, int samples);
    void SetFormat(int channels, double rate, int samples, bool silence);
    // Drops the samples. The format stays.
    void Clear();
    // Takes whole frames of little-endian samples: unsigned with 8 bits, signed with 16, 24 or 32, or floats.
    void ConvertFromInterleaved(
        std::span<const std::uint8_t> data, int bitsPerSample, int channels, bool isFloat);

    int ChannelCount() const { return channelCount; }
    int SampleCount() const { return sampleCount; }
    bool IsEmpty() const { return sampleCount == 0; }
    // A silent value lies before the first sample and behind the last, for whoever interpolates.
    float* Channel(int channel) { return blocks[channel].data() + 1; }
    const float* Channel(int channel) const { return blocks[channel].data() + 1; }

    double sampleRate = 44100;
    int bits = 16; // of the source
    bool isFloatSource = true;
    float peak = 0; // as the file tells it, if it does
    NyString name;

private:
    int channelCount = 1;
    int sampleCount = 0;
    std::vector<float> blocks[MaxChannels];
};
