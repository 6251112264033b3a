/*
 * Drives the scroll bar, the zoomer, the scroller and the viewer in a test window with simulated
 * pointer, wheel and keys, and checks positions, pages and view offsets. The fixture counts the
 * notices of a control opened through OpenAndListen, so a test can also check how often a change
 * was told. A bar's range counts both ends, so with a page of at least 1 its last position is
 * maximum + 1 - page. A zoomer works in doubles, and its view ends at position + page.
 */
#include "controls/containers/NyStatic.h"
#include "controls/edits/NyEdit.h"
#include "controls/scrolling/NyScrollBar.h"
#include "controls/scrolling/NyViewer.h"
#include "controls/scrolling/NyZoomer.h"
#include "gui/layouts/Layouts.h"
#include "io/xml/NyXmlItem.h"
#include "tests/support/GuiTest.h"

namespace {

class Scrolling : public GuiTest {
protected:
    // Connects before it opens the control, so a notice sent during opening would be counted too.
    // The pixel distances in the tests rest on the width of 400.
    template <class Control>
    Control& OpenAndListen(Control& control)
    {
        control.NotifyEvent.Connect(&window, [this] { ++notices; });
        Open(control, {400, 20});
        return control;
    }

    int notices = 0;
};

} // namespace

TEST_F(Scrolling, ABarKeepsItsPageWithinItsRange)
{
    auto& bar = window.Add<NyScrollBar>("Bar");
    constexpr int Low = std::numeric_limits<int>::min();
    constexpr int High = std::numeric_limits<int>::max();
    // In 0..99 the last page of 10 is 90..99, so position 95 falls back to 90. The range 0..5
    // holds six values: the page shrinks to 6, nothing is left to scroll and the bar is disabled.
    // A maximum below the minimum gives the minimum and page 0. The last range holds more values
    // than an int can count.
    const struct {
        int minimum, maximum, position, page;
        std::tuple<int, int, bool> positionPageEnabled;
    } cases[] = {
        {0, 99, 95, 10, {90, 10, true}},
        {0, 5, 3, 10, {0, 6, false}},
        {7, 2, 3, 10, {7, 0, false}},
        {Low, High, High, -1, {High, 0, true}},
    };
    for (const auto& c : cases) {
        bar.SetValues(c.minimum, c.maximum, c.position, c.page);
        EXPECT_EQ(std::tuple(bar.GetPosition(), bar.GetPage(), bar.IsEnabled()), c.positionPageEnabled);
    }
}

TEST_F(Scrolling, AShortThumbGrowsWithinTheTrack)
{
    auto& bar = window.Add<NyScrollBar>("Bar", NyAxis::Horizontal, 0, 999);
    bar.geometry.size = {120, 12};
    // Both ends belong to a thumb: 10..30, 51..71 and 90..110 are 21 pixels each. A lengthened
    // thumb must still reach both ends of the track, here at positions 0 and 990.
    for (const auto& [position, start, end] : {std::tuple(0, 10, 30), {500, 51, 71}, {990, 90, 110}}) {
        bar.SetPosition(position);
        const NyScrollBar::Thumb thumb = bar.ComputeThumb(10, 21);
        EXPECT_EQ(std::pair(thumb.start, thumb.end), std::pair(start, end));
    }
}

TEST_F(Scrolling, ABarUnderTheHand)
{
    auto& bar = OpenAndListen(window.Add<NyScrollBar>("Bar", NyAxis::Horizontal, 0, 99, 45, 10, 3));
    // The press on the arrow takes one step of 3 from 45, and the move before the release adds
    // none. The click behind the thumb then turns a page of 10, and two wheel notches go back by 3
    // each: 42, 52, 46.
    Drag(bar, NyPoint{2, 5}, {1, 0});
    EXPECT_EQ(bar.GetPosition(), 42) << "an arrow steps once, at the press";
    Click(bar, NyPoint{350, 5});
    EXPECT_EQ(bar.GetPosition(), 52);
    Wheel(bar, -2);
    EXPECT_EQ(bar.GetPosition(), 46);
    EXPECT_EQ(notices, 3);

    Press(bar);
    // While the thumb is held, leaving the bar sideways doesn't matter: 94 pixels to the left are
    // about 25 positions.
    MoveBy({-94, 40});
    EXPECT_NEAR(bar.GetPosition(), 21, 1);
    MoveBy({600, 0});
    EXPECT_EQ(bar.GetPosition(), 90);
    Release();
    MoveTo(bar);
    EXPECT_EQ(bar.GetPosition(), 90);
}

