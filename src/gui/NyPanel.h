#pragma once

#include "gui/NyControl.h"

// Holds other controls, on a background of its own or on that of its parent.
class NyPanel : public NyControl {
public:
    explicit NyPanel(NyControl* parent, const NyString& id = {}, bool withBackground = true);
};

// A panel that only groups: nothing is seen of it, and help speaks of its children as if it were not there.
class NyContainer : public NyPanel {
public:
    explicit NyContainer(NyControl* parent, const NyString& id = {});
};
