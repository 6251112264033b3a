/*
 * Plays the host to the VST 3 adapter and checks what comes back through its interfaces. The
 * fixture wraps a GainEffect in a plug-in and that in the adapter, and keeps raw pointers to the
 * inner two, so that tests can look behind the interfaces. Parameter changes, notes and the song
 * position go in with ProcessData; sound, notes and automation come out of the same call. What the
 * plug-in changes by itself reaches the host either through its handler, on the thread of the
 * user, or through the next block. Some tests therefore run further threads beside their own.
 */
#include "plugin/vst3/NyAudioPluginVST3Adapter.h"

#include "plugin/NyAudioEffectPluginToAudioPluginAdapter.h"
#include "tests/plugin/vst3/Vst3Host.h"
#include "tests/support/Allocations.h"
#include "tests/support/GainEffect.h"
#include "tests/support/SettingsFolder.h"

#include <gmock/gmock.h>

#include <cmath>
#include <thread>

using namespace Steinberg;
using namespace Steinberg::Vst;
using testing::Each;
using testing::ElementsAre;
using testing::Pair;

namespace {

constexpr SpeakerArrangement Mono = 0x80000;
constexpr SpeakerArrangement Surround51 = 0x3F;
constexpr ParamID Gain = 0; // the first parameter of the effect; 0.5 changes nothing
constexpr ParamID Bypass = 0x7FFF;
constexpr ParamID Controllers = 10000;
constexpr int BlockSize = 64;

std::u16string Text(const String128& text)
{
    return text;
}

class NyAudioPluginVST3AdapterTest : public testing::Test {
protected:
    NyAudioPluginVST3AdapterTest()
    {
        auto made = std::make_unique<NyAudioEffectPluginToAudioPluginAdapter>(
            "Louder", "Somebody", GainEffect::Factory);
        // Both raw pointers have to be taken before the move below, which leaves the unique_ptr
        // empty. They are good only while a reference keeps the component alive.
        plugin = made.get();
        effect = static_cast<GainEffect*>(&made->GetEffect());
        // The component takes over the first reference of the new object and the two queries add
        // one each, so three references hold it. LivesAsLongAsItIsHeld counts on that.
        component.reset(new NyAudioPluginVST3Adapter(std::move(made)));
        processor = Query<IAudioProcessor>(*component);
        controller = Query<IEditController>(*component);
        EXPECT_EQ(component->initialize(nullptr), kResultOk);
    }

    // A block of ones through the plug-in. The outputs hold noise before.
    std::vector<float> Process(ProcessData data = {}, int channels = 2)
    {
        std::vector<float> in(static_cast<std::size_t>(BlockSize * channels), 1.0f);
        std::vector<float> out(in.size(), 1234.0f);
        std::vector<float*> inputs;
        std::vector<float*> outputs;
        for (int i = 0; i < channels; ++i) {
            // The channels lie one after the other in a single vector: channel i has the samples
            // from i * 64 to i * 64 + 63, so the second one starts at index 64.
            inputs.push_back(&in[static_cast<std::size_t>(i * BlockSize)]);
            outputs.push_back(&out[static_cast<std::size_t>(i * BlockSize)]);
        }
        AudioBusBuffers from{channels, 0, inputs.data()};
        // All silence bits start as set, so the check after the call shows that the adapter clears
        // them. A host may treat a channel with its bit set as silent, whatever its buffer holds.
        AudioBusBuffers to{channels, ~0ull, outputs.data()};
        // The data is a copy, so the caller can pass the same one for several blocks. Its pointers
        // to lists and context still lead to the caller's objects.
        data.numSamples = BlockSize;
        data.numInputs = data.numOutputs = 1;
        data.inputs = &from;
        data.outputs = &to;
        // Counting starts when the vectors above are complete, so that only the work of the call
        // is measured.
        const AllocationCounter counter;
        EXPECT_EQ(processor->process(data), kResultOk);
        allocations = counter.Count();
        EXPECT_EQ(to.silenceFlags, 0);
        return out;
    }
    // As hosts do while nothing plays.
    void SetValues(std::vector<HostQueue> queues)
    {
        HostChanges changes(std::move(queues));
        // Without samples and buses there is nothing to compute, but the changes have to be taken
        // all the same.
        ProcessData data{};
        data.inputParameterChanges = &changes;
        EXPECT_EQ(processor->process(data), kResultOk);
    }

