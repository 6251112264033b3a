#pragma once

#include "controls/values/NyControlValue.h"

enum class NyValueControlKind { Tracker, Knob, ValueButton };

// Adds a row for a value to the form of a panel, as AddLabeledControl does. A knob gets the label itself,
// which not every style shows, and takes the whole row. Null for a kind that does not exist.
NyControlValue* AddValueControl(NyControl& panel, NyValueControlKind kind, const NyContentHandle& label,
    const NyString& id, NyControlValue::Held value);
// The same, but the label always stands beside the control: in place of a knob it makes a tracker.
NyControlValue* AddLabelledValueControl(NyControl& panel, NyValueControlKind kind,
    const NyContentHandle& label, const NyString& id, NyControlValue::Held value);
