#pragma once

#include <string>

// What a plug-in has to bear in real hosts, and more. Each says on standard error what went wrong, and
// answers whether all went well.

// Instances of both standards come and go on several threads, and play while their settings change.
bool TormentPlugins(const std::string& library, double seconds);
// Neither a thread nor a part of the library may stay behind.
bool LoadAndUnload(const std::string& library, int times);
// The caller ends the process while the audio still runs.
void PlayForEver(const std::string& library);

// The same with editors, on an X server of their own.
//
// Random input while audio runs, states are loaded and instances come and go; then, with a menu or dialog
// open, the editor is closed, its instance deleted or its parent destroyed.
bool TormentEditors(const std::string& library, double seconds);
// Neither a window, a thread, a descriptor, memory nor a part of the library may stay behind.
bool OpenAndCloseEditors(const std::string& library, int times);
// The caller ends the process while a menu or dialog is open.
bool LeaveEditorOpen(const std::string& library);
