/*
 * Takes each block of the host on one of three ways. In the plain case the effect works directly
 * in the host's outputs; otherwise inputs are copied, outputs chosen, and the block is either
 * delayed or processed, with oversampling and loudness matching if set. Without a finished Setup
 * or a first output, the input is passed through. An empty list of outputs is the sign that Setup
 * has not finished. Channel arrays have a fixed stride for each group, of which only the first
 * places may be in use.
 */
#include "plugin/BlockProcess.h"

#include "platform/vector/VectorArithmetic.h"

#include <algorithm>
#include <span>

namespace {

constexpr int Stride = ChannelLayout::GroupStride;

void Silence(float* samples, int count)
{
    std::fill_n(samples, count, 0.0f);
}

} // namespace

BlockProcess::BlockProcess(BlockEffect& blockEffect, ParameterSmoothing& smoothing)
    : stage(blockEffect, smoothing)
    , effect(blockEffect)
{
}

void BlockProcess::Setup(const BlockSetup& newSetup)
{
    outputs.clear(); // until all is ready
    setup = newSetup;
    stage.Setup(setup);
    // Kept for PassThrough, which runs without the lock and so should not ask the effect.
    latency = GetLatency();

    bypassDelays.resize(static_cast<std::size_t>(setup.InputEnd()));
    for (NyDelayLine& delay : bypassDelays)
        delay.FitLength(latency);
    if (setup.matchesLoudness)
        loudness.Setup(setup.sampleRate, setup.ChannelCount(), latency, setup.longestBlock);

    oversamplers.clear();
    if (setup.oversampling > 1) {
        // One object serves a position in both directions, hence the larger end: 16 inputs and 8
        // outputs need 16.
        oversamplers.resize(static_cast<std::size_t>(std::max(setup.InputEnd(), setup.OutputEnd())));
        for (NyOversampler& oversampler : oversamplers)
            oversampler.SetDesign(GetOversampling());
    }
    FitBuffers(setup.longestBlock);
    isPlain = stage.IsPlain() && setup.groupSize == 2 && setup.presentInputs != 1 && setup.inputGroups == 1
        && setup.outputGroups == 1 && setup.oversampling == 1 && !setup.matchesLoudness;
    // Has to stay last: if a step above throws, the list remains empty and Process passes blocks
    // through.
    outputs.resize(static_cast<std::size_t>(setup.OutputEnd()));
}

void BlockProcess::FitBuffers(int blockLength)
{
    inputs.SetSize(setup.InputEnd(), blockLength);
    ownOutputs.SetSize(setup.OutputEnd(), blockLength);
    if (setup.oversampling > 1) {
        fastInputs.SetSize(setup.InputEnd(), blockLength * setup.oversampling);
        fastOutputs.SetSize(setup.OutputEnd(), blockLength * setup.oversampling);
    }
}

NyOversampler::Design BlockProcess::GetOversampling() const
{
    return {setup.sampleRate, setup.oversampling, setup.hasLinearPhase};
}

int BlockProcess::GetLatency() const
{
    // The effect counts at the oversampled rate: 64 samples at 4 times are 16 of the host. The
    // oversampler's own delay comes on top.
    return effect.GetEffectLatency() / setup.oversampling + GetOversampling().Latency();
}

int BlockProcess::GetTail() const
{
    constexpr int FilterTail = 16384;
    const int tail = effect.GetEffectTail();
    // A negative tail has no end and is left as it is. One of 4000 at 4 times gives 1000 + 16384 =
    // 17384.
    return setup.oversampling > 1 && tail >= 0 ? tail / setup.oversampling + FilterTail : tail;
}

void BlockProcess::Process(const HostBlock& block, bool isBypassed)
{
    if (outputs.empty() || !block.outputs[0])
        return PassThrough(block, isBypassed);

    try {
        if (!isBypassed && IsPlain(block))
            ProcessInPlace(block);
        else
            ProcessInBuffers(block, isBypassed);
    } catch (...) {
        // When adding, the end is 0 and nothing is silenced, since the outputs hold what others
        // have put there.
        setup.ForPositions(block.replacing ? setup.OutputEnd() : 0, [&](int i) {
            if (block.outputs[i])
                Silence(block.outputs[i], block.count);
        });
        throw;
    }
}

// Stereo in and out, and nothing to do but to call the effect.
bool BlockProcess::IsPlain(const HostBlock& block) const
{
    // The left output is written before the right input is read, so these two must not share a
    // buffer. Each output may share one with its own input.
    return isPlain && block.replacing && block.inputs && block.inputs[0] && block.inputs[1]
        && block.outputs[1] && block.outputs[0] != block.inputs[1] && block.outputs[0] != block.outputs[1];
}

void BlockProcess::ProcessInPlace(const HostBlock& block)
{
    for (int i = 0; i < 2; ++i)
        VectorAddConstant(block.outputs[i], block.inputs[i], block.count, NyTinyOffset);
    stage.Process(block.outputs, block.outputs, block.count);
}

void BlockProcess::ProcessInBuffers(const HostBlock& block, bool isBypassed)
{
    // Comes first, because it also lays out anew the pointers that the next steps take from the
    // buffers.
    FitBuffers(block.count);
    // The inputs are copied before any output is written, as the host may use the same memory for
    // both.
    TakeInputs(block);
    ChooseOutputs(block);
    if (isBypassed)
        Bypass(block.count);
    else
        ProcessEffect(block.count);
    // When adding, ChooseOutputs has picked own buffers throughout, so the result still has to
    // reach the host.
    if (!block.replacing) {
        setup.ForPositions(setup.OutputEnd(), [&](int i) {
            if (block.outputs[i])
                VectorAdd(block.outputs[i], outputs[i], block.count);
        });
    }
}

