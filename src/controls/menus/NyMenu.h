#pragma once

#include "controls/lists/NyListBox.h"
#include "controls/menus/NyMenuItem.h"

// A popup menu: a list that is its own window, and opens at the pointer.
//
//     NyMenu menu;
//     menu.AddItem(Translate("Copy"), NyStdIcon::ClipboardCopy).OnChosen.Connect(this, &Editor::Copy);
//     menu.AddItem(Translate("Zoom"), {}).CreateSubmenu().AddItem("200%", {}, 200);
//     if (menu.ShowModal(this) == NyModalValue::Ok)
//         Use(menu.GetChosenValue());
//
// After Show, ask in a handler of HiddenEvent. What is chosen in a submenu is reported by the first menu.
class NyMenu : public NyListBox {
public:
    static constexpr int NothingChosen = -1;

    explicit NyMenu(NyControl* owner = nullptr, const NyString& id = {});

    NyMenuItem& AddItem(std::unique_ptr<NyMenuItem> item);
    NyMenuItem& AddItem(const NyString& text, NyMenuItem::Icon icon, int value = 0);
    NyMenuItem& AddItem(const NyContentHandle& content, int value = 0);
    void AddSeparator();
    NyMenuItem& GetItem(int index) const { return NyListBox::GetItem<NyMenuItem>(index); }

    NyModalValue ShowModal(std::optional<NyControl*> owner = KeepOwner) override;
    void Show(std::optional<NyControl*> owner = KeepOwner) override;
    // For a menu bar. The target gets the keys that the menu has no use for, and hears by OnMenuClosed that
    // it should call HideChain.
    void PopupAt(NyPoint screenPosition, NyControl& owner, NyControl* target);
    void HideChain(); // with its open submenus

    int GetChosenValue() const { return chosenValue; }
    NyMenuItem* GetChosenItem() const { return chosenItem; } // null when nothing was chosen
    void ChooseCurrent();
    void Cancel();

    NySize ComputeContentSize() override;
    NyStdCursor GetCursorAt(NyPoint local) override;
    void LoadState(const NyXmlItem& element) override;

protected:
    void LoadItemFromXml(const NyXmlItem& element) override;
    void SelectByClick(const NySystemEvent& event, int index) override;
    void DrawItemContent(NyDrawer& drawer, const NyRect& rect, int index) override;
    bool OnKeyDown(const NySystemEvent& event) override;
    bool OnKeyUp(const NySystemEvent& event) override;
    void OnWindowDeactivated(const NySystemEvent& event) override;
    void OnBecameHidden() override;

private:
    void PrepareToOpen(std::optional<NyControl*> owner, NyPoint screenPosition);
    void CloseChain(NyMenuItem* chosen);
    NyMenu& GetRootMenu();
    bool IsInChain(const NyControl* window);
    void OpenSubmenuOfCurrent();
    void CloseSubmenu();
    int GetArrowRoom() const;

    NyMenuItem* chosenItem = nullptr;
    int chosenValue = NothingChosen;
    bool hasSubmenus = false;
    bool isOpen = false;
    NyWatched<NyMenu> parentMenu;
    NyWatched<NyMenu> openSubmenu;
    NyWatched<> forwardTarget;
};
