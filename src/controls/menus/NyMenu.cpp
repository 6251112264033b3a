/*
 * Runs popup menus as list windows linked in a chain, each menu watching its parent and its open
 * submenu. PrepareToOpen resets the result and the links before a menu is shown, so links and
 * forward target are set after it. A choice or a cancel in any submenu goes to the root menu,
 * whose CloseChain records the result and either sends MenuClosed to the forward target or ends
 * the modal loop. The flag isOpen ensures that one opening gives at most one result.
 */
#include "controls/menus/NyMenu.h"

#include "controls/menus/NyWindowMenu.h"
#include "controls/scrolling/NyScrollBar.h"
#include "gui/NyStyle.h"
#include "io/xml/NyAttributeReader.h"

namespace {

constexpr int ArrowMargin = 12;

// Key down and key up share this test, so the list does not see the release of a key whose press
// the menu took.
bool IsMenuKey(int keyCode)
{
    using namespace NyKey;
    constexpr int Keys[] = {Enter, Space, Escape, Left, Right};
    return std::ranges::count(Keys, keyCode) > 0;
}

int DivideUp(int dividend, int divisor)
{
    // Rounds up for a dividend from 0 and a positive divisor: 7 by 3 is (7 + 2) / 3 = 3.
    return (dividend + divisor - 1) / divisor;
}

} // namespace

NyMenu::NyMenu(NyControl* owner, const NyString& id)
    : NyListBox(nullptr, id)
{
    skipDisabledItems = selectOnMove = true;
    savesItems = false;
    minVisibleRows = 1;
    GetScrollBar().SetVisible(false);
    CreateMenuWindow(*this, owner);
    WindowOptions().f1Help = false; // it would be that of a list, and close the menu
    WindowOptions().resizable = {};
    WindowOptions().resizeBorder = 0;
    OnSelectionChange.Connect(this, &NyMenu::OpenSubmenuOfCurrent);
}

NyMenuItem& NyMenu::AddItem(std::unique_ptr<NyMenuItem> item)
{
    return static_cast<NyMenuItem&>(NyListBox::AddItem(std::move(item)));
}

NyMenuItem& NyMenu::AddItem(const NyString& text, NyMenuItem::Icon icon, int value)
{
    return NewItem<NyMenuItem>(text, icon, value);
}

NyMenuItem& NyMenu::AddItem(const NyContentHandle& content, int value)
{
    return NewItem<NyMenuItem>(content, value);
}

void NyMenu::AddSeparator()
{
    NyContentHandle line = NyContentHandle::FromSTMLText("<hline>");
    line.Edit().alignment = NyAlignment::Left;
    NyMenuItem& separator = AddItem(line);
    // Being disabled, the line is ignored by ChooseCurrent.
    separator.enabled = separator.hasCheckBox = false;
}

void NyMenu::LoadItemFromXml(const NyXmlItem& element)
{
    const NyAttributeReader attributes(element);
    NyMenuItem& item = AddItem(element.GetAttribute("text", {}), attributes.GetIdentifier<NyStdIcon>("icon"),
        attributes.GetInteger("id").value_or(0));
    // The submenu loads from this same element, whose nested items become its rows.
    if (element.FindSubItem("item"))
        item.CreateSubmenu().LoadFromXml(element);
}

void NyMenu::LoadState(const NyXmlItem& element)
{
    NyListBox::LoadState(element);
    ResetChecksAndSelection();
}

// ---- Opening and closing

NyModalValue NyMenu::ShowModal(std::optional<NyControl*> owner)
{
    PrepareToOpen(owner, GetScreenCursorPosition());
    // A handler may delete the menu while the modal loop runs, so self is tested before
    // chosenValue is read.
    const NyWatched<> self = this;
    NyListBox::ShowModal(owner);
    return self && chosenValue != NothingChosen ? NyModalValue::Ok : NyModalValue::Cancel;
}

void NyMenu::Show(std::optional<NyControl*> owner)
{
    PrepareToOpen(owner, GetScreenCursorPosition());
    NyListBox::Show(owner);
}

void NyMenu::PopupAt(NyPoint screenPosition, NyControl& owner, NyControl* target)
{
    PrepareToOpen(&owner, screenPosition);
    // This comes after PrepareToOpen, which clears the target.
    forwardTarget = target;
    SetOwner(&owner);
    if (ShowWindow())
        ActivateWindow();
}

