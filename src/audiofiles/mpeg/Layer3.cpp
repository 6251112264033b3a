/*
 * Turns the body of one layer III frame into subband slots. The side information of all granules
 * is read first; then the frame's own bytes are put behind those kept from earlier frames, and
 * each granule's lines are read from there. The two channels are joined while their lines still
 * stand in the coded order, and after that each is reordered, equalized and passed to its filter.
 * Kept bytes and filters carry over between frames, so frames must come in order and Drain last.
 */
#include "audiofiles/mpeg/Layer3.h"

#include "platform/vector/VectorArithmetic.h"

#include <algorithm>
#include <numbers>
#include <string_view>

namespace {

// The bands of the right channel above its last sound, window by window.
std::uint64_t FindSilentTop(const Layer3Granule& right)
{
    // A long band covers the time of all three windows, so it sets and tests all three bits;
    // window 1 of a short block has the mask 2.
    constexpr int AllWindows = 7;
    const auto bands = right.Bands();
    std::uint64_t silent = 0;
    int soundingWindows = 0;
    for (int i = static_cast<int>(bands.size()) - 1; i >= 0; --i) {
        const int windows = bands[i].window == ScaleFactorBand::NoWindow ? AllWindows : 1 << bands[i].window;
        if (VectorMaxAbs(&right.lines[bands[i].start], bands[i].width) > 0)
            soundingWindows |= windows;
        // Once a window has sounded, no lower band of it counts as silent, even if its own lines
        // are all 0.
        if (!(soundingWindows & windows))
            silent |= std::uint64_t{1} << i;
    }
    return silent;
}

void JoinChannels(const NyMpegHeader& header, Layer3Granule& left, Layer3Granule& right)
{
    // Found before the loop, because the loop writes sound into these bands.
    const std::uint64_t silent = header.UsesIntensityStereo() ? FindSilentTop(right) : 0;
    for (int i = 0; i < std::ssize(right.Bands()); ++i) {
        const ScaleFactorBand& band = right.Bands()[i];
        float* const first = &left.lines[band.start];
        float* const second = &right.lines[band.start];
        if (const auto gains = silent >> i & 1 ? right.GetIntensityGains(header, i, silent) : std::nullopt) {
            // The right side is made from the left one's lines before those are scaled in place.
            VectorCopyScaled(second, first, band.width, (*gains)[1]);
            ScaleFloatArray(first, band.width, (*gains)[0]);
        } else if (header.UsesMidAndSide()) {
            constexpr float Scale = std::numbers::sqrt2_v<float> / 2;
            for (int line = 0; line < band.width; ++line) {
                const float mid = first[line];
                // A mid and a side of 1 give 1.41 on the left and 0 on the right.
                first[line] = (mid + second[line]) * Scale;
                second[line] = (mid - second[line]) * Scale;
            }
        }
    }
}

// Many files begin with a frame that tells of the stream. It sounds silent, and no other refers to its bytes.
bool IsAboutStream(std::span<const std::uint8_t> mainData)
{
    const std::string_view text(reinterpret_cast<const char*>(mainData.data()), mainData.size());
    return text.starts_with("Xing") || text.starts_with("Info");
}

} // namespace

void Layer3::Decode(
    const NyMpegHeader& header, std::span<const std::uint8_t> body, NySubbandSlot* const slots[2])
{
    const bool isLower = header.HasLowerFrequency();
    const int channels = header.ChannelCount();
    const int granuleCount = isLower ? 1 : 2;

    NyBitReader side(body);
    // Nine bits reach back 511 bytes at most, just ReservoirSize, so reading never starts before
    // mainData.
    const int bytesBack = side.Read(isLower ? 8 : 9);
    side.Skip(isLower ? channels : channels == 1 ? 5 : 3); // for private use
    int sharedScaleFactors[2]{};
    for (int& shared : std::span(sharedScaleFactors).first(isLower ? 0 : channels))
        shared = side.Read(4);
    for (int i = 0; i < granuleCount * channels; ++i)
        granules[i / channels][i % channels].ReadSideInformation(header, side);

    // The side information fills whole bytes, 32 for two granules of two channels, so the division
    // drops no bits.
    const auto own = body.subspan(std::min(side.position / 8, body.size()));
    std::ranges::copy(own, mainData.begin() + ReservoirSize);
    NyBitReader bits({&mainData[ReservoirSize - bytesBack], bytesBack + own.size()});
    for (int i = 0; i < granuleCount; ++i) {
        for (int channel = 0; channel < channels; ++channel) {
            granules[i][channel].ReadMainData(
                header, bits, channel, granules[0][channel], i == 0 ? 0 : sharedScaleFactors[channel]);
            if (bytesBack > bytesHeld)
                granules[i][channel].lines.fill(0); // the stream was cut before this frame
        }
        if (header.modeExtension != 0)
            JoinChannels(header, granules[i][0], granules[i][1]);
        for (int channel = 0; channel < channels; ++channel)
            Synthesize(
                granules[i][channel], filters[channel], slots[channel] + i * NyHybridFilter::SlotCount);
    }
    // Keeps the last 511 bytes: after 400 of its own, bytes 400 to 910 move to the front.
    std::shift_left(mainData.begin(), mainData.begin() + ReservoirSize + own.size(), std::ssize(own));
    if (!IsAboutStream(own))
        bytesHeld = std::min(bytesHeld + static_cast<int>(own.size()), ReservoirSize);
}

void Layer3::Synthesize(Layer3Granule& granule, NyHybridFilter& filter, NySubbandSlot* slots) const
{
    // The equalizer and the filter count lines in the order that this restores.
    granule.Reorder();
    if (equalizer)
        VectorMultiply(granule.lines.data(), equalizer->data(), NyHybridFilter::LineCount);
    filter.Synthesize(granule.lines, granule.blockType, granule.MixedSubbands(), slots);
}

void Layer3::Drain(NySubbandSlot* const slots[2])
{
    // Both filters are run, whatever the channel count, so both pointers must lead to slots.
    for (int channel = 0; channel < 2; ++channel) {
        NyHybridFilter::Lines silence{};
        filters[channel].Synthesize(silence, NyHybridFilter::BlockType::Long, 0, slots[channel]);
    }
}
