#pragma once

#include "effect/NyAudioEffectPlugin.h"

#include <array>
#include <functional>

// Holds one effect that it makes through its factory, and passes on what the effect reports.
class NyAudioEffectPluginHost final : public NyObject {
public:
    using Hook = std::function<void(std::intptr_t value)>;

    // Throws "Error creating plugin." when the factory gives no effect.
    explicit NyAudioEffectPluginHost(NyPluginFactory effectFactory);
    NyAudioEffectPluginHost(const NyAudioEffectPluginHost&) = delete;
    NyAudioEffectPluginHost& operator=(const NyAudioEffectPluginHost&) = delete;
    ~NyAudioEffectPluginHost() override;

    NyAudioEffectPlugin& Effect() { return *effect; }
    // The hook is called on the thread on which the effect reports.
    void SetHook(NyPlugin::Notification notification, Hook hook) { hooks[notification] = std::move(hook); }

    // The two notifications that concern controls, on the GUI thread.
    NyEvent<NyOnNotifyParams> ParametersEnabledEvent;
    NyEvent<NyOnItemParams<int>> ControlsChangedEvent; // with the index of the parameter; below 0 for all

private:
    static std::intptr_t OnNotification(
        NyObject* host, int notification, const NyCallbackArguments& arguments);
    template <class... Values>
    std::intptr_t Ask(int opcode, Values... values)
    {
        return factory(effect, opcode, NyCallbackArguments(values...));
    }

    NyPluginFactory factory;
    NyAudioEffectPlugin* effect = nullptr; // goes through its factory too
    std::array<Hook, 8> hooks;
};
