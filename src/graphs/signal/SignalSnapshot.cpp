/*
 * Copies a generator's settings so that a later comparison can tell which of them changed.
 * Construct one before an edit and call PostChanges on it afterwards; that takes a second snapshot
 * and posts the link's events for the differences. A setting must be both copied in the
 * constructor and compared in PostChanges to be reported.
 */
#include "graphs/signal/SignalSnapshot.h"

#include "modulation/ModulationEditors.h"
#include "modulation/NySignalGenerator.h"

SignalSnapshot::SignalSnapshot(const NySignalGenerator& generator)
{
    // Held for the whole copy, so that all parts belong to the same moment.
    const NyLockGuard guard(generator.Lock());
    layers = {generator.shape, generator.envelopeDepth, generator.stepDepth, generator.smoothness};
    stepValues = generator.steps.values;
    stepTypes = generator.steps.types;

    const NySignalOperations& operations = generator.operations;
    transformations = {operations.phase, operations.skew, operations.fullSkew, operations.halve};
    shapeHarmonicLevels = operations.harmonicLevel;
    shapeHarmonicPhases = operations.harmonicPhase;

    const NySignalHarmonics& harmonics = generator.harmonics;
    const NySignalHarmonics::PostProcess& post = harmonics.postProcess;
    harmonicsSettings = {harmonics.harmonicity, harmonics.slope, harmonics.fullness,
        harmonics.fundamentalMinimum, harmonics.sampleRatio, post.sharpen, post.noise, post.clean,
        post.compress, post.harmonize};
    harmonicLevels = harmonics.magnitudes;
    harmonicPhases = harmonics.phases;
}

void SignalSnapshot::PostChanges(
    const NySignalGenerator& generator, NySignalGeneratorEditorLink& link, NyObject* sender) const
{
    // The lock is free again once this is built, so the events below are posted without this class
    // holding it.
    const SignalSnapshot now(generator);
    // Reports a group as a whole: if both slope and noise changed, HarmonicsChangedEvent is posted
    // once.
    const auto post = [&](NyEvent<NyOnNotifyParams>& event, auto SignalSnapshot::*part) {
        if (this->*part != now.*part)
            event.Post(sender);
    };
    // Reports by index: if steps 2 and 5 changed, the event is posted twice, with 2 and then 5.
    const auto postEach = [&](NyEvent<NyOnItemParams<int>>& event, auto SignalSnapshot::*part) {
        for (int i = 0; i < std::ssize(now.*part); ++i) {
            if ((this->*part)[i] != (now.*part)[i])
                event.Post(sender, i);
        }
    };
    post(link.ValuesChangedEvent, &SignalSnapshot::layers);
    postEach(link.StepValueEvent, &SignalSnapshot::stepValues);
    postEach(link.StepTypeEvent, &SignalSnapshot::stepTypes);
    post(link.TransformationsChangedEvent, &SignalSnapshot::transformations);
    postEach(link.ShapeHarmonicLevelEvent, &SignalSnapshot::shapeHarmonicLevels);
    postEach(link.ShapeHarmonicPhaseEvent, &SignalSnapshot::shapeHarmonicPhases);
    post(link.HarmonicsChangedEvent, &SignalSnapshot::harmonicsSettings);
    postEach(link.HarmonicLevelEvent, &SignalSnapshot::harmonicLevels);
    postEach(link.HarmonicPhaseEvent, &SignalSnapshot::harmonicPhases);
}
