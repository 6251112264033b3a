/*
 * Plays a VST2 host against the adapter, through nothing but the AEffect and the callback given to
 * it. Open builds a plug-in around a GainEffect and hands it to an adapter; Call and Ask go in
 * through the dispatcher, and CallHost answers from the Host of the running test. The tests set up
 * the Host first, let the effect process a block or take a call, and compare what both sides hold
 * afterwards.
 */
#include "plugin/vst2/NyAudioPluginVSTAdapter.h"

#include "plugin/NyAudioEffectPluginToAudioPluginAdapter.h"
#include "tests/support/GainEffect.h"
#include "tests/support/SettingsFolder.h"

#include <gtest/gtest.h>

#include <set>
#include <thread>

namespace {

// What the host of the tests says and hears.
struct Host {
    // Given back as the answer to audioMasterVersion; one test lowers it to 2200 to pass for an
    // older host.
    std::intptr_t version = 2400;
    VstTimeInfo time{};
    std::vector<VstMidiEvent> midi;
    // Called without a check, and an empty function throws, so a test in which a value is reported
    // has to set it.
    std::function<void(AEffect* effect, int index, float value)> onAutomate;
};
// The callback finds the test through this pointer. The fixture sets it in its constructor, before
// an adapter can be made that might call at once.
Host* host = nullptr;

std::intptr_t CallHost(
    AEffect* effect, std::int32_t opcode, std::int32_t index, std::intptr_t, void* ptr, float opt)
{
    switch (opcode) {
    case audioMasterVersion:
        return host->version;
    case audioMasterGetTime:
        return reinterpret_cast<std::intptr_t>(&host->time);
    case audioMasterAutomate:
        host->onAutomate(effect, index, opt);
        return 1;
    case audioMasterProcessEvents: {
        const auto& list = *static_cast<const VstEvents*>(ptr);
        // Copies the events, because the list belongs to the effect and need not outlast the call.
        for (int i = 0; i < list.numEvents; ++i)
            host->midi.push_back(*list.events[i]);
        return 1;
    }
    default:
        return 0;
    }
}

class NyAudioPluginVSTAdapterTest : public testing::Test {
protected:
    NyAudioPluginVSTAdapterTest() { host = &testHost; }
    ~NyAudioPluginVSTAdapterTest() override
    {
        // Empty when a test never opened an effect or has closed it itself. The Host, a member, is
        // still there if closing calls back.
        if (effect)
            Call(effClose);
    }

    void Open(const ChannelLayout& channels = ChannelLayout(1, false))
    {
        auto made = std::make_unique<NyAudioEffectPluginToAudioPluginAdapter>(
            "Louder", "Somebody", GainEffect::Factory);
        plugin = made.get();
        // The layout has to be set before the adapter is made, which tells the host its numbers of
        // inputs and outputs from it.
        plugin->channels = channels;
        // Gives up the unique_ptr, as a VST2 effect ends by effClose and not by its owner. The
        // plain plugin pointer is dead after that call too.
        effect = std::make_unique<NyAudioPluginVSTAdapter>(CallHost, std::move(made)).release()->getAeffect();
    }
    std::intptr_t Call(std::int32_t opcode, std::int32_t index = 0, std::intptr_t value = 0,
        void* ptr = nullptr, float opt = 0)
    {
        return effect->dispatcher(effect, opcode, index, value, ptr, opt);
    }
    std::string Ask(std::int32_t opcode, int index = 0)
    {
        // Filled with question marks, so that an answer that was never written, or lacks its final
        // zero, does not pass for the expected text.
        std::string text(256, '?');
        Call(opcode, index, 0, text.data());
        return text.c_str();
    }

    SettingsFolder folder;
    Host testHost;
    AEffect* effect = nullptr;
    NyAudioPlugin* plugin = nullptr; // behind the effect
};

constexpr int Gain = 0; // the first parameter of the effect

} // namespace

TEST_F(NyAudioPluginVSTAdapterTest, TellsTheHostWhatItIs)
{
    Open();
    EXPECT_EQ(Ask(effGetEffectName), "Louder");
    EXPECT_EQ(Ask(effGetVendorString), "Somebody");
    EXPECT_EQ(Ask(effGetParamName, Gain), "Gain");
    EXPECT_EQ(effect->numParams, plugin->GetParameterCount());
    EXPECT_EQ(effect->numInputs, 2);
    EXPECT_EQ(effect->numOutputs, 2);
    // An exact comparison: no editor factory was set, so the flag for an editor must not be there
    // either.
    EXPECT_EQ(effect->flags, effFlagsCanReplacing | effFlagsProgramChunks);

    VstPinProperties pin;
    ASSERT_TRUE(Call(effGetInputProperties, 1, 0, &pin));
    EXPECT_STREQ(pin.label, "In R");
    EXPECT_EQ(pin.flags, kVstPinIsActive | kVstPinIsStereo);
    // With two inputs the indices are 0 and 1, so 2 is the first to be refused.
    EXPECT_FALSE(Call(effGetInputProperties, 2, 0, &pin));

    // In VST2 1 means yes, -1 no and 0 that the question is not known. The two spellings of bypass
    // show that case matters.
    const std::pair<const char*, int> abilities[] = {
        {"receiveVstMidiEvent", 1}, {"sendVstEvents", -1}, {"canMono", 1}, {"bypass", -1}, {"Bypass", 0}};
    for (const auto& [ability, answer] : abilities)
        EXPECT_EQ(Call(effCanDo, 0, 0, const_cast<char*>(ability)), answer) << ability;
}

