#pragma once

#include "gui/NyPanel.h"

#include <vector>

class NyListBox;
class NySplitter;
class NyTreeControl;
class NyTreeControlItem;

// Lets the user pick one of many strings that lie in folders: a tree of the folders beside the strings of
// one. Without folders it is a plain list.
class NyStringListBoxWithTree : public NyContainer {
public:
    NyStringListBoxWithTree(NyControl* parent, const NyString& id, const NyString& rootText);

    // The last part is the string; those before it are its folders, from the top.
    void AddString(const NyStringList& parts, int value);
    void SelectValue(int value); // throws when no string has it
    // Nothing in a folder without strings.
    std::optional<int> GetSelectedValue() const;

    void Actualise() override;
    void UpdateGeometry() override;

protected:
    NySplitter& splitter;
    NyTreeControl& tree;
    NyListBox& list;
    NyListBox& singleList;

private:
    struct Entry {
        NyTreeControlItem* folder;
        NyString text;
        int value;
    };

    void ShowFolders(bool show);
    NyListBox& GetVisibleList() const;

    std::vector<Entry> entries;
    std::vector<int> shownValues; // one for each row of the list
};

// The same as a dialog. It ends with Ok by its button, or by a double click on a string.
class NyStringListBoxWithTreeWindow : public NyStringListBoxWithTree {
public:
    NyStringListBoxWithTreeWindow(const NyString& id, const NyString& caption, const NyString& rootText);

private:
    void OnListDoubleClick();
};
