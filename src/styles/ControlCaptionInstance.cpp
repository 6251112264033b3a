/*
 * Keeps a panel with buttons in the caption bar of a control and draws the caption text beside
 * them. The instance is stored in the styleData of the control, and each button description keeps
 * its own button in its styleData likewise. Update places the panel, collects the row of standard
 * and own buttons, and lays it out anew only if it has changed. The text is placed by the geometry
 * of the panel, so Update and the layout have to come before DrawCaptionText. Panel and buttons
 * can be deleted from elsewhere, so watched pointers hold them and are tested before use.
 */
#include "styles/ControlCaptionInstance.h"

#include "controls/buttons/NyButton.h"
#include "gui/NyCaptionButton.h"
#include "gui/NyPanel.h"
#include "gui/layouts/NyLayoutOccupyBorder.h"
#include "gui/layouts/NyLayoutSide.h"
#include "styles/NyTextureSet.h"

namespace {

// The style data of a caption button: its control, which goes with it.
struct SpecialCaptionButtonTag : NyObject {
    explicit SpecialCaptionButtonTag(NyButton& made)
        : button(&made)
    {
    }
    // If the button has already gone, for instance with its panel, the watched pointer is null and
    // the deletion does nothing.
    ~SpecialCaptionButtonTag() override { delete button.Get(); }

    NyWatched<NyButton> button;
};

// A handler may delete the description, and the button with it.
void CaptionButtonClicked(NyButton& button, NyCaptionButton& description)
{
    // The description is brought up to date first, so that the handlers see the new state. After
    // Send neither parameter may be touched.
    if (description.switched.Get() != button.IsSwitched())
        description.switched.Set(button.IsSwitched());
    description.ClickEvent.Send(&button, &description);
}

} // namespace

ControlCaptionInstance::ControlCaptionInstance(NyControl& captioned)
    : control(captioned)
    , panel(&captioned.Add<NyPanel>("CaptionPanel", false))
{
    // The control owns the panel as its child, and this instance only watches it.
    panel->handling.captionPart = true;
    panel->handling.keepOnClear = true;
    panel->placing.overlay = true;
    panel->saving.enableSaveState = false;
    panel->DoubleClickEvent.Connect(this, &ControlCaptionInstance::OnDoubleClick);
}

ControlCaptionInstance* ControlCaptionInstance::Find(const NyControl& control)
{
    // The panel may have gone with all other children.
    auto* instance = dynamic_cast<ControlCaptionInstance*>(control.styleData.get());
    return instance && instance->panel ? instance : nullptr;
}

ControlCaptionInstance& ControlCaptionInstance::Provide(NyControl& control)
{
    // Also replaces data of another type, and an instance whose panel has gone. The second Find
    // succeeds because the constructor has just made a panel.
    if (!Find(control))
        control.styleData = std::make_unique<ControlCaptionInstance>(control);
    return *Find(control);
}

void ControlCaptionInstance::Release(NyControl& control)
{
    if (!control.styleData)
        return;
    // Resetting a description deletes its button. The panel is a child of the control and no part
    // of the instance, so it is deleted separately, while the instance can still tell which one it
    // is.
    for (const auto& description : control.GetCaptionButtonList())
        description->styleData.reset();
    if (const ControlCaptionInstance* instance = Find(control))
        delete instance->panel.Get();
    control.styleData.reset();
}

NyButton* ControlCaptionInstance::FindButtonOf(const NyCaptionButton& description)
{
    // Null as well when the data is of another type or the button has been deleted; AddOwnButton
    // then makes a new one.
    const auto* tag = dynamic_cast<const SpecialCaptionButtonTag*>(description.styleData.get());
    return tag ? tag->button.Get() : nullptr;
}

void ControlCaptionInstance::Update(const NyTextureCaption& caption)
{
    const NyInvalidationSuspender layoutIsRunning(control);
    const NyRect& borders = caption.contentBorders;
    // In a control 300 pixels wide with borders of 4 and 6, the panel starts at 4 and is 290 wide.
    panel->geometry.position = {borders.left, borders.top};
    panel->geometry.size = {control.GetEffectiveSize().x - borders.left - borders.right,
        caption.imageHeight - borders.top - borders.bottom};

    Row row;
    AddStandardButtons(row);
    const auto& descriptions = control.GetCaptionButtonList();
    // The row is filled from the right end inwards, so going backwards shows the descriptions in
    // their own order from left to right.
    for (int i = descriptions.Count() - 1; i >= 0; --i)
        AddOwnButton(row, *descriptions[i], i);
    Arrange(row);
    panel->SetVisible(true);
}

