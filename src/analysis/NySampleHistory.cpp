/*
 * Keeps samples in a ring where the number of a sample, masked by the ring size, gives its place.
 * The extent tells which numbers are still there; Write moves it on and Read checks against it.
 * Until Extend has made room, Write only counts.
 */
#include "analysis/NySampleHistory.h"

#include <algorithm>
#include <bit>

void NySampleHistory::Write(const float* samples, int count)
{
    const NyLockGuard guard(lock);
    const int length = static_cast<int>(ring.size());
    const int kept = std::min(count, length);
    // Of more samples than the ring holds, only the last ones are copied, but all are counted.
    samples += count - kept;
    extent.end += count;
    extent.oldest = std::max(extent.oldest, extent.end - length);
    ForRuns(extent.end - kept, kept, [&](std::size_t at, int run) {
        std::copy_n(samples, run, ring.data() + at);
        samples += run;
    });
}

NySampleHistory::Extent NySampleHistory::GetExtent() const
{
    const NyLockGuard guard(lock);
    return extent;
}

bool NySampleHistory::Read(std::int64_t first, float* target, int count) const
{
    const NyLockGuard guard(lock);
    // Checked under the same lock as the copy, so Write cannot overwrite samples in between. On
    // failure the target stays untouched.
    if (first < extent.oldest || first + count > extent.end)
        return false;
    ForRuns(first, count, [&](std::size_t at, int run) {
        std::copy_n(ring.data() + at, run, target);
        target += run;
    });
    return true;
}

void NySampleHistory::Extend(int length)
{
    if (length <= static_cast<int>(ring.size()))
        return;
    // Allocated before the lock is taken, so the audio thread does not wait for it.
    std::vector<float> longer(std::bit_ceil(static_cast<std::size_t>(length)));
    const NyLockGuard guard(lock);
    std::int64_t first = extent.oldest;
    ForRuns(first, static_cast<int>(extent.end - first), [&](std::size_t at, int run) {
        // What lies in one run here does so in any longer ring too.
        std::copy_n(
            ring.data() + at, run, longer.data() + (static_cast<std::size_t>(first) & (longer.size() - 1)));
        first += run;
    });
    // The old ring is now in `longer`, which was declared before the guard and is therefore freed
    // after the unlock.
    ring.swap(longer);
}

void NySampleHistory::Clear()
{
    const NyLockGuard guard(lock);
    // Counting starts at 0 again, so positions from before are void. The ring keeps its size.
    extent = {};
}

// Calls run(index, length) for the one or two runs in which the samples lie in the ring.
template <class Run>
void NySampleHistory::ForRuns(std::int64_t first, int count, Run run) const
{
    while (count > 0) {
        // In a ring of 8, five samples from number 6 on make the runs (6, 2) and (0, 3).
        const std::size_t at = static_cast<std::size_t>(first) & (ring.size() - 1);
        const int length = std::min(count, static_cast<int>(ring.size() - at));
        run(at, length);
        first += length;
        count -= length;
    }
}
