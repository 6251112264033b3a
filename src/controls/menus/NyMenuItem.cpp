/*
 * Builds menu rows as one-row markup tables with an icon cell and a text cell, and keeps the
 * submenu of an item. The text and icon constructors make such a row and hand it to the one that
 * takes finished content. A submenu is owned or borrowed, and each change of it passes through
 * BorrowSubmenu, which deletes an owned menu that is replaced.
 */
#include "controls/menus/NyMenuItem.h"

#include "controls/menus/NyMenu.h"
#include "richtext/NySTML.h"

namespace {

NyString ImageOf(NyMenuItem::Icon icon)
{
    return icon ? FormatText("<img icon={0} align=center valign=center>", GetIdentifier(*icon)) : NyString();
}

NyContentHandle MakeRow(const NyString& image, const NyString& textCell, const NyBitmap* bitmap = nullptr)
{
    // This cell is made even without an image, so that texts line up with those of rows that have
    // icons.
    const NyString iconCell =
        "<td valign=center width=MaxStdIconSizeX fillalpha=50 padding=3>" + image + "</td>";
    const auto document =
        std::make_shared<NySTML>("<tr padding=0 cellspaces=0 height=100%>" + iconCell + textCell + "</tr>");
    if (bitmap)
        document->AddImage(0, bitmap);
    NyContentHandle row = NyContentHandle::FromSTML(document);
    row.Edit().SetBorder(0, 0);
    return row;
}

NyString TextCell(const NyString& text)
{
    return "<td valign=center>" + text + "</td>";
}

NyString DescribedCell(const NyString& title, const NyString& description)
{
    return "<td valign=center autosize=1><p><b>" + title + "</b><p>" + description + "</td>";
}

} // namespace

NyMenuItem::NyMenuItem(const NyContentHandle& shown, int itemValue)
    : NyListBoxItem(shown)
    , value(itemValue)
{
}

NyMenuItem::NyMenuItem(const NyString& text, Icon icon, int itemValue)
    : NyMenuItem(MakeRow(ImageOf(icon), TextCell(text)), itemValue)
{
}

NyMenuItem::NyMenuItem(const NyString& title, const NyString& description, Icon icon, int itemValue)
    : NyMenuItem(MakeRow(ImageOf(icon), DescribedCell(title, description)), itemValue)
{
}

NyMenuItem::NyMenuItem(const NyString& text, const NyBitmap& borrowedIcon, int itemValue)
    : NyMenuItem(
        MakeRow("<img number=0 align=center valign=center>", TextCell(text), &borrowedIcon), itemValue)
{
}

NyMenuItem::~NyMenuItem()
{
    // Deletes the submenu if it is owned; a borrowed one is only let go.
    BorrowSubmenu(nullptr);
}

NyMenu& NyMenuItem::CreateSubmenu()
{
    SetSubmenu(std::make_unique<NyMenu>());
    return *submenu.Get();
}

void NyMenuItem::SetSubmenu(std::unique_ptr<NyMenu> menu)
{
    BorrowSubmenu(menu.release());
    // Set last, because BorrowSubmenu clears it.
    ownsSubmenu = true;
}

void NyMenuItem::BorrowSubmenu(NyMenu* menu)
{
    // Borrowing the very menu that is owned gives up ownership without deleting it.
    if (std::exchange(ownsSubmenu, false) && menu != submenu.Get())
        delete submenu.Get();
    submenu = menu;
}

NyMenu* NyMenuItem::GetSubmenu() const
{
    return submenu.Get();
}
