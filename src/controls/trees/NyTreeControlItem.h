#pragma once

#include "controls/lists/NyRowItem.h"

class NyTreeControl;

// An item of a tree, which owns those below it. The control that shows it hears of every change of the
// structure by itself, and shows it at its next Actualise.
//
// A kind of item that finds its children only when they are needed overrides the virtual functions.
class NyTreeControlItem : public NyRowItem {
public:
    using Children = NyList<std::unique_ptr<NyTreeControlItem>>;
    using NyRowItem::NyRowItem;

    // With all items below it. Returns the last of them that asks to be selected.
    NyTreeControlItem* LoadFromXml(const NyXmlItem& element);

    template <class Kind = NyTreeControlItem, class... Arguments>
    Kind& NewChild(Arguments&&... arguments)
    {
        return static_cast<Kind&>(AddChild(std::make_unique<Kind>(std::forward<Arguments>(arguments)...)));
    }
    NyTreeControlItem& AddChild(std::unique_ptr<NyTreeControlItem> child);
    void DeleteChild(NyTreeControlItem& child);
    void DeleteChildren();

    const Children& GetChildren();
    const Children& GetListedChildren() const { return children; } // without looking for any
    virtual bool IsLeaf() { return children.IsEmpty(); }
    virtual bool CanToggleOpen() { return !IsLeaf(); }
    virtual bool MayOpenUnasked() const { return true; }      // when a saved state comes back
    NyTreeControlItem* FindChildByText(const NyString& text); // see NyTextIndex

    NyTreeControlItem* GetParent() const { return parent; }
    NyTreeControlItem* GetNext() const { return GetSibling(position + 1); }
    NyTreeControlItem* GetPrevious() const { return GetSibling(position - 1); }
    int GetDepth() const; // 0 for a root
    // Whether the other is this item or lies somewhere below it.
    bool Contains(const NyTreeControlItem* other) const;

    bool IsOpen() const { return open; }
    void SetOpen(bool newOpen);

protected:
    // Called whenever the children are needed, to add them if that has not been done.
    virtual void EnsureListed() { }
    // The children may be deleted now.
    virtual void OnClosed() { }

private:
    friend class NyTreeControl;

    NyTreeControlItem* GetSibling(int index) const;
    NyTreeControl* FindControl() const;

    NyTreeControlItem* parent = nullptr;
    NyTreeControl* control = nullptr; // of a root
    Children children;
    int position = 0; // among its siblings
    int row = 0;      // where its control has put it last
    bool open = true;
};
