/*
 * Translates between the calls of a VST 2 host and an NyAudioPlugin. For a block,
 * PerformProcessing reads the transport, has the audio processed, and then sends MIDI and changed
 * values to the host. News for the host waits in outbox, which resume, setSampleRate, setChunk and
 * setSpeakerArrangement empty at their end. reportingThread marks the thread that is reporting
 * values, so that setParameter can ignore the host's echo. MIDI gathers in queuedMIDI under
 * midiLock and is swapped into sentMIDI for sending.
 */
#include "plugin/vst2/NyAudioPluginVSTAdapter.h"

#include "plugin/GroupedChannels.h"
#include "plugin/vst2/VSTEditor.h"

#include <algorithm>

namespace {

constexpr int FirstVersionWithSurround = 2300;
constexpr std::size_t UsualMIDICount = 256; // of a block: more than these allocate on the audio thread

constexpr std::int32_t SongFilter = kVstPpqPosValid | kVstTempoValid | kVstBarsValid | kVstTimeSigValid;
constexpr std::int32_t TransportFilter = SongFilter | kVstTransportChanged | kVstTransportPlaying
    | kVstTransportCycleActive | kVstAutomationWriting | kVstAutomationReading | kVstCyclePosValid;

// The host's channels lie one after the other.
GroupedChannels GroupChannels(float** hostChannels, int groupCount, int groupSize)
{
    // Without an array from the host the groups stay as constructed. With groups of 2, group 1
    // starts at hostChannels + 2 and group 2 at hostChannels + 4.
    GroupedChannels channels(groupCount);
    for (int i = 0; hostChannels && i < groupCount; ++i)
        channels.SetGroup(i, hostChannels + i * groupSize, groupSize);
    return channels;
}

} // namespace

// The parameter count is read from adaptedPlugin before that is moved from. Members are
// initialised in the order of their declaration, so outbox has to be declared before plugin.
NyAudioPluginVSTAdapter::NyAudioPluginVSTAdapter(
    Vst2HostCallback callback, std::unique_ptr<NyAudioPlugin> adaptedPlugin)
    : AudioEffectX(callback, 0, adaptedPlugin->GetParameterCount())
    , outbox(adaptedPlugin->GetParameterCount())
    , plugin(std::move(adaptedPlugin))
{
    // Both get the room, since SendQueuedMIDI swaps them and either may be the one that fills.
    queuedMIDI.reserve(UsualMIDICount);
    sentMIDI.reserve(UsualMIDICount);
    plugin->hostAdapter = this;
    plugin->hostFormatName = "VST";
    if (plugin->editor.IsOffered())
        setEditor(std::make_unique<NyEditor>(*this));
    // With a host, InitProcessing is reached through DescribeToHost and resume; without one it is
    // called directly.
    if (hasHost())
        DescribeToHost();
    else
        plugin->InitProcessing();
}

void NyAudioPluginVSTAdapter::DescribeToHost()
{
    const std::intptr_t version = callHost(audioMasterVersion);
    // Has to come before the channels are counted below, so that a host answering 2200, say, is
    // told the reduced numbers.
    if (version < FirstVersionWithSurround)
        plugin->channels.ReduceToStereo();

    effect.uniqueID = Id;
    effect.numInputs = plugin->channels.inputs.Count();
    effect.numOutputs = plugin->channels.outputs.Count();
    effect.flags |= effFlagsCanReplacing | effFlagsProgramChunks;
    // A plug-in that takes MIDI and has no audio inputs is presented as an instrument.
    if (plugin->receivesMIDI && effect.numInputs == 0)
        effect.flags |= effFlagsIsSynth;
    ReportLatency();
    resume();
}

void NyAudioPluginVSTAdapter::resume()
{
    GuardEntrance("NyAudioPluginVSTAdapter::resume", [&] {
        if (plugin->receivesMIDI)
            wantEvents();
        plugin->InitProcessing();
        // Follows InitProcessing, so that whatever this has put into the outbox goes out at once.
        EmptyOutbox();
    });
}

