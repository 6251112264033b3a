#pragma once

#include "dsp/NyAudioFFTReader.h"

#include <array>

// Finds the fundamental of a signal between 50 and 2000 Hz: the bin by its harmonics, the exact frequency by
// how the bin's phase advances from frame to frame.
class NyPitchDetectorFFT final : public NyAudioFFTReader {
public:
    NyPitchDetectorFFT();

    // Starts anew, and takes over holdTime and speed.
    void SetSampleRate(double rate);
    // In hertz; 0 until one was found.
    double Frequency() const { return frequency; }

    double levelThreshold = -1; // above 0, frames without a bin of that level are skipped
    double minFrequency = 50;
    double maxFrequency = 2000;
    double holdTime = 0; // seconds that a pitch must stay before it counts
    double speed = 1;    // below 1, the result follows in limited steps

private:
    static constexpr int Size = 4096;
    static constexpr int Bins = Size / 2;
    using Magnitudes = std::array<float, Bins>;

    void ProcessFrame(const float* spectrum) override;
    void EstimateFrequencies(const float* spectrum);
    int FindPitchBin() const;
    int WeighByHarmonics(Magnitudes& work, int peak) const;
    bool Confirm(double found);
    void SetFrequency(double found);

    double binWidth = 0;
    int lowBin = 0;
    int highBin = 0; // the first that is too high
    Magnitudes magnitudes{};
    std::array<double, Bins> previousPhase{};
    std::array<double, Bins> trueFrequency{};

    int holdFrames = 0;
    double candidate = 0;
    int candidateCount = 0; // frames that the candidate still has to stay
    double maxLogStep = 0;  // in decades; 0 for no limit
    double frequency = 0;
};
