/*
 * Sends a submission on a worker thread and hands it the cancellation, through which the Cancel
 * button can end the sending.
 */
#include "controls/workers/SubmitOnWorker.h"

#include "controls/workers/RunOnWorker.h"
#include "core/NyException.h"
#include "io/network/NySubmission.h"

bool SubmitOnWorker(NyControl* owner, const NySubmission& submission)
{
    return RunOnWorker(owner, Translate("Sending..."),
        [&](const NyCancellation& cancellation) { SubmitNote(submission, {.cancellation = &cancellation}); });
}
