#include "effect/NyPlugin.h"

#include "io/xml/NyXmlItem.h"
#include "modulation/NySignalGenerator.h"

#include <algorithm>

NyPlugin::NyPlugin()
{
    description.hostState = &ownHostState;
}

std::intptr_t NyPlugin::Dispatch(int opcode, const NyCallbackArguments& arguments)
{
    switch (opcode) {
    case OpSetHost:
        SetHost(arguments.GetPointer<NyObject>(0), reinterpret_cast<HostCallback>(arguments.GetNumber(1)));
        return reinterpret_cast<std::intptr_t>(this);
    case OpDestroy:
        NyLockGuard(effectLock).Unlock(); // nobody works in the effect any more
        delete this;
        return 0;
    case OpGetDescription:
        return reinterpret_cast<std::intptr_t>(&description);
    case OpHostConnected:
        HostConnected();
        return 0;
    case OpParameterChanged: {
        const std::intptr_t index = arguments.GetNumber(0);
        ParameterChanged(static_cast<int>(index));
        if (index < 0 || index >= CountParameters() || GetParameter(static_cast<int>(index)).needsSetup)
            ParametersChanged();
        return 0;
    }
    case OpCreateGUI:
        CreateGUI(arguments.GetPointer<NyObject>(0));
        return 0;
    case OpDestroyGUI:
        DestroyGUI(arguments.GetPointer<NyObject>(0));
        return 0;
    case OpSaveParameters:
        SaveParameters(*arguments.GetPointer<NyXmlItem>(0));
        return 0;
    case OpLoadParameters:
        LoadParameters(*arguments.GetPointer<NyXmlItem>(0));
        return 0;
    case OpSignal:
        Signal();
        return 0;
    case OpQuery:
        return Query(arguments.GetNumber(0));
    case OpRandomize:
        Randomize(*arguments.GetPointer<double>(0));
        return 0;
    case OpCustomRequest:
        return CustomRequest(arguments.GetNumber(0), arguments.GetNumber(1));
    default:
        return -1;
    }
}

void NyPlugin::SetHost(NyObject* newHost, HostCallback callback)
{
    host = newHost;
    hostCallback = callback;
}

std::intptr_t NyPlugin::Notify(Notification notification, std::intptr_t value)
{
    return hostCallback ? hostCallback(host, notification, NyCallbackArguments(value)) : -1;
}

int NyPlugin::CountParameters() const
{
    const int own = static_cast<int>(description.parameters.size());
    return own + (description.hasChangingParameters ? description.changingParameters.Count() : 0);
}

NyPluginParameter& NyPlugin::GetParameter(int index) const
{
    const int own = static_cast<int>(description.parameters.size());
    return index < own ? description.parameters[index] : *description.changingParameters[index - own];
}

void NyPlugin::SyncPreviousValues()
{
    for (NyPluginParameter& parameter : description.parameters)
        parameter.SyncPreviousValue();
}

void NyPlugin::SaveParameters(NyXmlItem& item)
{
    for (const NyPluginParameter& parameter : description.parameters)
        parameter.Save(item, false);
    StoreCustom({true, item});
}

void NyPlugin::LoadParameters(const NyStoreContext& context)
{
    for (NyPluginParameter& parameter : description.parameters)
        parameter.Load(context.item, false);
    {
        const NyLockGuard guard(effectLock);
        StoreCustom(context);
    }
    AfterLoading();
}

void NyPlugin::LoadParameters(NyXmlItem& state)
{
    LoadParameters({false, state});
}

void NyPlugin::AfterLoading()
{
    ParametersLoaded();
    ParametersChanged();
    SyncPreviousValues();
}

std::span<NyPluginParameter> NyPlugin::GroupFrom(int first) const
{
    const auto rest = description.parameters.subspan(first);
    const auto next = std::find_if(rest.begin() + 1, rest.end(),
        [](const NyPluginParameter& parameter) { return parameter.Is<NyPluginParameter::Group>(); });
    return rest.first(next - rest.begin());
}

void NyPlugin::SaveParameterGroup(int first, NyXmlItem& item)
{
    for (const NyPluginParameter& parameter : GroupFrom(first))
        parameter.Save(item, true);
}

void NyPlugin::LoadParameterGroup(int first, const NyXmlItem& item)
{
    for (NyPluginParameter& parameter : GroupFrom(first))
        parameter.Load(item, true);
    AfterLoading();
    Notify(ParameterGroupLoaded);
}

void NyPlugin::Randomize(double amount)
{
    for (NyPluginParameter& parameter : description.parameters)
        parameter.Randomize(false, amount);
    if (amount == 1)
        RandomizeGeneratorsFromPresets();
    ParametersChanged();
}

void NyPlugin::RandomizeGeneratorsFromPresets()
{
    for (const NyPluginSpecialParameter& special : description.specialParameters) {
        const int drawn = static_cast<int>(DrawRandom());
        const auto* const record = std::get_if<NyPluginSpecialParameter::SignalGenerator>(&special.object);
        if (record && drawn % std::max(record->randomDivisor, 1) == 0)
            record->generator->presets.RandomizeFromPresets();
    }
}

void NyPlugin::RandomizeGroupsFromPresets()
{
    for (const NyPluginParameter& parameter : description.parameters) {
        if (parameter.groupPresets)
            parameter.groupPresets->RandomizeFromPresets();
    }
}
