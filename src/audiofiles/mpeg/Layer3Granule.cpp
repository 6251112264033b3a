/*
 * Reads one channel's granule from the bit stream and turns it into scaled frequency lines. The
 * side information comes first: it sets the block type, the regions of the Huffman tables and the
 * list of bands on which the later steps rest. The main data then gives scale factors, pairs and
 * quadruples, and requantizing applies each band's gain. Lines stay in the coded order, in which
 * the bands are listed, until Reorder interleaves the windows of short blocks; intensity gains
 * must be used before that. Lookup tables for the codes and powers are shared by all granules.
 */
#include "audiofiles/mpeg/Layer3Granule.h"

#include "audiofiles/mpeg/HuffmanCodes.h"
#include "core/NyGlobal.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>
#include <vector>

namespace {

constexpr int LineCount = NyHybridFilter::LineCount;

// Where the scale factor bands of long blocks and of a short block's window begin.
struct BandTable {
    // The lowest frequency that the table serves; the tables stand from high to low.
    int frequency;
    // 22 bands and, as a last entry, the end of the lines, which stops the loops over them.
    short longStarts[23];
    short shortStarts[14];
};

// clang-format off
constexpr BandTable BandTables[]{
    {48000, {0, 4, 8, 12, 16, 20, 24, 30, 36, 42, 50, 60, 72, 88, 106, 128, 156, 190, 230, 276, 330, 384, 576},
            {0, 4, 8, 12, 16, 22, 28, 38, 50, 64, 80, 100, 126, 192}},
    {44100, {0, 4, 8, 12, 16, 20, 24, 30, 36, 44, 52, 62, 74, 90, 110, 134, 162, 196, 238, 288, 342, 418, 576},
            {0, 4, 8, 12, 16, 22, 30, 40, 52, 66, 84, 106, 136, 192}},
    {32000, {0, 4, 8, 12, 16, 20, 24, 30, 36, 44, 54, 66, 82, 102, 126, 156, 194, 240, 296, 364, 448, 550, 576},
            {0, 4, 8, 12, 16, 22, 30, 42, 58, 78, 104, 138, 180, 192}},
    {24000, {0, 6, 12, 18, 24, 30, 36, 44, 54, 66, 80, 96, 114, 136, 162, 194, 232, 278, 332, 394, 464, 540, 576},
            {0, 4, 8, 12, 18, 26, 36, 48, 62, 80, 104, 136, 180, 192}},
    {22050, {0, 6, 12, 18, 24, 30, 36, 44, 54, 66, 80, 96, 116, 140, 168, 200, 238, 284, 336, 396, 464, 522, 576},
            {0, 4, 8, 12, 18, 24, 32, 42, 56, 74, 100, 132, 174, 192}},
    // For 12000 and 16000 too.
    {11025, {0, 6, 12, 18, 24, 30, 36, 44, 54, 66, 80, 96, 116, 140, 168, 200, 238, 284, 336, 396, 464, 522, 576},
            {0, 4, 8, 12, 18, 26, 36, 48, 62, 80, 104, 134, 174, 192}},
    {8000,  {0, 12, 24, 36, 48, 60, 72, 88, 108, 132, 160, 192, 232, 280, 336, 400, 476, 566, 568, 570, 572, 574, 576},
            {0, 8, 16, 24, 36, 52, 72, 96, 124, 160, 162, 164, 166, 192}},
};
// clang-format on

const BandTable& BandTableOf(const NyMpegHeader& header)
{
    // Takes the first table that is not above the header's frequency, so 16000 passes 22050 and
    // stops at 11025. The frequency must be 8000 or more, or no table is found.
    return *std::ranges::find_if(
        BandTables, [&](const BandTable& table) { return table.frequency <= header.frequency; });
}

constexpr int MixedShortBands = 3; // a mixed block has long bands in their place
constexpr std::uint8_t Preemphasis[22]{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 2, 2, 3, 3, 3, 2, 0};

// Finds the word at the start of some bits in one step, a long one in two.
class HuffmanLookup {
public:
    // An entry of the first table either holds a word's value and length, or has furtherBits above
    // 0 and leads to a second table. Entries that no word reaches stay 0 and use up no bits.
    struct Entry {
        std::uint16_t value = 0; // x * 16 + y; or where the table of the longer words begins
        std::uint8_t length = 0;
        std::uint8_t furtherBits = 0; // that index such a table
    };

