#pragma once

#include "core/events/NyEvent.h"

// The editors of modulation, as the parameters that hosts automate see them. All is for the GUI thread.

// Of an envelope or an ADSR.
class NyCurveEditorLink {
public:
    // After a change that this editor did not make.
    virtual void ShowChangedCurve() = 0;

    NyEvent<NyOnNotifyParams> ChangeEvent;

protected:
    ~NyCurveEditorLink() = default;
};

// Of a signal generator.
class NySignalGeneratorEditorLink {
public:
    enum class Window { Advanced, StepSequencer, HarmonicsGenerator };

    // A host has changed settings that this window shows too, if it is open. The output is not computed yet.
    virtual void ShowHostChange(Window window) = 0;

    // What the user has changed.
    NyEvent<NyOnNotifyParams> ValuesChangedEvent; // shape, depths or smoothness
    NyEvent<NyOnNotifyParams> PhaseChangedEvent;
    NyEvent<NyOnNotifyParams> TransformationsChangedEvent;
    NyEvent<NyOnNotifyParams> CustomShapeChangedEvent;
    NyEvent<NyOnNotifyParams> HarmonicsChangedEvent; // the settings that generate them
    // These carry the index of the step or the harmonic.
    NyEvent<NyOnItemParams<int>> StepValueEvent;
    NyEvent<NyOnItemParams<int>> StepTypeEvent;
    NyEvent<NyOnItemParams<int>> ShapeHarmonicLevelEvent;
    NyEvent<NyOnItemParams<int>> ShapeHarmonicPhaseEvent;
    NyEvent<NyOnItemParams<int>> HarmonicLevelEvent;
    NyEvent<NyOnItemParams<int>> HarmonicPhaseEvent;

protected:
    ~NySignalGeneratorEditorLink() = default;
};
