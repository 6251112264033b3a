/*
 * Presents the plug-in to a VST 3 host as processor and controller in one object, so both sides
 * read their values from the same plug-in. In each block the host's parameter values come first,
 * then transport, events and audio, and last whatever the plug-in has to send. Changes that start
 * in the plug-in are marked in outbox and leave either with a block or through the component
 * handler, which is used only on the thread that set it. initialize describes the buses and
 * parameters on which the other calls rely.
 */
#include "plugin/vst3/NyAudioPluginVST3Adapter.h"

#include "platform/vst3/Text.h"
#include "plugin/GroupedChannels.h"
#include "plugin/vst3/VST3Editor.h"

#include <algorithm>
#include <bit>
#include <cmath>

using namespace Steinberg;
using namespace Steinberg::Vst;

namespace {

constexpr std::size_t MostQueuedMIDI = 1024; // what comes while a host takes none is lost

// Each bus is a group.
GroupedChannels GroupChannels(const AudioBusBuffers* buses, int busCount, int groupCount)
{
    GroupedChannels channels(groupCount);
    // A missing bus list, a bus without 32-bit buffers or fewer buses than groups leaves the
    // remaining groups unset.
    for (int i = 0; buses && i < std::min(busCount, groupCount); ++i) {
        if (buses[i].channelBuffers32)
            channels.SetGroup(i, buses[i].channelBuffers32, buses[i].numChannels);
    }
    return channels;
}

// A host may give more channels than the plug-in writes.
void SilenceOthers(const ProcessData& data, const ChannelLayout& channels)
{
    for (int i = 0; data.outputs && i < data.numOutputs; ++i) {
        AudioBusBuffers& bus = data.outputs[i];
        // With a groupSize of 2, a bus of six channels keeps 0 and 1 and has 2 to 5 zeroed. A bus
        // beyond the plug-in's output groups has nothing written, so all of it is zeroed.
        const int written = i < channels.OutputGroups() ? channels.groupSize : 0;
        for (int channel = written; bus.channelBuffers32 && channel < bus.numChannels; ++channel) {
            if (float* const samples = bus.channelBuffers32[channel])
                std::fill_n(samples, data.numSamples, 0.0f);
        }
        // A set bit would tell the host that a channel is silent and need not be read. Zero makes
        // no such claim.
        bus.silenceFlags = 0;
    }
}

// Reads until a piece comes back empty, as the length is not known beforehand. 2500 bytes arrive
// as 1024, 1024 and 452, and the fourth read ends the loop. A short piece alone does not end it.
std::vector<std::uint8_t> ReadAll(IBStream& stream)
{
    constexpr std::int32_t PieceSize = 1024;
    std::vector<std::uint8_t> bytes;
    std::int32_t got = 0;
    do {
        const std::size_t size = bytes.size();
        bytes.resize(size + PieceSize);
        got = 0;
        stream.read(bytes.data() + size, PieceSize, &got);
        // The count comes from the host. Without the clamp a negative or too large one would give
        // the vector a wrong size.
        got = std::clamp(got, 0, PieceSize);
        bytes.resize(size + static_cast<std::size_t>(got));
    } while (got > 0);
    return bytes;
}

// Goes on after a partial write: if 600 of 1000 bytes are taken, the next turn offers the other
// 400. A write that fails or takes nothing throws, so the loop cannot run forever.
void WriteAll(IBStream& stream, std::span<std::uint8_t> bytes)
{
    while (!bytes.empty()) {
        const auto size = static_cast<std::int32_t>(std::min<std::size_t>(bytes.size(), INT32_MAX));
        // Preset to the full size, so a host that leaves the count untouched is taken to have
        // written everything.
        std::int32_t done = size; // not every host says how much
        if (stream.write(bytes.data(), size, &done) != kResultOk || done <= 0 || done > size)
            throw NyException("Could not write the settings.");
        bytes = bytes.subspan(static_cast<std::size_t>(done));
    }
}

} // namespace

