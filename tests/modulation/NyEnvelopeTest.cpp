/*
 * Checks envelopes from their XML form through clamping, segment lookup and deletion to the curve
 * through their points, and then the ADSR, whose Update turns times and levels into an envelope
 * and a computer for it. Most curve tests place points by hand, pass the envelope to a
 * NyEnvelopeComputer and compare rendered runs or single values with formulas written out here.
 * Points that may be unordered or share an x are clamped before the computer gets them.
 */
#include "modulation/NyEnvelopeComputer.h"

#include "core/NyException.h"
#include "modulation/NyADSR.h"
#include "tests/io/xml/XmlOutline.h"
#include "tests/support/Allocations.h"

#include <gmock/gmock.h>

#include <functional>
#include <random>

namespace {

using Point = NyEnvelope::ControlPoint;
using Type = NyEnvelope::Type;
using testing::DoubleNear;
using testing::ElementsAre;

NyEnvelope Through(std::vector<Point> points)
{
    NyEnvelope envelope;
    envelope.points = std::move(points);
    return envelope;
}

std::vector<double> Xs(const NyEnvelope& envelope)
{
    std::vector<double> xs;
    for (const Point& point : envelope.points)
        xs.push_back(point.x);
    return xs;
}

// The height of a quadratic Bézier curve from (0, 0) to (1, 1) above u, by bisection.
double BezierAt(double u, double controlX, double controlY)
{
    // With ends at 0 and 1, a coordinate is 2s(1 - s) times its control plus s squared. The
    // bisection adds ever smaller steps to s while x stays at or below u, which needs x to rise
    // with s, as it does for a control from 0 to 1.
    const auto along = [](double s, double control) { return 2 * s * (1 - s) * control + s * s; };
    double low = 0;
    for (double step = 0.5; step > 1e-17; step /= 2)
        low += along(low + step, controlX) <= u ? step : 0;
    return along(low, controlY);
}

} // namespace

TEST(NyEnvelope, IsStoredWithoutItsUsualValuesAndReadBack)
{
    NyEnvelope envelope = Through({{}, {.x = 0.1, .y = 1, .c = 0.3, .type = Type::Mode3, .smoothX1 = 0.4},
        {.x = 3,
            .c = -1,
            .cx = 0.5,
            .type = Type::Free1,
            .smoothX2 = 0.25,
            .smoothingType = NyEnvelope::Smoothing::Mode2,
            .hasSymmetricSmoothing = false,
            .isLocked = true}});
    envelope.maxX = 4;
    envelope.storeRanges = envelope.snapToGridY = true;
    NyXmlItem item("e");
    // This leftover and the second Store show that storing replaces what the item held: the
    // outline has no DrawingMode, and three points instead of six.
    item.SetAttribute("DrawingMode", 2);
    envelope.Store({true, item});
    envelope.Store({true, item});
    // Flags is written even for a default point. Without symmetric smoothing but with the lock it
    // goes from 12 to 72: bit 4 leaves, bit 64 comes. Mode3 is stored without a Type, so a missing
    // Type has to be read as Mode3.
    EXPECT_EQ(Outline(item),
        "e MaxX=4 SnapToGridY=1[Point Flags=12][Point c=0.3 Flags=12 SmoothX1=0.4 x=0.1 y=1]"
        "[Point c=-1 cx=0.5 Flags=72 SmoothingType=Mode 2 SmoothX2=0.25 Type=Free 1 x=3]");

    NyEnvelope loaded;
    loaded.storeRanges = true;
    loaded.Store({false, item});
    EXPECT_EQ(loaded, envelope);
}

TEST(NyEnvelope, OldAndAbsurdPointsLoadWithinTheLimits)
{
    NyXmlItem item;
    item.SetAttribute("MinY", 5);
    NyXmlItem& point = item.AddSubItem("Point");
    for (const auto& [key, text] : {std::pair<NyString, NyString>{"x", "1e999"}, {"y", "-7"}, {"c", "3"},
             {"cx", "nan"}, {"fixed", "1"}, {"Type", "Spiral"}, {"SmoothX1", "50"}})
        point.SetAttribute(key, text);

    NyEnvelope envelope;
    envelope.storeRanges = true;
    envelope.Store({false, item});
    // Bad numbers are limited, not refused: the overflowing x, the c of 3 and the SmoothX1 of 50
    // all end at 1. The y of -7 becomes 0, so the lone MinY of 5 does not serve as the lower
    // limit. An unknown type name gives Mode1.
    EXPECT_THAT(envelope.points,
        ElementsAre(
            Point{.x = 1, .c = 1, .type = Type::Mode1, .smoothX1 = 1, .smoothX2 = 1, .isXFixed = true}));
}

