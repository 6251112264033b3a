#include "analysis/NyAnalyzedTrack.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <vector>

// One second of stereo at 48 kHz in blocks of 512, with a look at the picture every 50 ms, beside nothing but
// the transforms of the same second.
namespace {

constexpr int SampleRate = 48000;
constexpr int BlockLength = 512;

void AnalyseSecond(benchmark::State& state)
{
    const NySpectralAnalyzer::Settings settings{0.1, state.range(0) != 0};
    std::vector<float> samples(SampleRate + BlockLength);
    for (int i = 0; i < SampleRate + BlockLength; ++i)
        samples[i] = std::sin(0.01f * static_cast<float>(i));
    NyAnalyzedTrack track;
    track.Setup(2, SampleRate, settings);
    for (auto _ : state) {
        for (int at = 0, block = 0; at < SampleRate; at += BlockLength, ++block) {
            const float* const channels[] = {samples.data() + at, samples.data() + at};
            track.AddBlock(channels, BlockLength, true);
            if (block % 5 == 4)
                track.spectrum.Update(settings);
        }
    }
}

void DisplayCurve(benchmark::State& state)
{
    NySpectralAnalyzer analyzer;
    analyzer.Setup(SampleRate, {0.1, state.range(0) != 0});
    float curve[NySpectralAnalyzer::PointCount];
    for (auto _ : state) {
        analyzer.GetDisplayCurve(curve);
        benchmark::DoNotOptimize(curve);
    }
}

void TransformsOfSecond(benchmark::State& state)
{
    // Four frames overlap. Each further level has half the rate, so that all together come close to twice the
    // first.
    const int transforms = (SampleRate + 1023) / 1024 * (state.range(0) != 0 ? 31 : 16) / 16;
    NyRealFFT fft(4096);
    std::vector<float> frame(4096);
    for (auto _ : state) {
        for (int i = 0; i < transforms; ++i) {
            frame[i] = 1;
            fft.Forward(frame.data());
            benchmark::ClobberMemory();
        }
    }
}

} // namespace

BENCHMARK(AnalyseSecond)->ArgName("levels")->Arg(0)->Arg(1);
BENCHMARK(DisplayCurve)->ArgName("levels")->Arg(0)->Arg(1);
BENCHMARK(TransformsOfSecond)->ArgName("levels")->Arg(0)->Arg(1);
