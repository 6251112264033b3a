/*
 * Decodes MPEG audio in steps of 1152 samples per channel and hands them out as bytes. Read and
 * Peek ask DecodeStep for more once `bytesLeft` is 0; it collects the subbands of one or more
 * frames, mixes them for each output, runs the synthesis filter and leaves the result in
 * `samples`. `stepCount` includes the step held there and, with `bytesLeft`, gives the position.
 * Seek estimates a byte offset from the bit rate and starts some steps earlier, to rebuild what
 * `State` carries from frame to frame.
 */
#include "audiofiles/mpeg/NyMpegDecoder.h"

#include "audiofiles/mpeg/Layers1And2.h"
#include "platform/vector/ForThisProcessor.h"
#include "platform/vector/VectorArithmetic.h"

#include <cmath>

std::optional<NyMpegHeader> ProbeMpegHeader(NyByteSource& source)
{
    constexpr int AveragedFrames = 8;
    if (source.IsSeekable())
        source.Seek(0);
    std::optional<NyMpegHeader> first = NyMpegHeader::Parse(source.PeekNumber(4));
    if (!first || !source.IsSeekable() || first->layer != 3)
        return first;

    int sum = 0;
    // A running mean over eight frames in a row: 128000 and 160000 give 144000 after two. If one
    // of them does not parse, no header is returned.
    for (int i = 0; first && i < AveragedFrames; ++i) {
        if (const auto header = NyMpegHeader::Parse(source.PeekNumber(4))) {
            sum += header->bitRate;
            source.Skip(static_cast<std::size_t>(header->FrameSize()));
            first->bitRate = sum / (i + 1);
        } else {
            first.reset();
        }
    }
    source.Seek(0);
    return first;
}

NyMpegDecoder::NyMpegDecoder(NyByteSource& frames, Channels outputChannels, Rate rate)
    : source(frames)
    , first(ProbeMpegHeader(frames))
    , channels(outputChannels)
    , rateShift(static_cast<int>(rate))
{
    // Without a first header decoding has ended from the start, so DecodeStep never reaches the
    // code that uses `first`.
    state->hasEnded = !first;
}

int NyMpegDecoder::ChannelCount() const
{
    if (channels == Channels::AsInStream && first)
        return first->ChannelCount();
    return channels == Channels::One ? 1 : 2;
}

void NyMpegDecoder::SetLineEqualizer(const NyHybridFilter::Lines& gains)
{
    constexpr int Lines = NyHybridFilter::SlotCount; // of a subband
    if (first && first->layer == 3) {
        state->layer3.equalizer = gains;
        return;
    }
    equalizer.emplace();
    for (int subband = 0; subband < std::ssize(*equalizer); ++subband)
        (*equalizer)[subband] = static_cast<float>(VectorSum(&gains[subband * Lines], Lines) / Lines);
}

std::span<const std::uint8_t> NyMpegDecoder::Peek()
{
    if (bytesLeft == 0)
        DecodeStep();
    return std::span(reinterpret_cast<const std::uint8_t*>(samples.data()), StepSize()).last(bytesLeft);
}

std::size_t NyMpegDecoder::Read(void* buffer, std::size_t size)
{
    std::size_t count = 0;
    // IsEnd decodes the next step when nothing is left, so it must run before `bytesLeft` is read
    // in the loop.
    while (count < size && !IsEnd()) {
        const std::size_t taken = std::min(size - count, bytesLeft);
        std::copy_n(Peek().begin(), taken, static_cast<std::uint8_t*>(buffer) + count);
        count += taken;
        bytesLeft -= taken;
    }
    return count;
}

std::int64_t NyMpegDecoder::GetPosition()
{
    return stepCount * StepSize() - static_cast<std::int64_t>(bytesLeft);
}

std::int64_t NyMpegDecoder::GetSize()
{
    if (!first || !source.IsSeekable())
        return 0;
    // At 128000 bits per second and 44100 Hz a step takes about 417.96 bytes, so a source of 4180
    // bytes rounds to 10 steps, which are 46080 bytes of full-rate stereo.
    return std::llround(static_cast<double>(source.GetSize() + first->SlotSize()) / SourceBytesPerStep())
        * StepSize();
}

void NyMpegDecoder::Seek(std::int64_t offset, Origin origin)
{
    if (!first || !source.IsSeekable())
        return;
    const std::int64_t base = origin == Origin::Start ? 0
        : origin == Origin::Current                   ? GetPosition()
                                                      : GetSize();
    const std::int64_t target = std::clamp<std::int64_t>(base + offset, 0, GetSize());
    const std::int64_t step = target / StepSize();
    // The samples held belong to step `stepCount - 1`, and a target within it needs no decoding.
    // Otherwise, with steps of 4608 bytes, a target of 10000 lies in step 2: decoding goes on
    // until `stepCount` is 3, and 3824 bytes are left.
    if (step != stepCount - 1)
        Restart(step);
    while (stepCount <= step && DecodeStep()) { }
    bytesLeft = static_cast<std::size_t>(std::max<std::int64_t>(stepCount * StepSize() - target, 0));
}