    // Declared first, so it exists before the plug-in is built and is destroyed after the last
    // reference is gone.
    SettingsFolder folder;
    NyAudioPlugin* plugin; // behind the component
    GainEffect* effect;    // behind the plug-in
    long allocations = 0;  // of the last block
    Reference<IComponent> component;
    Reference<IAudioProcessor> processor;
    Reference<IEditController> controller;
};

} // namespace

TEST_F(NyAudioPluginVST3AdapterTest, IsOneObjectWithManyFaces)
{
    const auto mapping = Query<IMidiMapping>(*controller);
    ASSERT_TRUE(mapping);
    EXPECT_EQ(Query<IComponent>(*mapping), component);
    // By the rules of COM, two interfaces belong to one object exactly if both give the same
    // FUnknown pointer.
    EXPECT_EQ(Query<FUnknown>(*processor), Query<FUnknown>(*controller));
    EXPECT_TRUE(Query<IConnectionPoint>(*component));
    EXPECT_FALSE(Query<IPlugView>(*component));
    EXPECT_EQ(controller->createView("editor"), nullptr);

    ParamID id = 0;
    EXPECT_EQ(mapping->getMidiControllerAssignment(0, 3, 7, id), kResultTrue);
    EXPECT_EQ(id, Controllers + 7);
    // There are 130 controllers with the numbers 0 to 129, so 130 is the first one without a
    // parameter.
    EXPECT_NE(mapping->getMidiControllerAssignment(0, 0, 130, id), kResultTrue);
}

TEST_F(NyAudioPluginVST3AdapterTest, DescribesBusesAndParameters)
{
    EXPECT_EQ(controller->initialize(nullptr), kResultOk) << "the second call, for the same object";
    ASSERT_EQ(component->getBusCount(kAudio, kInput), 1);
    ASSERT_EQ(component->getBusCount(kAudio, kOutput), 1);
    EXPECT_EQ(component->getBusCount(kEvent, kInput), 1);
    EXPECT_EQ(component->getBusCount(kEvent, kOutput), 0);
    BusInfo bus;
    ASSERT_EQ(component->getBusInfo(kAudio, kInput, 0, bus), kResultOk);
    EXPECT_EQ(Text(bus.name), u"Stereo In");
    EXPECT_EQ(bus.channelCount, 2);
    EXPECT_NE(component->getBusInfo(kAudio, kInput, 1, bus), kResultOk);

    const int own = plugin->GetParameterCount();
    // The order is: the plug-in's own parameters, the bypass at index own, then the controllers
    // from own + 1 to own + 130. Index own + 131 is the first beyond the end.
    ASSERT_EQ(controller->getParameterCount(), own + 1 + 130);
    struct Case {
        int index;
        ParamID id;
        std::u16string title;
        int stepCount;
        double initial;
        int flags;
    };
    // Titles of controllers count from 1 but ids from 0: id 10000 is "Controller 1" and id 10129
    // is "Controller 130". They carry no flags, so a host is not told that it can automate them.
    const Case cases[] = {
        {0, Gain, u"Gain", 0, 0.5, ParameterInfo::kCanAutomate},
        {1, 1, u"MIDI controllers - Controller 1 Enabled", 1, 0, ParameterInfo::kCanAutomate},
        {own, Bypass, u"Bypass", 1, 0, ParameterInfo::kCanAutomate | ParameterInfo::kIsBypass},
        {own + 1, Controllers, u"Controller 1", 0, 0, 0},
        {own + 130, Controllers + 129, u"Controller 130", 0, 0, 0},
    };
    for (const Case& c : cases) {
        ParameterInfo info;
        ASSERT_EQ(controller->getParameterInfo(c.index, info), kResultOk);
        EXPECT_EQ(info.id, c.id);
        EXPECT_EQ(Text(info.title), c.title);
        EXPECT_EQ(info.stepCount, c.stepCount);
        EXPECT_EQ(info.defaultNormalizedValue, c.initial);
        EXPECT_EQ(info.flags, c.flags);
        EXPECT_EQ(controller->getParamNormalized(c.id), c.initial);
    }
    ParameterInfo info;
    EXPECT_NE(controller->getParameterInfo(own + 131, info), kResultOk);
}

