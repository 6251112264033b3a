#pragma once

#include "tools/host/Sound.h"

struct Track {
    std::string name;
    Sound sound;
};

// Four bars for a small band, made to be played in a loop.
std::vector<Track> MakeSong();
