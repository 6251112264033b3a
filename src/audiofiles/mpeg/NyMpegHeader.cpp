/*
 * Unpacks the four header bytes of an MPEG audio frame and works out how many samples and bytes
 * belong to it. Parse refuses reserved and unsupported codes, so a header from it has a layer from
 * 1 to 3 and a frequency that FrameSize can divide by. Matches tells whether two frames can belong
 * to one stream.
 */
#include "audiofiles/mpeg/NyMpegHeader.h"

#include <utility>

namespace {

constexpr int Frequencies[3]{44100, 48000, 32000};

// In kilobits per second, by the layer.
constexpr short BitRates[3][14]{
    {32, 64, 96, 128, 160, 192, 224, 256, 288, 320, 352, 384, 416, 448},
    {32, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320, 384},
    {32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320},
};
constexpr short LowerBitRates[3][14]{
    {32, 48, 56, 64, 80, 96, 112, 128, 144, 160, 176, 192, 224, 256},
    {8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160},
    {8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160},
};

} // namespace

std::optional<NyMpegHeader> NyMpegHeader::Parse(std::uint32_t bits)
{
    // Cuts a field off the top, so the calls below must keep the order of the header. 0xFFFB9000
    // gives version code 3, layer 3, rate index 8 and frequency index 0: 128000 bits per second at
    // 44100 Hz.
    const auto take = [&bits](int count) {
        return static_cast<int>(std::exchange(bits, bits << count) >> (32 - count));
    };
    const bool hasSync = take(11) == 0x7FF;
    const int versionCode = take(2);
    const int layer = 4 - take(2);
    const bool hasChecksum = take(1) == 0;
    const int rateIndex = take(4) - 1;
    const int frequencyIndex = take(2);
    const bool isPadded = take(1);
    take(1); // for private use
    const auto mode = static_cast<Mode>(take(2));
    const int modeExtension = take(2);

    const Version version = versionCode == 3 ? Version::Mpeg1
        : versionCode == 2                   ? Version::Mpeg2
                                             : Version::Mpeg25;
    // This has to precede the table lookups: rate codes 0 and 15 have become -1 and 14, outside
    // the rows.
    if (!hasSync || versionCode == 1 || layer > 3 || (version == Version::Mpeg25 && layer != 3)
        || rateIndex < 0 || rateIndex >= 14 || frequencyIndex >= 3)
        return std::nullopt;
    const int kilobits = (version == Version::Mpeg1 ? BitRates : LowerBitRates)[layer - 1][rateIndex];
    return NyMpegHeader{version, layer, hasChecksum, 1000 * kilobits,
        Frequencies[frequencyIndex] >> static_cast<int>(version), isPadded, mode,
        mode == Mode::JointStereo ? modeExtension : 0};
}

bool NyMpegHeader::Matches(const NyMpegHeader& other) const
{
    // Joint stereo may come and go between the frames of a stream, so it counts as stereo. Bit
    // rate and padding are not compared, as they may vary too.
    const auto plain = [](Mode of) { return of == Mode::JointStereo ? Mode::Stereo : of; };
    return layer == other.layer && frequency == other.frequency && plain(mode) == plain(other.mode);
}

int NyMpegHeader::SampleCount() const
{
    return layer == 1 ? 384 : layer == 3 && HasLowerFrequency() ? 576 : 1152;
}

int NyMpegHeader::FrameSize() const
{
    // Rounds down to whole slots before the padding slot is added: layer III at 128000 bits per
    // second and 44100 Hz gives 417 bytes, or 418 with padding.
    return (SampleCount() / 8 / SlotSize() * bitRate / frequency + isPadded) * SlotSize();
}
