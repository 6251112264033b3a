#pragma once

#include "controls/trees/NyTreeControlItem.h"
#include "dialogs/files/FolderLook.h"

// A folder in a tree. It reads its sub-folders when they are first needed, and forgets them when it is
// closed. One that cannot be read has none. What a link or a server's mount point leads to may not answer,
// and is left alone until the user opens it.
class NyDirectoryTreeDynamic : public NyTreeControlItem {
public:
    // The name of a root is its whole path, and it shows its `content` in place of that.
    NyDirectoryTreeDynamic(const NyString& folderName, bool withIcons);

    NyString GetPath() const;
    NyString GetRelativePath() const; // from the root
    // The sub-folder of that name, even if the listing has missed it; else one that differs only in case.
    NyDirectoryTreeDynamic* FindFolder(const NyString& folderName);
    // The disk is read again when the sub-folders are needed next.
    void ForgetChildren();

    NyString GetText() const override;
    bool CaseMatters() const override { return true; }
    NyContentHandle GetContent() const override;
    bool IsLeaf() override;
    // An empty folder can be closed too, so that it is read anew.
    bool CanToggleOpen() override { return IsOpen() || !IsLeaf(); }
    bool MayOpenUnasked() const override { return !leadsAway; }

    NyString name; // the paths of all below follow it
    const bool showsIcons;

protected:
    void EnsureListed() override;
    void OnClosed() override { ForgetChildren(); }

private:
    struct Look {
        NyFolderIcon icon;
        std::optional<NyStdFont> font;
    };

    const NyDirectoryTreeDynamic* GetParentFolder() const;
    const Look& GetLook() const;

    bool leadsAway = false;
    bool isListed = false;
    std::optional<bool> probedAsLeaf;
    mutable std::optional<Look> look; // read when the row is first shown
};
