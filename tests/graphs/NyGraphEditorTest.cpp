/*
 * Tests the graph editor through simulated input and the pixels it paints: its view, the order and
 * stored states of its graphs, a marker and bars edited with the mouse, and its axes. Positions
 * are given as shares of the area, counted from the lower left, so they don't depend on borders or
 * labels. At the zoom 1 such a share is also the value in the view; after a zoom it has to be
 * mapped through the visible range. A separate test at the end covers the bar meter.
 */
#include "graphs/NyGraphEditor.h"

#include "graphs/NyBarGraph.h"
#include "graphs/NyBarMeter.h"
#include "graphs/NyLineGraph.h"
#include "io/xml/NyXmlItem.h"
#include "tests/support/GuiTest.h"

namespace {

// Fills the area with its colour, and keeps one number.
struct Sheet final : NyGraph {
    explicit Sheet(NyColor color) { ownColor = color; }
    void Draw(NyGraphEditor& editor, NyDrawer& drawer) override
    {
        drawer.FillRectangle(editor.GetArea(), GetColor(drawer), NyColorOp::Alphablend);
    }
    bool Store(NyXmlItem& element) const override
    {
        // One attribute is enough to show whether a state comes back to the graph it was taken
        // from.
        element.SetAttribute("number", number);
        return true;
    }
    void Load(const NyXmlItem& element) override { number = element.GetAttribute("number", {}); }

    NyString number;
};

struct GraphEditor : GuiTest {
    // The pixel at a share of the width of the area, and of its height from the bottom.
    NyPoint At(double x, double y) const
    {
        const NyRect& area = editor.GetArea();
        // The last pixel belongs to the area, so 1 has to lead to Width() - 1. The vertical share
        // is subtracted because pixels count downward.
        return {RoundToPixel(area.left + x * (area.Width() - 1)),
            RoundToPixel(area.bottom - y * (area.Height() - 1))};
    }
    void ExpectView(NyInterval x, NyInterval y) const
    {
        EXPECT_NEAR(editor.GetViewX().low, x.low, 0.005);
        EXPECT_NEAR(editor.GetViewX().high, x.high, 0.005);
        EXPECT_NEAR(editor.GetViewY().low, y.low, 0.005);
        EXPECT_NEAR(editor.GetViewY().high, y.high, 0.005);
    }
    void AltDrag(NyPoint from, NyPoint to, std::uint8_t others = 0)
    {
        Hold(NyModifier::Alt | others);
        Drag(editor, from, to - from);
        // Lets go of the keys, or the next input of the test would still be taken as a gesture.
        Hold(0);
    }

    // Opened at a fixed size, since some tests drag by plain pixels.
    NyGraphEditor& editor = Open(window.Add<NyGraphEditor>("Graph"), {500, 300});
};

std::string TextsOf(const NyAxisTickList& ticks)
{
    std::string texts;
    for (const NyAxisLabel& label : ticks.labels)
        texts += (texts.empty() ? "" : ",") + label.content->GetText().ToUTF8String();
    return texts;
}

} // namespace

TEST_F(GraphEditor, GesturesZoomAndScrollTheView)
{
    // A drag without any extent would give an empty range and has to leave the view alone.
    AltDrag(At(0.3, 0.3), At(0.3, 0.3));
    ExpectView({0, 1}, {0, 1});
    // Drawn from right to left on purpose: the range is sorted, whichever corner comes first.
    AltDrag(At(0.6, 0.5), At(0.2, 0.9));
    ExpectView({0.2, 0.6}, {0.5, 0.9});
    // With Ctrl the drag scrolls. It covers 0.25 of the width, and the view is 0.4 wide, so the
    // view moves by 0.1 to the left; vertically it is 0.5 * 0.4 = 0.2 downward.
    AltDrag(At(0.25, 0.25), At(0.5, 0.75), NyModifier::Ctrl);
    ExpectView({0.1, 0.5}, {0.3, 0.7});
    // Each arrow key moves the view by 0.06, which is 15 percent of its length of 0.4.
    Key(NyKey::Right);
    Key(NyKey::Up);
    ExpectView({0.16, 0.56}, {0.36, 0.76});

    Type(U"1");
    ExpectView({0, 1}, {0, 1});
    // One notch keeps 0.8 of each range and holds the point under the pointer, here the upper left
    // corner.
    Wheel(editor, 1, At(0, 1));
    ExpectView({0, 0.8}, {0.2, 1});
    Type(U"0");
    EXPECT_NEAR(editor.GetViewX().Length(), 0.075, 0.001);

    Type(U"1");
    editor.options.zoomY = false;
    // Without a vertical zoom this drag has no effect. The final range 0.2..1 is what the wheel
    // alone makes of 0..1 with the right end held.
    AltDrag(At(0.6, 0.5), At(0.2, 0.9));
    Wheel(editor, 1, At(1, 0));
    ExpectView({0.2, 1}, {0, 1});
}