TEST_F(Scrolling, AThumbThatWasEnlargedDoesNotJumpWhenItIsTaken)
{
    auto& bar = OpenAndListen(window.Add<NyScrollBar>("Bar", NyAxis::Horizontal, 0, 99'999, 50'000));
    Press(bar);
    // The thumb is drawn longer than its share of 100,000 values, so its pixels alone don't tell
    // the exact position. A move across the bar must keep 50,000.
    MoveBy({0, 2});
    EXPECT_EQ(bar.GetPosition(), 50'000);
    MoveBy({1, 0});
    EXPECT_GT(bar.GetPosition(), 50'000);
    MoveBy({300, 0});
    Release();
    EXPECT_EQ(bar.GetPosition(), 99'990);
}

TEST_F(Scrolling, AZoomerUnderTheHand)
{
    auto& zoomer = OpenAndListen(window.Add<NyZoomer>("Zoomer", NyAxis::Horizontal, 10, 20, 1));
    double viewEnd = 0;
    zoomer.viewEndOutput = &viewEnd;
    EXPECT_FALSE(Find("ZoomOut").IsEnabled());
    Click(Find("ZoomIn"));
    Click(Find("ZoomIn"));
    // Each click keeps 0.8 of the page around the middle 15: 10, 8, 6.4. The view then runs from
    // 15 - 3.2 to 15 + 3.2.
    EXPECT_NEAR(zoomer.GetPosition(), 11.8, 1e-9);
    EXPECT_NEAR(viewEnd, 18.2, 1e-9);
    Wheel(zoomer.GetScrollBar(), 1);
    EXPECT_NEAR(zoomer.GetPosition(), 11.8 + 0.15 * 6.4, 1e-6);
    EXPECT_EQ(notices, 3);
    Drag(zoomer.GetScrollBar(), {}, {300, 0});
    EXPECT_NEAR(viewEnd, 20, 1e-6);
    Click(Find("ZoomDefault"));
    EXPECT_EQ(zoomer.GetPage(), 10);

    // The place 12 lies a fifth into 10..20 and stays there. The page stops at its smallest value
    // 1, so the view starts at 12 - 0.2 = 11.8.
    for (int i = 0; i < 30; ++i)
        zoomer.ZoomInAt(12);
    EXPECT_EQ(zoomer.GetPage(), 1);
    EXPECT_NEAR(zoomer.GetPosition(), 11.8, 1e-9) << "the place stays a fifth into the view";
    EXPECT_FALSE(Find("ZoomIn").IsEnabled());
}

TEST_F(Scrolling, AZoomerComesBackFromItsStateAndSurvivesADamagedOne)
{
    auto& first = window.Add<NyZoomer>("First", NyAxis::Vertical, 0, 1, 0.1);
    auto& second = window.Add<NyZoomer>("Second", NyAxis::Vertical, 0, 1, 0.1);
    first.SetValues(-5, 5, 1, 2);
    NyXmlItem state;
    first.SaveState(state);
    second.LoadState(state);
    EXPECT_EQ(std::tuple(second.GetMinimum(), second.GetPosition(), second.GetPage()), std::tuple(-5, 1, 2));

    // Both bounds are finite, but their distance of 2e308 is beyond the largest double, about
    // 1.8e308, and would be infinite.
    state.SetAttribute("mmin", "-1e308");
    state.SetAttribute("mmax", "1e308");
    second.LoadState(state);
    EXPECT_TRUE(std::isfinite(second.GetMaximum() - second.GetMinimum()));
}

TEST_F(Scrolling, AScrollerMovesItsContainerAlongTheAxesThatHaveABar)
{
    auto& scroller = window.Add<NyScroller>("Scroller", NyScroller::VerticalBar);
    auto& inside = scroller.GetContainer().Add<NyStatic>("Inside", NyContentHandle::FromString("Text"));
    // Without a horizontal bar the scroller has to be as wide as its content, while the height of
    // 1000 is left to the vertical bar.
    inside.geometry.minClientSize = {300, 1000};
    scroller.GetContainer().SetClientControl(&inside);
    Open(scroller);
    EXPECT_GE(scroller.GetClientRect().Width(), 300);
    EXPECT_LT(scroller.GetClientRect().Height(), 200);

    const NyPoint before = inside.GetScreenOrigin();
    Wheel(scroller, -2);
    EXPECT_EQ(inside.GetScreenOrigin(), before - (NyPoint{0, 32}));

    // A hidden control takes no room, so the offset has to return to zero; otherwise the container
    // would stay shifted with a bar that can't bring it back.
    inside.SetVisible(false);
    scroller.Actualise();
    EXPECT_FALSE(scroller.GetVerticalBar().IsEnabled());
    EXPECT_EQ(scroller.GetContainer().geometry.scrollOffset, NyPoint());
}

TEST_F(Scrolling, WhatTheKeysReachIsInView)
{
    auto& scroller = window.Add<NyScroller>("Scroller", NyScroller::VerticalBar);
    auto& rows = scroller.GetContainer().AddLayout<NyLayoutVertical>();
    for (int i = 0; i < 20; ++i)
        rows.Add(scroller.GetContainer().Add<NyEdit>());
    Open(scroller);
    const NyControl& container = scroller.GetContainer();
    for (const int step : {1, -1}) {
        // 25 steps are more than the 20 edits, so the focus also wraps around. The clip rectangle
        // equals the local one when nothing of the edit is cut off.
        for (int i = 0; i < 25; ++i) {
            Key(NyKey::Tab, step > 0 ? 0 : NyModifier::Shift);
            const NyControl& focused = *window.GetFocusedControl();
            EXPECT_EQ(focused.geometry.clipRect, focused.GetLocalRect()) << i;
        }
    }
    Wheel(scroller, -1);
    const NySize offset = container.geometry.scrollOffset;
    Click(*window.GetFocusedControl());
    EXPECT_EQ(container.geometry.scrollOffset, offset) << "a click scrolls nothing";
}

TEST_F(Scrolling, AViewerReachesTheEndOfAContentThatIsHigherThanTheScreen)
{
    NyString text;
    for (int i = 0; i < 300; ++i)
        text += "A line of its own.\n";
    auto& viewer = Open(window.Add<NyViewer>("Viewer", NyContentHandle::FromString(text)));
    EXPECT_LT(window.geometry.size.y, 1080 * 2 / 3);
    EXPECT_GE(viewer.GetVerticalBar().GetMaximum(), 300 * viewer.GetFont().LineHeight());
}
