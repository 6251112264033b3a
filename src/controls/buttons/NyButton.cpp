/*
 * Implements push buttons, switches and grouped switches, and the button bars of dialogs. Pointer
 * and Enter each set a held flag on the press and clear it on the release; a release that finds
 * its flag set leads to OnClicked, which switches, notifies, posts the click and may end the modal
 * window. Whether a button is on comes from the group's variable if there is one, otherwise from
 * its own binding. Drawing derives the pressed look from both, the held flags and that state.
 */
#include "controls/buttons/NyButton.h"

#include "gui/layouts/NyLayoutSide.h"
#include "gui/windows/NyWindows.h"
#include "io/xml/NyAttributeReader.h"

namespace {

// Indexed by the value of NyStandardButton, so the rows must keep the order of that enumeration.
// Close ends a dialog just as Cancel does, and Process does not end it.
constexpr struct {
    const char* text;
    NyStdIcon icon;
    NyModalValue modalValue;
} standardButtons[] = {
    {"Ok", NyStdIcon::Ok, NyModalValue::Ok},
    {"Cancel", NyStdIcon::Cancel, NyModalValue::Cancel},
    {"Close", NyStdIcon::Cancel, NyModalValue::Cancel},
    {"Yes", NyStdIcon::Ok, NyModalValue::Yes},
    {"No", NyStdIcon::Cancel, NyModalValue::No},
    {"Process", NyStdIcon::Process, NyModalValue::None},
};

// The finished icon markup goes into the first cell of InfoRow.
constexpr char InfoIcon[] = "<img icon={0} align=center valign=center>";
constexpr char InfoRow[] = "<tr padding=0 cellspaces=0 height=100%>"
                           "<td valign=center width=MaxStdIconSizeX padding=3>{0}</td>"
                           "<td valign=center autosize=1><p><b>{1}</b><p>{2}</td></tr>";

// Of the plate beneath a button without a background.
constexpr int PressedOpacity = 230;
constexpr int PressedAndFocusedOpacity = 180;
constexpr int HoverOpacity = 30;

// Creates the bottom layout and its first button and makes that the default one. The second button
// of the bar stays null.
NyDialogButtonBar CreateBar(NyControl& window, const NyString& id, NyStandardButton kind)
{
    const NyDialogButtonBar bar{&window.AddLayout<NyLayoutBottom>(), &window.Add<NyButton>(id, kind)};
    bar.first->SetDefault();
    bar.layout->Add(*bar.first);
    return bar;
}

} // namespace

NyButton::NyButton(NyControl* parent, const NyString& id, const NyContentHandle& shown)
    : NyControlContent(parent, id)
{
    look.hasStateLook = true;
    handling.decidesClicks = true;
    SetControlType(NyControlType::Button);
    SetContentQuiet(shown);
}

NyButton::NyButton(NyControl* parent, const NyString& id, NyStandardButton kind)
    : NyButton(parent, id)
{
    const auto& standard = standardButtons[static_cast<int>(kind)];
    // The table holds the text to look up, and the button shows its translation.
    const NyString text = Translate(NyString::FromConstant(standard.text));
    SetContent(NyContentHandle::FromStringAndStdIcon(text, standard.icon));
    modalValue = standard.modalValue;
}

// While there is a group, the button's own flag is neither read nor written.
bool NyButton::IsSwitched() const
{
    return group ? group->Get() == switchedValue : switched.Get();
}

void NyButton::SetSwitched(bool on)
{
    if (group) {
        // The group's variable must keep one of the buttons on, so a button that is on can leave
        // only when it is unswitchable.
        if (IsSwitched() && !unswitchable)
            return;
        // With a switched value of 2 and an unswitched one of -1, a variable at 1 becomes 2, and a
        // second call on an unswitchable button makes it -1. The argument plays no part.
        group->Set(IsSwitched() ? unswitchedValue : switchedValue);
        // Starts at the root, as buttons of one group may have different parents.
        InvalidateGroups(GetRoot());
    } else if (on != switched.Get()) {
        switched.Set(on);
        Invalidate();
    }
}

// A group is no more than a variable, so any grouped button of the window may be the one that went off.
void NyButton::InvalidateGroups(NyControl& within)
{
    // Buttons of other groups are redrawn as well, which costs a little but changes nothing.
    if (auto* const button = dynamic_cast<NyButton*>(&within); button && button->group)
        button->Invalidate();
    for (NyControl* child : within.GetChildren())
        InvalidateGroups(*child);
}

