#pragma once

#include "dsp/NySmoothingKernel.h"

// Prepares display curves of the spectral analyser for the eye.
class NyCurveShaper {
public:
    struct Settings {
        double slope = 0;      // in dB per octave
        double gain = 0;       // in dB
        double smoothness = 0; // as a share of the whole axis
        int bands = 0;         // each as high as its highest point; 0 for a smooth curve
    };

    void Shape(float* curve, const Settings& settings);

    // Brings the highest point to 0 dB, unless the curve is silent.
    static void Normalize(float* curve);
    // Makes heights of magnitudes: 0 at the floor, 1 at 0 dB.
    static void ToHeights(float* curve, double floor); // in dB

private:
    NySmoothingKernel kernel;
};
