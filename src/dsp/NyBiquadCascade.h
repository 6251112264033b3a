#pragma once

#include "dsp/NyBiquadDesign.h"

// What a cascade remembers of one channel.
class NyChannelFilter {
public:
    static constexpr int MaxSections = 10;

    void Reset() { *this = {}; }

private:
    friend class NyBiquadCascade;
    NyFilterMemory memory[MaxSections];
};

// Filter sections in a row, designed once and used for any number of channels. After a new design, the
// channels go on without a break.
class NyBiquadCascade {
public:
    // As many sections as wanted, for a filter of twice that order: 12 dB per octave each.
    void DesignButterworth(NyFilterType type, double frequency, double sampleRate, int sections);

    // The pre-filter of loudness meters (ITU-R BS.1770), for any sample rate.
    void DesignKWeighting(double sampleRate);

    // The target may be the source.
    void Process(NyChannelFilter& filter, const float* source, float* target, int count) const;
    // Faster than one channel after the other.
    void ProcessChannels(NyChannelFilter* filters, const float* const* sources, float* const* targets,
        int channels, int count) const;

private:
    NyFilterTaps taps[NyChannelFilter::MaxSections];
    int sectionCount = 0;
};