void NyButton::BindSwitchedValue(NyValueBinding<bool> flag)
{
    switched = std::move(flag);
    Invalidate();
}

// Leaves the variable as it is; the button just shows what it holds. An empty optional takes the
// button out of its group, and its own flag counts again.
void NyButton::BindGroupValue(std::optional<NyValueBinding<int>> variable)
{
    group = std::move(variable);
    Invalidate();
}

void NyButton::SetSwitchedValue(int value)
{
    switchedValue = value;
    Invalidate();
}

void NyButton::SetUnswitchedValue(int value)
{
    unswitchedValue = value;
    Invalidate();
}

void NyButton::SetSwitchedContent(const NyContentHandle& shown)
{
    // The stored copy is passed on, so that it gets the same alignment as the normal content.
    OnContentChanged(switchedContent.emplace(shown));
    Invalidate();
}

void NyButton::ClearSwitchedContent()
{
    switchedContent.reset();
    Invalidate();
}

void NyButton::SetDefault()
{
    SetFont(NyStdFont::Bold);
    AddRootEventHook();
}

void NyButton::SetShowBackground(bool show)
{
    SetControlType(show ? NyControlType::Button : NyControlType::NoBackground);
}

NyContentHandle NyButton::GetContent() const
{
    return switchedContent && IsSwitched() ? *switchedContent : GetContentHandle();
}

std::uint8_t NyButton::GetStateFlags() const
{
    // The base class's own idea of being clicked is dropped, so that the flag stands just for
    // switched on or held.
    int others = NyControlContent::GetStateFlags() & ~NyStateFlags::Clicked;
    if (GetControlType() == NyControlType::NoBackground && IsFocusedByKeys())
        others |= NyStateFlags::Highlighted; // a flat one has no look of its own for the focus
    return static_cast<std::uint8_t>(IsSwitched() || IsHeld() ? others | NyStateFlags::Clicked : others);
}

void NyButton::DrawBackground(NyDrawer& drawer)
{
    if (GetControlType() != NyControlType::NoBackground) {
        // DrawBackground of a flat button may have set this before the background was turned on.
        look.highlighted = false;
        return NyControlContent::DrawBackground(drawer);
    }
    const std::uint8_t state = GetStateFlags();
    // Set before the early return, or a flat button would keep the highlighted look after its
    // release.
    look.highlighted = (state & NyStateFlags::Clicked) != 0;
    if (!look.highlighted && !(state & NyStateFlags::Highlighted))
        return;
    // A pressed plate is the inverted shape colour, thinner when the button also has the key
    // focus; a hovered one is a faint tint of the shape colour itself.
    const NyColor shape = drawer.GetStyleColor(NyStdColor::Shape);
    const int pressedOpacity = IsFocusedByKeys() ? PressedAndFocusedOpacity : PressedOpacity;
    const NyColor plate =
        look.highlighted ? shape.Inverted().Faded(pressedOpacity) : shape.Faded(HoverOpacity);
    drawer.FillRectangle(GetLocalRect(), plate.Faded(drawer.GetStateAlpha()), NyColorOp::Alphablend);
}

void NyButton::LoadFromXml(const NyXmlItem& element)
{
    NyControlContent::LoadFromXml(element);
    const NyAttributeReader attributes(element);
    attributes.Read("switchable", switchable);
    attributes.Read("unswitchable", unswitchable);
    if (const std::optional<bool> on = attributes.GetFlag("switched"))
        SetSwitched(*on);
    attributes.Read("switchedvalue", switchedValue);
    attributes.Read("unswitchedvalue", unswitchedValue);
    attributes.Read("modalvalue", modalValue);
    if (const std::optional<bool> show = attributes.GetFlag("showbackground"))
        SetShowBackground(*show);
}

// A plain push button has no state worth keeping, so the result is then that of the base class.
bool NyButton::SaveState(NyXmlItem& element) const
{
    const bool hasWritten = NyControlContent::SaveState(element);
    if (!group && !switchable)
        return hasWritten;
    element.SetAttribute("switched", IsSwitched() ? 1 : 0);
    return true;
}

void NyButton::LoadState(const NyXmlItem& element)
{
    NyControlContent::LoadState(element);
    const std::optional<bool> on = NyAttributeReader(element).GetFlag("switched");
    if (!on || *on == IsSwitched())
        return;
    // In a group just the button saved as on is restored. Setting one to off would not hand the
    // group to another button, and the one saved as on sets the variable itself.
    if (group ? *on : switchable)
        SetSwitched(*on);
}

