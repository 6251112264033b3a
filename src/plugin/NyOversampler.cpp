/*
 * Upsampling puts zeros between the samples and filters the result; downsampling filters first and
 * then keeps one sample of each group. Both ways share one design but have filter states of their
 * own, so SetDesign has to run before either is used with new settings.
 */
#include "plugin/NyOversampler.h"

#include "dsp/NyWindowedSincDesign.h"
#include "dsp/Resampling.h"

namespace {

// The length of the blocks in which linear filters work. They have one tap more.
int BlockLength(const NyOversampler::Design& design)
{
    return design.sampleRate * design.factor > 200000 ? 2048 : 512;
}

} // namespace

int NyOversampler::Design::Latency() const
{
    if (factor < 2 || !hasLinearPhase)
        return 0;
    const int block = BlockLength(*this);
    // At 44100 Hz and factor 2 the block is 512, which gives 2 * 768 / 2 = 768 host samples.
    return 2 * (block + block / 2) / factor; // each filter waits for a block, and then for half its taps
}

void NyOversampler::SetDesign(const Design& newDesign)
{
    design = newDesign;
    const double rate = design.sampleRate * design.factor;
    if (design.hasLinearPhase) {
        const std::vector<float> taps =
            NyWindowedSincDesign{0.49 * design.sampleRate, rate, BlockLength(design) + 1}.Taps();
        up.linear.SetTaps(taps);
        down.linear.SetTaps(taps);
    } else {
        // The pass band grows with the host's rate: 20000 Hz at 44100, twice that at 88200.
        constexpr double PassBand = 20000 / 44100.0;
        lowPass.DesignButterworth(
            NyFilterType::LowPass, PassBand * design.sampleRate, rate, NyChannelFilter::MaxSections);
        up.recursive.Reset();
        down.recursive.Reset();
    }
}

void NyOversampler::Upsample(const float* source, float* target, int count)
{
    ZeroStuff(source, count, target, design.factor);
    Filter(up, target, count * design.factor);
}

void NyOversampler::Downsample(float* source, float* target, int count)
{
    // The filter must come before samples are dropped, or content above half the host's rate would
    // fold back into the audible range.
    Filter(down, source, count * design.factor);
    for (int i = 0; i < count; ++i)
        target[i] = source[i * design.factor];
}

void NyOversampler::Filter(Way& way, float* samples, int count)
{
    if (design.hasLinearPhase)
        way.linear.Process(samples, samples, count);
    else
        lowPass.Process(way.recursive, samples, samples, count);
}
