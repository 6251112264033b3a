/*
 * Handles a small value field in one of three ways: dragging, a menu of the steps, or cycling
 * through them. The press starts drags and does the work of the right button, while the release
 * does that of a left click, once it is clear that no drag has ended with it. Cycling goes before
 * the menu when both modes are on, and Ctrl suspends it.
 */
#include "controls/values/NyValueButton.h"

#include "controls/values/ValueHelp.h"

namespace {

constexpr char Purpose[] =
    "Value button is an alternative to the tracker and its main advantage is that it is very small. In some "
    "cases the button simply serves as a clickable item and a menu is shown when clicked. However mouse "
    "wheel and other controls still do work.";
constexpr char UseOfEntry[] =
    "<control>Shift + left mouse button</control> or "
    "<control>double-click using left mouse button</control> lets you edit the value as text.";

constexpr int MostStepsForMenuMode = 19;
constexpr int BarOpacity = 50;

} // namespace

NyValueButton::NyValueButton(NyControl* parent, const NyString& id, Held shown)
    : NyDraggedValue(parent, id, std::move(shown))
    , menuMode(IsStepped() && GetValue()->GetStepCount() <= MostStepsForMenuMode)
{
    barAlpha = BarOpacity;
    // In keeping with this, the help below leaves out the line about restoring with Esc.
    restoresOnEscape = false;
    look.hasStateLook = true;
    placing.ratio.y = 0;
    SetControlType(NyControlType::Edit);
    ApplyStyleSize();
}

NyStdCursor NyValueButton::GetCursorAt(NyPoint local)
{
    // A drag with the middle button is possible in both modes, and while it lasts the cursor of
    // the base class is shown.
    const bool isClicked = (menuMode || cycleMode) && GetDrag() == Drag::None;
    return isClicked ? NyStdCursor::Link : NyDraggedValue::GetCursorAt(local);
}

void NyValueButton::GetHelpText(NyXmlItem& description) const
{
    NyDraggedValue::GetHelpText(description);
    DescribeUsage(description, "Value button", Purpose,
        {ValueHelp::Drag, ValueHelp::Default, ValueHelp::Accurate, ValueHelp::Ends,
            textEntryAllowed ? NyString(UseOfEntry) : NyString()});
}

bool NyValueButton::OnButtonDown(const NySystemEvent& event)
{
    if (event.button == NyMouseButton::Right && Cycles(event))
        CycleStep(-1);
    else if (event.button == NyMouseButton::Right)
        ResetToDefault();
    else if (event.button == NyMouseButton::Middle || !(menuMode || cycleMode || WantsEntry(event)))
        BeginDrag(Drag::Relative, event);
    return true;
}

bool NyValueButton::OnButtonUp(const NySystemEvent& event)
{
    // The press has already stepped back or reset the value.
    if (event.button == NyMouseButton::Right)
        return false;
    if (EndDrag() || event.button == NyMouseButton::Middle)
        return true;
    if (Cycles(event))
        CycleStep(1);
    else if (menuMode)
        ShowValueMenu();
    else if (WantsEntry(event))
        EnterValueAsText();
    return true;
}

bool NyValueButton::OnDoubleClick(const NySystemEvent& event)
{
    if (event.button != NyMouseButton::Left || !textEntryAllowed)
        return false;
    EnterValueAsText();
    return true;
}
