#pragma once

#include "dsp/NyFFT.h"
#include "dsp/NySignalWindow.h"

#include <vector>

// Cuts a signal into frames that overlap, and hands on the spectrum of each under a Hann window.
class NyAudioFFTReader {
public:
    // The size is a power of two; the overlap is the part of a frame that the next one has too.
    explicit NyAudioFFTReader(int frameSize = 4096, double overlap = 0);
    virtual ~NyAudioFFTReader() = default;

    void AddSamples(const float* samples, int count);

    int FrameSize() const { return window.Length(); }
    int Hop() const { return FrameSize() - keepSamples; }

protected:
    // The order of the spectrum is that of NyRealFFT.
    virtual void ProcessFrame(const float* spectrum) = 0;

private:
    NySignalWindow window;
    NyFFT fft;
    int keepSamples;
    std::vector<float> input;
    std::vector<float> frame;
    int fillPosition = 0;
};