TEST_F(GraphEditor, TheFirstGraphLiesOnTopUnlessAnotherIsInFront)
{
    Sheet sheets[] = {Sheet(NyColor::FromRGB(255, 0, 0)), Sheet(NyColor::FromRGB(0, 255, 0)),
        Sheet(NyColor::FromRGB(0, 0, 255))};
    const int childCount = editor.GetChildren().Count();
    const auto expectOnTop = [&](const Sheet& top) {
        // The graphs are taken out and added again, so that the flag set just before is taken into
        // account.
        editor.RemoveAllGraphs();
        for (Sheet& sheet : sheets)
            editor.AddGraph(sheet);
        // Two opposite corners are enough, as each sheet fills the whole area.
        EXPECT_EQ(Pixel(editor, At(0, 0)), top.ownColor);
        EXPECT_EQ(Pixel(editor, At(1, 1)), top.ownColor);
    };
    expectOnTop(sheets[0]);
    sheets[1].front = true;
    expectOnTop(sheets[1]);
    // The second sheet still has its front flag, so this shows that an overlay lies even above
    // that.
    sheets[2].overlay = true;
    expectOnTop(sheets[2]);
    editor.RemoveAllGraphs();
    // Whatever children the graphs brought along, the overlay included, must be gone with them.
    EXPECT_EQ(editor.GetChildren().Count(), childCount);
}

TEST_F(GraphEditor, KeepsItsViewAndTheStatesOfItsGraphs)
{
    // Two graphs of the same kind, so their states can't be told apart by type.
    Sheet first({});
    Sheet second({});
    editor.AddGraph(first);
    editor.AddGraph(second);
    second.number = "7";
    AltDrag(At(0.2, 0.5), At(0.6, 0.9));
    NyXmlItem state;
    EXPECT_TRUE(editor.SaveState(state));

    // Both the view and the number are changed, or loading would have nothing to restore.
    Type(U"1");
    second.number = "8";
    editor.LoadState(state);
    ExpectView({0.2, 0.6}, {0.5, 0.9});
    EXPECT_EQ(second.number, "7");
}

TEST_F(GraphEditor, AMarkerIsDraggedByItsLineAndStaysInTheRange)
{
    double value = 0.5;
    NyLineGraphVertical marker;
    marker.value = &value;
    editor.AddGraph(marker);
    // Five pixels beside the line is too far to take hold of it, while the two pixels further down
    // are near enough.
    Drag(editor, At(0.5, 0.5) + NyPoint{5, 0}, {50, 0});
    EXPECT_EQ(value, 0.5);
    // 400 pixels from the middle of a 500 pixel editor lead past the right end, where the value
    // stops at 1.
    Drag(editor, At(0.5, 0.5) + NyPoint{2, 0}, {400, 0});
    EXPECT_EQ(value, 1);
    // The button is up again, so a mere move must not drag the marker along.
    MoveTo(editor, At(0.5, 0.5));
    EXPECT_EQ(value, 1);
}

TEST_F(GraphEditor, BarsAreEditedWhereTheyAreDrawnAtAnyZoom)
{
    // The graph writes into this vector, which is where the checks read the result.
    std::vector<float> values(10, 0.5f);
    const int count = 1000; // more than there are
    NyBarGraph bars;
    bars.values = values;
    bars.count = &count;
    bars.valueRange = {-1, 1};
    bars.baseValue = -0.25;
    editor.AddGraph(bars);
    // Both axes now show 0.5..1, so the shares below are halved and moved up by 0.5.
    AltDrag(At(0.5, 0.5), At(1, 1));

    // Across, 0.5 + 0.3 / 2 = 0.65 is bar 6 of 10. Upward, 0.5 + 0.8 / 2 = 0.9 is the value -1 + 2
    // * 0.9 = 0.8.
    Click(editor, At(0.3, 0.8));
    EXPECT_NEAR(values[6], 0.8, 0.01);
    // Just below the new end the bar is dark, just above it the ground is brighter.
    EXPECT_LT(Pixel(editor, At(0.3, 0.78)).GetLuminance(), Pixel(editor, At(0.3, 0.82)).GetLuminance() - 30);
    // The right button puts bars back to the base value. The drag runs from 0.85 to 0.95, over the
    // bars 8 and 9, and leaves bar 7 alone.
    Drag(editor, At(0.7, 0.5), At(0.9, 0.5) - At(0.7, 0.5), Button::Right);
    EXPECT_EQ(std::vector(values.begin() + 7, values.end()), (std::vector{0.5f, -0.25f, -0.25f}));

    // The point lies at the value 0.1, between the base -0.25 and the end 0.8 of bar 6. However
    // far the zoom goes, the bar must still be filled although its edges are far outside.
    for (int i = 0; i < 100; ++i)
        editor.ZoomInAt(At(0.3, 0.1));
    EXPECT_LT(Pixel(editor).GetLuminance(), 180) << "deep inside a bar";
}

