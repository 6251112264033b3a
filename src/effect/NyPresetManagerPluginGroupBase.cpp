/*
 * Saves and loads the parameters of one section, found by the index of its group, as presets of
 * their own.
 */
#include "effect/NyPresetManagerPluginGroupBase.h"

NyPresetManagerPluginGroupBase::NyPresetManagerPluginGroupBase(
    NyPlugin& owningEffect, int groupIndex, const NyString& filePrefix)
    : presets(*this, filePrefix)
    , effect(owningEffect)
    , first(groupIndex)
{
    effect.GetParameter(first).groupPresets = &presets;
}

bool NyPresetManagerPluginGroupBase::StorePreset(NyXmlItem& preset, const PresetStoring& storing)
{
    if (!AskNewPresetName(preset, storing))
        return false;
    effect.SaveParameterGroup(first, preset);
    return true;
}

bool NyPresetManagerPluginGroupBase::LoadPreset(NyXmlItem& preset, NyObject*)
{
    {
        const NyLockGuard guard(effect.effectLock);
        effect.LoadParameterGroup(first, preset);
    }
    // Sent after the lock is released; -1 names no single parameter, since the whole section may
    // have changed.
    effect.Notify(NyPlugin::ControlsChanged, -1);
    return true;
}
