#pragma once

#include "effect/ParameterSpecialBase.h"

// Keeps the editor of a curve and the host in step.
class ParameterCurveBase : public ParameterSpecialBase {
public:
    void EditorCreated() final;
    void UpdateEditor() final;

protected:
    ParameterCurveBase(
        NyPlugin& owningEffect, std::vector<Field> table, const NyRelaxed<NyCurveEditorLink*>& slot);

private:
    bool HasEditor() const final { return editor != nullptr; }

    const NyRelaxed<NyCurveEditorLink*>& editor;
    bool isShowingHostChange = false; // which must not go back to the host
};

// The ten settings of an ADSR, and a number in reserve.
class ParameterADSR final : public ParameterCurveBase {
public:
    ParameterADSR(NyPlugin& owningEffect, const NyPluginSpecialParameter::ADSR& record);

    void Randomize(double amount) override;

private:
    static std::vector<Field> ListFields(NyADSR& adsr, double& reserved);
    bool Write(int local, double plain) override;
    NySynchronizer* GetObjectLock() const override;

    NyADSR& adsr;
    double reserved = 0.5;
};

// Place, curvature and smoothness of an envelope's first five points.
class ParameterEnvelope final : public ParameterCurveBase {
public:
    ParameterEnvelope(NyPlugin& owningEffect, const NyPluginSpecialParameter::Envelope& record);

    bool IsSmoothed(int) const override { return true; }

private:
    enum Property { X, Y, Curvature, Smoothness, PropertyCount };

    static std::vector<Field> ListFields();
    std::optional<double> Read(int local) const override;
    bool Write(int local, double plain) override;
    void MovePoint(int index, double x);

    NyEnvelope& envelope;
};
