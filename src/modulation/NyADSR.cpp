/*
 * Turns the settings of a note into one envelope that runs from 0 to the end of the release.
 * Update holds the lock throughout: it computes the corners first, since both kinds of shape are
 * placed by them, then makes the points and builds the computer from them.
 */
#include "modulation/NyADSR.h"

#include "core/Negligible.h"

namespace {

using ControlPoint = NyEnvelope::ControlPoint;

// Start, the ends of delay, attack, hold and decay, the start of the release, and its end.
constexpr int MostStandardPoints = 7;
constexpr double SustainSeconds = 0.05; // how long the shape shows the plateau
constexpr double Flat = 1e-20;

// Scales the curve so that it starts at the level, and lets what follows its start span the scaled range.
void FitRelease(NyEnvelope& curve, const NyEnvelope& attack)
{
    if (curve.points.empty())
        return;
    if (!attack.points.empty() && std::abs(curve.points[0].y) >= Negligible) {
        // If the attack ends at 0.5 and the release starts at 1, everything is halved, the range
        // included.
        const double scale = attack.points.back().y / curve.points[0].y;
        curve.minY *= scale;
        curve.maxY *= scale;
        for (ControlPoint& point : curve.points)
            point.y *= scale;
    }

    // These are copies, so the loop below may change the points they came from.
    const auto [lowest, highest] = std::ranges::minmax(curve.points, {}, &ControlPoint::y);
    // A flat curve has nothing to stretch, and its height would be a divisor of zero.
    if (highest.y - Flat <= lowest.y)
        return;
    const double stretch = (curve.maxY - curve.minY) / (highest.y - lowest.y);
    // The first point keeps its level so that the curves join without a jump. With a range from 0
    // to 0.5 and points at 0.5 and 0.1, the second moves to 0.
    for (ControlPoint& point : std::span(curve.points).subspan(1))
        point.y = (point.y - lowest.y + curve.minY) * stretch;
}

} // namespace

NyADSR::NyADSR()
{
    envelope.points.reserve(MostStandardPoints);
    computer.Reserve(MostStandardPoints);
    Update();
}

void NyADSR::Update()
{
    const NyLockGuard guard(lock);
    UpdateCorners();
    if (customShapes)
        MakeCustomShape();
    else
        MakeStandardShape();
    computer.Build(envelope);
}

void NyADSR::UpdateCorners()
{
    // With custom shapes, an attack of 0.2, a release of 0.5 and a scale of 1, the corners are
    // 0.2, 0.25 and 0.75.
    const double standardScale = customShapes ? 0 : timeScale; // of the stages that custom shapes lack
    delayEnd = delay * standardScale;
    attackEnd = delayEnd + attack * timeScale;
    holdEnd = attackEnd + hold * standardScale;
    decayEnd = holdEnd + decay * standardScale;
    releaseStart = decayEnd + SustainSeconds * timeScale;
    end = releaseStart + release * timeScale;
}

void NyADSR::MakeStandardShape()
{
    const auto add = [this](double x, double y, double curvature, double smoothLeft = 0,
                         double smoothRight = 0) {
        envelope.points.push_back({.x = x,
            .y = y,
            .c = curvature,
            .smoothX1 = smoothLeft,
            .smoothX2 = smoothRight,
            .hasSymmetricSmoothing = false,
            .hasSymmetricRange = false});
    };

    envelope.points.clear();
    envelope.minX = 0;
    envelope.maxX = end;
    add(0, 0, -attackShape);
    if (delayEnd > 0)
        add(delayEnd, 0, -attackShape, smoothing, smoothing);
    add(attackEnd, 1, decayShape, smoothing, smoothing);
    if (holdEnd - Flat > attackEnd)
        add(holdEnd, 1, decayShape, smoothing, smoothing);
    // At full sustain the decay would be level, so it needs no corner.
    if (std::abs(sustain - 1) >= Negligible)
        add(decayEnd, sustain, 0, smoothing);
    add(releaseStart, sustain, releaseShape);
    add(end, 0, 0);
}

void NyADSR::MakeCustomShape()
{
    envelope = customAttack;
    envelope.minX = 0;
    envelope.maxX = end;
    // The drawn x is a fraction of the attack.
    for (ControlPoint& point : envelope.points)
        point.x *= attackEnd;

    // FitRelease changes the copy, so the user's curve stays as drawn.
    fading = customRelease;
    FitRelease(fading, envelope);
    for (ControlPoint point : fading.points) {
        point.x = point.x * (release * timeScale) + releaseStart;
        envelope.points.push_back(point);
    }
    envelope.ClampPoints();
}
