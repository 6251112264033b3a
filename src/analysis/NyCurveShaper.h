#pragma once

#include "dsp/NySmoothingKernel.h"

#include <span>

// Prepares display curves of the spectral analyser for the eye.
class NyCurveShaper {
public:
    struct Settings {
        double slope = 0;        // in dB per octave
        double gain = 0;         // in dB
        double smoothness = 0;   // as a share of the whole axis
        int bands = 0;           // each as high as its highest point; 0 for a smooth curve
        bool keepsPeaks = false; // smoothing widens them, and lowers none

        bool operator==(const Settings&) const = default;
    };

    // Lets the held curve fall back a little, but not below the latest one. With a decay of 1 it never falls.
    static void Hold(float* held, const float* latest, double decay);
    // How strong two of the curves both are, for the strongest pair at each point. Small leaks count as none.
    static void FindCollisions(float* collisions, std::span<const float* const> curves);

    void Shape(float* curve, const Settings& settings);

    // Brings the highest point to 0 dB, unless the curve is silent.
    static void Normalize(float* curve);
    // Makes heights of magnitudes: 0 at the floor, 1 at 0 dB.
    static void ToHeights(float* curve, double floor); // in dB

private:
    NySmoothingKernel kernel;
};
