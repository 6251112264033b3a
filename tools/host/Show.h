#pragma once

#include "tools/host/HostedPlugin.h"

struct ShowOptions {
    Standard standard = Standard::Vst3;
    std::vector<std::string> files; // one track of each; none for the little song
    int trackCount = 0;             // 0 for as many as there are
    double seconds = 0;             // 0 until the window is closed
    std::string pictureFolder;      // none for a window on the user's display
};

// Plays all tracks in a loop, each through a plug-in of its own, in real time and without a sound card, and
// shows the editor of the first.
void Show(const std::string& library, const ShowOptions& options);