TEST_F(NyAudioPluginVST3AdapterTest, NamesAndReadsValues)
{
    struct Case {
        ParamID id;
        double value;
        std::u16string text;
    };
    const Case cases[] = {{Gain, 0.75, u"+10.0 dB"}, {Bypass, 1, u"On"}, {Controllers + 7, 0.25, u"0.2500"}};
    for (const Case& c : cases) {
        String128 text;
        ASSERT_EQ(controller->getParamStringByValue(c.id, c.value, text), kResultOk);
        EXPECT_EQ(Text(text), c.text);
        // The text made from a value has to lead back to that value. The start at -1 is outside of
        // the range from 0 to 1, so a value that was never written shows.
        double value = -1;
        ASSERT_EQ(controller->getParamValueByString(c.id, text, value), kResultOk);
        EXPECT_DOUBLE_EQ(value, c.value);
    }
    String128 text;
    // No parameter has the id 5000, which lies between the plug-in's own ids and those of bypass
    // and controllers.
    EXPECT_NE(controller->getParamStringByValue(5000, 0, text), kResultOk);
    double value = -1;
    // Numbers out of range are limited rather than refused: 99 dB becomes the highest value, 1.
    char16_t tooLoud[] = u"99 dB";
    EXPECT_EQ(controller->getParamValueByString(Gain, tooLoud, value), kResultOk);
    EXPECT_EQ(value, 1);
    // Functions such as strtod read this word as a number, but a NaN is no place between 0 and 1,
    // so it has to be refused.
    char16_t noNumber[] = u"nan";
    EXPECT_NE(controller->getParamValueByString(Controllers + 7, noNumber, value), kResultOk);
}

TEST_F(NyAudioPluginVST3AdapterTest, AgreesOnSpeakers)
{
    struct Case {
        SpeakerArrangement in;
        SpeakerArrangement out;
        tresult answer;
        SpeakerArrangement offeredIn;
        SpeakerArrangement offeredOut;
    };
    // A refused request does not keep what was agreed before: after Mono was accepted, Surround51
    // is answered with kResultFalse and the buses are stereo, which the host can then read as the
    // counter-offer.
    const Case cases[] = {
        {kStereo, kStereo, kResultTrue, kStereo, kStereo},
        {Mono, Mono, kResultTrue, Mono, Mono},
        {Surround51, Surround51, kResultFalse, kStereo, kStereo},
        {Surround51, Surround51, kResultFalse, kStereo, kStereo}, // no better when asked again
        {Mono, kStereo, kResultTrue, Mono, kStereo},
    };
    // A copy, because setBusArrangements takes pointers to values that are not const.
    for (Case c : cases) {
        EXPECT_EQ(processor->setBusArrangements(&c.in, 1, &c.out, 1), c.answer);
        SpeakerArrangement in = 0;
        SpeakerArrangement out = 0;
        ASSERT_EQ(processor->getBusArrangement(kInput, 0, in), kResultOk);
        ASSERT_EQ(processor->getBusArrangement(kOutput, 0, out), kResultOk);
        EXPECT_EQ(in, c.offeredIn);
        EXPECT_EQ(out, c.offeredOut);
        // An arrangement has one bit for each speaker, so the number of set bits is the number of
        // channels: Mono is the single bit 0x80000 and gives 1, kStereo gives 2.
        EXPECT_EQ(plugin->presentInputs, std::popcount(c.offeredIn));
    }
    // A request without buses has null pointers, which must not be read.
    EXPECT_EQ(processor->setBusArrangements(nullptr, 0, nullptr, 0), kResultTrue);
}

TEST_F(NyAudioPluginVST3AdapterTest, LeavesNoOutputUnwritten)
{
    // The plug-in works on two channels. The other eight have to be filled with zeros, or the 1234
    // from Process would be heard.
    const std::vector<float> out = Process({}, 10);
    EXPECT_THAT(std::span(out).first(2 * BlockSize), Each(1.0f));
    EXPECT_THAT(std::span(out).subspan(2 * BlockSize), Each(0.0f));

    // Two forms of missing buffers: first no bus arrays at all although the counts say 1, then a
    // bus whose list of channels is null. Neither may be followed.
    ProcessData nothing{};
    nothing.numSamples = BlockSize;
    nothing.numInputs = nothing.numOutputs = 1;
    EXPECT_EQ(processor->process(nothing), kResultOk);
    AudioBusBuffers bus{2, 0, nullptr};
    nothing.inputs = nothing.outputs = &bus;
    EXPECT_EQ(processor->process(nothing), kResultOk);
}

