#include "effect/NyAudioEffectPluginHost.h"

NyAudioEffectPluginHost::NyAudioEffectPluginHost(NyPluginFactory effectFactory)
    : factory(effectFactory)
{
    if (factory)
        effect = reinterpret_cast<NyAudioEffectPlugin*>(Ask(NyPlugin::OpGetEffect));
    if (!effect)
        throw NyException("Error creating plugin.");
    Ask(NyPlugin::OpSetHost, this, reinterpret_cast<std::intptr_t>(&OnNotification));
    Ask(NyPlugin::OpHostConnected);
}

NyAudioEffectPluginHost::~NyAudioEffectPluginHost()
{
    Ask(NyPlugin::OpDestroy);
}

std::intptr_t NyAudioEffectPluginHost::OnNotification(
    NyObject* host, int notification, const NyCallbackArguments& arguments)
{
    auto& self = *static_cast<NyAudioEffectPluginHost*>(host);
    const auto& hooks = self.hooks;
    if (notification < 1 || notification >= std::ssize(hooks))
        return -1;
    if (hooks[notification])
        hooks[notification](arguments.GetNumber(0));
    if (notification == NyPlugin::ParametersEnabled)
        self.ParametersEnabledEvent.Post(host);
    if (notification == NyPlugin::ControlsChanged)
        self.ControlsChangedEvent.Post(host, static_cast<int>(arguments.GetNumber(0)));
    return 0;
}
