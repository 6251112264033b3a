/*
 * Draws the icon of a segment type as an alpha mask. Most shapes are sampled from a real envelope
 * with a single segment of that type, while stairs and pulses follow fixed corners. The trace is
 * given in places from 0 to 1 and turned into pixels only when it is drawn. Two comparisons of
 * types rely on the order of the enumeration.
 */
#include "graphs/envelope/SegmentIcons.h"

#include "graphics/NyDrawer.h"
#include "modulation/NyEnvelopeComputer.h"

namespace {

using Type = NyEnvelope::Type;
using Place = NyVector2DT<double>; // from 0 to 1, upwards

constexpr int Border = 3;
constexpr int Span = 42;
constexpr int HandleRadius = 2;

// The pen starts in the lower left corner, so the first line leads from there to the first corner.
// Given corners keep the edges upright, where samples one column apart would slant them.
constexpr Place StairsCorners[]{
    {0.25, 0}, {0.25, 0.33}, {0.5, 0.33}, {0.5, 0.66}, {0.75, 0.66}, {0.75, 1}, {1, 1}};
constexpr Place PulsesCorners[]{
    {0, 1}, {0.25, 1}, {0.25, 0}, {0.5, 0}, {0.5, 1}, {0.75, 1}, {0.75, 0}, {1, 0}, {1, 1}};
constexpr Place FreeHandle{1, 0.2};

NyEnvelopeComputer MakeSample(Type type)
{
    NyEnvelope envelope;
    envelope.AddEndPoints(0, 1);
    NyEnvelope::ControlPoint& start = envelope.points.front();
    start.type = type;
    start.c = 0.9;
    if (type == Type::Mode1 || type == Type::Mode2)
        start.c = 1;
    // Holds for Stairs and whatever follows it in the enumeration, so a new type must be put on
    // the right side of it.
    if (type >= Type::Stairs)
        start.c = 0.2; // three repeats
    if (type == Type::Free1) {
        // Turns a place from 0 to 1 into a setting from -1 to 1: the handle at 1 and 0.2 gives 1
        // and -0.6.
        start.cx = 2 * FreeHandle.x - 1;
        start.c = 2 * FreeHandle.y - 1;
    }
    return NyEnvelopeComputer(envelope);
}

std::vector<Place> TraceSample(Type type)
{
    if (type == Type::Stairs)
        return {std::begin(StairsCorners), std::end(StairsCorners)};
    if (type == Type::Pulses)
        return {std::begin(PulsesCorners), std::end(PulsesCorners)};

    NyEnvelopeComputer sample = MakeSample(type);
    std::vector<Place> trace;
    // Starts at 1 because the pen already stands at the left end.
    for (int i = 1; i < Span; ++i)
        trace.push_back({1.0 * i / Span, sample.GetValue(1.0 * i / Span)});
    if (type == Type::Mode3)
        trace.push_back({1, 1}); // the last pixel is most of its height
    return trace;
}

} // namespace

NyAlphaMask DrawSegmentIcon(Type type)
{
    const NyColor color = NyColor::FromRGB(0, 0, 0);
    NyBitmap icon({Span + 2 * Border, Span + 2 * Border});
    NyDrawer drawer(icon);
    drawer.MoveToDouble({Border, Border + Span});
    // Rows count downwards and places upwards: a height of 1 falls on row 3 and a height of 0 on
    // row 45.
    for (const Place place : TraceSample(type))
        drawer.LineToDouble(
            {Border + Span * place.x, Border + Span * (1 - place.y)}, color, NyColorOp::Overlay);

    if (type <= Type::Double1) {
        // The handle sits on the middle of the curve, except where it can be moved freely.
        const Place handle = type == Type::Free1 ? FreeHandle : Place{0.5, MakeSample(type).GetValue(0.5)};
        drawer.FillCircle(
            {Border + static_cast<int>(Span * handle.x), Border + Span - static_cast<int>(Span * handle.y)},
            HandleRadius, color, NyColorOp::Overlay);
    }
    // Only the alpha is kept, so the black of the drawing does not matter.
    return icon.ExtractAlpha();
}
