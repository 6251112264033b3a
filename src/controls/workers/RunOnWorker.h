#pragma once

#include "core/text/NyString.h"

#include <functional>

class NyCancellation;
class NyControl;

// Runs work that may wait long, such as for a server, on a thread of its own, while a modal window shows the
// information and a Cancel button. What the work throws is thrown here. False when it was cancelled: by the
// user, or because the editor goes. Nothing more should be shown or asked then.
//
// The work has always ended when this returns, so it may use the caller's variables. It must end soon after a
// cancel, and touch no control.
//
//     RunOnWorker(owner, Translate("Sending..."), [&](const NyCancellation& cancellation) {
//         SubmitNote(note, {.cancellation = &cancellation});
//     });
bool RunOnWorker(
    NyControl* owner, const NyString& information, const std::function<void(const NyCancellation&)>& work);
// Under a window of the caller's. The work is cancelled when that ends otherwise than with Ok.
bool RunOnWorker(NyControl& window, const std::function<void(const NyCancellation&)>& work);
