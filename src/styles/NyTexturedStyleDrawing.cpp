/*
 * Draws the controls and their items with the loaded textures, and tells where the movable parts
 * lie. DrawControl chooses by the control type, which need not agree with the class, so the
 * helpers cast and fall back to zero or to drawing less. State flags select the look of a texture,
 * while plain colours and icons have their alpha scaled by the state. Drawing and mouse handling
 * take their measures from the same texture records, and must go on doing so for clicks to land on
 * what is seen.
 */
#include "controls/buttons/NyCheckBox.h"
#include "controls/scrolling/NyScrollBar.h"
#include "controls/values/NyProgressBar.h"
#include "controls/values/NyTracker.h"
#include "styles/ControlCaptionInstance.h"
#include "styles/NyTexturedStyle.h"

// The operations of NyTexturedStyle that draw controls, and those that tell where their parts were drawn.

namespace {

constexpr NyColorOp Blend = NyColorOp::Alphablend;
constexpr int GripSize = 4;
constexpr int GripOpacity = 180;
constexpr int GapOpacity = 128; // between the dots of a line in a tree

std::uint8_t WithFlag(std::uint8_t state, std::uint8_t flag, bool isSet)
{
    // Both operators work on int, hence the cast back.
    return static_cast<std::uint8_t>(isSet ? state | flag : state & ~flag);
}

// A disabled item looks so in an enabled control too.
std::uint8_t GetItemState(const NyDrawer& drawer, bool isEnabled)
{
    // The flag is only ever taken away: an enabled item in a disabled control keeps the disabled
    // look.
    return isEnabled ? drawer.GetState() : WithFlag(drawer.GetState(), NyStateFlags::Enabled, false);
}

// Any control may be given any type, also one that has no value to show.
double GetNormalisedValue(const NyControl& control)
{
    const auto* valued = dynamic_cast<const NyControlValue*>(&control);
    return valued && valued->GetValue() ? valued->GetValue()->GetNormalised() : 0;
}

NyTextureSlider::Selection GetSelection(const NyControl& control)
{
    // With two values the selection lies between them, as from 0.2 to 0.7. With a single value of
    // 0.7 it runs from 0 to 0.7.
    const auto* valued = dynamic_cast<const NyControlValue*>(&control);
    if (valued && valued->GetValue() && valued->GetMaxValue())
        return {GetNormalisedValue(control), valued->GetMaxValue()->GetNormalised()};
    return {0, GetNormalisedValue(control)};
}

double GetProgress(const NyControl& control)
{
    const auto* bar = dynamic_cast<const NyProgressBar*>(&control);
    return bar ? bar->GetRelativePosition() : 0;
}

bool ShowsValueButton(const NyControl& control)
{
    const auto* tracker = dynamic_cast<const NyTracker*>(&control);
    return tracker && tracker->showValueBox;
}

void DrawSizeGrip(NyDrawer& drawer, const NyRect& window)
{
    // In a window of 100 by 80 the corner is at 98, 78, and the triangle reaches from there to 94,
    // 78 and to 98, 74.
    const NyPoint corner{window.right - 2, window.bottom - 2};
    const NyPointList triangle{corner - NyPoint{GripSize, 0}, corner, corner - NyPoint{0, GripSize}};
    drawer.FillPolygon(triangle, drawer.GetStyleColor(NyStdColor::Shape).Faded(GripOpacity), Blend);
}

} // namespace

void NyTexturedStyle::DrawControl(NyControl& control, NyDrawer& drawer)
{
    const std::uint8_t state = control.GetStateFlags();
    const NyRect rect = control.GetLocalRect();
    switch (const NyControlType type = control.GetControlType()) {
        using enum NyControlType;
    case Window:
        DrawFrame(control, drawer, state);
        // The grip is drawn after the frame, which would otherwise cover it.
        if (control.WindowOptions().resizable != NyFill{})
            DrawSizeGrip(drawer, rect);
        return;
    case CheckBox:
        return DrawCheckBoxControl(control, drawer, state);
    case Tracker:
        return textures->tracker.Draw(drawer, rect, GetSelection(control), ShowsValueButton(control), state);
    case ProgressBar:
        // A progress bar shares the drawing code of the tracker, but its selection starts at 0 and
        // it never shows a value field.
        return textures->progressBar.Draw(drawer, rect, {0, GetProgress(control)}, false, state);
    case Rotator:
        return textures->rotator.DrawAsRotator(drawer, rect, GetNormalisedValue(control), state);
    case Knob:
        return textures->knob.DrawAsKnob(drawer, rect, GetNormalisedValue(control), state);
    case HScrollBar:
    case VScrollBar:
        return DrawScrollBar(control, drawer, state);
    default:
        // A frame goes before a plain background. A type that has neither draws nothing.
        if (textures->GetFrame(type))
            DrawFrame(control, drawer, state);
        else if (const NyTextureElement* background = textures->GetBackground(type))
            background->Draw(drawer, rect, state);
    }
}