    // Builds the tables in three passes: find how many bits the longest word behind each first
    // byte still needs, append a second table for each such byte, then enter the words. A code
    // without words leaves all entries 0, so each pair is read as 0, 0 from no bits at all.
    explicit HuffmanLookup(const HuffmanCode& code)
        : entries(1 << FirstBits)
    {
        // A short word is padded with zeros and a long one cut: 101 becomes 10100000, or 160,
        // while a word of 10 bits loses its last two.
        const auto firstBitsOf = [&](std::size_t i) { return code.words[i] << FirstBits >> code.lengths[i]; };
        for (std::size_t i = 0; i < code.words.size(); ++i) {
            std::uint8_t& further = entries[firstBitsOf(i)].furtherBits;
            // Short words give a negative number here, and the maximum leaves the 0 in place.
            further = static_cast<std::uint8_t>(std::max<int>(further, code.lengths[i] - FirstBits));
        }
        // Only the first table is walked, although entries grows meanwhile. The appended part is
        // indexed by the bits after the first eight.
        for (int first = 0; first < 1 << FirstBits; ++first) {
            if (entries[first].furtherBits > 0) {
                entries[first].value = static_cast<std::uint16_t>(entries.size());
                entries.resize(entries.size() + (std::size_t{1} << entries[first].furtherBits));
            }
        }
        for (std::size_t i = 0; i < code.words.size(); ++i) {
            const Entry first = entries[firstBitsOf(i)];
            // The bits that a lookup sees beyond the word can be anything, so the word is entered
            // once for each of their values. 101 leaves 5 bits unused and fills the 32 entries
            // from 160 to 191. A word of 10 bits beside one of 11 leaves one unused and fills two
            // entries of the second table.
            const int unused = FirstBits + first.furtherBits - code.lengths[i];
            const int filled = code.words[i] << unused;
            const int start =
                first.furtherBits > 0 ? first.value + filled % (1 << first.furtherBits) : filled;
            // Brings tables of every size to one form, so that a reader can split with 16: in a
            // table of size 3, index 5 is x = 1 and y = 2, and becomes 18.
            const auto value = static_cast<std::uint16_t>(i / code.size * 16 + i % code.size);
            // The length is that of the whole word, also in a second table, so the caller takes
            // all its bits at once.
            std::fill_n(entries.begin() + start, 1 << unused, Entry{value, code.lengths[i]});
        }
    }

    // The next bit of the stream must be the highest of `bits`.
    Entry Find(std::uint64_t bits) const
    {
        // The test for 0 also keeps the second shift below 64, where it would be undefined.
        const Entry first = entries[bits >> (64 - FirstBits)];
        return first.furtherBits == 0
            ? first
            : entries[first.value + (bits << FirstBits >> (64 - first.furtherBits))];
    }

private:
    static constexpr int FirstBits = 8;
    std::vector<Entry> entries;
};

// Built once from the code lists, since every granule needs the same ones.
struct Tables {
    Tables()
    {
        for (int value = 0; value < std::ssize(powers); ++value)
            powers[value] = static_cast<float>(std::pow(value, 4.0 / 3));
    }

