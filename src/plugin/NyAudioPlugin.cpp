/*
 * Carries a host's calls to the parameters, the block processing and the editor. Parameter calls
 * go by index to an adapter without a lock. A new sample rate or channel layout goes through
 * InitProcessing, which sets up the blocks under all three locks and tells the host about latency
 * once they are free. Audio blocks need the processing lock, and pass through while a change holds
 * the plug-in. Editor work is marked by flags and done later in UpdateEditor, which the update
 * thread brings about.
 */
#include "plugin/NyAudioPlugin.h"

#include "io/streams/NyMemoryStream.h"
#include "io/xml/NyXmlItem.h"
#include "plugin/PluginConfiguration.h"
#include "presets/PresetDocument.h"

#include <cmath>

NyAudioPlugin::NyAudioPlugin()
{
    // UpdateEditor is virtual, so this connection reaches the override of a derived class as well.
    updateThread.UpdateEvent.Connect(this, &NyAudioPlugin::UpdateEditor);
}

void NyAudioPlugin::SetParameter(int index, double value, bool silent)
{
    // Find turns the host's index into an adapter and the parameter's number within that adapter.
    if (const HostParameters::Parameter* parameter = parameters.Find(index))
        parameter->adapter->SetValue(parameter->local, value, silent);
}

void NyAudioPlugin::SetParameterIfChanged(int index, double value, bool silent)
{
    constexpr double SameValue = 1e-7; // hosts hand back rounded values
    // With 0.3 set, a returned 0.30000001 differs by 1e-8 and sets nothing.
    if (std::abs(GetParameter(index) - value) > SameValue)
        SetParameter(index, value, silent);
}

NyAudioPlugin::Type NyAudioPlugin::GetParameterType(int index) const
{
    // Without this check Ask would answer an unknown index with the zero value of Type, whatever
    // that stands for.
    return parameters.Find(index) ? Ask(index, &NyAutomationAdapter::GetType) : Type::Float;
}

void NyAudioPlugin::SetSampleRate(double rate)
{
    constexpr double LowestRate = 100;
    constexpr double HighestRate = 1e7;
    // Written as a negation so that NaN, which fails both comparisons, is turned away too.
    if (!(rate > LowestRate && rate < HighestRate))
        return;
    sampleRate = rate;
    InitProcessing();
}

int NyAudioPlugin::ChannelsInUse() const
{
    const int present = std::max<int>(presentInputs, presentOutputs);
    // One input and two outputs give 2. While both counts are still -1, the plug-in's own group
    // size stands in.
    return present < 0 ? channels.groupSize : present;
}

ChannelMode NyAudioPlugin::ChannelModeInUse() const
{
    // Read once, since another thread may change the setting between two reads.
    const ChannelMode mode = channelMode;
    const bool hasSurround = channels.groupSize > 2;
    return mode == ChannelMode::Surround && !hasSurround ? ChannelMode::LeftAndRight : mode;
}

void NyAudioPlugin::SetChannelCounts(int inputsPerGroup, int outputsPerGroup)
{
    // A host that repeats its counts must not cut the sound with a new setup.
    if (presentInputs == inputsPerGroup && presentOutputs == outputsPerGroup)
        return;
    presentInputs = inputsPerGroup;
    presentOutputs = outputsPerGroup;
    InitProcessing();
}

void NyAudioPlugin::InitProcessing()
{
    {
        // The braces free the locks before UpdateLatency, so the host is not called while they are
        // held.
        const Guard guard(*this);
        PrepareProcessing();
    }
    UpdateLatency();
}

void NyAudioPlugin::PrepareProcessing()
{
    constexpr int MostPrepared = 65536; // whatever a host says: longer blocks find their room when they come
    blocks.Setup({
        .sampleRate = sampleRate,
        .longestBlock = std::clamp<int>(longestBlock, 0, MostPrepared),
        .inputGroups = channels.InputGroups(),
        .outputGroups = channels.OutputGroups(),
        .groupSize = channels.groupSize,
        .presentInputs = presentInputs,
        .channelsInUse = ChannelsInUse(),
        .mode = ChannelModeInUse(),
        .surroundChannels = surroundChannels,
    });
}

void NyAudioPlugin::ProcessAudio(float* const* inputs, float* const* outputs, int count, bool replacing)
{
    if (count <= 0)
        return;
    BeforeBlock();
    const HostBlock block{inputs, outputs, count, replacing};
    // Who changes the plug-in holds this lock as well, so it is enough when it is free.
    if (const NyTryLockGuard processing(processingLock); processing)
        return blocks.Process(block, isBypassed);

    // The processing lock was taken. If this one is taken too, a change may last long, and the
    // block passes through.
    const NyTryLockGuard plugin(pluginLock);
    if (!plugin)
        return blocks.PassThrough(block, isBypassed);
    // Holding pluginLock keeps a new Guard from starting, so this waits just for a holder that
    // took the processing lock alone.
    const NyLockGuard processing(processingLock);
    blocks.Process(block, isBypassed);
}