TEST_F(NyAudioPluginVSTAdapterTest, NoTwoParametersHaveOneName)
{
    Open();
    std::set<std::string> names;
    // The set drops duplicates, so two parameters of one name leave fewer names than parameters.
    for (int i = 0; i < effect->numParams; ++i)
        names.insert(Ask(effGetParamName, i));
    EXPECT_EQ(std::ssize(names), effect->numParams);
    EXPECT_TRUE(names.contains("Controller 32 MaxValue"));
}

TEST_F(NyAudioPluginVSTAdapterTest, AStateComesBackAndADamagedOneChangesNothing)
{
    Open();
    effect->setParameter(effect, Gain, 0.25f);
    void* data = nullptr;
    const auto size = static_cast<std::size_t>(Call(effGetChunk, 0, 0, &data));
    // Copied at once, because the chunk stays the property of the effect and later calls may
    // change it.
    std::vector<char> state(static_cast<char*>(data), static_cast<char*>(data) + size);

    effect->setParameter(effect, Gain, 0.75f);
    // Nothing at all, one character, 100 bytes that are no text, and the first half of a good
    // state. Gain stands at 0.75 and not at the saved 0.25, so a state applied in part would show.
    const std::vector<char> damaged[] = {{}, {'<'}, std::vector<char>(100, '\xFF'),
        {state.begin(), state.begin() + static_cast<std::ptrdiff_t>(size / 2)}};
    for (std::vector<char> bytes : damaged) {
        EXPECT_EQ(Call(effSetChunk, 0, std::ssize(bytes), bytes.data()), 0) << bytes.size();
        EXPECT_FLOAT_EQ(effect->getParameter(effect, Gain), 0.75f);
    }
    EXPECT_EQ(Call(effSetChunk, 0, std::ssize(state), state.data()), 1);
    EXPECT_FLOAT_EQ(effect->getParameter(effect, Gain), 0.25f);
}

TEST_F(NyAudioPluginVSTAdapterTest, OnlyTheEchoOfAReportedValueIsIgnored)
{
    Open();
    float heard = 0;
    testHost.onAutomate = [&](AEffect* reporting, int index, float value) {
        heard = value;
        reporting->setParameter(reporting, index, 0); // as coarse hosts do
        // The same thread gets its echo ignored, while a change from another thread counts. The
        // join also means that the adapter must not hold, during its call to the host, a lock that
        // setParameter needs.
        std::thread([&] { reporting->setParameter(reporting, index + 1, 1); }).join();
    };
    plugin->SetParameter(Gain, 0.5, true);
    // Starts the neighbour at 0, so that the 1 set from the other thread can be seen.
    plugin->SetParameter(Gain + 1, 0, true);
    std::thread([&] { plugin->SendAutomation(Gain, 0.5); }).join();
    EXPECT_EQ(heard, 0) << "a host is called on its own threads only";
    float samples[8] = {};
    float* channels[] = {samples, samples};
    effect->processReplacing(effect, channels, channels, 8);
    EXPECT_EQ(heard, 0.5f);
    EXPECT_EQ(effect->getParameter(effect, Gain), 0.5f);
    EXPECT_EQ(effect->getParameter(effect, Gain + 1), 1.0f);
}

