/*
 * Owns the float storage that the format readers fill, and chooses among those readers. LoadFile
 * loads into a temporary sample, by extension or by trying each reader, and takes the result over
 * only after success. AppendInterleaved turns raw frames into floats behind those already there
 * and grows the channels through Extend. Once sized, a channel's block is two values longer than
 * the sample count, for the silent value at either end.
 */
#include "audiofiles/NyAudioSample.h"

#include "core/NyException.h"
#include "core/files/Paths.h"
#include "core/text/NyStringUtils.h"
#include "io/streams/NyStdFileStream.h"

#include <cassert>
#include <cstring>
#include <functional>

namespace {

template <class Number>
Number Read(const std::uint8_t* bytes)
{
    Number number;
    // The bytes need no alignment, which 24-bit samples would not give. They are taken in the
    // host's order, so it has to be little-endian like the data.
    std::memcpy(&number, bytes, sizeof number);
    return number;
}

template <int Bytes, class Convert>
void Deinterleave(NyAudioSample& sample, std::span<const std::uint8_t> data, Convert convert)
{
    const std::size_t frameSize = static_cast<std::size_t>(sample.ChannelCount()) * Bytes;
    // Bytes behind the last whole frame are dropped: 10 bytes of 16-bit stereo make 2 frames of 4.
    const std::size_t frames = data.size() / frameSize;
    const int start = sample.Extend(static_cast<std::int64_t>(frames));
    for (int channel = 0; channel < sample.ChannelCount(); ++channel) {
        // Fetched after Extend, which may move the channels in memory.
        float* const target = sample.Channel(channel) + start;
        for (std::size_t i = 0; i < frames; ++i)
            target[i] = convert(data.data() + i * frameSize + channel * Bytes);
    }
}

} // namespace

void NyAudioSample::LoadFile(const NyString& path, ExtensibleWav extensible)
{
    NyAudioSample loaded;
    // Frees the old samples first, so that old and new need not fit in memory together, and leaves
    // this sample empty if loading throws.
    Clear();
    try {
        loaded.LoadByExtension(path, extensible);
    } catch (const std::bad_alloc&) {
        throw NyException("Out of memory.");
    }
    if (loaded.IsEmpty())
        throw NyException("Empty audio file.");
    // The move replaces every field, so the name is carried over to survive it.
    loaded.name = name;
    *this = std::move(loaded);
}

void NyAudioSample::LoadByExtension(const NyString& path, ExtensibleWav extensible)
{
    const NyString extension = NyStringUtils::ToLower(GetFileExtension(path));
    const std::pair<bool, std::function<void()>> readers[]{
        {extension == "wav", [&] { LoadWavFile(path, extensible); }},
        {extension.Mid(0, 3) == "aif", [&] { LoadAiffFile(path); }},
        {extension == "nyaf", [&] { LoadOwnFormatFile(path); }},
        {extension == "flac", [&] { LoadFlacFile(path); }},
        {extension == "mp3", [&] { LoadMpegFile(path); }},
    };
    for (const auto& [isNamed, read] : readers) {
        // A known extension settles the choice: if its reader throws, no other is tried.
        if (isNamed)
            return read();
    }

    // A file that cannot be opened fails here, with its own reason.
    const NyStdFileStream file(path, NyStdFileStream::OpenRead);
    for (const auto& [isNamed, read] : readers) {
        try {
            return read();
        } catch (const NyException&) {
            // The next reader starts with Clear, which drops what this one left. Other exceptions,
            // such as std::bad_alloc, end the search.
            continue;
        }
    }
    throw NyException("Unknown audio format {0}.", path);
}

void NyAudioSample::LoadWavFile(const NyString& path, ExtensibleWav extensible)
{
    NyStdFileStream file(path, NyStdFileStream::OpenRead);
    LoadWav(file, extensible);
}

void NyAudioSample::LoadAiffFile(const NyString& path)
{
    NyStdFileStream file(path, NyStdFileStream::OpenRead);
    LoadAiff(file);
}

void NyAudioSample::LoadOwnFormatFile(const NyString& path)
{
    NyStdFileStream file(path, NyStdFileStream::OpenRead);
    LoadOwnFormat(file);
}

