/*
 * Drives an envelope editor with simulated mouse, wheel, key and menu input and compares the
 * resulting envelope with expected points. The fixture opens one control over its own envelope, so
 * a test may write to the points directly and then act on the same object. Places are given as
 * shares of the graph's area and turned into whole pixels, which is why dragged values are
 * compared within a tolerance and computed ones exactly. What has to happen inside a menu or
 * dialog is queued before the click that opens it.
 */
#include "graphs/envelope/NyEnvelopeEditor.h"

#include "controls/buttons/NyButton.h"
#include "controls/menus/NyMenu.h"
#include "controls/values/NySelector.h"
#include "tests/support/GuiTest.h"

#include <gmock/gmock.h>

using testing::DoubleNear;
using testing::ElementsAre;
using testing::Pointwise;

namespace {

using ControlPoint = NyEnvelope::ControlPoint;
using Place = NyVector2DT<double>;
using SegmentType = NyEnvelope::Type;

constexpr double Near = 0.01; // two or three pixels

// A roof: (0, 0.2), (0.3, 0.8), (0.7, 0.8), (1, 0.2), whose ends are fixed in x.
NyEnvelope MakeRoof()
{
    NyEnvelope roof;
    // The first point leaves x out and so keeps the default, which the tests expect to be 0.
    roof.points = {{.y = 0.2, .isXFixed = true}, {.x = 0.3, .y = 0.8}, {.x = 0.7, .y = 0.8},
        {.x = 1, .y = 0.2, .isXFixed = true}};
    return roof;
}

// An event target itself, so that the handler counting the notifications can be connected to the
// fixture.
class EnvelopeTest : public GuiTest, public NyEventTarget {
protected:
    EnvelopeTest()
    {
        // Tests either set the counter back to 0 before the step they measure or compare the
        // running total.
        control.NotifyEvent.Connect(this, [this] { ++changes; });
        Open(control, {600, 400});
    }
    // The control works on the envelope, a member of this class, which is destroyed before the
    // window of the base class. The children therefore have to go first, while the envelope still
    // exists.
    ~EnvelopeTest() override { window.DeleteChildren(); }

    // Static and with the graph as an argument, so that it also serves graphs of other windows,
    // such as the bars of the step sequencer. Rounding shifts a place by up to half a pixel.
    static NyPoint At(const NyGraphEditor& in, Place share)
    {
        return {RoundToPixel(in.GetScaleX().ToPixel(share.x)), RoundToPixel(in.GetScaleY().ToPixel(share.y))};
    }
    NyPoint At(Place share) const { return At(editor, share); }
    void DragTo(Place from, Place to, Button button = Button::Left)
    {
        // Drag wants a distance and not a target, hence the difference of the two pixels.
        Drag(editor, At(from), At(to) - At(from), button);
    }
    // Does that in the menu of the place, and leaves it if it is still open.
    void InMenu(Place place, const std::function<void()>& action)
    {
        // Queued before the right click, because the menu is handled while that click is still
        // being processed. The captures are copies, so place and action do not depend on the
        // arguments of this call.
        Then([=, this] {
            // The action may close the menu, as Insert or Clear can do, and the window may then be
            // gone. The watched pointer tells this, and the OK button is clicked only if the menu
            // still exists, is visible and has no result yet.
            const NyWatched<> menu(&TopWindow());
            action();
            if (menu && menu->IsWindowVisible() && menu->GetModalResult() == NyModalValue::None)
                Click(Find("okbutton"));
        });
        RightClick(editor, At(place));
    }
    // The pointer to member chooses what is collected: All(X) gives the x of each point in their
    // order.
    std::vector<double> All(double ControlPoint::*member) const
    {
        std::vector<double> values;
        for (const ControlPoint& point : points)
            values.push_back(point.*member);
        return values;
    }
    // Pointwise also demands equal lengths, so a point too many or too few fails as well.
    static auto AreNear(const std::vector<double>& values) { return Pointwise(DoubleNear(Near), values); }

