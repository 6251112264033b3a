#include "gui/NyControlSurface.h"
#include "gui/NyStyle.h"
#include "gui/layouts/NyLayout.h"
#include "gui/windows/NyTopLevel.h"

#include <numeric>

// How controls are measured, from the leaves up, and arranged, from the root down.

namespace {

using Sizes = NyLayout::Sizes;

// What a plastic client needs: it keeps the width or the height that is there, whichever adds less.
NySize FitPlasticClient(NyControl& client, NySize inner)
{
    const NySize least = LargerOf(client.geometry.minSize, inner);
    const NySize byHeight{
        std::max(client.ComputePlasticControlSize(NyAxis::Vertical, least.y), inner.x), least.y};
    const NySize byWidth{
        least.x, std::max(client.ComputePlasticControlSize(NyAxis::Horizontal, least.x), inner.y)};
    return byHeight.x + byHeight.y >= byWidth.x + byWidth.y ? byWidth : byHeight;
}

// Makes room between the layouts for the client control and for free children. False when there are none.
bool AddInnerChildren(NyControl& control, Sizes sizes, NySize& inner)
{
    bool isOccupied = false;
    if (NyControl* client = control.GetClientControl(); client && client->IsSetVisible()) {
        if (client->sizing.plastic)
            inner = FitPlasticClient(*client, inner);
        else
            inner = LargerOf(
                inner, sizes == Sizes::Minimal ? client->geometry.minSize : client->GetEffectiveSize());
        inner = inner + client->placing.border + client->placing.border;
        isOccupied = true;
    }
    if (!control.sizing.growToChildren)
        return isOccupied;
    for (const NyControl* child : control.GetChildren()) {
        if (child->IsSetVisible() && !child->placing.layoutPlaced && !child->placing.overlay) {
            inner = LargerOf(inner, child->geometry.position + child->GetEffectiveSize());
            isOccupied = true;
        }
    }
    return isOccupied;
}

// The least size of a control with its borders and its caption.
NySize MeasureOuterSize(NyControl& control, Sizes sizes)
{
    NyLayoutExtents extents;
    for (const auto& layout : control.GetLayouts()) {
        if (sizes == Sizes::Current)
            layout->ComputeCurrent(extents);
        else if (control.sizing.minimalSizeFromLayouts)
            layout->ComputeMinimal(control, extents);
    }
    const NySize asked = control.geometry.minClientSize;
    NySize inner = LargerOf(extents.inner, {control.ScaleX(asked.x), control.ScaleY(asked.y)});
    const NySize fixed =
        AddInnerChildren(control, sizes, inner) ? extents.fixed : extents.GetFixedWithoutMargins();

    const NySize content = control.sizing.plasticAdaptSize ? control.FitPlasticAspect(inner)
        : sizes == Sizes::Minimal                          ? control.ComputeContentSize()
                                                           : control.ComputeLayoutContentSize();

    // Children lie within the inner border, the content within both.
    NyStyle& style = control.GetStyle();
    const NySize client = fixed + LargerOf(inner, content);
    const NySize least = style.GetMinimalClientSize(control);
    return LargerOf(style.ClientToWindowSize(control, client, NyBorderKind::Inner),
        style.ClientToWindowSize(
            control, content == NySize{} ? least : LargerOf(client, least), NyBorderKind::Outer));
}

// Along one axis: where a control starts between two edges, and how long it is.
struct Placement {
    int start;
    int length;
};

Placement Place(int low, int high, int length, int border, bool fills, bool toLow, bool toHigh)
{
    if (fills)
        return {low + border, high - low + 1 - 2 * border};
    if (toLow)
        return {low + border, length};
    return {toHigh ? high - length - border : low + (high - length - low + 1) / 2, length};
}

} // namespace

NySize NyControl::GetEffectiveSize() const
{
    const NySize collapsed = status.collapsed ? geometry.collapsedSize : NySize{};
    return {
        collapsed.x != 0 ? collapsed.x : geometry.size.x, collapsed.y != 0 ? collapsed.y : geometry.size.y};
}

