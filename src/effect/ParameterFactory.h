#pragma once

#include "effect/ParameterAdapters.h"

// One adapter for each parameter of the effect that hosts may automate, in the order of the parameters, then
// those of the special parameters. Those that come and go with the effect are marked as temporary.
NyAutomationAdapters CreateParameterAdapters(
    NyPlugin& effect, NyAutomationOwner& owner, NyParameterPanel* const& panelOfEditor);

// The adapter of a parameter that the plug-in itself keeps.
std::unique_ptr<ParameterBaseCustom> CreateCustomParameterAdapters(NyPluginParameter& parameter,
    NyAutomationOwner& owner, const NyString& automationPrefix, int compatibilityOrder);
