/*
 * Wraps a content to the width of a scroller that has only a vertical bar. The scroller asks
 * GetContainerHeight for the height at the current width, so the text is wrapped anew when the
 * width changes. On request, the constructor also derives a minimal size from the content and the
 * work area.
 */
#include "controls/scrolling/NyViewer.h"

#include "controls/containers/NyStatic.h"
#include "gui/layouts/NyLayoutOccupyBorder.h"

namespace {

// Rounded up, so that the zoom gives at least these pixels again.
NySize ToStyleUnits(const NyControl& control, NySize pixels)
{
    constexpr int Sample = 1000; // what the style makes of it tells the zoom
    // At a zoom that turns 1000 into 1500, 100 pixels become 67 units; 66 would give only 99
    // pixels.
    const auto convert = [](int length, int zoomed) { return (length * Sample + zoomed - 1) / zoomed; };
    return {convert(pixels.x, control.ScaleX(Sample)), convert(pixels.y, control.ScaleY(Sample))};
}

} // namespace

NyViewer::NyViewer(NyControl* parent, const NyString& id, const NyContentHandle& content, bool sizeToContent)
    : NyScroller(parent, id, VerticalBar, NyControlType::Panel)
    , shown(GetContainer().Add<NyStaticMultiLine>("static", content))
{
    AddLayout<NyLayoutOccupyBorder>(10, 10, 10, 10);
    shown.sizing.plastic = true;
    shown.geometry.minClientSize.x = 200;
    GetContainer().SetClientControl(&shown);
    if (sizeToContent)
        geometry.minClientSize = shown.geometry.minClientSize = ComputeSizeFor(content);
}

// In the style's units.
NySize NyViewer::ComputeSizeFor(const NyContentHandle& content)
{
    const NyRect workArea = GetWindowWorkArea();
    // The height is at least 1 because it is a divisor below.
    const NySize limit{workArea.Width() / 2, std::max(workArea.Height() / 2, 1)};
    NyDrawer drawer = shown.CreateDrawer();
    const auto wrapAt = [&](int width) {
        NySize wrapped;
        wrapped.y = content->ComputeHeightForWidth(drawer, width, &wrapped.x);
        return wrapped;
    };

    NySize size = content->ComputeSize(drawer);
    if (size.x > limit.x)
        size = wrapAt(limit.x);
    if (size.y <= limit.y) {
        // Keeps the area but takes the proportions of the limit: 960 by 60 within 960 by 540 gives
        // a width of 320, for a height of about 180.
        const double likeScreen = std::sqrt(static_cast<double>(size.x) * size.y * limit.x / limit.y);
        size = wrapAt(std::max(static_cast<int>(likeScreen), limit.x / 4));
    }
    // Wrapping may have changed both sides, so the limits are applied again; what is higher than
    // the limit is left to the bar.
    size = {std::max(size.x, limit.x / 4), std::min(size.y, limit.y)};
    return ToStyleUnits(*this, size);
}

// A word that is wider than half the screen is broken.
NySize NyViewer::ComputeContentSize()
{
    const NySize needed = NyScroller::ComputeContentSize();
    return {std::min(needed.x, GetWindowWorkArea().Width() / 2), needed.y};
}

int NyViewer::GetContainerHeight(int width)
{
    return shown.ComputePlasticControlSize(NyAxis::Horizontal, width);
}
