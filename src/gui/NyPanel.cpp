/*
 * Sets up panels that take no tab stop and let the mouse through.
 */
#include "gui/NyPanel.h"

NyPanel::NyPanel(NyControl* parent, const NyString& id, bool withBackground)
    : NyControl(parent, id)
{
    handling.tabStop = false;
    handling.mouseTransparent = true;
    SetControlType(withBackground ? NyControlType::Panel : NyControlType::Empty);
    // Comes after the type, by which the style chooses sizes.
    ApplyStyleSize();
}

NyContainer::NyContainer(NyControl* parent, const NyString& id)
    : NyPanel(parent, id, false)
{
    helping.isContainer = true;
}
