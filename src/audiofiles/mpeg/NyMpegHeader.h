#pragma once

#include <array>
#include <cstdint>
#include <optional>

// What the first four bytes of an MPEG audio frame say.
struct NyMpegHeader {
    enum class Version { Mpeg1, Mpeg2, Mpeg25 }; // each halves the frequencies
    enum class Mode { Stereo, JointStereo, DualChannel, SingleChannel };

    // Nothing for what is no header, and for a free bit rate.
    static std::optional<NyMpegHeader> Parse(std::uint32_t bits);

    // Whether both can be frames of one stream.
    bool Matches(const NyMpegHeader& other) const;
    bool HasLowerFrequency() const { return version != Version::Mpeg1; }
    int ChannelCount() const { return mode == Mode::SingleChannel ? 1 : 2; }
    // Of layer III.
    bool UsesIntensityStereo() const { return modeExtension & 1; }
    bool UsesMidAndSide() const { return modeExtension & 2; }
    int SampleCount() const; // of each channel
    // In bytes. A frame is a whole number of slots.
    int SlotSize() const { return layer == 1 ? 4 : 1; }
    int FrameSize() const;
    int HeaderSize() const { return hasChecksum ? 6 : 4; }

    Version version;
    int layer; // 1 to 3
    bool hasChecksum;
    int bitRate;   // bits per second
    int frequency; // in hertz
    bool isPadded;
    Mode mode;
    int modeExtension; // how joint stereo is used; 0 in the other modes
};

// The layers decode to this, and the synthesis goes on from it: one sample of each of the 32 subbands.
using NySubbandSlot = std::array<float, 32>;