// Members are built in the order of their declaration, so outbox must stay declared before plugin:
// once moved from, adaptedPlugin is null and could not be asked for its count.
NyAudioPluginVST3Adapter::NyAudioPluginVST3Adapter(std::unique_ptr<NyAudioPlugin> adaptedPlugin)
    : outbox(adaptedPlugin->GetParameterCount())
    , plugin(std::move(adaptedPlugin))
{
    // GenerateMIDIEvent stops at this size, so adding an event never allocates memory.
    queuedMIDI.reserve(MostQueuedMIDI);
    plugin->hostAdapter = this;
    plugin->hostFormatName = "VST3";
}

// Answers for the two interfaces named here and leaves the rest to FindInterface. On success the
// caller owns one reference and must release it; for an unknown id the object is set to null.
tresult NyAudioPluginVST3Adapter::queryInterface(const char* id, void** object)
{
    if (!id || !object)
        return kInvalidArgument;
    if (IEditController::Id.Equals(id))
        *object = static_cast<IEditController*>(this);
    else if (IMidiMapping::Id.Equals(id))
        *object = static_cast<IMidiMapping*>(this);
    else
        *object = FindInterface(id);
    if (!*object)
        return kNoInterface;
    addRef();
    return kResultOk;
}

std::uint32_t NyAudioPluginVST3Adapter::release()
{
    // Kept in a local, since the member is gone after the delete.
    const std::uint32_t left = --references;
    if (left == 0)
        delete this;
    return left;
}

tresult NyAudioPluginVST3Adapter::initialize(FUnknown* context)
{
    return GuardEntrance<tresult>("NyAudioPluginVST3Adapter::initialize", kInternalError, [&] {
        // When the base answers kResultFalse the call ends as a success, before buses and
        // parameters are added.
        if (AudioEffect::initialize(context) == kResultFalse)
            return kResultOk;
        ReadHostName(context);
        inputSpeakers = kStereo;
        outputSpeakers = kStereo;
        // Each speaker is one bit of the arrangement, so popcount gives the channels: 2 for
        // stereo.
        plugin->SetChannelCounts(std::popcount(kStereo), std::popcount(kStereo));
        DescribeBuses();
        if (plugin->receivesMIDI)
            addEventInput(u"Midi In", NyMIDIProcessor::ChannelCount);
        if (plugin->sendsMIDI)
            addEventOutput(u"Midi Out", NyMIDIProcessor::ChannelCount);
        DescribeParameters();
        constexpr double UsualRate = 44100; // until the host says more
        plugin->SetSampleRate(UsualRate);
        return kResultOk;
    });
}

void NyAudioPluginVST3Adapter::ReadHostName(FUnknown* context)
{
    void* found = nullptr;
    if (!context || context->queryInterface(IHostApplication::Id.bytes, &found) != kResultOk || !found)
        return;
    const Reference<IHostApplication> host(static_cast<IHostApplication*>(found));
    String128 name{};
    host->getName(name);
    // Ends the text even if the host has filled all 128 places.
    name[std::size(name) - 1] = 0;
    hostName = NyString(static_cast<const char16_t*>(name));
}

tresult NyAudioPluginVST3Adapter::terminate()
{
    removeAllParameters();
    // From here on GetComponentHandler returns null, so nothing more is sent to the host through
    // it.
    setComponentHandler(nullptr);
    return AudioEffect::terminate();
}

void NyAudioPluginVST3Adapter::DescribeBuses()
{
    // Called again whenever the arrangement changes, so the old buses must go first or they would
    // be there twice.
    removeAudioBusses();
    const int inputGroups = plugin->channels.InputGroups();
    if (inputGroups == 1 || inputGroups == 2)
        addAudioInput(u"Stereo In", inputSpeakers);
    // The second group is the sidechain. Its flags are 0, so the host does not take it as active
    // by default.
    if (inputGroups == 2)
        addAudioInput(u"Sidechain", inputSpeakers, kAux, 0);
    addAudioOutput(u"Stereo Out", outputSpeakers);
}