    NyEnvelope envelope = MakeRoof();
    // Refers to the vector inside the envelope. Assigning a whole envelope keeps this reference
    // valid, and it then shows the new points.
    std::vector<ControlPoint>& points = envelope.points;
    // Declared after the envelope whose address it takes. The references below are taken from the
    // control and so have to follow it.
    NyEnvelopeEditorControl& control = window.Add<NyEnvelopeEditorControl>("Curve", &envelope);
    NyEnvelopeGraph& graph = control.pane.graph;
    NyGraphEditor& editor = control.pane.editor;
    int changes = 0;
};

constexpr auto X = &ControlPoint::x;
constexpr auto Y = &ControlPoint::y;

} // namespace

// Each case presses at one place, moves once and compares a single member of all points. The same
// drag is then repeated with every point locked and must change nothing.
TEST_F(EnvelopeTest, WhatIsGrippedFollowsThePointer)
{
    using enum NyStdCursor;
    // A line takes both its ends along: from 0.8 to 0.6 moves points 1 and 2 down by 0.2. A point
    // stops at its neighbour, so 0.9 becomes 0.7. Pulling a curve far upwards drives c to its
    // limit, which is -1 on the rising segment and 1 on the falling one.
    const struct {
        const char* what;
        Place from, to;
        NyStdCursor cursor;
        double ControlPoint::*changed;
        std::vector<double> expected;
        // Empty where the wording does not matter; then it is only checked that some hint is
        // shown.
        NyString hint;
    } cases[]{
        {"a point", {0.3, 0.8}, {0.4, 0.5}, Move, X, {0, 0.4, 0.7, 1}, {}},
        {"up to its neighbour", {0.3, 0.8}, {0.9, 0.8}, Move, X, {0, 0.7, 0.7, 1}, {}},
        {"an end keeps its x", {0, 0.2}, {0.1, 0.6}, Move, X, {0, 0.3, 0.7, 1}, {}},
        {"and stays in the range", {0, 0.2}, {0.1, -0.05}, Move, Y, {0, 0.8, 0.8, 0.2}, "0.00%\n0.00%"},
        {"a line", {0.4, 0.8}, {0.4, 0.6}, ArrowUpDown, Y, {0.2, 0.6, 0.6, 0.2}, {}},
        {"also from beside it", {0.4, 0.8}, {0.95, 0.6}, ArrowUpDown, Y, {0.2, 0.6, 0.6, 0.2}, {}},
        {"a rising curve", {0.15, 0.5}, {0.15, 1.2}, Link, &ControlPoint::c, {-1, 0, 0, 0}, "-100%"},
        {"a falling curve", {0.85, 0.5}, {0.85, 1.2}, Link, &ControlPoint::c, {0, 0, 1, 0}, "100%"},
        {"a smoothing", {0.314, 0.8}, {0.375, 0.8}, ArrowLeftRight, &ControlPoint::smoothX1, {0, 0.5, 0, 0},
            {}},
    };
    for (const auto& [what, from, to, cursor, changed, expected, hint] : cases) {
        SCOPED_TRACE(what);
        envelope = MakeRoof();
        EXPECT_EQ(editor.GetCursorAt(At(from)), cursor);
        Press(editor, At(from));
        // Counting starts after the press, so that exactly the one move is measured.
        changes = 0;
        MoveTo(editor, At(to));
        EXPECT_EQ(changes, 1);
        EXPECT_TRUE(hint.IsEmpty() ? !editor.hint.text.IsEmpty() : editor.hint.text == hint)
            << editor.hint.text.ToUTF8String();
        Release();
        EXPECT_THAT(All(changed), AreNear(expected));

        envelope = MakeRoof();
        for (ControlPoint& point : points)
            point.isLocked = true;
        // Taken after locking, since the lock flags are part of what is compared.
        const NyEnvelope locked = envelope;
        DragTo(from, to);
        // Clears whatever selection the drag has left, so that the comparison is about the points
        // alone.
        envelope.DeselectAll();
        EXPECT_EQ(envelope, locked);
    }
}