void NyAudioPlugin::ProcessPart(float* const* inputs, float* const* outputs, int count, double seconds)
{
    NyTransport song = transport.ForEffect();
    // Tempo is in beats per minute: a part that begins 0.5 seconds into the block at 120 starts
    // one beat later.
    if (transport.isReported)
        song.position += seconds * song.tempo / 60;
    Process(song, inputs, outputs, count);
}

NySharedMemory NyAudioPlugin::SaveState()
{
    NyXmlItem settings("settings");
    Store({true, settings});
    NyMemoryStream stream;
    settings.SaveCompressed(stream);
    return stream.GetSharedBuffer();
}

void NyAudioPlugin::LoadState(std::span<const std::uint8_t> state)
{
    // There is room for hundreds of drawn envelopes in each slot.
    constexpr std::size_t MostBytes = 64 << 20;
    constexpr DocumentLimits Most{.tags = 1'000'000, .attributes = 4'000'000};
    NyXmlItem settings;
    // The whole document is read before Store sees it, so a broken one changes no setting.
    if (!LoadDocument(InflateDocument({state.begin(), state.end()}, MostBytes), settings, Most))
        throw NyException::InvalidContents("The settings are not complete.");
    Store({false, settings});
}

void NyAudioPlugin::SetDefaultSettingsToCurrent()
{
    NyXmlItem settings("settings");
    Store({true, settings});
    PluginConfiguration::SetDefaultSettings(settings);
}

bool NyAudioPlugin::LoadDefaultSettings()
{
    NyXmlItem settings;
    if (!PluginConfiguration::GetDefaultSettings(settings))
        return false;
    try {
        Store({false, settings, NyStoreContext::Origin::Defaults});
        return true;
    } catch (const NyException&) {
        return false; // the plug-in starts with its own settings
    }
}

void NyAudioPlugin::SendAutomation(int index, double value)
{
    if (hostAdapter)
        hostAdapter->SendAutomation(index, value);
}

void NyAudioPlugin::SendAllAutomation()
{
    // The count covers the permanent parameters; temporary ones are not sent.
    for (int i = 0; i < GetParameterCount(); ++i)
        SendAutomation(i, GetParameter(i));
}

void NyAudioPlugin::SendMIDIEvent(int offset, const NyMIDIMessage& message)
{
    if (hostAdapter)
        hostAdapter->GenerateMIDIEvent(offset, message);
}

void NyAudioPlugin::UpdateLatency()
{
    const int latency = GetLatency();
    // The exchange comes first, so the number is remembered without a host too, and of two threads
    // with the same new latency one reports it.
    if (reportedLatency.exchange(latency) != latency && hostAdapter)
        hostAdapter->ReportLatency();
}

void NyAudioPlugin::NeedUpdateEditor(NyAutomationAdapter& adapter)
{
    // The flag goes up before the request, or the update could run without seeing it.
    adapter.needsEditorUpdate = true;
    updateThread.RequestUpdate();
}

void NyAudioPlugin::EditorCreated()
{
    const NyLockGuard guard(editorLock);
    for (const auto& adapter : parameters.Adapters())
        adapter->EditorCreated();
}

void NyAudioPlugin::StartEditorUpdates()
{
    if (updateThread.IsStarted())
        return;
    // Needs to be set before the thread starts.
    updateThread.SetPriority(NyThread::Priority::Lowest);
    updateThread.Start();
    hasEditorUpdates = true;
}

void NyAudioPlugin::SetBypassed(bool bypasses)
{
    if (isBypassed == bypasses)
        return;
    isBypassed = bypasses;
    bypassChanged = true;
    RequestEditorUpdate();
}

void NyAudioPlugin::UpdateEditor()
{
    // Cleared before the refresh, so a switch during it leads to another one. The refresh runs
    // before editorLock is taken, because its handlers may need that lock.
    if (bypassChanged.exchange(false))
        RefreshEditor();
    const NyLockGuard guard(editorLock); // the set of parameters changes under it too
    for (const auto& adapter : parameters.Adapters()) {
        if (adapter->needsEditorUpdate.exchange(false))
            adapter->UpdateEditor();
    }
}

void NyAudioPlugin::RemoveTemporaryParameters()
{
    const Guard guard(*this);
    parameters.RemoveTemporary();
}

void NyAudioPlugin::ClearParameters()
{
    // Stopped before the locks are taken: an update takes editorLock, and waiting for it with that
    // lock held might never end.
    updateThread.StopAndWait();
    const Guard guard(*this);
    parameters.Clear();
}
