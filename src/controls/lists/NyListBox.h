#pragma once

#include "controls/lists/NyRowControl.h"

#include <unordered_map>
#include <vector>

// A list of items in one or more columns. Items of one height fill row after row, items of their own heights
// column after column.
//
// An index that names no item is ignored, except by GetItem. `post` asks for the event of the change.
class NyListBox : public NyRowControl {
public:
    explicit NyListBox(NyControl* parent, const NyString& id = {});

    NyEvent<NyOnItemParams<NyListBoxItem*>> OnItemCheck; // dropped when the item goes before it is heard
    NyEvent<NyOnNotifyParams> OnItemMove, OnItemMoveEnd; // during a drag, and after it
    NyEvent<NyOnNotifyParams> OnItemActivate;            // Enter, where it neither selects nor checks

    // ---- Items

    template <class Kind = NyListBoxItem, class... Arguments>
    Kind& NewItem(Arguments&&... arguments)
    {
        return static_cast<Kind&>(AddItem(std::make_unique<Kind>(std::forward<Arguments>(arguments)...)));
    }
    NyListBoxItem& AddItem(std::unique_ptr<NyListBoxItem> item);
    // Replaces all items at once: the current index and the view stay as far as they can.
    void SetItems(NyList<std::unique_ptr<NyListBoxItem>> newItems);
    // The current index stays here too, whichever item comes to lie there.
    template <class Kind = NyListBoxItem, class IsBefore>
    void SortItems(IsBefore isBefore)
    {
        std::ranges::sort(
            items, isBefore, [](const auto& item) -> const Kind& { return static_cast<Kind&>(*item); });
        Actualise();
    }
    void RemoveItemAt(int index);
    void RemoveItem(const NyListBoxItem* item) { RemoveItemAt(IndexOf(item)); }
    void RemoveAllItems() { SetItems({}); }

    int GetItemCount() const { return items.Count(); }
    bool IsValidIndex(int index) const { return index >= 0 && index < items.Count(); }
    template <class Kind = NyListBoxItem>
    Kind& GetItem(int index) const
    {
        return static_cast<Kind&>(*items[index]);
    }
    // These give -1 when there is none.
    int IndexOf(const NyListBoxItem* item) const;
    int FindItemByText(const NyString& text) const; // see NyTextIndex
    int GetFirstSelected() const;

    // ---- Selection and checks

    int GetCurrentIndex() const { return current; } // 0 in an empty list
    template <class Kind = NyListBoxItem>
    Kind* GetCurrentItem() const
    {
        return IsValidIndex(current) ? &GetItem<Kind>(current) : nullptr;
    }
    // Makes it the current item, which is the selection unless the list has multiSelect.
    void SelectItem(int index, bool post = false);
    // These three need multiSelect.
    void SetSelected(int index, bool selected, bool post = false);
    void SetAllSelected(bool selected, bool post = false);
    void SetCheckOfSelected(NyCheckBoxState state, bool post = false);

    void SetCheck(int index, NyCheckBoxState state, bool post = false);
    void ToggleCheck(int index, bool post = false); // of a selected item: of all that are selected
    void ResetChecksAndSelection();

    // ---- The view, in local coordinates

    void SetColumnCount(int count);
    int GetColumnCount() const { return view.columns; }
    // With it the number of columns follows from their width, and not the other way round.
    void SetComputeColumnCount(bool compute);
    void SetColumnWidth(int pixels) { columnWidth = pixels; }

    int GetFirstVisible() const { return view.first; }
    void SetFirstVisible(int index);
    void EnsureVisible(int index);
    int HitTestItem(NyPoint local);      // the nearest one; -1 in an empty list
    NyRect GetItemRect(int index) const; // empty out of view
    NyRect GetCheckBoxRect(int index) const;
    void InvalidateItem(int index) { InvalidateRect(GetItemRect(index)); }

    void LoadFromXml(const NyXmlItem& element) override;
    NySize ComputeContentSize() override;
    void Actualise() override;
    void Paint(NyDrawer& drawer) override;
    NyStdCursor GetCursorAt(NyPoint local) override;
    void GetHelpText(NyXmlItem& description) const override;
    bool SaveState(NyXmlItem& element) const override;
    void LoadState(const NyXmlItem& element) override;

    bool multiSelect = false;
    bool selectOnMove = false; // the pointer selects without a press
    bool itemMovable = false;  // a drag changes the order
    bool skipDisabledItems = false;
    bool savesItems = true; // off: saved state neither tells of the items nor touches them

protected:
    virtual void LoadItemFromXml(const NyXmlItem& element);
    // What a press, a release, the pointer or a key does to the item that it has reached.
    virtual void SelectByClick(const NySystemEvent& event, int index);
    virtual void DrawItem(NyDrawer& drawer, const NyRect& rect, int index);
    virtual void DrawItemContent(NyDrawer& drawer, const NyRect& rect, int index);

    // Only an item is double-clicked.
    bool PreprocessSystemEvent(NyControl* child, const NySystemEvent& event) override;
    bool OnButtonDown(const NySystemEvent& event) override;
    bool OnButtonUp(const NySystemEvent& event) override;
    bool OnPointerMove(const NySystemEvent& event) override;
    bool OnWheel(const NySystemEvent& event) override;
    bool OnKeyDown(const NySystemEvent& event) override;
    bool OnKeyUp(const NySystemEvent& event) override;
    void OnCaptureLost() override { EndItemDrag(); }
    void OnScrollBarChange(int position) override { SetFirstVisible(position); }

    int GetCheckBoxRoom() const { return GetCheckBoxSize() + 2 * CheckBoxMargin; }

private:
    // Where the items lie from one of them on, as far as the client area reaches.
    struct Page {
        std::vector<NyRect> cells;
        int whole = 0; // how many are not cut off
    };
    struct View {
        int columns = 1;
        int columnWidth = 1;
        int first = 0;
        int visible = 0; // items that can be seen at least in part
        int fullyVisible = 0;
        Page page; // only for items of their own heights
    };

    bool HasFixedHeight() const { return itemHeight != 0; }
    int GetRowStep() const { return HasFixedHeight() ? view.columns : 1; } // in items
    void UpdateLayout();
    void LayOutFixedRows();
    void LayOutOwnHeights();
    Page LayOutPage(int first);
    int MeasureItemHeight(int index);
    int HitTestOwnHeights(int column, int y);
    bool IsOnCheckBox(int index, NyPoint local) const;

    void PointAt(const NySystemEvent& event);
    void MoveItemsTo(int index);
    void EndItemDrag();
    bool OnEnter();
    int GetTargetOfKey(int keyCode);
    int GetNeighborInRow(int direction);

    NyList<std::unique_ptr<NyListBoxItem>> items;
    int current = 0;
    int anchor = 0; // the other end of what Shift selects

    int columnCount = 1;
    int columnWidth = 10;
    bool computeColumnCount = false;
    View view;
    std::unordered_map<int, int> measuredHeights; // by index, until the next Actualise

    enum class Drag { None, Pressed, Moved } drag = Drag::None;
};