NyRect NyControl::GetContentRect()
{
    NyRect rect = geometry.contentRect;
    GetStyle().AdjustContentRect(*this, rect);
    return rect;
}

NyPoint NyControl::GetPosInParent() const
{
    if (placing.overlay || (placing.layoutPlaced && placing.noScrollOffset))
        return geometry.position;
    const NyPoint scrolled = geometry.position + geometry.scrollOffset;
    if (placing.layoutPlaced || IsRoot())
        return scrolled;
    const NyRect& client = links.parent->geometry.clientRect;
    return scrolled + NyPoint{client.left, client.top};
}

NyPoint NyControl::GetScreenOrigin() const
{
    TopLevel().FetchPosition();
    return GetRoot().geometry.position + geometry.origin;
}

void NyControl::SetSize(NySize newSize)
{
    const NySize oldSize = std::exchange(geometry.size, newSize);
    if (newSize == oldSize)
        return;
    if (IsRoot()) {
        Relayout();
        topLevel->SendBounds();
        if (topLevel->GetSystemWindow())
            OnWindowResized(oldSize, newSize);
    } else if (placing.layoutPlaced) {
        links.parent->UpdateGeometryAll();
        links.parent->Invalidate();
    } else if (IsWindowPrepared()) {
        UpdateGeometryAll();
        links.parent->InvalidateRect(RectAt(GetPosInParent(), LargerOf(oldSize, newSize)));
    }
}

void NyControl::ApplyStyleSize()
{
    geometry.size = GetStyle().GetDefaultSize(*this);
    geometry.minSize = {};
}

void NyControl::ApplyStyleSizes()
{
    if (placing.layoutPlaced && sizing.autoSize)
        geometry.size = GetStyle().GetDefaultSize(*this);
    for (NyControl* child : links.children)
        child->ApplyStyleSizes();
}

void NyControl::Relayout()
{
    if (!IsWindowPrepared())
        return;
    if (IsRoot())
        return PrepareShow();
    if (!IsVisible())
        return UpdateGeometryAll();
    Invalidate();
    UpdateGeometryAll();
    Invalidate(); // more of it may be seen now
}

void NyControl::InvalidateMinimalSize()
{
    if (IsRoot())
        WindowOptions().minimalSizeComputed = false;
    Relayout();
}

int NyControl::ComputePlasticSize(NyAxis, int)
{
    throw NyException::NotImplemented("compute plastic control size");
}

int NyControl::ComputePlasticControlSize(NyAxis given, int extent)
{
    NyStyle& style = GetStyle();
    const bool isHeight = given == NyAxis::Vertical;
    return style.AddBorders(
        *this, !isHeight, ComputePlasticSize(given, style.RemoveBorders(*this, isHeight, extent)));
}

NyFill NyControl::GetFillFlags() const
{
    NyFill fill = links.client && links.client->IsSetVisible() ? links.client->GetFillFlags() : NyFill{};
    for (const auto& layout : links.layouts)
        fill = fill | layout->GetFillFlags();
    return fill;
}

void NyControl::ComputeMinimalSize()
{
    for (int i = 0; i < links.children.Count(); ++i)
        links.children[i]->ComputeMinimalSize();

    NySize least = MeasureOuterSize(*this, Sizes::Minimal);
    if (sizing.autoDetectMinimalSize && sizing.minimalSizeFixed)
        least = geometry.minSize;
    else if (sizing.autoDetectMinimalSize)
        geometry.minSize = least;
    if (placing.ratioFromMinimalSize)
        placing.ratio = geometry.minSize;
    if (!sizing.autoSize || placing.overlay)
        return;

    NySize wanted = sizing.shrinkToMinimalSize ? least : LargerOf(least, geometry.size);
    if (IsRoot() && !WindowOptions().ignoreFillFlags) {
        const NyFill fill = GetFillFlags();
        wanted = {fill.x ? wanted.x : least.x, fill.y ? wanted.y : least.y};
    }
    SetSize(wanted);
}

