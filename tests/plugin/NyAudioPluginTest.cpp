/*
 * Checks the plugin base class with three small classes: a parameter adapter, a plugin that copies
 * its input, and a host that writes down what it is told. Parameters go from the plugin's running
 * number to an adapter and its local number, and audio goes through ProcessAudio to Process in
 * parts. Several tests use a second thread as the host, because audio and parameter changes arrive
 * there while the first thread changes the setup or runs the editor's work. Editor updates take
 * effect when GUIThread::RunNext is called. States are saved from one plugin and loaded into
 * another.
 */
#include "plugin/NyAudioPlugin.h"

#include "io/xml/NyXmlItem.h"
#include "tests/support/GUIThread.h"
#include "tests/support/NyStringPrinter.h"
#include "tests/support/SettingsFolder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <thread>
#include <vector>

namespace {

// Holds a single value however many parameters it counts, so a test tells them apart by lastLocal,
// which stays -1 until SetValue is called. A change that is not silent is passed to the owner,
// which therefore has to be set first; Plugin::Add does that.
class Level final : public NyAutomationAdapter {
public:
    explicit Level(const NyString& parameterName, int parameters = 1, bool comesAndGoes = false)
        : name(parameterName)
    {
        count = parameters;
        temporary = comesAndGoes;
    }

    void SetValue(int local, double value, bool silent) override
    {
        lastLocal = local;
        current = value;
        if (!silent)
            owner->NeedUpdateEditor(*this);
    }
    double GetValue(int) const override { return current; }
    NyString GetName(int) const override { return name; }
    NyString GetValueName(int) const override { return NyString::FromDouble(current, 1); }
    NyString GetValueNameFrom01(int, double value) const override { return NyString::FromDouble(value, 1); }
    void UpdateEditor() override { ++updates; }

    int lastLocal = -1;
    std::atomic<int> updates{0};

private:
    NyString name;
    // Written on the host's thread while others may read it. Tests rely on the 0.5 it starts with.
    NyRelaxed<double> current = 0.5;
};

// Copies its input to its output, so whatever else is heard comes from the base class. It counts
// its preparations and keeps the song position of the last part it was given.
class Plugin final : public NyAudioPlugin {
public:
    Plugin() { channels = ChannelLayout(1, false); }
    // Clears the parameters while this object is still whole; the base destructor would run after
    // its members are gone.
    ~Plugin() override { ClearParameters(); }
    void SetupProcessing(int channelCount, double) override
    {
        ++preparations;
        effectChannels = channelCount;
        // Longer blocks reach Process in parts: 300 samples arrive as three times 100.
        blocks.stage.longestPart = 100;
    }
    void Process(const NyTransport& song, float* const* inputs, float* const* outputs, int count) override
    {
        songPosition = song.position;
        for (int i = 0; i < effectChannels; ++i)
            std::copy_n(inputs[i], count, outputs[i]);
    }
    void UpdateParameters() override { }
    int GetEffectLatency() const override { return latency; }
    int GetEffectTail() const override { return -1; }
    // One method for both directions, so saving and loading cannot come to use different attribute
    // names.
    void Store(const NyStoreContext& context) override
    {
        if (context.isStoring)
            context.item.SetAttribute("Setting", setting);
        else
            setting = context.item.GetRequiredAttribute("Setting");
    }

    Level& Add(std::unique_ptr<Level> added)
    {
        // Taken before the move, which leaves the pointer empty. The adapter itself stays where it
        // is, so the reference remains good while the plugin keeps it.
        Level& level = *added;
        level.owner = this;
        parameters.Add(std::move(added));
        // Without this the new adapter would have no valid firstIndex.
        parameters.Renumber(true);
        return level;
    }
    void AddNamed(std::initializer_list<NyString> names)
    {
        for (const NyString& added : names)
            Add(std::make_unique<Level>(added));
    }

    int preparations = 0;
    int effectChannels = 0;
    int latency = 0;
    double songPosition = 0; // of the last part of a block
    NyString setting = "initial";
};

// Keeps what the tests ask about, the automation and the latency reports, and ignores the rest.
class Host final : public NyAudioPluginAdapter {
public:
    void SendAutomation(int index, double value) override { sent.emplace_back(index, value); }
    void SendBypassAutomation(bool) override { }
    void GenerateMIDIEvent(int, const NyMIDIMessage&) override { }
    void ReportLatency() override { ++latencyReports; }
    void ReportChange() override { }

