#pragma once

#include "gui/NyControl.h"

// What F1 and the help button of a caption do. Each tells the user of its own failures.

// Waits for the user in a window, from which the same help can be opened in the web browser.
void ShowHelpWindow(NyHelpMode mode, NyControl& control);

// For the writers of manuals. The first asks where its page should go.
void SaveDocumentation(NyControl& control);
// The whole window of the control, under the name of the module and the first free number.
void SaveScreenshot(NyControl& control);
