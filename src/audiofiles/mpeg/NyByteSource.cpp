#include "audiofiles/mpeg/NyByteSource.h"

NyByteSource::NyByteSource(NyStream& source, Access sourceAccess)
    : stream(source)
    , access(sourceAccess)
    , position(IsSeekable() ? source.GetPosition() : 0)
{
}

std::span<const std::uint8_t> NyByteSource::Peek(std::size_t size)
{
    if (const std::size_t held = CountBuffered(); held < size && !isStopped) {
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
    std::size_t taken = 0;
    while (taken < size) {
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

void NyByteSource::StopReading()
{
    if (IsSeekable())
        return Seek(position);
    isStopped = true;
    next = buffer.size();
}

void NyByteSource::Seek(std::int64_t offset, Origin origin)
{
    const std::int64_t base = origin == Origin::Start ? 0 : origin == Origin::Current ? position : GetSize();
    const std::int64_t target = base + offset;
    if (!IsSeekable()) {
        Skip(static_cast<std::size_t>(std::max<std::int64_t>(target - position, 0)));
        return;
    }
    position = std::clamp<std::int64_t>(target, 0, GetSize());
    stream.Seek(position);
    buffer.clear();
    next = 0;
}
