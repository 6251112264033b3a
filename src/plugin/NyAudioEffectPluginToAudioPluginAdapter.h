#pragma once

#include "core/threads/NyMailbox.h"
#include "effect/NyAudioEffectPluginHost.h"
#include "effect/ParameterAdapters.h"
#include "plugin/NyControllers.h"
#include "plugin/PluginConfiguration.h"
#include "presets/FactoryPresets.h"
#include "presets/NyPresetManager.h"
#include "presets/PresetStepThread.h"

// Something that came by MIDI.
struct NyMIDIActivity {
    static constexpr int NoNote = -1;

    int channel; // 1 to 16
    int source;  // as of controllers
    int note = NoNote;
};

// The plug-in around an effect: gives it the host's audio, keeps its state, and adds what no effect has to
// bring along, such as MIDI that moves parameters.
class NyAudioEffectPluginToAudioPluginAdapter : public NyAudioPlugin, public PresetOwner {
public:
    // Throws when there is no effect.
    NyAudioEffectPluginToAudioPluginAdapter(
        const NyString& product, const NyString& maker, NyPluginFactory factory);
    ~NyAudioEffectPluginToAudioPluginAdapter() override;

    NyAudioEffectPlugin& GetEffect() { return effect; }
    NyAudioEffectPluginHost& GetEffectHost() { return effectHost; }

    // For the editor, on its thread. The panel is filled already; null before it goes.
    void SetParameterPanel(NyParameterPanel* panel);
    // Tells the host the value of one of the effect's parameters, if it may automate that.
    void SendEffectParameter(int effectIndex);
    void SetEditorMode(PluginConfiguration::EditorMode mode)
    {
        hostState.editorMode = static_cast<int>(mode);
    }
    void SetEditorOpen(bool isOpen) override
    {
        NyAudioPlugin::SetEditorOpen(isOpen);
        hostState.editorOpen = isOpen;
    }

    void InitProcessing() override
    {
        ChangeSettings([] {});
    }
    void SetChannelMode(ChannelMode mode)
    {
        ChangeSettings([&] { channelMode = mode; });
    }
    // In samples: the effect gets no longer parts while parameters glide. It counts from the next block on.
    NyRelaxed<int>& MaxLFOBlockSize() { return blocks.stage.longestGlidingPart; }
    void Store(const NyStoreContext& context) override;
    // On the GUI thread. True when the user has changed the state since it was last remembered. What the host
    // has loaded or automated since does not count.
    bool RememberState();
    // An amount below 1 moves the values of the parameters, 1 draws fresh ones.
    void GenerateRandomSettings(double amount);
    // Mixes presets instead. Answers as NyPresetManager::RandomizeFromPresets does; call it without any lock.
    int GenerateRandomSettingsSmart();
    // Adds the gain to the effect's own. False when it has none.
    bool ApplyGain(double gain);

    void ProcessNote(const NyMIDINoteEvent& event) override;
    void ProcessAftertouch(const NyMIDITime& time, int channel, int key, double value) override;
    void ProcessPitchBend(const NyMIDITime& time, int channel, double value) override;
    bool ProcessMIDIController(const NyMIDITime& time, int channel, int controller, double value) override;

    NyEvent<NyOnItemParams<NyMIDIActivity>> MIDIActivityEvent; // on the GUI thread, once there was an editor

    NyObject* GetPresetSender() override { return this; }
    // What a preset has of the state, without a name. LoadPreset takes it back.
    void CopySettingsTo(NyXmlItem& settings);
    bool StorePreset(NyXmlItem& preset, const PresetStoring& storing) override;
    bool LoadPreset(NyXmlItem& preset, NyObject* control) override;

    NyControllers controllers{*this};
    NyPresetManager presets{*this};
    NyPresetSwitch presetSwitch;
    FactoryPresets factoryPresets;

protected:
    // Makes a change on which the processing depends: the next block starts from silence, with the new
    // values.
    template <class Change>
    void ChangeSettings(Change change)
    {
        {
            const Guard guard(*this);
            change();
            parameters.smoothing.SkipNext();
            PrepareProcessing();
        }
        ProcessingChanged();
    }
    // Both under the locks that Store takes: the whole state, and what presets have of it.
    virtual void StoreState(const NyStoreContext& context);
    void StoreSettings(const NyStoreContext& context);

    void UpdateEditor() override;

    // Those that the audio thread asks for. The destructor of a derived class ends them first.
    std::unique_ptr<PresetStepThread> presetSteps = std::make_unique<PresetStepThread>(presets);

private:
    void ListenToEffect();
    void AddParameters();
    void ReplaceChangingParameters();
    void UpdateParameterEditors();
    void ReadLongestBlock();
    void ProcessingChanged();
    void ApplyController(int channel, int source, double value);
    void ReportActivity(const NyMIDIActivity& activity);
    void RequestPresetStep(int step);
    void StoreChannelMode(const NyStoreContext& context);
    void StoreSurroundChannels(const NyStoreContext& context);

    void BeforeBlock() override;
    void SetupProcessing(int processedChannels, double rate) override;
    void Process(const NyTransport& song, float* const* inputs, float* const* outputs, int count) override;
    void UpdateParameters() override { effect.ParametersChanged(); }
    int GetEffectLatency() const override { return effect.GetLatency(); }
    int GetEffectTail() const override { return effect.GetTail(); }

    static constexpr int Version = 0x070A00;         // of the product
    NyEffectHostState hostState{.version = Version}; // the effect reads it
    NyAudioEffectPluginHost effectHost;
    NyAudioEffectPlugin& effect;
    NyParameterPanel* parameterPanel = nullptr; // of the editor, while there is one
    const bool sortsParameters;                 // as the user wants it: hosts see the order of all versions

    NyPluginParameter previousPresetTrigger;
    NyPluginParameter nextPresetTrigger;
    // Hosts set all parameters again when they open a session. The next block only takes note of the
    // triggers.
    NyRelaxed<bool> restoresTriggers = true;

    std::unique_ptr<NyXmlItem> rememberedState; // belongs to the GUI thread
    bool hasLoadedSince = false;                // from the host; under the editor lock

    NyEvent<NyOnNotifyParams> guiInitEvent;
    NyMailbox<NyMIDIActivity, 256> midiActivity; // from the audio thread to that of the GUI
};
