#pragma once

#include "core/threads/NyLock.h"
#include "modulation/NyEnvelopeComputer.h"

// The shape of a note: delay, attack, hold, decay, sustain and release, or two curves that the user has
// drawn.
class NyADSR {
public:
    NyADSR();

    // Makes the shape anew, after every change of a setting. It allocates only for custom shapes with more
    // points than before.
    void Update();

    // Durations are in seconds, levels from 0 to 1, shapes from -1 to 1.
    double delay = 0;
    double attack = 0;
    double hold = 0;
    double decay = 0;
    double release = 0;
    double sustain = 1;
    double smoothing = 0;
    double attackShape = 0;
    double decayShape = 0;
    double releaseShape = 0;
    double timeScale = 1; // units of the shape's x in a second

    bool customShapes = false;
    NyEnvelope customAttack;
    NyEnvelope customRelease;

    // What Update makes: the x of the corners, and the shape.
    double delayEnd = 0;
    double attackEnd = 0;
    double holdEnd = 0;
    double decayEnd = 0;
    double releaseStart = 0;
    double end = 0;
    NyEnvelope envelope;
    NyEnvelopeComputer computer;

    // Held by Update, and by whoever changes settings or reads the shape. An effect may name its own.
    NySynchronizer* lock = &ownLock;

private:
    void UpdateCorners();
    void MakeStandardShape();
    void MakeCustomShape();

    NyEnvelope fading; // room for MakeCustomShape
    NyAudioLock ownLock;
};
