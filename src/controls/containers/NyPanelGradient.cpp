#include "controls/containers/NyPanelGradient.h"

namespace {

NyColor GetToneColor(const NyDrawer& drawer, NyPanelGradient::Tone tone)
{
    const NyColor color = drawer.GetStyleColor(tone.color);
    const auto scaled = [&](std::uint8_t channel) {
        return static_cast<int>(std::clamp(channel * tone.brightness, 0.0F, 255.0F));
    };
    return NyColor::FromRGB(scaled(color.red), scaled(color.green), scaled(color.blue), color.alpha);
}

NyColor Opaque(NyColor color)
{
    return NyColor::FromRGB(color.red, color.green, color.blue);
}

} // namespace

NyPanelGradient::NyPanelGradient(NyControl* parent, const NyString& id, const NyContentHandle& shown)
    : NyStatic(parent, id, shown)
{
    SetControlType(NyControlType::NoBackground);
    placing.ratio = {100, 100};
}

void NyPanelGradient::Paint(NyDrawer& drawer)
{
    // Each edge takes its line from what is left for the ground.
    NyRect rest = geometry.fullClientRect;
    const auto drawEdge = [&](const std::optional<Tone>& tone, const NyRect& line) {
        if (tone)
            drawer.FillRectangle(line, GetToneColor(drawer, *tone), NyColorOp::Alphablend);
        return tone ? 1 : 0;
    };
    rest.left += drawEdge(leftEdge, {rest.left, rest.top, rest.left, rest.bottom});
    rest.top += drawEdge(topEdge, {rest.left, rest.top, rest.right, rest.top});
    rest.right -= drawEdge(rightEdge, {rest.right, rest.top, rest.right, rest.bottom});
    rest.bottom -= drawEdge(bottomEdge, {rest.left, rest.bottom, rest.right, rest.bottom});

    drawer.FillRectangleGradient(rest, Opaque(ownTopColor.value_or(GetToneColor(drawer, topTone))),
        Opaque(ownBottomColor.value_or(GetToneColor(drawer, bottomTone))), NyDrawer::Gradient::TopToBottom,
        NyColorOp::Alphablend);
    NyStatic::Paint(drawer);
}

NyStdCursor NyPanelGradient::GetCursorAt(NyPoint local)
{
    return handling.mouseTransparent ? NyStatic::GetCursorAt(local) : NyStdCursor::Link;
}

// The press is not taken: it may still move the window.
bool NyPanelGradient::OnButtonDown(const NySystemEvent& event)
{
    if (event.button == NyMouseButton::Left)
        OnClicked();
    return false;
}

void NyPanelGradient::ShowWhiteOn(NyColor top, NyColor bottom)
{
    ownTopColor = top;
    ownBottomColor = bottom;
    GetContentHandle().Edit().ownTextColor = NyColor::FromRGB(255, 255, 255);
}

NyPanelGradientBlack::NyPanelGradientBlack(
    NyControl* parent, const NyString& id, const NyContentHandle& shown, bool withBorders)
    : NyPanelGradient(parent, id, shown)
{
    ShowWhiteOn(NyColor::FromRGB(64, 64, 64), NyColor::FromRGB(0, 0, 0));
    if (withBorders)
        GetContentHandle().Edit().SetBorder(8, 8);
}

NyPanelGradientRed::NyPanelGradientRed(NyControl* parent, const NyString& id, const NyContentHandle& shown)
    : NyPanelGradient(parent, id, shown)
{
    ShowWhiteOn(NyColor::FromRGB(128, 32, 32), NyColor::FromRGB(64, 0, 0));
    GetContentHandle().Edit().SetBorder(5, 5);
}
