#pragma once

#include "dsp/NyBiquadCascade.h"
#include "dsp/NyFFTBlockFilter.h"

// Takes one channel to a multiple of the host's sample rate and back.
class NyOversampler {
public:
    struct Design {
        double sampleRate = 44100; // of the host
        int factor = 1;
        bool hasLinearPhase = true; // at the price of latency

        int Latency() const; // of both ways together, in samples of the host
    };

    // Starts from silence.
    void SetDesign(const Design& newDesign);

    // The count is that of the host; the other side holds `factor` times as many samples.
    void Upsample(const float* source, float* target, int count);
    void Downsample(float* source, float* target, int count); // filters the source in place

private:
    struct Way {
        NyFFTBlockFilter linear;
        NyChannelFilter recursive;
    };
    void Filter(Way& way, float* samples, int count);

    Design design;
    NyBiquadCascade lowPass;
    Way up;
    Way down;
};
