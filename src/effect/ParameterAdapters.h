#pragma once

#include "effect/NyAutomationAdapter.h"
#include "effect/NyPlugin.h"

// Shows one parameter to the host.
class ParameterMainBase : public NyAutomationAdapter {
public:
    ParameterMainBase(NyPluginParameter& shown, const NyString& group);

    double GetValue(int) const override { return parameter.GetNormalised(); }
    double GetDefaultValue(int) const override { return parameter.GetDefaultNormalised(); }
    Type GetType(int) const override;
    NyString GetName(int) const override { return name; }
    NyString GetValueName(int) const override { return parameter.GetText(); }
    NyString GetValueNameFrom01(int, double value) const override { return parameter.GetTextOf(value); }
    double ParseValueName(int, const NyString& text) const override { return parameter.ParseText(text); }
    bool IsSmoothed(int) const override { return parameter.smoothed && parameter.HasRamp(); }
    void SetSmoothing(int, bool isOn) override { parameter.SetSmoothing(isOn); }
    bool IsRandomizable() const override { return parameter.randomizable; }

protected:
    NyPluginParameter& parameter;

private:
    NyString name;
};

// The panel that shows an effect's parameters, as their adapters see it.
class NyParameterPanel {
public:
    virtual void UpdateParameterControl(int index) = 0;
    // A section was switched on or off.
    virtual void UpdateSections() = 0;

protected:
    ~NyParameterPanel() = default;
};

// A parameter that an effect declares: the effect hears of changes, and so does the panel while there is one.
class ParameterBase final : public ParameterMainBase {
public:
    ParameterBase(
        NyPlugin& owningEffect, int index, const NyString& group, NyParameterPanel* const& panelOfEditor);

    void SetValue(int, double value, bool silent) override;
    void Randomize(double amount) override { parameter.Randomize(false, amount); }
    void UpdateEditor() override;

    const int effectIndex;

private:
    NyPlugin& effect;
    NyParameterPanel* const& panel; // null while there is no editor
};

// A parameter that the plug-in itself keeps: whoever wants to know of changes connects to it.
class ParameterBaseCustom final : public ParameterMainBase {
public:
    explicit ParameterBaseCustom(NyPluginParameter& shown)
        : ParameterMainBase(shown, {})
    {
    }

    void SetValue(int, double value, bool silent) override;
    void UpdateEditor() override { ChangeEvent.Post(this); }

    NyEvent<NyOnNotifyParams> ChangeEvent;       // on the GUI thread
    NyCallback<NyOnNotifyParams> ChangeCallback; // at once, on the thread of the change, silent or not
};