    std::vector<std::pair<int, double>> sent;
    int latencyReports = 0;
};

} // namespace

TEST(NyAudioPlugin, AdaptersShareOneRowOfNumbers)
{
    Plugin plugin;
    Level& last = plugin.Add(std::make_unique<Level>("Last", 4));
    // Moves it behind adapters that were added later with the order they start with.
    last.compatibilityOrder = 1;
    Level& first = plugin.Add(std::make_unique<Level>("First", 3));
    Level& temporary = plugin.Add(std::make_unique<Level>("Temporary", 2, true));
    EXPECT_EQ(first.firstIndex, 0);
    EXPECT_EQ(temporary.firstIndex, 3);
    EXPECT_EQ(last.firstIndex, 5);
    // 3 + 4, without the two temporary ones, although these take the numbers 3 and 4 and the last
    // number in use is 8.
    EXPECT_EQ(plugin.GetParameterCount(), 7);

    plugin.SetParameter(6, 0.25, true);
    // Number 6 less the first index 5.
    EXPECT_EQ(last.lastLocal, 1);
    EXPECT_EQ(plugin.GetParameter(6), 0.25);
    // Names the value passed in, not the current 0.25.
    EXPECT_EQ(plugin.GetParameterValueNameFrom01(6, 0.5), "0.5");
    // One below the row, one past its end (3 + 2 + 4 = 9) and one far outside. These are ignored
    // when set, and read as 0 and an empty name.
    for (const int outside : {-1, 9, 0x7FFF}) {
        plugin.SetParameter(outside, 1, true);
        EXPECT_EQ(plugin.GetParameter(outside), 0);
        EXPECT_EQ(plugin.GetParameterName(outside), "");
    }

    plugin.RemoveTemporaryParameters();
    // The row closes up: 5 less the two that went.
    EXPECT_EQ(last.firstIndex, 3);
    EXPECT_EQ(plugin.GetParameterName(3), "Last");
}

TEST(NyAudioPlugin, AStoredNameFindsItsParameter)
{
    Plugin plugin;
    plugin.AddNamed(
        {"Band 1 Left Gain", "Band 2 Left Gain", "Filter - Shape - Shape - Depth", "Output - Gain"});
    // The lookup takes the name by reference and may rewrite it, so each case also gives the name
    // as it stands afterwards.
    struct Case {
        NyString stored;
        int index;
        NyString now;
    };
    // A name that differs in case, or is part of a parameter's name, stays as it was stored. "Left
    // Gain" fits both bands and the first one wins. Where words are reordered, missing or
    // different, the parameter's present name replaces the stored one. If nothing is found, the
    // result is -1 and the name is kept. The last cases have brackets without a partner, and the
    // longest one must come to an end as well.
    const Case cases[] = {
        {"band 2 left gain", 1, "band 2 left gain"},
        {"Left Gain", 0, "Left Gain"},
        {"Band 2 Gain (Left)", 1, "Band 2 Left Gain"},
        {"Output Gain", 3, "Output - Gain"},
        {"Filter Shape Depth", 2, "Filter - Shape - Shape - Depth"},
        {"Output Level", 3, "Output - Gain"},
        {"Resonance", -1, "Resonance"},
        {"", -1, ""},
        {"- (", -1, "- ("},
        {"((a)", -1, "((a)"},
        {NyString().Append(u'(', 500).Append(u')', 100000), -1,
            NyString().Append(u'(', 500).Append(u')', 100000)},
    };
    for (const Case& c : cases) {
        NyString name = c.stored;
        EXPECT_EQ(plugin.parameters.FindByStoredName(name), c.index) << c.stored.ToUTF8String();
        EXPECT_EQ(name, c.now);
    }
}

TEST(NyAudioPlugin, OnlyRealChangesPrepareTheProcessing)
{
    Plugin plugin;
    EXPECT_EQ(plugin.ChannelsInUse(), 2);
    plugin.SetChannelCounts(2, 2);
    plugin.SetChannelCounts(2, 2);
    // The second of two equal calls changes nothing and so prepares nothing.
    EXPECT_EQ(plugin.preparations, 1);
    // Zero, infinity and NaN are no rates and are ignored.
    for (const double noRate : {0.0, HUGE_VAL, std::nan("")})
        plugin.SetSampleRate(noRate);
    EXPECT_EQ(plugin.preparations, 1);
    plugin.SetSampleRate(96000);
    EXPECT_EQ(plugin.preparations, 2);
    EXPECT_EQ(plugin.sampleRate, 96000);

    Level& level = plugin.Add(std::make_unique<Level>("Level"));
    // A difference of 1e-8 counts as none and does not reach the adapter, while 1e-6 does.
    plugin.SetParameterIfChanged(0, 0.5 + 1e-8, true);
    EXPECT_EQ(level.lastLocal, -1);
    plugin.SetParameterIfChanged(0, 0.5 + 1e-6, true);
    EXPECT_EQ(level.lastLocal, 0);
}

