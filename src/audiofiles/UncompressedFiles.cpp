/*
 * Parses three uncompressed formats and stores their samples as floats. The WAV and AIFF loaders
 * go from chunk to chunk until the sound data and pick up a SampleFormat on the way, so the format
 * chunk has to come before the sound. ReadFrames then checks that format and passes the data block
 * by block to AppendInterleaved, after SwapSampleBytes has brought AIFF samples to the WAV layout.
 * The third format has a fixed header and is read straight into the channels.
 */
#include "audiofiles/NyAudioSample.h"

#include "core/NyException.h"
#include "core/Rounding.h"
#include "io/streams/NyStream.h"

#include <limits>
#include <optional>

// The readers of NyAudioSample for WAV, AIFF and the library's own format.

namespace {

using ChunkID = std::array<char, 4>;

bool Is(const ChunkID& id, std::string_view name)
{
    // Lengths are compared too, so a name needs all four characters, as "fmt " does with its
    // space.
    return std::ranges::equal(id, name);
}

[[noreturn]] void Refuse(const NyString& reason)
{
    throw NyException::InvalidContents(reason);
}

// Copies the stream's bytes over the record as they are. Its fields must have the order and sizes
// of the file, without padding, and the host's byte order.
template <class Record>
Record ReadOrRefuse(NyStream& stream, const NyString& reason)
{
    Record record;
    if (stream.Read(&record, sizeof record) < sizeof record)
        Refuse(reason);
    return record;
}

std::int64_t CountBytesLeft(NyStream& stream)
{
    return stream.GetSize() - stream.GetPosition();
}

// The rest of a chunk. Each takes an even number of bytes.
void SkipChunk(NyStream& stream, std::int64_t length, std::int64_t bytesRead = 0)
{
    // With a length of 19 and 16 bytes read, 4 more are skipped. The cap keeps a false length from
    // leading past the end. Callers ensure that bytesRead does not exceed the length, or this
    // would go backwards.
    stream.Seek(std::min(length + length % 2 - bytesRead, CountBytesLeft(stream)), NyStream::Origin::Current);
}

struct SampleFormat {
    int channels;
    double rate;
    int bits;
    bool isFloat = false;
    bool isAiff = false; // the highest byte comes first, and a single one has a sign
};

void Check(const SampleFormat& format)
{
    if (format.channels < 1 || format.channels > NyAudioSample::MaxChannels)
        Refuse("Only 1 to 8 channels are supported.");
    // Written so that NaN fails as well. A rate too large for a double becomes infinite and fails
    // at the upper bound.
    if (!(format.rate >= 1 && format.rate <= std::numeric_limits<int>::max()))
        Refuse("Invalid sample rate.");
    if (format.bits < 8 || format.bits > 32 || format.bits % 8 != 0)
        throw NyException("Invalid source bitrate.");
}

// To the form of WAV files.
void SwapSampleBytes(std::span<std::uint8_t> data, std::size_t sampleSize)
{
    constexpr int Silence = 127; // of unsigned bytes
    for (auto sample = data.begin(); sample < data.end(); sample += sampleSize) {
        // A signed byte moves up by 127: 0 becomes 127, and 127 becomes 254. -128 would give -1,
        // so it ends at 0, as -127 does.
        if (sampleSize == 1)
            *sample = static_cast<std::uint8_t>(std::max(static_cast<std::int8_t>(*sample) + Silence, 0));
        else
            std::reverse(sample, sample + sampleSize);
    }
}

// False when the stream holds less than the length promises.
bool ReadFrames(NyAudioSample& sample, NyStream& stream, const SampleFormat& format, std::int64_t length)
{
    constexpr std::int64_t FramesAtOnce = 4096;
    // Has to precede the division below: it ensures that a frame has at least one byte.
    Check(format);
    const int frameSize = format.channels * format.bits / 8;
    const std::int64_t frames = length / frameSize;
    // Compared before memory is reserved, so a length that the stream cannot hold costs nothing.
    if (frames * frameSize > CountBytesLeft(stream) || frames > std::numeric_limits<int>::max())
        return false;

    sample.SetFormat(format.channels, format.rate, 0, false);
    sample.bits = format.bits;
    sample.isFloatSource = format.isFloat;
    sample.Reserve(static_cast<int>(frames));
    std::vector<std::uint8_t> block;
    // Each append raises the sample count by the frames of its block: 10000 frames come as 4096,
    // 4096 and 1808.
    while (sample.SampleCount() < frames) {
        block.resize(std::min(frames - sample.SampleCount(), FramesAtOnce) * frameSize);
        if (stream.Read(block.data(), block.size()) < block.size())
            return false;
        if (format.isAiff)
            SwapSampleBytes(block, format.bits / 8);
        sample.AppendInterleaved(block, format.bits, format.isFloat);
    }
    return true;
}

SampleFormat ReadWavFormat(NyStream& stream, NyAudioSample::ExtensibleWav extensible)
{
    enum Tag : std::uint16_t { Integers = 1, Floats = 3, Extensible = 0xFFFE };
    // The identifier has been read already, so the record starts with the length, which does not
    // count itself: of these 20 bytes, 16 belong to the chunk's body.
    struct Chunk {
        std::uint32_t length;
        Tag tag;
        std::int16_t channels;
        std::int32_t rate;
        std::int32_t bytesPerSecond;
        std::int16_t frameSize;
        std::int16_t bits;
    };
    // This tag is the start of a 16-byte format identifier. With the usual length of 40, 16 + 10
    // bytes are read and SkipChunk passes over the other 14.
    struct Extension {
        std::uint16_t length, validBits, speakers[2];
        Tag tag;
    };

    const NyString missing = "No format chunk found.";
    Chunk chunk = ReadOrRefuse<Chunk>(stream, missing);
    std::int64_t bytesRead = sizeof chunk - sizeof chunk.length;
    // Without the request the tag stays Extensible and is refused below.
    if (chunk.tag == Extensible && extensible == NyAudioSample::ExtensibleWav::Read) {
        chunk.tag = ReadOrRefuse<Extension>(stream, missing).tag;
        bytesRead += sizeof(Extension);
    }
    if (chunk.tag != Integers && chunk.tag != Floats)
        Refuse("Invalid WAVe file format tag contents.");
    // The length must cover what was read, or SkipChunk would go back.
    if (chunk.length < bytesRead)
        Refuse(missing);
    SkipChunk(stream, chunk.length, bytesRead);
    return {chunk.channels, static_cast<double>(chunk.rate), chunk.bits, chunk.tag == Floats};
}

// A floating point number of 80 bits.
double ConvertIeeeExtended(std::int16_t signAndExponent, std::uint64_t mantissa)
{
    // The mantissa is taken as a whole number whose highest bit is worth 2^63, hence the 63. For
    // 44100 the exponent is 16398 and the mantissa 44100 * 2^48: 16398 - 16446 = -48 undoes that
    // shift.
    constexpr int Bias = 16383 + 63;
    const double size = std::ldexp(static_cast<double>(mantissa), (signAndExponent & 0x7FFF) - Bias);
    return signAndExponent < 0 ? -size : size;
}

SampleFormat ReadAiffFormat(NyStream& stream, std::int64_t length)
{
    constexpr int KnownLength = 18;
    const int channels = stream.ReadBigEndian<std::int16_t>();
    stream.ReadBigEndian<std::uint32_t>(); // the number of frames: the sound data tell it better
    const int bits = stream.ReadBigEndian<std::int16_t>();
    // Read in a statement of its own, because the order in which arguments are evaluated is not
    // fixed and the exponent comes first in the stream.
    const auto rateExponent = stream.ReadBigEndian<std::int16_t>();
    const double rate = RoundHalfUp(ConvertIeeeExtended(rateExponent, stream.ReadBigEndian<std::uint64_t>()));
    if (length < KnownLength)
        Refuse("No format chunk found.");
    SkipChunk(stream, length, KnownLength);
    return {.channels = channels, .rate = rate, .bits = bits, .isAiff = true};
}

ChunkID ReadChunkID(NyStream& stream)
{
    ChunkID id;
    stream.ReadExactly(id.data(), id.size());
    return id;
}

} // namespace