    std::vector<HuffmanLookup> pairs{std::begin(PairCodes), std::end(PairCodes)};
    std::vector<HuffmanLookup> quadruples{std::begin(QuadrupleCodes), std::end(QuadrupleCodes)};
    // Reaches up to 8206, which is 15 plus the largest number that 13 extra bits can hold.
    float powers[15 + (1 << 13)];
};

// With constinit no code runs for this object at program start, so it can't depend on the order in
// which globals are set up.
constinit NyGlobal<Tables> tables;

// The bits that belong to one word of a code, taken without a branch: their values follow no pattern.
struct Word {
    int Take(int count)
    {
        // Shifting in two steps makes a count of 0 valid: one shift by 64 would be undefined,
        // while this gives 0.
        const auto number = static_cast<int>(bits >> 1 >> (63 - count));
        bits <<= count;
        used += count;
        return number;
    }
    // A value that is not 0 is followed by its sign.
    float Signed(float size)
    {
        // Takes one bit for a value other than 0 and none for 0, and moves it to the place of a
        // float's sign.
        const auto sign = static_cast<std::uint32_t>(Take(size != 0)) << 31;
        return std::bit_cast<float>(std::bit_cast<std::uint32_t>(size) | sign);
    }
    int Decode(const HuffmanLookup& lookup)
    {
        const HuffmanLookup::Entry entry = lookup.Find(bits);
        Take(entry.length);
        return entry.value;
    }

    std::uint64_t bits;
    // What the caller must skip in the stream, as Word works on a copy of the bits.
    int used = 0;
};

} // namespace

// The fields are read in the order in which they are stored, so no read can be moved. Both
// branches for the window take 22 bits, which keeps the size the same for every granule of a
// stream.
void Layer3Granule::ReadSideInformation(const NyMpegHeader& header, NyBitReader& bits)
{
    const BandTable& table = BandTableOf(header);
    // Counts the scale factors as well as the code words of the main data.
    bitCount = bits.Read(12);
    // The field can say up to 1022 lines, more than there are.
    const int pairedLines = std::min(2 * bits.Read(9), LineCount);
    globalGain = bits.Read(8);
    scaleFactorCompress = bits.Read(header.HasLowerFrequency() ? 9 : 4);

    bool isMixed = false;
    // With a switched window only two tables are sent. The second region then runs to the end of
    // the pairs, and the third is empty, so its old table number is not used.
    regionEnds[1] = regionEnds[2] = LineCount;
    if (const bool switchesWindow = bits.Read(1); switchesWindow) {
        blockType = static_cast<BlockType>(bits.Read(2));
        isMixed = bits.Read(1);
        for (int& pairTable : std::span(pairTables).first(2))
            pairTable = bits.Read(5);
        for (int& gain : subblockGains)
            gain = bits.Read(3);
        regionEnds[0] =
            blockType == BlockType::Short ? 3 * table.shortStarts[MixedShortBands] : table.longStarts[8];
    } else {
        blockType = BlockType::Long;
        for (int& pairTable : pairTables)
            pairTable = bits.Read(5);
        // Both counts are stored less one. With 15 and 7 the regions would end after 16 and 24
        // bands, and the second is held to 22, the end of the lines.
        const int firstBands = bits.Read(4) + 1;
        regionEnds[0] = table.longStarts[firstBands];
        regionEnds[1] = table.longStarts[std::min(firstBands + bits.Read(3) + 1, 22)];
    }
    // Every end is even, as the band starts used here and pairedLines are, so a pair never crosses
    // from one region into the next or past the last line.
    for (int& end : regionEnds)
        end = std::min(end, pairedLines);

    // At the lower frequencies there is no such bit, and none is read; GetLowerFrequencyPartition
    // sets the flag later.
    hasPreemphasis = !header.HasLowerFrequency() && bits.Read(1);
    hasCoarseScale = bits.Read(1);
    quadrupleTable = bits.Read(1);
    // Needs the block type read above.
    ListBands(header, isMixed);
}