TEST(NyAudioPlugin, TheChannelsAreThoseOfTheHost)
{
    Plugin plugin;
    // Input and output share their memory. With one input the second sample is not part of it, and
    // its 0.25 has to be overwritten.
    const auto playRight = [&](int inputs) {
        plugin.SetChannelCounts(inputs, 2);
        float samples[] = {0.5f, 0.25f};
        float* const channels[] = {&samples[0], &samples[1]};
        plugin.ProcessAudio(channels, channels, 1, true);
        return samples[1];
    };
    EXPECT_EQ(playRight(2), 0.25f);
    EXPECT_EQ(playRight(1), 0.5f) << "mono is heard on both sides";
    // Back to stereo, to see that nothing of the mono setup remains.
    EXPECT_EQ(playRight(2), 0.25f);
}

TEST(NyAudioPlugin, ABlockNeverWaitsForThePlugin)
{
    struct Case {
        ChannelMode mode;
        int latency;
        bool isReplacing;
        float left; // of 0.5 and 0.25, when 1 stood there
        float right;
    };
    // While the plugin is busy the input passes by the effect. Only the inverted mode changes it,
    // by turning the sign of the right side. With a latency of 10 the input is delayed as well, so
    // the first sample is silence. Without replacing, the result is added to the 1 that stood
    // there: 1 + 0.5 = 1.5, or 1 + 0 = 1.
    const Case cases[] = {
        {ChannelMode::LeftAndRight, 0, true, 0.5f, 0.25f},
        {ChannelMode::Mid, 0, true, 0.5f, 0.25f},
        {ChannelMode::InvertedRight, 0, true, 0.5f, -0.25f},
        {ChannelMode::LeftAndRight, 0, false, 1.5f, 1.25f},
        {ChannelMode::LeftAndRight, 10, true, 0, 0},
        {ChannelMode::LeftAndRight, 10, false, 1, 1},
    };
    for (const Case& c : cases) {
        Plugin plugin;
        plugin.channelMode = c.mode;
        plugin.latency = c.latency;
        plugin.InitProcessing();
        float inputs[] = {0.5f, 0.25f};
        float outputs[] = {1, 1};
        float* const inputChannels[] = {&inputs[0], &inputs[1]};
        float* const outputChannels[] = {&outputs[0], &outputs[1]};
        // Held by this thread until the end of the round. If ProcessAudio waited for it, the join
        // would never return.
        const NyAudioPlugin::Guard guard(plugin);
        std::thread([&] { plugin.ProcessAudio(inputChannels, outputChannels, 1, c.isReplacing); }).join();
        EXPECT_EQ(outputs[0], c.left);
        EXPECT_EQ(outputs[1], c.right);
    }
}

TEST(NyAudioPlugin, AudioPassesWhileItsSetupChanges)
{
    Plugin plugin;
    plugin.InitProcessing();
    std::atomic<bool> isPlaying = true;
    // Plays constant levels, so each block has to contain both 0.25 and 0.5 and nothing outside
    // them, whatever the setup is at that moment. A gap would lower the minimum to 0.
    std::thread host([&] {
        std::vector<float> left(300, 0.5f);
        std::vector<float> right(300, 0.25f);
        std::vector<float> outputs(600);
        float* const inputChannels[] = {left.data(), right.data()};
        float* const outputChannels[] = {outputs.data(), outputs.data() + 300};
        while (isPlaying) {
            plugin.ProcessAudio(inputChannels, outputChannels, 300, true);
            const auto [lowest, highest] = std::ranges::minmax(outputs);
            // A failure leaves just this lambda. The thread then ends, and the join below still
            // returns.
            ASSERT_EQ(lowest, 0.25f);
            ASSERT_EQ(highest, 0.5f);
        }
    });
    // The periods 2, 3 and 5 have no common factor, so all combinations of mode, bypass and rate
    // come up. The rate really changes in two of five rounds.
    for (int i = 0; i < 2000; ++i) {
        plugin.channelMode = i % 2 ? ChannelMode::Mid : ChannelMode::Surround;
        plugin.isBypassed = i % 3 == 0;
        plugin.SetSampleRate(i % 5 ? 44100 : 48000);
    }
    // Has to come before the join, or the loop in the thread would not end.
    isPlaying = false;
    host.join();
}

