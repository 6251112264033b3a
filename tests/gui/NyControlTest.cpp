/*
 * Checks how controls are placed, sized, collapsed and painted, mostly by opening a window of
 * probes on a simulated display. Layout is judged by the geometry that results, painting by the
 * pixels shown, the rectangles each probe was asked to paint and the number of presentations.
 * Opening a window paints everything once, so tests that count paintings clear the records
 * afterwards. Rectangles include their last pixel.
 */
#include "gui/NyCaptionButton.h"
#include "gui/NyControlInvalidator.h"
#include "gui/NyPanel.h"
#include "gui/layouts/Layouts.h"
#include "tests/gui/Probe.h"

#include <thread>

namespace {

using Control = ProbeTest;
using Rects = std::vector<NyRect>;

constexpr NyColor Green = NyColor::FromRGB(0, 200, 0);
constexpr NyColor Blue = NyColor::FromRGB(0, 0, 200);

// So many pixels, in any shape that is at least sixty wide.
class Putty : public NyControl {
public:
    Putty(NyControl* parent, int pixels)
        : NyControl(parent)
        , area(pixels)
    {
        SetControlType(NyControlType::Empty);
    }
    NySize ComputeContentSize() override { return {60, 10}; }
    // Rounds up so that no pixel is lost: 8000 pixels at a width of 60 need 134 rows, not 133. The
    // lower bound of 1 keeps an extent of zero from dividing by it.
    int ComputePlasticSize(NyAxis, int extent) override { return (area + extent - 1) / std::max(extent, 1); }

private:
    const int area;
};

TEST_F(Control, DeletingChildrenSparesTheKeptAndLeavesTheWindowUsable)
{
    for (const char* id : {"a", "b", "c", "d"})
        AddProbe(window, NyString::FromCString(id), {0, 0, 9, 9});
    const NyWatched last = window.GetChildren()[3];
    window.GetChildren()[2]->handling.keepOnClear = true;
    last->SetFocus();
    // The first child is spared by the argument and c by its flag, so b and d go, the latter while
    // it has the focus.
    EXPECT_TRUE(window.DeleteChildren(1));
    EXPECT_FALSE(last);
    ASSERT_EQ(window.GetChildren().Count(), 2);
    EXPECT_EQ(window.GetChildren()[1]->GetPath(2), "Te_c");

    Open();
    // c still carries its flag and survives this call too; the window must nevertheless accept new
    // contents, resize and close.
    window.DeleteChildren();
    window.SetClientControl(&window.Add<Filler>(""));
    window.InvalidateMinimalSize();
    const NySize before = window.geometry.size;
    Drag(window, NyPoint{before.x - 1, before.y - 1}, {41, 31});
    EXPECT_EQ(window.geometry.size, (before + NySize{40, 30}));
    Click(Find("Close"));
    EXPECT_FALSE(window.IsWindowVisible());
}

TEST_F(Control, IsPlacedInItsRectangle)
{
    using enum NyAlignment;
    // The probe measures 10 by 10 in a space of 100 by 100, so centring puts it at (100 - 10) / 2
    // = 45. Left and Right together leave it at the left edge. With a ratio of 1 it fills what the
    // border leaves, from 5 to 94, and the alignment has no effect.
    const struct {
        int ratio;
        int border;
        NyAlignment alignment;
        NyRect expected;
    } cases[] = {
        {0, 0, Center, {45, 45, 54, 54}},
        {0, 3, Left | Top, {3, 3, 12, 12}},
        {0, 0, Right | Bottom, {89, 89, 98, 98}},
        {0, 0, Left | Right, {0, 45, 9, 54}},
        {1, 5, Right, {5, 5, 94, 94}},
    };
    for (const auto& [ratio, border, alignment, expected] : cases) {
        Probe& probe = AddProbe(window, "", {0, 0, 9, 9});
        probe.placing = {.ratio = {ratio, ratio}, .border = {border, border}, .alignment = alignment};
        probe.PlaceInRectangle({0, 0, 99, 99});
        EXPECT_EQ(RectAt(probe.geometry.position, probe.geometry.size), expected);
    }
}

TEST_F(Control, AWindowIsJustLargeEnoughAndKeepsMoreOnlyWhereItsContentsFill)
{
    class Tall : public NyControl {
        using NyControl::NyControl;
        NySize ComputeContentSize() override { return {300, 40}; }
        // Fills downwards only, so the window may keep a surplus of height but not of width.
        NyFill GetFillFlags() const override { return {false, true}; }
    };
    Tall& tall = window.Add<Tall>("");
    Probe& side = AddProbe(window, "", {0, 0, 49, 9});
    side.placing.ratio = {};
    window.AddLayout<NyLayoutLeft>().Add(side);
    // Larger than needed both ways. The height of 700 is kept, while the width shrinks until the
    // contents get exactly their 300.
    window.SetSize({900, 700});
    Open(tall, {});

    EXPECT_EQ(tall.geometry.contentRect.Width(), 300);
    EXPECT_EQ(tall.geometry.clipRect, tall.GetLocalRect());
    EXPECT_EQ(window.geometry.size.y, 700);
    EXPECT_EQ(window.WindowOptions().resizable, (NyFill{false, true}));
    EXPECT_EQ(Seen(window)->setup.bounds.width, window.geometry.size.x);

    // A hidden control gives up its space, so tall now has the whole width of the client area.
    side.SetVisible(false);
    EXPECT_EQ(tall.geometry.size.x, window.geometry.fullClientRect.Width());
}

TEST_F(Control, PlasticContentKeepsItsAreaOrSeeksTheShapeOfTheScreen)
{
    auto& client = window.Add<Putty>(20'000);
    client.sizing.plastic = true;
    // Only the width is given. The height follows from the area: 20,000 / 200 = 100.
    Open(client, {200, 0});
    EXPECT_EQ(client.geometry.size, (NySize{200, 100}));

    const double screen = 1.0 * window.GetWindowWorkArea().Width() / window.GetWindowWorkArea().Height();
    for (const int area : {8'000, 33'600, 150'000, 700'000}) {
        // Without a minimum the shape is free, so it should come close to the proportions of the
        // work area while still holding about the requested number of pixels.
        const NySize shape = Putty(nullptr, area).FitPlasticAspect({});
        EXPECT_NEAR(1.0 * shape.x / shape.y, screen, 0.1) << area;
        EXPECT_NEAR(1.0 * shape.x * shape.y, area, 0.05 * area);
    }
    // At a width of 500 these pixels need only 16 rows, so the given minimum of 300 decides.
    EXPECT_EQ(Putty(nullptr, 8'000).FitPlasticAspect({500, 300}), (NySize{500, 300}));
}

TEST_F(Control, ARingCollapsesTogetherAndLaterControlsMoveUp)
{
    auto& column = window.AddLayout<NyLayoutLeft>();
    std::vector<NyPanel*> panels;
    for (int i = 0; i < 3; ++i) {
        NyPanel& panel = *panels.emplace_back(&window.Add<NyPanel>(""));
        panel.SetCaption("Group", NyCaptionType::Normal);
        panel.geometry.minClientSize = {80, 80};
        panel.placing.ratio.y = 0;
        column.Add(panel);
    }
    // The two panels point at each other, so passing on a collapse has to stop once it comes
    // round. The third panel is outside the ring and only moves.
    panels[0]->SetCollapseNext(panels[1]);
    panels[1]->SetCollapseNext(panels[0]);
    Open();
    const int top = panels[2]->geometry.origin.y;
    panels[1]->ToggleCollapsed();
    EXPECT_TRUE(panels[0]->IsCollapsed());
    // Both panels above it lose at least their 80 pixels of contents.
    EXPECT_LE(panels[2]->geometry.origin.y, top - 2 * 80);
    panels[0]->ToggleCollapsed();
    EXPECT_EQ(panels[2]->geometry.origin.y, top);
}

TEST_F(Control, OnlyWhatWasAskedForIsPaintedAndOnceForAll)
{
    Probe& a = AddProbe(window, "a", {0, 0, 49, 49});
    Probe& b = AddProbe(window, "b", {60, 0, 109, 49});
    Open();
    a.painted.clear();
    b.painted.clear();
    const int presentations = Seen(window)->presentations;
    // An idle window must not be presented again.
    Pass(1000);
    EXPECT_EQ(Seen(window)->presentations, presentations);

    a.color = Green;
    // The two requests merge into their common bounds, 0 to 29 by 0 to 99, which are then cut to
    // the probe's height of 50. That gives one painting of 0,0 to 29,49, checked below at its last
    // pixel and the one beside it.
    a.InvalidateRect({0, 0, 9, 9});
    a.InvalidateRect({20, 20, 29, 99});
    EXPECT_EQ(Pixel(a, NyPoint{29, 49}), Green);
    EXPECT_NE(Pixel(a, NyPoint{30, 49}), Green);
    EXPECT_EQ(a.painted, (Rects{{0, 0, 29, 49}}));
    EXPECT_EQ(b.painted, Rects{});
    EXPECT_EQ(Seen(window)->presentations, presentations + 1);
    // The display counts in window coordinates with width and height, so 0 to 29 becomes 30 and 0
    // to 49 becomes 50.
    EXPECT_EQ(Seen(window)->lastPresented, (NyWindowArea{a.geometry.origin.x, a.geometry.origin.y, 30, 50}));
}

TEST_F(Control, WhatLiesOverAControlStaysAndWhatGoesLeavesNothing)
{
    // The lower probe sits one level deeper than the one covering it, so the overlap is not
    // between siblings.
    auto& group = window.Add<NyContainer>("");
    Probe& below = AddProbe(group, "below", {0, 0, 59, 59});
    Probe& above = AddProbe(window, "above", {20, 20, 39, 39});
    above.color = Blue;
    above.SetVisible(false);
    Open();
    above.SetVisible(true);
    below.color = Green;
    Settle();
    // Repainting the lower control must not wipe out the upper one, which covers 20 to 39 in both
    // directions.
    below.Invalidate();
    EXPECT_EQ(Pixel(below, NyPoint{30, 30}), Blue);
    // Now only 20 to 24 is covered, so the point at 30 has to show the lower control again without
    // being asked for.
    above.SetSize({5, 5});
    EXPECT_EQ(Pixel(below, NyPoint{30, 30}), Green);
    above.SetVisible(false);
    EXPECT_EQ(Pixel(below, NyPoint{21, 21}), Green);
}

TEST_F(Control, APaintThatThrowsDoesNotKeepTheWindowFromTheScreen)
{
    class Broken : public Probe {
        using Probe::Probe;
        void Paint(NyDrawer&) override { throw NyException("Broken."); }
    };
    Probe& sound = AddProbe(window, "", {0, 0, 9, 9});
    // Stands between the two others so that one is painted before the exception and one after it.
    window.Add<Broken>("", NyRect{20, 0, 29, 9}, log);
    Probe& later = AddProbe(window, "", {40, 0, 49, 9});
    Open();
    EXPECT_EQ(Pixel(sound), sound.color);
    EXPECT_EQ(Pixel(later), later.color);
}

TEST_F(Control, RequestsOfOtherThreadsBecomeOnePainting)
{
    Probe& a = AddProbe(window, "a", {0, 0, 49, 49});
    NyControlInvalidator invalidator(&a);
    Open();
    a.painted.clear();
    // The thread is finished before the window handles anything, so all thousand requests are
    // waiting together and must end in a single painting.
    std::thread([&] {
        for (int i = 0; i < 1000; ++i)
            invalidator.InvalidateAll();
    }).join();
    Pass(200);
    EXPECT_EQ(a.painted, Rects{a.GetLocalRect()});

    // This request is still pending when its control is deleted. It must come to nothing, and the
    // invalidator has to notice that its target is gone.
    invalidator.InvalidateAll();
    delete &a;
    Pass(100);
    EXPECT_FALSE(invalidator.IsActive());
}

TEST_F(Control, AHiddenWindowCanBePicturedAndACaptionOffersHelpOnlyWhenThereIsSome)
{
    Probe& a = AddProbe(window, "a", {0, 0, 149, 49});
    NyWindow helpful(nullptr, "", "");
    helpful.Add<NyPanel>("").SetHelp("Something.");
    NyBitmap image;
    NyWindowSystem::CaptureWindowImage(helpful, image);
    // Asked for a control, the capture still shows the whole window, so the pixel is looked up at
    // the control's origin within it. Neither window has been opened, and the display must not
    // have seen one.
    NyWindowSystem::CaptureWindowImage(a, image);
    EXPECT_EQ(image.Row(a.geometry.origin.y)[a.geometry.origin.x], a.color);
    EXPECT_TRUE(display.Windows().empty());
    EXPECT_FALSE(window.GetCaptionButtons() & NyCaptionButtons::Help);
    EXPECT_TRUE(helpful.GetCaptionButtons() & NyCaptionButtons::Help);
}

} // namespace
