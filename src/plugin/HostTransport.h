#pragma once

#include "effect/NyAudioEffectPlugin.h"

// Where the host's song stands at the start of a block. Belongs to the audio thread.
class HostTransport {
public:
    // The start of the bar snaps to the quarter notes, or to the shorter notes that the bar counts.
    void SetSong(const NyTransport& reported);
    // A cycle without length is none.
    void SetCycle(double start, double end);
    // Compares with the block before: the song's position must have been set.
    void SetPlaying(bool nowPlaying);

    // What effects are told: only the tempo until a host has reported anything.
    NyTransport ForEffect() const;

    NyTransport song{120, 0, 0, 4, 4};
    double cycleStart = -1; // in quarter notes; -1 without a cycle
    double cycleEnd = -1;
    bool isReported = false;
    bool isPlaying = false;
    bool hasJumped = false;
    bool hasStartedOrStopped = false;

private:
    double lastPosition = 0; // while playing
};
