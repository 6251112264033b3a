#pragma once

#include "audiofiles/mpeg/NyMpegHeader.h"

// In layer III each subband is cut into 18 lines. This turns the 576 lines of a channel's granule back into
// 18 slots.
class NyHybridFilter {
public:
    static constexpr int LineCount = 576;
    static constexpr int SlotCount = 18;
    using Lines = std::array<float, LineCount>;

    enum class BlockType { Long, Start, Short, Stop };

    // The lines of a short block lie by frequency, each with its three windows. The lowest `mixedSubbands`
    // are long ones whatever the type.
    void Synthesize(Lines& lines, BlockType type, int mixedSubbands, NySubbandSlot* slots);

private:
    NySubbandSlot overlap[SlotCount]{};
};
