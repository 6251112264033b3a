/*
 * Works out where the items lie, keeps the scroll bar in step and draws what is in view. Actualise
 * sets columns and widths and forgets measured heights, then UpdateLayout fills `view` in one of
 * two ways: a grid that is pure arithmetic, or a page of stored cells for items of their own
 * heights. Hit tests, item rectangles and painting read that result, so a change to items or sizes
 * needs Actualise first. Scrolling needs only UpdateLayout, which keeps the measured heights.
 */
#include "controls/lists/NyListBox.h"

#include "controls/scrolling/NyScrollBar.h"
#include "gui/NyStyle.h"
#include "gui/content/ContentRenderers.h"

// Where the items of a list lie, and how they are drawn.

void NyListBox::SetColumnCount(int count)
{
    if (std::exchange(columnCount, count) != count)
        Actualise();
}

void NyListBox::SetComputeColumnCount(bool compute)
{
    if (std::exchange(computeColumnCount, compute) != compute)
        Actualise();
}

NySize NyListBox::ComputeContentSize()
{
    const int rowHeight = HasFixedHeight() ? GetItemHeightPixels() : 0;
    // Items of their own heights ask for no height here, and computed columns for the room of just
    // one.
    return {GetCheckBoxRoom() * (computeColumnCount ? 1 : columnCount), rowHeight * minVisibleRows};
}

void NyListBox::Actualise()
{
    const int last = std::max(0, items.Count() - 1);
    current = std::min(current, last);
    anchor = std::min(anchor, last);
    // Stops at the last item even if that one is disabled, so the index stays valid.
    while (skipDisabledItems && current < last && !items[current]->enabled)
        ++current;
    // A multi-selection list with items does not stay without a selection: the current item steps
    // in when none is selected.
    if (multiSelect && !(IsValidIndex(current) && items[current]->selected) && GetFirstSelected() < 0)
        SetSelected(current, true);

    const int width = GetClientRect().Width();
    // With a width of 250, computed columns of 80 give 3 columns of 80, while a fixed count of 3
    // gives columns of 83. The lower bound of 1 keeps later divisions from dividing by zero.
    view.columns = std::max(1, computeColumnCount ? width / std::max(1, columnWidth) : columnCount);
    view.columnWidth = std::max(1, computeColumnCount ? columnWidth : width / view.columns);
    // Heights depend on the column width and on the order of items, so they go before the layout
    // measures again.
    measuredHeights.clear();
    UpdateLayout();
    Invalidate();
}

void NyListBox::UpdateLayout()
{
    view.first = std::clamp(view.first, 0, std::max(0, items.Count() - 1));
    // GetItemRect takes an empty page as the sign of fixed rows, so no old cells may remain.
    view.page = {};
    if (items.IsEmpty() || GetClientRect().IsEmpty()) {
        view.visible = view.fullyVisible = 0;
        GetScrollBar().SetValues(0, 0, 0, 1);
    } else if (HasFixedHeight()) {
        LayOutFixedRows();
    } else {
        LayOutOwnHeights();
    }
}

void NyListBox::LayOutFixedRows()
{
    const int height = GetClientRect().Height();
    const int wholeRows = height / GetItemHeightPixels();
    const int allRows = (items.Count() + view.columns - 1) / view.columns;
    view.fullyVisible = wholeRows * view.columns;
    // Counts places in the grid, not items: it may reach past the last item, where GetItemRect
    // answers with an empty rectangle.
    view.visible = view.fullyVisible + (height % GetItemHeightPixels() != 0 ? view.columns : 0);
    // Rounds down to the start of a row and leaves no needless room at the end. With 9 items in 2
    // columns and 3 whole rows there are 5 rows, so a wish for 7 becomes row 3, is held to row 2
    // and ends as 4.
    view.first = std::min(view.first / view.columns, std::max(0, allRows - wholeRows)) * view.columns;

    GetScrollBar().SetStep(view.columns);
    GetScrollBar().SetValues(0, allRows * view.columns - 1, view.first, view.fullyVisible);
}

