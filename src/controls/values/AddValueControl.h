#pragma once

#include "controls/values/NyControlValue.h"

enum class NyValueControlKind { Tracker, Knob, ValueButton };

// Add a row for a value to the form of a panel, as AddLabeledControl does. A knob shows the label itself and
// takes the whole row; the second function makes a tracker in its place. Null for a kind that does not exist.
NyControlValue* AddValueControl(NyControl& panel, NyValueControlKind kind, const NyContentHandle& label,
    const NyString& id, NyControlValue::Held value);
NyControlValue* AddLabelledValueControl(NyControl& panel, NyValueControlKind kind,
    const NyContentHandle& label, const NyString& id, NyControlValue::Held value);