void NyControl::ComputeOwnMinimalSize()
{
    const NySize least = MeasureOuterSize(*this, Sizes::Current);
    SetSize(LargerOf(least, geometry.size));
    geometry.minSize = least;
}

void NyControl::AdaptSizes()
{
    for (int i = 0; i < links.children.Count(); ++i)
        links.children[i]->AdaptSizes();
    if (sizing.adaptSize)
        ComputeOwnMinimalSize();
}

// The narrowest shape of the content that is as wide for its height as the screen, and fits on it.
NySize NyControl::FitPlasticAspect(NySize atLeast)
{
    sizing.plastic = true;
    const NyRect screen = GetWindowWorkArea();
    const double aspect = static_cast<double>(screen.Width()) / screen.Height() * sizing.plasticAspect;
    int narrow = ComputeContentSize().x;
    int wide = GetStyle().RemoveBorders(*this, false, screen.Width());
    while (narrow < wide) {
        const int width = std::midpoint(narrow, wide);
        if (width < aspect * ComputePlasticSize(NyAxis::Horizontal, width))
            narrow = width + 1;
        else
            wide = width;
    }
    const int height = ComputePlasticSize(NyAxis::Horizontal, wide);
    const NySize shape{ComputePlasticSize(NyAxis::Vertical, height), height};
    sizing.plastic = false;
    return LargerOf(atLeast, shape);
}

void NyControl::PlaceInRectangle(const NyRect& rect)
{
    const auto towards = [this](NyAlignment side) { return HasSide(placing.alignment, side); };
    const NySize own = GetEffectiveSize();
    const Placement x = Place(rect.left, rect.right, own.x, placing.border.x,
        placing.ratio.x != 0 || sizing.plastic, towards(NyAlignment::Left), towards(NyAlignment::Right));
    const Placement y = Place(rect.top, rect.bottom, own.y, placing.border.y,
        placing.ratio.y != 0 || sizing.plastic, towards(NyAlignment::Top), towards(NyAlignment::Bottom));
    geometry.position = {x.start, y.start};
    geometry.size = {x.length, status.collapsed ? geometry.size.y : y.length};
    UpdateAbsolutePosition();
}

void NyControl::UpdateAbsolutePosition()
{
    geometry.origin = IsRoot() ? NyPoint{} : links.parent->geometry.origin + GetPosInParent();
}

void NyControl::UpdateGeometry()
{
    UpdateHelpButton();
    status.knownToStyle = true;
    GetStyle().PrepareControl(*this);
    ArrangeChildren();

    if (IsRoot()) {
        geometry.clipRect = RectAt({}, surface->GetDrawnSize());
        return;
    }
    const NyControlGeometry& outer = links.parent->geometry;
    NyRect seen = outer.clipRect;
    if (!placing.overlay)
        seen = Intersection(seen, placing.layoutPlaced ? outer.fullClientRect : outer.clientRect);
    geometry.clipRect = Intersection(GetLocalRect(), seen.MovedBy(NyPoint{} - GetPosInParent()));
}

void NyControl::ArrangeChildren()
{
    NyStyle& style = GetStyle();
    auto [content, client] = style.ComputeClientRects(*this);
    AddDecorationSize(content, client);
    geometry.contentRect = content;
    geometry.clientRect = geometry.fullClientRect = client;
    UpdateAbsolutePosition();

    for (NyControl* child : links.children) {
        if (child->IsCollapsed())
            child->geometry.collapsedSize = style.GetCollapsedSize(*child);
    }
    for (const auto& layout : links.layouts)
        client = layout->Arrange(client);
    geometry.clientRect = client;
    geometry.contentRect = Intersection(content, client);
    if (links.client)
        links.client->PlaceInRectangle(client);
}

void NyControl::UpdateGeometryAll()
{
    if (!IsWindowPrepared())
        return;
    UpdateGeometry();
    for (int i = 0; i < links.children.Count(); ++i) {
        if (links.children[i]->IsSetVisible())
            links.children[i]->UpdateGeometryAll();
    }
}
