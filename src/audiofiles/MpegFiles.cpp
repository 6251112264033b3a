#include "audiofiles/NyAudioSample.h"

#include "audiofiles/mpeg/NyByteWindow.h"
#include "audiofiles/mpeg/NyMpegDecoder.h"
#include "audiofiles/mpeg/NyProgramStream.h"
#include "core/NyException.h"

// The reader of NyAudioSample for MPEG audio: finds the frames in what may lie around them.

namespace {

[[noreturn]] void RefuseContainer()
{
    throw NyException::InvalidContents("Invalid MPEG header in WAVe file.");
}

// Goes to the body of the chunk "data" and answers its length.
std::int64_t FindWaveData(NyByteSource& source)
{
    constexpr std::size_t FileHeaderSize = 12;
    source.Skip(FileHeaderSize);
    while (source.Peek(8).size() == 8) {
        const bool isData = source.StartsWith("data");
        source.Skip(4);
        const std::int64_t length = source.ReadLittleEndian<std::int32_t>();
        if (length < 0)
            break;
        if (isData)
            return length;
        source.Skip(length + length % 2);
    }
    RefuseContainer();
}

void SkipTag(NyByteSource& source)
{
    if (source.StartsWith("INFO")) {
        source.Skip(4);
        const auto length = static_cast<std::int32_t>(source.TakeNumber(4));
        if (length < 0)
            RefuseContainer();
        source.Skip(length);
    } else if (source.StartsWith("ID3")) {
        source.Skip(6); // with version and flags
        std::size_t length = 0;
        for (int i = 0; i < 4; ++i)
            length = (length << 7) + source.TakeNumber(1);
        source.Skip(length);
    }
}

constexpr std::size_t LongestFrame = 1729; // in bytes
constexpr std::size_t HeaderSize = 4;

std::optional<NyMpegHeader> ReadHeader(std::span<const std::uint8_t> bytes)
{
    return NyMpegHeader::Parse(static_cast<std::uint32_t>(NyBitReader(bytes).Read(8 * HeaderSize)));
}

// Any four bytes may look like a header. But a frame ends where another one, a tag or nothing begins.
bool BeginsWithFrame(std::span<const std::uint8_t> bytes, const NyMpegHeader& header)
{
    constexpr int Tag = 0x544147; // "TAG", with which many files end
    const auto size = static_cast<std::size_t>(header.FrameSize());
    if (bytes.size() <= size)
        return bytes.size() == size;
    const auto behind = bytes.subspan(size);
    const auto next = ReadHeader(behind);
    return (next && next->Matches(header)) || NyBitReader(behind).Read(24) == Tag;
}

// For a stream whose second frame is damaged. Frames do not overlap: where a whole one begins within the
// first, that was none.
bool IsBeforeFurtherFrame(std::span<const std::uint8_t> bytes, const NyMpegHeader& header)
{
    for (std::size_t i = 1; i < std::min(bytes.size(), 4 * LongestFrame); ++i) {
        const auto further = ReadHeader(bytes.subspan(i));
        if (further && BeginsWithFrame(bytes.subspan(i), *further))
            return i >= static_cast<std::size_t>(header.FrameSize()) && further->Matches(header);
    }
    return false;
}

std::optional<NyMpegHeader> FindFirstFrame(NyByteSource& source)
{
    // The stream may have been cut in a frame.
    for (std::size_t skipped = 0; skipped <= LongestFrame; ++skipped, source.Skip(1)) {
        const auto bytes = source.Peek(5 * LongestFrame + HeaderSize);
        const std::optional<NyMpegHeader> header = ReadHeader(bytes);
        if (header
            && (BeginsWithFrame(bytes, *header) || (skipped == 0 && IsBeforeFurtherFrame(bytes, *header))))
            return header;
    }
    return std::nullopt;
}

void Decode(NyAudioSample& sample, NyStream& frames, std::int64_t fileSize)
{
    NyByteSource source(frames);
    SkipTag(source);
    const std::optional<NyMpegHeader> header = FindFirstFrame(source);
    if (!header)
        throw NyException::InvalidContents("Error initializing MPEG decoder.");
    NyMpegDecoder decoder(source);
    if (!decoder.IsOpen())
        throw NyException::InvalidContents("Error decompressing MPEG stream.");

    sample.SetFormat(decoder.ChannelCount(), header->frequency, 0, false);
    sample.bits = 16;
    sample.isFloatSource = false;
    // Right for a constant bit rate and a usual length. Else the sample grows.
    constexpr std::int64_t MostReserved = 1 << 25;
    sample.Reserve(
        static_cast<int>(std::min((fileSize * 8 / header->bitRate + 1) * header->frequency, MostReserved)));

    std::array<std::uint8_t, 16384> block;
    while (const std::size_t size = decoder.Read(block.data(), block.size()))
        sample.AppendInterleaved(std::span(block).first(size), sample.bits, false);
}

} // namespace

void NyAudioSample::LoadMpeg(NyStream& stream)
{
    Clear();
    const std::int64_t size = stream.GetSize();
    NyByteSource file(stream);
    if (file.PeekNumber(4) == NyProgramStream::PackStartCode) {
        NyProgramStream audio(file, NyProgramStream::FirstAudioStream);
        if (!audio.IsOpen())
            throw NyException::InvalidContents("MPEG stream header error.");
        Decode(*this, audio, size);
    } else if (file.StartsWith("RIFF")) {
        const std::int64_t length = FindWaveData(file);
        NyByteWindow data(file, file.GetPosition(), length);
        Decode(*this, data, size);
    } else {
        Decode(*this, file, size);
    }
}