TEST(NyAudioPlugin, EachPartOfABlockKnowsWhereTheSongIs)
{
    Plugin plugin;
    plugin.SetSampleRate(1000);
    std::vector<float> samples(300);
    float* const channels[] = {samples.data(), samples.data()};
    plugin.ProcessAudio(channels, channels, 300, true);
    // No song has been set yet.
    EXPECT_EQ(plugin.songPosition, -1);
    plugin.transport.SetSong({.tempo = 60, .position = 4, .barStart = 4, .numerator = 4, .denominator = 4});
    plugin.transport.isReported = true;
    plugin.ProcessAudio(channels, channels, 300, true);
    // The last of three parts starts at sample 200, which is 0.2 seconds at a rate of 1000. At
    // tempo 60 that is 0.2 quarters: 4 + 0.2.
    EXPECT_DOUBLE_EQ(plugin.songPosition, 4.2);
}

TEST(NyAudioPlugin, TheHostHearsOfChanges)
{
    Plugin plugin;
    plugin.latency = 10;
    // Must do no harm, and already takes note of the 10. That is why the same latency is not
    // reported once there is a host.
    plugin.UpdateLatency(); // without a host
    Host host;
    plugin.hostAdapter = &host;
    plugin.UpdateLatency();
    EXPECT_EQ(host.latencyReports, 0);
    plugin.latency = 20;
    plugin.UpdateLatency();
    EXPECT_EQ(host.latencyReports, 1);

    plugin.Add(std::make_unique<Level>("Temporary", 1, true));
    plugin.Add(std::make_unique<Level>("Level", 1));
    plugin.RemoveTemporaryParameters();
    plugin.SendAllAutomation();
    // With the temporary one gone, "Level" has number 0 and still its first value.
    EXPECT_EQ(host.sent, (std::vector<std::pair<int, double>>{{0, 0.5}}));
}

TEST(NyAudioPlugin, TheEditorIsUpdatedTenTimesASecondAtMost)
{
    Plugin plugin;
    Level& changed = plugin.Add(std::make_unique<Level>("Changed"));
    Level& silent = plugin.Add(std::make_unique<Level>("Silent"));
    // Not silent, so it is kept for an editor that does not exist yet.
    plugin.SetParameter(0, 0, false);

    // Taken before the updates start, so the elapsed time can only come out too long and the upper
    // limit holds.
    const auto start = std::chrono::steady_clock::now();
    plugin.StartEditorUpdates();
    const GUIThread gui;
    ASSERT_TRUE(gui.RunNext());
    EXPECT_EQ(changed.updates, 1) << "what changed before there was an editor";

    std::atomic<bool> isPlaying = true;
    std::thread host([&] {
        for (int i = 0; isPlaying; ++i) {
            plugin.SetParameter(0, i % 100 / 100.0, false);
            // Changes just as often but silently, so its adapter never asks for an update.
            plugin.SetParameter(1, i % 100 / 100.0, true);
        }
    });
    for (int i = 0; i < 3; ++i)
        EXPECT_TRUE(gui.RunNext());
    isPlaying = false;
    host.join();
    const std::chrono::duration<double> elapsed = std::chrono::steady_clock::now() - start;
    EXPECT_GE(changed.updates, 4);
    // The 1 is for the update that comes at once. In 0.35 seconds, for example, 4.5 allows four
    // updates.
    EXPECT_LE(changed.updates, elapsed.count() * 10 + 1);
    EXPECT_EQ(silent.updates, 0);
}

TEST(NyAudioPlugin, TheEditorHearsThatTheHostHasSwitchedTheBypass)
{
    const GUIThread gui;
    Plugin plugin;
    bool isShownBypassed = false;
    // Reads the flag when the event arrives, so the flag must have been switched by then.
    plugin.SettingsChangedEvent.Connect(&plugin, [&] { isShownBypassed = plugin.isBypassed; });
    plugin.StartEditorUpdates();
    plugin.SetBypassed(true);
    // Other work may be run first, so this goes on until the event has come or nothing more
    // arrives.
    while (!isShownBypassed)
        ASSERT_TRUE(gui.RunNext());
}

