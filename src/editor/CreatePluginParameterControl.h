#pragma once

#include "controls/values/AddValueControl.h"

class NyPluginParameter;

// The control that edits a parameter, as a child of the parent; null for a group and for a button. It bears
// the parameter's short name. A switch shows its own name, all others want a label.
//
// All are bound to the parameter, but for the edit of a text: that is copied under a lock.
NyControl* CreatePluginParameterControl(
    NyPluginParameter& parameter, NyControl& parent, NyValueControlKind kind);

// The translated name of the parameter, on one line.
NyContentHandle MakeParameterLabel(const NyPluginParameter& parameter, int alignment = NyTextFlags::Left);
