#pragma once

#include "plugin/NyAudioEffectPluginToAudioPluginAdapter.h"

// The product: a plug-in with eight slots of settings, to compare them and to switch between them by MIDI.
class NyVeltraneAudioEffectPlugin final : public NyAudioEffectPluginToAudioPluginAdapter {
public:
    static constexpr char VersionText[] = "7.10";
    static constexpr int SlotCount = 8;
    static constexpr int NoSlot = -1;

    // Starts with the user's default settings in every slot. Throws when there is no effect.
    NyVeltraneAudioEffectPlugin(const NyString& product, const NyString& maker, NyPluginFactory factory);
    ~NyVeltraneAudioEffectPlugin() override;

    int GetCurrentSlot() const { return currentSlot; }
    // NoSlot before the first change, and when a state has brought another slot since.
    int GetPreviousSlot() const { return previousSlot; }
    // Keeps the settings in their slot and takes those of the other. The host hears of all new values.
    void SelectSlot(int slot);

    // Selects a slot, once there was an editor that shows which.
    void ProcessProgramChange(const NyMIDITime& time, int channel, int program) override;

protected:
    void StoreState(const NyStoreContext& context) override;
    void UpdateEditor() override;

private:
    static bool IsSlot(int number) { return number >= 0 && number < SlotCount; }
    std::unique_ptr<NyXmlItem> SaveSettings();

    // The settings of the current slot are those of the plug-in; what the slot itself holds is out of date.
    std::array<std::unique_ptr<NyXmlItem>, SlotCount> slots;
    NyRelaxed<int> currentSlot = 0;
    NyRelaxed<int> previousSlot = NoSlot;
    std::atomic<int> requestedSlot{NoSlot}; // by MIDI
};
