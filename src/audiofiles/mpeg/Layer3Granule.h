#pragma once

#include "audiofiles/mpeg/NyBitReader.h"
#include "audiofiles/mpeg/NyHybridFilter.h"

// Lines that share a scale factor. In the coded order a short block's band comes three times, once for each
// window.
struct ScaleFactorBand {
    static constexpr int NoWindow = -1;

    int start; // in the coded order
    int width;
    int window;
};

// Half a frame of one channel in layer III, or a whole one at the lower frequencies: from its bits to its
// lines.
class Layer3Granule {
public:
    using Lines = NyHybridFilter::Lines;
    using BlockType = NyHybridFilter::BlockType;

    void ReadSideInformation(const NyMpegHeader& header, NyBitReader& bits);
    // The parts named by `shared` keep the scale factors of the frame's first granule. Leaves the bits at the
    // end.
    void ReadMainData(
        const NyMpegHeader& header, NyBitReader& bits, int channel, const Layer3Granule& first, int shared);
    // From the coded order to that of the hybrid filter.
    void Reorder();

    std::span<const ScaleFactorBand> Bands() const { return std::span(bands).first(bandCount); }
    int MixedSubbands() const { return mixedLines / NyHybridFilter::SlotCount; }

    // In the right channel's silent bands, a bit for each, the scale factors say where intensity stereo
    // places the left one. Nothing where it does not apply; else the gains of both sides.
    std::optional<std::array<float, 2>> GetIntensityGains(
        const NyMpegHeader& header, int band, std::uint64_t silentBands) const;

    BlockType blockType = BlockType::Long;
    Lines lines;

private:
    static constexpr int MostBands = 39;

    // The scale factors come in four parts.
    struct Partition {
        std::array<int, 4> counts;
        std::array<int, 4> bitCounts;
    };

    void ListBands(const NyMpegHeader& header, bool isMixed);
    Partition GetPartition() const;
    Partition GetLowerFrequencyPartition(bool holdsIntensities);
    void ReadScaleFactors(
        NyBitReader& bits, const Partition& partition, const Layer3Granule& first, int shared);
    int ReadPairs(NyBitReader& bits);
    int ReadQuadruples(NyBitReader& bits, int line, std::size_t end);
    void Requantize(int lineCount);

    // The side information.
    int bitCount = 0;
    int globalGain = 0;
    int scaleFactorCompress = 0;
    int subblockGains[3]{};
    bool hasPreemphasis = false;
    bool hasCoarseScale = false;
    int regionEnds[3]{};
    int pairTables[3]{};
    int quadrupleTable = 0;

    ScaleFactorBand bands[MostBands];
    int bandCount = 0;
    int mixedLines = 0; // the long part of a mixed block
    std::array<int, MostBands> scaleFactors{};
    std::array<bool, MostBands> isLargestScaleFactor{};
};
