/*
 * Keeps a first-in, first-out queue of floats in a ring whose size is a power of two, so that a
 * mask wraps positions. The oldest sample lies at `first`, and the next one goes to `first +
 * stored`. Writing makes room and then fills one or two runs; reading moves `first` on and copies
 * from where it was.
 */
#include "dsp/NyArrayQueue.h"

#include "core/NyException.h"

#include <algorithm>
#include <bit>

// Calls part(place, count) for a run of the ring, twice when it goes over the end.
template <class Part>
void NyArrayQueue::ForParts(int start, int count, Part part)
{
    if (count <= 0)
        return;
    const int size = static_cast<int>(ring.size());
    start &= size - 1;
    const int untilEnd = std::min(count, size - start);
    part(ring.data() + start, untilEnd);
    if (untilEnd < count)
        part(ring.data(), count - untilEnd);
}

void NyArrayQueue::MakeRoom(int count)
{
    const std::size_t needed =
        std::bit_ceil(static_cast<std::size_t>(stored) + static_cast<std::size_t>(count));
    if (needed <= ring.size())
        return;
    // Brings the oldest sample to index 0, so that the new space follows the newest one. With size
    // 8, first 6 and stored 5, adding 4 needs 16: the five move to 0..4 and the new ones go to
    // 5..8.
    std::rotate(ring.begin(), ring.begin() + first, ring.end());
    first = 0;
    ring.resize(needed);
}

void NyArrayQueue::Write(const float* samples, int count)
{
    if (count <= 0)
        return;
    MakeRoom(count);
    ForParts(first + stored, count, [&](float* place, int n) {
        std::copy_n(samples, n, place);
        samples += n;
    });
    stored += count;
}

void NyArrayQueue::WriteCopies(float value, int count)
{
    if (count <= 0)
        return;
    MakeRoom(count);
    ForParts(first + stored, count, [&](float* place, int n) { std::fill_n(place, n, value); });
    stored += count;
}

void NyArrayQueue::Read(float* target, int count)
{
    const int start = first;
    // Throws before the target is touched. The samples skipped here stay in the ring until a later
    // write, so they can still be copied.
    Skip(count);
    ForParts(start, count, [&](const float* place, int n) { target = std::copy_n(place, n, target); });
}

void NyArrayQueue::Skip(int count)
{
    if (count > stored)
        throw NyException("Not enough data in the queue.");
    if (count <= 0)
        return;
    first = (first + count) & (static_cast<int>(ring.size()) - 1);
    stored -= count;
}