void ControlCaptionInstance::Hide()
{
    const NyInvalidationSuspender layoutIsRunning(control);
    // The buttons stay in the hidden panel, so the next Update can use them again.
    panel->SetVisible(false);
}

void ControlCaptionInstance::AddStandardButtons(Row& row)
{
    // Close, Maximize and Minimize are for windows only, while Collapse and Help can appear on
    // other controls too. The order of the calls is that of the row, which begins at the right.
    const auto wants = [&](int button) { return (control.GetCaptionButtons() & button) != 0; };
    const bool isWindow = control.IsRoot();

    AddStandardButton(row, closeButton, isWindow && wants(NyCaptionButtons::Close), "Close", NyStdIcon::Close,
        &NyControl::RequestClose);
    AddStandardButton(row, maximizeButton,
        isWindow && wants(NyCaptionButtons::Maximize) && control.CanMaximize(), "Maximize",
        NyStdIcon::Maximize, &NyControl::ToggleMaximize);
    AddStandardButton(row, minimizeButton,
        isWindow && wants(NyCaptionButtons::Minimize) && control.CanMinimize(), "Minimize",
        NyStdIcon::Minimize, &NyControl::Minimize);
    AddStandardButton(row, collapseButton, control.saving.collapsable, "Collapse", NyStdIcon::Collapse,
        &NyControl::ToggleCollapsed);
    // The button is returned only when it is new, so the right click is connected once and not
    // again with each Update.
    if (NyButton* made = AddStandardButton(row, helpButton,
            wants(NyCaptionButtons::Help) && !control.helping.useParentHelp, "Help", NyStdIcon::Help,
            &NyControl::OnHelpButtonClick))
        made->RightClickEvent.Connect(&control, &NyControl::OnHelpButtonRightClick);

    // A double click on the panel can maximize the window too, so the state is taken from the
    // control each time and not from the clicks on this button.
    if (maximizeButton) {
        maximizeButton->switchable = true;
        maximizeButton->SetSwitched(control.IsMaximized());
    }
}

// Gives the button when it has just been made.
NyButton* ControlCaptionInstance::AddStandardButton(Row& row, NyWatched<NyButton>& slot, bool isShown,
    const NyString& id, NyStdIcon icon, void (NyControl::*act)())
{
    NyButton* made = nullptr;
    // A button is made when it is first shown, and later only hidden. If it has been deleted
    // meanwhile, the slot is empty and a new one is made.
    if (isShown && !slot) {
        slot = made = &MakeButton(id, NyContentHandle::FromStdIcon(icon), {});
        made->ClickEvent.Connect(&control, act);
    }
    if (slot)
        slot->SetVisible(isShown);
    if (isShown)
        row.push_back({slot.Get(), false});
    return made;
}

void ControlCaptionInstance::AddOwnButton(Row& row, NyCaptionButton& description, int index)
{
    NyButton* button = FindButtonOf(description);
    if (!button) {
        button = &MakeButton(FormatText("Button{0}", index), description.content, description.minClientSize);
        // From here on the button goes with the description: whoever resets this data deletes it.
        description.styleData = std::make_unique<SpecialCaptionButtonTag>(*button);
        // The plain pointer to the button is good whenever this runs, because the button's own
        // events call it.
        const auto clicked = [button, &description] { CaptionButtonClicked(*button, description); };
        button->ClickEvent.Connect(&description, clicked);
        button->RightClickEvent.Connect(&description, clicked);
    } else if (&*button->GetContentHandle() != &*description.content) {
        button->SetContent(description.content);
        button->ComputeOwnMinimalSize();
    }
    // The description may have changed since the last time, so its state is passed on with each
    // Update, to new and old buttons alike.
    button->SetHelp(description.help);
    button->SetVisible(description.visible);
    button->SetEnabled(description.enabled);
    button->switchable = description.switchable;
    if (description.switchable) {
        button->unswitchable = description.unswitchable;
        if (description.showSwitchedContent)
            button->SetSwitchedContent(description.switchedContent);
        else
            button->ClearSwitchedContent();
        button->BindSwitchedValue(description.switched);
    }
    // The first button in the row has nothing to be separated from and gets no gap.
    row.push_back({button, description.separated && !row.empty()});
}

