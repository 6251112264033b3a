#pragma once

#include "controls/buttons/NyButton.h"

// What the commands beneath the tree of folders and beneath the list of files share. Texts are translated
// here, and "{0}" in them is the name. After a question the owner may be gone, or show other items.

// A button in a row of the owner's. The keyboard passes it by.
NyButton& AddCommandButton(
    NyControl& owner, NyLayout& row, const NyString& id, const NyString& caption, bool flat);

// Nothing when the user cancels or the owner has gone. A new name comes without the blanks around it.
std::optional<NyString> AskForName(NyControl& owner, const NyString& prompt, const NyString& name = {});
bool ConfirmDeletion(NyControl& owner, const NyString& question, const NyString& name);

// Within its folder, and never over what is there. Throws, also for a name that would lead elsewhere.
void RenameEntry(const NyString& path, const NyString& newName);
