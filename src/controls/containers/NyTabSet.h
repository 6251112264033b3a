#pragma once

#include "gui/content/NyContentHandle.h"
#include "gui/windows/NyOwnedWindow.h"
#include "values/NyValueBinding.h"

class NyMenu;
class NyRepeaterButton;

// A strip of tabs. Each may stand for a page, a control that lies elsewhere: only that of the selected tab is
// visible. The tabs share the width, or keep their own and scroll.
class NyTabSet : public NyControl {
public:
    struct Tab {
        NyContentHandle caption;
        NyWatched<> page;
        int askedWidth = 0; // of the caption; 0 for what it needs
        int width = 0;
        std::optional<NyValueBinding<bool>> check = {}; // a mark behind the caption, which a click switches
        NyRect checkRect = {};                          // where that was drawn
    };

    NyTabSet(NyControl* parent, const NyString& id, bool fitAll = false);
    ~NyTabSet() override;

    NyEvent<NyOnItemParams<int>> OnTabCheck; // with the index of the tab

    Tab& AddTab(const NyContentHandle& caption, NyControl* page = nullptr, int width = 0);
    void SetFitAllButtons(bool fitAll);

    int GetSelected() const { return ClampIndex(selected.Get()); }
    void SetSelected(int index, bool notify = false);
    // Add the tabs first: the variable is brought into their range.
    void BindSelected(NyValueBinding<int> variable);
    void EnsureTabVisible(int index);

    // In local coordinates. Neighbours may overlap; there the earlier one counts. -1 for no tab.
    NyRect GetTabRect(int index) const;
    NyRect GetTabContentRect(const NyRect& tabRect) const;
    int TabFromPoint(NyPoint local) const;

    NySize ComputeContentSize() override;
    NyFill GetFillFlags() const override { return {!fitAllButtons, !fitAllButtons}; }
    void UpdateGeometry() override;
    void Actualise() override;
    void Paint(NyDrawer& drawer) override;
    NyStdCursor GetCursorAt(NyPoint local) override;
    void GetHelpText(NyXmlItem& description) const override;
    bool HasBuiltInHelp() const override { return true; }
    void LoadFromXml(const NyXmlItem& element) override;
    bool SaveState(NyXmlItem& element) const override;
    void LoadState(const NyXmlItem& element) override;

protected:
    virtual void DrawTab(NyDrawer& drawer, int index, const NyRect& contentRect, std::uint8_t state);
    virtual void ShowContextMenu();

    bool PreprocessSystemEvent(NyControl* child, const NySystemEvent& event) override;
    bool OnButtonDown(const NySystemEvent& event) override;
    bool OnButtonUp(const NySystemEvent& event) override;
    bool OnPointerMove(const NySystemEvent& event) override;
    bool OnKeyDown(const NySystemEvent& event) override;
    void OnMouseLeave() override { SetHovered(-1); }

private:
    // What the style adds to each caption.
    struct Margins {
        int left, right, overlap;
    };

    Margins GetMargins() const;
    NyRepeaterButton& AddScrollButton(const NyString& id, NyStdIcon icon, NyLayout& layout);
    int ClampIndex(int index) const;
    NyControl* GetSelectedPage() const;
    void ApplySelection(int index);
    void ShowSelectedPage();
    void ShowScrollButtons();
    void UpdateScrollButtons();
    void OnScrollLeft();
    void OnScrollRight();
    void OnContextMenuItem();
    void SetHovered(int index);
    void PaintTab(NyDrawer& drawer, int index);

    NyList<std::unique_ptr<Tab>> tabs;
    NyValueBinding<int> selected;
    int hovered = -1;
    int scrollOffset = 0;
    bool fitAllButtons;
    bool isActualising = false;
    NyRepeaterButton& leftButton;
    NyRepeaterButton& rightButton;
    NyOwnedWindow<NyMenu> contextMenu;
};
