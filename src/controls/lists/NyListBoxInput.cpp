/*
 * Turns presses, releases, pointer moves, the wheel and keys into selection, checks and drags.
 * Presses and moves go through PointAt, which toggles a check box or hands the item to
 * SelectByClick; the wheel and the movement keys reckon a target from the current index and end in
 * SelectByClick too. A drag lives in `drag`: a press arms it, MoveItemsTo marks it as moved and
 * EndItemDrag clears it. Items are read by index without a check, so the handlers first make sure
 * that the list is not empty.
 */
#include "controls/lists/NyListBox.h"

// What a list does for the pointer and the keys.

namespace {

using Kind = NySystemEvent::Kind;

constexpr char DragHelp[] =
    "<control>Left mouse button drag</control> changes the order of items by moving selected item(s).";
constexpr char WheelHelp[] = "<control>Mouse-wheel</control> scrolls the view.";
constexpr char MoveHelp[] = "<control>Arrow keys</control>, <control>page-up</control> and "
                            "<control>page-down</control> move the selection.";
constexpr char CheckHelp[] = "<control>Space</control> checks or unchecks selected item(s).";
constexpr char EndsHelp[] =
    "<control>Home</control> key selects the first item, <control>End</control> selects the last one.";
constexpr char CtrlHelp[] = "<control>Click with Ctrl</control> switches items selection state.";
constexpr char ShiftHelp[] =
    "<control>Click with Shift</control> selects all items from the clicked one to the selected one.";

// Relies on the codes for paging, Home, End and the arrows lying side by side. GetTargetOfKey
// takes whatever it does not name from this range for Left or Right.
bool MovesSelection(int keyCode)
{
    return keyCode >= NyKey::PageUp && keyCode <= NyKey::Down;
}

} // namespace

void NyListBox::GetHelpText(NyXmlItem& description) const
{
    const auto onlyIf = [](bool applies, const NyString& line) { return applies ? line : NyString(); };
    NyControl::GetHelpText(description);
    DescribeUsage(description, multiSelect ? NyString("Multi-selection listbox") : NyString("Listbox"), {},
        {ClickHelp, onlyIf(itemMovable, DragHelp), WheelHelp, MoveHelp, CheckHelp, EndsHelp,
            onlyIf(multiSelect, CtrlHelp), onlyIf(multiSelect, ShiftHelp)});
}

NyStdCursor NyListBox::GetCursorAt(NyPoint local)
{
    const int index = HitTestItem(local);
    // IsOnCheckBox refuses the -1 of an empty list, so the index names an item from here on.
    if (!IsOnCheckBox(index, local))
        return NyControl::GetCursorAt(local);
    return items[index]->enabled ? NyStdCursor::Link : NyStdCursor::No;
}

void NyListBox::SelectByClick(const NySystemEvent& event, int index)
{
    if (event.kind == Kind::ButtonUp || !IsValidIndex(index))
        return;
    if (!multiSelect)
        return SelectItem(index, true);

    const bool keepsOthers = event.Holds(NyModifier::Ctrl);
    // A press on the item that is already current leaves the other selected ones alone, so a drag
    // from it can take them all along.
    if (index != current && !keepsOthers)
        SetAllSelected(false);
    if (event.Holds(NyModifier::Shift)) {
        // The anchor stays where it is, so the next Shift click spans from the same end: with
        // anchor 2, a click on 5 selects 2 to 5, and one on 3 then leaves 2 to 3.
        for (int i = std::min(index, anchor); i <= std::max(index, anchor); ++i)
            items[i]->selected = true;
        current = index;
        Invalidate();
        EnsureVisible(index);
    } else {
        // With Ctrl the item changes its state; without it the item ends up selected in any case.
        SetSelected(index, !(keepsOthers && items[index]->selected));
        SelectItem(index);
        anchor = index;
    }
    // The calls above do not ask for an event, so a click that changes many items is told only
    // once.
    OnSelectionChange.Post(this);
}

