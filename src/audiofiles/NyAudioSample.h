#pragma once

#include "core/text/NyString.h"

#include <cstdint>
#include <span>
#include <vector>

class NyStream;

// Decoded audio in memory: up to eight channels of floats.
class NyAudioSample {
public:
    static constexpr int MaxChannels = 8;

    // The extensible kind of WAV file, which most programs write above 16 bits. It is read only on request.
    enum class ExtensibleWav { Refused, Read };

    // The extension chooses the reader; with an unknown one each is tried. After a failure the sample is
    // empty.
    void LoadFile(const NyString& path, ExtensibleWav extensible = ExtensibleWav::Refused);
    // One format each, from a file or from where a stream stands. When they throw, what they have read stays.
    void LoadWavFile(const NyString& path, ExtensibleWav extensible = ExtensibleWav::Refused);
    void LoadAiffFile(const NyString& path);
    void LoadOwnFormatFile(const NyString& path);
    void LoadFlacFile(const NyString& path);
    void LoadMpegFile(const NyString& path);
    void LoadWav(NyStream& stream, ExtensibleWav extensible = ExtensibleWav::Refused);
    void LoadAiff(NyStream& stream);
    void LoadOwnFormat(NyStream& stream);
    void LoadFlac(NyStream& stream);
    void LoadMpeg(NyStream& stream);

    // The samples stay when nothing changes; else they are silent.
    void SetSize(int channels, int samples);
    void SetFormat(int channels, double rate, int samples, bool silence);
    // For readers that learn the length as they go. Extend adds silence, and answers where that begins.
    void Reserve(int samples);
    int Extend(std::int64_t samples);
    // Drops the samples. The format stays.
    void Clear();
    // Takes whole frames of little-endian samples: unsigned with 8 bits, signed with 16, 24 or 32, or floats.
    void ConvertFromInterleaved(
        std::span<const std::uint8_t> data, int bitsPerSample, int channels, bool isFloat);
    // Likewise behind the samples that are there, with their channels.
    void AppendInterleaved(std::span<const std::uint8_t> data, int bitsPerSample, bool isFloat);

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
    void LoadByExtension(const NyString& path, ExtensibleWav extensible);

    int channelCount = 1;
    int sampleCount = 0;
    std::vector<float> blocks[MaxChannels];
};
