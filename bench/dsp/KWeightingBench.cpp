/*
 * Times the K-weighting of a stereo signal by NyBiquadCascade beside libebur128. Both get the same
 * sine waves in the same blocks, ours as one array per channel and libebur128 as interleaved
 * frames. The filters and meters are set up once and keep their state from block to block and from
 * round to round.
 */
#include "dsp/NyBiquadCascade.h"
#include "dsp/NyRunningAverage.h"

#include <benchmark/benchmark.h>
#include <ebur128.h>

#include <cmath>
#include <vector>

// One second of stereo at 48 kHz, in blocks of 512. In its momentary mode, libebur128 weights the samples and
// keeps them; no loudness is asked for. Here they are weighted alone, and with their mean square over 0.4
// seconds.
namespace {

constexpr int SampleRate = 48000;
constexpr int BlockLength = 512;

float SampleAt(int channel, int i)
{
    // The right channel runs at twice the frequency of the left, so the two are not copies of each
    // other.
    return std::sin(0.01f * static_cast<float>((channel + 1) * i));
}

struct Stereo {
    Stereo()
    {
        for (int i = 0; i < SampleRate; ++i) {
            left.push_back(SampleAt(0, i));
            right.push_back(SampleAt(1, i));
        }
    }
    std::vector<float> left;
    std::vector<float> right;
};

void KWeighting(benchmark::State& state)
{
    const bool withMean = state.range(0) != 0;
    const Stereo signal;
    std::vector<float> left(BlockLength);
    std::vector<float> right(BlockLength);
    float* const targets[] = {left.data(), right.data()};
    NyBiquadCascade cascade;
    cascade.DesignKWeighting(SampleRate);
    NyChannelFilter filters[2];
    NyRunningAverage means[2];
    for (NyRunningAverage& mean : means)
        mean.SetLength(0.4 * SampleRate);
    for (auto _ : state) {
        for (int at = 0; at < SampleRate; at += BlockLength) {
            // The last block is shorter: 93 blocks of 512 make 47,616 samples, and 384 remain.
            const int count = std::min(BlockLength, SampleRate - at);
            const float* const sources[] = {signal.left.data() + at, signal.right.data() + at};
            cascade.ProcessChannels(filters, sources, targets, 2, count);
            // The squares are taken from the targets, so this must follow the filtering of the
            // same block.
            for (int i = 0; withMean && i < 2; ++i)
                means[i].AddSquares(targets[i], count);
            benchmark::ClobberMemory();
        }
    }
}

void KWeightingEbur128(benchmark::State& state)
{
    std::vector<float> signal;
    for (int i = 0; i < SampleRate; ++i) {
        signal.push_back(SampleAt(0, i));
        signal.push_back(SampleAt(1, i));
    }
    ebur128_state* meter = ebur128_init(2, SampleRate, EBUR128_MODE_M);
    for (auto _ : state) {
        for (int at = 0; at < SampleRate; at += BlockLength) {
            const int count = std::min(BlockLength, SampleRate - at);
            // The offset counts floats, two for each frame, while the count is in frames.
            ebur128_add_frames_float(meter, signal.data() + 2 * at, static_cast<std::size_t>(count));
        }
    }
    ebur128_destroy(&meter);
}

} // namespace

BENCHMARK(KWeighting)->ArgName("mean")->Arg(0)->Arg(1);
BENCHMARK(KWeightingEbur128);
