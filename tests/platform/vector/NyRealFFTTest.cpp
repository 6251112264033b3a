/*
 * Checks the real FFT against sums taken from the definition, its inverse against the original
 * signal, and its power spectrum and the product of two spectra against the same results reached
 * by a longer way. The transforms work in place on packed spectra. Forward, Inverse and
 * PowerSpectrum run a second time with NyProcessorHasAVX2 switched off, and the results have to be
 * equal, not just close.
 */
#include "platform/vector/NyRealFFT.h"

#include "platform/vector/ForThisProcessor.h"
#include "platform/vector/VectorMath.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>
#include <random>
#include <vector>

namespace {

std::vector<float> Noise(int size)
{
    std::minstd_rand random(static_cast<unsigned>(size));
    std::uniform_real_distribution<float> range(-1, 1);
    std::vector<float> values(static_cast<std::size_t>(size));
    std::generate(values.begin(), values.end(), [&] { return range(random); });
    return values;
}

// By its definition, in double precision.
std::complex<double> BinOf(const std::vector<float>& values, int bin)
{
    const std::size_t size = values.size();
    std::complex<double> sum;
    for (std::size_t i = 0; i < size; ++i) {
        // The remainder keeps the angle below one full turn, so it stays precise for high bins
        // late in the signal.
        const auto turn =
            static_cast<double>(i * static_cast<std::size_t>(bin) % size) / static_cast<double>(size);
        sum += static_cast<double>(values[i]) * std::polar(1.0, -2 * std::numbers::pi * turn);
    }
    return sum;
}

std::complex<double> PackedBin(const std::vector<float>& spectrum, int bin)
{
    const int size = static_cast<int>(spectrum.size());
    // The first and the middle bin of a real signal have no imaginary part, so they share the
    // first two places. Bin 0 is tested first because for a size of 1 it is also size / 2, and
    // there is no spectrum[1].
    if (bin == 0)
        return spectrum[0];
    if (bin == size / 2)
        return spectrum[1];
    return {spectrum[2 * bin], spectrum[2 * bin + 1]};
}

} // namespace

TEST(NyRealFFT, AgreesWithTheDefinitionAndComesBack)
{
    for (int size = 1; size <= 32768; size *= 2) {
        const std::vector<float> signal = Noise(size);
        NyRealFFT fft(size);
        std::vector<float> spectrum = signal;
        fft.Forward(spectrum.data());

        const int step = size / 1024 | 1; // odd, to meet every part of a long spectrum
        double largest = 0;
        double error = 0;
        // The full sum is slow, so long spectra are only sampled. For 32768 the step is 33, up to
        // bin 16368; the next would pass the end, so the last 16 bins go one by one and the middle
        // bin is always met.
        for (int bin = 0; bin <= size / 2; bin += bin + step > size / 2 ? 1 : step) {
            const std::complex<double> exact = BinOf(signal, bin);
            largest = std::max(largest, std::abs(exact));
            error = std::max(error, std::abs(PackedBin(spectrum, bin) - exact));
        }
        EXPECT_LT(error, 1e-6 * largest) << size;

        // Inverse does not scale: it returns the signal times its size.
        std::vector<float> back = spectrum;
        fft.Inverse(back.data());
        for (int i = 0; i < size; ++i)
            ASSERT_NEAR(back[i] / static_cast<float>(size), signal[i], 1e-6) << size << " at " << i;

        // The switch is global, so it is restored below. No ASSERT may stand in between, since a
        // failing one would leave the test with the switch still off.
        const bool hasAVX2 = NyProcessorHasAVX2;
        NyProcessorHasAVX2 = false;
        std::vector<float> elsewhere = signal;
        fft.Forward(elsewhere.data());
        EXPECT_EQ(elsewhere, spectrum) << "results depend on the processor";
        fft.Inverse(elsewhere.data());
        EXPECT_EQ(elsewhere, back) << "results depend on the processor";
        NyProcessorHasAVX2 = hasAVX2;
    }
}

TEST(NyRealFFT, ThePowerSpectrumIsThatOfTheWindowedSignal)
{
    for (int size = 2; size <= 4096; size *= 2) {
        const std::vector<float> signal = Noise(size);
        std::vector<float> window(signal.rbegin(), signal.rend());
        NyRealFFT fft(size);
        std::vector<float> power(static_cast<std::size_t>(size / 2));
        fft.PowerSpectrum(signal.data(), window.data(), power.data());

        const bool hasAVX2 = NyProcessorHasAVX2;
        NyProcessorHasAVX2 = false;
        std::vector<float> elsewhere(power.size());
        fft.PowerSpectrum(signal.data(), window.data(), elsewhere.data());
        NyProcessorHasAVX2 = hasAVX2;
        EXPECT_EQ(elsewhere, power) << "results depend on the processor";

        // The window is no longer needed and takes the product, whose ordinary transform gives the
        // expected power.
        for (int i = 0; i < size; ++i)
            window[i] *= signal[i];
        fft.Forward(window.data());
        for (int bin = 0; bin < size / 2; ++bin) {
            const double exact = std::norm(PackedBin(window, bin));
            ASSERT_NEAR(power[bin], exact, 1e-5 * std::max(1.0, exact)) << size << " at " << bin;
        }
    }
}

TEST(NyRealFFT, AProductOfSpectraConvolvesTheirSignals)
{
    constexpr int Size = 256;
    const std::vector<float> signal = Noise(Size);
    std::vector<float> spectrum = signal;
    std::vector<float> kernel(Size);
    // Half the signal delayed by 3, plus twice the signal delayed by 255, which in a circle of 256
    // means one sample early. For i = 0 that is 0.5 * signal[253] + 2 * signal[1].
    kernel[3] = 0.5f;
    kernel[Size - 1] = 2;
    NyRealFFT fft(Size);
    fft.Forward(spectrum.data());
    fft.Forward(kernel.data());
    VectorMultiplySpectrum(spectrum.data(), kernel.data(), Size);
    fft.Inverse(spectrum.data());
    for (int i = 0; i < Size; ++i) {
        const float expected = 0.5f * signal[(i + Size - 3) % Size] + 2 * signal[(i + 1) % Size];
        EXPECT_NEAR(spectrum[i] / Size, expected, 2e-6);
    }
}