TEST_F(NyAudioPluginVST3AdapterTest, TakesRatesThatSoundHas)
{
    // 44099.6 is rounded to a whole rate. Rates of 50, 1e30 and NaN are answered with kResultOk as
    // well, but end as 44100. NaN needs its own case because each ordered comparison with it is
    // false.
    for (const auto& [rate, expected] : {std::pair(48000.0, 48000.0), {44099.6, 44100.0}, {50.0, 44100.0},
             {1e30, 44100.0}, {std::nan(""), 44100.0}}) {
        ProcessSetup setup{0, kSample32, BlockSize, rate};
        EXPECT_EQ(processor->setupProcessing(setup), kResultOk);
        EXPECT_EQ(plugin->sampleRate, expected);
    }
    // Only 32-bit samples are taken, so a host that asks for doubles has to hear of it before it
    // sends any.
    ProcessSetup doubles{0, kSample64, BlockSize, 44100};
    EXPECT_NE(processor->setupProcessing(doubles), kResultOk);
}

TEST_F(NyAudioPluginVST3AdapterTest, TheLastValueOfABlockCounts)
{
    // Of the three Gain points only 0.75 remains. Controller 7 sets the volume and 129 the pitch
    // bend. The unknown id 5000 is passed over, and so is the Bypass queue without points: asking
    // it for a last point would make HostQueue throw.
    SetValues({{Gain, {0, 1, 0.75}}, {Controllers + 7, {0.25}}, {Controllers + 129, {1}}, {5000, {1}},
        {Bypass, {}}});
    EXPECT_DOUBLE_EQ(controller->getParamNormalized(Gain), 0.75);
    EXPECT_EQ(plugin->volume, 0.25);
    EXPECT_EQ(plugin->pitchBend, 1);
    // Read before the block, since the effect is prepared anew only in the block that follows the
    // change.
    const int preparations = effect->preparations;
    // A Gain of 0.75 is +10 dB, which is a factor of 10^(10/20), about 3.16, on the input of ones.
    EXPECT_NEAR(Process()[0], std::pow(10, 0.5), 1e-5);
    EXPECT_EQ(effect->preparations, preparations + 1) << "the effect has to hear of the new value";

    // The switch turns on above one half: 0.5 is still off and 0.51 is on.
    SetValues({{Bypass, {0.5}}});
    EXPECT_EQ(controller->getParamNormalized(Bypass), 0);
    SetValues({{Bypass, {0.51}}});
    EXPECT_EQ(controller->getParamNormalized(Bypass), 1);
    // Gain is still at 0.75, so an output of exactly 1 shows that the bypass works.
    EXPECT_EQ(Process()[0], 1);
}

TEST_F(NyAudioPluginVST3AdapterTest, AllocatesNothingOncePlaying)
{
    Event note{};
    note.type = Event::kNoteOnEvent;
    note.noteOn = {0, 60, 0, 1, 0, -1};
    HostEvents events({note});
    HostEvents taken;
    // Room is made ahead, or the push_back in HostEvents::addEvent would allocate during the
    // measured block and be counted against the plug-in.
    taken.events.reserve(10);
    HostChanges changes({{Gain, {0.25}}, {Bypass, {0}}, {Controllers + 1, {0.5}}});
    ProcessData data{};
    data.inputParameterChanges = &changes;
    data.inputEvents = &events;
    data.outputEvents = &taken;
    // The first block may still allocate. Only the count of the second one is checked, because
    // Process overwrites it each time.
    Process(data);
    plugin->GenerateNote(0, 0, 60, 1, true);
    Process(data);
    EXPECT_EQ(allocations, 0);
    // Just the generated note leaves the plug-in. The note from the host went in with both blocks
    // and is not sent back.
    EXPECT_EQ(taken.events.size(), 1);
}

TEST_F(NyAudioPluginVST3AdapterTest, ValuesWaitWhileThePluginIsBusy)
{
    {
        // While this thread holds the lock, the other one plays the audio thread. If process
        // waited for the lock, join would never return.
        const NyLockGuard busy(plugin->pluginLock);
        std::thread([&] {
            SetValues({{Gain, {0}}, {Bypass, {0}}});
            SetValues({{Gain, {0.75}}});
            // The block passes its input on unchanged, as the gain has not arrived yet.
            EXPECT_THAT(Process(), Each(1.0f));
        }).join();
        EXPECT_EQ(controller->getParamNormalized(Gain), 0.5);
    }
    // The first block after the lock is free applies what waited. For Gain that is 0.75 and not
    // the older 0, so the sound is 3.16 times as loud.
    EXPECT_NEAR(Process()[0], std::pow(10, 0.5), 1e-5);
}

