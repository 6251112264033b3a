/*
 * Reduces aliasing in the caller's lines, which it changes in place, regroups them so that the 32
 * subbands lie side by side, and makes a windowed block of 36 samples for each subband by an
 * inverse MDCT. The first 18 are added to what the previous call left in `overlap`; the last 18
 * wait there for the next call. An object therefore serves one channel, and its granules must come
 * in order.
 */
#include "audiofiles/mpeg/NyHybridFilter.h"

#include "core/NyGlobal.h"
#include "platform/vector/ForThisProcessor.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

using std::numbers::pi;
using BlockType = NyHybridFilter::BlockType;

constexpr int Half = NyHybridFilter::SlotCount;
constexpr int Length = 2 * Half; // of a block; the next one overlaps its second half
constexpr int Subbands = 32;

// For Start the window rises over 18 samples, stays 1 up to sample 23, falls from 24 to 29 and is
// 0 from 30 on, which fits the first short window of the block that follows. Stop is its mirror
// image.
double WindowOf(BlockType type, int i)
{
    if (type == BlockType::Stop)
        return WindowOf(BlockType::Start, Length - 1 - i);
    if (type == BlockType::Long || i < Half)
        return std::sin(pi / Length * (i + 0.5));
    return i < 24 ? 1 : i < 30 ? std::sin(pi / 12 * (i - Half + 0.5)) : 0;
}

// What a line adds to a sample of the inverse MDCT of `count` lines.
double Basis(int count, int sample, int line)
{
    return std::cos(pi / (4 * count) * (2 * sample + 1 + count) * (2 * line + 1));
}

struct Tables {
    Tables()
    {
        constexpr double AliasCoefficients[]{-0.6, -0.535, -0.33, -0.185, -0.095, -0.041, -0.0142, -0.0037};
        for (int i = 0; i < 8; ++i) {
            // Cosine and sine of one angle, so that their squares add up to 1 and ReduceAliasing
            // only rotates: -0.6 gives about 0.857 and -0.514.
            aliasCosine[i] = static_cast<float>(1 / std::hypot(1, AliasCoefficients[i]));
            aliasSine[i] = static_cast<float>(AliasCoefficients[i] / std::hypot(1, AliasCoefficients[i]));
        }
        for (int i = 0; i < Length; ++i) {
            // The row for Short stays zero, since its window is already in `shortBasis`.
            for (const BlockType type : {BlockType::Long, BlockType::Start, BlockType::Stop})
                windows[static_cast<int>(type)][i] = static_cast<float>(WindowOf(type, i));
        }
        for (int i = 0; i < Half; ++i) {
            for (int line = 0; line < Half; ++line)
                longBasis[i][line] = static_cast<float>(Basis(Half, i + Half / 2, line));
        }
        for (int i = 0; i < 12; ++i) {
            for (int line = 0; line < 6; ++line)
                shortBasis[i][line] = static_cast<float>(Basis(6, i, line) * std::sin(pi / 12 * (i + 0.5)));
        }
    }

    float aliasCosine[8];
    float aliasSine[8];
    float windows[4][Length]{};
    float longBasis[Half][Half]; // of the middle of the block, which its ends mirror
    float shortBasis[12][6];     // with the window
};

constinit NyGlobal<Tables> tables;

// Between neighbouring subbands, up to the given one.
void ReduceAliasing(const Tables& table, NyHybridFilter::Lines& lines, int subbands)
{
    for (int border = Half; border < subbands * Half; border += Half) {
        for (int i = 0; i < 8; ++i) {
            const float below = lines[border - 1 - i];
            const float above = lines[border + i];
            lines[border - 1 - i] = below * table.aliasCosine[i] - above * table.aliasSine[i];
            lines[border + i] = above * table.aliasCosine[i] + below * table.aliasSine[i];
        }
    }
}

// All subbands side by side: that is what becomes vector code.
using Block = std::array<NySubbandSlot, Length>;

NySubbandSlot Weigh(const float* weights, const NySubbandSlot* lines, int count, int stride)
{
    NySubbandSlot sum{};
    for (int line = 0; line < count; ++line) {
        for (int i = 0; i < Subbands; ++i)
            sum[i] += weights[line] * lines[line * stride][i];
    }
    return sum;
}

Block TransformLong(const Tables& table, const NySubbandSlot* lines, BlockType type)
{
    const float* const window = table.windows[static_cast<int>(type)];
    Block block;
    for (int sample = Half / 2; sample < Half / 2 + Half; ++sample) {
        const NySubbandSlot values = Weigh(table.longBasis[sample - Half / 2], lines, Half, 1);
        // Samples 9 to 26 are computed, and each gives a second one: 9 to 17 are mirrored into 8
        // to 0 with the sign turned, 18 to 26 into 35 to 27 as they are. This halves the sums and
        // fills all 36 samples, so `block` needs no zeros beforehand.
        const int mirror = (sample < Half ? Half : Half + Length) - 1 - sample;
        const float mirrorWeight = sample < Half ? -window[mirror] : window[mirror];
        for (int i = 0; i < Subbands; ++i) {
            block[sample][i] = values[i] * window[sample];
            block[mirror][i] = values[i] * mirrorWeight;
        }
    }
    return block;
}

Block TransformShort(const Tables& table, const NySubbandSlot* lines)
{
    Block block{};
    for (int window = 0; window < 3; ++window) {
        for (int sample = 0; sample < 12; ++sample) {
            const NySubbandSlot values = Weigh(table.shortBasis[sample], lines + window, 6, 3);
            // The windows cover samples 6 to 17, 12 to 23 and 18 to 29. Neighbours overlap and
            // must be added up, and the six samples at either end stay 0.
            for (int i = 0; i < Subbands; ++i)
                block[6 * (window + 1) + sample][i] += values[i];
        }
    }
    return block;
}

} // namespace

void NyHybridFilter::Synthesize(Lines& lines, BlockType type, int mixedSubbands, NySubbandSlot* slots)
{
    const Tables& table = *tables;
    ForThisProcessor([&] {
        ReduceAliasing(table, lines, type == BlockType::Short ? mixedSubbands : Subbands);
        NySubbandSlot sideBySide[Half];
        for (int subband = 0; subband < Subbands; ++subband) {
            for (int line = 0; line < Half; ++line)
                sideBySide[line][subband] = lines[subband * Half + line];
        }

        Block block = type == BlockType::Short ? TransformShort(table, sideBySide)
                                               : TransformLong(table, sideBySide, type);
        // The block already holds all subbands in the transform of the type; the lowest are now
        // overwritten with long ones.
        if (mixedSubbands > 0) {
            const Block lowest = TransformLong(table, sideBySide, BlockType::Long);
            for (int sample = 0; sample < Length; ++sample)
                std::copy_n(lowest[sample].begin(), mixedSubbands, block[sample].begin());
        }

        // The spectrum of every other subband lies upside down.
        for (int slot = 0; slot < Half; ++slot) {
            // The sign turns only where slot and subband are both odd, as in slot 3 and subband 5.
            // The old overlap has to be added before it is replaced below.
            for (int i = 0; i < Subbands; ++i)
                slots[slot][i] =
                    (block[slot][i] + overlap[slot][i]) * static_cast<float>(1 - 2 * (slot & i & 1));
            overlap[slot] = block[Half + slot];
        }
    });
}