void NyAudioPluginVSTAdapter::setSampleRate(float rate)
{
    GuardEntrance("NyAudioPluginVSTAdapter::setSampleRate", [&] {
        plugin->SetSampleRate(rate);
        EmptyOutbox();
    });
}

void NyAudioPluginVSTAdapter::process(float** inputs, float** outputs, int count)
{
    PerformProcessing(inputs, outputs, count, false);
}

void NyAudioPluginVSTAdapter::processReplacing(float** inputs, float** outputs, int count)
{
    PerformProcessing(inputs, outputs, count, true);
}

void NyAudioPluginVSTAdapter::PerformProcessing(float** inputs, float** outputs, int count, bool replacing)
{
    GuardEntrance("NyAudioPluginVSTAdapter::PerformProcessing", [&] {
        // Without samples or outputs nothing is done, and queued MIDI and changed values wait for
        // a later block. Inputs may be missing, which GroupChannels allows for.
        if (count <= 0 || !outputs)
            return;
        ReadTransport();
        const ChannelLayout& channels = plugin->channels;
        const GroupedChannels from = GroupChannels(inputs, channels.InputGroups(), channels.groupSize);
        const GroupedChannels to = GroupChannels(outputs, channels.OutputGroups(), channels.groupSize);
        plugin->ProcessAudio(from.Get(), to.Get(), count, replacing);
        // Follows the audio, so that events made during this block leave with it.
        SendQueuedMIDI();
        // While isIdling is set, the values stay in the outbox.
        if (!isIdling)
            SendChangedValues();
    });
}

void NyAudioPluginVSTAdapter::ReadTransport()
{
    if (!plugin->usesTransport)
        return;
    // When the host gives no time information, the transport keeps its last state.
    if (const VstTimeInfo* const time = getTimeInfo(TransportFilter)) {
        ReadSong(*time);
        plugin->transport.SetCycle(time->cycleStartPos, time->cycleEndPos);
        plugin->transport.SetPlaying((time->flags & kVstTransportPlaying) != 0);
    }
}

void NyAudioPluginVSTAdapter::ReadSong(const VstTimeInfo& time)
{
    plugin->transport.SetSong(
        {time.tempo, time.ppqPos, time.barStartPos, time.timeSigNumerator, time.timeSigDenominator});
}

int NyAudioPluginVSTAdapter::processEvents(const VstEvents& events)
{
    GuardEntrance("NyAudioPluginVSTAdapter::processEvents", [&] {
        if (events.numEvents <= 0)
            return;
        // Events arrive ahead of their block, before ReadTransport runs for it, so the song
        // position is fetched for them here.
        if (const VstTimeInfo* const time = getTimeInfo(SongFilter))
            ReadSong(*time);
        for (int i = 0; i < events.numEvents; ++i) {
            const VstMidiEvent* const event = events.events[i];
            // Empty entries and other kinds of event are skipped.
            if (event && event->type == kVstMidiType)
                plugin->ProcessMIDIEvent(event->deltaFrames, event->midiData);
        }
    });
    return 1;
}

void NyAudioPluginVSTAdapter::GenerateMIDIEvent(int offset, const NyMIDIMessage& message)
{
    VstMidiEvent event{.deltaFrames = offset};
    std::copy(message.begin(), message.end(), event.midiData);
    // The event is complete before the lock is taken, which keeps the wait of the audio thread
    // short. The flag changes under the same lock as the queue, so the two agree.
    const NyLockGuard guard(midiLock);
    queuedMIDI.push_back(event);
    hasQueuedMIDI = true;
}

void NyAudioPluginVSTAdapter::SendQueuedMIDI()
{
    // The flag spares a block without MIDI the lock. An event queued just after this check goes
    // with a later block.
    if (!hasQueuedMIDI)
        return;
    {
        const NyLockGuard guard(midiLock);
        // sentMIDI was cleared after the last sending, so the queue starts empty again. The host
        // is called only once the lock is released, so events that arise during the call can be
        // queued without a deadlock.
        std::swap(queuedMIDI, sentMIDI);
        hasQueuedMIDI = false;
    }
    sendEvents(sentMIDI);
    // Clearing keeps the memory, so the next swap gives the queue a buffer that still has room.
    sentMIDI.clear();
}