TEST_F(NyAudioPluginVST3AdapterTest, FollowsWhatTheHostSaysOfTheSong)
{
    plugin->usesTransport = true;
    const HostTransport& transport = plugin->transport;
    ProcessContext context{};
    context.tempo = 90;
    context.projectTimeMusic = 1;
    context.barPositionMusic = 0.9;
    context.timeSigNumerator = 3;
    context.timeSigDenominator = 4;
    context.cycleEndMusic = 8;
    ProcessData data{};
    data.processContext = &context;
    // No state bit is set, so the numbers above must be ignored and the defaults stay: a tempo of
    // 120, and -1 for no cycle.
    Process(data);
    EXPECT_EQ(transport.song.tempo, 120) << "nothing was marked as valid";
    EXPECT_EQ(transport.cycleEnd, -1);

    context.state = ProcessContext::kTempoValid | ProcessContext::kProjectTimeMusicValid
        | ProcessContext::kBarPositionValid | ProcessContext::kTimeSigValid | ProcessContext::kCycleActive
        | ProcessContext::kPlaying;
    Process(data);
    EXPECT_EQ(transport.song.tempo, 90);
    EXPECT_EQ(transport.song.position, 1);
    // The bar start was given as 0.9 and is expected to arrive as 1.
    EXPECT_EQ(transport.song.barStart, 1);
    EXPECT_EQ(transport.song.numerator, 3);
    EXPECT_EQ(transport.cycleEnd, 8);
    EXPECT_TRUE(transport.hasStartedOrStopped);

    // At 90 beats a minute and 44100 Hz, 64 samples last about 0.002 beats. A position of 4 after
    // 1 is therefore no continuation but a jump.
    context.projectTimeMusic = 4;
    Process(data);
    EXPECT_TRUE(transport.hasJumped);
    data.processContext = nullptr;
    // This call brings no samples and no context, so it must not clear the mark that the next real
    // block still needs.
    SetValues({});
    EXPECT_TRUE(transport.hasJumped) << "no audio has passed since";
}

TEST_F(NyAudioPluginVST3AdapterTest, TakesNotesAndDropsWhatIsNone)
{
    struct Listener : NyMIDIProcessor {
        void ProcessNote(const NyMIDINoteEvent& event) override { notes.push_back(event); }
        std::vector<NyMIDINoteEvent> notes;
    } listener;
    plugin->children.Append(&listener);

    const auto makeEvent = [](Event::EventTypes type) {
        Event event{};
        event.type = type;
        return event;
    };
    std::vector<Event> events;
    // Only the first pair is a MIDI note. Channels go from 0 to 15 and pitches from 0 to 127, and
    // each of the others breaks one of these limits by one.
    const std::pair<int, int> keys[] = {{2, 60}, {16, 60}, {-1, 60}, {0, 128}, {0, -1}};
    for (const auto& [channel, pitch] : keys) {
        Event& event = events.emplace_back(makeEvent(Event::kNoteOnEvent));
        event.noteOn = {static_cast<std::int16_t>(channel), static_cast<std::int16_t>(pitch), 0, 0.5f, 0, -1};
    }
    // The reference is good only until the next emplace_back, which may move the events, so the
    // note-off is completed here.
    Event& off = events.emplace_back(makeEvent(Event::kNoteOffEvent));
    off.sampleOffset = 10;
    off.noteOff = {2, 60, 0, -1, 0};
    // These stay alive past the call to Process, since a data event has just a pointer to its
    // bytes. The first message lacks its two data bytes and is dropped; the second is a note-on
    // for pitch 61.
    const std::vector<std::uint8_t> half{0x90};
    const std::vector<std::uint8_t> whole{0x93, 61, 100};
    for (const auto* message : {&half, &whole}) {
        Event& event = events.emplace_back(makeEvent(Event::kDataEvent));
        event.data = {static_cast<std::uint32_t>(message->size()), 0, message->data()};
    }
    events.push_back(makeEvent(Event::kPolyPressureEvent));

    HostEvents list(events);
    ProcessData data{};
    data.inputEvents = &list;
    Process(data);
    // What is left: the valid note-on, the note-off and the complete message. They keep the order
    // of the list, although the message has offset 0 and the note-off before it has 10.
    ASSERT_EQ(listener.notes.size(), 3);
    EXPECT_EQ(listener.notes[0].velocity, 0.5);
    EXPECT_EQ(listener.notes[1].time.offset, 10);
    EXPECT_FALSE(listener.notes[1].isOn);
    EXPECT_EQ(listener.notes[2].note, 61);
}

