/*
 * Compares a stereo block that goes through BlockProcess, around an effect that merely copies,
 * with a bare copy of such a block under one lock. The difference is what the block handling
 * costs, for both channels, for mid alone and for bypass. Setup lies outside the timed loops,
 * while the locks are taken anew each round.
 */
#include "core/threads/NyLock.h"
#include "plugin/BlockProcess.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <thread>

// One stereo block a round. What a plug-in cannot avoid is copying it under a lock.

namespace {
// Locks are cheaper in a process that never had a second thread. A host always has.
[[maybe_unused]] const bool threadsWereSeen = (std::thread([] {}).join(), true);

class Copying final : public BlockEffect {
public:
    void SetupProcessing(int newChannelCount, double) override { channelCount = newChannelCount; }
    int GetEffectLatency() const override { return 0; }
    int GetEffectTail() const override { return 0; }
    void ProcessPart(float* const* inputs, float* const* outputs, int count, double) override
    {
        // A channel that is processed in place already holds its result.
        for (int i = 0; i < channelCount; ++i) {
            if (inputs[i] != outputs[i])
                std::copy_n(inputs[i], count, outputs[i]);
        }
    }
    void UpdateParameters() override { }

private:
    int channelCount = 0;
};

struct Block {
    explicit Block(const benchmark::State& state)
        : count(static_cast<int>(state.range(0)))
    {
    }

    int count;
    // Two inputs, then two outputs. Counts above 4096 would run from one channel into the next.
    // The pointers below lead into this same object, so a copy of it would still use the samples
    // of the first.
    float samples[4][4096] = {};
    const float* inputs[2] = {samples[0], samples[1]};
    float* outputs[2] = {samples[2], samples[3]};
};

void CopyUnderLock(benchmark::State& state)
{
    Block block(state);
    NyLock lock;
    for (auto round : state) {
        const NyLockGuard guard(lock);
        for (int i = 0; i < 2; ++i)
            std::copy_n(block.inputs[i], block.count, block.outputs[i]);
        // Counts as a use of all memory, or the compiler could drop copies that nobody reads.
        benchmark::ClobberMemory();
    }
}

void ProcessBlocks(benchmark::State& state, ChannelMode mode, bool isBypassed)
{
    Block block(state);
    Copying effect;
    ParameterSmoothing smoothing;
    BlockProcess blocks(effect, smoothing);
    blocks.Setup({.mode = mode});
    NyLock pluginLock;
    NyLock processingLock;
    for (auto round : state) {
        // No other thread takes these locks, so this measures free ones, without any waiting.
        const NyTryLockGuard plugin(pluginLock);
        const NyLockGuard processing(processingLock);
        blocks.Process({block.inputs, block.outputs, block.count, true}, isBypassed);
        benchmark::ClobberMemory();
    }
}
} // namespace

BENCHMARK(CopyUnderLock)->Arg(64)->Arg(1024);
BENCHMARK_CAPTURE(ProcessBlocks, BothChannels, ChannelMode::LeftAndRight, false)->Arg(64)->Arg(1024);
BENCHMARK_CAPTURE(ProcessBlocks, Mid, ChannelMode::Mid, false)->Arg(64)->Arg(1024);
BENCHMARK_CAPTURE(ProcessBlocks, Bypassed, ChannelMode::LeftAndRight, true)->Arg(64)->Arg(1024);
