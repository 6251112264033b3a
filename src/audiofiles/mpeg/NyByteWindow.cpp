/*
 * Maps positions within a stretch onto a source that others may move as well. Seek changes only
 * the window's own position; Read and Write go through Approach, which brings the source there and
 * cuts the size to the rest of the stretch. A request beyond the end is thus shortened before the
 * source sees it, and does not count there as an error.
 */
#include "audiofiles/mpeg/NyByteWindow.h"

// In a source of 1000 bytes, offset 900 and length 300 give an extent of 100.
NyByteWindow::NyByteWindow(NyByteSource& whole, std::int64_t offset, std::int64_t length)
    : source(whole)
    , isOpen(whole.IsSeekable() || whole.GetPosition() == offset)
    , start(std::min(offset, whole.GetSize()))
    , extent(isOpen ? std::min(length, whole.GetSize() - start) : 0)
{
}

// Brings the source to the position, and answers how much of the size lies in the window.
std::size_t NyByteWindow::Approach(std::size_t size)
{
    if (source.GetPosition() != start + position)
        source.Seek(start + position);
    return std::min(size, static_cast<std::size_t>(extent - position));
}

std::size_t NyByteWindow::Read(void* buffer, std::size_t size)
{
    const std::size_t count = source.Read(buffer, Approach(size));
    position += static_cast<std::int64_t>(count);
    return count;
}

void NyByteWindow::Write(const void* data, std::size_t size)
{
    if (!source.IsSeekable())
        return NyStream::Write(data, size);
    const std::size_t count = Approach(size);
    source.Write(data, count);
    position += static_cast<std::int64_t>(count);
}

void NyByteWindow::Seek(std::int64_t offset, Origin origin)
{
    const std::int64_t base = origin == Origin::Start ? 0 : origin == Origin::Current ? position : extent;
    position = std::clamp<std::int64_t>(base + offset, source.IsSeekable() ? 0 : position, extent);
}