TEST(NyEnvelope, ClampingKeepsPointsApartAndInOrder)
{
    constexpr double Gap = NyEnvelope::SmallestGap;
    // A fixed or locked point keeps its x and its free neighbour gives way, upwards in the first
    // case and downwards in the second. At the end of the range the free point is dropped instead.
    // Two fixed points in the wrong order are only sorted.
    const std::pair<std::vector<Point>, std::vector<double>> cases[]{
        {{{.x = 0.5, .isXFixed = true}, {.x = 0.5}}, {0.5, 0.5 + Gap}},
        {{{.x = 0.5}, {.x = 0.5, .isLocked = true}}, {0.5 - Gap, 0.5}},
        {{{.x = 1, .isXFixed = true}, {.x = 7}}, {1}}, // no room
        {{{.x = -1}, {.x = 0, .isXFixed = true}}, {0}},
        {{{.x = 0.8, .isXFixed = true}, {.x = 0.2, .isXFixed = true}}, {0.2, 0.8}},
    };
    for (const auto& [points, xs] : cases) {
        NyEnvelope envelope = Through(points);
        envelope.ClampPoints();
        EXPECT_EQ(Xs(envelope), xs);
    }
}

TEST(NyEnvelope, FindsSegmentsAndDeletesOnlyWhatIsFree)
{
    // Without the duplicate three points remain. FindSegment gives -1 before the first and the
    // count, 3, at the last, while IndexAtX gives the last point's own index, 2.
    NyEnvelope envelope = Through({{.x = 0.2, .isYFixed = true}, {.x = 0.4}, {.x = 0.4}, {.x = 1}});
    envelope.RemoveDuplicatePoints();
    EXPECT_EQ(envelope.FindSegment(0.1), -1);
    EXPECT_EQ(envelope.FindSegment(0.4), 1);
    EXPECT_EQ(envelope.FindSegment(1), 3);
    EXPECT_EQ(envelope.IndexAtX(1), 2);
    // The neighbours of 0.4 are 0.2 and 0.6 away. A symmetric range reaches half the shorter
    // distance, to 0.5; without symmetry the upper side takes half of its own, to 0.7.
    EXPECT_DOUBLE_EQ(envelope.GetPointRange(1).high, 0.5);
    envelope.points[1].hasSymmetricRange = false;
    EXPECT_DOUBLE_EQ(envelope.GetPointRange(1).high, 0.7);
    envelope.SelectAll();
    envelope.DeleteSelected();
    EXPECT_THAT(Xs(envelope), ElementsAre(0.2));
}