void BlockProcess::PassThrough(const HostBlock& block, bool isBypassed) const
{
    setup.ForPositions(setup.OutputEnd(), [&](int i) {
        float* const output = block.outputs[i];
        // With latency, the undelayed input would come too early: replaced outputs become silent,
        // added ones stay untouched.
        const float* const input = latency == 0 ? FindInput(block, i) : nullptr;
        const float gain = !isBypassed && setup.InvertsRight() && i % Stride == 1 ? -1 : 1;
        if (output && input && block.replacing)
            VectorCopyScaled(output, input, block.count, gain);
        else if (output && input)
            VectorAddScaled(output, input, block.count, gain);
        else if (output && block.replacing)
            Silence(output, block.count);
    });
}

// Null for silence.
const float* BlockProcess::FindInput(const HostBlock& block, int position) const
{
    // With a stride of 8, position 9 is channel 1 of the group that starts at 8.
    const int channel = position % Stride;
    if (!block.inputs || position >= setup.InputEnd())
        return nullptr;

    const float* const* const group = block.inputs + (position - channel);
    const bool isFromMono = setup.presentInputs == 1 && channel < 2; // left and right
    const bool isPresent = setup.presentInputs <= 0 || channel < setup.presentInputs;
    // A single input feeds left and right alike. Without its first channel the whole group is
    // silent, which also means that the search below ends at 0 at the latest.
    if (isFromMono || !group[0])
        return group[0];
    if (!isPresent)
        return nullptr;
    int nearest = channel; // a missing channel sounds like the one before
    while (!group[nearest])
        --nearest;
    return group[nearest];
}

void BlockProcess::TakeInputs(const HostBlock& block)
{
    setup.ForPositions(setup.InputEnd(), [&](int i) {
        if (const float* const source = FindInput(block, i))
            VectorAddConstant(inputs[i], source, block.count, NyTinyOffset);
        else
            std::fill_n(inputs[i], block.count, NyTinyOffset);
    });
}

// Some hosts give one buffer for all outputs that nobody has connected. The effect gets one for each.
void BlockProcess::ChooseOutputs(const HostBlock& block)
{
    setup.ForPositions(setup.OutputEnd(), [&](int i) {
        float* const output = block.outputs[i];
        // Only positions already chosen for this block are searched: the first one with a shared
        // buffer gets it, and the others write to buffers of their own.
        const auto before = std::span(outputs).first(i);
        const bool isUsable = block.replacing && output && std::ranges::find(before, output) == before.end();
        outputs[i] = isUsable ? output : ownOutputs[i];
    });
}

void BlockProcess::Bypass(int count)
{
    setup.ForPositions(setup.OutputEnd(), [&](int i) {
        // The delay equals the latency, so the sound keeps its place in time. An output without an
        // input position is silent.
        if (i < setup.InputEnd())
            bypassDelays[i].Process(inputs[i], outputs[i], count);
        else
            Silence(outputs[i], count);
    });
}

void BlockProcess::ProcessEffect(int count)
{
    if (setup.matchesLoudness && setup.InputEnd() > 0)
        loudness.MeasureInput(inputs.Channels(), count, setup.ChannelCount());
    else if (setup.matchesLoudness)
        loudness.AssumeInput(0.05f);

    if (setup.oversampling > 1)
        ProcessOversampled(count);
    else
        stage.Process(inputs.Channels(), outputs.data(), count);

    if (setup.matchesLoudness)
        loudness.MeasureOutputAndMatch(outputs.data(), count, setup.ChannelCount());
}

void BlockProcess::ProcessOversampled(int count)
{
    const int fastCount = count * setup.oversampling;
    setup.ForPositions(
        setup.InputEnd(), [&](int i) { oversamplers[i].Upsample(inputs[i], fastInputs[i], count); });
    stage.Process(fastInputs.Channels(), fastOutputs.Channels(), fastCount);
    setup.ForPositions(setup.OutputEnd(), [&](int i) {
        oversamplers[i].Downsample(fastOutputs[i], outputs[i], count);
        // Clipped after the filter, which can overshoot a level that held before it. A level of 0
        // still clips; only a negative one turns this off.
        if (setup.clipLevel >= 0)
            ClampFloatArray(outputs[i], count, -setup.clipLevel, setup.clipLevel);
    });
}

void BlockProcess::Buffers::SetSize(int channelCount, int blockLength)
{
    constexpr int CacheLine = 16;
    // Rounds up to a multiple of 16 samples: 100 becomes 112.
    const int distance = (blockLength + CacheLine - 1) / CacheLine * CacheLine;
    const std::size_t needed = static_cast<std::size_t>(channelCount) * static_cast<std::size_t>(distance);
    if (samples.size() < needed)
        samples.resize(needed);
    // Set anew each time, since growing may move the samples and the distance depends on the
    // block's length. Pointers taken earlier are then no longer valid.
    channels.resize(static_cast<std::size_t>(channelCount));
    for (std::size_t i = 0; i < channels.size(); ++i)
        channels[i] = samples.data() + i * static_cast<std::size_t>(distance);
}
