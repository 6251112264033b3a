/*
 * Runs an effect as a plug-in. The constructor connects the effect's hooks, gathers all parameters
 * and sets up the processing; changes on which the processing depends later go through
 * ChangeSettings. MIDI takes one path from the audio thread: to the controllers that move
 * parameters, to the preset switch, and through a mailbox to the editor. Preset steps, whether
 * from MIDI or from the two trigger parameters, are only requested here and carried out by
 * presetSteps.
 */
#include "plugin/NyAudioEffectPluginToAudioPluginAdapter.h"

#include "effect/ParameterFactory.h"
#include "presets/PresetsFile.h"

#include <cmath>

namespace {

NyPluginParameter MakePresetTrigger(const NyString& name)
{
    NyPluginParameter trigger(name, name, {}, NyPluginParameter::Float{0, 1, 0});
    // A random value above two thirds would otherwise ask for another preset.
    trigger.randomizable = false;
    return trigger;
}

// Whether it has reached two thirds since it was last asked.
bool HasRisen(NyPluginParameter& trigger)
{
    constexpr double Threshold = 2.0 / 3;
    auto& number = trigger.As<NyPluginParameter::Float>();
    const double before = number.previousValue;
    const double now = number.value;
    // Stored on every call, so that a rise counts once: 0.5 to 0.7 is one, 0.7 to 0.9 is not, and
    // the value must fall below two thirds before the next.
    number.previousValue = now;
    return before < Threshold && now >= Threshold;
}

} // namespace

NyAudioEffectPluginToAudioPluginAdapter::NyAudioEffectPluginToAudioPluginAdapter(
    const NyString& product, const NyString& maker, NyPluginFactory factory)
    : effectHost(factory)
    , effect(effectHost.Effect())
    , sortsParameters(PluginConfiguration::AutomationCompatibility.IsOn())
    , previousPresetTrigger(MakePresetTrigger("Preset trigger - previous"))
    , nextPresetTrigger(MakePresetTrigger("Preset trigger - next"))
{
    name = product;
    vendor = maker;
    presets.prefix = product;
    factoryPresets.LoadFactoryPresetFile(PresetsFile::Get(product).path);
    receivesMIDI = true;
    usesTransport = effect.description.usesTransport;
    channels = ChannelLayout(effect.description.inputGroups, PluginConfiguration::Surround.IsOn());
    blocks.stage.longestGlidingPart = 32;

    // The effect keeps a pointer to this member. It is declared before effectHost and so outlives
    // the effect.
    effect.description.hostState = &hostState;
    effect.effectLock = &processingLock;
    if (effect.description.midiProcessor)
        children.Append(effect.description.midiProcessor);
    guiInitEvent.Connect(this, [this] { effect.InitGUI(); });

    ListenToEffect();
    // The hook tells only of later changes, so the first value is read here.
    ReadLongestBlock();
    AddParameters();
    // Named with its class because a virtual call in a constructor does not reach the overrides of
    // derived classes.
    NyAudioEffectPluginToAudioPluginAdapter::InitProcessing();
}

NyAudioEffectPluginToAudioPluginAdapter::~NyAudioEffectPluginToAudioPluginAdapter()
{
    // The thread works on the presets of this object, so it must end before anything else is taken
    // apart. The parameters belong to the base class, which is destroyed after the effect and the
    // triggers they were made from; hence they are cleared here.
    presetSteps.reset();
    ClearParameters();
}

void NyAudioEffectPluginToAudioPluginAdapter::ListenToEffect()
{
    effectHost.SetHook(NyPlugin::TemporaryParametersGone, [this](auto) { RemoveTemporaryParameters(); });
    effectHost.SetHook(NyPlugin::ParametersReplaced, [this](auto) { ReplaceChangingParameters(); });
    effectHost.SetHook(NyPlugin::ParameterEditorsChanged, [this](auto) {
        if (effect.description.hasChangingParameters)
            UpdateParameterEditors();
    });
    effectHost.SetHook(NyPlugin::LongestBlockChanged, [this](auto) { ReadLongestBlock(); });
}

