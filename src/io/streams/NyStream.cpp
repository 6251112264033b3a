/*
 * Gives streams their default behaviour and builds the helpers for text, hexadecimal digits and
 * whole contents on the virtual Read and Write. A derived class overrides what it supports; the
 * rest throws or, for Seek, falls back on reading. The copying loops take a short read for the end
 * of the data, so a Read that returned fewer bytes earlier would cut the result off without an
 * error.
 */
#include "io/streams/NyStream.h"

#include "core/NyException.h"
#include "io/streams/HexText.h"

namespace {

constexpr std::size_t BlockSize = 4096;

}

NyStream* NyStream::GetSubstream()
{
    throw NyException::NotImplemented("return substream");
}

std::size_t NyStream::Read(void*, std::size_t)
{
    throw NyException::NotImplemented("read from stream");
}

void NyStream::Write(const void*, std::size_t)
{
    throw NyException::NotImplemented("write to stream");
}

void NyStream::Seek(std::int64_t offset, Origin origin)
{
    // Turned into a distance from the current position. Only Start and End need GetPosition, so a
    // seek from Current works without it. At position 100, a seek to 2600 leaves 2500 bytes, read
    // as 1024, 1024 and 452.
    std::int64_t distance = offset;
    if (origin == Origin::Start)
        distance -= GetPosition();
    else if (origin == Origin::End)
        distance += GetSize() - GetPosition();
    if (distance < 0)
        throw NyException::NotImplemented("backward seek in a stream");

    std::uint8_t skipped[1024];
    while (distance > 0) {
        const auto piece = std::min<std::int64_t>(distance, sizeof skipped);
        if (Read(skipped, static_cast<std::size_t>(piece)) < static_cast<std::size_t>(piece))
            return;
        distance -= piece;
    }
}

std::int64_t NyStream::GetPosition()
{
    throw NyException::NotImplemented("get stream position");
}

std::int64_t NyStream::GetSize()
{
    throw NyException::NotImplemented("stream size detection");
}

bool NyStream::IsEnd()
{
    throw NyException::NotImplemented("end of stream test");
}

void NyStream::Flush()
{
    throw NyException::NotImplemented("flush stream");
}

void NyStream::Truncate()
{
    throw NyException::NotImplemented("truncate stream");
}

void NyStream::ReadExactly(void* buffer, std::size_t size)
{
    if (Read(buffer, size) != size)
        ThrowStreamReadError();
}

void NyStream::CopyExactly(NyStream& target, std::uint64_t size)
{
    std::uint8_t block[BlockSize]; // the size may be a lie: memory is taken for what is there
    while (size > 0) {
        const auto piece = static_cast<std::size_t>(std::min<std::uint64_t>(size, sizeof block));
        // If the source ends early, this throws after the earlier blocks have already gone to the
        // target.
        ReadExactly(block, piece);
        target.Write(block, piece);
        size -= piece;
    }
}

void ThrowStreamReadError()
{
    throw NyException(NyError::Data, "Could not read required data from stream.");
}

bool NyStream::ReadLine(NyString& line)
{
    std::string text;
    char byte = 0;
    bool hasEnded = false;
    // The read comes first, so that byte is tested only when it has been filled. A zero ends a
    // line as a line feed does.
    while (!(hasEnded = Read(&byte, 1) == 0) && byte != '\n' && byte != '\0') {
        if (byte != '\r')
            text.push_back(byte);
    }
    line = NyString::FromAnsi(text);
    // A last line without a line feed still counts, and an empty line gives true as well, since
    // its line feed was read.
    return !hasEnded || !text.empty();
}

NyString NyStream::ReadRequiredLine()
{
    NyString line;
    if (!ReadLine(line))
        throw NyException(NyError::Data, "Could not load a line from stream.");
    return line;
}

void NyStream::WriteText(const NyString& text)
{
    const std::string bytes = text.ToUTF8String();
    Write(bytes.data(), bytes.size());
}

void NyStream::WriteLine(const NyString& text)
{
    WriteText(text);
    Write("\n", 1);
}

void NyStream::WriteZeros(std::size_t size)
{
    constexpr std::uint8_t Zeros[1024] = {};
    for (; size > sizeof Zeros; size -= sizeof Zeros)
        Write(Zeros, sizeof Zeros);
    Write(Zeros, size);
}

void NyStream::CopyTo(NyStream& target, std::size_t mostBytes)
{
    std::uint8_t block[BlockSize];
    std::size_t size = sizeof block;
    // A block that is not full ends the loop, be it at the end of the data or at the limit: with
    // mostBytes 5000 the reads ask for 4096 and 904.
    for (; size == sizeof block && mostBytes > 0; mostBytes -= size) {
        size = Read(block, std::min(mostBytes, sizeof block));
        if (size > 0)
            target.Write(block, size);
    }
}

std::string NyStream::ReadAll()
{
    constexpr std::size_t LargeBlock = 65536;
    std::string bytes;
    std::size_t size = 0;
    // Grows by a block as long as the last read filled the string. Exactly 65536 bytes take a
    // second read, which returns 0 and ends the loop; the surplus is cut off below.
    while (size == bytes.size()) {
        bytes.resize(size + LargeBlock);
        size += Read(bytes.data() + size, LargeBlock);
    }
    bytes.resize(size);
    return bytes;
}

NyString NyStream::ReadAllAsHex(bool fromStart)
{
    if (fromStart)
        Seek(0);
    std::uint8_t block[BlockSize];
    char16_t digits[2 * BlockSize];
    NyString text;
    while (const std::size_t size = Read(block, sizeof block)) {
        HexText::Encode(block, size, digits);
        text.Append(std::u16string_view(digits, 2 * size));
    }
    return text;
}

NyString NyStream::ReadAllText(bool rewind)
{
    if (rewind)
        Seek(0);
    std::string text = ReadAll();
    std::replace(text.begin(), text.end(), '\0', '\n');
    NyString result = NyString::FromAnsi(text);
    result.RemoveControlChars();
    return result;
}

void NyStream::WriteFromHex(const NyString& digits)
{
    // Two digits make a byte, so 7 digits give 3 bytes and the seventh is not read.
    const std::size_t total = static_cast<std::size_t>(digits.Length()) / 2;
    digits.WithCharacters([&](const auto* characters) {
        std::uint8_t block[BlockSize];
        for (std::size_t done = 0; done < total;) {
            const std::size_t size = std::min(total - done, sizeof block);
            HexText::Decode(characters + 2 * done, size, block);
            Write(block, size);
            done += size;
        }
    });
}
