#include "effect/ParameterFactory.h"

namespace {

bool HasAdapter(const NyPluginParameter& parameter)
{
    if (!parameter.automatable || parameter.Is<std::monostate>() || parameter.Is<NyPluginParameter::Text>())
        return false;
    if (parameter.Is<NyPluginParameter::Button>())
        throw NyException("Invalid plugin parameter type.");
    return !parameter.Is<NyPluginParameter::Group>() || parameter.As<NyPluginParameter::Group>().isOn;
}

} // namespace

NyObjectList<NyAutomationAdapter> CreateParameterAdapters(
    NyPlugin& effect, NyAutomationOwner& owner, NyParameterPanel* const& panelOfEditor)
{
    NyObjectList<NyAutomationAdapter> adapters;
    NyString group;
    for (int i = 0; i < effect.CountParameters(); ++i) {
        const NyPluginParameter& parameter = effect.GetParameter(i);
        if (parameter.startsNewGroup)
            group.Clear();
        if (parameter.automatable && parameter.Is<NyPluginParameter::Group>())
            group = parameter.name;
        if (!HasAdapter(parameter))
            continue;
        auto adapter = std::make_unique<ParameterBase>(effect, i, group, panelOfEditor);
        adapter->owner = &owner;
        adapter->temporary = effect.IsChangingParameter(i);
        adapters.Append(std::move(adapter));
    }
    return adapters;
}

std::unique_ptr<ParameterBaseCustom> CreateCustomParameterAdapters(NyPluginParameter& parameter,
    NyAutomationOwner& owner, const NyString& automationPrefix, int compatibilityOrder)
{
    auto adapter = std::make_unique<ParameterBaseCustom>(parameter);
    adapter->owner = &owner;
    adapter->automationPrefix = automationPrefix;
    adapter->compatibilityOrder = compatibilityOrder;
    return adapter;
}
