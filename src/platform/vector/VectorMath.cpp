#include "platform/vector/VectorMath.h"

#include "platform/vector/ForThisProcessor.h"

#include <bit>
#include <cmath>
#include <cstdint>
#include <limits>
#include <numbers>

// Every function is a plain formula without branches, so that the loops over it become vector code. The sums
// are the first terms of the Taylor series; what they leave out is below the rounding of a float.
namespace {

constexpr float Infinity = std::numeric_limits<float>::infinity();
constexpr float NotANumber = std::numeric_limits<float>::quiet_NaN();

// ln 2 and pi / 2 in two parts. The first has so few digits that its products with whole numbers are exact.
constexpr float Ln2High = 0.693359375f;
constexpr float Ln2Low = static_cast<float>(std::numbers::ln2 - static_cast<double>(Ln2High));
constexpr double HalfPiHigh = 0x1.921FB544p+0;
constexpr double HalfPiLow = 0x1.0B4611A626331p-34;

inline float Choose(bool condition, float yes, float no)
{
    return condition ? yes : no;
}

// Adding 1.5 * 2^23 leaves no room for digits behind the point, and puts the whole number into the low bits.
constexpr float RoundingShift = 12582912.0f;
constexpr double RoundingShiftDouble = 6755399441055744.0; // 1.5 * 2^52

// ln(x) / 2. x = 2^exponent * m with m between sqrt(1/2) and sqrt(2), and ln(m) / 2 = artanh((m - 1) / (m +
// 1)). x must be positive, finite and no denormal number.
inline float HalfLogarithm(float x)
{
    constexpr std::int32_t RootOfHalf = 0x3F3504F3;

    const std::int32_t bits = std::bit_cast<std::int32_t>(x) - RootOfHalf;
    const float m = std::bit_cast<float>((bits & 0x007FFFFF) + RootOfHalf);
    const float exponent = static_cast<float>(bits >> 23);
    const float s = (m - 1) / (m + 1);
    const float q = s * s;
    const float series = q * (1.0f / 3 + q * (1.0f / 5 + q * (1.0f / 7)));
    return exponent * (std::numbers::ln2_v<float> / 2) + (s + s * series);
}

inline float Logarithm(float x)
{
    const bool denormal = x < std::numeric_limits<float>::min();
    const float raised = 2 * HalfLogarithm(x * Choose(denormal, 0x1p23f, 1));
    const float result = raised - Choose(denormal, 23 * std::numbers::ln2_v<float>, 0);
    const float positive = Choose(x < Infinity, result, x);
    return Choose(x > 0, positive, Choose(x == 0, -Infinity, NotANumber));
}

// e^x = 2^n * e^r with n whole and r at most ln 2 / 2.
inline float Exponential(float x)
{
    const float limited = Choose(x > 89, 89, Choose(x < -104, -104, x));
    const float shifted = limited * std::numbers::log2e_v<float> + RoundingShift;
    const float n = shifted - RoundingShift;
    const float r = (limited - n * Ln2High) - n * Ln2Low;
    const float series =
        1.0f / 2 + r * (1.0f / 6 + r * (1.0f / 24 + r * (1.0f / 120 + r * (1.0f / 720 + r / 5040))));
    const float power = 1 + (r + r * r * series);

    // Two factors, as 2^n itself may be too large or too small for a float.
    const std::int32_t whole =
        std::bit_cast<std::int32_t>(shifted) - std::bit_cast<std::int32_t>(RoundingShift);
    const std::int32_t half = whole >> 1;
    const float firstFactor = std::bit_cast<float>((half + 127) << 23);
    const float secondFactor = std::bit_cast<float>((whole - half + 127) << 23);
    return power * firstFactor * secondFactor;
}

// The sine of x + quarterTurns * pi / 2.
inline float Sine(float x, std::int64_t quarterTurns)
{
    const double angle = x;
    const double shifted = angle * (2 / std::numbers::pi) + RoundingShiftDouble;
    const double n = shifted - RoundingShiftDouble;
    const double r = (angle - n * HalfPiHigh) - n * HalfPiLow;
    const double q = r * r;
    const double sine = r * (1 + q * (-1.0 / 6 + q * (1.0 / 120 + q * (-1.0 / 5040 + q / 362880))));
    const double cosine =
        1 + q * (-1.0 / 2 + q * (1.0 / 24 + q * (-1.0 / 720 + q * (1.0 / 40320 - q / 3628800))));

    const std::int64_t quarter = std::bit_cast<std::int64_t>(shifted) + quarterTurns;
    const double value = (quarter & 1) != 0 ? cosine : sine;
    return static_cast<float>((quarter & 2) != 0 ? -value : value);
}

// The smaller side over the larger one gives an angle up to pi / 4; above pi / 8, pi / 4 is taken off first.
inline float Phase(float re, float im)
{
    constexpr float Pi = std::numbers::pi_v<float>;
    const float width = std::fabs(re);
    const float height = std::fabs(im);
    const float larger = Choose(width > height, width, height);
    const float smaller = Choose(width > height, height, width);

    const bool steep = smaller > 0.41421356f * larger;
    const float numerator = Choose(steep, smaller - larger, smaller);
    const float denominator = Choose(steep, smaller + larger, larger);
    const float t = numerator / Choose(denominator == 0, 1, denominator);
    const float q = t * t;
    const float end = -1.0f / 7 + q * (1.0f / 9 + q * (-1.0f / 11 + q * (1.0f / 13 - q / 15)));
    const float series = q * (-1.0f / 3 + q * (1.0f / 5 + q * end));
    const float octant = Choose(steep, Pi / 4, 0) + (t + t * series);

    const float quadrant = Choose(height > width, Pi / 2 - octant, octant);
    return std::copysign(Choose(std::signbit(re), Pi - quadrant, quadrant), im);
}

} // namespace

void VectorLogarithm(float* target, const float* source, int count)
{
    ForEachIndex(count, [=](int i) { target[i] = Logarithm(source[i]); });
}

void VectorExponential(float* target, const float* source, int count)
{
    ForEachIndex(count, [=](int i) { target[i] = Exponential(source[i]); });
}

void VectorSquareRoot(float* target, const float* source, int count)
{
    ForEachIndex(count, [=](int i) { target[i] = std::sqrt(source[i]); });
}

void VectorSine(float* target, const float* source, int count)
{
    ForEachIndex(count, [=](int i) { target[i] = Sine(source[i], 0); });
}

void VectorCosine(float* target, const float* source, int count)
{
    ForEachIndex(count, [=](int i) { target[i] = Sine(source[i], 1); });
}

void VectorMagnitude(float* target, const float* pairs, int count)
{
    ForEachIndex(count, [=](int i) {
        const float re = pairs[2 * i];
        const float im = pairs[2 * i + 1];
        target[i] = std::sqrt(re * re + im * im);
    });
}

void VectorPhase(float* target, const float* pairs, int count)
{
    ForEachIndex(count, [=](int i) { target[i] = Phase(pairs[2 * i], pairs[2 * i + 1]); });
}

void VectorMultiplySpectrum(float* target, const float* source, int size)
{
    if (size < 2)
        return;
    const float first = target[0] * source[0];
    const float last = target[1] * source[1];
    ForEachIndex(size / 2, [=](int i) {
        const float re = target[2 * i] * source[2 * i] - target[2 * i + 1] * source[2 * i + 1];
        const float im = target[2 * i] * source[2 * i + 1] + target[2 * i + 1] * source[2 * i];
        target[2 * i] = re;
        target[2 * i + 1] = im;
    });
    target[0] = first;
    target[1] = last;
}
