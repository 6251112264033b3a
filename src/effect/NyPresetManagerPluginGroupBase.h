#pragma once

#include "effect/NyPlugin.h"
#include "presets/NyPresetManager.h"

// Presets for one section of an effect's parameters. Sections that are alike share them by their prefix.
class NyPresetManagerPluginGroupBase final : public NyObject, private PresetOwner {
public:
    // The group's parameter points to the manager from now on, so the effect keeps this as long as that.
    NyPresetManagerPluginGroupBase(NyPlugin& owningEffect, int groupIndex, const NyString& filePrefix);

    NyPresetManager presets;

private:
    NyObject* GetPresetSender() override { return this; }
    bool StorePreset(NyXmlItem& preset, const PresetStoring& storing) override;
    bool LoadPreset(NyXmlItem& preset, NyObject* control) override;

    NyPlugin& effect;
    int first;
};
