/*
 * Builds a form for a mail address and a note, and passes both on to SubmitOnWorker. Submit reads
 * the texts from the edits, so the window must still exist when its owner calls it after Ok.
 */
#include "controls/messages/NyNoteWindow.h"

#include "controls/buttons/NyButton.h"
#include "controls/containers/AddLabeledControl.h"
#include "controls/edits/NyEdit.h"
#include "controls/workers/SubmitOnWorker.h"
#include "core/NyException.h"
#include "gui/layouts/Layouts.h"
#include "io/network/NySubmission.h"

NyNoteWindow::NyNoteWindow(
    NyControl* owner, const NyString& id, const NyString& title, const NyContentHandle* information)
    : NyWindow(owner, id, title.IsEmpty() ? Translate("Enter your note") : title)
{
    WindowOptions().closeOnDeactivate = false; // the note would be lost
    if (information) {
        auto& explanation = Add<NyStaticMultiLine>("info", *information);
        explanation.sizing.plasticAdaptSize = true;
        explanation.sizing.plasticAspect = 2;
        AddLayout<NyLayoutTop>().Add(explanation);
    }

    AddLayout<NyLayoutGrid>(2);
    emailEdit = &Add<NyEdit>("email", NyString(), true);
    AddLabeledControl(*this, NyContentHandle::FromString(Translate("E-mail")), *emailEdit);

    noteEdit = &Add<NyMultiLineEdit>("text", NyString(), true);
    // Otherwise an old note could come up again in the next window. The edit for the address keeps
    // its usual setting.
    noteEdit->saving.enableSaveState = false;
    noteEdit->geometry.minClientSize = {300, 300};
    SetClientControl(noteEdit);

    NyDialogButtonBar::CreateOkCancel(*this, true);
}

NyString NyNoteWindow::GetEmail() const
{
    return emailEdit->GetText();
}

NyString NyNoteWindow::GetNote() const
{
    return noteEdit->GetText();
}

bool NyNoteWindow::Submit(const NyString& address, const NyString& subject, const NyString& token)
{
    // Tested before anything is sent. A note of blanks passes, and so does an empty mail address.
    if (GetNote().IsEmpty())
        throw NyException("You did not specify any note.");
    // The worker gets the owner of this window, as the window itself has done its part by then.
    return SubmitOnWorker(GetOwner(), {address, subject, token, GetNote(), GetEmail()});
}
