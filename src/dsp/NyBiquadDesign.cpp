/*
 * Turns a filter's type, frequency, gain and quality into the five taps that a section runs with.
 * Taps works out the shared terms and picks a numerator and denominator; Normalised brings the
 * two-pole types to the form of the taps, while the one-pole types are written in it directly.
 */
#include "dsp/NyBiquadDesign.h"

#include "core/NyException.h"

#include <cmath>
#include <numbers>

namespace {

constexpr double Tiny = static_cast<double>(NyTinyOffset);

// Numerator and denominator of the transfer function.
struct Fraction {
    double b0, b1, b2;
    double a0, a1, a2;
};

// Divides by a0, which then is 1 and needs no tap. The feedback taps change sign, so that they are
// added to the output and not subtracted.
NyFilterTaps Normalised(const Fraction& f)
{
    return {
        f.b0 / f.a0 + Tiny, f.b1 / f.a0 + Tiny, f.b2 / f.a0 + Tiny, Tiny - f.a1 / f.a0, Tiny - f.a2 / f.a0};
}

// The gain is the square root of the amplitude that the shelf reaches.
Fraction Shelf(bool high, double gain, double cosine, double alpha)
{
    // Mirroring the axis negates the cosine and the odd taps b1 and a1, hence `side` in both
    // places.
    const double side = high ? -1 : 1; // a high shelf is a low one seen from the other end of the axis
    const double c = side * cosine;
    const double sum = gain + 1;
    const double difference = gain - 1;
    const double slope = 2 * std::sqrt(gain) * alpha;
    return {gain * (sum - difference * c + slope), side * 2 * gain * (difference - sum * c),
        gain * (sum - difference * c - slope), sum + difference * c + slope,
        side * -2 * (difference + sum * c), sum + difference * c - slope};
}

} // namespace

NyFilterTaps NyBiquadDesign::Taps() const
{
    // The angle per sample: 1000 Hz at 48000 gives about 0.131. Half the sample rate would be pi.
    const double w = 2 * std::numbers::pi * frequency / sampleRate;
    const double cosine = std::cos(w);
    const double alpha = std::sin(w) / (2 * q);
    // Divided by 40, not 20, as the gain is used twice. At the centre of a peak, the fraction
    // comes to gain / (1 / gain): for 6 dB, 1.41 squared, or about 2.
    const double gain = std::pow(10, gainDb / 40);
    const double pole = std::exp(-w);
    const double a0 = 1 + alpha;
    const double a1 = -2 * cosine;
    const double a2 = 1 - alpha;

    switch (type) {
    case NyFilterType::Peaking:
        return Normalised({1 + alpha * gain, a1, 1 - alpha * gain, 1 + alpha / gain, a1, 1 - alpha / gain});
    case NyFilterType::LowShelf:
        return Normalised(Shelf(false, gain, cosine, alpha));
    case NyFilterType::HighShelf:
        return Normalised(Shelf(true, gain, cosine, alpha));
    case NyFilterType::LowPass:
        // The numerator and denominator both sum to 2 * (1 - cosine), so the gain at 0 Hz is 1.
        return Normalised({(1 - cosine) / 2, 1 - cosine, (1 - cosine) / 2, a0, a1, a2});
    case NyFilterType::HighPass:
        return Normalised({(1 + cosine) / 2, -(1 + cosine), (1 + cosine) / 2, a0, a1, a2});
    case NyFilterType::OnePoleLowPass:
        return {1 - pole + Tiny, 0, 0, pole + Tiny, 0};
    case NyFilterType::OnePoleHighPass:
        return {(1 + pole) / 2 + Tiny, Tiny - (1 + pole) / 2, 0, pole + Tiny, 0};
    case NyFilterType::BandPass:
        return Normalised({alpha, 0, -alpha, a0, a1, a2});
    case NyFilterType::Notch:
        return Normalised({1, a1, 1, a0, a1, a2});
    case NyFilterType::AllPass:
        // The numerator is the denominator backwards, which changes the phase and leaves the
        // amplitude at 1.
        return Normalised({a2, a1, a0, a0, a1, a2});
    case NyFilterType::OnePoleAllPass:
        return {pole + Tiny, Tiny - 1, 0, pole + Tiny, 0};
    }
    // Reached just by a value outside the enumeration, as the cases above return.
    throw NyException(NyError::InvalidArgument, "Invalid filter type.");
}
