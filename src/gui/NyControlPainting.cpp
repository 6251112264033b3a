#include "graphics/NyRenderer_NyBitmap.h"
#include "gui/NyControlSurface.h"
#include "gui/NyStyle.h"
#include "gui/windows/NyTopLevel.h"

// How a control asks to be painted, and what it paints by itself.

void NyControl::Invalidate()
{
    InvalidateRect(geometry.clipRect);
}

void NyControl::InvalidateRect(const NyRect& localRect)
{
    NyTopLevel& window = TopLevel();
    if (!window.isPrepared || window.options.repaintAll || !IsVisible())
        return;
    const NyRect seen = Intersection(localRect, geometry.clipRect);
    if (surface->MarkDirty(seen))
        window.Invalidate(seen.MovedBy(geometry.origin));
}

void NyControl::Repaint()
{
    Invalidate();
    UpdateWindowNow();
}

void NyControl::UpdateWindowNow()
{
    const NyTopLevel& window = TopLevel();
    if (window.isPrepared && window.IsShown())
        window.GetSystemWindow()->PaintNow();
}

void NyControl::ActualiseAndRelayout()
{
    Actualise();
    Relayout();
}

void NyControl::DrawBackground(NyDrawer& drawer)
{
    if (const NyBitmap* background = IsRoot() ? WindowOptions().backgroundBitmap : nullptr)
        drawer.BitBlt(background->Bounds(), *background, {}, 255, NyColorOp::Copy);
    else
        GetStyle().DrawControl(*this, drawer);
}

NyDrawer NyControl::CreateDrawer()
{
    return NyRenderer_NyBitmap::CreateDrawer(*surface);
}

NyDrawnControl& NyControl::AsDrawn()
{
    return *surface;
}

NyInvalidationSuspender::NyInvalidationSuspender(const NyControl& control)
    : root(&control.GetRoot())
    , wasPrepared(std::exchange(control.TopLevel().isPrepared, false))
{
}

NyInvalidationSuspender::~NyInvalidationSuspender()
{
    if (root && wasPrepared)
        root->TopLevel().isPrepared = true;
}
