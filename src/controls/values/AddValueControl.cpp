/*
 * Adds the control for a value to a panel with its label, where a knob carries the label itself
 * and other kinds get it through AddLabeledControl.
 */
#include "controls/values/AddValueControl.h"

#include "controls/containers/AddLabeledControl.h"
#include "controls/values/NyKnob.h"
#include "controls/values/NyTracker.h"
#include "controls/values/NyValueButton.h"
#include "gui/layouts/NyLayoutGrid.h"

NyControlValue* AddValueControl(NyControl& panel, NyValueControlKind kind, const NyContentHandle& label,
    const NyString& id, NyControlValue::Held value)
{
    if (kind != NyValueControlKind::Knob)
        return AddLabelledValueControl(panel, kind, label, id, std::move(value));

    NyKnob& knob = panel.Add<NyKnob>(id, std::move(value));
    knob.SetLabelContent(label);
    NyLayout& layout = GetFormLayout(panel);
    // Only a grid layout takes the second argument, so other layouts get the knob alone.
    if (auto* const grid = dynamic_cast<NyLayoutGrid*>(&layout))
        grid->Add(knob, 2);
    else
        layout.Add(knob);
    return &knob;
}

NyControlValue* AddLabelledValueControl(NyControl& panel, NyValueControlKind kind,
    const NyContentHandle& label, const NyString& id, NyControlValue::Held value)
{
    NyControlValue* control = nullptr;
    // A knob asked for here becomes a tracker, since the label is added separately.
    if (kind == NyValueControlKind::Tracker || kind == NyValueControlKind::Knob)
        control = &panel.Add<NyTracker>(id, std::move(value));
    else if (kind == NyValueControlKind::ValueButton)
        control = &panel.Add<NyValueButton>(id, std::move(value));
    // A kind not handled above adds nothing to the panel and returns null, which callers have to
    // expect.
    if (control)
        AddLabeledControl(panel, label, *control);
    return control;
}