// Goes back far enough before a step to fill the reservoir and the filters for it.
void NyMpegDecoder::Restart(std::int64_t step)
{
    constexpr int LongestHeaders = 38; // what a step's bytes hold besides main data
    const int reservoir = first->HasLowerFrequency() ? Layer3::ReservoirSize / 2 : Layer3::ReservoirSize;
    int priming = seeksWithoutPriming ? 0 : 1;
    // Of 417 bytes in a step at least 379 are main data; the reservoir divided by that tells how
    // many steps back its bytes may reach.
    if (first->layer == 3)
        priming += reservoir / (static_cast<int>(SourceBytesPerStep()) - LongestHeaders) + 3;
    stepCount = std::max<std::int64_t>(step - priming, 0);
    bytesLeft = 0;

    // A slot earlier, since encoders differ in which frames they pad.
    source.Seek(
        static_cast<std::int64_t>(static_cast<double>(stepCount) * SourceBytesPerStep()) - first->SlotSize());
    const auto lineGains = state->layer3.equalizer;
    // A new state also clears `hasEnded`, so that one can seek back after the end. The line
    // equalizer is a setting that lives in the state, and has to be carried over.
    state = std::make_unique<State>();
    state->layer3.equalizer = lineGains;
}

std::optional<NyMpegHeader> NyMpegDecoder::FindFrame()
{
    for (; source.Peek(4).size() == 4; source.Skip(1)) {
        if (const auto header = NyMpegHeader::Parse(source.PeekNumber(4)); header && header->Matches(*first))
            return header;
    }
    return std::nullopt;
}

// Fills the subbands for a step. False when nothing was left for them.
bool NyMpegDecoder::DecodeFrames()
{
    for (Slots& slots : state->subbands)
        slots = {};
    // A frame fills 12, 18 or 36 of the 36 slots. Those that no frame reaches stay silent from the
    // clearing above.
    for (int slot = 0; slot < NyPolyphaseFilter::SlotCount; slot += first->SampleCount() / 32) {
        NySubbandSlot* const slots[2]{&state->subbands[0][slot], &state->subbands[1][slot]};
        const std::optional<NyMpegHeader> header = FindFrame();
        if (!header) {
            state->hasEnded = true;
            if (first->layer == 3)
                state->layer3.Drain(slots);
            // Layer III gives a step even when no frame was left for it; `hasEnded` makes it the
            // last.
            return slot > 0 || first->layer == 3;
        }

        source.Skip(static_cast<std::size_t>(header->HeaderSize()));
        // The span points into the source's buffer, so it must be decoded before the source moves
        // on. At the end it may be shorter than the frame, and only what is there gets skipped.
        const auto body = source.Peek(static_cast<std::size_t>(header->FrameSize() - header->HeaderSize()));
        if (header->layer == 1)
            DecodeLayer1(*header, NyBitReader(body), slots);
        else if (header->layer == 2)
            DecodeLayer2(*header, NyBitReader(body), slots);
        else
            state->layer3.Decode(*header, body, slots);
        source.Skip(body.size());
    }
    return true;
}

// The subbands of an output channel. Those that a lower rate cannot hold are silent.
NyMpegDecoder::Slots NyMpegDecoder::MixOutput(int output) const
{
    const float* const mix = stereoMix[ChannelCount() == 1 || channels == Channels::TwoEqual ? 2 : output];
    const float left = first->ChannelCount() == 1 ? mix[2] : mix[0];
    NySubbandSlot gains{};
    const int joined = 1 << rateShift;
    // At half rate only subbands 0 to 15 get a gain, number 3 the mean of equalizer values 6 and
    // 7. The others must be silent, or they would fold back into the output when DecodeStep drops
    // samples.
    for (int i = 0; i < std::ssize(gains) / joined; ++i)
        gains[i] = equalizer
            ? gain * static_cast<float>(VectorSum(&(*equalizer)[i * joined], joined) / joined)
            : gain;

    Slots mixed;
    ForThisProcessor([&, right = mix[1]] {
        for (std::size_t slot = 0; slot < mixed.size(); ++slot) {
            for (std::size_t i = 0; i < gains.size(); ++i)
                mixed[slot][i] =
                    (left * state->subbands[0][slot][i] + right * state->subbands[1][slot][i]) * gains[i];
        }
    });
    return mixed;
}

bool NyMpegDecoder::DecodeStep()
{
    if (state->hasEnded || !DecodeFrames())
        return false;

    const int outputs = ChannelCount();
    for (int output = 0; output < outputs; ++output) {
        Slots slots = MixOutput(output);
        state->synthesis[output].Synthesize(slots);
        const auto synthesized = std::bit_cast<std::array<float, StepLength>>(slots);
        std::int16_t whole[StepLength];
        ForEachIndex(StepLength, [&](int i) {
            whole[i] = static_cast<std::int16_t>(std::min(32767.0f, std::max(-32768.0f, synthesized[i])));
        });
        // At quarter rate each fourth sample is kept, 288 for each output.
        for (int i = 0; i < StepLength >> rateShift; ++i)
            samples[i * outputs + output] = whole[i << rateShift];
    }
    ++stepCount;
    bytesLeft = static_cast<std::size_t>(StepSize());
    return true;
}
