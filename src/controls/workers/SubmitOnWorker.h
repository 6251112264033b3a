#pragma once

class NyControl;
struct NySubmission;

// Sends a note or a preset to the maker under a window that can be cancelled. False when it was; a failure
// throws.
bool SubmitOnWorker(NyControl* owner, const NySubmission& submission);