TEST_F(EnvelopeTest, AFreeHandleOfAFlatSegmentStaysANumber)
{
    points[1].type = SegmentType::Free1;
    // Both heights are taken back from a pixel row, so the pointer lies exactly on the segment.
    // The height of segment and the pointer's distance are then both zero, and dividing one by the
    // other would give no number.
    points[1].y = points[2].y = graph.PixelToY(editor, At({0, 0.8}).y, false);
    DragTo({0.5, 0.8}, {0.6, 0.8});
    // The segment reaches from 0.3 to 0.7, so its middle is 0.5 and half its width 0.2. The handle
    // goes 0.1 to the right of the middle, and 0.1 / 0.2 is 0.5.
    EXPECT_NEAR(points[1].cx, 0.5, Near);
    EXPECT_EQ(points[1].c, 0);
}

TEST_F(EnvelopeTest, ASelectionIsMovedSmoothedAndDeletedAsOne)
{
    // Starts on an empty place and so draws a frame. It spans x from 0.2 to 0.9 and y from 0.7 to
    // 0.95, which takes in the two upper points but not the ends at 0.2.
    DragTo({0.9, 0.95}, {0.2, 0.7});
    ASSERT_EQ(envelope.GetSelectedCount(), 2);
    EXPECT_GT(Pixel(editor, At({0.3, 0.8})).green, 250);
    // Only one point is gripped, but the whole selection goes by 0.1 and -0.2, so the other one
    // lands at 0.8 and 0.6.
    DragTo({0.3, 0.8}, {0.4, 0.6});
    EXPECT_THAT(All(X), AreNear({0, 0.4, 0.8, 1}));
    EXPECT_THAT(All(Y), AreNear({0.2, 0.6, 0.6, 0.2}));

    const double before = points[2].x;
    Hold(NyModifier::Shift);
    // With Shift a pixel counts 0.0001 whatever the width of the graph, so 20 pixels give 0.002.
    // That is why the tolerance can be so small here.
    Drag(editor, At({0.4, 0.6}), {20, 0});
    Hold(0);
    EXPECT_NEAR(points[2].x - before, 0.002, 1e-9);

    // Three notches add 0.15 to both selected points, which is 0.05 each.
    Wheel(editor, 3, At({0.4, 0.6}));
    EXPECT_THAT(All(&ControlPoint::smoothX2), AreNear({0, 0.15, 0.15, 0}));
    // A view of length 1 shows the whole range: the wheel has smoothed the selection and not
    // zoomed as well.
    EXPECT_EQ(editor.GetViewX().Length(), 1);

    Hold(NyModifier::Ctrl);
    display.PressKey('A');
    Hold(0); // a quick hand lets go of Ctrl first
    display.ReleaseKey('A');
    Settle();
    EXPECT_EQ(envelope.GetSelectedCount(), 4);
    Key(NyKey::Delete);
    // All four points are selected, yet the two ends survive, as they are fixed in x.
    EXPECT_THAT(All(X), ElementsAre(0, 1));
}

// Going back within the same press must restore the start. This holds only if each move is
// reckoned from where the drag began; adding up moves that were cut off at a limit would leave the
// points displaced.
TEST_F(EnvelopeTest, ADragTooFarAndBackSpoilsNothing)
{
    // The last grip lies on the first segment: at 0.1 the line from (0, 0.2) to (0.3, 0.8) has the
    // height 0.2 + 0.6 / 3 = 0.4.
    const struct {
        const char* what;
        bool withAll;
        Place grip, tooFar;
    } cases[]{
        {"a point over its left neighbour", false, {0.7, 0.8}, {0.1, 0.8}},
        {"a selection against the lower edge", true, {0.3, 0.8}, {0.3, -0.1}},
        {"a line against the lower edge", false, {0.1, 0.4}, {0.1, -0.1}},
    };
    for (const auto& [what, withAll, grip, tooFar] : cases) {
        SCOPED_TRACE(what);
        envelope = MakeRoof();
        if (withAll)
            envelope.SelectAll();
        Press(editor, At(grip));
        MoveTo(editor, At(tooFar));
        // Without this a drag that never took hold would pass the comparisons below.
        EXPECT_NE(envelope, MakeRoof());
        MoveTo(editor, At(grip));
        Release();
        EXPECT_THAT(All(X), AreNear({0, 0.3, 0.7, 1}));
        EXPECT_THAT(All(Y), AreNear({0.2, 0.8, 0.8, 0.2}));
    }
}

