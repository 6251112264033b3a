#include "gui/NyControlSurface.h"

#include "graphics/NyRenderer_NyBitmap.h"
#include "gui/NyStyle.h"
#include "gui/windows/NyTopLevel.h"

bool NyControlSurface::MarkDirty(const NyRect& rect)
{
    return !rect.IsEmpty() && NyRenderer_NyBitmap::AddDirtyRect(*this, rect);
}

NyRect NyControlSurface::PropagateDirty(const NyRect& beneath)
{
    NyRect dirty = NyRect().Unite(std::exchange(pending, {}).rect, beneath);
    if (!IsShown())
        return beingPainted = {};
    const NyRect& clip = control.geometry.clipRect;
    if (GetPicture() && picture.Size() != GetDrawnSize())
        dirty = clip;
    beingPainted = Intersection(dirty, clip);

    NyRect changed = beingPainted;
    NyList<NyRect> ofSiblings;
    for (NyControl* child : control.GetChildren()) {
        const NyRect place = child->GetRectInParent();
        const NyPoint corner{place.left, place.top};
        NyRect covered = Intersection(place, beingPainted);
        for (const NyRect& sibling : ofSiblings)
            covered.Unite(covered, Intersection(place, sibling));

        const NyRect own =
            child->surface->PropagateDirty(covered.MovedBy(NyPoint{} - corner)).MovedBy(corner);
        if (!own.IsEmpty() && Intersection(own, beingPainted) != own) {
            ofSiblings.Append(own);
            changed.Unite(changed, own);
        }
    }
    return changed;
}

void NyControlSurface::RenderDirty()
{
    if (!IsShown())
        return;
    const NyRect rect = Intersection(std::exchange(beingPainted, {}), control.GetLocalRect());
    if (!rect.IsEmpty()) // one that fails does not keep the others from the screen
        GuardEntrance(
            "NyWindowSystem::PaintWindow", [&] { NyRenderer_NyBitmap::RenderControl(*this, rect); });
    for (int i = 0; i < control.GetChildren().Count(); ++i)
        control.GetChildren()[i]->surface->RenderDirty();
    control.PaintedCallbacks.Call(&control);
}

// Of the control alone: a painting gets here only through ancestors that are shown.
bool NyControlSurface::IsShown() const
{
    return control.IsSetVisible() && !control.GetLocalRect().IsEmpty();
}

NyDrawnStyle& NyControlSurface::GetStyle()
{
    return control.GetStyle();
}

NyBitmap* NyControlSurface::GetPicture()
{
    return control.GetControlType() == NyControlType::Empty ? nullptr : &picture;
}

// A damaged skin or description may ask for any size. What has more pixels than the largest screen is cut.
NySize NyControlSurface::GetDrawnSize()
{
    constexpr int MaxWidth = 1 << 14;
    constexpr int MaxPixels = 1 << 25;
    const NySize size = control.GetEffectiveSize();
    const int width = std::min(size.x, MaxWidth);
    return {width, std::min(size.y, MaxPixels / std::max(width, 1))};
}

NyDrawnControl* NyControlSurface::GetParentControl()
{
    return control.IsRoot() ? nullptr : control.GetParent()->surface.get();
}

NyBitmap& NyControlSurface::GetBackBuffer()
{
    return control.TopLevel().backBuffer;
}
