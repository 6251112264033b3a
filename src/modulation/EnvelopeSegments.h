#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <variant>

// The pieces that an envelope's curve is made of. Each is a function of t, the distance from its own start:
// coefficients for the envelope's x would cancel each other in a short segment far from 0.
namespace EnvelopeSegments {

// Constants, lines, and the curves of second to fourth order.
struct Polynomial {
    double operator()(double t) const { return (((a[4] * t + a[3]) * t + a[2]) * t + a[1]) * t + a[0]; }
    double Slope(double t) const { return ((4 * a[4] * t + 3 * a[3]) * t + 2 * a[2]) * t + a[1]; }

    std::array<double, 5> a; // the lowest power first
};

struct Exponencial {
    double operator()(double t) const
    {
        const double u = std::clamp(t / width, 0.0, 1.0);
        return startY + height * (1 - std::pow(1 - std::pow(u, power), 1 / power));
    }

    double startY, width, height, power;
};

// A quadratic Bézier curve. Control point and end are seen from its start.
struct Bezier {
    double operator()(double t) const
    {
        // Solves x(s) = t in the form that needs no special case where x is linear in s.
        const double divisor =
            controlX + std::sqrt(std::max((endX - 2 * controlX) * t + controlX * controlX, 0.0));
        const double s = divisor > 0 ? t / divisor : 0;
        return startY + ((endY - 2 * controlY) * s + 2 * controlY) * s;
    }

    double startY, controlX, controlY, endX, endY;
};

// Two curves that meet in the middle.
struct Double {
    double operator()(double t) const { return t < middle ? first(t) : second(t - middle); }

    Polynomial first, second;
    double middle;
};

struct Stairs {
    double operator()(double t) const { return startY + std::trunc(t / stepWidth) * stepHeight; }
    double Slope(double) const { return 0; }

    double startY, stepWidth, stepHeight;
};

struct Pulses {
    double operator()(double t) const { return std::fmod(t / pulseWidth, 2) < 1 ? first : second; }
    double Slope(double) const { return 0; }

    double first, second, pulseWidth;
};

struct Saw {
    double operator()(double t) const { return from + std::fmod(t * rate, 1) * amplitude; }
    double Slope(double) const { return amplitude * rate; } // also where it jumps

    double from, amplitude, rate;
};

struct Triangles {
    double operator()(double t) const
    {
        return from + (1 - std::abs(std::fmod(t * rate, 2) - 1)) * amplitude;
    }

    double from, amplitude, rate;
};

struct Sines {
    double operator()(double t) const
    {
        return from + (1 - std::cos(t * rate * std::numbers::pi)) / 2 * amplitude;
    }

    double from, amplitude, rate;
};

using Shape = std::variant<Polynomial, Exponencial, Bezier, Double, Stairs, Pulses, Saw, Triangles, Sines>;

} // namespace EnvelopeSegments
