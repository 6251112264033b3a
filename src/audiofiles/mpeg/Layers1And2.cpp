#include "audiofiles/mpeg/Layers1And2.h"

#include <bit>
#include <cmath>

namespace {

constexpr int Subbands = 32;

// How many levels a subband's samples have, for each number that its allocation can be.
struct Allocation {
    // A row serves the subbands from here up to the first one of the next row.
    int firstSubband;
    // How many bits the allocation takes, so a row needs 2 to this power entries: 2 bits choose
    // among 4.
    int bitCount;
    // 0 marks a silent subband, which has neither scale factors nor samples in the frame.
    int levels[16];
};

constexpr Allocation Layer1[]{
    {0, 4, {0, 3, 7, 15, 31, 63, 127, 255, 511, 1023, 2047, 4095, 8191, 16383, 32767, 65535}},
};
constexpr Allocation HighRates[]{
    {0, 4, {0, 3, 7, 15, 31, 63, 127, 255, 511, 1023, 2047, 4095, 8191, 16383, 32767, 65535}},
    {3, 4, {0, 3, 5, 7, 9, 15, 31, 63, 127, 255, 511, 1023, 2047, 4095, 8191, 65535}},
    {11, 3, {0, 3, 5, 7, 9, 15, 31, 65535}},
    {23, 2, {0, 3, 5, 65535}},
};
constexpr Allocation LowRates[]{
    {0, 4, {0, 3, 5, 9, 15, 31, 63, 127, 255, 511, 1023, 2047, 4095, 8191, 16383, 32767}},
    {2, 3, {0, 3, 5, 9, 15, 31, 63, 127}},
};
constexpr Allocation LowerFrequencies[]{
    {0, 4, {0, 3, 5, 7, 9, 15, 31, 63, 127, 255, 511, 1023, 2047, 4095, 8191, 16383}},
    {4, 3, {0, 3, 5, 9, 15, 31, 63, 127}},
    {11, 2, {0, 3, 5, 9}},
};

// Which subbands a frame holds, and how finely. In joint stereo the channels share the upper ones' samples.
class Subdivision {
public:
    // Reads the allocation at once, so the bits must stand at its start. The mode extension puts
    // the first shared subband at 4, 8, 12 or 16; without joint stereo it is 32, and nothing is
    // shared.
    Subdivision(
        const NyMpegHeader& header, NyBitReader& bits, std::span<const Allocation> table, int subbandCount)
        : channels(header.ChannelCount())
        , used(subbandCount)
        , firstShared(
              header.mode == NyMpegHeader::Mode::JointStereo ? 4 * (header.modeExtension + 1) : Subbands)
    {
        for (int subband = 0; subband < used; ++subband) {
            if (table.size() > 1 && subband == table[1].firstSubband)
                table = table.subspan(1);
            // A shared subband reads no bits for the second channel and copies the first one's
            // levels. Both are then silent or both sound, so a visit to the second always follows
            // one to the first.
            for (int channel = 0; channel < channels; ++channel)
                levels[subband][channel] = HasOwnSamples(subband, channel)
                    ? table[0].levels[bits.Read(table[0].bitCount)]
                    : levels[subband][0];
        }
    }

    bool HasOwnSamples(int subband, int channel) const { return channel == 0 || subband < firstShared; }