// Also a segment of a millisecond after ten seconds, where coefficients for x itself would cancel each other.
TEST(NyEnvelopeComputer, EachTypeFollowsItsFormulaWhereverItLies)
{
    using std::pow;
    const auto rise = [](double u, double c) { return c * pow(u, 4) + (1 - c) * u; };
    const struct {
        Type type;
        double c;
        std::function<double(double u)> expected;
    } cases[]{
        {Type::Mode1, 0, [](double u) { return u; }},
        {Type::Mode1, -0.7, [](double u) { return 1.7 * u - 0.7 * u * u; }},
        {Type::Mode2, 0.5, [=](double u) { return rise(u, 0.5); }},
        {Type::Mode2, -0.8, [=](double u) { return 1 - rise(1 - u, 0.8); }},
        {Type::Mode3, 0.4, [](double u) { return 1 - pow(1 - pow(u, std::exp(1.2)), std::exp(-1.2)); }},
        {Type::Free1, 0.6, [](double u) { return BezierAt(u, 0.25, 0.8); }},
        {Type::Double1, 1,
            [=](double u) { return u < 0.5 ? rise(2 * u, 1) / 2 : 1 - rise(2 - 2 * u, 1) / 2; }},
        {Type::Smooth1, 0, [](double u) { return u * u * (3 - 2 * u); }},
        {Type::Smooth2, 0, [](double u) { return u * u * (3 - 2 * u); }},
        {Type::Stairs, 0.1, [](double) { return 0; }},
        {Type::Stairs, 0.25, [](double u) { return std::floor(4 * u) / 4; }},
        {Type::Pulses, 0.25, [](double u) { return static_cast<int>(8 * u) % 2 == 0; }},
        {Type::Pulses, -0.25, [](double u) { return static_cast<int>(8 * u) % 2 == 1; }},
        {Type::Saw, -0.25, [](double u) { return std::ceil(4 * u) - 4 * u; }},
        {Type::Triangles, 0.25, [](double u) { return std::abs(std::remainder(7 * u, 2)); }},
        {Type::Sines, 0.25, [](double u) { return pow(std::sin(3.5 * std::numbers::pi * u), 2); }},
    };
    constexpr int Count = 96;
    for (const auto& [type, c, expected] : cases) {
        for (const auto& [start, width] : {std::pair{0.0, 1.0}, {10.0, 0.001}}) {
            // Free1 maps c and cx to a control point by (1 + v) / 2: a cx of -0.5 becomes 0.25 and
            // a c of 0.6 becomes 0.8, as given to BezierAt.
            const double cx = type == Type::Free1 ? -0.5 : 0;
            NyEnvelopeComputer curve(Through(
                {{.x = start, .y = 3, .c = c, .cx = cx, .type = type}, {.x = start + width, .y = 1}}));
            double values[Count];
            // Samples lie in the middle of 96 slots. Jumps at multiples of 1/8, which is twelve
            // slots, fall on slot borders, so rounding cannot put a sample on the wrong side.
            curve.Render(values, start + width / (2 * Count), width / Count, Count);
            for (int i = 0; i < Count; ++i)
                ASSERT_NEAR(values[i], 3 - 2 * expected((i + 0.5) / Count), 1e-9)
                    << static_cast<int>(type) << ' ' << c;
        }
    }
    EXPECT_EQ(Through({}).GetValueAt(7), 0.5);
    EXPECT_THROW(Through({{.type = Type{12}}, {.x = 1}}).GetValueAt(0), NyException);
}

TEST(NyEnvelopeComputer, RoundedCornersAndSmoothSegmentsHaveNoKink)
{
    for (const auto smoothing : {NyEnvelope::Smoothing::Mode1, NyEnvelope::Smoothing::Mode2}) {
        // The points at 0.5 and 0.7 have no rounding, so the Smooth1 segment between them must
        // take over its neighbours' slopes, -2.5 and -6. A flat start would show as a second
        // difference of 2.5e-4.
        NyEnvelopeComputer curve(
            Through({{.c = 0.4}, {.x = 0.3, .y = 1, .smoothX1 = 0.5, .smoothingType = smoothing},
                {.x = 0.5, .y = 0.5, .type = Type::Smooth1}, {.x = 0.7, .y = 0.6}, {.x = 0.8, .smoothX1 = 1},
                {.x = 1}}));
        std::vector<double> y(10000);
        curve.Render(y.data(), 0, 1e-4, 10000);
        for (std::size_t i = 1; i + 1 < y.size(); ++i)
            ASSERT_NEAR(y[i - 1] + y[i + 1], 2 * y[i], 1e-5) << i; // a kink of slope 0.1
        // Rounding cuts the corner below its point at 1. The one at 0.8 reaches half the shorter
        // neighbouring segment, 0.05, to each side, so zero begins at 0.85.
        EXPECT_LT(y[3000], 0.97);
        EXPECT_DOUBLE_EQ(curve.ZeroFrom(), 0.85);
    }
}

TEST(NyEnvelopeComputer, SmoothSegmentsStayNearTheRangeBesideJumpsAndSteepEnds)
{
    const struct {
        std::vector<Point> points;
        double reach;
    } cases[]{
        {{{.type = Type::Smooth2}, {.x = 0.5, .y = 0.2, .type = Type::Smooth2},
             {.x = 0.5, .y = 0.8, .type = Type::Smooth2}, {.x = 1, .y = 1}},
            1},
        {{{.type = Type::Saw}, {.x = 0.5, .y = 1, .type = Type::Smooth1}, {.x = 1}}, 1.1},
        {{{.c = 0.25, .type = Type::Saw}, {.x = 0.5, .y = 1, .smoothX1 = 0.5}, {.x = 1}}, 1},
        {{{.c = 0.5, .type = Type::Mode3}, {.x = 0.5, .y = 1, .type = Type::Smooth1}, {.x = 1}}, 6},
    };
    for (const auto& [points, reach] : cases) {
        NyEnvelope envelope = Through(points);
        // This moves the two points at 0.5 apart by the smallest gap. The jump becomes a nearly
        // vertical segment, whose slope the smooth segments beside it must not take over.
        envelope.ClampPoints();
        double values[1000];
        NyEnvelopeComputer(envelope).Render(values, 0, 0.001, 1000);
        EXPECT_THAT(
            values, testing::Each(testing::AllOf(testing::Ge(1 - reach - 1e-9), testing::Le(reach + 1e-9))))
            << static_cast<int>(points[0].type);
    }
}

