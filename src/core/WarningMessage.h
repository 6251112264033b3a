#pragma once

#include "core/text/NyString.h"

// Tells the user of a failure that happens before any window of the library exists. Never waits and never
// fails.
void ShowWarningMessage(const NyString& text);