TEST_F(GraphEditor, AxesHaveTheLabelsThatFit)
{
    const NyAxisRendererFrequencyLog audible(std::log10(20), std::log10(20000));
    const NyAxisRendererFrequencyLog decade(2, 3);
    const NyAxisRendererVolumedBValues uneven(-17.3, 6, 6, true);
    const NyAxisRendererVolumedBValues positive(0.4, 12.6, 3, false);
    const NyAxisRendererPercents percents(0, 100, 10);
    // A step of 0 would never get from one end to the other, so no label may come of it.
    const NyAxisRendererIntegers endless(0, 5, 0);
    struct Case {
        const NyAxisRenderer& renderer;
        int width;
        const char* texts;
        int minorTicks;
    };
    NyDrawer drawer = editor.CreateDrawer();
    for (const Case& c : {
             // From 20 to 20000 there are 28 round frequencies if each decade is split into nine.
             // Ten of them have a label, which leaves 18 minor ticks.
             Case{audible, 600, "20,50,100,200,500,1k,2k,5k,10k,20k", 18},
             Case{audible, 150, "20,200,2k,20k", 6}, // where the other labels would be
             Case{decade, 600, "100,200,500,1k", 6},
             Case{uneven, 600, "-12 dB,-6 dB,0 dB,6 dB", 0},
             Case{positive, 600, "0,3,6,9,12", 0},
             Case{percents, 140, "0%,60%,100%", 0}, // from the high end down
             Case{endless, 600, "", 0},
         }) {
        const NyAxisTickList ticks =
            c.renderer.Render(drawer, {0, 0, c.width - 1, 15}, NyAxis::Horizontal, {}, {});
        EXPECT_EQ(TextsOf(ticks), c.texts);
        // The list of minor ticks may be absent, which counts as none.
        EXPECT_EQ(ticks.minorTicks ? std::ssize(*ticks.minorTicks) : 0, c.minorTicks) << c.texts;
    }
}

TEST_F(GraphEditor, GridLinesAndLabelsStandAtTheirValues)
{
    const NyAxisRendererPercents quarters(0, 100, 25);
    editor.bottomAxis.renderer = editor.leftAxis.renderer = &quarters;
    editor.leftAxis.subdivisions = editor.bottomAxis.subdivisions = 1;
    // The view is 0.1..0.6 across and 0.4..0.9 upward, so the crossing at 0.5 and 0.75 is visible.
    AltDrag(At(0.1, 0.4), At(0.6, 0.9));
    // The values are shares of the whole range, not percents. 0.25 is listed although it is out of
    // view, and the two ends get no line.
    EXPECT_EQ(editor.leftAxis.gridValues, (std::vector{0.25, 0.5, 0.75}));

    const NyPoint crossing{
        TruncateToPixel(editor.GetScaleX().ToPixel(0.5)), TruncateToPixel(editor.GetScaleY().ToPixel(0.75))};
    // Off both lines. The next two points are moved along one line each and have to be brighter.
    const int ground = Pixel(editor, crossing + NyPoint{5, 5}).GetLuminance();
    EXPECT_GT(Pixel(editor, crossing + NyPoint{0, 5}).GetLuminance(), ground + 10);
    EXPECT_GT(Pixel(editor, crossing + NyPoint{5, 0}).GetLuminance(), ground + 10);

    NyDrawer drawer = editor.CreateDrawer();
    const NyAxisTickList ticks = quarters.Render(drawer, {0, 100, 40, 500}, NyAxis::Vertical, {}, {});
    // The labels at the ends are pushed inward to stay within the rectangle. Those between are
    // centred: 25 percent lies at 500 - 0.25 * 400 = 400.
    EXPECT_EQ(ticks.labels[0].rect.bottom, 500);
    EXPECT_NEAR((ticks.labels[1].rect.top + ticks.labels[1].rect.bottom) / 2.0, 400, 1);
    EXPECT_EQ(ticks.labels[4].rect.top, 100);
}

