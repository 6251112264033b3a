#pragma once

#include <vector>

// What the transforms of one size share. A real transform of 2 n values is a complex one of n pairs, and a
// last step that takes the spectra of the even and the odd values apart. The complex one runs in passes that
// leave everything in order, each from one array to another (Stockham).
struct NyFFTPlan {
    struct Pass {
        int radix;
        int stride;   // values that lie side by side and are treated alike
        int twiddles; // where its factors begin
    };

    int pairs = 0;
    std::vector<Pass> passes;    // the first has radix 8 and stride 1
    std::vector<float> twiddles; // of all passes
    std::vector<float> splitRe;  // the factors of the last step
    std::vector<float> splitIm;
};

// The passes, built for every processor and for those with AVX2. The work arrays hold 2 * pairs floats each.
struct NyFFTPasses {
    void (*forward)(const NyFFTPlan& plan, float* values, float* const work[2]);
    void (*inverse)(const NyFFTPlan& plan, float* values, float* const work[2]);
    void (*power)(
        const NyFFTPlan& plan, const float* signal, const float* window, float* power, float* const work[2]);
};
extern const NyFFTPasses NyFFTForEveryProcessor;
extern const NyFFTPasses NyFFTWithAVX2;