// Lists long bands up to longLines and short ones from there on, so a mixed block gets both. A
// short block has 13 bands in 3 windows, 39 in all, which is MostBands; a long one has 22.
void Layer3Granule::ListBands(const NyMpegHeader& header, bool isMixed)
{
    const BandTable& table = BandTableOf(header);
    mixedLines = isMixed ? 3 * table.shortStarts[MixedShortBands] : 0;
    const int longLines = blockType == BlockType::Short ? mixedLines : LineCount;

    bandCount = 0;
    // In a mixed block at 44100 the bands from 0 to 30 are taken, eight of them, and the ninth
    // would start at 36, where the short ones begin.
    for (const short* start = table.longStarts; *start < longLines; ++start)
        bands[bandCount++] = {*start, start[1] - *start, ScaleFactorBand::NoWindow};
    for (const short* start = table.shortStarts; 3 * *start < LineCount; ++start) {
        const int width = start[1] - *start;
        for (int window = 0; window < 3 && 3 * *start >= longLines; ++window)
            bands[bandCount++] = {3 * *start + window * width, width, window};
    }
}

// The bits must stand at the start of this granule's part, and ReadSideInformation must have run
// for it. Scale factors come before the code words, and the gains are applied once both are known.
void Layer3Granule::ReadMainData(
    const NyMpegHeader& header, NyBitReader& bits, int channel, const Layer3Granule& first, int shared)
{
    const std::size_t end = bits.position + static_cast<std::size_t>(bitCount);
    const bool holdsIntensities = channel == 1 && header.UsesIntensityStereo();
    // The partition is worked out before any scale factor is read, and at the lower frequencies
    // this also settles hasPreemphasis for Requantize. Short blocks always read scale factors of
    // their own.
    ReadScaleFactors(bits,
        header.HasLowerFrequency() ? GetLowerFrequencyPartition(holdsIntensities) : GetPartition(), first,
        blockType == BlockType::Short ? 0 : shared);

    const int lineCount = ReadQuadruples(bits, ReadPairs(bits), end);
    // Clears what an earlier frame left, and the lines of a quadruple that ran past the end.
    std::fill(lines.begin() + lineCount, lines.end(), 0.0f);
    Requantize(lineCount);
    // Skips padding, or goes back if the words ran too far, so that the next channel starts in the
    // right place.
    bits.position = end;
}

// One number picks two bit counts, one for the first two parts and one for the last two. With 10,
// a long block has 2 bits for each of its first 11 bands and 3 for the next 10.
Layer3Granule::Partition Layer3Granule::GetPartition() const
{
    constexpr int LowerBits[16]{0, 0, 0, 0, 3, 1, 1, 1, 2, 2, 2, 3, 3, 3, 4, 4};
    constexpr int UpperBits[16]{0, 1, 2, 3, 0, 1, 2, 3, 1, 2, 3, 1, 2, 3, 2, 3};
    const int lower = LowerBits[scaleFactorCompress];
    const int upper = UpperBits[scaleFactorCompress];
    if (blockType != BlockType::Short)
        return {{6, 5, 5, 5}, {lower, lower, upper, upper}};
    return {{mixedLines > 0 ? 8 : 9, 9, 9, 9}, {lower, lower, upper, upper}};
}

