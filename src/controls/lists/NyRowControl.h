#pragma once

#include "controls/lists/NyRowItem.h"
#include "gui/NyControl.h"

class NyScrollBar;

// What lists, menus and trees share: rows of items, with a scroll bar at their right.
class NyRowControl : public NyControl {
public:
    NyEvent<NyOnNotifyParams> OnSelectionChange; // in place of NotifyEvent, which these do not send
    NyEvent<NyOnNotifyParams> OnScroll;

    // In the style's units. With 0 each item of a list is as high as it needs.
    void SetItemHeight(int height);
    int GetItemHeightPixels() const; // at least 1
    NyScrollBar& GetScrollBar() const { return scrollBar; }

    void LoadFromXml(const NyXmlItem& element) override;
    void UpdateGeometry() override;

    bool itemChecks = false; // items show their check boxes
    int minVisibleRows = 2;

protected:
    static constexpr int CheckBoxMargin = 4;
    static constexpr int RowPadding = 2; // at the left and at the right
    static constexpr char ClickHelp[] = "<control>Left mouse button</control> selects an item. "
                                        "If you click on a check-box, the item will be checked/unchecked.";

    // Until the end of its block, a drawer has the state of the control as it holds for one item.
    class ItemLook {
    public:
        ItemLook(const NyControl& control, NyDrawer& usedDrawer, const NyRowItem& item);
        ItemLook(const ItemLook&) = delete;
        ItemLook& operator=(const ItemLook&) = delete;
        ~ItemLook() { drawer.SetState(saved); }

    private:
        NyDrawer& drawer;
        std::uint8_t saved;
    };

    NyRowControl(NyControl* parent, const NyString& id, NyControlType type);

    virtual void OnScrollBarChange(int position) = 0;
    bool ScrollByWheel(const NySystemEvent& event); // false when the bar is hidden
    void ActualiseIfPrepared();

    bool ShowsCheckBox(const NyRowItem& item) const { return itemChecks && item.hasCheckBox; }
    int GetCheckBoxSize() const;
    NyRect PlaceCheckBox(int left, const NyRect& row) const;
    static NyRect Padded(const NyRect& row);

    int itemHeight = 0;
    bool itemHeightInPixels = false;

private:
    NyScrollBar& scrollBar;
};
