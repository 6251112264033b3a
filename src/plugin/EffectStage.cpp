/*
 * Leads a block of audio through the effect and around it. Setup decides which channels of a group
 * the effect gets, sizes the pointer lists and delays accordingly, and must therefore run before
 * Process. Process brings the inputs into the form of the mode in place, hands the chosen channels
 * to the effect in parts, delays or silences the other outputs, and finally turns mid and side
 * back into left and right. While parameters glide, the smoothing moves on between the parts and
 * the effect is told before each of them.
 */
#include "plugin/EffectStage.h"

#include "platform/vector/VectorArithmetic.h"

#include <algorithm>

namespace {

constexpr int Stride = ChannelLayout::GroupStride;
constexpr int DefaultPart = 256;

// Groups of one channel work in every mode: for Right and Side the wanted index is min(1 - 1, 1) =
// 0, so the single channel still reaches the effect. Surround consults the user's choice only for
// more than two channels.
bool IsForEffect(const BlockSetup& setup, int channel)
{
    const int channelCount = setup.ChannelCount();
    switch (setup.mode) {
    case ChannelMode::Surround:
        return channel < channelCount && (channelCount <= 2 || setup.surroundChannels[channel]);
    case ChannelMode::Left:
    case ChannelMode::Mid:
        return channel == 0;
    case ChannelMode::Right:
    case ChannelMode::Side:
        return channel == std::min(channelCount - 1, 1);
    default:
        return channel < std::min(channelCount, 2);
    }
}

} // namespace

EffectStage::EffectStage(BlockEffect& stageEffect, ParameterSmoothing& parameterSmoothing)
    : effect(stageEffect)
    , smoothing(parameterSmoothing)
{
}

void EffectStage::Setup(const BlockSetup& newSetup)
{
    setup = newSetup;
    effectChannels.clear();
    for (int i = 0; i < setup.groupSize; ++i) {
        if (IsForEffect(setup, i))
            effectChannels.push_back(i);
    }
    aroundOutputs.clear();
    setup.ForPositions(setup.OutputEnd(), [&](int position) {
        if (!IsForEffect(setup, position % Stride))
            aroundOutputs.push_back(position);
    });
    // Plain also means that the packed pointer lists would equal the host's own, so Process can
    // pass those on directly.
    isPlain = aroundOutputs.empty() && !setup.IsMidAndSide() && !setup.InvertsRight()
        && !setup.givesDifference && !setup.addsToOutputs;

    const int effectChannelCount = static_cast<int>(effectChannels.size());
    // The effect is set up for at least one channel, even when the mode leaves it none.
    effect.SetupProcessing(std::max(effectChannelCount, 1), setup.sampleRate * setup.oversampling);
    effectInputs.assign(static_cast<std::size_t>(setup.InputEnd()), nullptr);
    effectOutputs.assign(static_cast<std::size_t>(setup.OutputEnd()), nullptr);
    delays.assign(effectInputs.size(), {});
    // The latency is asked for after SetupProcessing, as it depends on the rate given there.
    for (NyDelayLine& delay : delays)
        delay.FitLength(effect.GetEffectLatency());
}

int EffectStage::CountFrontChannels() const
{
    return static_cast<int>(std::ranges::count_if(effectChannels, [](int channel) { return channel < 3; }));
}

void EffectStage::Process(float* const* inputs, float* const* outputs, int count)
{
    if (isPlain && smoothing.IsEmpty() && count <= longestPart)
        return effect.ProcessPart(inputs, outputs, count, 0);

    const bool isMidAndSide = setup.IsMidAndSide();
    const bool isInverted = setup.InvertsRight();
    for (int group = 0; group < setup.InputEnd(); group += Stride) {
        float* const left = inputs[group];
        float* const right = inputs[group + 1];
        // Left 0.8 and right 0.2 become mid 0.5 and side 0.3; the last loop adds and subtracts
        // them to 0.8 and 0.2 again.
        if (isMidAndSide)
            SumAndDifferenceHalf(left, right, left, right, count);
        if (isInverted)
            ScaleFloatArray(right, count, -1);
    }

    if (!effectChannels.empty())
        ProcessEffect(inputs, outputs, count);
    // These outputs wait as long as the effect's latency, so that they stay in step with its
    // channels. An output position beyond the inputs has nothing to carry and gets silence.
    for (const int position : aroundOutputs) {
        if (position < setup.InputEnd())
            delays[position].Process(inputs[position], outputs[position], count);
        else
            std::fill_n(outputs[position], count, 0.0f);
    }

    // Must come before the decoding below, because the inputs are still in mid and side form here.
    if (setup.givesDifference) {
        setup.ForPositions(std::min(setup.InputEnd(), setup.OutputEnd()),
            [&](int position) { VectorSubtract(outputs[position], inputs[position], count); });
    }
    for (int group = 0; isMidAndSide && group < setup.OutputEnd(); group += Stride) {
        float* const mid = outputs[group];
        float* const side = outputs[group + 1];
        SumAndDifference(mid, side, mid, side, count);
    }
}

void EffectStage::ProcessEffect(float* const* inputs, float* const* outputs, int count)
{
    // Packs the chosen channels at the front of each group. In mode Right the second group has
    // effectInputs[8] = inputs[9], and the effect sees that as its first channel.
    ForEffectChannels(effectInputs, [&](float*& channel, int position) { channel = inputs[position]; });
    ForEffectChannels(effectOutputs, [&](float*& channel, int position) {
        channel = outputs[position];
        if (setup.addsToOutputs)
            std::fill_n(channel, count, 0.0f);
    });

    smoothing.End(); // of a block that failed
    // A block that fits into one gliding part does not begin a glide at all.
    const bool isGliding = count > longestGlidingPart && smoothing.Begin(count);
    int longest = longestPart;
    if (isGliding)
        longest = std::min<int>(longest, longestGlidingPart);
    // Both limits can be set from outside. With 0 the loop below would never get any further.
    if (longest < 1)
        longest = DefaultPart;

    double seconds = 0;
    // With a limit of 32, a block of 100 is processed as 32, 32, 32 and 4. The last part stays
    // outside the loop, because nothing has to advance behind it.
    while (count > longest) {
        ProcessPart(longest, seconds, isGliding);
        const auto advance = [longest](float*& channel, int) { channel += longest; };
        ForEffectChannels(effectInputs, advance);
        ForEffectChannels(effectOutputs, advance);
        smoothing.Advance(longest);
        seconds += longest / (setup.sampleRate * setup.oversampling);
        count -= longest;
    }
    ProcessPart(count, seconds, isGliding);
    if (isGliding) {
        smoothing.End();
        // Tells the effect once more, since its last update came while the glide was still on.
        effect.UpdateParameters();
    }
}

void EffectStage::ProcessPart(int count, double seconds, bool isGliding)
{
    if (isGliding)
        effect.UpdateParameters();
    effect.ProcessPart(effectInputs.data(), effectOutputs.data(), count, seconds);
}

// Calls the body with each channel that the effect gets, and with its position outside.
template <class Body>
void EffectStage::ForEffectChannels(std::vector<float*>& channels, Body body)
{
    for (std::size_t group = 0; group < channels.size(); group += Stride) {
        for (std::size_t i = 0; i < effectChannels.size(); ++i)
            body(channels[group + i], static_cast<int>(group) + effectChannels[i]);
    }
}
