#pragma once

#include "audiofiles/mpeg/NyMpegHeader.h"

// The synthesis of one channel: joins 32 subbands to samples, on the scale of 16 bits.
class NyPolyphaseFilter {
public:
    static constexpr int SlotCount = 36;
    using Slots = std::array<NySubbandSlot, SlotCount>;

    // Each slot becomes 32 samples, in its place.
    void Synthesize(Slots& slots);

private:
    static constexpr int Depth = 16; // of the slots that a sample depends on

    // What each slot adds to the 64 samples from its own on. That repeats, with changing sign, under the
    // window.
    float vectors[Depth - 1 + SlotCount][64]{};
};