// A plug-in parameter's id is its index, which lets the other methods cast one to the other.
// Bypass and the controllers have ids of their own, and ApplyValue tells the three kinds apart by
// id alone.
void NyAudioPluginVST3Adapter::DescribeParameters()
{
    const int count = plugin->GetParameterCount();
    for (int i = 0; i < count; ++i) {
        // Passed on as the number of steps: 1 makes a two-state parameter, 0 a continuous one.
        const bool isSwitch = plugin->GetParameterType(i) == NyAudioPlugin::Type::Switch;
        addParameter(plugin->GetParameterID(i).ToU16String(), isSwitch,
            static_cast<float>(plugin->GetParameterDefaultValue(i)), ParameterInfo::kCanAutomate,
            static_cast<ParamID>(i));
    }
    addParameter(u"Bypass", 1, 0, ParameterInfo::kCanAutomate | ParameterInfo::kIsBypass, BypassId);
    // VST 3 has no incoming controller events. The host turns them into changes of these
    // parameters, which it finds through getMidiControllerAssignment. The names count from 1, so
    // controller 0 is "Controller 1".
    for (int i = 0; i < kCountCtrlNumber; ++i)
        addParameter(FormatText("Controller {0}", i + 1).ToU16String(), 0, 0, 0, FirstControllerId + i);
    // KeepValue holds at most one entry for each id, so with the ids described here the list need
    // not grow in the audio thread.
    receivedValues.reserve(static_cast<std::size_t>(getParameterCount()));
}

tresult NyAudioPluginVST3Adapter::setState(IBStream* stream)
{
    if (!stream)
        return kInvalidArgument;
    return GuardEntrance<tresult>("NyAudioPluginVST3Adapter::setState", kResultFalse, [&] {
        plugin->LoadState(ReadAll(*stream));
        // Tells of the new values but does not call SendChange, which would mark the project as
        // changed just because it was loaded.
        EmptyOutbox();
        return kResultOk;
    });
}

tresult NyAudioPluginVST3Adapter::getState(IBStream* stream)
{
    if (!stream)
        return kInvalidArgument;
    return GuardEntrance<tresult>("NyAudioPluginVST3Adapter::getState", kResultFalse, [&] {
        NySharedMemory state = plugin->SaveState();
        WriteAll(*stream, {state.Data(), state.Size()});
        return kResultOk;
    });
}

tresult NyAudioPluginVST3Adapter::setActive(TBool state)
{
    GuardEntrance("NyAudioPluginVST3Adapter::setActive", [&] {
        if (state) {
            plugin->InitProcessing();
            // Must come before EmptyOutbox, which would otherwise ask for a restart in the middle
            // of the activation.
            outbox.TakeLatency(); // the host asks for it next
        }
        EmptyOutbox();
    });
    return AudioEffect::setActive(state);
}

tresult NyAudioPluginVST3Adapter::setupProcessing(ProcessSetup& setup)
{
    GuardEntrance("NyAudioPluginVST3Adapter::setupProcessing", [&] {
        processMode = setup.processMode;
        plugin->longestBlock = setup.maxSamplesPerBlock;
        // Rounds to the nearest whole rate: 44099.9 becomes 44100.
        plugin->SetSampleRate(std::floor(setup.sampleRate + 0.5));
        EmptyOutbox();
    });
    return AudioEffect::setupProcessing(setup);
}

tresult NyAudioPluginVST3Adapter::setBusArrangements(
    SpeakerArrangement* inputs, std::int32_t numIns, SpeakerArrangement* outputs, std::int32_t numOuts)
{
    return GuardEntrance<tresult>("NyAudioPluginVST3Adapter::setBusArrangements", kResultFalse, [&] {
        // Both directions are settled before the results are combined. Within the && a refused
        // input would leave the outputs unchosen.
        const bool takesInputs = ChooseSpeakers(inputs, numIns, inputSpeakers);
        const bool takesOutputs = ChooseSpeakers(outputs, numOuts, outputSpeakers);
        DescribeBuses();
        plugin->SetChannelCounts(std::popcount(inputSpeakers), std::popcount(outputSpeakers));
        EmptyOutbox();
        return takesInputs && takesOutputs ? kResultTrue : kResultFalse;
    });
}