void NyListBox::LayOutOwnHeights()
{
    // No room stays empty behind the last item while there are items above the view.
    const auto showsAllFrom = [this](int first) { return first + LayOutPage(first).whole == items.Count(); };
    while (view.first > 0 && showsAllFrom(view.first - 1))
        --view.first;
    view.page = LayOutPage(view.first);
    view.visible = static_cast<int>(view.page.cells.size());
    // Stays at 1 even when the first item is taller than the view and thus cut off.
    view.fullyVisible = std::max(1, view.page.whole);

    GetScrollBar().SetStep(1);
    GetScrollBar().SetValues(0, items.Count() - 1, view.first, view.fullyVisible);
}

// Fills column after column from `first` and ends with the first item that is cut off in the last
// column. That item gets a cell but does not count as whole.
NyListBox::Page NyListBox::LayOutPage(int first)
{
    const NyRect& client = GetClientRect();
    Page page;
    int column = 0;
    int top = client.top;
    for (int index = first; index < items.Count();) {
        const NyRect cell = RectAt(
            {client.left + column * view.columnWidth, top}, {view.columnWidth, MeasureItemHeight(index)});
        const bool fits = cell.bottom <= client.bottom;
        // The index does not advance, so the same item is tried again at the top of the next
        // column. With 100 pixels and items of 40, the third one opens the second column.
        if (!fits && column + 1 < view.columns) {
            ++column;
            top = client.top;
            continue;
        }
        page.cells.push_back(cell);
        if (!fits)
            break;
        ++page.whole;
        ++index;
        top = cell.bottom + 1;
    }
    return page;
}

int NyListBox::MeasureItemHeight(int index)
{
    // A new entry starts at 0, which means not yet measured. Results are at least 1, so each item
    // is measured once and HitTestOwnHeights can divide by them.
    int& height = measuredHeights[index];
    if (height == 0) {
        const NyListBoxItem& item = *items[index];
        const int width = view.columnWidth - 2 * RowPadding - (ShowsCheckBox(item) ? GetCheckBoxRoom() : 0);
        const NyContentHandle content = item.GetContent();
        NyDrawer drawer = CreateDrawer();
        height = std::max(1,
            width > 0 ? content->ComputeHeightForWidth(drawer, width)
                      : content->ComputeMinimalHeight(drawer));
    }
    return height;
}

void NyListBox::SetFirstVisible(int index)
{
    const int before = std::exchange(view.first, index);
    UpdateLayout();
    // Compared only after UpdateLayout, which may have corrected the index. A wish beyond the end
    // that leads back to the same place neither repaints nor sends an event.
    if (view.first == before)
        return;
    Invalidate();
    OnScroll.Post(this);
}

void NyListBox::EnsureVisible(int index)
{
    index = std::clamp(index, 0, std::max(0, items.Count() - 1));
    if (index < view.first || view.fullyVisible == 0)
        return SetFirstVisible(index);
    if (index < view.first + view.fullyVisible)
        return;
    // Puts the item's row last among the whole ones; the layout rounds to a row. With 2 columns
    // and 6 items fully visible, item 7 asks for 3 and gets 2, which shows 2 to 7.
    if (HasFixedHeight())
        return SetFirstVisible(index + view.columns - view.fullyVisible);

    int first = index;
    // Steps back from the item as long as it still fits whole on the page, so the view scrolls no
    // further than needed.
    while (first > view.first && index < first - 1 + LayOutPage(first - 1).whole)
        --first;
    SetFirstVisible(first);
}

int NyListBox::HitTestItem(NyPoint local)
{
    if (items.IsEmpty())
        return -1;
    const NyRect& client = GetClientRect();
    const int column = std::clamp((local.x - client.left) / view.columnWidth, 0, view.columns - 1);
    // Points above or below the view reach items outside it, which lets a drag scroll the list.
    // With 4 first, 2 columns and rows of 30, a point 65 down in column 1 gives 4 + 2 * 2 + 1 = 9.
    const int index = HasFixedHeight()
        ? view.first + (local.y - client.top) / GetItemHeightPixels() * view.columns + column
        : HitTestOwnHeights(column, local.y);
    return std::clamp(index, 0, items.Count() - 1);
}

