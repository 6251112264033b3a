/*
 * Sets up a passive control, without tab stop and transparent to the mouse, that paints an axis
 * into its content rectangle. The renderer has to stay alive as long as the control may paint; a
 * square counts as vertical.
 */
#include "graphs/NyStaticAxis.h"

NyStaticAxis::NyStaticAxis(NyControl* parent, const NyString& id, const NyAxisRenderer* usedRenderer)
    : NyControl(parent, id)
    , renderer(usedRenderer)
{
    SetControlType(NyControlType::Static);
    SetFont(NyStdFont::Small);
    handling.tabStop = false;
    handling.mouseTransparent = true;
    geometry.minClientSize = {12, 12};
    ApplyStyleSize();
}

void NyStaticAxis::Paint(NyDrawer& drawer)
{
    const NyRect rect = GetContentRect();
    if (renderer)
        renderer->Draw(
            drawer, rect, rect.Height() < rect.Width() ? NyAxis::Horizontal : NyAxis::Vertical, settings);
}