void NyAudioEffectPluginToAudioPluginAdapter::AddParameters()
{
    parameters.Add(CreateParameterAdapters(effect, *this, parameterPanel));
    controllers.AddParameters();
    for (NyPluginParameter* const trigger : {&previousPresetTrigger, &nextPresetTrigger})
        parameters.Add(CreateCustomParameterAdapters(*trigger, *this, {}, NyControllers::CompatibilityOrder));
    // Only now do the parameters get their numbers, once all three sources have added theirs.
    parameters.Renumber(sortsParameters);
}

void NyAudioEffectPluginToAudioPluginAdapter::ReplaceChangingParameters()
{
    if (!effect.description.hasChangingParameters)
        return;
    {
        const Guard guard(*this);
        parameters.RemoveTemporary();
        // Adapters are made for all of the effect's parameters, but only the temporary ones are
        // taken. The permanent ones keep the adapters they have.
        for (auto& adapter : CreateParameterAdapters(effect, *this, parameterPanel)) {
            if (adapter->temporary)
                parameters.Add(std::move(adapter));
        }
        parameters.Renumber(sortsParameters);
        // After the numbering, so that the controllers look for their targets in the new set.
        controllers.FindTargets();
    }
    UpdateParameterEditors();
}

void NyAudioEffectPluginToAudioPluginAdapter::SetParameterPanel(NyParameterPanel* panel)
{
    parameterPanel = panel;
}

void NyAudioEffectPluginToAudioPluginAdapter::SendEffectParameter(int effectIndex)
{
    const NyLockGuard guard(editorLock);
    for (const auto& adapter : parameters.Adapters()) {
        // The cast passes over adapters that are not the effect's own, such as those of the
        // triggers. The loop goes on after a match, so every adapter with this index sends.
        if (auto* const own = dynamic_cast<ParameterBase*>(adapter.get());
            own && own->effectIndex == effectIndex)
            own->SendAllAutomation();
    }
}

void NyAudioEffectPluginToAudioPluginAdapter::UpdateParameterEditors()
{
    for (const auto& adapter : parameters.Adapters())
        NeedUpdateEditor(*adapter);
}

void NyAudioEffectPluginToAudioPluginAdapter::ReadLongestBlock()
{
    // At least 1, since the stage takes anything lower as its default of 256, which may be more
    // than the effect allows.
    blocks.stage.longestPart = std::max(effect.description.longestBlock, 1);
}

// ChangeSettings calls this after its guard has gone.
void NyAudioEffectPluginToAudioPluginAdapter::ProcessingChanged()
{
    UpdateLatency();
    if (hostState.editorOpen)
        guiInitEvent.Post(this);
    RefreshEditor();
}

void NyAudioEffectPluginToAudioPluginAdapter::SetupProcessing(int processedChannels, double rate)
{
    controllers.ForgetNotes();
    hostState.midSideMode = UsesMidAndSide(channelMode);
    // The stage has chosen its channels before it calls this, so the count is current. The host
    // state is filled in first because the effect may read it while it prepares.
    hostState.frontChannels = blocks.stage.CountFrontChannels();
    effect.PrepareProcessing(processedChannels, rate);
}

void NyAudioEffectPluginToAudioPluginAdapter::BeforeBlock()
{
    // Both triggers are asked even when the result is dropped, as asking is what notes their
    // values. If a session restores a trigger at 1, the first block sees a rise from 0 and ignores
    // it, and the second sees none. Two rises in one block cancel out.
    const int step = HasRisen(nextPresetTrigger) - HasRisen(previousPresetTrigger);
    if (restoresTriggers)
        restoresTriggers = false;
    else
        RequestPresetStep(step);
}

void NyAudioEffectPluginToAudioPluginAdapter::RequestPresetStep(int step)
{
    if (step != 0)
        presetSteps->RequestStep(step);
}

void NyAudioEffectPluginToAudioPluginAdapter::Process(
    const NyTransport& song, float* const* inputs, float* const* outputs, int count)
{
    if (effect.parametersChanged) {
        // Cleared before the call, so that a change arriving meanwhile is not lost but handled
        // with the next block.
        effect.parametersChanged = false;
        effect.ParametersChanged();
    }
    effect.Process(song, inputs, outputs, count);
}

void NyAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettings(double amount)
{
    ChangeSettings([&] {
        for (const auto& adapter : parameters.Adapters())
            adapter->Randomize(amount);
    });
}

int NyAudioEffectPluginToAudioPluginAdapter::GenerateRandomSettingsSmart()
{
    const int choices = presets.RandomizeFromPresets();
    if (choices > 0) {
        effect.RandomizeGeneratorsFromPresets();
        effect.RandomizeGroupsFromPresets();
        // Last, so that the processing is prepared with everything that was mixed. Without any
        // choices the settings stay as they are.
        InitProcessing();
    }
    return choices;
}

bool NyAudioEffectPluginToAudioPluginAdapter::ApplyGain(double gain)
{
    const auto all = effect.description.parameters;
    const auto found = std::find_if(
        all.begin(), all.end(), [](const NyPluginParameter& parameter) { return parameter.isGain; });
    if (found == all.end())
        return false;
    auto& decibels = found->As<NyPluginParameter::Float>();
    // The gain is a factor: 2 adds about 6.02, so -3 dB becomes 3.02 dB. A factor of 0 gives minus
    // infinity and ends at the minimum. The answer is true even if the range cuts the gain short.
    decibels.value = std::clamp(decibels.value + 20 * std::log10(gain), decibels.minimum, decibels.maximum);
    RefreshEditor();
    return true;
}

void NyAudioEffectPluginToAudioPluginAdapter::ProcessNote(const NyMIDINoteEvent& event)
{
    NyAudioPlugin::ProcessNote(event);
    controllers.ApplyNote(event);
    RequestPresetStep(presetSwitch.ApplyNote(event));
    // Events count channels from 0, activities from 1.
    ReportActivity({event.channel + 1, NyMIDISource::NoteOnVelocity, event.note});
}

void NyAudioEffectPluginToAudioPluginAdapter::ProcessAftertouch(
    const NyMIDITime& time, int channel, int key, double value)
{
    NyAudioPlugin::ProcessAftertouch(time, channel, key, value);
    ApplyController(channel, NyMIDISource::Aftertouch, value);
}

void NyAudioEffectPluginToAudioPluginAdapter::ProcessPitchBend(
    const NyMIDITime& time, int channel, double value)
{
    NyAudioPlugin::ProcessPitchBend(time, channel, value);
    // Brings the bend from -1 to 1 into the range of controllers from 0 to 1: the centre becomes
    // 0.5, and 0.5 becomes 0.75.
    ApplyController(channel, NyMIDISource::PitchBend, (value + 1) / 2);
    controllers.ApplyPitchBend(channel);
}

bool NyAudioEffectPluginToAudioPluginAdapter::ProcessMIDIController(
    const NyMIDITime& time, int channel, int controller, double value)
{
    NyAudioPlugin::ProcessMIDIController(time, channel, controller, value);
    ApplyController(channel, controller, value);
    return true;
}

// Aftertouch, pitch bend and controllers all meet here, told apart only by their source, so that
// each can move parameters and switch presets.
void NyAudioEffectPluginToAudioPluginAdapter::ApplyController(int channel, int source, double value)
{
    controllers.ApplyController(channel, source, value);
    RequestPresetStep(presetSwitch.ApplyController(channel, source, value));
    ReportActivity({channel + 1, source});
}

void NyAudioEffectPluginToAudioPluginAdapter::ReportActivity(const NyMIDIActivity& activity)
{
    // Without a listener nothing is put into the mailbox, as its contents are meant only for that
    // event.
    if (!MIDIActivityEvent.IsConnected())
        return;
    midiActivity.Put(activity);
    RequestEditorUpdate();
}

void NyAudioEffectPluginToAudioPluginAdapter::UpdateEditor()
{
    NyAudioPlugin::UpdateEditor();
    // Empties the mailbox, because several messages may have come before one update.
    while (const auto activity = midiActivity.Take())
        MIDIActivityEvent.Send(this, *activity);
}