TEST(NyEnvelopeComputer, RunsAgreeWithSingleValuesInAnyOrder)
{
    constexpr double Start = -std::numbers::pi / 30; // so that no value lies on a jump
    std::mt19937 random(1);
    const auto draw = [&](double low = 0) { return std::uniform_real_distribution(low, 1.0)(random); };
    for (int round = 0; round < 200; ++round) {
        NyEnvelope envelope;
        // Rounding x to twelfths often makes points coincide, which gives ClampPoints something to
        // separate.
        for (int i = 0; i < 8; ++i)
            envelope.points.push_back({std::round(draw() * 12) / 12, draw(), draw(-1), draw(-1),
                static_cast<Type>(random() % NyEnvelope::TypeCount), draw(), draw()});
        envelope.SortPoints();
        envelope.ClampPoints();
        NyEnvelopeComputer curve(envelope);
        float values[100];
        curve.RenderFloat(values, Start, 0.0123, 100);
        // The run goes from about -0.105 to 1.113 and so leaves the points on both sides. It is
        // read backwards here, with a Seek before each value.
        for (int i = 99; i >= 0; --i) {
            curve.Seek(Start + i * 0.0123);
            ASSERT_NEAR(values[i], curve.GetValue(Start + i * 0.0123), 1e-5 * (1 + std::abs(values[i])));
        }
    }
}

TEST(NyADSR, MakesItsShapeWithoutAllocating)
{
    NyADSR adsr;
    adsr.attack = 0.1;
    adsr.decay = 0.2;
    adsr.sustain = 0.5;
    adsr.release = 0.3;
    adsr.Update();
    const auto near = [](double x) { return DoubleNear(x, 1e-12); };
    // The attack ends at 0.1 and the decay at 0.3. The sustain is drawn as a stretch of 0.05, so
    // the release runs from 0.35 to 0.65.
    EXPECT_THAT(Xs(adsr.envelope), ElementsAre(0, near(0.1), near(0.3), near(0.35), near(0.65)));
    EXPECT_THAT(adsr.computer.GetValue(0.2), near(0.75));
    EXPECT_THAT(adsr.computer.ZeroFrom(), near(0.65));

    const AllocationCounter allocations;
    adsr.delay = 10;
    adsr.attack = 0.001;
    adsr.attackShape = -1;
    adsr.hold = adsr.smoothing = 0.1;
    adsr.Update();
    EXPECT_EQ(allocations.Count(), 0);
    // Half way through the attack, a shape of -1 gives 0.5 to the fourth power.
    EXPECT_NEAR(adsr.computer.GetValue(10.0005), 0.0625, 1e-9);
}

TEST(NyADSR, ADrawnReleaseStartsWhereTheDrawnAttackEnds)
{
    NyADSR adsr;
    adsr.customShapes = true;
    adsr.delay = adsr.attack = 1;
    adsr.release = adsr.timeScale = 2;
    adsr.customAttack.AddEndPoints(0, 0.8);
    adsr.customRelease.points = {{.y = 1}, {.x = 0.5, .y = 0.75}, {.x = 1, .y = 0.5}};
    adsr.Update();
    // timeScale doubles the times, and the delay adds nothing here: the attack runs from 0 to 2,
    // the sustain to 2.1 and the release to 6.1. The drawn release of 1, 0.75, 0.5 is rescaled to
    // 0.8, 0.4, 0.
    for (const auto& [x, y] : {std::pair{1.0, 0.4}, {2.05, 0.8}, {4.1, 0.4}, {6.1, 0}})
        EXPECT_NEAR(adsr.computer.GetValue(x), y, 1e-12) << x;

    const AllocationCounter allocations; // hosts change the times on the audio thread
    adsr.attack = 0.5;
    adsr.Update();
    EXPECT_EQ(allocations.Count(), 0);
}
