/*
 * Times one forward transform of the same sine per round, at the powers of two from 1024 to 16384,
 * first with NyRealFFT and then with FFTW. Both loops copy the signal into the work buffer within
 * the timed part, so the copy weighs equally on the two results.
 */
#include "platform/vector/NyRealFFT.h"

#include <benchmark/benchmark.h>
#include <fftw3.h>

#include <algorithm>
#include <cmath>
#include <vector>

// The real transform beside FFTW, in single precision and with an estimated plan. Both get fresh values each
// time.
namespace {

std::vector<float> Signal(int size)
{
    std::vector<float> signal(static_cast<std::size_t>(size));
    for (int i = 0; i < size; ++i)
        signal[i] = std::sin(0.1f * static_cast<float>(i));
    return signal;
}

void Forward(benchmark::State& state)
{
    const int size = static_cast<int>(state.range(0));
    const std::vector<float> signal = Signal(size);
    std::vector<float> values(signal.size());
    NyRealFFT fft(size);
    for (auto _ : state) {
        std::copy(signal.begin(), signal.end(), values.begin());
        fft.Forward(values.data());
        benchmark::DoNotOptimize(values.data());
    }
}

void ForwardFFTW(benchmark::State& state)
{
    const int size = static_cast<int>(state.range(0));
    const std::vector<float> signal = Signal(size);
    float* const values = fftwf_alloc_real(signal.size());
    // A real signal of n samples has n / 2 + 1 distinct complex bins: 1024 samples give 513.
    fftwf_complex* const spectrum = fftwf_alloc_complex(signal.size() / 2 + 1);
    // The plan is bound to these two arrays, so they are freed only after it is destroyed.
    const fftwf_plan plan = fftwf_plan_dft_r2c_1d(size, values, spectrum, FFTW_ESTIMATE);
    for (auto _ : state) {
        std::copy(signal.begin(), signal.end(), values);
        fftwf_execute(plan);
        benchmark::DoNotOptimize(spectrum);
    }
    fftwf_destroy_plan(plan);
    fftwf_free(spectrum);
    fftwf_free(values);
}

} // namespace

BENCHMARK(Forward)->RangeMultiplier(2)->Range(1024, 16384);
BENCHMARK(ForwardFFTW)->RangeMultiplier(2)->Range(1024, 16384);
