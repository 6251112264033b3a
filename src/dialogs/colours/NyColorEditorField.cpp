/*
 * Draws a square for two components of the selection and a slider for the third, and turns pointer
 * positions back into levels. GetAxes maps the mode to pointers to members, so painting, rendering
 * and dragging share one code path for the three modes. The selection is the state they have in
 * common: a drag changes it, asks for a repaint and posts a notification, while the setters only
 * repaint. Levels grow upwards and rows downwards, hence the repeated subtraction from Top.
 */
#include "dialogs/colours/NyColorEditorField.h"

#include "graphics/NyDrawer.h"

namespace {

constexpr int Side = 256;
constexpr int Top = Side - 1; // the highest level, and the row of the lowest
constexpr int Gap = 16;
constexpr int SliderWidth = 24;
constexpr int TickLength = 8;
constexpr int MarkerRadius = 4;

// Which component goes along the square, which up the square, and which up the slider.
struct Axes {
    std::uint8_t NyHSV::*x;
    std::uint8_t NyHSV::*y;
    std::uint8_t NyHSV::*slider;
};

Axes GetAxes(NyColorEditorField::Mode mode)
{
    // The rows stand in the order of the Mode enumeration, which is used as the index; a change to
    // one needs the same change to the other.
    constexpr Axes OfModes[] = {
        {&NyHSV::saturation, &NyHSV::value, &NyHSV::hue},
        {&NyHSV::hue, &NyHSV::value, &NyHSV::saturation},
        {&NyHSV::hue, &NyHSV::saturation, &NyHSV::value},
    };
    return OfModes[static_cast<int>(mode)];
}

std::uint8_t ToLevel(int number)
{
    // Clamping lets a drag go on beyond the edge: -5 becomes 0, and 300 becomes 255.
    return static_cast<std::uint8_t>(std::clamp(number, 0, Top));
}

NyColor ToColor(NyHSV hsv)
{
    NyColor color = NyColor::FromRGB(0, 0, 0);
    color.SetHSV(hsv);
    return color;
}

} // namespace

NyColorEditorField::NyColorEditorField(NyControl* parent, const NyString& id)
    : NyControl(parent, id)
    , fieldBitmap({Side, Side})
    , sliderBitmap({SliderWidth, Side})
{
    handling.tabStop = false;
    SetControlType(NyControlType::NoBackground);
}

void NyColorEditorField::SetHSV(NyHSV hsv)
{
    selection = hsv;
    Invalidate();
}

NyColor NyColorEditorField::GetColor() const
{
    return ToColor(selection);
}

void NyColorEditorField::SetColor(NyColor color)
{
    NyHSV hsv = color.GetHSV();
    if (hsv.saturation == 0)
        hsv.hue = selection.hue;
    if (hsv.value == 0)
        hsv.saturation = selection.saturation;
    SetHSV(hsv);
}

void NyColorEditorField::SetMode(Mode newMode)
{
    mode = newMode;
    // The level alone does not say which component it belongs to. Going from hue 128 to saturation
    // 128 would otherwise look unchanged and leave the old square in place.
    renderedLevel.reset();
    Invalidate();
}

NySize NyColorEditorField::ComputeContentSize()
{
    // The second gap leaves room for the tick to the right of the slider, which makes the width
    // 256 + 16 + 24 + 16 = 312.
    return {Side + Gap + SliderWidth + Gap, Side};
}

void NyColorEditorField::Paint(NyDrawer& drawer)
{
    const Axes axes = GetAxes(mode);
    // The square depends on the mode and the slider's level, not on the marker, so a drag within
    // it spares the 65536 conversions. An empty optional differs from every level and forces the
    // first rendering.
    if (std::exchange(renderedLevel, selection.*axes.slider) != selection.*axes.slider)
        RenderFieldBitmap();
    // Rendered at each paint, because for saturation and value its colours depend on the other two
    // components, which a drag in the square changes.
    RenderSliderBitmap();

    const NyRect square = RectAt({GetContentRect().left, GetContentRect().top}, {Side, Side});
    const NyPoint chosen{selection.*axes.x, Top - selection.*axes.y};
    drawer.BitBlt(square, fieldBitmap, {}, 255, NyColorOp::Copy);
    drawer.Circle(NyPoint{square.left, square.top} + chosen, MarkerRadius, GetColor().GetContrastColor(),
        NyColorOp::Alphablend);

    const NyRect slider = RectAt({square.left + Side + Gap, square.top}, {SliderWidth, Side});
    // Level 0 puts the tick on the bottom row and level 255 on the top one.
    const int y = slider.bottom - selection.*axes.slider;
    const NyColor tick = drawer.GetStyleColor(NyStdColor::Shape);
    drawer.BitBlt(slider, sliderBitmap, {}, 255, NyColorOp::Copy);
    drawer.FillRectangle({slider.left - TickLength, y, slider.left - 1, y}, tick, NyColorOp::Alphablend);
    drawer.FillRectangle({slider.right + 1, y, slider.right + TickLength, y}, tick, NyColorOp::Alphablend);
}

bool NyColorEditorField::OnButtonDown(const NySystemEvent& event)
{
    if (event.button != NyMouseButton::Left)
        return false;
    FollowPointer(event.position);
    return true;
}

bool NyColorEditorField::OnPointerMove(const NySystemEvent& event)
{
    if (IsButtonDown(NyMouseButton::Left))
        FollowPointer(event.position);
    return true;
}

void NyColorEditorField::FollowPointer(NyPoint point)
{
    const NyPoint at = ToLocal(point) - NyPoint{GetContentRect().left, GetContentRect().top};
    const Axes axes = GetAxes(mode);
    // The border lies in the middle of the gap, at 256 + 8: x = 263 still sets the square, clamped
    // to 255, and 264 sets the slider. It is decided anew for each position, so a drag can cross
    // from one to the other.
    if (at.x >= Side + Gap / 2) {
        selection.*axes.slider = ToLevel(Top - at.y);
    } else {
        selection.*axes.x = ToLevel(at.x);
        selection.*axes.y = ToLevel(Top - at.y);
    }
    Invalidate();
    PostNotify();
}

void NyColorEditorField::RenderFieldBitmap()
{
    const Axes axes = GetAxes(mode);
    // The slider's component keeps its selected level in this copy; the loops overwrite the other
    // two.
    NyHSV hsv = selection;
    for (int y = 0; y < Side; ++y) {
        NyColor* const row = fieldBitmap.Row(y);
        hsv.*axes.y = ToLevel(Top - y);
        for (int x = 0; x < Side; ++x) {
            hsv.*axes.x = ToLevel(x);
            row[x] = ToColor(hsv);
        }
    }
}

// Hues are shown pure, so that they can be told apart whatever is selected.
void NyColorEditorField::RenderSliderBitmap()
{
    const Axes axes = GetAxes(mode);
    NyHSV hsv = mode == Mode::Hue ? NyHSV{0, Top, Top} : selection;
    for (int y = 0; y < Side; ++y) {
        hsv.*axes.slider = ToLevel(Top - y);
        std::fill_n(sliderBitmap.Row(y), SliderWidth, ToColor(hsv));
    }
}
