#pragma once

#include "gui/windows/NyWindow.h"
#include "plugin/NyAudioEffectPluginToAudioPluginAdapter.h"

class AssignmentPanel;
class MIDIPanel;

// The window "MIDI settings": which controllers and notes move which parameters, and what steps through
// presets. It edits the plug-in's own records, and leaves the editor usable while it is shown.
class ControllerEditor final : public NyWindow, public PresetOwner {
public:
    static constexpr int NoController = -1;

    // It starts with the controller selected, and learning if that is asked for.
    explicit ControllerEditor(NyAudioEffectPluginToAudioPluginAdapter& ofPlugin,
        int controller = NoController, bool learns = false);
    ~ControllerEditor() override;

    void Actualise() override;

    // Its presets hold both lists of assignments, and nothing else.
    NyObject* GetPresetSender() override { return this; }
    bool StorePreset(NyXmlItem& preset, const PresetStoring& storing) override;
    bool LoadPreset(NyXmlItem& preset, NyObject* control) override;

    NyPresetManager presetManager;

private:
    void AddControllersPanel();
    void AddNotesPanel();
    void AddPresetSwitchPanel();
    void AddPanel(MIDIPanel& panel, const NyString& help);

    void OnMIDIActivity(const NyOnItemParams<NyMIDIActivity>& heard);
    void OnControllerParameterChanged();
    void OnTimer() override;
    void OnBecameHidden() override { plugin.presetSwitch.isLearning = false; }

    NyAudioEffectPluginToAudioPluginAdapter& plugin;
    AssignmentPanel* controllersPanel = nullptr;
    AssignmentPanel* notesPanel = nullptr;
    MIDIPanel* presetSwitchPanel = nullptr;
};
