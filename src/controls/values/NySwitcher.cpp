/*
 * Shows a value between two repeating arrow buttons. The buttons and the Up and Down keys go
 * through Step, the wheel through StepValue, and both announce only a reported change. A click on
 * the content or Enter opens the menu of steps, whose choice comes back through ChooseStep in the
 * base class.
 */
#include "controls/values/NySwitcher.h"

#include "controls/buttons/NyRepeaterButton.h"
#include "gui/layouts/NyLayoutSide.h"

namespace {

constexpr char Purpose[] =
    "Switcher is an alternative to tracker or knob controls, but it has only a limited set of values.";
constexpr char UseOfMenu[] =
    "<control>Left mouse button</control> shows a menu with list of all possible values. This function "
    "might be unavailable in certain cases when the number of possible values is too high.";
constexpr char UseOfSteps[] =
    "<control>Up</control> and <control>down</control> arrow keys, <control>buttons</control> in the "
    "control and <control>mouse-wheel</control> increase or decrease the value.";

} // namespace

NySwitcher::NySwitcher(NyControl* parent, const NyString& id, Held shown)
    : NyControlValue(parent, id, std::move(shown))
{
    placing.ratio.y = 0;
    SetControlType(NyControlType::Switcher);
    ApplyStyleSize();
    AddStepButton("Up", NyStdIcon::Right, 1);
    AddStepButton("Down", NyStdIcon::Left, -1);
}

void NySwitcher::AddStepButton(const NyString& id, NyStdIcon icon, int direction)
{
    NyRepeaterButton& button = Add<NyRepeaterButton>(id, NyContentHandle::FromStdIcon(icon));
    button.SetShowBackground(false);
    button.helping.useParentHelp = true;
    // The direction is captured by value, as the lambda runs long after this call has returned.
    button.ClickEvent.Connect(this, [this, direction] { Step(direction); });
    AddLayout<NyLayoutRight>().Add(button);
}

void NySwitcher::Step(int direction)
{
    // Checks for a missing value itself, because it calls the value directly and not through
    // StepValue.
    if (GetValue() && GetValue()->Step(direction, 0))
        Announce();
}

NyStdCursor NySwitcher::GetCursorAt(NyPoint local)
{
    return IsStepped() ? NyStdCursor::Link : NyControlValue::GetCursorAt(local);
}

void NySwitcher::GetHelpText(NyXmlItem& description) const
{
    NyControlValue::GetHelpText(description);
    DescribeUsage(description, "Switcher", Purpose, {UseOfMenu, UseOfSteps});
}

bool NySwitcher::OnButtonUp(const NySystemEvent& event)
{
    if (event.button != NyMouseButton::Left || !IsStepped()
        || !geometry.contentRect.Contains(ToLocal(event.position)))
        return false;
    // The release counts as handled even when menuAllowed is false and no menu appears.
    ShowValueMenu();
    return true;
}

bool NySwitcher::OnWheel(const NySystemEvent& event)
{
    StepValue(event.GetWheelSteps());
    return true;
}

bool NySwitcher::OnKeyDown(const NySystemEvent& event)
{
    // For a value without steps, Enter falls through to the base class.
    if (event.keyCode == NyKey::Enter && IsStepped())
        ShowValueMenu();
    else if (event.keyCode == NyKey::Up || event.keyCode == NyKey::Down)
        Step(event.keyCode == NyKey::Up ? 1 : -1);
    else
        return NyControlValue::OnKeyDown(event);
    return true;
}

bool NySwitcher::OnKeyUp(const NySystemEvent& event)
{
    // Claims the release of Enter under the same condition as its press, so that both go to the
    // same handler.
    return (event.keyCode == NyKey::Enter && IsStepped()) || NyControlValue::OnKeyUp(event);
}