    // In the order of the frame: visit(subband, channel, levels) for all that are not silent.
    template <class Visit>
    void ForEach(Visit visit) const
    {
        for (int subband = 0; subband < used; ++subband) {
            for (int channel = 0; channel < channels; ++channel) {
                if (levels[subband][channel] > 0)
                    visit(subband, channel, levels[subband][channel]);
            }
        }
    }

private:
    int channels;
    int used;
    int firstShared;
    int levels[Subbands][2]{};
};

// The rate of one channel and the frequency choose the table and the number of subbands. At 44100,
// 128000 bits for two channels are 64000 each and give 27 subbands; 192000 give 30.
Subdivision ReadLayer2Allocation(const NyMpegHeader& header, NyBitReader& bits)
{
    const int channelRate = header.bitRate / header.ChannelCount();
    if (header.HasLowerFrequency())
        return {header, bits, LowerFrequencies, 30};
    if (channelRate <= 48000)
        return {header, bits, LowRates, header.frequency == 32000 ? 12 : 8};
    return {header, bits, HighRates, channelRate <= 80000 || header.frequency == 48000 ? 27 : 30};
}

float ReadScaleFactor(NyBitReader& bits)
{
    constexpr int Silent = 63;
    const int index = bits.Read(6);
    // Each step of three halves the scale: 0 gives 2, 3 gives 1 and 6 gives 0.5. The highest index
    // means true silence.
    return index == Silent ? 0 : std::exp2(1 - static_cast<float>(index) / 3);
}

int CountBits(int levels)
{
    // The bits that the largest code needs: 3 levels have codes up to 2 and take 2 bits, 65535
    // levels take 16. The count must not be 0, and ForEach leaves such subbands out.
    return static_cast<int>(std::bit_width(static_cast<unsigned>(levels - 1)));
}

// The levels lie evenly between -1 and 1.
float Requantize(int code, int levels)
{
    // Codes 0, 1 and 2 of three levels become -2/3, 0 and 2/3.
    return static_cast<float>(2 * code + 1 - levels) / static_cast<float>(levels);
}

// Three samples of few levels share one number.
std::array<float, 3> ReadTriple(NyBitReader& bits, int levels)
{
    const bool isGrouped = levels == 3 || levels == 5 || levels == 9;
    // Three samples of 3 levels have 27 combinations and fit in 5 bits, where single codes would
    // take 6.
    int group = isGrouped ? bits.Read(CountBits(levels * levels * levels)) : 0;
    std::array<float, 3> samples;
    for (float& sample : samples) {
        // The first sample is the lowest digit: with 3 levels, a group of 14 gives the codes 2, 1
        // and 1.
        sample = Requantize(isGrouped ? group % levels : bits.Read(CountBits(levels)), levels);
        group /= levels;
    }
    return samples;
}

} // namespace

void DecodeLayer1(const NyMpegHeader& header, NyBitReader bits, NySubbandSlot* const slots[2])
{
    const Subdivision subbands(header, bits, Layer1, Subbands);
    // Filled only for subbands that sound, and read only for those.
    float scales[Subbands][2];
    subbands.ForEach(
        [&](int subband, int channel, int) { scales[subband][channel] = ReadScaleFactor(bits); });

    // Kept outside the visits, so that in a shared subband the second channel finds the first
    // one's sample and applies its own scale.
    float sample = 0;
    for (int slot = 0; slot < 12; ++slot) {
        subbands.ForEach([&](int subband, int channel, int levels) {
            if (subbands.HasOwnSamples(subband, channel))
                sample = Requantize(bits.Read(CountBits(levels)), levels);
            slots[channel][slot][subband] = sample * scales[subband][channel];
        });
    }
}

void DecodeLayer2(const NyMpegHeader& header, NyBitReader bits, NySubbandSlot* const slots[2])
{
    // Whether each third of the frame has a scale factor of its own, or keeps the one before.
    constexpr bool Selections[4][3]{
        {true, true, true}, {true, false, true}, {true, false, false}, {true, true, false}};

    // Selections come for all subbands before the first scale factor, so they need a pass of their
    // own.
    const Subdivision subbands = ReadLayer2Allocation(header, bits);
    int selections[Subbands][2];
    subbands.ForEach([&](int subband, int channel, int) { selections[subband][channel] = bits.Read(2); });
    float scales[Subbands][2][3];
    subbands.ForEach([&](int subband, int channel, int) {
        float* const thirds = scales[subband][channel];
        // Every row of Selections begins with true, so thirds[i - 1] is not reached for the first
        // third. Selection 1 reads two scale factors and uses the first for two thirds.
        for (int i = 0; i < 3; ++i)
            thirds[i] = Selections[selections[subband][channel]][i] ? ReadScaleFactor(bits) : thirds[i - 1];
    });

    // Holds the first channel's three samples for the second one in shared subbands.
    std::array<float, 3> samples{};
    // Each visit gives three slots in a row, and slot / 12 finds their third of the frame: slots
    // 12 to 23 use the second scale factor.
    for (int slot = 0; slot < 36; slot += 3) {
        subbands.ForEach([&](int subband, int channel, int levels) {
            if (subbands.HasOwnSamples(subband, channel))
                samples = ReadTriple(bits, levels);
            for (int i = 0; i < 3; ++i)
                slots[channel][slot + i][subband] = samples[i] * scales[subband][channel][slot / 12];
        });
    }
}