TEST_F(EnvelopeTest, NothingMovesOrBendsFixedAndLockedPoints)
{
    envelope.SelectAll();
    // Point 2 is not locked but fixed in both directions, so both ways of holding a point are
    // covered.
    points[1].isLocked = points[2].isYFixed = points[2].isXFixed = true;
    points[0].isLocked = points[3].isLocked = true;
    // Makes the distances uneven, 0.2, 0.5 and 0.3, so that Distribute would have something to
    // move if it ignored the locks.
    points[1].x = 0.2;
    const NyEnvelope before = envelope;
    for (const NyString& command : {NyString("Distribute"), NyString("Randomize")})
        InMenu({0.5, 0.1}, [&] { Click(Find(command)); });
    // Over a selection the wheel changes the smoothing, which neither the locked points nor the
    // fixed one may take.
    Wheel(editor, 3, At({0.2, 0.8}));
    EXPECT_EQ(envelope, before);
}

TEST_F(EnvelopeTest, ADoubleClickAddsDeletesAndResets)
{
    // The new point falls behind this one and is expected to take over its type, so that the curve
    // keeps its character on both sides.
    points[1].type = SegmentType::Mode3;
    DoubleClick(editor, At({0.4, 0.3}));
    EXPECT_THAT(All(Y), AreNear({0.2, 0.8, 0.3, 0.8, 0.2}));
    EXPECT_EQ(points[2].type, SegmentType::Mode3);

    // With both limits at the present count, a double click can neither add a point nor delete
    // one. On a point it then resets the smoothing instead.
    graph.maximumPoints = graph.minimumPoints = 5;
    points[2].smoothX1 = 0.5;
    DoubleClick(editor, At({0.9, 0.9}));
    DoubleClick(editor, At({0.4, 0.3}));
    ASSERT_EQ(envelope.Count(), 5);
    EXPECT_EQ(points[2].smoothX1, 0);

    // Now the point at 0.4 can be deleted, while the end at x = 1 stays because it is fixed.
    graph.minimumPoints = 0;
    DoubleClick(editor, At({0.4, 0.3}));
    DoubleClick(editor, At({1, 0.2}));
    // Four points are left and five are allowed, so without Alt the double click would add one.
    Hold(NyModifier::Alt); // this one zooms
    DoubleClick(editor, At({0.5, 0.4}));
    EXPECT_THAT(All(X), ElementsAre(0, 0.3, 0.7, 1));
}

TEST_F(EnvelopeTest, QuickClicksOnAZoomerOnlyZoom)
{
    NyControl& minus = Find("ZoomOut");
    // Zooms in by two steps: the first click on the other button leaves it enabled, and the second
    // arrives at the whole view and disables it.
    DoubleClick(Find("ZoomIn"));
    Click(minus);
    EXPECT_TRUE(minus.IsEnabled());
    Click(minus);
    EXPECT_FALSE(minus.IsEnabled());
    // The button is disabled by now. A double click on the graph would add a point, and the
    // envelope shows that none was added.
    DoubleClick(minus);
    EXPECT_EQ(envelope, MakeRoof());
}

TEST_F(EnvelopeTest, ThePenReplacesWhatItPassesAndTheEraserRemovesIt)
{
    // Keeps the point at 0.7 from the eraser, which later sweeps across it.
    points[2].isLocked = true;
    // Changes are then reported once at the end of a stroke and not with each move.
    graph.notifiesAtOnce = false;
    Press(editor, At({0.2, 0.4}), Button::Middle);
    // The bound lies between 0.6 and 0.65, so the rounding errors of repeated addition can neither
    // drop the last place nor add another.
    for (double x = 0.25; x < 0.62; x += 0.05)
        MoveTo(editor, At({x, 0.4}));
    EXPECT_EQ(changes, 0);
    Release(Button::Middle);
    EXPECT_EQ(changes, 1);
    // The old point at 0.3 lies under the stroke and is replaced; 0.7 lies beyond its end and
    // stays.
    EXPECT_THAT(All(X), AreNear({0, 0.2, 0.6, 0.7, 1})) << "a straight stroke needs only its ends";

    Hold(NyModifier::Ctrl);
    // Goes from right to left over everything from 1 to 0.1. The end at 1 is fixed and 0.7 is
    // locked, so only 0.2 and 0.6 disappear.
    DragTo({1, 0.5}, {0.1, 0.5}, Button::Right);
    EXPECT_THAT(All(X), ElementsAre(0, 0.7, 1));
    EXPECT_EQ(changes, 2);
}

