#pragma once

#include "controls/edits/NyEdit.h"

class NyMenu;

// An edit with a menu of texts to choose from. NotifyEvent does not tell of a choice.
class NyComboEdit : public NyEdit {
public:
    explicit NyComboEdit(NyControl* parent, const NyString& id = {}, const NyString& initialText = {});
    ~NyComboEdit() override;
    void LoadFromXml(const NyXmlItem& element) override;

    void SetItems(const NyStringList& texts);
    void ShowMenu();

    void GetHelpText(NyXmlItem& description) const override;

protected:
    bool OnKeyDown(const NySystemEvent& event) override;

private:
    void AddMenuButton();
    void OnMenuItemChosen();

    NyOwnedWindow<NyMenu> menu;
};