// Each scheme has a range of the numbers, in which they count through the bit counts of its parts.
Layer3Granule::Partition Layer3Granule::GetLowerFrequencyPartition(bool holdsIntensities)
{
    // The counts of a row add up to 21 bands in a long block, 36 in a short one and 33 in a mixed
    // one, all but the highest band of each window.
    static constexpr struct {
        std::array<int, 4> choices;
        std::array<int, 4> counts[3]; // in a long, a short and a mixed block
    } Schemes[2][3]{
        {
            {{5, 5, 4, 4}, {{6, 5, 5, 5}, {9, 9, 9, 9}, {6, 9, 9, 9}}},
            {{5, 5, 4, 1}, {{6, 5, 7, 3}, {9, 9, 12, 6}, {6, 9, 12, 6}}},
            {{4, 3, 1, 1}, {{11, 10, 0, 0}, {18, 18, 0, 0}, {15, 18, 0, 0}}},
        },
        {
            {{5, 6, 6, 1}, {{7, 7, 7, 0}, {12, 12, 12, 0}, {6, 15, 12, 0}}},
            {{4, 4, 4, 1}, {{6, 6, 6, 3}, {12, 9, 9, 6}, {6, 12, 9, 6}}},
            {{4, 3, 1, 1}, {{8, 8, 5, 0}, {15, 12, 9, 0}, {6, 18, 9, 0}}},
        },
    };

    // The lowest bit is left out here, as GetIntensityGains takes the step of the gains from it.
    int number = holdsIntensities ? scaleFactorCompress / 2 : scaleFactorCompress;
    // Needs no bound: the ranges are 400, 100 and 12, together the 512 values of nine bits, or
    // 180, 64 and 12 for the 256 halved ones.
    for (const auto* scheme = Schemes[holdsIntensities];; ++scheme) {
        Partition partition{scheme->counts[blockType != BlockType::Short ? 0 : mixedLines == 0 ? 1 : 2], {}};
        int range = 1;
        for (int part = 3; part >= 0; --part) {
            // Takes the number apart like digits, the last part lowest: 300 gives 0, 3, 3 and 3
            // from the last to the first, so the bit counts are 3, 3, 3 and 0.
            partition.bitCounts[part] = number / range % scheme->choices[part];
            range *= scheme->choices[part];
        }
        // Set anew for each scheme tried, so the one that is returned decides.
        hasPreemphasis = scheme == &Schemes[0][2];
        if (number < range)
            return partition;
        number -= range;
    }
}

// The highest band has no scale factor.
void Layer3Granule::ReadScaleFactors(
    NyBitReader& bits, const Partition& partition, const Layer3Granule& first, int shared)
{
    int band = 0;
    for (int part = 0; part < 4; ++part) {
        // The highest of the four bits stands for the first part.
        const bool isShared = shared & (8 >> part);
        for (int i = 0; i < partition.counts[part]; ++i, ++band) {
            scaleFactors[band] = isShared ? first.scaleFactors[band] : bits.Read(partition.bitCounts[part]);
            // With a bit count of 0 this is true for the value 0, which is why GetIntensityGains
            // also asks for a position above 0.
            isLargestScaleFactor[band] = scaleFactors[band] == (1 << partition.bitCounts[part]) - 1;
        }
    }
    // The highest band is given 0 here, in place of a value from an earlier frame.
    std::fill(scaleFactors.begin() + band, scaleFactors.end(), 0);
}

// Answers the line at which they end.
int Layer3Granule::ReadPairs(NyBitReader& bits)
{
    const Tables& table = *tables;
    int line = 0;
    for (int region = 0; region < 3; ++region) {
        const HuffmanLookup& lookup = table.pairs[pairTables[region]];
        const int extraBits = PairCodes[pairTables[region]].extraBits;
        while (line < regionEnds[region]) {
            Word word{bits.Look()};
            const int pair = word.Decode(lookup);
            // The extra bits and the sign of x come before those of y, so the two can't be taken
            // in another order. A 15 whose extra bits hold 100 stands for 115.
            for (const int value : {pair / 16, pair % 16})
                lines[line++] = word.Signed(table.powers[value == 15 ? value + word.Take(extraBits) : value]);
            bits.Skip(word.used);
        }
    }
    return line;
}

// Values of -1, 0 and 1, as long as the granule's bits last.
int Layer3Granule::ReadQuadruples(NyBitReader& bits, int line, std::size_t end)
{
    const HuffmanLookup& lookup = tables->quadruples[quadrupleTable];
    // If the pairs have already used up the granule's bits, nothing is read.
    for (; line + 4 <= LineCount && bits.position < end; line += 4) {
        Word word{bits.Look()};
        const int quadruple = word.Decode(lookup);
        // The highest of the four bits belongs to the lowest line.
        for (int i = 0; i < 4; ++i)
            lines[line + i] = word.Signed(static_cast<float>(quadruple >> (3 - i) & 1));
        bits.Skip(word.used);
        // Leaves before the line is advanced, so a quadruple that needed bits beyond the end is
        // not counted.
        if (bits.position > end)
            break;
    }
    return line;
}