TEST_F(NyAudioPluginVST3AdapterTest, GivesItsNotesWithTheNextBlockThatTakesThem)
{
    plugin->GenerateNote(5, 3, 60, 1, true);
    plugin->GenerateNote(7, 3, 60, 0, false);
    plugin->SendMIDIEvent(9, {0xB0, 7, 100, 0});
    // This block has no list for output events, so the notes have to wait instead of getting lost.
    Process();
    HostEvents list;
    ProcessData data{};
    data.outputEvents = &list;
    Process(data);
    // The list keeps what earlier blocks added, so a size of 2 after a second block shows that no
    // note is sent twice. The controller message from above is not among the events either.
    Process(data);
    ASSERT_EQ(list.events.size(), 2);
    const Event& on = list.events[0];
    EXPECT_EQ(on.type, Event::kNoteOnEvent);
    EXPECT_EQ(on.sampleOffset, 5);
    EXPECT_EQ(on.noteOn.channel, 3);
    EXPECT_EQ(on.noteOn.pitch, 60);
    EXPECT_EQ(on.noteOn.velocity, 1);
    EXPECT_EQ(list.events[1].type, Event::kNoteOffEvent);
}

TEST_F(NyAudioPluginVST3AdapterTest, AStateComesBackAndADamagedOneChangesNothing)
{
    SetValues({{Gain, {0.25}}});
    HostStream state;
    ASSERT_EQ(component->getState(&state), kResultOk);
    HostStream full;
    // Room for one byte less than the state needs. HostStream::write reports kResultOk even when
    // it took less, so getState has to look at the number of bytes written. What did fit serves
    // below as a state that was cut off.
    full.room = static_cast<std::int32_t>(state.bytes.size()) - 1;
    EXPECT_NE(component->getState(&full), kResultOk);

    // A value other than the saved one, so that a state which is refused but partly applied would
    // be noticed.
    SetValues({{Gain, {0.75}}});
    std::vector<char> flipped = state.bytes;
    // One changed bit in the middle may leave the data readable, yet it has to be detected too.
    flipped[flipped.size() / 2] ^= 1;
    for (const std::vector<char>& damaged :
        {{}, {'<'}, std::vector<char>(5000, '\xFF'), full.bytes, flipped}) {
        HostStream stream(damaged);
        EXPECT_NE(component->setState(&stream), kResultOk) << damaged.size();
        EXPECT_DOUBLE_EQ(controller->getParamNormalized(Gain), 0.75);
    }
    HostStream stream(state.bytes);
    // The state was saved through the component and is loaded through the controller. Both are one
    // object with one state.
    EXPECT_EQ(controller->setState(&stream), kResultOk);
    EXPECT_DOUBLE_EQ(controller->getParamNormalized(Gain), 0.25);
}

TEST_F(NyAudioPluginVST3AdapterTest, TellsTheHostOfItsOwnChanges)
{
    plugin->SendAutomation(0, 0.5); // nobody listens yet
    HostHandler handler;
    EXPECT_EQ(controller->setComponentHandler(&handler), kResultOk);
    // One reference is the handler's own from its construction, the other belongs to the adapter.
    EXPECT_EQ(handler.references, 2);
    plugin->SetParameter(0, 0.25, true);
    plugin->isBypassed = true;
    plugin->SendAutomation(0, 0.25);
    // The index is one past the last parameter and must not become an edit.
    plugin->SendAutomation(plugin->GetParameterCount(), 0.25);
    plugin->hostAdapter->SendBypassAutomation(true);
    plugin->hostAdapter->ReportLatency();
    // The changes above are only noted down. Here setActive runs on a foreign thread and must
    // leave them waiting; the same call on this thread delivers them.
    std::thread([&] { component->setActive(false); }).join();
    EXPECT_TRUE(handler.edits.empty() && handler.restarts.empty()) << "only on the thread of its user";
    component->setActive(false);
    EXPECT_THAT(handler.edits, ElementsAre(Pair(0, 0.25), Pair(Bypass, 1.0)));
    EXPECT_THAT(handler.restarts, ElementsAre(kLatencyChanged));

    EXPECT_EQ(component->terminate(), kResultOk);
    // terminate has to give the handler back although the component itself lives on. Later changes
    // then have nowhere to go, so the number of edits stays at 2.
    EXPECT_EQ(handler.references, 1);
    EXPECT_EQ(controller->terminate(), kResultOk);
    plugin->SendAutomation(0, 0.75);
    component->setActive(false);
    EXPECT_EQ(handler.edits.size(), 2);
}

