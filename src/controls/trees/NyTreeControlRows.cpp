/*
 * Translates between rows and pixels, paints the rows that need it, and turns mouse and keys into
 * calls that select, check, open or scroll. Hit tests and drawing both start from GetIndentedLeft
 * and the row height, so a box is hit where it is drawn. Input changes the tree through
 * SetSelected, ToggleOpen, ToggleCheck and the scrolling methods, which repaint and post events.
 */
#include "controls/trees/NyTreeControl.h"

#include "gui/NyStyle.h"
#include "gui/content/ContentRenderers.h"

// The rows of a tree as the user meets them: where their parts lie, how they look, and what input does.

namespace {

using Item = NyTreeControl::Item;

constexpr char MoveHelp[] =
    "<control>Mouse-wheel</control>, <control>up</control> and <control>down</control> arrow keys, "
    "<control>page-up</control> and <control>page-down</control> move the selection.";
constexpr char OpenHelp[] = "<control>Enter</control> opens/closes selected item.";
constexpr char CheckHelp[] = "<control>Space</control> checks or unchecks selected item.";
constexpr char EndsHelp[] =
    "<control>Home</control> key selects the topmost item, <control>End</control> selects the last one.";

// In pixels.
constexpr int Indent = 14;
constexpr int LineOffset = 5; // of a level's line within its column
constexpr int LineGap = 4;    // between a line and what it leads to
constexpr int OpenBoxSize = 9;

// OnKeyDown and OnKeyUp share this list, so a key's press and release are claimed alike. A key
// added here also needs a case in OnKeyDown, whose default takes everything but Up as Down.
bool IsTreeKey(int keyCode)
{
    using namespace NyKey;
    constexpr int Keys[] = {Space, Enter, PageUp, PageDown, End, Home, Up, Down};
    return std::ranges::count(Keys, keyCode) > 0;
}

} // namespace

void NyTreeControl::GetHelpText(NyXmlItem& description) const
{
    NyControl::GetHelpText(description);
    DescribeUsage(description, "Tree-control", {}, {ClickHelp, MoveHelp, OpenHelp, CheckHelp, EndsHelp});
}

Item* NyTreeControl::GetItemAtY(int y) const
{
    const int fromTop = y - GetClientRect().top;
    // The test for negative values is needed because division rounds towards zero, so a point just
    // above the area would hit the first row. With rows of 18 pixels, 40 pixels from the top is
    // the third row in view. Below the last item the result is null.
    return fromTop < 0 ? nullptr : GetItemAtIndex(GetFirstVisibleIndex() + fromTop / GetItemHeightPixels());
}

NyRect NyTreeControl::GetItemRect(const Item* item) const
{
    const NyRect& client = GetClientRect();
    if (client.IsEmpty())
        return {};
    const int row = GetItemIndex(item) - GetFirstVisibleIndex();
    // A row equal to the count of whole rows is let through, as it may show in part: in 100 pixels
    // with rows of 18, row 5 starts at 90. An item that is not displayed has index -1 and ends as
    // a negative row.
    if (row < 0 || row > GetVisibleRowCount())
        return {};
    const int height = GetItemHeightPixels();
    return RectAt({client.left, client.top + row * height}, {client.Width(), height});
}

NyRect NyTreeControl::GetCheckBoxRect(const Item& item) const
{
    return PlaceCheckBox(GetIndentedLeft(item), GetItemRect(&item));
}

// Where the check box or the content begins. The column before it holds the box that opens the item.
int NyTreeControl::GetIndentedLeft(const Item& item) const
{
    // At depth 2 this gives 3 columns, or 42 pixels, with the root shown and 28 with it hidden.
    // Items right below a hidden root thus still have a column for their open box.
    return GetClientRect().left + RowPadding + (item.GetDepth() + (showRoot ? 1 : 0)) * Indent;
}

Item* NyTreeControl::HitTestCheckBox(NyPoint local) const
{
    Item* const item = GetItemAtY(local.y);
    if (!item || !ShowsCheckBox(*item))
        return nullptr;
    const int x = local.x - GetIndentedLeft(*item);
    // Only x is compared, so the whole height of the row counts as the check box.
    return x >= 0 && x <= GetCheckBoxSize() ? item : nullptr;
}

Item* NyTreeControl::HitTestOpenBox(NyPoint local) const
{
    Item* const item = GetItemAtY(local.y);
    if (!item)
        return nullptr;
    const int x = local.x - GetIndentedLeft(*item);
    // The column is as wide as one indent, which makes the target larger than the drawn box.
    return x >= -Indent && x <= 0 && !item->IsLeaf() ? item : nullptr;
}

NyStdCursor NyTreeControl::GetCursorAt(NyPoint local)
{
    return HitTestCheckBox(local) || HitTestOpenBox(local) ? NyStdCursor::Link
                                                           : NyControl::GetCursorAt(local);
}

void NyTreeControl::Paint(NyDrawer& drawer)
{
    hasBeenPainted = true;
    const NyRect clip = Intersection(drawer.GetClipRect(), GetClientRect());
    // Starts at the row under the top of the clip and ends at the first row outside it, so only
    // rows that need painting are visited.
    for (Item* item = GetItemAtY(clip.top); item; item = GetNextVisibleItem(*item)) {
        const NyRect rect = GetItemRect(item);
        const NyRect shown = Intersection(rect, clip);
        if (shown.IsEmpty())
            break;
        // Each row is clipped to its visible part, which cuts off a last row that only partly
        // fits.
        const NyDrawerClipGuard guard(drawer, shown, NyDrawerClipGuard::Replace);
        DrawItem(drawer, Padded(rect), *item);
    }
}