void NyAudioSample::LoadFlacFile(const NyString& path)
{
    NyStdFileStream file(path, NyStdFileStream::OpenRead);
    LoadFlac(file);
}

void NyAudioSample::LoadMpegFile(const NyString& path)
{
    NyStdFileStream file(path, NyStdFileStream::OpenRead);
    LoadMpeg(file);
}

void NyAudioSample::SetSize(int channels, int samples)
{
    assert(channels >= 1 && channels <= MaxChannels && samples >= 0);
    // A new or cleared sample has no storage, not even for the silent ends. So SetSize(1, 0) on a
    // new one goes on, though both counts match.
    if (channels == channelCount && samples == sampleCount && !blocks[0].empty())
        return;
    Clear();
    channelCount = channels;
    Extend(samples);
}

void NyAudioSample::SetFormat(int channels, double rate, int samples, bool silence)
{
    if (silence || rate != sampleRate)
        Clear();
    sampleRate = rate;
    SetSize(channels, samples);
}

// Covers the current channels only, so the format has to be set before.
void NyAudioSample::Reserve(int samples)
{
    for (int channel = 0; channel < channelCount; ++channel)
        blocks[channel].reserve(static_cast<std::size_t>(samples) + 2);
}

int NyAudioSample::Extend(std::int64_t samples)
{
    // A small file can hold days of silence. The system would end the host before it refuses the memory.
    constexpr std::int64_t MostValues = 1 << 30; // of all channels: 4 GiB
    // In stereo this allows 536870912 samples per channel, with eight channels 134217728. The new
    // count therefore fits an int.
    if (samples > MostValues / channelCount - sampleCount)
        throw NyException("Out of memory.");
    // The old silent end becomes the first new sample: from 10 samples to 15, a block grows from
    // 12 values to 17, and sample 10 lies at index 11.
    for (int channel = 0; channel < channelCount; ++channel)
        blocks[channel].resize(static_cast<std::size_t>(sampleCount + samples + 2));
    // Changed last, so that the count still holds if a resize throws.
    return std::exchange(sampleCount, sampleCount + static_cast<int>(samples));
}

void NyAudioSample::Clear()
{
    // Assigning an empty vector gives the memory back, where clear() would keep it.
    for (std::vector<float>& block : blocks)
        block = std::vector<float>();
    sampleCount = 0;
}

void NyAudioSample::ConvertFromInterleaved(
    std::span<const std::uint8_t> data, int bitsPerSample, int channels, bool isFloat)
{
    AppendInterleaved({}, bitsPerSample, isFloat); // throws before anything is lost
    SetSize(channels, 0);
    AppendInterleaved(data, bitsPerSample, isFloat);
}

void NyAudioSample::AppendInterleaved(std::span<const std::uint8_t> data, int bitsPerSample, bool isFloat)
{
    using Bytes = const std::uint8_t*;
    switch (bitsPerSample) {
    case 8:
        // 127 is silence: 0 gives -1, 254 gives 1 and 255 slightly more.
        return Deinterleave<1>(*this, data, [](Bytes at) { return (*at - 127) * (1.0f / 127); });
    case 16:
        return Deinterleave<2>(*this, data, [](Bytes at) { return Read<std::int16_t>(at) * (1.0f / 32767); });
    case 24:
        // Only the highest byte carries a sign: FF FF FF gives -1 * 65536 + 65535 = -1 before
        // scaling.
        return Deinterleave<3>(*this, data, [](Bytes at) {
            return static_cast<float>(
                (Read<std::int8_t>(at + 2) * 65536 + Read<std::uint16_t>(at)) / 8388607.0);
        });
    case 32:
        // Floats are taken unscaled, so values beyond full scale stay as they are.
        if (isFloat)
            return Deinterleave<4>(*this, data, Read<float>);
        return Deinterleave<4>(*this, data,
            [](Bytes at) { return static_cast<float>(Read<std::int32_t>(at) * 4.656613150633165e-10); });
    default:
        throw NyException("Invalid source bitrate.");
    }
}
