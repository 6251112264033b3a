#pragma once

#include "controls/lists/NyRowItem.h"
#include "gui/NyControl.h"

class NyMenu;

// A row of a menu, or a caption of a menu bar.
//
// Texts are markup: pass names through EscapeSTML. Rows that are made of them have a column for the icon,
// also without one.
class NyMenuItem : public NyListBoxItem {
public:
    using Icon = std::optional<NyStdIcon>;

    explicit NyMenuItem(const NyContentHandle& shown, int itemValue = 0);
    NyMenuItem(const NyString& text, Icon icon, int itemValue = 0);
    NyMenuItem(const NyString& title, const NyString& description, Icon icon, int itemValue);
    NyMenuItem(const NyString& text, const NyBitmap& borrowedIcon, int itemValue = 0);
    ~NyMenuItem() override;

    NyEvent<NyOnNotifyParams> OnChosen;

    // An item with a submenu opens it, and cannot be chosen. Either kind may be deleted before the item.
    NyMenu& CreateSubmenu();
    void SetSubmenu(std::unique_ptr<NyMenu> menu);
    void BorrowSubmenu(NyMenu* menu);
    NyMenu* GetSubmenu() const;

    int value; // what the menu reports

private:
    NyWatched<NyMenu> submenu;
    bool ownsSubmenu = false;
};