// An update is sent off, and then its adapter is removed, or in the second half the whole plugin.
// Running it afterwards must not touch what is gone. Nothing is expected of RunNext, since there
// may be nothing left to run.
TEST(NyAudioPlugin, AnUpdateMayComeTooLate)
{
    // Outside the inner block, so it outlives the plugin.
    const GUIThread gui;
    {
        Plugin plugin;
        plugin.Add(std::make_unique<Level>("Gone", 1, true));
        plugin.StartEditorUpdates();
        plugin.SetParameter(0, 1, false);
        std::this_thread::sleep_for(std::chrono::milliseconds(150)); // the update is on its way
        plugin.RemoveTemporaryParameters();
        gui.RunNext();
        plugin.Add(std::make_unique<Level>("Gone too"));
        plugin.SetParameter(0, 1, false);
        std::this_thread::sleep_for(std::chrono::milliseconds(150));
    }
    gui.RunNext();
}

TEST(NyAudioPlugin, AStateComesBackOrIsRefused)
{
    Plugin plugin;
    plugin.setting = "changed";
    const NySharedMemory state = plugin.SaveState();
    Plugin other;
    other.LoadState(state.Bytes());
    EXPECT_EQ(other.setting, "changed");

    // Bare XML is accepted too, without what SaveState puts around it.
    const std::string_view plain = "<settings Setting=\"plain\"/>";
    const auto load = [&](std::string_view bytes) {
        other.LoadState({reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()});
    };
    load(plain);
    EXPECT_EQ(other.setting, "plain");

    // Cuts the state at each length from 0 to one byte short, and changes one bit in each byte in
    // turn. None of these may load.
    for (std::size_t size = 0; size < state.Size(); ++size) {
        EXPECT_THROW(load(state.Text().substr(0, size)), NyException) << size;
        std::string flipped(state.Text());
        flipped[size] ^= 0x10;
        EXPECT_THROW(load(flipped), NyException) << size;
    }
    EXPECT_THROW(load("no settings"), NyException);
    // The refused states have left the settings as they were.
    EXPECT_EQ(other.setting, "plain");
}

TEST(NyAudioPlugin, NewPluginsStartWithTheDefaultSettings)
{
    const SettingsFolder folder;
    Plugin plugin;
    // Nothing has been stored in this folder yet, which is reported by the result and not by an
    // exception.
    EXPECT_FALSE(plugin.LoadDefaultSettings());
    plugin.setting = "default";
    plugin.SetDefaultSettingsToCurrent();
    Plugin other;
    EXPECT_TRUE(other.LoadDefaultSettings());
    EXPECT_EQ(other.setting, "default");
}

TEST(ChannelLayout, GroupsHaveNames)
{
    struct Case {
        int inputGroups;
        bool isSurround;
        NyStringList sidechains; // the first and the last
        int inputs;
    };
    // No input group counts as one. A single sidechain has no number, while several are numbered
    // from 1. Surround channels are numbered from 0 behind that, as in "Sidechain 2 7".
    const Case cases[] = {
        {0, false, {"In L", "In R"}, 2},
        {2, false, {"Sidechain L", "Sidechain R"}, 4},
        {3, false, {"Sidechain L 1", "Sidechain R 2"}, 6},
        {1, true, {"In 0", "In 7"}, 8},
        {2, true, {"Sidechain 0", "Sidechain 7"}, 16},
        {3, true, {"Sidechain 1 0", "Sidechain 2 7"}, 24},
    };
    for (const Case& c : cases) {
        const ChannelLayout layout(c.inputGroups, c.isSurround);
        const int mainChannels = c.isSurround ? 8 : 2;
        ASSERT_EQ(layout.inputs.Count(), c.inputs);
        // The first channel behind the main group, or the first of all if there is no sidechain.
        // With three stereo groups these are index 2 and, as the last, index 5.
        EXPECT_EQ(layout.inputs[c.inputs > mainChannels ? mainChannels : 0], c.sidechains[0]);
        EXPECT_EQ(layout.inputs.Last(), c.sidechains[1]);
        EXPECT_EQ(layout.outputs.Last(), c.isSurround ? "Out 7" : "Out R");
        EXPECT_EQ(layout.InputGroups(), c.inputs / mainChannels);
        EXPECT_EQ(layout.OutputGroups(), 1);
    }
}
