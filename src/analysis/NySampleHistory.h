#pragma once

#include "core/threads/NyLock.h"

#include <cstdint>
#include <vector>

// The latest samples of a signal. The audio thread writes them; who looks at the signal reads them when it
// likes, and keeps the audio thread waiting for a short copy at most.
class NySampleHistory {
public:
    // The samples that are there: from the oldest one up to, not including, the end. They are counted from
    // the first one ever written.
    struct Extent {
        std::int64_t oldest = 0;
        std::int64_t end = 0;
    };

    void Write(const float* samples, int count);

    Extent GetExtent() const;
    // False when one of them is not there.
    bool Read(std::int64_t first, float* target, int count) const;

    // At least so many samples are kept from now on. One thread at a time.
    void Extend(int length);
    void Clear();

private:
    template <class Run>
    void ForRuns(std::int64_t first, int count, Run run) const;

    mutable NyAudioLock lock;
    std::vector<float> ring; // its size is a power of two
    Extent extent;
};