// The room beside the items gets two presses instead.
bool NyListBox::PreprocessSystemEvent(NyControl* child, const NySystemEvent& event)
{
    const NyPoint local = ToLocal(event.position);
    // HitTestItem gives the nearest item even for a point beside it, so only the rectangle shows
    // whether the item was really hit.
    return (event.kind == Kind::DoubleClick && !child && !GetItemRect(HitTestItem(local)).Contains(local))
        || NyRowControl::PreprocessSystemEvent(child, event);
}

bool NyListBox::OnButtonDown(const NySystemEvent& event)
{
    if (items.IsEmpty() || event.button != NyMouseButton::Left)
        return false;
    // Has to come before PointAt, which takes the drag back when the press lands on a check box. A
    // press outside the client area arms none.
    drag = GetClientRect().Contains(ToLocal(event.position)) ? Drag::Pressed : Drag::None;
    PointAt(event);
    return true;
}

void NyListBox::PointAt(const NySystemEvent& event)
{
    const NyPoint local = ToLocal(event.position);
    if (!GetClientRect().Contains(local))
        return;
    const int index = HitTestItem(local);
    // Only a press toggles. A pointer that selects as it moves just selects the item when it
    // passes over the box.
    if (event.kind == Kind::ButtonDown && IsOnCheckBox(index, local)) {
        drag = Drag::None;
        ToggleCheck(index, true);
    } else if (items[index]->enabled || !skipDisabledItems) {
        SelectByClick(event, index);
    }
}

bool NyListBox::OnPointerMove(const NySystemEvent& event)
{
    if (items.IsEmpty())
        return false;
    if (selectOnMove)
        PointAt(event);
    else if (itemMovable && drag != Drag::None)
        MoveItemsTo(HitTestItem(ToLocal(event.position)));
    return true;
}

// Moves the dragged items by as many places as the pointer is away from the current one. The index
// must name an item, as HitTestItem ensures for a list that is not empty.
void NyListBox::MoveItemsTo(int index)
{
    const int distance = index - current;
    if (distance == 0)
        return;
    if (multiSelect) {
        // The foremost goes first, so that none passes another. They gather at the end of the list.
        const int back = distance < 0 ? 1 : -1;
        int limit = distance < 0 ? 0 : items.Count() - 1;
        // With 1 and 2 selected out of five items and a drag from 2 to 4, item 2 goes to 4 and the
        // limit drops to 3, where item 1 follows. Each move shifts only places that the loop has
        // passed, so `from` stays right.
        for (int from = limit; IsValidIndex(from); from += back) {
            if (!items[from]->selected)
                continue;
            const int to = distance < 0 ? std::max(from + distance, limit) : std::min(from + distance, limit);
            items.Move(from, to);
            limit = to + back;
        }
    } else {
        items.Move(current, index);
    }
    // The next move is measured from here, so nothing happens until the pointer reaches another
    // item.
    current = anchor = index;
    drag = Drag::Moved;
    // Measured heights are kept by index and no longer fit the new order; this drops them before
    // the view is scrolled.
    Actualise();
    EnsureVisible(current);
    OnItemMove.Post(this);
}

void NyListBox::EndItemDrag()
{
    // The state is cleared before the event goes out, so a release followed by a loss of capture
    // reports the end once.
    if (std::exchange(drag, Drag::None) == Drag::Moved)
        OnItemMoveEnd.Post(this);
}

bool NyListBox::OnButtonUp(const NySystemEvent& event)
{
    if (event.button != NyMouseButton::Left)
        return false;
    EndItemDrag();
    const NyPoint local = ToLocal(event.position);
    if (items.IsEmpty() || !GetClientRect().Contains(local))
        return false;
    // SelectByClick does nothing for a release in this class; the call is there for classes that
    // override it.
    if (HitTestItem(local) == current)
        SelectByClick(event, current);
    return true;
}

bool NyListBox::OnWheel(const NySystemEvent& event)
{
    if (items.IsEmpty())
        return false;
    // When the bar does not take the wheel, the selection moves by rows instead: in 3 columns of
    // fixed height, one positive step goes from 4 to 1. SelectByClick ignores a target outside the
    // list.
    if (!selectOnMove && !ScrollByWheel(event))
        SelectByClick(event, current - event.GetWheelSteps() * GetRowStep());
    return true;
}

