#pragma once

#include "controls/menus/NyMenu.h"

// A row of captions. Each opens its submenu below itself, or acts by itself when it has none.
class NyMenuBar : public NyControl {
public:
    using Item = NyMenuItem;

    explicit NyMenuBar(NyControl* parent, const NyString& id = {});

    // With the caption's menu and the item that was chosen in it; or with the caption alone.
    NyEvent<NyOnMenuParams> OnMenu;

    Item& AddItem(const NyContentHandle& caption);
    int GetItemCount() const { return items.Count(); }
    Item& GetItem(int index) const { return *items[index]; }

    // The highlighted caption; -1 for none. While the bar is active, its menu is open.
    int GetCurrent() const { return current; }
    void SetCurrent(int index);
    NyRect GetItemRect(int index) const;
    int HitTestItem(int localX) const; // -1 for none

    void LoadFromXml(const NyXmlItem& element) override;
    NySize ComputeContentSize() override;
    void UpdateGeometry() override;
    void Paint(NyDrawer& drawer) override;
    NyStdCursor GetCursorAt(NyPoint local) override;

protected:
    virtual void DrawItemContent(NyDrawer& drawer, int index, const NyRect& rect);

    bool OnButtonDown(const NySystemEvent& event) override;
    bool OnDoubleClick(const NySystemEvent& event) override { return OnButtonDown(event); }
    bool OnPointerMove(const NySystemEvent& event) override;
    bool OnKeyDown(const NySystemEvent& event) override;
    bool OnKeyUp(const NySystemEvent& event) override;
    void OnMouseLeave() override;
    void OnFocusGained() override { SetCurrent(std::max(current, 0)); }
    void OnFocusLost() override { Deactivate(); }
    void OnBecameHidden() override { Deactivate(); }
    void OnMenuClosed(const NySystemEvent& event) override;

private:
    int MeasureItems(int availableHeight); // returns the height of the tallest
    void DrawItem(NyDrawer& drawer, int index);
    void UpdateOpenMenu();
    void Deactivate();

    NyList<std::unique_ptr<Item>> items;
    NyList<int> widths; // of the captions alone
    int current = -1;
    bool active = false;
    NyWatched<NyMenu> openMenu;
};
