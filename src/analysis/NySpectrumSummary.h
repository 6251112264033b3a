#pragma once

#include <memory>

// Sums up a row of spectra in one. All of them are magnitudes.
class NySpectrumSummary {
public:
    enum Kind {
        Average,           // of the latest spectra
        AverageSinceReset, // of the levels
        FallingMaximum,    // loses a factor of e per second
        MaximumSinceReset,
    };
    static constexpr int KindCount = 4;

    // The least that a spectrum holds, and its level: the natural logarithm.
    static constexpr float LeastMagnitude = 1e-10f;
    static constexpr float Floor = -23.0258509f;

    // The averaged spectra count for Average only.
    static std::unique_ptr<NySpectrumSummary> Make(
        Kind kind, int bins, int averagedSpectra, double spectraPerSecond);
    virtual ~NySpectrumSummary() = default;

    virtual void Add(const float* spectrum) = 0;
    // Before the first spectrum, averages are the least magnitude and maxima are 0.
    virtual void Read(float* summary) const = 0;
    virtual void Reset() = 0;
};