void NyMenu::PrepareToOpen(std::optional<NyControl*> owner, NyPoint screenPosition)
{
    if (owner)
        UseStyleOf(*owner);
    SetWindowPosition(screenPosition); // it is measured for the monitor there
    // The size has to be known before the window can be moved to fit into the work area.
    ComputeMinimalSize();
    MoveWindowInsideWorkArea(screenPosition);

    chosenItem = nullptr;
    chosenValue = NothingChosen;
    parentMenu = openSubmenu = {};
    forwardTarget = {};
    isOpen = true;
}

void NyMenu::HideChain()
{
    // Cleared before anything is hidden, so that a deactivation caused by the hiding does not
    // count as a cancel and CloseChain sends no result.
    isOpen = false;
    CloseSubmenu();
    Hide();
}

// A menu does not come back when its owner is shown again.
void NyMenu::OnBecameHidden()
{
    HideChain();
    // The parent may have another submenu open by now, and that link must stay.
    if (parentMenu && parentMenu->openSubmenu.Get() == this)
        parentMenu->openSubmenu = {};
}

void NyMenu::ChooseCurrent()
{
    NyMenuItem* const item = GetCurrentItem<NyMenuItem>();
    if (!item || !item->enabled)
        return;
    // An item with a submenu is not a choice itself; it only opens the submenu.
    if (item->GetSubmenu())
        return OpenSubmenuOfCurrent();
    item->OnChosen.Post(item);
    GetRootMenu().CloseChain(item);
}

void NyMenu::Cancel()
{
    GetRootMenu().CloseChain(nullptr);
}

// Whoever hears of it may delete the menu.
void NyMenu::CloseChain(NyMenuItem* chosen)
{
    // The first choice, cancel or deactivation wins; later ones during the same opening find
    // isOpen false and return.
    if (!std::exchange(isOpen, false))
        return;
    chosenItem = chosen;
    chosenValue = chosen ? chosen->value : NothingChosen;
    CloseSubmenu();

    // The result is stored above and no member is touched after it is sent, since the receiver may
    // have deleted the menu. With a forward target the menu stays visible until that calls
    // HideChain.
    const NyModalValue result = chosen ? NyModalValue::Ok : NyModalValue::Cancel;
    if (forwardTarget)
        forwardTarget->DispatchSystemEvent(
            {.kind = NySystemEvent::Kind::MenuClosed, .other = this, .menuResult = result});
    else
        EndModal(result);
}

void NyMenu::OnWindowDeactivated(const NySystemEvent& event)
{
    // Moving between menus of one chain keeps them open. A null window is in no chain, so it
    // cancels.
    if (isOpen && WindowOptions().closeOnDeactivate && !IsInChain(event.other))
        Cancel();
}

// ---- Submenus

NyMenu& NyMenu::GetRootMenu()
{
    return parentMenu ? parentMenu->GetRootMenu() : *this;
}

bool NyMenu::IsInChain(const NyControl* window)
{
    // Starting at the root finds the menus above this one as well as those below.
    const NyMenu* menu = &GetRootMenu();
    while (menu && menu != window)
        menu = menu->openSubmenu.Get();
    return menu != nullptr;
}

void NyMenu::OpenSubmenuOfCurrent()
{
    const NyMenuItem* const item = GetCurrentItem<NyMenuItem>();
    NyMenu* const submenu = isOpen && item && item->enabled ? item->GetSubmenu() : nullptr;
    // Repeated calls for the same row end here, so the open submenu is not closed and shown again.
    // Two nulls also match.
    if (submenu == openSubmenu.Get())
        return;
    CloseSubmenu();
    // A borrowed submenu may already be one of the menus above. Linking it again would close the
    // chain into a ring, and the walks in GetRootMenu and IsInChain would not end.
    if (!submenu || IsInChain(submenu))
        return;

    const NyPoint besideRow{GetEffectiveSize().x, GetItemRect(GetCurrentIndex()).top};
    submenu->PrepareToOpen(this, GetScreenOrigin() + besideRow);
    // Both links are set before the window is shown, so that a deactivation caused by showing it
    // finds the submenu in the chain.
    submenu->parentMenu = this;
    openSubmenu = submenu;
    submenu->SetOwner(this);
    submenu->ShowWindow();
    ActivateWindow(); // the keys stay here until Right is pressed
}

// It stays in the chain until it is hidden: the focus passes through it when its own submenu goes.
void NyMenu::CloseSubmenu()
{
    if (openSubmenu)
        openSubmenu->HideChain();
}

// ---- Input

void NyMenu::SelectByClick(const NySystemEvent& event, int index)
{
    NyListBox::SelectByClick(event, index);
    if (event.kind == NySystemEvent::Kind::ButtonUp)
        ChooseCurrent();
    else if (event.IsPointer())
        OpenSubmenuOfCurrent(); // also when the item was the current one before
}