void NyTexturedStyle::DrawFrame(NyControl& control, NyDrawer& drawer, std::uint8_t state)
{
    // The frame is used without a test, so only types that have one may come here. The default
    // case of DrawControl asks for it first.
    textures->GetFrame(control.GetControlType())
        ->Draw(drawer, control.GetLocalRect(), control.GetCaptionType(), state);
    const NyTextureCaption* caption = GetCaptionOf(control);
    // Both are needed: PrepareControl leaves a hidden instance behind when a caption goes away,
    // and a control that was not prepared may have a caption record but no instance.
    if (const ControlCaptionInstance* instance = ControlCaptionInstance::Find(control); instance && caption)
        instance->DrawCaptionText(drawer, *caption, InState(caption->textColor, drawer));
}

void NyTexturedStyle::DrawCheckBoxControl(NyControl& control, NyDrawer& drawer, std::uint8_t state)
{
    const auto* box = dynamic_cast<const NyCheckBox*>(&control);
    // A control of this type that is no NyCheckBox gets the image of a check box, and no mark.
    const NyTextureCheck& check = box && box->IsRadioButton() ? textures->radioButton : textures->checkBox;
    const NyRect rect = control.GetLocalRect();
    check.image.Draw(drawer, rect, state);
    if (!box)
        return;

    // The mark has a column at the left edge, as wide as the icon size and as high as the control.
    const NyRect mark{0, 0, GetValue(NyStdValue::CheckBoxIconSize), rect.bottom};
    std::uint8_t alpha = 255;
    // An image that the box brings itself takes the place of the skin's mark.
    if (const NyBitmap* own = box->GetStateImage(box->GetCheckState(), alpha))
        drawer.DrawBitmapFitted(mark, *own, own->Bounds(), 0, alpha, Blend);
    else
        check.GetMark(box->GetCheckState()).DrawFitted(drawer, mark, 0, state);
}

void NyTexturedStyle::DrawScrollBar(NyControl& control, NyDrawer& drawer, std::uint8_t state)
{
    const NyTextureScrollBar& look = GetScrollBarOf(control);
    NyRect rect = control.GetLocalRect();
    look.image.Draw(drawer, rect, state);
    auto* bar = dynamic_cast<NyScrollBar*>(&control);
    if (!bar)
        return;

    // Start and end are measured along the bar, and the thumb fills its whole breadth. From 30 to
    // 50 it covers those columns in a horizontal bar, and those rows in a vertical one.
    const auto [start, end] = bar->ComputeThumb(look.arrowSize, look.locatorSize);
    const bool isHorizontal = control.GetControlType() == NyControlType::HScrollBar;
    look.locator.Draw(
        drawer, isHorizontal ? NyRect{start, 0, end, rect.bottom} : NyRect{0, start, rect.right, end}, state);
}

const NyTextureScrollBar& NyTexturedStyle::GetScrollBarOf(const NyControl& control) const
{
    // Every type other than HScrollBar gets the vertical look.
    return control.GetControlType() == NyControlType::HScrollBar ? textures->hScrollBar
                                                                 : textures->vScrollBar;
}

void NyTexturedStyle::ProcessScrollBarEvent(NyScrollBar& bar, const NySystemEvent& event)
{
    // This must be the arrow size that DrawScrollBar gives to ComputeThumb, or the mouse would
    // meet other parts than those drawn.
    bar.HandleMouse(GetScrollBarOf(bar).arrowSize, event);
}

NyStdCursor NyTexturedStyle::GetScrollBarCursorAt(NyScrollBar& bar, Point point)
{
    return bar.GetPartCursor(GetScrollBarOf(bar).arrowSize, point);
}

void NyTexturedStyle::AdjustContentRect(NyControl& control, NyRect& rect)
{
    const NyControlType type = control.GetControlType();
    const bool isButton = type == NyControlType::Button || type == NyControlType::CaptionButton;
    // Only the content moves while the button is pressed, and it keeps its size.
    if (isButton && control.GetStateFlags() & NyStateFlags::Clicked)
        rect = rect.MovedBy(
            (type == NyControlType::Button ? textures->button : textures->captionButton).contentMove);
}

std::optional<int> NyTexturedStyle::GetValueButtonWidth(const NyControl& tracker) const
{
    if (!ShowsValueButton(tracker))
        return {};
    return textures->tracker.GetValueButtonWidth(tracker.GetEffectiveSize().x);
}

double NyTexturedStyle::GetTrackerValueAt(const NyControl& tracker, int x)
{
    const std::optional<int> field = GetValueButtonWidth(tracker);
    const int border = textures->tracker.borderSize;
    // The track is what remains without the field, one more pixel beside it, and the border at
    // both ends. A width of 201, a field of 40 and borders of 5 leave 201 - 41 - 10 = 150, so x =
    // 80 gives 75 / 150 = 0.5. A point outside the track gives a result below 0 or above 1, as
    // nothing is clamped here. A track without length gives 0, which avoids the division.
    const int length = tracker.GetEffectiveSize().x - (field ? *field + 1 : 0) - 2 * border;
    return length > 0 ? (static_cast<double>(x) - border) / length : 0;
}