int NyListBox::HitTestOwnHeights(int column, int y)
{
    // Out of view, all items count as high as the first one in it.
    const NyRect& client = GetClientRect();
    if (y < client.top)
        return view.first + (y - client.top) / MeasureItemHeight(view.first);
    if (y > client.bottom)
        return view.first + view.visible + (y - client.bottom) / MeasureItemHeight(view.first);

    const int left = client.left + column * view.columnWidth;
    // Cells are stored in column order. Below the last item of a column the search finds the first
    // one of the next, and past all cells it gives the item after the view, which HitTestItem
    // clamps.
    const auto reached = std::ranges::find_if(view.page.cells,
        [&](const NyRect& cell) { return cell.left > left || (cell.left == left && cell.bottom >= y); });
    return view.first + static_cast<int>(reached - view.page.cells.begin());
}

NyRect NyListBox::GetItemRect(int index) const
{
    const int place = index - view.first;
    if (!IsValidIndex(index) || place < 0 || place >= view.visible)
        return {};
    if (!view.page.cells.empty())
        return view.page.cells[static_cast<std::size_t>(place)];
    const NySize cell{view.columnWidth, GetItemHeightPixels()};
    const NyRect& client = GetClientRect();
    // Fixed rows run left to right: in 3 columns, place 7 is column 1 of row 2.
    return RectAt(
        {client.left + place % view.columns * cell.x, client.top + place / view.columns * cell.y}, cell);
}

NyRect NyListBox::GetCheckBoxRect(int index) const
{
    const NyRect row = GetItemRect(index);
    return PlaceCheckBox(row.left + CheckBoxMargin, row);
}

bool NyListBox::IsOnCheckBox(int index, NyPoint local) const
{
    return IsValidIndex(index) && ShowsCheckBox(*items[index]) && GetCheckBoxRect(index).Contains(local);
}

void NyListBox::Paint(NyDrawer& drawer)
{
    const NyRect clip = Intersection(drawer.GetClipRect(), GetClientRect());
    for (int index = view.first; index < view.first + view.visible; ++index) {
        const NyRect rect = GetItemRect(index);
        const NyRect shown = Intersection(rect, clip);
        // Also skips places behind the last item, for which DrawItem would read an item that does
        // not exist.
        if (shown.IsEmpty())
            continue;
        // The guard replaces the drawer's clip, so `shown` must already be cut to the old clip and
        // the client area.
        const NyDrawerClipGuard guard(drawer, shown, NyDrawerClipGuard::Replace);
        DrawItem(drawer, rect, index);
    }
}

void NyListBox::DrawItem(NyDrawer& drawer, const NyRect& rect, int index)
{
    const NyListBoxItem& item = *items[index];
    // Needs a name: it restores the drawer's state when it is destroyed, which must not happen
    // before the content is drawn.
    const ItemLook itemLook(*this, drawer, item);
    const bool isCurrent = index == current;
    GetStyle().DrawItemBackground(*this, drawer, rect,
        {.isEnabled = item.enabled,
            .isSelected = multiSelect ? item.selected : isCurrent,
            .isHighlighted = isCurrent});

    NyRect rest = rect;
    if (ShowsCheckBox(item)) {
        const NyRect box = GetCheckBoxRect(index);
        GetStyle().DrawCheckBox(*this, drawer, item.GetCheck(), box);
        // Box and margins take up the same room that MeasureItemHeight subtracts. If the two
        // differed, content would be drawn at another width than it was measured for.
        rest.left = box.right + CheckBoxMargin;
    }
    DrawItemContent(drawer, rest, index);
}

void NyListBox::DrawItemContent(NyDrawer& drawer, const NyRect& rect, int index)
{
    DrawWithEllipsis(items[index]->GetContent(), drawer, Padded(rect));
}