bool NyListBox::OnKeyDown(const NySystemEvent& event)
{
    if (items.IsEmpty())
        return NyControl::OnKeyDown(event);
    if (event.keyCode == NyKey::Enter && OnEnter())
        return true;
    if (event.keyCode == NyKey::Space && ShowsCheckBox(*items[current])) {
        ToggleCheck(current, true);
        return true;
    }
    if (event.keyCode == 'A' && multiSelect && event.Holds(NyModifier::Ctrl)) {
        SetAllSelected(true, true);
        return true;
    }
    if (!MovesSelection(event.keyCode))
        return NyControl::OnKeyDown(event);

    // Home and End look inwards for an item that can be had; the other keys go on in their direction.
    int target = GetTargetOfKey(event.keyCode);
    // The target of End is usually greater than the current index, yet its search has to run
    // backwards; hence the exception.
    const bool isForward = event.keyCode == NyKey::Home || (event.keyCode != NyKey::End && target > current);
    const int step = event.keyCode == NyKey::Left || event.keyCode == NyKey::Right ? 1 : GetRowStep();
    // With 4 disabled, Down in a single column goes from 3 to 5. If the search runs out of the
    // list, the target stays invalid and the selection does not change.
    while (skipDisabledItems && IsValidIndex(target) && !items[target]->enabled)
        target += isForward ? step : -step;
    SelectByClick(event, target);
    // EnsureVisible clamps its index, so without this check a target outside the list would scroll
    // to one of its ends.
    if (IsValidIndex(target))
        EnsureVisible(target); // also when it was the current one before
    return true;
}

// False when there is nothing to select or check and the event reports no handling; OnKeyDown then
// passes Enter on to NyControl.
bool NyListBox::OnEnter()
{
    if (multiSelect)
        SetSelected(current, !items[current]->selected, true);
    else if (ShowsCheckBox(*items[current]))
        ToggleCheck(current, true);
    else
        return OnItemActivate.Post(this);
    return true;
}

// It may lie outside the list.
int NyListBox::GetTargetOfKey(int keyCode)
{
    switch (keyCode) {
    case NyKey::PageUp:
        return current - view.visible;
    case NyKey::PageDown:
        return current + view.visible;
    case NyKey::Home:
        return 0;
    case NyKey::End:
        return items.Count() - 1;
    case NyKey::Up:
        return current - GetRowStep();
    case NyKey::Down:
        return current + GetRowStep();
    default:
        return GetNeighborInRow(keyCode == NyKey::Left ? -1 : 1);
    }
}

int NyListBox::GetNeighborInRow(int direction)
{
    // Names no item, so Left and Right change nothing in a single column.
    if (view.columns == 1)
        return -1;
    if (HasFixedHeight())
        return current + direction;

    const NyRect cell = GetItemRect(current);
    // The cell's column follows from its left edge: at 100 pixels with columns 100 wide it is
    // column 1, and Right asks for 2.
    const int column = (cell.left - GetClientRect().left) / view.columnWidth + direction;
    // Past the edge of the view the key goes to the first or last item in it, or at least one item
    // further if the current one already lies there: with 10 first and current, Left gives 9.
    if (column < 0)
        return std::min(view.first, current - 1);
    if (column == view.columns)
        return std::max(view.first + view.visible - 1, current + 1);
    // Aims at the middle of the neighbouring column, level with the top of the current cell.
    return HitTestItem({CenterOf(cell).x + direction * view.columnWidth, cell.top});
}

bool NyListBox::OnKeyUp(const NySystemEvent& event)
{
    if (items.IsEmpty())
        return NyControl::OnKeyUp(event);
    const bool checks = ShowsCheckBox(*items[current]);
    // Asks whether anyone listens instead of posting, since the release must not activate the item
    // a second time.
    const bool takesEnter = multiSelect || checks || OnItemActivate.IsConnected();
    return (event.keyCode == NyKey::Enter && takesEnter) || (event.keyCode == NyKey::Space && checks)
        || MovesSelection(event.keyCode) || NyControl::OnKeyUp(event);
}
