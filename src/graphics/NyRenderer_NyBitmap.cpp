/*
 * Keeps the pictures of controls up to date and copies them to the back buffer of their window.
 * Dirty areas are noted in the control and, if it has no picture, also in the nearest ancestor
 * that has one. Rendering layers the ancestor's picture, the control's background and its content,
 * so the ancestor must be painted already.
 */
#include "graphics/NyRenderer_NyBitmap.h"

#include "core/NyGlobal.h"

namespace {

constexpr NyColor Black = NyColor::FromRGB(0, 0, 0);
constinit NyGlobal<NyBitmap> noPicture;

// The next ancestor with a picture, and where the control lies in it.
struct Backdrop {
    NyDrawnControl* owner;
    NyVector2DT<int> position;
};

// Adds up positions on the way: a control at (5, 5) in a pictureless parent at (10, 20) lies at
// (15, 25). The owner is null when no ancestor has a picture.
Backdrop FindBackdrop(NyDrawnControl& control)
{
    NyVector2DT<int> position = control.GetPositionInParent();
    NyDrawnControl* ancestor = control.GetParentControl();
    while (ancestor && !ancestor->GetPicture()) {
        position = position + ancestor->GetPositionInParent();
        ancestor = ancestor->GetParentControl();
    }
    return {ancestor, position};
}

void DrawBackdrop(NyDrawnControl& control, NyBitmap& picture, const NyRect& rect)
{
    const Backdrop backdrop = FindBackdrop(control);
    if (backdrop.owner)
        NyRasteriser(picture).BitBltCopy(rect, *backdrop.owner->GetPicture(),
            {rect.left + backdrop.position.x, rect.top + backdrop.position.y});
    else if (!control.GetParentControl() && !control.IsWindow())
        NyRasteriser(picture).FillRectangle(rect, Black, NyColorOp::Copy);
}

} // namespace

bool NyRenderer_NyBitmap::AddDirtyRect(NyDrawnControl& control, const NyRect& rect)
{
    if (!control.GetDirtyArea().Add(rect))
        return false;
    if (control.GetPicture())
        return true;

    const Backdrop backdrop = FindBackdrop(control);
    if (backdrop.owner)
        backdrop.owner->GetDirtyArea().Add(
            NyRect().Intersect(rect.MovedBy(backdrop.position), backdrop.owner->GetClipRect()));
    return true;
}

void NyRenderer_NyBitmap::RenderControl(NyDrawnControl& control, const NyRect& rect)
{
    NyBitmap* picture = control.GetPicture();
    if (!picture)
        return;
    // A new size discards the old content, so the picture starts out black.
    if (picture->Size() != control.GetDrawnSize()) {
        picture->Create(control.GetDrawnSize());
        picture->Fill(Black);
    }

    NyDrawer drawer(*picture, control.GetStyle(), &control);
    {
        // Replaces the clip for this scope, so background and content stay within the part being
        // repainted.
        const NyDrawerClipGuard guard(drawer, rect, NyDrawerClipGuard::Replace);
        DrawBackdrop(control, *picture, rect);
        control.DrawBackground(drawer);
        if (!control.IsCollapsed())
            control.Paint(drawer);
    }
    NyRasteriser(control.GetBackBuffer())
        .BitBltCopy(rect.MovedBy(control.GetPositionInWindow()), *picture, {rect.left, rect.top});
}

NyDrawer NyRenderer_NyBitmap::CreateDrawer(NyDrawnControl& control)
{
    NyBitmap* picture = control.GetPicture();
    return NyDrawer(picture ? *picture : *noPicture, control.GetStyle(), &control);
}
