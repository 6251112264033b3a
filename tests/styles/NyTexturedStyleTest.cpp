/*
 * Checks a textured style on real windows and controls: the colours, borders and sizes it
 * computes, where it draws values, and the caption buttons it builds. Where a test needs certain
 * numbers or colours, it first lays its own XML over the skin with EditSkin; DrawAlone can then
 * draw a single control into a bitmap. The caption tests add buttons, open the window and compare
 * the row that CaptionOf reads, with clicks and relayouts in between.
 */
#include "controls/buttons/NyButton.h"
#include "controls/values/NyRotator.h"
#include "controls/values/NyTracker.h"
#include "gui/NyCaptionButton.h"
#include "gui/NyPanel.h"
#include "tests/styles/EditedSkin.h"
#include "tests/support/GuiTest.h"
#include "values/NyValueNumber.h"

namespace {

using namespace NyStateFlags;

class TexturedStyle : public GuiTest {
protected:
    NyControl& AddOfType(NyControlType type, NyControl& parent)
    {
        NyControl& control = parent.Add<NyControl>("");
        control.SetControlType(type);
        return control;
    }

    NyBitmap DrawAlone(NyControl& control, NySize size)
    {
        control.geometry.size = size;
        NyBitmap bitmap(size);
        NyDrawer drawer(bitmap, style, &control.AsDrawn());
        style.DrawControl(control, drawer);
        return bitmap;
    }

    // The ids of the buttons that are shown in the caption, from the right, with a '|' for each wider gap.
    std::string CaptionOf(const NyControl& control)
    {
        std::vector<const NyControl*> buttons;
        for (const NyControl* child : control.GetChildren()) {
            if (child->GetID() == "CaptionPanel")
                std::ranges::copy_if(
                    child->GetChildren(), std::back_inserter(buttons), &NyControl::IsVisible);
        }
        std::ranges::sort(
            buttons, std::greater(), [](auto* button) { return button->GetRectInParent().left; });
        std::string ids;
        for (std::size_t i = 0; i < buttons.size(); ++i) {
            // The buttons are sorted from right to left, so the gap lies between the left edge of
            // the one before and the right edge of this one. More than 8 pixels count as wide.
            if (i > 0)
                ids += buttons[i - 1]->GetRectInParent().left - buttons[i]->GetRectInParent().right > 8 ? '|'
                                                                                                        : ' ';
            ids += buttons[i]->GetID().ToUTF8String();
        }
        return ids;
    }

    // The buttons carry the id Own, yet the controls made from them are called Button0, Button1
    // and so on in the order of adding; the tests find them by those names.
    NyCaptionButton& AddCaptionButton(NyValueBinding<bool> binding = {})
    {
        return window.AddCaptionButton(
            std::make_unique<NyCaptionButton>("Own", NyContentHandle::FromString("Own"), true, binding));
    }

    // With a client that fills it, so that it can be resized.
    void OpenResizable()
    {
        struct Filler : NyControl {
            using NyControl::NyControl;
            NyFill GetFillFlags() const override { return {true, true}; }
        };
        Open(window.Add<Filler>(""), {500, 100});
    }

