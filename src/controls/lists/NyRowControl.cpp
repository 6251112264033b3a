/*
 * Holds what row-based controls share: the scroll bar, the item height, the check box geometry and
 * the drawer state for an item. A move of the bar reaches the derived class through
 * OnScrollBarChange, and a change of size or item height through Actualise.
 */
#include "controls/lists/NyRowControl.h"

#include "controls/scrolling/NyScrollBar.h"
#include "gui/NyStyle.h"
#include "gui/layouts/NyLayoutSide.h"
#include "io/xml/NyAttributeReader.h"

NyRowControl::NyRowControl(NyControl* parent, const NyString& id, NyControlType type)
    : NyControl(parent, id)
    , scrollBar(Add<NyScrollBar>("VScrollBar", NyAxis::Vertical))
{
    // Comes before the style lookups because GetCheckBoxSize reads the type back from the control.
    SetControlType(type);
    itemHeight =
        GetStyle().GetValue(type == NyControlType::TreeControl ? NyStdValue::DefaultTreeItemHeight
                                                               : NyStdValue::DefaultListBoxItemHeight);
    scrollBar.NotifyEvent.Connect(this, [this] { OnScrollBarChange(scrollBar.GetPosition()); });
    AddLayout<NyLayoutRight>().Add(scrollBar);
    ApplyStyleSize();
}

void NyRowControl::SetItemHeight(int height)
{
    // Before the window is prepared only the value is kept, without a layout.
    if (std::exchange(itemHeight, height) != height)
        ActualiseIfPrepared();
}

int NyRowControl::GetItemHeightPixels() const
{
    // Layouts divide by this, so it must not be 0 even when the items have their own heights.
    return std::max(1, itemHeightInPixels ? itemHeight : ScaleY(itemHeight));
}

void NyRowControl::LoadFromXml(const NyXmlItem& element)
{
    constexpr int MostRows = 1000;
    NyControl::LoadFromXml(element);
    const NyAttributeReader attributes(element);
    attributes.Read("itemchecks", itemChecks);
    attributes.ReadPixels("itemheight", itemHeight, 0);
    attributes.Read("minvisiblerows", minVisibleRows, 0, MostRows);
}

void NyRowControl::UpdateGeometry()
{
    NyControl::UpdateGeometry();
    // The base class goes first, so that the layout works with the new geometry.
    Actualise();
}

bool NyRowControl::ScrollByWheel(const NySystemEvent& event)
{
    return scrollBar.IsVisible() && scrollBar.OnWheel(event);
}

void NyRowControl::ActualiseIfPrepared()
{
    if (IsWindowPrepared())
        Actualise();
}

int NyRowControl::GetCheckBoxSize() const
{
    const bool isTree = GetControlType() == NyControlType::TreeControl;
    return GetStyle().GetValue(
        isTree ? NyStdValue::TreeItemCheckBoxSize : NyStdValue::ListBoxItemCheckBoxSize);
}

NyRect NyRowControl::PlaceCheckBox(int left, const NyRect& row) const
{
    const int size = GetCheckBoxSize();
    // Centred in the row: a box of 13 in a row of 30 starts 15 - 6 = 9 below its top. An empty
    // row, as for an item out of view, is handed back and so gives no box.
    return row.IsEmpty() ? row : RectAt({left, row.top + row.Height() / 2 - size / 2}, {size, size});
}

NyRect NyRowControl::Padded(const NyRect& row)
{
    return {row.left + RowPadding, row.top, row.right - RowPadding, row.bottom};
}

NyRowControl::ItemLook::ItemLook(const NyControl& control, NyDrawer& usedDrawer, const NyRowItem& item)
    : drawer(usedDrawer)
    , saved(usedDrawer.GetState())
{
    const std::uint8_t state = control.GetStateFlags();
    // Only ever takes the enabled flag away, so an enabled item in a disabled control still looks
    // disabled. The old state was saved above, before this overwrites it.
    drawer.SetState(item.enabled ? state : state & ~NyStateFlags::Enabled);
}