TEST_F(NyAudioPluginVST3AdapterTest, TellsOfChangesOnOtherThreadsWithTheNextBlock)
{
    HostHandler handler;
    controller->setComponentHandler(&handler);
    std::thread([&] {
        plugin->SendAutomation(Gain, 0.25);
        // Two changes of one parameter before a block become one point with the latest value, 0.5.
        plugin->SendAutomation(Gain, 0.5);
        plugin->hostAdapter->SendBypassAutomation(false);
    }).join();
    EXPECT_TRUE(handler.edits.empty()) << "a host takes edits on the thread of its user only";

    // A block without a list for changes must not use them up.
    Process();
    HostChanges changes;
    ProcessData data{};
    data.outputParameterChanges = &changes;
    Process(data);
    Process(data);
    // HostChanges makes a new queue at each request, so 2 after two blocks shows that the second
    // one repeated nothing.
    ASSERT_EQ(changes.queues.size(), 2);
    EXPECT_EQ(changes.queues[0].id, Gain);
    EXPECT_EQ(changes.queues[1].id, Bypass);
    EXPECT_THAT(changes.queues[0].values, ElementsAre(0.5));
    // The handler dies at the end of this test, before the fixture's component, so the component
    // has to let go of it here.
    controller->setComponentHandler(nullptr);
}

TEST_F(NyAudioPluginVST3AdapterTest, LivesAsLongAsItIsHeld)
{
    EXPECT_EQ(component->terminate(), kResultOk);
    EXPECT_EQ(component->initialize(nullptr), kResultOk);
    EXPECT_EQ(component->getBusCount(kEvent, kInput), 1) << "as often as the host likes";
    component.reset();
    processor.reset();
    EXPECT_EQ(controller->getParamNormalized(Gain), 0.5);
    // Reference::release hands out the pointer without giving its reference back. The call after
    // it drops the last one and destroys the object, so plugin and effect must not be used from
    // here on.
    EXPECT_EQ(controller.release()->release(), 0);
}

TEST_F(NyAudioPluginVST3AdapterTest, PlaysOnWhileTheHostWorksWithIt)
{
    std::atomic<bool> isPlaying = true;
    std::thread audio([&] {
        for (int i = 0; isPlaying; ++i) {
            // Bypass flips with each block and controller 1 runs from 0 to 0.99. Gain stays at
            // 0.5, so the output is ones with and without bypass, whichever state has just been
            // loaded.
            HostChanges changes({{Bypass, {i % 2 ? 1.0 : 0.0}}, {Controllers + 1, {i % 100 / 100.0}}});
            ProcessData data{};
            data.inputParameterChanges = &changes;
            EXPECT_THAT(Process(data), Each(1.0f));
        }
    });
    HostHandler handler;
    std::thread presets([&] {
        for (; isPlaying; std::this_thread::yield()) {
            plugin->SendAllAutomation();
            plugin->hostAdapter->ReportLatency();
        }
    });
    for (int i = 0; i < 50; ++i) {
        // EXPECT and not ASSERT: a return from here would destroy threads that were not joined,
        // which ends the program. The last round, i = 49, passes a null handler, so the adapter
        // has no reference left at the end.
        EXPECT_EQ(controller->setComponentHandler(i % 2 ? nullptr : &handler), kResultOk);
        plugin->SendAutomation(Gain, 0.5);
        HostStream saved;
        EXPECT_EQ(component->getState(&saved), kResultOk);
        HostStream loaded(saved.bytes);
        EXPECT_EQ(component->setState(&loaded), kResultOk);
        String128 text;
        EXPECT_EQ(controller->getParamStringByValue(Gain, 0.5, text), kResultOk);
        EXPECT_EQ(component->setActive(i % 2 == 0), kResultOk);
    }
    // Both loops run until this is set, so it has to come before the joins.
    isPlaying = false;
    audio.join();
    presets.join();
    EXPECT_EQ(handler.references, 1);
}
