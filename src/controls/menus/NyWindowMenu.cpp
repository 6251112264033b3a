/*
 * Gives a control the window of a popup without caption, and runs such a popup at the pointer. The
 * constructor creates the window without an owner, which is named only when it is shown.
 */
#include "controls/menus/NyWindowMenu.h"

NyWindowMenu::NyWindowMenu(const NyString& id)
    : NyControl(nullptr, id)
{
    CreateMenuWindow(*this, nullptr);
}

NyModalValue NyWindowMenu::ShowModalAtPointer(NyControl* owner)
{
    // Style and size come first, as the move inside the work area depends on them.
    UseStyleOf(owner);
    ComputeMinimalSize();
    MoveWindowInsideWorkArea(GetScreenCursorPosition());
    return ShowModal(owner);
}

void CreateMenuWindow(NyControl& root, NyControl* owner)
{
    root.SetControlType(NyControlType::Menu);
    root.CreateWindow(owner);
    root.SetCaptionType(NyCaptionType::None);
    root.SetCaptionButtons(NyCaptionButtons::Close);

    NyWindowOptions& options = root.WindowOptions();
    options.moveToScreenCenter = false;
    options.autoSaveState = false;
    options.inputWhileInactive = true;
    options.closeOnDeactivate = true;
}
