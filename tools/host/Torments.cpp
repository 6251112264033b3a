#include "tools/host/Torments.h"

#include "tests/support/Allocations.h"
#include "tools/host/HostedPlugin.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <random>
#include <thread>

namespace {

constexpr int LongestBlock = 4096;
constexpr int Channels = 2;             // that are played
using Pointers = std::array<float*, 8>; // as many as a plug-in may have; the others are null

using Clock = std::chrono::steady_clock;
using Random = std::minstd_rand;

// Says each kind of failure once.
class Verdict {
public:
    void Expect(bool isRight, const char* expectation)
    {
        if (!isRight && failures++ < 10)
            std::fprintf(stderr, "Expected that %s.\n", expectation);
    }
    bool IsGood() const { return failures == 0; }

private:
    std::atomic<int> failures{0};
};

// Audio of one block, and the pointers to it that the host gives.
class Block {
public:
    void Fill(Random& random)
    {
        constexpr std::array<int, 5> UsualLengths = {0, 1, 64, 1024, LongestBlock};
        const bool isUsual = random() % 2 == 0;
        count = isUsual ? UsualLengths[random() % UsualLengths.size()]
                        : static_cast<int>(random() % (LongestBlock + 1));
        const bool isInPlace = random() % 2 == 0;
        for (std::size_t i = 0; i < Channels; ++i) {
            std::generate_n(
                sent[i].begin(), count, [&] { return static_cast<float>(random() % 2001) - 1000; });
            given[i] = sent[i];
            inputs[i] = random() % 16 ? given[i].data() : nullptr;
            outputs[i] = random() % 16 ? isInPlace ? given[i].data() : received[i].data() : nullptr;
        }
    }
    // The first channel decides whether there is a signal at all.
    bool IsUnchanged() const
    {
        for (std::size_t i = 0; i < Channels; ++i) {
            if (inputs[0] && inputs[i] && outputs[i]
                && !std::equal(outputs[i], outputs[i] + count, sent[i].begin(), IsSame))
                return false;
        }
        return true;
    }

    int count = 0;
    Pointers inputs{};
    Pointers outputs{};

private:
    using Samples = std::array<std::array<float, LongestBlock>, Channels>;

    // Silence leaves as the smallest of signals.
    static bool IsSame(float a, float b) { return std::abs(a - b) < 1e-14f; }