// The first bus tells for all of a direction. False when one has more channels than the plug-in: then it
// offers what it can.
bool NyAudioPluginVST3Adapter::ChooseSpeakers(
    const SpeakerArrangement* asked, int count, SpeakerArrangement& chosen) const
{
    // Without a request the present arrangement stays, and that counts as agreement.
    if (!asked || count <= 0)
        return true;
    const int groupSize = plugin->channels.groupSize;
    // With a groupSize of 2, mono has one bit and is accepted as asked. A request for 5.1 has six,
    // so stereo is chosen instead and the answer is false.
    const bool fits = std::all_of(
        asked, asked + count, [&](SpeakerArrangement bus) { return std::popcount(bus) <= groupSize; });
    const SpeakerArrangement largest = groupSize == std::popcount(kStereo) ? kStereo : k80Music;
    chosen = fits ? asked[0] : largest;
    return fits;
}

// Values are applied before the audio so that this block already uses them. MIDI is sent after it,
// so that notes made during the block leave with the same block.
tresult NyAudioPluginVST3Adapter::process(ProcessData& data)
{
    GuardEntrance("NyAudioPluginVST3Adapter::process", [&] {
        if (data.inputParameterChanges)
            ReceiveValues(*data.inputParameterChanges);
        ApplyValues();
        const bool hasAudio = data.numSamples > 0; // else the host only hands over what has changed
        if (hasAudio && data.processContext && plugin->usesTransport)
            ReadTransport(*data.processContext);
        if (data.inputEvents)
            ReceiveEvents(*data.inputEvents);
        if (hasAudio)
            ProcessBuses(data);
        if (data.outputEvents)
            SendQueuedMIDI(*data.outputEvents);
        // With a timer the marks stay in the outbox, where EmptyOutbox can take them on the user's
        // thread.
        if (data.outputParameterChanges && !hasTimer)
            SendChangedValues(*data.outputParameterChanges);
    });
    return kResultOk;
}

// Of each parameter only the last value of the block counts.
void NyAudioPluginVST3Adapter::ReceiveValues(IParameterChanges& changes)
{
    const int count = changes.getParameterCount();
    for (int i = 0; i < count; ++i) {
        IParamValueQueue* const queue = changes.getParameterData(i);
        const int points = queue ? queue->getPointCount() : 0;
        std::int32_t offset = 0;
        ParamValue value = 0;
        // The points are in order of time, so the last is the newest. With 0.2 at sample 0 and 0.7
        // at sample 400, the whole block runs with 0.7.
        if (points > 0 && queue->getPoint(points - 1, offset, value) == kResultOk)
            KeepValue({queue->getParameterId(), value});
    }
}

void NyAudioPluginVST3Adapter::KeepValue(const HostValue& received)
{
    // An entry may still be here from a block in which ApplyValues got no lock. The newer value
    // replaces it, so an old one is never applied after it.
    const auto same = std::find_if(receivedValues.begin(), receivedValues.end(),
        [&](const HostValue& other) { return other.id == received.id; });
    if (same != receivedValues.end())
        *same = received;
    else
        receivedValues.push_back(received);
}

// While another thread holds the plug-in, the values wait for the next block.
void NyAudioPluginVST3Adapter::ApplyValues()
{
    if (receivedValues.empty())
        return;
    // Only tried, because the audio thread must not wait for whoever holds this lock.
    // processingLock is taken second, once this one is held.
    const NyTryLockGuard guard(plugin->pluginLock);
    if (!guard)
        return;
    const NyLockGuard processing(plugin->processingLock);
    for (const HostValue& received : receivedValues)
        ApplyValue(received);
    // Clearing keeps the memory reserved in DescribeParameters.
    receivedValues.clear();
}

