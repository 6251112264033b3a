#pragma once

#include "core/threads/NyRelaxed.h"

// Measures the channels of a track. The track calls it under its audio lock: Process on the audio thread,
// Setup on whichever thread sets the track up or attaches the meter. The GUI thread reads and resets it at
// any time.
class NyChannelMeter {
public:
    static constexpr int MaxChannels = 8;

    virtual ~NyChannelMeter() = default;

    virtual void Setup(double sampleRate, int channels);
    // A meter that needs only peaks leaves this as it is, and gets them by AddPeak.
    virtual void Process(const float* const* channels, int count);
    // The same for a second signal beside the first.
    void ProcessSecondary(const float* const* channels, int count);

    virtual void AddPeak(int /*channel*/, double /*peak*/, int /*sampleCount*/) { }
    virtual void AddPeakSecondary(int /*channel*/, double /*peak*/, int /*sampleCount*/) { }

    // Forgets the results. Reset forgets the signal that is still being measured, too.
    virtual void ResetValues() = 0;
    virtual void Reset() = 0;

    NyRelaxed<int> firstChannel = 0;  // of the track: it is the meter's channel 0
    NyRelaxed<int> frontChannels = 3; // of the track: surrounds follow them

protected:
    int channelCount = 0; // of the track
};
