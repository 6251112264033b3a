#pragma once

#include "controls/lists/NyRowControl.h"
#include "controls/trees/NyTreeControlItem.h"

#include <vector>

// A tree of items as indented rows. An item is displayed when all above it are open; a hidden root always
// counts as open. `post` asks for OnSelectionChange.
class NyTreeControl : public NyRowControl {
public:
    using Item = NyTreeControlItem;

    explicit NyTreeControl(NyControl* parent, const NyString& id = {});
    ~NyTreeControl() override;

    // Both are dropped when the item goes before they are heard.
    NyEvent<NyOnItemParams<Item*>> OnItemCheck;
    NyEvent<NyOnItemParams<Item*>> OnItemOpen; // or closed

    // ---- Items

    void SetRootItem(std::unique_ptr<Item> item); // null: an empty tree
    void BorrowRootItem(Item* item);              // it must stay until it is replaced, or the control goes
    Item& CreateDefaultRoot();
    template <class Kind = Item>
    Kind* GetRootItem() const
    {
        return static_cast<Kind*>(root.Get());
    }
    void SetShowRoot(bool show);
    // With all below it. A selection among them goes to the item before it.
    void DeleteItem(Item& item, bool post = false);

    template <class Kind = Item>
    Kind* GetSelected() const
    {
        return static_cast<Kind*>(selected);
    }
    void SetSelected(Item* item, bool post = false); // neither opens nor scrolls
    void ToggleOpen(Item& item);
    void OpenParents(Item& item);
    void ToggleCheck(Item& item);

    // ---- The displayed items, in their order. Null or -1 when there is none.

    Item* GetFirstItem() const { return GetItemAtIndex(0); }
    Item* GetLastVisibleItem() const { return GetItemAtIndex(CountRows() - 1); }
    Item* GetNextVisibleItem(Item& item) const;
    Item* GetPreviousVisibleItem(Item& item) const; // may be a hidden root
    Item* GetItemAtIndex(int index) const;
    int GetItemIndex(const Item* item) const;
    int CountRows() const { return static_cast<int>(GetRows().size()); }

    // ---- The view, in local coordinates

    Item* GetFirstVisibleItem() const { return GetItemAtIndex(GetFirstVisibleIndex()); }
    void SetFirstVisibleItem(Item* item); // these two open what hides it
    void MakeItemVisible(Item* item);
    int GetVisibleRowCount() const; // whole ones
    Item* GetItemAtY(int y) const;
    NyRect GetItemRect(const Item* item) const; // empty out of view
    NyRect GetCheckBoxRect(const Item& item) const;
    void InvalidateItem(const Item* item) { InvalidateRect(GetItemRect(item)); }

    void LoadFromXml(const NyXmlItem& element) override;
    NySize ComputeContentSize() override { return {0, GetItemHeightPixels() * minVisibleRows}; }
    NyFill GetFillFlags() const override { return {true, true}; }
    void UpdateGeometry() override;
    void Actualise() override;
    void Paint(NyDrawer& drawer) override;
    NyStdCursor GetCursorAt(NyPoint local) override;
    void GetHelpText(NyXmlItem& description) const override;
    bool HasBuiltInHelp() const override { return true; }
    bool SaveState(NyXmlItem& element) const override;
    void LoadState(const NyXmlItem& element) override;

    bool drawLines = true; // and the boxes that open and close

protected:
    virtual void LoadItemsFromXml(const NyXmlItem& element);
    virtual void DrawItem(NyDrawer& drawer, const NyRect& rect, Item& item);

    bool OnButtonDown(const NySystemEvent& event) override { return Click(event); }
    bool OnDoubleClick(const NySystemEvent& event) override { return Click(event); }
    bool OnWheel(const NySystemEvent& event) override;
    bool OnKeyDown(const NySystemEvent& event) override;
    bool OnKeyUp(const NySystemEvent& event) override;
    void OnScrollBarChange(int position) override { SetFirstVisibleItem(GetItemAtIndex(position)); }

private:
    friend class NyTreeControlItem;

    // An item and all below it are about to go.
    void ForgetItem(const Item& item);
    void ReleaseRoot();
    void AdoptRoot();
    bool IsHiddenRoot(const Item* item) const { return !showRoot && item == root.Get(); }
    bool ShowsChildren(const Item& item) const { return item.IsOpen() || IsHiddenRoot(&item); }
    const std::vector<Item*>& GetRows() const;
    int GetFirstVisibleIndex() const { return std::max(0, GetItemIndex(firstVisible)); }
    void UpdateScrollBar();

    int GetIndentedLeft(const Item& item) const;
    Item* HitTestCheckBox(NyPoint local) const;
    Item* HitTestOpenBox(NyPoint local) const;
    void DrawLines(NyDrawer& drawer, const NyRect& rect, Item& item);
    bool Click(const NySystemEvent& event);
    void MoveSelection(int steps);

    bool SaveItemState(Item& item, NyXmlItem& element) const;
    void LoadItemState(Item& item, const NyXmlItem& element);

    NyPointerHolder<Item> root;
    Item* selected = nullptr;
    Item* firstVisible = nullptr;
    bool showRoot = true;
    bool hasBeenPainted = false;

    mutable std::vector<Item*> rows; // the displayed items; made anew when they are needed after a change
    mutable bool rowsAreStale = true;
};
