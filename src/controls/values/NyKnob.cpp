#include "controls/values/NyKnob.h"

#include "gui/NyStyle.h"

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
    return local.x > GetEffectiveSize().y && geometry.contentRect.Contains(local);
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
    const int middle = (rect.top + rect.bottom) / 2;
    GetShownLabel()->Draw(drawer, {rect.left, rect.top, rect.right, middle});
    GetContent()->Draw(drawer, {rect.left, middle, rect.right, rect.bottom});
}