void NyAudioPluginVST3Adapter::ApplyValue(const HostValue& received)
{
    constexpr int Channel = 0; // this standard does not tell which
    const auto& [id, value] = received;
    // Tested first, so that this id can never be used as a parameter index below.
    if (id == BypassId) {
        plugin->SetBypassed(value > 0.5);
    } else if (id < FirstControllerId) {
        // A host hands back what it has heard from the plug-in. That changes nothing, and must not undo what
        // the user has done since.
        if (!hasTimer || !outbox.IsMarked(static_cast<int>(id)))
            plugin->SetParameterIfChanged(static_cast<int>(id), value, false);
    } else if (id == FirstControllerId + kPitchBend) {
        // Turns 0 to 1 into -1 to 1: 0.5 is the centre and gives 0, 0.75 gives 0.5.
        plugin->ProcessPitchBend(plugin->TimeAt(0), Channel, value * 2 - 1);
    } else if (id < FirstControllerId + kPitchBend) {
        // Undoes the mapping of getMidiControllerAssignment: FirstControllerId + 7 is controller 7
        // again.
        const auto controller = static_cast<int>(id - FirstControllerId);
        plugin->ProcessMIDIController(plugin->TimeAt(0), Channel, controller, value);
    }
}

void NyAudioPluginVST3Adapter::ReadTransport(const ProcessContext& context)
{
    const auto has = [&](std::uint32_t flag) { return (context.state & flag) != 0; };
    HostTransport& transport = plugin->transport;
    // Starts from the last known song, so a field the host does not mark as valid keeps its
    // earlier value instead of falling to zero.
    NyTransport song = transport.song;
    if (has(ProcessContext::kProjectTimeMusicValid))
        song.position = context.projectTimeMusic;
    if (has(ProcessContext::kTempoValid))
        song.tempo = context.tempo;
    if (has(ProcessContext::kBarPositionValid))
        song.barStart = context.barPositionMusic;
    if (has(ProcessContext::kTimeSigValid)) {
        song.numerator = context.timeSigNumerator;
        song.denominator = context.timeSigDenominator;
    }
    transport.SetSong(song);
    const bool hasCycle = has(ProcessContext::kCycleActive);
    // Both ends are 0 when no cycle is active, so an earlier cycle does not linger.
    transport.SetCycle(hasCycle ? context.cycleStartMusic : 0, hasCycle ? context.cycleEndMusic : 0);
    transport.SetPlaying(has(ProcessContext::kPlaying));
}

void NyAudioPluginVST3Adapter::ReceiveEvents(IEventList& events)
{
    const int count = events.getEventCount();
    for (int i = 0; i < count; ++i) {
        Event event;
        // One event that cannot be read does not hold up the others.
        if (events.getEvent(i, event) != kResultOk)
            continue;
        const int offset = event.sampleOffset;
        if (event.type == Event::kNoteOnEvent)
            ReceiveNote(offset, event.noteOn.channel, event.noteOn.pitch, event.noteOn.velocity, true);
        else if (event.type == Event::kNoteOffEvent)
            ReceiveNote(offset, event.noteOff.channel, event.noteOff.pitch, event.noteOff.velocity, false);
        else if (event.type == Event::kDataEvent && event.data.bytes)
            plugin->ProcessMIDIEvent(offset, {event.data.bytes, event.data.size});
    }
}

void NyAudioPluginVST3Adapter::ReceiveNote(int offset, int channel, int note, double velocity, bool isOn)
{
    // The offset counts samples from the start of the block; TimeAt turns it into the plug-in's
    // time.
    plugin->ProcessNotePerform({plugin->TimeAt(offset), channel, note, velocity, isOn});
}

