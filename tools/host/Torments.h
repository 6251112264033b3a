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
