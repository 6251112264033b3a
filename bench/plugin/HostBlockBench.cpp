#include "analysis/NyTrackList.h"
#include "analysis/QuellmereAudioEffectPlugin.h"
#include "plugin/shell/NyVeltraneAudioEffectPlugin.h"
#include "plugin/vst2/NyAudioPluginVSTAdapter.h"

#include <benchmark/benchmark.h>

#include <array>

// A small stereo block through the whole plug-in, while the analysis pauses. It must not take more than three
// times as long as CopyUnderLock/64 in this program.

namespace {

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

BENCHMARK(PluginBlock);