void NyAudioPluginVSTAdapter::setParameter(int index, float value)
{
    // A host that hears of a value sets it in the plug-in, on the same thread: that tells nothing new.
    if (reportingThread.load() == std::this_thread::get_id())
        return;
    GuardEntrance(
        "NyAudioPluginVSTAdapter::setParameter", [&] { plugin->SetParameter(index, value, false); });
}

// Values go first, then the latency if that is waiting. The delay has to be set before ioChanged,
// which makes the host look at it again.
void NyAudioPluginVSTAdapter::EmptyOutbox()
{
    SendChangedValues();
    if (outbox.TakeLatency()) {
        setInitialDelay(plugin->GetLatency());
        ioChanged();
    }
}

// Tells of a changed state only; values and latency stay in the outbox for EmptyOutbox and
// SendChangedValues.
void NyAudioPluginVSTAdapter::SendChange()
{
    if (outbox.TakeState())
        updateDisplay();
}

void NyAudioPluginVSTAdapter::SendChangedValues()
{
    std::thread::id nobody;
    // Succeeds only while nobody is reporting. That turns away other threads, and also this one
    // when the host calls back from within setParameterAutomated.
    if (!reportingThread.compare_exchange_strong(nobody, std::this_thread::get_id()))
        return; // what the other call leaves goes with the next one
    // The outbox gives just the index. The value is read at the moment of sending, so the host
    // gets the latest one.
    outbox.TakeParameters([this](int index) { setParameterAutomated(index, getParameter(index)); });
    // This is still the empty id, since compare_exchange_strong changes its first argument only
    // when it fails.
    reportingThread = nobody;
}

float NyAudioPluginVSTAdapter::getParameter(int index)
{
    return GuardEntrance("NyAudioPluginVSTAdapter::getParameter", 0.0f,
        [&] { return static_cast<float>(plugin->GetParameter(index)); });
}

// What does not fit loses groups in front: its end is what tells it from the others.
std::string NyAudioPluginVSTAdapter::getParameterName(int index)
{
    constexpr std::string_view Dash = " - ";
    return GuardEntrance("NyAudioPluginVSTAdapter::getParameterName", std::string(), [&] {
        const std::string ownName = plugin->GetParameterName(index).ToUTF8String();
        std::string name = plugin->GetParameterID(index).ToUTF8String();
        // With a limit of 12, "Filter - LFO - Rate" has 19 characters and becomes "LFO - Rate"
        // with 10. A longer own name raises the limit to its own size. The loop counts on an ID
        // made of groups and own name, joined by the dash.
        while (name.size() > std::max(ParameterTextLength, ownName.size()))
            name.erase(0, name.find(Dash) + Dash.size());
        return name;
    });
}

std::string NyAudioPluginVSTAdapter::getParameterDisplay(int index)
{
    return GuardEntrance("NyAudioPluginVSTAdapter::getParameterDisplay", std::string(),
        [&] { return plugin->GetParameterValueName(index).ToUTF8String(); });
}

std::string NyAudioPluginVSTAdapter::getParameterLabel(int index)
{
    return GuardEntrance("NyAudioPluginVSTAdapter::getParameterLabel", std::string(),
        [&] { return plugin->GetParameterUnitsName(index).ToUTF8String(); });
}

int NyAudioPluginVSTAdapter::getChunk(void** data, bool)
{
    return GuardEntrance("NyAudioPluginVSTAdapter::getChunk", 0, [&] {
        // A member holds the bytes, because the host reads them through the pointer after this
        // returns. They last until the next getChunk.
        chunk = plugin->SaveState();
        *data = chunk.Data();
        return static_cast<int>(chunk.Size());
    });
}

int NyAudioPluginVSTAdapter::setChunk(const void* data, int size, bool)
{
    // The host gets 0 for a missing or empty chunk, the same answer as when loading throws.
    if (!data || size < 1)
        return 0;
    return GuardEntrance("NyAudioPluginVSTAdapter::setChunk", 0, [&] {
        plugin->LoadState({static_cast<const std::uint8_t*>(data), static_cast<std::size_t>(size)});
        EmptyOutbox();
        return 1;
    });
}

