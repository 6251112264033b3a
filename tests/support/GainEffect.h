/*
 * Serves tests as a plug-in with one gain, and counts how it is used. Factory creates it and
 * passes calls on to it, Process applies the gain, and the remaining methods change its
 * description and then notify the host.
 */
#pragma once

#include "effect/NyAudioEffectPlugin.h"

#include <array>
#include <cmath>

// A small effect: one automated gain.
class GainEffect final : public NyAudioEffectPlugin {
public:
    GainEffect()
    {
        gain.format = "{+0.1} dB";
        gain.isGain = true;
        description.parameters = parameters;
    }

    void Process(const NyTransport&, float* const* inputs, float* const* outputs, int count) override
    {
        longestProcessed = std::max(longestProcessed, count);
        // Decibels become a factor once per block: 20 dB gives 10, 0 dB gives 1 and -20 dB gives
        // 0.1.
        const auto factor = static_cast<float>(std::pow(10, GetDecibels() / 20));
        for (int channel = 0; channel < channelCount; ++channel) {
            for (int i = 0; i < count; ++i)
                outputs[channel][i] = inputs[channel][i] * factor;
        }
    }
    void ParametersChanged() override { ++preparations; }
    void InitGUI() override { ++guiInits; }

    double GetDecibels() const { return gain.As<NyPluginParameter::Float>().value; }
    void SetDecibels(double decibels) { gain.As<NyPluginParameter::Float>().value = decibels; }
    // As an effect does whose parameters come and go.
    void ReplaceParameters(NyList<NyPluginParameter*> changing)
    {
        // The description is filled in before the notice, since a host may read it while it is
        // being notified.
        description.hasChangingParameters = true;
        description.changingParameters = std::move(changing);
        Notify(ParametersReplaced);
    }
    void DropParameters() { Notify(TemporaryParametersGone); }
    void SetLongestBlock(int length)
    {
        description.longestBlock = length;
        Notify(LongestBlockChanged);
    }

    static std::intptr_t Factory(NyPlugin* effect, int opcode, const NyCallbackArguments& arguments)
    {
        // A call without an effect creates one. Nothing here deletes it, so whoever receives the
        // pointer from OpGetEffect has to see to that.
        if (!effect)
            effect = new GainEffect();
        return opcode == OpGetEffect ? reinterpret_cast<std::intptr_t>(effect)
                                     : effect->Dispatch(opcode, arguments);
    }

    // Atomic, so a test may read it while another thread reports changed parameters. The two plain
    // counters below lack that.
    std::atomic<int> preparations{0};
    int guiInits = 0;
    int longestProcessed = 0;

private:
    std::array<NyPluginParameter, 1> parameters{
        NyPluginParameter("Gain", "Gain", {}, NyPluginParameter::Float{-20, 20, 0})};
    NyPluginParameter& gain = parameters[0];
};