void NyAudioSample::LoadWav(NyStream& stream, ExtensibleWav extensible)
{
    Clear();
    const auto [container, size, kind] =
        ReadOrRefuse<std::array<ChunkID, 3>>(stream, "No WAVe header found.");
    if (!Is(container, "RIFF"))
        Refuse("The stream is not a RIFF standard file.");
    if (!Is(kind, "WAVE"))
        Refuse("Note a WAVe file.");

    std::optional<SampleFormat> format;
    // Ends at "data", or by the exception of ReadOrRefuse when the stream runs out. A later format
    // chunk replaces an earlier one.
    for (ChunkID id; !Is(id = ReadOrRefuse<ChunkID>(stream, "No chunk identifier found."), "data");) {
        if (Is(id, "fmt "))
            format = ReadWavFormat(stream, extensible);
        else
            SkipChunk(stream, ReadOrRefuse<std::uint32_t>(stream, "No unknown chunk length found."));
    }
    // Signed, so a length of 2 GiB or more turns negative and is refused.
    const auto length = ReadOrRefuse<std::int32_t>(stream, "No data chunk length found.");
    if (length <= 0)
        Refuse("Invalid data chunk length.");
    if (!format)
        Refuse("No format chunk found.");
    if (!ReadFrames(*this, stream, *format, length))
        Refuse("Could not load WAV samples.");
}

