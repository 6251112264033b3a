/*
 * Delays a signal by the length of a ring: the oldest sample goes out and the new one takes its
 * place. Both ways to change the length first rotate the ring into the order of time, with the
 * oldest at index 0.
 */
#include "dsp/NyDelayLine.h"

#include "dsp/Resampling.h"

#include <algorithm>

bool NyDelayLine::SetLength(int length)
{
    length = std::max(length, 1);
    const int oldLength = Length();
    if (length == oldLength)
        return false;
    std::rotate(ring.begin(), ring.begin() + position, ring.end());
    position = 0;
    // Resampling happens in place, so the ring must hold the longer of both lengths until it is
    // done.
    ring.resize(static_cast<std::size_t>(std::max(length, oldLength)));
    ResampleLinear(ring.data(), oldLength, length);
    ring.resize(static_cast<std::size_t>(length));
    return true;
}

void NyDelayLine::FitLength(int length)
{
    std::rotate(ring.begin(), ring.begin() + position, ring.end());
    position = 0;
    // Going from 5 to 3 drops the two oldest; going from 3 to 5 adds two zeros behind the newest.
    ring.erase(ring.begin(), ring.begin() + std::max(Length() - length, 0));
    ring.resize(static_cast<std::size_t>(length));
}

void NyDelayLine::Process(const float* source, float* target, int count)
{
    if (ring.empty()) {
        std::copy_n(source, std::max(count, 0), target);
        return;
    }
    while (count > 0) {
        const int run = std::min(count, Length() - position);
        float* const place = ring.data() + position;
        for (int i = 0; i < run; ++i) {
            // Saved before the target is written, which may be the same memory.
            const float coming = source[i];
            target[i] = place[i];
            place[i] = coming;
        }
        source += run;
        target += run;
        count -= run;
        position = (position + run) % Length();
    }
}