TEST_F(NyAudioPluginVSTAdapterTest, ABlockBringsTheTransportAndTakesMIDIAlong)
{
    Open();
    plugin->usesTransport = true;
    testHost.time.tempo = 90;
    testHost.time.ppqPos = 1.5;
    testHost.time.cycleStartPos = 4;
    testHost.time.cycleEndPos = 8;
    // Only the bit for playing is set, and none that declares tempo or cycle valid; both are
    // expected to come across nevertheless.
    testHost.time.flags = kVstTransportPlaying;
    plugin->SendMIDIEvent(3, {0x90, 60, 100, 0});
    plugin->SendMIDIEvent(5, {0x80, 60, 0, 0});

    float samples[2][8] = {};
    float* channels[] = {samples[0], samples[1]};
    // A block without frames must not send the waiting events, which the next real block then
    // delivers with their offsets.
    effect->processReplacing(effect, channels, channels, 0);
    EXPECT_TRUE(testHost.midi.empty());
    effect->processReplacing(effect, channels, channels, 8);
    ASSERT_EQ(testHost.midi.size(), 2u);
    EXPECT_EQ(testHost.midi[1].deltaFrames, 5);
    EXPECT_EQ(testHost.midi[1].midiData[0], 0x80);
    EXPECT_EQ(plugin->transport.song.tempo, 90);
    EXPECT_EQ(plugin->transport.cycleEnd, 8);
    EXPECT_TRUE(plugin->transport.isPlaying);

    constexpr std::int32_t SystemExclusive = 6;
    VstMidiEvent volume{.midiData = {0xB0, 7, 127}};
    VstMidiEvent other{.type = SystemExclusive, .midiData = {0xB0, 7, 0}};
    // Laid out like VstEvents but with room for three pointers. The entry in the middle is null
    // and has to be skipped.
    struct {
        std::int32_t count = 3;
        std::intptr_t reserved = 0;
        VstMidiEvent* events[3];
    } received{.events = {&volume, nullptr, &other}};
    Call(effProcessEvents, 0, 0, &received);
    // The value 127 of controller 7 gives the full volume, 1. The last event holds the same
    // controller with 0 but is of another type; read as plain MIDI it would leave the volume at 0.
    EXPECT_EQ(plugin->volume, 1);
}

TEST_F(NyAudioPluginVSTAdapterTest, TakesNoMoreChannelsThanItHas)
{
    Open();
    struct Case {
        int inputs;
        int outputs;
        bool isTaken;
        float right; // of 0.5 and 0.25
    };
    // The order matters, as a refused arrangement keeps the one before. One input puts its 0.5 on
    // both sides, and it still does after 3 inputs are refused; two inputs bring back 0.25 on the
    // right, which the refusal of 3 outputs leaves alone.
    const Case cases[] = {{1, 2, true, 0.5f}, {3, 2, false, 0.5f}, {2, 2, true, 0.25f}, {2, 3, false, 0.25f}};
    for (const Case& c : cases) {
        VstSpeakerArrangement inputs{};
        VstSpeakerArrangement outputs{};
        inputs.numChannels = c.inputs;
        outputs.numChannels = c.outputs;
        EXPECT_EQ(
            Call(effSetSpeakerArrangement, 0, reinterpret_cast<std::intptr_t>(&inputs), &outputs), c.isTaken);
        float samples[] = {0.5f, 0.25f};
        float* channels[] = {&samples[0], &samples[1]};
        effect->processReplacing(effect, channels, channels, 1);
        EXPECT_EQ(samples[1], c.right) << c.inputs << " in, " << c.outputs << " out";
    }
    VstSpeakerArrangement some{};
    // Both start out pointing somewhere, so finding null afterwards proves that the effect has
    // written them even though it answers no.
    VstSpeakerArrangement* preferred[] = {&some, &some};
    EXPECT_FALSE(
        Call(effGetSpeakerArrangement, 0, reinterpret_cast<std::intptr_t>(&preferred[0]), &preferred[1]));
    EXPECT_EQ(preferred[0], nullptr);
    EXPECT_EQ(preferred[1], nullptr);
}

TEST_F(NyAudioPluginVSTAdapterTest, GroupsOfChannelsFindTheirPlaces)
{
    const struct {
        const char* name;
        std::intptr_t hostVersion;
        ChannelLayout channels;
        int inputs;
        int outputs;
    } cases[] = {
        {"side-chains", 2400, ChannelLayout(3, false), 6, 2},
        {"surround", 2400, ChannelLayout(2, true), 16, 8},
        {"surround for an old host", 2200, ChannelLayout(2, true), 4, 2},
    };
    for (const auto& [name, hostVersion, channels, inputCount, outputCount] : cases) {
        SCOPED_TRACE(name);
        // Has to come before Open, since the adapter settles its channels by the version when it
        // is made.
        testHost.version = hostVersion;
        Open(channels);
        ASSERT_EQ(effect->numInputs, inputCount);
        ASSERT_EQ(effect->numOutputs, outputCount);

        std::vector<float> samples(static_cast<std::size_t>(inputCount + outputCount));
        std::vector<float*> pointers;
        for (float& sample : samples) {
            // Each sample gets its own number, inputs first: with 6 inputs and 2 outputs, 1 to 6
            // and then 7 and 8. An output that holds i + 1 afterwards was filled from input i of
            // the first group.
            sample = static_cast<float>(pointers.size() + 1);
            pointers.push_back(&sample);
        }
        float** const outputs = pointers.data() + inputCount;
        const std::vector<float*> before = pointers;
        effect->processReplacing(effect, pointers.data(), outputs, 1);
        // The arrays of pointers belong to the host, so the adapter may write to the samples but
        // not rearrange the pointers.
        EXPECT_EQ(pointers, before);
        for (int i = 0; i < outputCount; ++i)
            EXPECT_EQ(*outputs[i], static_cast<float>(i + 1));
        Call(effClose);
        // Keeps the fixture from closing the last effect a second time.
        effect = nullptr;
    }
}