void Layer3Granule::Requantize(int lineCount)
{
    constexpr int UnityGain = 210;
    // Bands are listed by rising start, so the first that begins beyond the lines read ends the
    // work; the rest are 0.
    for (int i = 0; i < bandCount && bands[i].start < lineCount; ++i) {
        const ScaleFactorBand& band = bands[i];
        const bool isLong = band.window == ScaleFactorBand::NoWindow;
        // Long bands come first in the list, so i is also their index in Preemphasis.
        const int scaleFactor = scaleFactors[i] + (isLong && hasPreemphasis ? Preemphasis[i] : 0);
        // The gain is summed in quarters of a power of two. A globalGain of 210 and a scale factor
        // of 1 give -2, or 0.71 with the finer scale; a subblock gain of 1 takes away 8, which is
        // a quarter of the size.
        const int quarterOctaves = globalGain - UnityGain - (hasCoarseScale ? 4 : 2) * scaleFactor
            - (isLong ? 0 : 8 * subblockGains[band.window]);
        const float gain = std::exp2(static_cast<float>(quarterOctaves) / 4);
        for (float& line : std::span(lines).subspan(band.start, band.width))
            line *= gain;
    }
}

void Layer3Granule::Reorder()
{
    if (blockType != BlockType::Short)
        return;
    // Lines move to places that are still to be read, so the source must be a copy.
    const Lines coded = lines;
    for (const ScaleFactorBand& band : Bands()) {
        if (band.window == ScaleFactorBand::NoWindow)
            continue;
        const int first = band.start - band.window * band.width + band.window;
        for (int i = 0; i < band.width; ++i)
            lines[first + 3 * i] = coded[band.start + i];
    }
}

std::optional<std::array<float, 2>> Layer3Granule::GetIntensityGains(
    const NyMpegHeader& header, int band, std::uint64_t silentBands) const
{
    // The highest band stands where the one below it does, or in the middle when that one sounds.
    const int windows = blockType == BlockType::Short ? 3 : 1;
    // In a long block band 21 looks at band 20; in a short one band 38 looks at 35, three back, to
    // stay in the same window.
    const int source = band + windows < bandCount ? band : band - windows;
    // The two position scales differ: 3 is halfway from 0 to 6, while at the lower frequencies 0
    // leaves both sides at full gain.
    const int middle = header.HasLowerFrequency() ? 0 : 3;
    const int position = silentBands >> source & 1 ? scaleFactors[source] : middle;

    if (!header.HasLowerFrequency()) {
        constexpr int Leftmost = 6;
        if (position > Leftmost)
            return std::nullopt;
        // Position 0 gives the left side nothing, 3 gives each side half, and 6 gives the left
        // side all.
        const float angle = static_cast<float>(position) * std::numbers::pi_v<float> / 2 / Leftmost;
        const float left = std::sin(angle) / (std::sin(angle) + std::cos(angle));
        return std::array{left, 1 - left};
    }

    // From the middle outwards, to the right and to the left by turns.
    if (isLargestScaleFactor[source] && position > 0)
        return std::nullopt;
    // Each step weakens one side by 2 to the power of -1/4, or -1/2 if the lowest bit is set.
    // Position 3 is two steps, so the left gain is 0.71 or 0.5 and the right one stays 1.
    const float weaker =
        std::exp2(static_cast<float>(-(1 + scaleFactorCompress % 2) * ((position + 1) / 2)) / 4);
    return position % 2 == 1 ? std::array{weaker, 1.0f} : std::array{1.0f, weaker};
}
