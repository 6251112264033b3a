#pragma once

#include "modulation/NySignalSettings.h"

class NyObject;
class NySignalGenerator;
class NySignalGeneratorEditorLink;

// What hosts automate of a signal generator, as it was at one moment. For what changes many settings at once:
//
//     const SignalSnapshot before(generator);
//     generator.GenerateHarmonics();
//     before.PostChanges(generator, link, this);
class SignalSnapshot {
public:
    explicit SignalSnapshot(const NySignalGenerator& generator);

    // The events of the link for all that is different now.
    void PostChanges(
        const NySignalGenerator& generator, NySignalGeneratorEditorLink& link, NyObject* sender) const;

private:
    std::array<double, 4> layers;
    decltype(NyStepSequence::values) stepValues;
    decltype(NyStepSequence::types) stepTypes;
    std::array<double, 4> transformations;
    decltype(NySignalOperations::harmonicLevel) shapeHarmonicLevels;
    decltype(NySignalOperations::harmonicPhase) shapeHarmonicPhases;
    std::array<double, 10> harmonicsSettings;
    NySignalHarmonics::Values harmonicLevels;
    NySignalHarmonics::Values harmonicPhases;
};
