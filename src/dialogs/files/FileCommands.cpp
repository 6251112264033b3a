/*
 * Builds command buttons, asks for names and confirmations, and renames entries. The questions are
 * modal and can outlive their owner, so both watch it and report a vanished owner just like a
 * refusal.
 */
#include "dialogs/files/FileCommands.h"

#include "controls/messages/NyEditTextDialog.h"
#include "controls/messages/NyMessageDialogWindow.h"
#include "core/files/Paths.h"
#include "dialogs/files/FileNames.h"
#include "gui/layouts/NyLayout.h"

NyButton& AddCommandButton(
    NyControl& owner, NyLayout& row, const NyString& id, const NyString& caption, bool flat)
{
    auto& button = owner.Add<NyButton>(id, NyContentHandle::FromString(Translate(caption)));
    button.SetControlType(flat ? NyControlType::NoBackground : NyControlType::Button);
    // Clicking still works; only the Tab key skips the button.
    button.handling.tabStop = false;
    row.Add(button);
    return button;
}

std::optional<NyString> AskForName(NyControl& owner, const NyString& prompt, const NyString& name)
{
    const NyWatched<> watched(&owner);
    NyString answer = name;
    if (!AskForText(NyContentHandle::FromString(FormatText(Translate(prompt), name)), answer, &owner)
        || !watched)
        return std::nullopt;
    // A suggestion accepted unchanged is not trimmed, so an existing name that ends in a blank is
    // not altered by merely pressing OK.
    if (answer != name)
        answer.Trim();
    return FromTypedPath(answer);
}

bool ConfirmDeletion(NyControl& owner, const NyString& question, const NyString& name)
{
    const NyWatched<> watched(&owner);
    // The watch must come second, since its answer counts only after the dialog has closed.
    return ShowQuestionMessage(FormatText(Translate(question), name), &owner, false) && watched;
}

void RenameEntry(const NyString& path, const NyString& newName)
{
    if (!IsEntryName(newName))
        throw NyException("Could not rename file \"{0}\" to \"{1}\".", path, newName);
    NyFile::Rename(path, ReplaceFileName(path, newName));
}
