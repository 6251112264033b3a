#include "analysis/NyTrackList.h"
#include "analysis/QuellmereAudioEffectPlugin.h"
#include "plugin/shell/NyVeltraneAudioEffectPlugin.h"
#include "plugin/vst2/NyAudioPluginVSTAdapter.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <array>
#include <mutex>
#include <thread>

// A small stereo block through the whole plug-in, while the analysis pauses, beside a copy under a lock.
// Three times as long is the limit.

namespace {

// The standard locks are cheaper in a process that never had a second thread. A host always has.
[[maybe_unused]] const bool threadsWereSeen = (std::thread([] {}).join(), true);

constexpr int BlockLength = 64;

struct StereoBlock {
    std::array<float, BlockLength> samples[4];
    float* inputs[2] = {samples[0].data(), samples[1].data()};
    float* outputs[2] = {samples[2].data(), samples[3].data()};

    StereoBlock()
    {
        for (auto& channel : samples)
            channel.fill(0.25f);
    }
};

void CopyUnderLock(benchmark::State& state)
{
    StereoBlock block;
    std::mutex mutex;
    for (auto round : state) {
        const std::lock_guard guard(mutex);
        for (int i = 0; i < 2; ++i)
            std::copy_n(block.inputs[i], BlockLength, block.outputs[i]);
        benchmark::ClobberMemory();
    }
}

void PluginBlock(benchmark::State& state)
{
    const NyModuleHold module;
    auto plugin = std::make_unique<NyVeltraneAudioEffectPlugin>(
        "Quellmere", "Veltrane", QuellmereAudioEffectPluginInterface);
    NyAudioPluginVSTAdapter adapter(nullptr, std::move(plugin));
    NyTrackList::Global().paused = true;
    StereoBlock block;
    AEffect* const effect = adapter.getAeffect();
    for (auto round : state) {
        effect->processReplacing(effect, block.inputs, block.outputs, BlockLength);
        benchmark::ClobberMemory();
    }
}

} // namespace

BENCHMARK(CopyUnderLock);
BENCHMARK(PluginBlock);
