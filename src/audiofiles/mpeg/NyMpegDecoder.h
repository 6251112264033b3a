#pragma once

#include "audiofiles/mpeg/Layer3.h"
#include "audiofiles/mpeg/NyByteSource.h"
#include "audiofiles/mpeg/NyPolyphaseFilter.h"

#include <memory>

// The header that the source stands at; in a seekable one, that at its start. The bit rate of a seekable
// layer III stream is the mean of its first frames.
std::optional<NyMpegHeader> ProbeMpegHeader(NyByteSource& source);

// MPEG audio of the layers I, II and III as a stream of interleaved 16-bit samples. What is damaged never
// throws: bytes that are no frame like the first are passed over, and checksums are not looked at.
class NyMpegDecoder final : public NyStream {
public:
    enum class Channels { AsInStream, One, Two, TwoEqual };
    enum class Rate { Full, Half, Quarter };

    explicit NyMpegDecoder(
        NyByteSource& frames, Channels outputChannels = Channels::AsInStream, Rate rate = Rate::Full);

    // Whether the source began with a frame. If not, there is nothing to read.
    bool IsOpen() override { return first.has_value(); }
    int ChannelCount() const;

    std::size_t Read(void* buffer, std::size_t size) override;
    // What is decoded already, after one more step if there was nothing. Empty at the end.
    std::span<const std::uint8_t> Peek();
    bool IsEnd() override { return Peek().empty(); }
    std::int64_t GetPosition() override;
    // Both count on a constant bit rate and a seekable source. Without one the size is 0, and nothing moves.
    std::int64_t GetSize() override;
    void Seek(std::int64_t offset, Origin origin = Origin::Start) override;

    // These hold from the next step on.
    float gain = 1;
    // For the left output, the right one and a single one: the gains of left, right, and a single channel.
    float stereoMix[3][3]{{1, 0, 1}, {0, 1, 1}, {0.5f, 0.5f, 1}};
    // The gains span the frequencies of the output: at a lower rate a subband takes the mean of two or four.
    void SetEqualizer(const NySubbandSlot& gains) { equalizer = gains; }
    // The other layers take the mean of each subband's lines.
    void SetLineEqualizer(const NyHybridFilter::Lines& gains);
    bool seeksWithoutPriming = false; // quicker, but the first samples fade in

private:
    // Decoding goes in steps of so many samples of each channel: from one frame to three.
    static constexpr int StepLength = 1152;
    using Slots = NyPolyphaseFilter::Slots;

    std::optional<NyMpegHeader> FindFrame();
    bool DecodeFrames();
    bool DecodeStep();
    Slots MixOutput(int output) const;
    std::int64_t StepSize() const { return 2 * ChannelCount() * (StepLength >> rateShift); }
    double SourceBytesPerStep() const { return StepLength / 8.0 * first->bitRate / first->frequency; }
    void Restart(std::int64_t step);

    NyByteSource& source;
    const std::optional<NyMpegHeader> first;
    const Channels channels;
    const int rateShift;
    std::optional<NySubbandSlot> equalizer;

    // What the decoding keeps of earlier frames.
    struct State {
        Layer3 layer3;
        NyPolyphaseFilter synthesis[2];
        Slots subbands[2];
        bool hasEnded = false;
    };
    std::unique_ptr<State> state = std::make_unique<State>();

    std::array<std::int16_t, 2 * StepLength> samples; // of the step
    std::int64_t stepCount = 0;
    std::size_t bytesLeft = 0; // of these samples
};
