/*
 * Builds a dialog around one edit with a keyboard on the screen, and hands over its text after Ok.
 * AskForText waits and reads the edit itself. AskForTextModeless returns the dialog while it is
 * open, and OnHide later sends the text as an event.
 */
#include "controls/messages/NyEditTextDialog.h"

#include "controls/buttons/NyButton.h"
#include "controls/containers/NyStatic.h"
#include "controls/edits/NyKeyboardControl.h"
#include "gui/layouts/Layouts.h"
#include "gui/windows/NyWindows.h"

namespace {

constexpr char16_t BlackCircle = 0x25CF;

}

NyEditTextDialog::NyEditTextDialog(
    NyControl* owner, const NyContentHandle& information, const NyString& text, const NyTextRequest& request)
    : NyControl(nullptr, NyString::FromConstant(request.multiLine ? "EditDialogMultiLine" : "EditDialog"))
{
    CreateWindow(owner, request.title, NyCaptionType::Large, {}, {GetWindowWorkArea().Width() / 4, 1});
    if (request.title.IsEmpty())
        SetCaptionType(NyCaptionType::None);
    WindowOptions().saveWindowSize = request.multiLine; // that of a single line depends on the question
    auto& buttonRow = AddLayout<NyLayoutBottom>();

    NyControl* explanation = nullptr;
    // Without information the pointer stays null, which both ways of arranging have to bear.
    if (!information->IsEmpty()) {
        explanation = &Add<NyStatic>("Info", information);
        explanation->placing.border = {5, 10};
    }
    edit = request.multiLine ? &Add<NyMultiLineEdit>("Editor", text) : &Add<NyEdit>("Editor", text);
    edit->SetFilter(*request.filter);
    edit->SetMaskChar(request.password ? BlackCircle : 0);
    edit->placing.border = {5, 5};
    edit->saving.enableSaveState = false; // or it would come up with the answer to another question
    NyControl& keyboard = edit->CreateKeyboard(*this);
    if (request.multiLine)
        ArrangeMultiLine(explanation, keyboard);
    else
        ArrangeSingleLine(explanation, keyboard);

    AddButton(buttonRow, "Ok", NyStdIcon::Ok, NyModalValue::Ok).SetDefault();
    if (request.withCancel)
        AddButton(buttonRow, "Cancel", NyStdIcon::Cancel, NyModalValue::Cancel);
    edit->SetFocus();
}

void NyEditTextDialog::ArrangeSingleLine(NyControl* information, NyControl& keyboard)
{
    SetClientControl(information);
    // Layouts at the bottom pile up in the order they are added. The button row of the constructor
    // is the lowest, then comes the keyboard, and the edit is on top of it.
    AddLayout<NyLayoutBottom>().Add(keyboard);
    AddLayout<NyLayoutBottom>().Add(*edit);
    // Typing then replaces the proposed text at once.
    edit->SelectAll();
}

void NyEditTextDialog::ArrangeMultiLine(NyControl* information, NyControl& keyboard)
{
    auto& column = AddLayout<NyLayoutVertical>();
    if (information) {
        // The information and the keyboard take no share of spare height, which is left to the
        // edit.
        information->placing.ratio.y = 0;
        column.Add(*information);
    }
    edit->geometry.minClientSize = {200, 200};
    column.Add(*edit);
    keyboard.placing.ratio.y = 0;
    column.Add(keyboard);
}

NyButton& NyEditTextDialog::AddButton(NyLayout& row, const NyString& id, NyStdIcon icon, NyModalValue value)
{
    auto& button = Add<NyButton>(id, NyContentHandle::FromStdIcon(icon));
    // This value is what ShowModal returns and what OnHide compares with Ok.
    button.modalValue = value;
    row.Add(button);
    return button;
}

void NyEditTextDialog::OnHide()
{
    // Hiding may end in the deletion of the dialog. The watch is tested before any member is
    // touched again.
    const NyWatched<> self(this);
    NyControl::OnHide();
    if (self && GetModalResult() == NyModalValue::Ok)
        TextEvent.Send(this, edit->GetText());
}

bool AskForText(
    const NyContentHandle& information, NyString& text, NyControl* owner, const NyTextRequest& request)
{
    // Lasts until the function returns, and so for the whole time the user needs to answer.
    const NyCursorOverride usualCursor(std::nullopt);
    NyEditTextDialog dialog(owner, information, text, request);
    if (dialog.ShowModal() != NyModalValue::Ok)
        return false;
    text = dialog.GetEdit().GetText();
    return true;
}

std::unique_ptr<NyEditTextDialog> AskForTextModeless(
    const NyContentHandle& information, const NyString& text, NyControl* owner, const NyTextRequest& request)
{
    // Covers only the making and showing of the dialog here, not the time it stays open.
    const NyCursorOverride usualCursor(std::nullopt);
    auto dialog = std::make_unique<NyEditTextDialog>(owner, information, text, request);
    dialog->Show();
    return dialog;
}
