/*
 * Keeps a position between two limits and shows it as a rounded percentage. SetPosition compares
 * the state before and after a change to decide how much to repaint, while ToRelative supplies the
 * fraction for both the text and the end of the bar.
 */
#include "controls/values/NyProgressBar.h"

#include "core/Rounding.h"
#include "gui/content/NyContentHandle.h"
#include "io/xml/NyAttributeReader.h"

NyProgressBar::NyProgressBar(NyControl* parent, const NyString& id, double lowest, double highest)
    : NyControl(parent, id)
    , minimum(lowest)
    , maximum(highest)
    , position(lowest)
{
    placing.ratio.y = 0;
    handling.tabStop = false;
    handling.mouseTransparent = true;
    SetControlType(NyControlType::ProgressBar);
    ApplyStyleSize();
}

// While the text stays, only the columns between the old end of the bar and the new one are painted again.
void NyProgressBar::SetPosition(double newPosition)
{
    if (newPosition == position)
        return;
    const NySize size = GetEffectiveSize();
    const auto getEnd = [&] {
        // Limited to 0 to 1 so that the end stays inside the control, whatever the position. A
        // width of 201 at half way gives column 100.
        return static_cast<int>((size.x - 1) * std::fmin(std::fmax(GetRelativePosition(), 0), 1));
    };
    const double percentageBefore = GetPercentage();
    const int endBefore = getEnd();
    position = newPosition;
    if (GetPercentage() != percentageBefore)
        return Invalidate();
    // With limits 0 and 100 and a width of 1001, going from 25 to 25.25 keeps the text at 25%, and
    // only columns 250 to 252 are repainted.
    const int end = getEnd();
    InvalidateRect({std::min(end, endBefore), 0, std::max(end, endBefore), size.y - 1});
}

double NyProgressBar::ToRelative(double anyPosition) const
{
    // Equal limits would divide by zero. The result is not limited: 150 between 0 and 100 gives
    // 1.5.
    return minimum == maximum ? 1 : (anyPosition - minimum) / (maximum - minimum);
}

double NyProgressBar::GetPercentage() const
{
    return RoundHalfUp(GetRelativePosition() * 100);
}

void NyProgressBar::Paint(NyDrawer& drawer)
{
    const NyString text = NyString::FromDouble(GetPercentage(), 0) + "%";
    const auto centered = NyContentHandle::FromString(text, NyContentHandle::OneLine | NyTextFlags::Center);
    centered->Draw(drawer, geometry.contentRect);
}

void NyProgressBar::GetHelpText(NyXmlItem& description) const
{
    NyControl::GetHelpText(description);
    DescribeUsage(description, "Progress-bar",
        "Progressbar shows state during a time consuming operation. The operation shall finish when the "
        "percentage reaches 100%.",
        {});
}

void NyProgressBar::LoadFromXml(const NyXmlItem& element)
{
    NyControl::LoadFromXml(element);
    const NyAttributeReader attributes(element);
    attributes.Read("mmin", minimum);
    attributes.Read("mmax", maximum);
    attributes.Read("value", position);
}
