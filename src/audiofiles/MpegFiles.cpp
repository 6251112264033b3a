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

bool BeginsLike(const NyMpegHeader& header, std::span<const std::uint8_t> bytes)
{
    const auto other = NyMpegHeader::Parse(static_cast<std::uint32_t>(NyBitReader(bytes).Read(32)));
    return other && other->Matches(header);
}

// Any four bytes may look like a header. But a frame ends where another one, a tag or nothing begins.
bool IsFrame(const NyMpegHeader& header, NyByteSource& source)
{
    constexpr int Tag = 0x544147; // "TAG", with which many files end
    const auto size = static_cast<std::size_t>(header.FrameSize());
    const auto bytes = source.Peek(size + 4);
    if (bytes.size() <= size)
        return bytes.size() == size;
    const auto behind = bytes.subspan(size);
    return BeginsLike(header, behind) || NyBitReader(behind).Read(24) == Tag;
}

// For a stream whose second frame is damaged.
bool HasFurtherFrame(const NyMpegHeader& header, NyByteSource& source)
{
    const auto bytes = source.Peek(4 * LongestFrame);
    for (std::size_t i = 1; i < bytes.size(); ++i) {
        if (BeginsLike(header, bytes.subspan(i)))
            return true;
    }
    return false;
}

std::optional<NyMpegHeader> FindFirstFrame(NyByteSource& source)
{
    // The stream may have been cut in a frame.
    for (std::size_t skipped = 0; skipped <= LongestFrame; ++skipped, source.Skip(1)) {
        const std::optional<NyMpegHeader> header = NyMpegHeader::Parse(source.PeekNumber(4));
        if (header && (IsFrame(*header, source) || (skipped == 0 && HasFurtherFrame(*header, source))))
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