NyButton& ControlCaptionInstance::MakeButton(
    const NyString& id, const NyContentHandle& content, NySize minClientSize)
{
    arranged.clear(); // the new one may lie where one of those did
    NyButton& button = panel->Add<NyButton>(id, content);
    button.SetControlType(NyControlType::CaptionButton);
    button.geometry.minClientSize = minClientSize;
    button.ComputeOwnMinimalSize();
    button.placing.ratio.x = 0;
    button.handling.tabStop = false;
    button.helping.collectsChildHelp = false;
    return button;
}

void ControlCaptionInstance::Arrange(const Row& row)
{
    constexpr int Gap = 8;
    // An unchanged row keeps its layouts. An empty one does not take this way out, because the
    // remembered row is also empty after MakeButton has cleared it, and the panel may still have
    // old layouts then.
    if (row == arranged && !row.empty())
        return;
    panel->ClearLayouts();
    for (const Place& place : row) {
        if (place.isSeparated)
            panel->AddLayout<NyLayoutOccupyBorder>(0, 0, Gap, 0);
        panel->AddLayout<NyLayoutRight>().Add(*place.button);
    }
    arranged = row;
}

void ControlCaptionInstance::OnDoubleClick()
{
    // Collapsing comes first, so a window that can collapse is not maximized by a double click.
    if (control.saving.collapsable)
        control.ToggleCollapsed();
    else if (control.IsRoot() && control.GetCaptionButtons() & NyCaptionButtons::Maximize)
        control.ToggleMaximize();
}

void ControlCaptionInstance::DrawCaptionText(
    NyDrawer& drawer, const NyTextureCaption& caption, NyColor color) const
{
    NyRect beforeButtons = control.GetLocalRect();
    // For a width that is at least that of the bar, PlaceText returns the whole room beside the
    // buttons. Its right end keeps a long text from running over them.
    beforeButtons.right = PlaceText(caption, beforeButtons.Width()).right;
    const NyDrawerClipGuard clip(drawer, beforeButtons, NyDrawerClipGuard::Intersect);
    if (control.HasCaptionContent()) {
        NyContentHandle handle = control.GetCaptionContent();
        NyContentData& content = handle.Edit();
        content.font = caption.font;
        content.ownTextColor = color;
        // PlaceText does the centring, so the content itself is aligned to the left of the place
        // it gets.
        content.alignment = NyAlignment::Left;
        // The content is measured only for centring, because otherwise PlaceText ignores the
        // width. Content replaces the text of the caption.
        return content.Draw(
            drawer, PlaceText(caption, caption.centersText ? content.ComputeSize(drawer).x : 0));
    }
    NyFont& font = drawer.GetFont(caption.font);
    const NyString& text = control.GetCaption();
    drawer.AlignedTextOut(font, PlaceText(caption, font.GetTextWidth(text)), text, NyContentHandle::OneLine,
        color, caption.textOp);
}

// A centred text stands in the middle of the whole bar, unless the buttons are in its way there.
NyRect ControlCaptionInstance::PlaceText(const NyTextureCaption& caption, int width) const
{
    // The rectangles of the panel are relative to it, whereas the text is drawn in the coordinates
    // of the control. The first is the room that the buttons leave, the second the whole bar.
    const NyPoint offset = panel->geometry.position + NyPoint{0, caption.textOffset};
    const NyRect room = panel->geometry.contentRect.MovedBy(offset);
    const NyRect bar = panel->geometry.fullClientRect.MovedBy(offset);
    if (!caption.centersText || width >= bar.Width())
        return room;

    const auto middleOf = [width](const NyRect& rect) {
        // With an odd difference the result is one pixel wider than the text. For a text wider
        // than the rectangle the margin is negative, and the text sticks out on both sides.
        const int margin = (rect.Width() - width) / 2;
        return NyRect{rect.left + margin, rect.top, rect.right - margin, rect.bottom};
    };
    const NyRect middle = middleOf(bar);
    // In a bar of 200 pixels, a text of 100 stands at 50 to 149. If the buttons leave only the
    // first 140, that does not fit, and the text is centred in these at 20 to 119.
    return Intersection(middle, room) == middle ? middle : middleOf(room);
}