void NyTreeControl::DrawItem(NyDrawer& drawer, const NyRect& rect, Item& item)
{
    const ItemLook itemLook(*this, drawer, item);
    const bool isCurrent = &item == selected;
    // A disabled item can be current, but then it is only highlighted and not drawn as selected.
    GetStyle().DrawItemBackground(*this, drawer, rect,
        {.isEnabled = item.enabled, .isSelected = isCurrent && item.enabled, .isHighlighted = isCurrent});
    if (drawLines)
        DrawLines(drawer, rect, item);

    NyRect rest{GetIndentedLeft(item), rect.top, rect.right, rect.bottom};
    if (ShowsCheckBox(item)) {
        const NyRect box = PlaceCheckBox(rest.left, rect);
        GetStyle().DrawCheckBox(*this, drawer, item.GetCheck(), box);
        rest.left = box.right + CheckBoxMargin;
    }
    DrawWithEllipsis(item.GetContent(), drawer, rest);
}

void NyTreeControl::DrawLines(NyDrawer& drawer, const NyRect& rect, Item& item)
{
    NyStyle& style = GetStyle();
    const int left = GetIndentedLeft(item);
    const NyPoint joint{left - Indent + LineOffset, (rect.top + rect.bottom) / 2};
    // The vertical line runs on to the next sibling, or ends at the joint for a last child.
    style.DrawTreeLine(*this, drawer, {joint.x, rect.top}, {joint.x, item.GetNext() ? rect.bottom : joint.y});
    style.DrawTreeLine(*this, drawer, joint, {left - LineGap, joint.y});
    if (!item.IsLeaf()) {
        // With left at 50 the joint is at x 41 and the box spans 37 to 46, just where the
        // horizontal line ends. The box is drawn after both lines, so that it lies over them.
        const NyPoint corner = joint - NyPoint{OpenBoxSize / 2, OpenBoxSize / 2};
        const NyRect box{corner.x, corner.y, corner.x + OpenBoxSize, corner.y + OpenBoxSize};
        style.DrawTreeExpander(*this, drawer, box, joint, item.IsOpen());
    }

    int x = joint.x - Indent;
    // Each step goes one column left, to 27 and 13 in that example. A parent's line passes through
    // this row only if a sibling of that parent still follows below.
    for (const Item* above = item.GetParent(); above; above = above->GetParent(), x -= Indent) {
        if (above->GetNext())
            style.DrawTreeLine(*this, drawer, {x, rect.top}, {x, rect.bottom});
    }
}

bool NyTreeControl::Click(const NySystemEvent& event)
{
    const NyPoint local = ToLocal(event.position);
    if (!root || event.button != NyMouseButton::Left || !GetClientRect().Contains(local))
        return false;
    // The check box is asked first, because its left edge also belongs to the column of the open
    // box.
    if (Item* const checked = HitTestCheckBox(local)) {
        ToggleCheck(*checked);
    } else if (Item* const opened = HitTestOpenBox(local)) {
        ToggleOpen(*opened);
    } else if (Item* const item = GetItemAtY(local.y)) {
        SetSelected(item, true);
        if (event.kind == NySystemEvent::Kind::DoubleClick)
            ToggleOpen(*item);
    }
    // A left click in the area is used up even when it meets no row.
    return true;
}

bool NyTreeControl::OnWheel(const NySystemEvent& event)
{
    if (!root)
        return false;
    // The selection moves only when ScrollByWheel has not used the event, and by one row at most.
    // Positive wheel steps move it up.
    if (!ScrollByWheel(event) && selected)
        MoveSelection(-std::clamp(event.GetWheelSteps(), -1, 1));
    return true;
}

bool NyTreeControl::OnKeyDown(const NySystemEvent& event)
{
    if (!root || !IsTreeKey(event.keyCode))
        return NyControl::OnKeyDown(event);
    // The keys stay claimed even with nothing selected.
    if (!selected)
        return true;

    switch (event.keyCode) {
    case NyKey::Space:
        ShowsCheckBox(*selected) ? ToggleCheck(*selected) : ToggleOpen(*selected);
        break;
    case NyKey::Enter:
        ToggleOpen(*selected);
        break;
    case NyKey::PageUp:
    case NyKey::PageDown: {
        const Item* const before = selected;
        MoveSelection(event.keyCode == NyKey::PageUp ? -GetVisibleRowCount() : GetVisibleRowCount());
        // SetSelected posts only on a change, so the event is posted here when the selection
        // stayed, and never twice.
        if (selected == before)
            OnSelectionChange.Post(this); // these two keys always tell
        break;
    }
    case NyKey::Home:
    case NyKey::End:
        SetSelected(event.keyCode == NyKey::Home ? GetFirstItem() : GetLastVisibleItem(), true);
        // After End, UpdateScrollBar moves the first row back so that the last page is full.
        SetFirstVisibleItem(selected);
        break;
    default:
        MoveSelection(event.keyCode == NyKey::Up ? -1 : 1);
    }
    return true;
}

// Downwards, as far as there are items.
void NyTreeControl::MoveSelection(int steps)
{
    // The callers make sure that something is selected, as this is dereferenced below.
    Item* reached = selected;
    for (int i = 0; i < std::abs(steps); ++i) {
        // At the end of the tree there is no next item and the last one reached stays, so a page
        // may be cut short.
        if (Item* const next = steps < 0 ? GetPreviousVisibleItem(*reached) : GetNextVisibleItem(*reached))
            reached = next;
    }
    SetSelected(reached, true);
    MakeItemVisible(reached);
}

bool NyTreeControl::OnKeyUp(const NySystemEvent& event)
{
    return (root && IsTreeKey(event.keyCode)) || NyControl::OnKeyUp(event);
}
