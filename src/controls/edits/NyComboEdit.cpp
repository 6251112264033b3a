#include "controls/edits/NyComboEdit.h"

#include "controls/buttons/NyButton.h"
#include "controls/menus/NyMenu.h"
#include "gui/layouts/NyLayoutSide.h"
#include "io/xml/NyXmlItem.h"

namespace {

constexpr char Purpose[] =
    "Combo-edit control is editable like normal editor, "
    "however you can use button located on the right side to show a menu containing predefined values ";
constexpr char MenuHelp[] =
    "<control>Up or Down key</control> or a click on the button shows the menu.";

} // namespace

NyComboEdit::NyComboEdit(NyControl* parent, const NyString& id, const NyString& initialText)
    : NyEdit(parent, id, initialText, true)
    , menu(std::make_unique<NyMenu>())
{
    menu->HiddenEvent.Connect(this, &NyComboEdit::OnMenuItemChosen);
    AddMenuButton();
}

NyComboEdit::~NyComboEdit() = default;

void NyComboEdit::AddMenuButton()
{
    auto& button = Add<NyButton>("Menu", NyContentHandle::FromStdIcon(NyStdIcon::Down));
    button.helping.useParentHelp = true;
    button.ClickEvent.Connect(this, &NyComboEdit::ShowMenu);
    AddLayout<NyLayoutRight>().Add(button);
}

void NyComboEdit::LoadFromXml(const NyXmlItem& element)
{
    NyEdit::LoadFromXml(element);
    NyStringList texts;
    if (const NyXmlItem* items = element.FindSubItem("items")) {
        NyXmlItemIterator iterator(*items, "item");
        while (const NyXmlItem* item = iterator.Next())
            texts.Append(item->GetRequiredAttribute("text"));
    }
    SetItems(texts);
}

void NyComboEdit::SetItems(const NyStringList& texts)
{
    NyList<std::unique_ptr<NyListBoxItem>> items;
    for (const NyString& itemText : texts)
        items.Append(std::make_unique<NyMenuItem>(NyContentHandle::FromString(itemText)));
    menu->SetItems(std::move(items));
}

void NyComboEdit::ShowMenu()
{
    menu->Show(this);
}

void NyComboEdit::OnMenuItemChosen()
{
    if (const NyMenuItem* chosen = menu->GetChosenItem())
        SetText(chosen->GetText());
}

bool NyComboEdit::OnKeyDown(const NySystemEvent& event)
{
    if (event.keyCode != NyKey::Up && event.keyCode != NyKey::Down)
        return NyEdit::OnKeyDown(event);
    ShowMenu();
    return true;
}

void NyComboEdit::GetHelpText(NyXmlItem& description) const
{
    NyEdit::GetHelpText(description);
    DescribeUsage(description, "Combo-edit", Purpose, {MenuHelp});
}