void NyAudioPluginVST3Adapter::ProcessBuses(const ProcessData& data)
{
    const ChannelLayout& channels = plugin->channels;
    const GroupedChannels inputs = GroupChannels(data.inputs, data.numInputs, channels.InputGroups());
    const GroupedChannels outputs = GroupChannels(data.outputs, data.numOutputs, channels.OutputGroups());
    plugin->ProcessAudio(inputs.Get(), outputs.Get(), data.numSamples, true);
    // Must follow the processing. A host may use the same memory for input and output, and zeroing
    // first could erase input not yet read.
    SilenceOthers(data, channels);
}

void NyAudioPluginVST3Adapter::SendQueuedMIDI(IEventList& events)
{
    // GenerateMIDIEvent adds to the queue under the same lock.
    const NyLockGuard guard(queueLock);
    for (Event& event : queuedMIDI)
        events.addEvent(event);
    queuedMIDI.clear();
}

// Shared by both ways to the host. Only the id is handed on and the value is read when it is sent,
// so several moves of one parameter can leave as one, with the latest value.
template <class Send>
void NyAudioPluginVST3Adapter::TakeChangedValues(Send send)
{
    outbox.TakeParameters([&](int index) { send(static_cast<ParamID>(index)); });
    if (outbox.TakeBypass())
        send(BypassId);
}

void NyAudioPluginVST3Adapter::SendChangedValues(IParameterChanges& changes)
{
    TakeChangedValues([&](ParamID id) {
        // Receives the queue's index and then the point's. Neither is needed.
        std::int32_t place = 0;
        if (IParamValueQueue* const queue = changes.addParameterData(id, place))
            queue->addPoint(0, getParamNormalized(id), place);
    });
}

void NyAudioPluginVST3Adapter::GenerateMIDIEvent(int offset, const NyMIDIMessage& message)
{
    // Without an id the host matches a note's end to its start by channel and pitch.
    constexpr int NoId = -1;
    // The upper half of the first byte is the kind, the lower half the channel from 0: 0x93 is a
    // note-on for channel 3.
    const int status = message[0] & 0xF0;
    const auto channel = static_cast<std::int16_t>(message[0] & 0x0F);
    const auto velocity = static_cast<float>(message[2] / NyMIDIProcessor::LargestData);

    Event event{};
    event.sampleOffset = offset;
    if (status == NyMIDIProcessor::NoteOn) {
        event.type = Event::kNoteOnEvent;
        event.noteOn = {channel, message[1], 0, velocity, 0, NoId};
    } else if (status == NyMIDIProcessor::NoteOff) {
        event.type = Event::kNoteOffEvent;
        event.noteOff = {channel, message[1], velocity, NoId, 0};
    } else {
        return; // hosts of this standard take notes only
    }
    const NyLockGuard guard(queueLock);
    if (queuedMIDI.size() < MostQueuedMIDI)
        queuedMIDI.push_back(event);
}

std::uint32_t NyAudioPluginVST3Adapter::getLatencySamples()
{
    return static_cast<std::uint32_t>(plugin->GetLatency());
}

std::uint32_t NyAudioPluginVST3Adapter::getTailSamples()
{
    const int tail = plugin->GetTail();
    // A negative tail stands for a sound that never ends by itself.
    return tail < 0 ? kInfiniteTail : static_cast<std::uint32_t>(tail);
}

bool NyAudioPluginVST3Adapter::IsPluginParameter(ParamID id) const
{
    // With 40 parameters this holds for 0 to 39. The string methods leave other ids to the base
    // class.
    return id < static_cast<ParamID>(plugin->GetParameterCount());
}

tresult NyAudioPluginVST3Adapter::getParamStringByValue(ParamID id, ParamValue value, String128& text)
{
    return GuardEntrance<tresult>("NyAudioPluginVST3Adapter::getParamStringByValue", kResultFalse, [&] {
        if (!IsPluginParameter(id))
            return EditControllerEx1::getParamStringByValue(id, value, text);
        CopyText(text, plugin->GetParameterValueNameFrom01(static_cast<int>(id), value).ToU16String());
        return kResultOk;
    });
}