TEST_F(EnvelopeTest, ThePenDrawsASlopeWhateverTheSegmentsDraw)
{
    // Seven places, each 50 pixels to the right of the last and 25 above it, since pixels count
    // downwards.
    std::vector<NyPoint> slope{At({0.2, 0.2})};
    while (slope.size() < 7)
        slope.push_back(slope.back() + NyPoint{50, -25});
    for (int type = 0; type < NyEnvelope::TypeCount; ++type) {
        SCOPED_TRACE(GetIdentifier(SegmentType(type)).ToUTF8String());
        // The places are reversed after each pass. The second pass thus draws from right to left,
        // and the next type starts with the original order again.
        for (const bool toTheRight : {true, false}) {
            points = {{.type = SegmentType(type), .isXFixed = true}, {.x = 1, .isXFixed = true}};
            Press(editor, slope[0], Button::Middle);
            for (const NyPoint place : slope)
                MoveTo(editor, place);
            Release(Button::Middle);
            for (const NyPoint place : slope) {
                // Reads the drawn curve at the very pixels the pen passed, where each type of
                // segment has to give the height of the pen.
                const double drawn = envelope.GetValueAt(graph.PixelToX(editor, place.x, false));
                EXPECT_NEAR(drawn, graph.PixelToY(editor, place.y, false), Near) << toTheRight;
            }
            std::ranges::reverse(slope);
        }
    }
}

TEST_F(EnvelopeTest, PointsSnapToTheGridOfTheChosenUnits)
{
    InMenu({0.5, 0.1}, [&] {
        Click(Find("SnaptogridX"));
        // The second click opens a list that waits for a choice, so the keys are queued first.
        // Home and Down lead to its second entry.
        Then([&] {
            Key(NyKey::Home);
            Key(NyKey::Down);
            Key(NyKey::Enter);
        });
        Click(Find("Menu", &Find("SnaptogridX")));
    });
    ASSERT_EQ(envelope.overrideUnitsX, 3);
    EXPECT_EQ(envelope.overrideUnitsY, 0);

    DragTo({0.3, 0.8}, {0.35, 0.43}); // three units have eight meshes
    // The grid is 1/8 = 0.125 wide, and 0.35 / 0.125 = 2.8 is rounded to 3, which gives 0.375.
    // This number is exact in binary, so no tolerance is needed. Snapping is on for x only, and y
    // stays where the pointer was.
    EXPECT_EQ(points[1].x, 0.375);
    EXPECT_NEAR(points[1].y, 0.43, Near);

    // Both ends of this short stroke snap to 0.375. The pen thus replaces the point there and sets
    // no second one beside it.
    DragTo({0.36, 0.1}, {0.37, 0.1}, Button::Middle);
    EXPECT_THAT(All(Y), AreNear({0.2, 0.1, 0.8, 0.2}));
}