bool NyAudioPluginVSTAdapter::getInputProperties(int index, VstPinProperties& properties)
{
    return DescribePin(plugin->channels.inputs, index, properties);
}

bool NyAudioPluginVSTAdapter::getOutputProperties(int index, VstPinProperties& properties)
{
    return DescribePin(plugin->channels.outputs, index, properties);
}

bool NyAudioPluginVSTAdapter::DescribePin(
    const NyStringList& names, int index, VstPinProperties& properties) const
{
    return GuardEntrance("NyAudioPluginVSTAdapter::DescribePin", false, [&] {
        if (index < 0 || index >= names.Count())
            return false;
        // Cleared first, because copy writes no terminator: it fills at most one byte less than
        // the field, and the zero behind it ends the label.
        properties = {};
        const std::string label = names[index].ToUTF8String();
        label.copy(properties.label, sizeof properties.label - 1);
        // The description depends on the size of the groups alone, not on the pin's place within
        // its group.
        switch (plugin->channels.groupSize) {
        case 1:
            properties.flags = kVstPinIsActive;
            properties.arrangementType = kSpeakerArrMono;
            break;
        case 2:
            properties.flags = kVstPinIsActive | kVstPinIsStereo;
            properties.arrangementType = kSpeakerArrStereo;
            break;
        default:
            properties.flags = kVstPinIsActive | kVstPinUseSpeaker;
            properties.arrangementType = kSpeakerArr80Music;
        }
        return true;
    });
}

bool NyAudioPluginVSTAdapter::setSpeakerArrangement(
    const VstSpeakerArrangement* input, const VstSpeakerArrangement* output)
{
    return GuardEntrance("NyAudioPluginVSTAdapter::setSpeakerArrangement", false, [&] {
        const ChannelLayout& channels = plugin->channels;
        // Checked before anything changes: a count above what the plug-in has is refused, not cut.
        if ((input && input->numChannels > channels.inputs.Count())
            || (output && output->numChannels > channels.outputs.Count()))
            return false;

        // The count is brought down to a single group: with groups of 2, an input of 4 channels
        // gives 2. -1 stands for an input that the host has not named, but without input groups it
        // is 0 in any case.
        int inputsPerGroup = input ? std::clamp(input->numChannels, 0, channels.groupSize) : -1;
        if (channels.InputGroups() == 0)
            inputsPerGroup = 0;
        const int outputsPerGroup = output ? std::clamp(output->numChannels, 1, channels.groupSize) : 1;
        plugin->SetChannelCounts(inputsPerGroup, outputsPerGroup);
        EmptyOutbox();
        return true;
    });
}

bool NyAudioPluginVSTAdapter::getEffectName(std::string& name)
{
    // The comma makes the answer true once the name is assigned; a failure on the way gives false.
    return GuardEntrance("NyAudioPluginVSTAdapter::getEffectName", false,
        [&] { return name = plugin->name.ToUTF8String(), true; });
}

bool NyAudioPluginVSTAdapter::getVendorString(std::string& name)
{
    return GuardEntrance("NyAudioPluginVSTAdapter::getVendorString", false,
        [&] { return name = plugin->vendor.ToUTF8String(), true; });
}

// Answers in the manner of the standard: 1 for yes, -1 for no, and 0 for an ability it does not
// know.
int NyAudioPluginVSTAdapter::canDo(const char* text)
{
    const std::string_view ability = text;
    const auto isOneOf = [&](std::initializer_list<std::string_view> abilities) {
        return std::find(abilities.begin(), abilities.end(), ability) != abilities.end();
    };
    if (isOneOf({"receiveVstEvents", "receiveVstEvent", "receiveVstMidiEvents", "receiveVstMidiEvent"}))
        return plugin->receivesMIDI ? 1 : -1;
    if (isOneOf({"sendVstEvents", "sendVstEvent", "sendVstMidiEvents", "sendVstMidiEvent"}))
        return plugin->sendsMIDI ? 1 : -1;
    if (isOneOf({"plugAsChannelInsert", "canMono", "plugAsSend", "receiveVstTimeInfo"}))
        return 1;
    return ability == "bypass" ? -1 : 0;
}
