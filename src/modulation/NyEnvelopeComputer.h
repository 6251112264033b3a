#pragma once

#include "modulation/EnvelopeSegments.h"
#include "modulation/NyEnvelope.h"

#include <optional>

// An envelope as a function of x that is cheap to evaluate. It remembers where it was asked last and only
// moves forward from there: one thread at a time, and Seek before going back.
class NyEnvelopeComputer {
public:
    static constexpr double Endless = 1.7e308;

    NyEnvelopeComputer() { Build({}); }
    explicit NyEnvelopeComputer(const NyEnvelope& envelope) { Build(envelope); }

    // Allocates only for more points than ever before, or than were reserved. Throws for an invalid type.
    void Build(const NyEnvelope& envelope);
    void Reserve(int pointCount);

    void Seek(double x);
    double GetValue(double x);
    // The values at x, x + step, and so on.
    void Render(double* values, double x, double step, int count);
    void RenderFloat(float* values, double x, double step, int count);

    double MinX() const { return minX; }
    double MaxX() const { return maxX; }
    // From where the curve stays at 0; Endless when it never does.
    double ZeroFrom() const { return zeroFrom; }

    // How often a periodic segment of that curvature repeats.
    static int GetRepeatCount(double curvature);

private:
    // A piece of the curve, from the end of the item before it to its own end.
    struct Item {
        double GetValue(double x) const;
        double GetSlopeLeft(double x) const { return GetSlope(x, -1e-10); }
        double GetSlopeRight(double x) const { return GetSlope(x, 1e-10); }
        double GetSlope(double x, double offset) const;

        double origin;
        double end;
        EnvelopeSegments::Shape shape;
    };

    void JoinSmoothSegments(const NyEnvelope& envelope);
    void RoundCorners(const NyEnvelope& envelope);
    std::optional<Item> RoundCorner(const NyEnvelope& envelope, int index) const;
    void Advance(double x);
    template <class Value>
    void RenderRuns(Value* values, double x, double step, int count);

    std::vector<Item> items;
    std::size_t current = 0;
    double lastX = 0;
    double minX = 0;
    double maxX = 1;
    double zeroFrom = Endless;
};
