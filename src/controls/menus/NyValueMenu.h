#pragma once

#include "core/events/NyEvent.h"
#include "gui/windows/NyOwnedWindow.h"

#include <functional>

class NyControl;
class NyMenu;
class NyValue;

// Offers the steps of a value at the pointer. Many steps whose names come in families ("Sine 1", "Sine 2",
// "Saw 1") are shown as buttons, a column for each family; others as a plain menu.
class NyValueMenu : public NyEventTarget {
public:
    NyValueMenu();
    ~NyValueMenu() override;

    // A plain menu stays open when this returns. The function is called only while the owner is there, which
    // keeps this object as a member.
    void Show(NyControl& owner, const NyValue& value, std::function<void(int step)> onChosen);

private:
    NyOwnedWindow<NyMenu> menu;
};