bool NyMenu::OnKeyDown(const NySystemEvent& event)
{
    if (!IsMenuKey(event.keyCode))
        return NyListBox::OnKeyDown(event);

    const NyMenuItem* const item = GetCurrentItem<NyMenuItem>();
    if (event.keyCode == NyKey::Enter || event.keyCode == NyKey::Space) {
        ChooseCurrent();
    } else if (event.keyCode == NyKey::Escape) {
        Cancel();
    } else if (event.keyCode == NyKey::Left && parentMenu) {
        // The parent is activated first, while this menu is still in the chain, so the change of
        // window does not cancel the menus.
        parentMenu->ActivateWindow();
        parentMenu->CloseSubmenu();
    } else if (event.keyCode == NyKey::Right && item && item->GetSubmenu()) {
        OpenSubmenuOfCurrent();
        if (openSubmenu)
            openSubmenu->ActivateWindow();
    } else if (GetColumnCount() > 1) {
        // With several columns, a Left or Right that no submenu has used is left to the list.
        NyListBox::OnKeyDown(event);
    } else if (NyControl* const target = GetRootMenu().forwardTarget.Get()) {
        // In a menu bar this lets Left and Right go on to the neighbouring caption.
        ForwardSystemEventTo(*target, event);
    }
    return true;
}

bool NyMenu::OnKeyUp(const NySystemEvent& event)
{
    return IsMenuKey(event.keyCode) || NyListBox::OnKeyUp(event);
}

NyStdCursor NyMenu::GetCursorAt(NyPoint local)
{
    return HitTestItem(local) >= 0 ? NyStdCursor::Link : NyStdCursor::No;
}

// ---- Size and look

// All rows get one height. Where they do not fit the screen, they spread over columns.
NySize NyMenu::ComputeContentSize()
{
    constexpr int RowSpace = 2;
    // This must be known before GetArrowRoom is asked below.
    hasSubmenus = false;
    for (int i = 0; i < GetItemCount(); ++i)
        hasSubmenus |= GetItem(i).GetSubmenu() != nullptr;

    const NyRect workArea = GetWindowWorkArea();
    const int besideContent = GetArrowRoom() + (itemChecks ? GetCheckBoxRoom() : 0);
    NyDrawer drawer = CreateDrawer();
    NySize largest{1, 1};
    for (int i = 0; i < GetItemCount(); ++i) {
        NySize size;
        size.y =
            GetItem(i).GetContent()->ComputeHeightForWidth(drawer, workArea.Width() - besideContent, &size.x);
        largest = LargerOf(largest, size);
    }
    const NySize least = NyListBox::ComputeContentSize();
    itemHeight = std::max(GetItemHeightPixels(), largest.y + RowSpace);
    itemHeightInPixels = true;

    const int cellWidth = largest.x + besideContent + 2 * RowPadding;
    // With 50 items, rows 20 high and a work area 600 high, 30 rows fit, so 2 columns are needed
    // and the menu becomes 25 rows or 500 high. The inner maximum avoids a division by zero when
    // one row is taller than the work area.
    const int needed = DivideUp(GetItemCount(), std::max(1, workArea.Height() / itemHeight));
    // A larger column count set before is kept, but not beyond what the width of the work area
    // holds.
    const int columns =
        std::clamp(std::max(needed, GetColumnCount()), 1, std::max(1, workArea.Width() / cellWidth));
    SetColumnCount(columns);
    return LargerOf(least, {columns * cellWidth, DivideUp(GetItemCount(), columns) * itemHeight});
}

int NyMenu::GetArrowRoom() const
{
    return hasSubmenus ? ArrowMargin + GetStyle().GetIcon(NyStdIcon::Right).Width() : 0;
}

void NyMenu::DrawItemContent(NyDrawer& drawer, const NyRect& rect, int index)
{
    // Rows without a submenu give up the arrow's room too, so the contents of all rows have the
    // same right edge.
    const NyRect rest{rect.left, rect.top, rect.right - GetArrowRoom(), rect.bottom};
    if (GetItem(index).GetSubmenu()) {
        const NyBitmap& arrow = drawer.GetIcon(NyStdIcon::Right);
        drawer.DrawBitmapFitted({rest.right + 1, rect.top, rect.right, rect.bottom}, arrow,
            RectAt({}, {arrow.Width(), arrow.Height()}), 0, 255, NyColorOp::Alphablend);
    }
    NyListBox::DrawItemContent(drawer, rest, index);
}