void NyButton::OnClicked(NyPoint point)
{
    if (switchable) {
        // Switching comes first, so that handlers of both events see the new state; ending the
        // modal window comes last.
        SetSwitched(!IsSwitched());
        PostNotify();
    }
    ClickEvent.Post(this, point.x, point.y);
    if (modalValue != NyModalValue::None)
        EndModal(modalValue);
}

void NyButton::OnRelease(NyPoint point)
{
    // Dragging the pointer off the button before the release takes the click back.
    if (HitTest(point))
        OnClicked(point);
}

bool NyButton::OnButtonDown(const NySystemEvent& event)
{
    if (event.button != NyMouseButton::Left)
        return false;
    // Remembered until the release or until LetGo, which runs when the capture or the focus is
    // lost or the button is hidden.
    heldByPointer = true;
    Invalidate();
    OnPress(event.position);
    return true;
}

bool NyButton::OnButtonUp(const NySystemEvent& event)
{
    if (event.button != NyMouseButton::Left)
        return false;
    // The flag is cleared before OnRelease, so a handler no longer finds the button held by the
    // pointer. After LetGo the release does nothing.
    if (std::exchange(heldByPointer, false)) {
        Invalidate();
        OnRelease(event.position);
    }
    return true;
}

bool NyButton::OnKeyDown(const NySystemEvent& event)
{
    return TakeEnter(event) || NyControlContent::OnKeyDown(event);
}

bool NyButton::OnKeyUp(const NySystemEvent& event)
{
    return TakeEnter(event) || NyControlContent::OnKeyUp(event);
}

bool NyButton::OnRootEvent(const NySystemEvent& event)
{
    // A default button hears keys meant for the window, so a hidden or disabled one must let Enter
    // pass.
    return (IsVisible() && IsEnabled() && TakeEnter(event)) || NyControlContent::OnRootEvent(event);
}

// A release without its press clicks nothing: it may belong to the Enter that has opened this window.
bool NyButton::TakeEnter(const NySystemEvent& event)
{
    const bool isDown = event.kind == NySystemEvent::Kind::KeyDown;
    if (event.keyCode != NyKey::Enter || (!isDown && event.kind != NySystemEvent::Kind::KeyUp))
        return false;
    // The press is swallowed without setting the flag, so the release that follows clicks nothing
    // either.
    if (isDown && !NyWindows::Get().MayEnterPress())
        return true;
    // Stops repeated presses while the key stays down, and a release without a press: in both
    // cases the flag already has the new value.
    if (std::exchange(heldByKey, isDown) == isDown)
        return true;
    Invalidate();
    if (isDown)
        OnKeyPress(event.position);
    else
        OnKeyRelease(event.position);
    return true;
}

void NyButton::LetGo()
{
    if (!IsHeld())
        return;
    // Clears both holds, so neither release that may still come can click.
    heldByPointer = heldByKey = false;
    Invalidate();
}

void NyButton::OnContentChanged(NyContentHandle& shown)
{
    // The constructor of a derived class may choose another alignment afterwards, as
    // NyButtonWithInfo does.
    shown.Edit().alignment = NyAlignment::Center;
}

NyDialogButtonBar NyDialogButtonBar::CreateOkCancel(NyControl& window, bool withCancel)
{
    NyDialogButtonBar bar = CreateBar(window, "okbutton", NyStandardButton::Ok);
    bar.first->geometry.minClientSize.y = 20;
    if (withCancel) {
        // Without a cancel button the second pointer of the bar stays null.
        bar.second = &window.Add<NyButton>("cancelbutton", NyStandardButton::Cancel);
        bar.layout->Add(*bar.second);
    }
    return bar;
}

NyDialogButtonBar NyDialogButtonBar::CreateClose(NyControl& window)
{
    return CreateBar(window, "closebutton", NyStandardButton::Close);
}

NyButtonWithInfo::NyButtonWithInfo(NyControl* parent, const NyString& id, const NyString& title,
    const NyString& description, std::optional<NyStdIcon> icon)
    : NyButton(parent, id)
{
    // Without an icon the first cell is still there, only empty, so titles keep the same left
    // edge.
    const NyString iconCell = icon ? FormatText(InfoIcon, GetIdentifier(*icon)) : NyString();
    SetContent(NyContentHandle::FromSTMLText(FormatText(InfoRow, iconCell, title, description)));
    GetContentHandle().Edit().alignment = NyAlignment::Left;
}
