#pragma once

#include "core/text/NyString.h"

#include <functional>

// Tells the user of a failure that no window of the library can report: on standard error, and in a box while
// somebody can show one. Any thread may call it. Never waits and never fails.
void ShowWarningMessage(const NyString& text);

// For the one who shows the boxes. It hears each warning on the thread that gives it, and must not wait. When
// this returns, the one before is not called any more. Null is nobody.
using NyWarningReceiver = std::function<void(const NyString&)>;
void SetWarningReceiver(const NyWarningReceiver* newReceiver);