TEST_F(GraphEditor, ALabelIsCentredOnItsValue)
{
    NyAxisRendererList axis;
    axis.AddLabel(0.5, NyContentHandle::FromString("HHHHHHHHHHHH"));
    editor.bottomAxis.renderer = &axis;
    editor.Invalidate();

    const NyBitmap picture = Picture(editor);
    const NyRect& area = editor.GetArea();
    // A row halfway between the area and the lower edge runs through the labels of the bottom
    // axis.
    const NyColor* const row = picture.Row((area.bottom + editor.GetClientRect().bottom) / 2);
    std::vector<int> inked;
    for (int x = area.left; x <= area.right; ++x) {
        // The leftmost pixel serves as the ground, which works because the only label is in the
        // middle.
        if (row[x].GetLuminance() < row[area.left].GetLuminance() - 30)
            inked.push_back(x);
    }
    ASSERT_FALSE(inked.empty());
    EXPECT_NEAR((inked.front() + inked.back()) / 2, At(0.5, 0).x, 2);
}

// The room for the labels has one zoom, and the font the other.
TEST_F(GraphEditor, ALevelBesideTheAreaIsWholeAtAnyZoom)
{
    NyAxisRendererList axis;
    axis.AddLabel(0.5, NyContentHandle::FromString("-200 dB"));
    editor.leftAxis.renderer = &axis;
    NyStyle& style = windows.GetDefaultStyle();
    for (const auto& [zoomX, zoomY] : {std::pair{1.0, 1.0}, {0.8, 0.8}, {1.0, 2.0}, {2.0, 1.0}}) {
        NyXmlItem settings;
        settings.SetAttribute("ResizeX", zoomX);
        settings.SetAttribute("ResizeY", zoomY);
        // The settings have to be in the style before it is loaded, and the layout comes last, so
        // that the picture is made with the new sizes.
        style.ApplySettings(settings);
        style.Load(&windows);
        windows.RelayoutWindowsOfStyle();

        const NyBitmap picture = Picture(editor);
        NyFont& font = style.GetFont(NyStdFont::Small);
        const int ground = picture.Row(2)[5].GetLuminance();
        NyRect ink;
        for (int y = At(0, 0.5).y - font.LineHeight() / 2; y < At(0, 0.5).y + font.LineHeight() / 2; ++y) {
            // Stops before the edge of the area, whose border would count as ink.
            for (int x = 0; x < editor.GetArea().left - 1; ++x) {
                if (picture.Row(y)[x].GetLuminance() < ground - 10)
                    ink.Unite(ink, {x, y, x, y});
            }
        }
        // A label that was cut off would have less ink than the text is wide. The tolerance covers
        // the blank margins of the outer characters.
        EXPECT_NEAR(ink.Width(), font.GetTextWidth("-200 dB"), 2 * zoomY) << zoomX << " by " << zoomY;
    }
}

using BarMeter = GuiTest;

TEST_F(BarMeter, LightsTheSegmentsOfItsRangesInThreeColours)
{
    NyBarMeter::Range3Colors range;
    range.ownColors[0] = NyColor::FromRGB(0, 0, 255);
    range.ownColors[1] = NyColor::FromRGB(0, 255, 0);
    range.ownColors[2] = NyColor::FromRGB(255, 0, 0);
    auto& meter = Open(window.Add<NyBarMeter>("Meter"), {241, 30});
    meter.ranges.Append(&range);
    // A segment takes two pixels, of which one is lit. A width of 241 gives 120 segments, and a
    // range up to 0.25 lights 30 of them.
    const int segments = (meter.GetClientRect().Width() - 1) / 2;
    struct Case {
        double low, high;
        std::array<double, 3> shares; // of the bar in each colour
    };
    // Each colour has a third of the bar. From 0.2 to 0.9 that gives 1/3 - 0.2 = 0.133, a full
    // third, and 0.9 - 2/3 = 0.233. Ranges beyond the bar are cut, and a value that isn't a number
    // lights nothing.
    for (const Case& c : {Case{0, 0.25, {0.25, 0, 0}}, Case{0.2, 0.9, {0.133, 0.333, 0.233}}, Case{0, 0, {}},
             Case{-5, 7, {0.333, 0.333, 0.333}}, Case{2, 3, {}}, Case{0, std::nan(""), {}}}) {
        range.low.Set(c.low);
        range.high.Set(c.high);
        meter.Actualise();
        const NyBitmap picture = Picture(meter);
        const NyColor* const row = picture.Row(picture.Height() / 2);
        for (int zone = 0; zone < 3; ++zone) {
            const double lit =
                static_cast<double>(std::count(row, row + picture.Width(), range.ownColors[zone]));
            // A colour that should be absent may not have a single pixel.
            EXPECT_NEAR(lit, c.shares[zone] * segments, c.shares[zone] > 0 ? 1.5 : 0)
                << c.low << " to " << c.high;
        }
    }
}
