#pragma once

#include "dsp/NyFFT.h"

#include <vector>

// Filters a stream with many taps at a cost that hardly depends on their number: by the spectra of whole
// blocks. The stream comes out one block later.
class NyFFTBlockFilter {
public:
    // One tap more than a power of two, which is the length of a block. Starts from silence.
    void SetTaps(const std::vector<float>& taps);
    void Reset();

    // The target may be the source.
    void Process(const float* source, float* target, int count);

private:
    int BlockLength() const { return fft.Size() / 2; }
    void ProcessBlock();

    NyFFT fft; // of two blocks
    std::vector<float> spectrum;
    std::vector<float> frame;   // the first half holds what has come in, and then the rest of the last block
    std::vector<float> overlap; // what the last block adds to the next one
    int position = 0;           // between the two
};
