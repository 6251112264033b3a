#pragma once

#include "controls/containers/NyStatic.h"

// The last layout of a panel. One that has none gets a grid of two columns.
NyLayout& GetFormLayout(NyControl& panel);

// Puts a child of the panel into that layout, behind a new label that is shown and enabled with it. Repeated
// calls build a form. Returns the label, over which F1 explains the control.
NyStatic& AddLabeledControl(NyControl& panel, const NyContentHandle& label, NyControl& control);
