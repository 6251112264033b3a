#pragma once

#include "core/containers/NyPointerHolder.h"
#include "gui/content/NyContentHandle.h"

// What a row of a list, a tree or a menu shows. A kind of item whose text or check lives elsewhere overrides
// how to get at it. Whoever changes an item that is shown calls Actualise of its control.
class NyRowItem : public NyObject {
public:
    NyRowItem(); // for a text on one line, at the left
    explicit NyRowItem(const NyContentHandle& shown)
        : content(shown)
    {
    }
    void LoadFromXml(const NyXmlItem& element);

    // The name by which searches and saved state know the item. Without one it is not saved.
    virtual NyString GetText() const { return content->GetText(); }
    virtual bool CaseMatters() const { return false; } // in that name, as it does in those of files
    virtual NyContentHandle GetContent() const { return content; }
    virtual NyCheckBoxState GetCheck() const { return check; }
    virtual void SetCheck(NyCheckBoxState state) { check = state; }

    NyCheckBoxState GetToggledCheck() const;
    static NyCheckBoxState CheckFromNumber(std::int64_t number); // as files have it

    NyContentHandle content;
    NyPointerHolder<NyObject> attached; // the caller's own
    bool enabled = true;
    bool hasCheckBox = true; // shown by a control with itemChecks

private:
    NyCheckBoxState check = NyCheckBoxState::Off;
};

// A row of a list.
class NyListBoxItem : public NyRowItem {
public:
    using NyRowItem::NyRowItem;

    bool selected = false; // in a list with multiSelect
};

// A row of a list that shows one text.
class NyStringListBoxItem : public NyListBoxItem {
public:
    explicit NyStringListBoxItem(const NyString& text)
        : NyListBoxItem(NyContentHandle::FromString(text))
    {
    }
};
