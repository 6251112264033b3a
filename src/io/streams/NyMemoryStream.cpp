#include "io/streams/NyMemoryStream.h"

#include "core/NyException.h"

#include <cstring>
#include <string>

void NyMemoryStream::Attach(void* data, std::size_t size)
{
    SetShared(NySharedMemory::Borrowed(data, size));
    mayWriteToBorrowed = true;
}

void NyMemoryStream::AttachConstant(const void* data, std::size_t size)
{
    SetShared(NySharedMemory::Borrowed(data, size));
}

void NyMemoryStream::SetShared(const NySharedMemory& content)
{
    memory = content;
    position = 0;
    mayWriteToBorrowed = false;
}

std::size_t NyMemoryStream::Read(void* buffer, std::size_t size)
{
    size = std::min(size, memory.Size() - position);
    if (size > 0)
        std::memcpy(buffer, memory.Data() + position, size);
    position += size;
    return size;
}

void NyMemoryStream::Write(const void* data, std::size_t size)
{
    if (size == 0)
        return;
    if (size > MaxSize - position)
        throw NyException("Out of memory.");
    // The data may be this stream's own content, which moves when it grows.
    const std::size_t ownOffset =
        std::bit_cast<std::uintptr_t>(data) - std::bit_cast<std::uintptr_t>(memory.Data());
    const bool isOwn = ownOffset < memory.Size();
    MakeWritable();
    if (position + size > memory.Size())
        memory.Block().Resize(position + size);
    std::memmove(memory.Data() + position, isOwn ? memory.Data() + ownOffset : data, size);
    position += size;
}

void NyMemoryStream::Reserve(std::size_t size)
{
    if (size > MaxSize)
        throw NyException("Out of memory.");
    const std::size_t kept = std::min(size, memory.Size());
    MakeWritable();
    memory.Block().Resize(size);
    memory.Block().Resize(kept);
    position = std::min(position, kept);
}

void NyMemoryStream::MakeWritable()
{
    if (memory.IsShared() || (memory.Block().IsBorrowed() && !mayWriteToBorrowed))
        memory = NySharedMemory(memory.Data(), memory.Size());
}

void NyMemoryStream::Seek(std::int64_t offset, Origin origin)
{
    const std::int64_t size = GetSize();
    const std::int64_t base = origin == Origin::Start ? 0 : origin == Origin::End ? size : GetPosition();
    position = static_cast<std::size_t>(base + std::clamp(offset, -base, size - base));
}

bool NyMemoryStream::ReadLine(NyString& line)
{
    const std::span<const std::uint8_t> unread = GetUnread();
    const auto end = std::find(unread.begin(), unread.end(), '\n');
    std::string text(unread.begin(), end);
    std::erase(text, '\r');
    line = NyString::FromAnsi(text);
    position = std::min(position + static_cast<std::size_t>(end - unread.begin()) + 1, memory.Size());
    return !unread.empty();
}

std::string_view NyMemoryStream::ReadAll(std::string&)
{
    const std::string_view unread = memory.Text().substr(position);
    position = memory.Size();
    return unread;
}
