/*
 * Fills a table with the coefficients of one window shape, then measures its sum and its energy.
 * Generate picks the shape by type: some are worked out here, Kaiser with the help of BesselI0,
 * others by the vector library. The two measures come last, so they describe the table as it
 * stands after the halves were complemented.
 */
#include "dsp/NySignalWindow.h"

#include "core/Negligible.h"
#include "core/NyException.h"
#include "platform/vector/SignalWindows.h"
#include "platform/vector/VectorArithmetic.h"

#include <cmath>
#include <numbers>

namespace {

constexpr double Pi = std::numbers::pi;

// The shape is a function of the position, which goes from -1 to 1. A single value stands in the middle.
template <class Shape>
void FillWindow(std::vector<float>& values, Shape shape)
{
    // Five values make this 4 and give the positions -1, -0.5, 0, 0.5 and 1. A single value makes
    // it 0, which the check below keeps out of the division.
    const double last = static_cast<double>(values.size()) - 1;
    for (std::size_t i = 0; i < values.size(); ++i)
        values[i] = static_cast<float>(shape(last > 0 ? 2 * static_cast<double>(i) / last - 1 : 0));
}

// This one counts by the length, not by the last index, and has its top at half the length.
void FillKaiserWindow(std::vector<float>& values, double attenuation)
{
    // Below 20 dB beta is 0, and each value becomes BesselI0(0) / BesselI0(0) = 1. The default of
    // 170 dB gives 0.1102 * 161.3, about 17.8.
    const double beta = attenuation >= 20 ? 0.1102 * (attenuation - 8.7) : 0;
    const auto length = static_cast<double>(values.size());
    for (std::size_t i = 0; i < values.size(); ++i) {
        // A length of 4 gives -1, -0.5, 0 and 0.5. As 1 itself is not reached and -1 is the
        // lowest, the root below never gets a negative number.
        const double x = 2 * static_cast<double>(i) / length - 1;
        values[i] = static_cast<float>(BesselI0(beta * std::sqrt(1 - x * x)) / BesselI0(beta));
    }
}

} // namespace

void NySignalWindow::Generate(int length, int type, bool complementHalves)
{
    // The ones are already the rectangular window, so that case has nothing left to do.
    values.assign(static_cast<std::size_t>(length), 1.0f);
    switch (type) {
    case Rectangular:
        break;
    case Hamming:
        FillWindow(values, [](double x) { return 0.53836 + 0.46164 * std::cos(Pi * x); });
        break;
    case Hann:
        ApplyHannWindow(values.data(), length);
        break;
    case Blackman:
        ApplyBlackmanWindow(values.data(), length);
        break;
    case Cosine:
        FillWindow(values, [](double x) { return std::cos(Pi / 2 * x); });
        break;
    case Lanczos:
        FillWindow(values, [](double x) { return std::fabs(x) < Negligible ? 1 : std::sin(x) / x; });
        break;
    case Bartlett:
        ApplyBartlettWindow(values.data(), length);
        break;
    case Gauss:
        FillWindow(values, [](double x) { return std::exp(-0.5 * (x / 0.4) * (x / 0.4)); });
        break;
    case Kaiser:
        FillKaiserWindow(values, kaiserAttenuation);
        break;
    default:
        throw NyException("Unknown signal window type.");
    }

    if (complementHalves) {
        // Only the second half is read and only the first is written. With 5 values, 0 and 1 are
        // made from 2 and 3, and value 4 stays as it is.
        const int half = length / 2;
        for (int i = 0; i < half; ++i)
            values[i] = 1 - values[half + i];
    }
    sum = static_cast<float>(VectorSum(values.data(), length));
    energy = static_cast<float>(VectorDotProduct(values.data(), values.data(), length));
}

double BesselI0(double x)
{
    // The term is (x / 2)^k / k!, and the series adds up its squares. For x = 2 that is 1 + 1 +
    // 0.25 + 0.028 and so on, about 2.28. It ends once a square no longer counts.
    double term = 1;
    double sum = 1;
    for (int k = 1; k <= 25; ++k) {
        term *= x / 2 / k;
        sum += term * term;
        if (term * term < sum * 1e-8)
            break;
    }
    return sum;
}