tresult NyAudioPluginVST3Adapter::getParamValueByString(ParamID id, char16_t* text, ParamValue& value)
{
    return GuardEntrance<tresult>("NyAudioPluginVST3Adapter::getParamValueByString", kResultFalse, [&] {
        if (!IsPluginParameter(id))
            return EditControllerEx1::getParamValueByString(id, text, value);
        // Typed text may lie outside the range, but the host expects a normalized value.
        value = std::clamp(plugin->ParseParameterValueName(static_cast<int>(id), text), 0.0, 1.0);
        return kResultOk;
    });
}

ParamValue NyAudioPluginVST3Adapter::getParamNormalized(ParamID id)
{
    if (id == BypassId)
        return plugin->isBypassed ? 1 : 0;
    // Read from the plug-in itself, so it is current even before the host has heard of a change.
    // Controllers hold no value and give 0.
    return IsPluginParameter(id) ? plugin->GetParameter(static_cast<int>(id)) : 0;
}

tresult NyAudioPluginVST3Adapter::setComponentHandler(IComponentHandler* handler)
{
    // The calling thread becomes the only one on which GetComponentHandler returns the handler.
    userThread = std::this_thread::get_id();
    Reference<IComponentHandler> held = Hold(handler);
    // Declared after held, so it is destroyed first: the old handler is released only when the
    // lock is free again, and its code never runs under the lock.
    const NyLockGuard guard(handlerLock);
    componentHandler.swap(held);
    return kResultOk;
}

Reference<IComponentHandler> NyAudioPluginVST3Adapter::GetComponentHandler() const
{
    if (std::this_thread::get_id() != std::thread::id(userThread))
        return nullptr;
    const NyLockGuard guard(handlerLock);
    // The caller gets a reference of its own, which keeps the handler alive if another is set
    // meanwhile.
    return Hold(componentHandler.get());
}

// Every bus and channel gets the same parameter, which is why ApplyValue cannot tell the channel.
// Controller 1 gives FirstControllerId + 1.
tresult NyAudioPluginVST3Adapter::getMidiControllerAssignment(
    std::int32_t, std::int16_t, std::int16_t controller, ParamID& id)
{
    if (controller < 0 || controller >= kCountCtrlNumber)
        return kResultFalse;
    id = FirstControllerId + static_cast<ParamID>(controller);
    return kResultTrue;
}

IPlugView* NyAudioPluginVST3Adapter::createView(const char* name)
{
    if (!name || std::string_view(name) != "editor" || !plugin->editor.IsOffered())
        return nullptr;
    return GuardEntrance<IPlugView*>(
        "NyAudioPluginVST3Adapter::createView", nullptr, [&] { return new NyEditor(*this); });
}

void NyAudioPluginVST3Adapter::EmptyOutbox()
{
    // Asked for before any mark is taken. On another thread it is null, and the marks wait for a
    // later call.
    const Reference<IComponentHandler> handler = GetComponentHandler();
    if (!handler)
        return;
    TakeChangedValues([&](ParamID id) { handler->performEdit(id, getParamNormalized(id)); });
    // Comes after the values. The host may call back from within the restart, so callers must not
    // hold a lock here.
    if (outbox.TakeLatency())
        handler->restartComponent(kLatencyChanged);
}

void NyAudioPluginVST3Adapter::SendChange()
{
    const Reference<IComponentHandler> handler = GetComponentHandler();
    void* found = nullptr;
    // The order matters: without a handler the state mark is not taken and stays for the next
    // call. A host without IComponentHandler2 cannot be told, and the call just ends.
    if (!handler || !outbox.TakeState()
        || handler->queryInterface(IComponentHandler2::Id.bytes, &found) != kResultOk || !found)
        return;
    Reference<IComponentHandler2>(static_cast<IComponentHandler2*>(found))->setDirty(true);
}