void NyAudioSample::LoadAiff(NyStream& stream)
{
    Clear();
    const NyString foreign = "The stream is not an AIFF standard file.";
    if (!Is(ReadChunkID(stream), "FORM"))
        Refuse(foreign);
    stream.ReadBigEndian<std::uint32_t>();
    if (!Is(ReadChunkID(stream), "AIFF"))
        Refuse(foreign);

    std::optional<SampleFormat> format;
    for (ChunkID id; !Is(id = ReadChunkID(stream), "SSND");) {
        const std::int64_t length = stream.ReadBigEndian<std::uint32_t>();
        if (Is(id, "COMM"))
            format = ReadAiffFormat(stream, length);
        else
            SkipChunk(stream, length);
    }
    const std::int64_t length = stream.ReadBigEndian<std::uint32_t>();
    const std::int64_t offset = stream.ReadBigEndian<std::uint32_t>();
    stream.ReadBigEndian<std::uint32_t>(); // the size of the blocks that the offset aligns to
    // The length includes the two numbers just read and the offset: 4008 with offset 0 leaves
    // 4000. In 64 bits an offset that is too large gives a negative result, which is refused
    // below.
    const std::int64_t soundLength = length - offset - 2 * std::int64_t{sizeof(std::uint32_t)};
    if (!format)
        Refuse("No format chunk found.");
    stream.Seek(offset, NyStream::Origin::Current);
    // A sound length of 0 passes and leaves the sample empty, which LoadFile then refuses.
    if (soundLength < 0 || !ReadFrames(*this, stream, *format, soundLength))
        Refuse("Could not load AIFF samples.");
}

// One channel after the other, as whole numbers whose full scale is the peak.
void NyAudioSample::LoadOwnFormat(NyStream& stream)
{
    struct Header {
        ChunkID magic;
        std::uint8_t unused[32];
        std::int32_t rate;
        std::int32_t channels;
        std::int32_t samples;
        float peak;
        std::uint8_t unusedToo[8];
    };

    Clear();
    const auto header = ReadOrRefuse<Header>(stream, "No YAF header found.");
    if (!Is(header.magic, "YAF1") || header.rate <= 0 || header.channels <= 0 || header.samples <= 0)
        Refuse("Invalid YAF header.");
    // Has to precede SetFormat, which only asserts that the channels fit its array.
    Check({header.channels, static_cast<double>(header.rate), 32});
    const std::size_t channelSize = header.samples * sizeof(std::int32_t);
    if (static_cast<std::int64_t>(channelSize) * header.channels > CountBytesLeft(stream))
        Refuse("Could not load samples.");

    SetFormat(header.channels, header.rate, header.samples, false);
    bits = 32;
    peak = header.peak;
    // With a peak of 0.5, the highest integer becomes 0.5 and half of it 0.25.
    const double scale = double{peak} / std::numeric_limits<std::int32_t>::max();
    for (int channel = 0; channel < channelCount; ++channel) {
        // The integers are as wide as floats, so they are read into the channel itself and
        // converted in place, without a second buffer.
        stream.ReadExactly(Channel(channel), channelSize);
        for (float& sample : std::span(Channel(channel), sampleCount))
            sample = static_cast<float>(std::bit_cast<std::int32_t>(sample) * scale);
    }
}
