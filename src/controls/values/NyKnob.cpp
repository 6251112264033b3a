#include "controls/values/NyKnob.h"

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
    return LargerOf(NyRotator::ComputeContentSize(), label->ComputeSize(drawer));
}

void NyKnob::Paint(NyDrawer& drawer)
{
    const NyRect rect = GetContentRect();
    const int middle = (rect.top + rect.bottom) / 2;
    GetShownLabel()->Draw(drawer, {rect.left, rect.top, rect.right, middle});
    GetContent()->Draw(drawer, {rect.left, middle, rect.right, rect.bottom});
}
