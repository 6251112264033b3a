#include "controls/values/NyKnob.h"

#include "gui/NyStyle.h"

namespace {

// Within the content: the label has the upper half, and the value stands in the middle of the lower one.
NyRect GetValueRect(const NyRect& content)
{
    return {content.left, (content.top + content.bottom) / 2, content.right, content.bottom};
}

} // namespace

NyKnob::NyKnob(NyControl* parent, const NyString& id, Held shown)
    : NyRotator(parent, id, std::move(shown))
{
    placing.ratio.x = 100;
    SetControlType(NyControlType::Knob);
    ApplyStyleSize();
}

void NyKnob::SetLabelContent(const NyContentHandle& shown)
{
    label = shown;
    OnContentChanged(label);
    label.Edit().textFlags = CenteredLine;
    Invalidate();
}

bool NyKnob::IsInLabelArea(NyPoint local) const
{
    if (!geometry.contentRect.Contains(local))
        return false;
    const int distanceToValue = std::abs(local.y - CenterOf(GetValueRect(geometry.contentRect)).y);
    return local.x > GetEffectiveSize().y
        || distanceToValue <= GetStyle().GetFont(GetStdFont()).LineHeight() / 2;
}

bool NyKnob::OnButtonDown(const NySystemEvent& event)
{
    press = event;
    return NyRotator::OnButtonDown(event);
}

// A press that may become a click on the value turns the knob after all, once the pointer goes up or down.
bool NyKnob::OnPointerMove(const NySystemEvent& event)
{
    constexpr int Unsteadiness = 3;
    if (GetDrag() == Drag::None && IsButtonDown(NyMouseButton::Left) && !event.Holds(NyModifier::Shift)
        && std::abs(event.position.y - press.position.y) > Unsteadiness)
        BeginDrag(Drag::Relative, press);
    return NyRotator::OnPointerMove(event);
}

// Bold, unless the label or the knob has been given a font.
NyContentHandle NyKnob::GetShownLabel() const
{
    NyContentHandle shown = label;
    if (!label->font && GetStdFont() == NyStdFont::Normal)
        shown.Edit().font = NyStdFont::Bold;
    return shown;
}

NySize NyKnob::ComputeContentSize()
{
    Actualise();
    NyDrawer drawer = CreateDrawer();
    const NySize size = LargerOf(NyRotator::ComputeContentSize(), label->ComputeSize(drawer));
    // A style that puts the value beneath the dial lets the content reach beyond the control.
    return {std::max(size.x, GetStyle().RemoveBorders(*this, false, MeasureWidestValue())), size.y};
}

int NyKnob::MeasureWidestValue()
{
    const auto widthAt = [this](double place) {
        return NyTextLayout(GetValue()->GetTextAt(place), GetFont(), NyTextLayout::Unlimited, 0).MaxWidth();
    };
    return GetValue() ? std::max(widthAt(0), widthAt(1)) : 0;
}

void NyKnob::Paint(NyDrawer& drawer)
{
    const NyRect rect = GetContentRect();
    const NyRect valueRect = GetValueRect(rect);
    GetShownLabel()->Draw(drawer, {rect.left, rect.top, rect.right, valueRect.top});
    GetContent()->Draw(drawer, valueRect);
}