    NyTexturedStyle& style = static_cast<NyTexturedStyle&>(windows.GetDefaultStyle());
};

TEST_F(TexturedStyle, InvertsColoursAsTheNearestAncestorWithAnOpinionSays)
{
    EditSkin(style, R"(<s><colors text="FFFFFFC8" red="5A0000" disabledalpha="0.5" clickedalpha="2"/></s>)");
    NyControl& onWindow = AddOfType(NyControlType::Static, window);
    NyControl& inWell = AddOfType(NyControlType::Static, AddOfType(NyControlType::Control, window));
    style.PrepareControl(onWindow);
    style.PrepareControl(inWell);

    // The text is white with an alpha of C8, which is 200. Disabled halves that to 100, or 64 in
    // hex, and clicked doubles it to 400, which stops at FF. Without a control neither inversion
    // nor state counts. Red starts at 90 and moves a third of the way to 255 beside white text,
    // giving 145, or a third of the way to 0 beside black text, giving 60.
    const struct {
        NyControl* control;
        bool isHighlighted;
        std::uint8_t state;
        std::uint32_t text;
        int red;
    } cases[] = {{nullptr, false, 0, 0xC8FFFFFF, 90}, {&inWell, false, Enabled, 0xC8FFFFFF, 145},
        {&inWell, false, 0, 0x64FFFFFF, 145}, {&inWell, true, Enabled | Clicked, 0xFF000000, 60},
        {&onWindow, false, Enabled, 0xC8000000, 60}, {&onWindow, true, Enabled, 0xC8FFFFFF, 145}};
    for (const auto& [control, isHighlighted, state, text, red] : cases) {
        if (control)
            control->look.highlighted = isHighlighted;
        EXPECT_EQ(style.GetColor(NyStdColor::Text, control, state).ToARGB(), text);
        EXPECT_EQ(style.GetColor(NyStdColor::Red, control, state).red, red);
    }
}

TEST_F(TexturedStyle, MeasuresFramesWithTheCaptionInPlaceOfTheTopBorder)
{
    EditSkin(style, R"(<s ResizeY="1.5"><edit><image borderx="4" bordery="3" contentoffsetx="1"/>
        <normalcaption captionheight="20" topborder="2"/></edit></s>)");
    NyControl& frame = AddOfType(NyControlType::Switcher, window);
    EXPECT_EQ(style.ClientToWindowSize(frame, {100, 50}, NyBorderKind::Outer), (NySize{108, 56}));
    EXPECT_EQ(style.GetCollapsedSize(frame), (NySize{0, 6}));

    frame.SetCaptionType(NyCaptionType::Normal);
    frame.geometry.size = style.ClientToWindowSize(frame, {100, 50}, NyBorderKind::Outer);
    // From the left these are 4 of border and 1 of offset; from the top, the caption of 20 * 1.5 =
    // 30 and its own border of 2. The bordery of 3 no longer counts there.
    EXPECT_EQ(style.ComputeClientRects(frame).inner, RectAt({5, 32}, {100, 50}));
    EXPECT_EQ(style.GetCollapsedSize(frame), (NySize{0, 33}));
    EXPECT_TRUE(style.IsInCaption(frame, {0, 31}));
    EXPECT_FALSE(style.IsInCaption(frame, {0, 32}));

    frame.look.useValueBorders = true;
    EXPECT_EQ(style.ClientToWindowSize(frame, {100, 50}, NyBorderKind::Outer), (NySize{102, 81}));
}

TEST_F(TexturedStyle, TakesSizesFromBothListsAndFromTheTextures)
{
    EditSkin(style,
        R"(<s ResizeX="2" ResizeY="2"><defaultcontrolsizes x="10" y="11"/><minimalcontrolsizes x="14" y="5"/>
        <menu><image width="90" height="1"/></menu></s>)");
    // In each direction the larger entry of both lists counts, then the scale: 14 * 2 = 28 and 11
    // * 2 = 22. The menu's picture is wider than that, so its 90 wins, but its height of 1 does
    // not.
    const std::pair<NyControlType, NySize> cases[] = {{NyControlType::Window, {0, 0}},
        {NyControlType::Static, {28, 22}}, {NyControlType::Menu, {90, 22}}, {NyControlType::Knob, {96, 96}}};
    for (const auto& [type, size] : cases)
        EXPECT_EQ(style.GetDefaultSize(AddOfType(type, window)), size);
    EXPECT_EQ(style.GetMinimalClientSize(AddOfType(NyControlType::Static, window)), (NySize{10, 11}));
}

TEST_F(TexturedStyle, ATrackerReadsThePointerWhereItDrawsTheValue)
{
    EditSkin(style,
        R"(<s><tracker selectoroverlay="0"><image cornersize="0" gradient="0" color="FF0000" changecolortomain1="0"/>
        <selector cornersize="0" gradient="0" color="00FF0080" changecolortomain3="0"/></tracker></s>)");
    NyValueNumber<double> lower(0.25, 0, 1), upper(0.75, 0, 1);
    auto& tracker = window.Add<NyTracker>("", &lower, &upper);
    const NyBitmap drawn = DrawAlone(tracker, {267, 20});
    for (int x = 2; x < 202; ++x) {
        const double value = style.GetTrackerValueAt(tracker, x);
        // At 0.25 and 0.75, the edges of the selected range, the inner difference is 0. Values
        // within 0.006 of them are left out, as a pixel there may fall on either side.
        if (std::abs(std::abs(value - 0.5) - 0.25) > 0.006) { // not on an edge
            EXPECT_EQ(drawn.Row(10)[x].red == 0, value > 0.25 && value < 0.75) << x;
        }
    }
    EXPECT_LT(style.GetTrackerValueAt(tracker, 0), 0);
    EXPECT_EQ(style.ComputeClientRects(tracker).outer, (NyRect{205, 0, 266, 19}));

    tracker.geometry.size.x = 80; // too narrow for the field
    EXPECT_EQ(style.ComputeClientRects(tracker).outer, tracker.GetLocalRect());
    tracker.geometry.size.x = 4; // and for any track
    EXPECT_EQ(style.GetTrackerValueAt(tracker, 2), 0);
    // The window outlives the two values on the stack, so the tracker that points to them has to
    // go first.
    delete &tracker;
}

TEST_F(TexturedStyle, TheDotOfADialGoesFromLowerLeftOverTheTopToLowerRight)
{
    EditSkin(style, R"(<s><rotator selectorratio="1"><selector color="FF00FF" gradient="0"/></rotator></s>)");
    // The dots for 0 and 1 lie 16 pixels to either side of column 24, the middle of a control 49
    // wide.
    const std::pair<double, NyPoint> cases[] = {{0, {8, 56}}, {0.5, {24, 16}}, {1, {40, 56}}};
    for (const auto& [value, dot] : cases) {
        auto& rotator = window.Add<NyRotator>("", std::make_unique<NyValueNumber<double>>(value, 0, 1));
        const NyColor pixel = DrawAlone(rotator, {49, 100}).Row(dot.y)[dot.x];
        EXPECT_TRUE(pixel.red > 250 && pixel.green < 5) << value;
    }
}

TEST_F(TexturedStyle, CaptionButtonsLineUpFromTheRightAndFollowTheWindow)
{
    window.SetHelp("Some help.");
    AddCaptionButton();
    AddCaptionButton().separated = true;
    NyCaptionButton& last = AddCaptionButton();
    // There is no control for the button until the window has been opened and laid out.
    EXPECT_EQ(style.GetCaptionButtonControl(window, last), nullptr);
    window.saving.collapsable = true;
    OpenResizable();
    EXPECT_EQ(CaptionOf(window), "Close Maximize Minimize Collapse Help Button2|Button1 Button0");
    EXPECT_EQ(style.GetCaptionButtonControl(window, last), &Find("Button2"));

    last.visible = false;
    // A collapsed window shows no Maximize button, and the hidden Button2 gives up its place. The
    // gap stays with Button1, which asked for it.
    DoubleClick(Find("CaptionPanel"), NyPoint{5, 5});
    EXPECT_TRUE(window.IsCollapsed());
    EXPECT_EQ(CaptionOf(window), "Close Minimize Collapse Help|Button1 Button0");
    Click(Find("Collapse"));
    EXPECT_FALSE(window.IsCollapsed());

    window.SetCaptionType(NyCaptionType::None);
    EXPECT_EQ(CaptionOf(window), "");
    window.SetCaptionType(NyCaptionType::Small);
    Click(Find("Maximize"));
    EXPECT_TRUE(window.IsMaximized());
    Click(Find("Close"));
    EXPECT_FALSE(window.IsWindowVisible());
}

TEST_F(TexturedStyle, AnOwnCaptionButtonSwitchesItsFlagAndMayBeDeletedByItsHandler)
{
    bool flag = false;
    int clicks = 0;
    NyCaptionButton& unbound = AddCaptionButton();
    AddCaptionButton(&flag).ClickEvent.Connect(&window, [&] {
        // The flag is switched before the handler runs: true at the first click, false at the
        // second. The second click clears the buttons while one of them is still handling it, so
        // neither that button nor unbound may be used afterwards.
        EXPECT_EQ(flag, ++clicks == 1);
        if (clicks == 2)
            window.ClearCaptionButtons();
    });
    window.SetCaptionButtons(NyCaptionButtons::Close);
    OpenResizable();

    Click(Find("Button0"));
    window.Relayout();
    EXPECT_TRUE(unbound.switched.Get());
    EXPECT_TRUE(Find<NyButton>("Button0").IsSwitched());

    Click(Find("Button1"));
    Click(Find("Button1"));
    EXPECT_EQ(clicks, 2);
    // The numbering starts again once the buttons have been cleared, so the new one is Button0.
    AddCaptionButton();
    window.Relayout();
    EXPECT_EQ(CaptionOf(window), "Close Button0");

    // The caption comes back after all children have gone, and after a change of the style.
    window.DeleteChildren();
    window.Relayout();
    EXPECT_EQ(CaptionOf(window), "Close Button0");
    windows.RelayoutWindowsOfStyle();
    EXPECT_EQ(CaptionOf(window), "Close Button0");
}

TEST_F(TexturedStyle, ACentredTitleMakesWayForTheButtons)
{
    EditSkin(style,
        R"(<s><window><largecaption centertext="1" captiontextcolor="FF0000" contentleftborder="6"/></window></s>)");
    window.SetCaptionButtons(NyCaptionButtons::Close);
    OpenResizable();
    // Row 18 crosses the title, whose red text is told from the rest by its low green. The result
    // is the middle between the outermost such columns.
    const auto middleOfTitle = [&] {
        const NyBitmap picture = Picture(window);
        NyRect ink;
        for (int x = 0; x < picture.Width(); ++x) {
            if (picture.Row(18)[x].red > 128 && picture.Row(18)[x].green < 32)
                ink.Unite(ink, RectAt({x, 0}, {1, 1}));
        }
        return (ink.left + ink.right) / 2;
    };
    window.SetCaption("HHHH", NyCaptionType::Large);
    EXPECT_NEAR(middleOfTitle(), window.geometry.size.x / 2, 2);

    // A button of 250 pixels reaches into the middle of the window, so the title is centred in the
    // space to its left, around half of Button0's left edge.
    AddCaptionButton().minClientSize = {250, 0};
    window.Relayout();
    window.Invalidate();
    EXPECT_NEAR(middleOfTitle(), Find("Button0").ToWindow({}).x / 2, 3);
}

} // namespace
