#include "audiofiles/mpeg/NyProgramStream.h"

NyProgramStream::NyProgramStream(NyByteSource& program, std::uint8_t streamID, SystemHeader systemHeader)
    : source(program)
    , id(streamID)
    , header(systemHeader)
{
}

std::size_t NyProgramStream::Read(void* buffer, std::size_t size)
{
    std::size_t count = 0;
    while (count < size && !hasEnded) {
        const std::size_t wanted = std::min(size - count, payloadLeft);
        const std::size_t got = source.Read(static_cast<std::uint8_t*>(buffer) + count, wanted);
        count += got;
        payloadLeft -= got;
        hasEnded = got < wanted || (payloadLeft == 0 && !FindPacket());
    }
    return count;
}

bool NyProgramStream::FindPacket()
{
    enum Code { End = 0xB9, Pack, System }; // those above are packets
    constexpr std::size_t PackHeaderSize = 8;

    while (source.Peek(4).size() == 4) {
        if (source.PeekNumber(3) != 1) {
            source.Skip(1);
            continue;
        }
        const auto code = static_cast<std::uint8_t>(source.TakeNumber(4));
        if (code == id)
            return EnterPacket();
        if (code == End || (code == System && !ReadSystemHeader()))
            return false;
        if (code == Pack)
            source.Skip(PackHeaderSize);
        else if (code > System)
            source.Skip(source.TakeNumber(2));
    }
    return false;
}

// Before the payload lie stuffing, the size of a buffer, and time stamps.
bool NyProgramStream::EnterPacket()
{
    constexpr std::uint32_t Stuffing = 0xFF;
    constexpr std::uint32_t NoTimeStamp = 0x0F;
    constexpr std::size_t TimeStampSize = 5;

    payloadLeft = source.TakeNumber(2);
    const auto skip = [this](std::size_t size) { payloadLeft -= source.Skip(std::min(size, payloadLeft)); };
    while (payloadLeft > 0 && source.PeekNumber(1) == Stuffing)
        skip(1);
    if (const bool hasBufferSize = source.PeekNumber(1) >> 6 == 1; hasBufferSize)
        skip(2);

    const std::uint32_t first = source.PeekNumber(1);
    const std::uint32_t timeStamps = (first >> 4) - 1;
    if (first != NoTimeStamp && timeStamps != 1 && timeStamps != 2)
        return false;
    skip(first == NoTimeStamp ? 1 : timeStamps * TimeStampSize);
    return true;
}

// False when it lists other streams only.
bool NyProgramStream::ReadSystemHeader()
{
    constexpr std::size_t FixedSize = 6;
    constexpr std::size_t EntrySize = 3;
    constexpr std::uint32_t LowestID = 0x80;

    std::size_t left = source.TakeNumber(2);
    left -= source.Skip(std::min(left, FixedSize));
    while (left >= EntrySize && source.PeekNumber(1) >= LowestID && source.PeekNumber(1) != id)
        left -= source.Skip(EntrySize);
    source.Skip(left);
    return left > 0 || header == SystemHeader::Skipped;
}
