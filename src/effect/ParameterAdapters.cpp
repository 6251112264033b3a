/*
 * Passes a host's changes on to a parameter and to those who depend on it. The value is stored
 * first, so that whoever is told next already reads the new one; the display follows separately,
 * through the owner and UpdateEditor.
 */
#include "effect/ParameterAdapters.h"

#include "core/text/NyStringUtils.h"

ParameterMainBase::ParameterMainBase(NyPluginParameter& shown, const NyString& group)
    : parameter(shown)
    , name(shown.name)
{
    idPrefix = JoinWithDash(shown.GetCategory(), group);
    compatibilityOrder = shown.compatibilityOrder;
}

NyAutomationAdapter::Type ParameterMainBase::GetType(int) const
{
    if (parameter.Is<NyPluginParameter::Float>())
        return Type::Float;
    if (parameter.Is<NyPluginParameter::Integer>())
        return Type::Integer;
    // Groups count as switches here, because hosts see their on flag.
    return parameter.Is<NyPluginParameter::Enumeration>() ? Type::Enumeration : Type::Switch;
}

ParameterBase::ParameterBase(
    NyPlugin& owningEffect, int index, const NyString& group, NyParameterPanel* const& panelOfEditor)
    : ParameterMainBase(owningEffect.GetParameter(index), group)
    , effectIndex(index)
    , effect(owningEffect)
    , panel(panelOfEditor)
{
}

void ParameterBase::SetValue(int, double value, bool silent)
{
    parameter.SetNormalised(value);
    if (silent)
        return;
    effect.ParameterChanged(effectIndex);
    // Only marks the work as due; preparing the effect at every change would repeat it needlessly.
    if (parameter.needsSetup)
        effect.parametersChanged = true;
    if (owner)
        owner->NeedUpdateEditor(*this);
}

void ParameterBase::UpdateEditor()
{
    if (!panel)
        return;
    // A group's flag affects its whole section, so updating one control would not do.
    if (parameter.Is<NyPluginParameter::Group>())
        panel->UpdateSections();
    else
        panel->UpdateParameterControl(effectIndex);
}

void ParameterBaseCustom::SetValue(int, double value, bool silent)
{
    parameter.SetNormalised(value);
    // Without a listener on the event there is nothing to update.
    if (!silent && owner && ChangeEvent.IsConnected())
        owner->NeedUpdateEditor(*this);
    ChangeCallback.Call(this);
}
