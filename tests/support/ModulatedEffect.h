/*
 * Multiplies the sound by a gain that comes from three modulation sources. ParametersChanged works
 * the gain out from the generator, the ADSR and the envelope, and Process merely applies it. The
 * sources are offered to the outside as special parameters, and StoreCustom saves or loads their
 * state.
 */
#pragma once

#include "effect/NyAudioEffectPlugin.h"
#include "io/xml/NyXmlItem.h"
#include "modulation/NyADSR.h"
#include "modulation/NySignalGenerator.h"

// An effect whose gain follows a signal generator, an ADSR and an envelope, each where it is a quarter of the
// way.
class ModulatedEffect : public NyAudioEffectPlugin {
public:
    using Special = NyPluginSpecialParameter;

    ModulatedEffect()
    {
        envelope.minY = -1;
        envelope.points = {
            {.y = 1, .isXFixed = true}, {.x = 0.5, .y = 1}, {.x = 1, .y = 1, .isLocked = true}};
        description.specialParameters = specials;
    }

    // Only leaves a mark; the gain stays as it is until ParametersChanged runs.
    void ParameterChanged(int) override { parametersChanged = true; }
    void ParametersChanged() override
    {
        generator.Compute();
        // Both locks are held while the sources are read, so that other holders of these locks
        // cannot change them halfway. The generator's lock is taken before that of the ADSR.
        const NyLockGuard generatorGuard(generator.Lock());
        const NyLockGuard adsrGuard(adsr.lock);
        gain = static_cast<float>(generator.ValueAt(0.25) * adsr.sustain * envelope.GetValueAt(0.25));
    }
    void Process(const NyTransport&, float* const* inputs, float* const* outputs, int count) override
    {
        for (int channel = 0; channel < channelCount; ++channel)
            std::transform(inputs[channel], inputs[channel] + count, outputs[channel],
                [&](float x) { return x * gain; });
    }

    // A null effect asks for a new one, whose class a derived test effect can choose through the
    // template argument. OpGetEffect returns the address of the object, and other opcodes go on to
    // Dispatch.
    template <class Effect = ModulatedEffect>
    static std::intptr_t Factory(NyPlugin* effect, int opcode, const NyCallbackArguments& arguments)
    {
        if (!effect)
            effect = new Effect();
        return opcode == OpGetEffect ? reinterpret_cast<std::intptr_t>(effect)
                                     : effect->Dispatch(opcode, arguments);
    }

    NySignalGenerator generator;
    NyADSR adsr;
    NyEnvelope envelope;
    // The entries hold the addresses of the three members above, so an edit through a parameter
    // reaches the very objects that the gain is computed from.
    Special specials[3]{
        {"LFO", Special::SignalGenerator{&generator, true}, "Tremolo", "Band 1", 60},
        {"Note", Special::ADSR{&adsr}},
        {"Curve", Special::Envelope{&envelope}},
    };

private:
    void StoreCustom(const NyStoreContext& context) override
    {
        NyXmlItem& wave = context.item.GetOrAddSubItem("LFO");
        // Done before effectLock is taken, unlike the rest.
        context.isStoring ? generator.Save(wave) : generator.Load(wave);

        const NyLockGuard effectGuard(effectLock);
        envelope.Store({context.isStoring, context.item.GetOrAddSubItem("Curve")});
        const NyLockGuard adsrGuard(adsr.lock);
        context.StoreNumber("Attack", adsr.attack, 0, 10);
        context.StoreNumber("Sustain", adsr.sustain, 0, 1);
        // Follows the new attack and sustain while the lock is still held.
        adsr.Update();
    }

    float gain = 1;
};
