#pragma once

#include <memory>

// Sums up a row of spectra in one. The spectra are levels: natural logarithms of magnitudes.
class NySpectrumSummary {
public:
    enum Kind {
        Average, // of the latest spectra
        AverageSinceReset,
        FallingMaximum, // loses a factor of e per second
        MaximumSinceReset,
    };
    static constexpr int KindCount = 4;

    // The level of a magnitude of 1e-10, which is the least that a spectrum holds.
    static constexpr float Floor = -23.0258509f;

    // The averaged spectra count for Average only.
    static std::unique_ptr<NySpectrumSummary> Make(
        Kind kind, int bins, int averagedSpectra, double spectraPerSecond);
    virtual ~NySpectrumSummary() = default;

    virtual void Add(const float* spectrum) = 0;
    // Before the first spectrum, averages lie at the floor and maxima far below it.
    virtual void Read(float* summary) const = 0;
    virtual void Reset() = 0;
};