NyRect NyTexturedStyle::GetTrackerThumbRect(const NyControl& tracker)
{
    const std::optional<int> field = GetValueButtonWidth(tracker);
    const NyRect whole = tracker.GetLocalRect();
    // The field stands at the right end: 40 wide in a tracker of 201, it starts at 161. The empty
    // rectangle tells ComputeClientRects that there is no field.
    return field ? NyRect{std::max(0, whole.Width() - *field), 0, whole.right, whole.bottom} : NyRect{};
}

NyColor NyTexturedStyle::InState(NyColor color, const NyDrawer& drawer) const
{
    // The colour is a copy, so the one in the skin stays as it was loaded.
    color.alpha = tables.ScaleAlpha(color.alpha, drawer.GetState());
    return color;
}

void NyTexturedStyle::DrawCheckBox(NyControl&, NyDrawer& drawer, NyCheckBoxState check, const NyRect& rect)
{
    const NyBitmap& icon = textures->checkIcons.Get(check);
    // There is one icon for each check state and none for a disabled control, so the state shows
    // in the alpha alone.
    drawer.StretchBlt(
        rect, icon, icon.Bounds(), tables.ScaleAlpha(textures->checkIcons.alpha, drawer.GetState()), Blend);
}

void NyTexturedStyle::DrawItemBackground(
    NyControl& control, NyDrawer& drawer, const NyRect& rect, NyItemState item)
{
    const NyTextureRows& rows =
        control.GetControlType() == NyControlType::Menu ? textures->menuRows : textures->listRows;
    const std::uint8_t state = GetItemState(drawer, item.isEnabled);
    // An item may be both selected and highlighted. The selector is then drawn over the selection.
    if (item.isSelected)
        rows.selectedItem.Draw(drawer, rect, state);
    if (item.isHighlighted)
        rows.selector.Draw(drawer, rect, state);
}

void NyTexturedStyle::DrawTreeExpander(
    NyControl&, NyDrawer& drawer, const NyRect& rect, Point cross, bool isExpanded)
{
    const NyTextureTree& tree = textures->tree;
    const NyColor line = InState(tree.lineColor, drawer);
    const Point center = CenterOf(rect);
    // A box 15 wide gives 15 / 2 - 2 = 5, which keeps the circle clear of the edges.
    const int radius = rect.Width() / 2 - 2;
    drawer.FillCircle(center, radius, InState(tree.fillColor, drawer), Blend);
    drawer.Circle(center, radius, line, Blend);
    drawer.MoveTo({rect.left + tree.crossOffset, cross.y});
    // The further 1 makes both sides equal, as the right edge lies one past the last column. With
    // an offset of 3 in a box from 0 to 15 the stroke goes from 3 to 11.
    drawer.LineTo({rect.right - tree.crossOffset - 1, cross.y}, line, Blend);
    // The horizontal stroke alone is the minus of an open node; a closed one gets the vertical
    // stroke too and shows a plus.
    if (isExpanded)
        return;
    drawer.MoveTo({cross.x, rect.top + tree.crossOffset});
    drawer.LineTo({cross.x, rect.bottom - tree.crossOffset - 1}, line, Blend);
}

void NyTexturedStyle::DrawTreeLine(NyControl&, NyDrawer& drawer, Point from, Point to)
{
    const NyColor dots = InState(textures->tree.lineColor, drawer);
    // The gaps are faded from the colour already scaled by the state, so they grow weaker together
    // with the dots.
    drawer.DottedLine(from, to, dots, dots.Faded(GapOpacity));
}

void NyTexturedStyle::DrawTab(NyControl& control, NyDrawer& drawer, const NyRect& rect, bool isSelected)
{
    textures->tabSet.GetItem(isSelected).Draw(drawer, rect, drawer.GetState());
    // The mark lies over the tab drawn before it, and appears only when the focus came by the
    // keyboard.
    if (isSelected && control.IsFocusedByKeys())
        textures->tabSet.focusMark.Draw(drawer, rect, drawer.GetState());
}

void NyTexturedStyle::DrawMenuBarItem(
    NyControl&, NyDrawer& drawer, const NyRect& rect, bool isSelected, bool isEnabled)
{
    textures->menuBar.GetItem(isSelected).Draw(drawer, rect, GetItemState(drawer, isEnabled));
}

void NyTexturedStyle::DrawSplitter(
    NyControl&, NyDrawer& drawer, const NyRect& rect, bool isVertical, bool isPressed)
{
    const NyTextureElement& bar = isVertical ? textures->splitter.vertical : textures->splitter.horizontal;
    // Whether it is pressed comes from the argument alone. The flag is cleared as well as set, so
    // a pressed control does not make its splitter look pressed.
    bar.Draw(drawer, rect, WithFlag(drawer.GetState(), NyStateFlags::Clicked, isPressed));
}
