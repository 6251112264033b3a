/*
 * Implements a check box with two or three states and the group that lets one box at a time be on.
 * The state is a number in a bound variable, and Store is the one place that writes it and asks
 * for a redraw. SetCheckState adds the group's rule on top: after a change the group selects that
 * box and turns the others off. The group calls Store directly, so its changes do not come back to
 * it.
 */
#include "controls/buttons/NyCheckBox.h"

#include "gui/NyStyle.h"
#include "gui/windows/NyWindows.h"
#include "io/xml/NyAttributeReader.h"

namespace {

constexpr int StateCount = 3;

// Numbers from variables or files may be out of range: -1 becomes 0 and 7 becomes 2.
NyCheckBoxState ToState(int number)
{
    return static_cast<NyCheckBoxState>(std::clamp(number, 0, StateCount - 1));
}

NyCheckBoxState ReadState(const NyXmlItem& element, const NyString& attribute, NyCheckBoxState whenMissing)
{
    const std::optional<int> number = NyAttributeReader(element).GetInteger(attribute);
    return number ? ToState(*number) : whenMissing;
}

} // namespace

NyCheckBox::NyCheckBox(
    NyControl* parent, const NyString& id, const NyContentHandle& shown, NyValueBinding<int> boundState)
    : NyControlContent(parent, id, shown)
    , state(std::move(boundState))
{
    // The value bound at the start becomes the default. Storing it again corrects a variable
    // outside the range, for example from 7 to 2.
    defaultState = GetCheckState();
    Store(defaultState);
    look.hasStateLook = true;
    placing.ratio.y = 0;
    SetControlType(NyControlType::CheckBox);
    ApplyStyleSize();
}

NyCheckBoxState NyCheckBox::GetCheckState() const
{
    return ToState(state.Get());
}

void NyCheckBox::SetCheckState(NyCheckBoxState newState)
{
    // Selecting also undoes a switch to off: the box that is on in a group turns off in Store and
    // is turned on again by Select. So one box stays on.
    if (Store(newState) && group)
        group->Select(*this);
}

void NyCheckBox::BindCheckState(NyValueBinding<int> boundState)
{
    state = std::move(boundState);
    Invalidate();
    if (group)
        group->Select(*this);
}

// True when that was a change.
bool NyCheckBox::Store(NyCheckBoxState newState)
{
    // Compares the raw number, so a variable out of range counts as changed and gets corrected.
    if (state.Get() == static_cast<int>(newState))
        return false;
    state.Set(static_cast<int>(newState));
    Invalidate();
    return true;
}

void NyCheckBox::Toggle()
{
    // Three states go round: 0, 1, 2, and then (2 + 1) % 3 = 0.
    if (threeState)
        SetCheckState(ToState((static_cast<int>(GetCheckState()) + 1) % StateCount));
    else
        SetChecked(!IsChecked());
    // Posted for clicks and keys, not when code calls SetCheckState.
    PostNotify();
}

const NyBitmap* NyCheckBox::GetStateImage(NyCheckBoxState shown, std::uint8_t& alpha) const
{
    // A value outside the three states would be altered by ToState, and so is found here. Valid
    // ones give no picture and full alpha.
    if (shown != ToState(static_cast<int>(shown)))
        throw NyException("Invalid checkbox state to get image to.");
    alpha = 255;
    return nullptr;
}

// Adds the same width by which AddDecorationSize moves the content to the right; the two must
// agree, or the text would not fit.
NySize NyCheckBox::ComputeContentSize()
{
    return NyControlContent::ComputeContentSize()
        + NySize{GetStyle().GetValue(NyStdValue::CheckBoxIconSize), 0};
}

void NyCheckBox::AddDecorationSize(NyRect& contentRect, NyRect& clientRect)
{
    const int mark = GetStyle().GetValue(NyStdValue::CheckBoxIconSize);
    contentRect.left += mark;
    clientRect.left += mark;
}

void NyCheckBox::LoadFromXml(const NyXmlItem& element)
{
    NyControlContent::LoadFromXml(element);
    NyAttributeReader(element).Read("threestate", threeState);
    // The default is kept for LoadState. It does not change the present state, which stays as it
    // is without a "check" attribute.
    defaultState = ReadState(element, "default", defaultState);
    SetCheckState(ReadState(element, "check", GetCheckState()));
}

bool NyCheckBox::SaveState(NyXmlItem& element) const
{
    NyControlContent::SaveState(element);
    element.SetAttribute("check", static_cast<int>(GetCheckState()));
    return true;
}

void NyCheckBox::LoadState(const NyXmlItem& element)
{
    NyControlContent::LoadState(element);
    // Store is used here because SetCheckState would select the box in its group even when it is
    // loaded as off.
    Store(ReadState(element, "check", defaultState));
    if (group && IsChecked())
        group->Select(*this);
}

bool NyCheckBox::OnButtonDown(const NySystemEvent& event)
{
    if (event.button != NyMouseButton::Left)
        return false;
    // Acts on the press, so unlike a button it does not wait for the release.
    if (HitTest(event.position))
        Toggle();
    return true;
}

bool NyCheckBox::OnKeyDown(const NySystemEvent& event)
{
    if (event.keyCode != NyKey::Enter)
        return NyControlContent::OnKeyDown(event);
    // Enter is taken even when it may not press, so that it does not go on to the base class.
    if (NyWindows::Get().MayEnterPress())
        Toggle();
    return true;
}

bool NyCheckBox::OnKeyUp(const NySystemEvent& event)
{
    return event.keyCode == NyKey::Enter || NyControlContent::OnKeyUp(event);
}

NyCheckBoxWithInfo::NyCheckBoxWithInfo(NyControl* parent, const NyString& id, const NyString& title,
    const NyString& description, NyValueBinding<int> boundState)
    : NyCheckBox(parent, id,
        NyContentHandle::FromSTMLText(FormatText("<b>{0}</b><p>{1}", title, description)),
        std::move(boundState))
{
    GetContentHandle().Edit().alignment = NyAlignment::Left;
}

// Boxes may outlive their group, and would otherwise call Select through a dangling pointer.
// Entries may be empty where a box has gone first.
NyCheckBoxGroup::~NyCheckBoxGroup()
{
    for (const NyWatched<NyCheckBox>& box : boxes) {
        if (box)
            box->group = nullptr;
    }
}

NyCheckBox& NyCheckBoxGroup::Add(NyCheckBox& box)
{
    // The box that was on first wins. When none is on, the new one keeps its state, and the group
    // may be left without a selection.
    if (GetSelected())
        box.Store(NyCheckBoxState::Off);
    boxes.Append(&box);
    box.group = this;
    return box;
}

void NyCheckBoxGroup::Select(NyCheckBox& box)
{
    for (const NyWatched<NyCheckBox>& member : boxes) {
        // Boxes that already have the right state are left alone by Store, so just the changed
        // ones are redrawn.
        if (member)
            member->Store(member.Get() == &box ? NyCheckBoxState::On : NyCheckBoxState::Off);
    }
}

NyCheckBox* NyCheckBoxGroup::GetSelected() const
{
    // Gives the first box that is on, or null when there is none.
    const auto* const on =
        std::ranges::find_if(boxes, [](const auto& box) { return box && box->IsChecked(); });
    return on == boxes.end() ? nullptr : on->Get();
}