TEST_F(EnvelopeTest, TheMenuChangesWhatItWasOpenedOn)
{
    InMenu({0.3, 0.8}, [&] {
        EXPECT_EQ(TopWindow().GetCaption(), "Point properties");
        // Inserting belongs to the menu of an empty place; the menu of a point lacks the entry,
        // and Find throws.
        EXPECT_THROW(Find("Insert"), std::runtime_error);
        auto& types = Find<NySelector>();
        // The item is clicked just inside its corner. Its place in the list must be that of the
        // type expected below.
        const NyRect saw = types.GetItemRect(9);
        Click(types, NyPoint{saw.left + 5, saw.top + 5});
        Click(Find("LockSides"));
        Click(Find("FasterSmoothness"));
        Click(Find("Locked"));
    });
    NyEnvelope expected = MakeRoof();
    // A fresh point has defaults in all members not named, so the comparison also shows a side
    // effect on one of those.
    expected.points[1] = {.x = 0.3,
        .y = 0.8,
        .type = SegmentType::Saw,
        .smoothingType = NyEnvelope::Smoothing::Mode2,
        .hasSymmetricSmoothing = false,
        .isLocked = true};
    EXPECT_EQ(envelope, expected);
    // One notification for each of the four clicks.
    EXPECT_EQ(changes, 4);

    InMenu({0.1, 0.9}, [&] { Click(Find("Insert")); });
    EXPECT_THAT(All(X), AreNear({0, 0.1, 0.3, 0.7, 1}));

    points[0].isSelected = points[1].isSelected = points[4].isSelected = true;
    InMenu({0.5, 0.1}, [&] {
        EXPECT_EQ(TopWindow().GetCaption(), "Properties of 3 points");
        Click(Find("Distribute"));
    });
    // The selected points are at 0, 0.1 and 1, so the middle one goes to 0.5. It jumps over the
    // unselected 0.3, and the points have to be put in order again.
    EXPECT_THAT(All(X), ElementsAre(0, 0.3, 0.5, 0.7, 1)) << "in order, though one has passed another";

    envelope.DeselectAll();
    // Without a selection Clear concerns all points. Even the locked one at 0.3 goes, and only the
    // fixed ends remain.
    InMenu({0.5, 0.1}, [&] { Click(Find("Clear")); });
    EXPECT_THAT(All(X), ElementsAre(0, 1));
}

TEST_F(EnvelopeTest, StepsBecomeStairs)
{
    graph.baseLevel = 0.25;
    for (const bool isAccepted : {false, true}) {
        InMenu({0.5, 0.1}, [&] {
            // Two windows are nested here: the menu opens the sequencer, whose handling has to be
            // queued before the click on its entry.
            Then([&] {
                auto& bars = Find<NyGraphEditor>();
                // Eight bars share the width, and 0.2 * 8 = 1.6 lies in the bar with index 1.
                Click(bars, At(bars, {0.2, 0.75}));
                Click(Find(isAccepted ? NyString("okbutton") : NyString("cancelbutton")));
            });
            Click(Find("StepSequencer"));
        });
        ASSERT_EQ(envelope.Count(), isAccepted ? 8 : 4);
    }
    // Bars that were not touched have the base level.
    EXPECT_THAT(All(Y), AreNear({0.25, 0.75, 0.25, 0.25, 0.25, 0.25, 0.25, 0.25}));
    EXPECT_EQ(points[7].x, 0.875);
    // The second step reaches from 0.125 to 0.25 and is level up to its end, so 0.24 still gives
    // exactly its height.
    EXPECT_EQ(envelope.GetValueAt(0.24), points[1].y);
}

TEST_F(EnvelopeTest, PointsMayGoWhileTheyAreDraggedOrListed)
{
    Press(editor, At({0.7, 0.8}));
    // The gripped point moves from index 2 to index 1. The drag has to follow the point and not
    // its old number.
    points.erase(points.begin() + 1);
    MoveTo(editor, At({0.6, 0.5}));
    EXPECT_THAT(All(X), AreNear({0, 0.6, 1})) << "the same point, under another index";
    // No point is the gripped one any more, so the rest of the drag must do nothing.
    envelope = MakeRoof();
    MoveTo(editor, At({0.5, 0.1}));
    Release();
    EXPECT_EQ(envelope, MakeRoof());

    Press(editor, At({0.85, 0.5})); // the handle of the last segment
    // Takes away the end of the bent segment. Point 2 is now the last one and its curvature has to
    // stay 0.
    points.pop_back();
    MoveBy({0, 20});
    Release();
    EXPECT_EQ(points[2].c, 0);

    envelope = MakeRoof();
    InMenu({0.4, 0.8}, [&] {
        // The menu was opened on the line between points 1 and 2. Points 0 and 1 go, so the
        // commands may only reach the old point 2, which now has index 0.
        points.erase(points.begin(), points.begin() + 2);
        Click(Find("Randomize"));
        Click(Find("Locked"));
    });
    EXPECT_TRUE(points[0].isLocked);
    // Randomizing shifts a point by at most 0.1; the rest is room for rounding.
    EXPECT_NEAR(points[0].y, 0.8, 0.1001);
    EXPECT_EQ(points[1], MakeRoof().points[3]);
}

