#pragma once

#include "gui/NyControl.h"

// A popup that looks like a menu, and holds any controls. It is cancelled when the user turns elsewhere.
class NyWindowMenu : public NyControl {
public:
    explicit NyWindowMenu(const NyString& id);

    // Measures it, and runs it where the pointer is.
    NyModalValue ShowModalAtPointer(NyControl* owner);
};

// Makes such a popup of a root.
void CreateMenuWindow(NyControl& root, NyControl* owner);
