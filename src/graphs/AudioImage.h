#pragma once

#include "bitmaps/NyBitmap.h"
#include "graphs/NyPixelScale.h"
#include "platform/vector/VectorArithmetic.h"

#include <vector>

class NyAudioSample;

// Knows the extremes of a sample block by block, so that the picture of a long one need not read all of it.
// The sample must outlive it, unchanged.
class NyAudioPeaks {
public:
    explicit NyAudioPeaks(const NyAudioSample& measured);

    // Exactly those of the samples from `begin` to before `end`, which are at least one.
    NyVectorRange GetExtremes(int channel, int begin, int end) const;

    const NyAudioSample& sample;

private:
    static constexpr int BlockSize = 256;
    struct Blocks {
        std::vector<float> minima;
        std::vector<float> maxima;
    };

    std::vector<Blocks> channels;
};

// The first goes from -1 to 1, all others from 0 to 1.
enum class NyAmplitudeScale { Linear, Magnitude, Power, Decibels90, Decibels120 };

// What a picture shows of a sample, and how.
struct NyAudioImageView {
    int first = 0; // both samples are shown
    int last = 0;
    NyInterval amplitudes{-1, 1}; // on the scale; the high end lies at the top, or at the left
    NyAmplitudeScale scale = NyAmplitudeScale::Linear;
    bool vertical = false; // time runs upward
    NyColor evenColor{};   // of the channels, counted from 0; a single one is black
    NyColor oddColor{};
};

// Draws the waveform over the whole image, which should be transparent white. Throws for an empty one.
void RenderAudioImage(const NyAudioPeaks& audio, NyBitmap& image, const NyAudioImageView& view);