TEST_F(EnvelopeTest, TheFillReachesBelowZero)
{
    envelope.minY = -1;
    points = {{.y = -0.8}, {.x = 1, .y = -0.8}};
    // The points were written without any event, so the picture has to be brought up to date by
    // hand.
    control.Actualise();
    // With a range from -1 to 1 this is -0.46, between the curve at -0.8 and zero, where the fill
    // lies. The other place is 0.46, on the empty side of zero.
    const NyPoint below = At({0.33, 0.27});
    const NyPoint above = At({0.33, 0.73});
    EXPECT_LT(Pixel(editor, below).GetLuminance() + 50, Pixel(editor, above).GetLuminance());
}

TEST_F(EnvelopeTest, TheDialogDropsItsChangesUnlessItIsLeftWithOKOrByAClick)
{
    const auto clickBesideIt = [&] { Click(window, NyPoint{3, 3}); };
    // Each ending is paired with whether the changes are kept.
    const std::pair<std::function<void()>, bool> endings[]{{[&] { Click(Find("okbutton")); }, true},
        {[&] { Click(Find("cancelbutton")); }, false}, {[&] { Key(NyKey::Escape); }, false},
        {[&] { display.RequestClose(Seen(TopWindow())->id); }, false}, {clickBesideIt, true}};
    for (const auto& [end, keeps] : endings) {
        NyEnvelope edited = MakeRoof();
        NyEnvelopeEditor dialog("Shape", "Shape", edited);
        // Without this option the click beside the dialog would not close it.
        dialog.WindowOptions().closeOnDeactivate = true;
        Then([&] {
            EXPECT_EQ(edited, MakeRoof()) << "it remembers no envelope of an earlier showing";
            // The point is added to the edited envelope at once, as the count shows. Leaving by
            // Cancel therefore has to restore the old state.
            DoubleClick(dialog.pane.editor, At(dialog.pane.editor, {0.5, 0.3}));
            EXPECT_EQ(edited.Count(), 5);
            end();
        });
        dialog.ShowModal(&window);
        EXPECT_EQ(edited != MakeRoof(), keeps);
    }
}

TEST_F(EnvelopeTest, PresetsComeBackAndAreListedForTheirOwnRanges)
{
    control.pane.presets.AppendPreset();
    points.clear();
    ASSERT_TRUE(control.pane.presets.StepPreset(1));
    // The event reaches the counter only after the step, so it is awaited here.
    Settle();
    EXPECT_EQ(envelope, MakeRoof());
    EXPECT_EQ(changes, 1);

    NyXmlItem preset;
    graph.StorePreset(preset, {});
    const NyBitmap picture = graph.DisplayPreset(preset, &window).value().picture;
    EXPECT_GT(picture.Row(9)[24].alpha, 128) << "on the curve";
    EXPECT_EQ(picture.Row(30)[24].alpha, 0);
    envelope.minY = -1;
    // The preset was stored for a range that starts at 0. With another range it has no picture,
    // and a step through the presets passes it over.
    EXPECT_FALSE(graph.DisplayPreset(preset, &window));
    points.clear();
    control.pane.presets.StepPreset(1);
    EXPECT_TRUE(points.empty()) << "a curve of another range";
}

TEST(NyEnvelopeGraph, TellsOfACurvatureInTheWordsOfItsType)
{
    // The unit depends on the type. Percentages are given as x before y, and halves are rounded
    // upwards: -12.5 becomes -12 and 12.5 becomes 13. A type without a curvature of its own gives
    // an empty text.
    const std::pair<ControlPoint, NyString> cases[]{{{.c = 0.1, .type = SegmentType::Stairs}, "1 stair"},
        {{.c = -0.5, .type = SegmentType::Saw}, "16 teeth"},
        {{.c = 0.125, .cx = -0.125, .type = SegmentType::Free1}, "-12% x 13%"},
        {{.c = 1, .type = SegmentType::Smooth2}, ""}};
    for (const auto& [point, text] : cases)
        EXPECT_EQ(NyEnvelopeGraph::SegmentText(point), text);
}
