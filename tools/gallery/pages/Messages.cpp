/*
 * Shows the modal message windows one at a time, on pages that each pair a title with a callback.
 * A callback gets the owner control, builds its window over it and drops the result, since only
 * the look and the handling matter. Most input is made up on the spot from LongText, which is
 * repeated where more text is wanted. The progress and worker pages do no real work; they only
 * wait for a cancellation.
 */
#include "controls/messages/NyEditTextDialog.h"
#include "controls/messages/NyMessageDialogWindow.h"
#include "controls/messages/NyNoteWindow.h"
#include "controls/messages/NyProgressWindow.h"
#include "controls/messages/NyViewerWindow.h"
#include "controls/workers/RunOnWorker.h"
#include "core/threads/NyCancellation.h"
#include "tools/gallery/GalleryPage.h"

#include <poll.h>

namespace {

constexpr char LongText[] =
    "A message that is longer than its window is wide goes on in the next line, and the "
    "window grows until all of it can be read. ";

const GalleryPage messages("Messages", [](NyControl* owner) {
    ShowInformationMessage("Your note has successfully been posted.", owner);
    // The error follows only when the question returns true. Its text starts with an NyString,
    // because two char arrays cannot be added with a plus.
    if (ShowQuestionMessage("Shall an error be shown?", owner, true))
        ShowErrorMessage(NyString(LongText) + LongText + LongText, owner);
});

const GalleryPage text("Text entry", [](NyControl* owner) {
    NyString name = "Lead vocal";
    AskForText(Text("Rename the track to"), name, owner, {.title = "Rename"});
});

const GalleryPage number("Text entry of a number", [](NyControl* owner) {
    NyString gain = "-6.5";
    AskForText(Text("Gain"), gain, owner, {.filter = &NyCharFilter::FloatFilter});
});

const GalleryPage lines("Text entry of many lines", [](NyControl* owner) {
    NyEditTextDialog(owner, Text("Describe the preset"), {}, {.title = "Description", .multiLine = true})
        .ShowModal();
});

const GalleryPage viewer("Viewer", [](NyControl* owner) {
    NyString markup;
    // Each paragraph carries LongText twice, 250 characters, so 60 of them give some 15000
    // characters to scroll through.
    for (int i = 1; i <= 60; ++i)
        markup += FormatText("<p><b>Paragraph {0}</b> {1}</p>", i, NyString(LongText) + LongText);
    NyViewerWindow(owner, {}, NyContentHandle::FromSTMLText(markup)).ShowModal();
});

const GalleryPage note("Note", [](NyControl* owner) {
    // Needs a name of its own, because the window takes its address and uses it while it is shown.
    const NyContentHandle information = Text(LongText);
    NyNoteWindow(owner, {}, {}, &information).ShowModal();
});

// The work is a timer's here, so that the window stays until it is cancelled.
class EndlessProgress : public NyProgressWindow {
public:
    explicit EndlessProgress(NyControl* owner)
        : NyProgressWindow(Text("Reading folders"), owner, 0, 10, 3, true, 2)
    {
        SetInfoText(Text("Reading files"), 1);
        WindowOptions().closeOnEscape = true;
    }

private:
    void OnTimer() override
    {
        // The base class handles the tick first. Then a tick either closes the window or adds a
        // step, so no progress is added once the cancellation has been seen.
        NyProgressWindow::OnTimer();
        if (cancelled.Get())
            Close();
        else
            AddProgress(1, 1);
    }
};

const GalleryPage progress("Progress", [](NyControl* owner) { EndlessProgress(owner).ShowModal(); });

const GalleryPage worker("Worker", [](NyControl* owner) {
    RunOnWorker(owner, "Waiting for a server that never answers...", [](const NyCancellation& cancellation) {
        // The timeout of -1 sets no time limit, so poll sleeps until the cancellation makes its
        // descriptor readable. Without that descriptor in the set, nothing here could end the
        // wait.
        pollfd cancel{cancellation.GetDescriptor(), POLLIN, 0};
        poll(&cancel, 1, -1);
    });
});

} // namespace