    Samples sent{};
    Samples given{};
    Samples received{};
};

void ActAsUser(HostedPlugin& plugin, int parameters, Random& random, Verdict& verdict)
{
    plugin.GetParameterText(static_cast<int>(random() % static_cast<unsigned>(parameters)));
    const HostedPlugin::State state = plugin.SaveState();
    verdict.Expect(!state.empty(), "a plug-in gives its state");
    if (state.empty())
        return;
    verdict.Expect(plugin.LoadState(state), "a plug-in takes its own state back");

    HostedPlugin::State damaged = state;
    damaged[random() % state.size()] ^= static_cast<char>(1 << random() % 8);
    plugin.LoadState(damaged); // some bits mean nothing: it may be right
    damaged.resize(random() % state.size());
    verdict.Expect(!plugin.LoadState(damaged), "a plug-in refuses half a state");
}

void PlayOne(const PluginLibrary& library, Standard standard, Random& random, Verdict& verdict)
{
    const std::unique_ptr<HostedPlugin> plugin = OpenPlugin(library, standard);
    const int parameters = plugin->Describe().parameters;
    plugin->Start(random() % 2 ? 44100 : 96000, LongestBlock);

    std::atomic<bool> isPlaying = true;
    std::thread user([&, seed = random()] {
        Random choice(seed);
        while (isPlaying)
            ActAsUser(*plugin, parameters, choice, verdict);
    });
    const auto block = std::make_unique<Block>();
    const int blocks = static_cast<int>(random() % 500);
    for (int i = 0; i < blocks; ++i) {
        block->Fill(random);
        plugin->SetParameter(
            static_cast<int>(random() % static_cast<unsigned>(parameters)), static_cast<float>(random() % 2));
        plugin->PlayNote(static_cast<int>(random() % 128), random() % 2);
        plugin->Process(block->inputs.data(), block->outputs.data(), block->count);
        verdict.Expect(block->IsUnchanged(), "every block leaves as it came");
    }
    isPlaying = false;
    user.join();
    plugin->Stop();
}

// The first blocks may: they find out how long blocks are.
void PlayWithoutAllocating(const PluginLibrary& library, Standard standard, Verdict& verdict)
{
    const std::unique_ptr<HostedPlugin> plugin = OpenPlugin(library, standard);
    plugin->Start(48000, LongestBlock);
    std::array<std::array<float, LongestBlock>, Channels> samples{};
    Pointers channels = {samples[0].data(), samples[1].data()};
    plugin->Process(channels.data(), channels.data(), LongestBlock);
    plugin->PlayNote(60, true);
    plugin->Process(channels.data(), channels.data(), LongestBlock);

    const AllocationCounter allocations;
    for (int count = 0; count <= LongestBlock; count += 32) {
        plugin->PlayNote(60, count % 64 == 0);
        plugin->Process(channels.data(), channels.data(), count);
    }
    verdict.Expect(allocations.Count() == 0, "the audio thread allocates nothing");
    plugin->Stop();
}

int CountThreads()
{
    using Threads = std::filesystem::directory_iterator;
    return static_cast<int>(std::distance(Threads("/proc/self/task"), Threads()));
}

bool IsMapped(const std::string& library)
{
    const std::string file = std::filesystem::path(library).filename();
    std::ifstream maps("/proc/self/maps");
    for (std::string line; std::getline(maps, line);) {
        if (line.ends_with(file))
            return true;
    }
    return false;
}

} // namespace

bool TormentPlugins(const std::string& path, double seconds)
{
    const PluginLibrary library(path);
    Verdict verdict;
    for (const Standard standard : {Standard::Vst2, Standard::Vst3})
        PlayWithoutAllocating(library, standard, verdict);

    const Clock::time_point end =
        Clock::now() + std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(seconds));
    std::vector<std::thread> hosts;
    for (unsigned seed = 1; seed <= 4; ++seed) {
        hosts.emplace_back([&, seed] {
            Random random(seed);
            while (Clock::now() < end)
                PlayOne(library, random() % 2 ? Standard::Vst2 : Standard::Vst3, random, verdict);
        });
    }
    for (std::thread& host : hosts)
        host.join();
    return verdict.IsGood();
}

bool LoadAndUnload(const std::string& path, int times)
{
    Verdict verdict;
    std::thread([] {}).join(); // a sanitiser starts a thread of its own with the first one
    const int threads = CountThreads();
    for (int i = 0; i < times; ++i) {
        {
            const PluginLibrary library(path);
            for (const Standard standard : {Standard::Vst2, Standard::Vst3}) {
                const std::unique_ptr<HostedPlugin> plugin = OpenPlugin(library, standard);
                std::array<float, 64> samples{};
                Pointers channels = {samples.data(), samples.data()};
                plugin->Start(48000, 64);
                plugin->Process(channels.data(), channels.data(), 64);
                plugin->Stop();
            }
        }
        verdict.Expect(!IsMapped(path), "the library leaves the process");
        verdict.Expect(CountThreads() == threads, "its threads end with it");
    }
    return verdict.IsGood();
}

void PlayForEver(const std::string& path)
{
    static std::atomic<int> blocks{0};
    std::thread([path] {
        const PluginLibrary library(path);
        const std::unique_ptr<HostedPlugin> plugin = OpenPlugin(library, Standard::Vst2);
        std::array<float, 64> samples{};
        Pointers channels = {samples.data(), samples.data()};
        for (plugin->Start(48000, 64);; ++blocks)
            plugin->Process(channels.data(), channels.data(), 64);
    }).detach();
    while (blocks < 1000)
        std::this_thread::yield();
}
