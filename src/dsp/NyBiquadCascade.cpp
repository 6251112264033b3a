/*
 * Designs a row of second-order sections and runs signals through them. The taps belong to the
 * cascade and the memory to the caller's NyChannelFilter, so one design serves many channels. A
 * design must come before processing, with at most MaxSections sections, since both arrays have
 * that size.
 */
#include "dsp/NyBiquadCascade.h"

#include <cmath>
#include <numbers>

void NyBiquadCascade::DesignButterworth(NyFilterType type, double frequency, double sampleRate, int sections)
{
    sectionCount = sections;
    for (int i = 0; i < sections; ++i) {
        // Each section gets the quality of one pole pair on the Butterworth circle. Two sections
        // get about 1.307 and 0.541, which together are flat up to the cutoff.
        const double q = 0.5 / std::sin((2 * i + 1) * std::numbers::pi / (4 * sections));
        taps[i] = NyBiquadDesign{type, 0, frequency, sampleRate, q}.Taps();
    }
}

void NyBiquadCascade::DesignKWeighting(double sampleRate)
{
    const double highPassGain = std::pow(10, 0.00216);

    sectionCount = 2;
    taps[0] = NyBiquadDesign{NyFilterType::HighShelf, 4, 1501.5, sampleRate, 0.7072}.Taps();
    taps[1] = NyBiquadDesign{NyFilterType::HighPass, 0, 38.05, sampleRate, 0.5}.Taps();
    // Scaling just the numerator lifts the level by about 0.043 dB and leaves the poles alone.
    taps[1].b0 *= highPassGain;
    taps[1].b1 *= highPassGain;
    taps[1].b2 *= highPassGain;
}

void NyBiquadCascade::Process(NyChannelFilter& filter, const float* source, float* target, int count) const
{
    FilterThroughSections(taps, sectionCount, {filter.memory, source, target}, count);
}

void NyBiquadCascade::ProcessChannels(NyChannelFilter* filters, const float* const* sources,
    float* const* targets, int channels, int count) const
{
    int channel = 0;
    // Takes channels in pairs: of five, 0 with 1 and 2 with 3, and the last goes alone below.
    for (; channel + 1 < channels; channel += 2) {
        const NyFilteredSignal first{filters[channel].memory, sources[channel], targets[channel]};
        const NyFilteredSignal second{
            filters[channel + 1].memory, sources[channel + 1], targets[channel + 1]};
        FilterThroughSections(taps, sectionCount, first, second, count);
    }
    if (channel < channels)
        Process(filters[channel], sources[channel], targets[channel], count);
}
