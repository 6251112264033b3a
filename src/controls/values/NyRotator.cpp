/*
 * A relative drag with the left button turns the dial, the right button resets it, and a left
 * click meant for typing opens the text entry on release.
 */
#include "controls/values/NyRotator.h"

NyRotator::NyRotator(NyControl* parent, const NyString& id, Held shown)
    : NyDraggedValue(parent, id, std::move(shown))
{
    placing.ratio = {0, 0};
    SetControlType(NyControlType::Rotator);
    ApplyStyleSize();
}

void NyRotator::GetHelpText(NyXmlItem& description) const
{
    NyDraggedValue::GetHelpText(description);
    DescribeDragging(
        description, "Knob", "Knob is an alternative to trackers, which simulates physical knobs.");
}

bool NyRotator::OnButtonDown(const NySystemEvent& event)
{
    if (event.button == NyMouseButton::Right)
        ResetToDefault();
    else if (event.button == NyMouseButton::Left && !WantsEntry(event))
        BeginDrag(Drag::Relative, event);
    return event.button != NyMouseButton::Middle;
}

bool NyRotator::OnButtonUp(const NySystemEvent& event)
{
    if (event.button != NyMouseButton::Left)
        return false;
    // EndDrag goes first: a release that ends a drag does not open the entry, even over the entry
    // area.
    if (!EndDrag() && WantsEntry(event))
        EnterValueAsText();
    return true;
}
