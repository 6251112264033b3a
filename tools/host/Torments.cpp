/*
 * Treats plug-ins as hosts do, only more roughly, and collects what fails in a Verdict that the
 * threads share. TormentPlugins first looks for allocations on an audio thread, then lets four
 * host threads open, play and drop instances until the time is up, each instance with a second
 * thread that acts as its user. LoadAndUnload instead compares the process before and after, and
 * PlayForEver leaves a thread running on purpose. Threads that use an instance are joined before
 * it goes, except in PlayForEver.
 */
#include "tools/host/Torments.h"

#include "tests/support/Allocations.h"
#include "tools/host/HostedPlugin.h"
#include "tools/host/Trials.h"

#include <thread>

namespace {

// Runs beside the audio thread on the same instance. There must be at least one parameter, as the
// choice is a remainder.
void ActAsUser(HostedPlugin& plugin, int parameters, Random& random, Verdict& verdict)
{
    plugin.GetParameterText(static_cast<int>(random() % static_cast<unsigned>(parameters)));
    const HostedPlugin::State state = plugin.SaveState();
    verdict.Expect(!state.empty(), "a plug-in gives its state");
    // The choices below divide by the size of the state.
    if (state.empty())
        return;
    verdict.Expect(plugin.LoadState(state), "a plug-in takes its own state back");

    HostedPlugin::State damaged = state;
    // Flips a single bit of a single byte.
    damaged[random() % state.size()] ^= static_cast<char>(1 << random() % 8);
    plugin.LoadState(damaged); // some bits mean nothing: it may be right
    // The new length is 0 to size - 1, so at least one byte is missing.
    damaged.resize(random() % state.size());
    verdict.Expect(!plugin.LoadState(damaged), "a plug-in refuses half a state");
}

void PlayOne(const PluginLibrary& library, Standard standard, Random& random, Verdict& verdict)
{
    const std::unique_ptr<HostedPlugin> plugin = OpenPlugin(library, standard);
    const int parameters = plugin->Describe().parameters;
    // Block::Fill stays within this length, which the plug-in is promised here.
    plugin->Start(random() % 2 ? 44100 : 96000, LongestBlock);

    std::atomic<bool> isPlaying = true;
    // The seed is drawn before the new thread starts. The user then has a generator of its own,
    // since the one of the host must not be used by two threads at once.
    std::thread user([&, seed = random()] {
        Random choice(seed);
        while (isPlaying)
            ActAsUser(*plugin, parameters, choice, verdict);
    });
    const auto block = std::make_unique<Block>();
    // From 0 to 499; with 0 the instance is stopped with hardly any time to run.
    const int blocks = static_cast<int>(random() % 500);
    for (int i = 0; i < blocks; ++i) {
        block->Fill(random);
        // The value is 0 or 1, either end of the range.
        plugin->SetParameter(
            static_cast<int>(random() % static_cast<unsigned>(parameters)), static_cast<float>(random() % 2));
        plugin->PlayNote(static_cast<int>(random() % 128), random() % 2);
        plugin->SendController(static_cast<int>(random() % 128), static_cast<int>(random() % 128));
        plugin->Process(block->inputs.data(), block->outputs.data(), block->count);
        verdict.Expect(block->IsUnchanged(), "every block leaves as it came");
    }
    // The user has to be gone before the plug-in stops and is deleted, because it works on this
    // instance by reference.
    isPlaying = false;
    user.join();
    plugin->Stop();
}

// From the first block on, on a thread of its own. Every parameter is set once, the bypass too, and every
// other block lacks an output.
void PlayWithoutAllocating(const PluginLibrary& library, Standard standard, Verdict& verdict)
{
    const std::unique_ptr<HostedPlugin> plugin = OpenPlugin(library, standard);
    const int parameters = plugin->Describe().parameters;
    plugin->Start(48000, LongestBlock);
    long allocations = 0;
    std::thread([&] {
        // Made before the counters start, and on the stack.
        std::array<std::array<float, LongestBlock>, Channels> samples{};
        for (int i = 0; i < parameters; ++i) {
            const bool isOdd = i % 2 != 0;
            Pointers inputs = {samples[0].data(), samples[1].data()};
            // The outputs are the inputs, so the plug-in works in place. For odd parameters the
            // second output is missing.
            Pointers outputs = {samples[0].data(), isOdd ? nullptr : samples[1].data()};
            const AllocationCounter all;
            plugin->SetParameter(i, 1);
            plugin->PlayNote(60, isOdd);
            const AllocationCounter ofBlock; // for VST 3 the host itself makes lists before it
            // Each block is one sample shorter than the last: 4096, 4095 and so on.
            plugin->Process(inputs.data(), outputs.data(), LongestBlock - i);
            // For VST 2 this includes setting the parameter and playing the note, for VST 3 just
            // the processing. The sum needs no atomic, as it is read after the join.
            allocations += (standard == Standard::Vst2 ? all : ofBlock).Count();
        }
    }).join();
    verdict.Expect(allocations == 0, "the audio thread allocates nothing");
    plugin->Stop();
}

} // namespace

bool TormentPlugins(const std::string& path, double seconds)
{
    const PluginLibrary library(path);
    Verdict verdict;
    for (const Standard standard : {Standard::Vst2, Standard::Vst3})
        PlayWithoutAllocating(library, standard, verdict);

    // The cast is needed because a duration in floating point doesn't turn into the clock's whole
    // ticks by itself.
    const Clock::time_point end =
        Clock::now() + std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(seconds));
    std::vector<std::thread> hosts;
    // Fixed seeds repeat the choices of each host in every run, though not how the threads
    // interleave.
    for (unsigned seed = 1; seed <= 4; ++seed) {
        hosts.emplace_back([&, seed] {
            Random random(seed);
            // The time is checked between instances, so the last one still plays to its end.
            while (Clock::now() < end)
                PlayOne(library, random() % 2 ? Standard::Vst2 : Standard::Vst3, random, verdict);
        });
    }
    for (std::thread& host : hosts)
        host.join();
    // Read after all hosts have ended, when their calls have been counted.
    verdict.Expect(HostedPlugin::callsOnWrongThreads == 0, "the host is called on its own threads only");
    return verdict.IsGood();
}

bool LoadAndUnload(const std::string& path, int times)
{
    Verdict verdict;
    std::thread([] {}).join(); // a sanitiser starts a thread of its own with the first one
    // Counted after that first thread, as the number to which each round must return.
    const int threads = CountOwn("task");
    for (int i = 0; i < times; ++i) {
        {
            // The inner block unloads the library before the checks below. Within it, each plug-in
            // is deleted before the library that holds its code.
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
        verdict.Expect(CountOwn("task") == threads, "its threads end with it");
    }
    return verdict.IsGood();
}

void PlayForEver(const std::string& path)
{
    // Static, because the detached thread still counts after this function has returned. The path
    // is copied into the thread for the same reason.
    static std::atomic<int> blocks{0};
    std::thread([path] {
        const PluginLibrary library(path);
        const std::unique_ptr<HostedPlugin> plugin = OpenPlugin(library, Standard::Vst2);
        std::array<float, 64> samples{};
        Pointers channels = {samples.data(), samples.data()};
        for (plugin->Start(48000, 64);; ++blocks)
            plugin->Process(channels.data(), channels.data(), 64);
    }).detach();
    // Returns after 1000 blocks, so the audio is surely running when the caller goes on.
    while (blocks < 1000)
        std::this_thread::yield();
}
