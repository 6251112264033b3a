/*
 * Reads a stream through a buffer, so that bytes can be looked at before they are taken, and
 * passes writes straight on. Peek fills the buffer; numbers, bits, reads and skips are all
 * consumed in Take, which moves `next` and `position`, feeds `copyTarget` and notes a shortfall.
 * The stream itself stands ahead of `position` by what is buffered, so a seekable one is moved
 * back before a write and in StopReading.
 */
#include "audiofiles/mpeg/NyByteSource.h"

#include <utility>

NyByteSource::NyByteSource(NyStream& source, Access sourceAccess)
    : stream(source)
    , access(sourceAccess)
    , position(IsSeekable() ? source.GetPosition() : 0)
{
}

std::span<const std::uint8_t> NyByteSource::Peek(std::size_t size)
{
    if (const std::size_t held = CountBuffered(); held < size && !isReadingStopped) {
        // The unread bytes move to the front, so the buffer does not grow with the length of the
        // stream. Spans given out earlier become invalid by this.
        std::shift_left(buffer.begin(), buffer.end(), static_cast<std::ptrdiff_t>(next));
        next = 0;
        buffer.resize(std::max(size, readBufferSize));
        buffer.resize(held + stream.Read(buffer.data() + held, buffer.size() - held));
    }
    return std::span(buffer).subspan(next, std::min(size, CountBuffered()));
}

bool NyByteSource::StartsWith(std::string_view text)
{
    return std::ranges::equal(
        Peek(text.size()), text, {}, [](std::uint8_t byte) { return static_cast<char>(byte); });
}

std::size_t NyByteSource::Take(std::uint8_t* target, std::size_t size)
{
    if (isReadingStopped)
        return 0;
    std::size_t taken = 0;
    while (taken < size) {
        // Pieces of at most `readBufferSize` keep the buffer small during a long skip; the lower
        // limit of 1 keeps the loop going when that size is 0.
        const auto bytes = Peek(std::clamp<std::size_t>(readBufferSize, 1, size - taken));
        if (bytes.empty())
            break;
        if (target)
            std::ranges::copy(bytes, target + taken);
        if (copyTarget)
            copyTarget->Write(bytes.data(), bytes.size());
        next += bytes.size();
        taken += bytes.size();
    }
    position += static_cast<std::int64_t>(taken);
    hasReadError |= taken < size;
    if (target && fillByte)
        std::fill(target + taken, target + size, *fillByte);
    return taken;
}

std::size_t NyByteSource::Skip(std::size_t size)
{
    return Take(nullptr, size);
}

std::size_t NyByteSource::Read(void* target, std::size_t size)
{
    return Take(static_cast<std::uint8_t*>(target), size);
}

std::uint32_t NyByteSource::PeekNumber(int size)
{
    const auto bytes = Peek(static_cast<std::size_t>(size));
    std::uint32_t number = 0;
    // Missing low bytes become 0: with only 0x12 0x34 left, four bytes give 0x12340000.
    for (int i = 0; i < size; ++i)
        number = number << 8 | (i < std::ssize(bytes) ? bytes[i] : 0);
    return number;
}

std::uint32_t NyByteSource::TakeNumber(int size)
{
    const std::uint32_t number = PeekNumber(size);
    Skip(static_cast<std::size_t>(size));
    return number;
}

std::uint32_t NyByteSource::TakeBits(int count)
{
    std::uint32_t number = 0;
    for (int i = 0; i < count; ++i, SkipBits(1)) {
        const std::uint32_t bit = PeekNumber(1) >> GetBitPlace(bitOrder, static_cast<int>(bitsTaken), 8) & 1;
        number |= bit << GetBitPlace(bitOrder, i, count);
    }
    return number;
}

void NyByteSource::SkipBits(std::size_t count)
{
    // With 5 bits taken and 14 to skip, 19 bits make 2 whole bytes and leave 3 bits taken of the
    // next. A byte reaches `copyTarget` only once its last bit is consumed.
    const std::size_t bits = bitsTaken + count;
    Skip(bits / 8);
    bitsTaken = bits % 8;
}

void NyByteSource::StopReading()
{
    AlignToByte();
    if (IsSeekable())
        return Seek(position);
    isReadingStopped = true;
    // Nothing counts as buffered now, so Peek gives an empty span and leaves the stream alone.
    next = buffer.size();
}

void NyByteSource::Write(const void* data, std::size_t size)
{
    const bool hadError = std::exchange(hasWriteError, true); // and it stays so when the stream throws
    const std::size_t count = isWritingStopped ? 0 : WriteThrough(data, size);
    written += static_cast<std::int64_t>(count);
    hasWriteError = hadError || count < size;
}

// Answers how much the stream took: a window has only room for its rest.
std::size_t NyByteSource::WriteThrough(const void* data, std::size_t size)
{
    if (IsSeekable())
        Seek(position); // drops what was read ahead
    stream.Write(data, size);
    if (!IsSeekable())
        return size;
    const std::int64_t start = std::exchange(position, stream.GetPosition());
    return static_cast<std::size_t>(position - start);
}

void NyByteSource::StopWriting()
{
    isWritingStopped = true;
    Flush();
}

void NyByteSource::Seek(std::int64_t offset, Origin origin)
{
    const std::int64_t base = origin == Origin::Start ? 0 : origin == Origin::Current ? position : GetSize();
    const std::int64_t target = base + offset;
    bitsTaken = 0;
    if (!IsSeekable()) {
        Skip(static_cast<std::size_t>(std::max<std::int64_t>(target - position, 0)));
        return;
    }
    const std::int64_t start = std::exchange(position, std::clamp<std::int64_t>(target, 0, GetSize()));
    stream.Seek(position);
    // The copy moves by the distance that is left after clamping: from 90 to 150 in a stream of
    // 100 it moves by 10.
    if (copyTarget)
        copyTarget->Seek(position - start, Origin::Current);
    buffer.clear();
    next = 0;
}
