#pragma once

#include "audiofiles/mpeg/Layer3Granule.h"

// Decodes the frames of a layer III stream, in their order: each may need bytes and sound of those before it.
class Layer3 {
public:
    // What follows the frame's header becomes 18 slots of its channels for each granule.
    void Decode(
        const NyMpegHeader& header, std::span<const std::uint8_t> body, NySubbandSlot* const slots[2]);
    // After the last frame: the 18 slots in which it dies away.
    void Drain(NySubbandSlot* const slots[2]);

    static constexpr int ReservoirSize = 511;
    std::optional<NyHybridFilter::Lines> equalizer; // a gain for each line

private:
    static constexpr int LargestFrame = 1441;

    void Synthesize(Layer3Granule& granule, NyHybridFilter& filter, NySubbandSlot* slots) const;

    std::array<std::uint8_t, ReservoirSize + LargestFrame> mainData{}; // of earlier frames, then of this one
    int bytesHeld = 0;                                                 // of earlier frames
    Layer3Granule granules[2][2];
    NyHybridFilter filters[2];
};
