#pragma once

#include "platform/vector/VectorArithmetic.h"

// Whether samples can be analysed. One that is no number, or so loud that its square is none, would stay in
// every filter and sum for good: such a run counts as silence.
inline bool IsAudio(const float* samples, int count)
{
    return VectorIsWithin(samples, count, 1e15f);
}
