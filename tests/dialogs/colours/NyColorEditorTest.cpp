/*
 * Works a colour editor with clicks, keys and direct calls, and checks that all its views agree on
 * the colour. The fixture owns the variable that the editor writes to and counts the editor's
 * notices; ExpectEverywhere compares that variable with the digits, the trackers and, for an
 * opaque colour, a pixel. ToRGB works out colours independently of the library, and GetDistance
 * uses it to judge the chosen colour and the picture of the field. The last test reaches the
 * editor through a button that opens it in a dialog.
 */
#include "dialogs/colours/NyColorEditor.h"

#include "controls/edits/NyEdit.h"
#include "controls/values/NyTracker.h"
#include "dialogs/colours/NyColorButton.h"
#include "tests/support/GuiTest.h"
#include "values/NyValueNumber.h"

#include <gmock/gmock.h>

namespace {

class ColorEditor : public GuiTest {
protected:
    ColorEditor()
    {
        editor.SetCaption("Colour", NyCaptionType::Normal);
        editor.NotifyEvent.Connect(&window, [this] { ++changes; });
        Open(editor);
    }

    int Level(const NyString& tracker)
    {
        // The cast is unchecked, so this is just for trackers whose value is a NyValueNumber<int>.
        return static_cast<NyValueNumber<int>&>(*Find<NyTracker>(tracker).GetValue()).Get();
    }
    std::array<int, 3> Components() { return {Level("Hue"), Level("Saturation"), Level("Value")}; }
    void KeyOn(const NyString& tracker, int key)
    {
        Find(tracker).SetFocus();
        Key(key);
    }
    void Enter(const NyString& digits)
    {
        Find<NyEdit>("hex").SetText(digits);
        KeyOn("hex", NyKey::Enter);
    }

    // In the variable, the digits, the trackers and the room beneath them.
    void ExpectEverywhere(const NyString& digits)
    {
        EXPECT_EQ(color.ToHexString(), digits);
        EXPECT_EQ(Find<NyEdit>("hex").GetText(), digits);
        EXPECT_EQ(NyColor::FromRGB(Level("Red"), Level("Green"), Level("Blue"), Level("Alpha")), color);
        if (color.alpha < 255)
            return;
        const NyColor seen =
            Pixel(editor, NyPoint{editor.GetContentRect().left, editor.GetContentRect().top});
        EXPECT_NEAR(seen.red, color.red, 1);
        EXPECT_NEAR(seen.green, color.green, 1);
        EXPECT_NEAR(seen.blue, color.blue, 1);
    }

    // The order of these members matters: the editor is given the address of color, and field is
    // looked up inside the editor.
    NyColor color = NyColor::Parse("20408010");
    NyColorEditor& editor = window.Add<NyColorEditor>("Editor", &color);
    NyColorEditorField& field = Find<NyColorEditorField>("field", &editor);
    int changes = 0;
};

// The colour by the textbook, with all components from 0 to 1.
std::array<double, 3> ToRGB(double hue, double saturation, double value)
{
    // For red, green and blue n is 5, 3 and 1. At hue 0 red has k = 5, and min(5, -1) is clamped
    // to 0, which leaves the full value; green (k = 3) and blue (k = 1) are clamped to 1 and get
    // value * (1 - saturation).
    const auto channel = [&](int n) {
        const double k = std::fmod(n + 6 * hue, 6);
        return value * (1 - saturation * std::clamp(std::min(k, 4 - k), 0.0, 1.0));
    };
    return {channel(5), channel(3), channel(1)};
}

double GetDistance(NyColor color, const std::array<int, 3>& hsv)
{
    // Hue is a circle of 256 steps, where 256 would be 0 again, while the others end at 255. Pure
    // green is stored as hue 85, for which ToRGB gives a red of 1.99 out of 255: rounding alone
    // nearly uses up the 2 that the tests allow.
    const auto [red, green, blue] = ToRGB(hsv[0] / 256.0, hsv[1] / 255.0, hsv[2] / 255.0);
    return std::max({std::abs(color.red - 255 * red), std::abs(color.green - 255 * green),
        std::abs(color.blue - 255 * blue)});
}

} // namespace

TEST_F(ColorEditor, AChangeInOneViewShowsInAll)
{
    ExpectEverywhere("20408010");
    Click(Find<NyColorButton>());
    ExpectEverywhere("808080FF");
    KeyOn("Red", NyKey::End);
    ExpectEverywhere("FF8080FF");
    EXPECT_EQ(field.GetHSV(), (NyHSV{0, 127, 255}));
    Enter("0000ff");
    ExpectEverywhere("0000FFFF");
    Enter("00FF0080");
    ExpectEverywhere("00FF0080");
    EXPECT_EQ(Components(), (std::array{85, 255, 255}));
    KeyOn("Saturation", NyKey::Home);
    ExpectEverywhere("FFFFFF80");
    // Row 155 means a value of 255 - 155 = 100, which is 64 in hex. The saturation is still 0, so
    // the result is grey, and alpha keeps its 80.
    Click(field, NyPoint{0, 155});
    ExpectEverywhere("64646480");
    EXPECT_EQ(changes, 6);

    editor.SetColor(NyColor::Parse("123456"));
    ExpectEverywhere("123456FF");
    EXPECT_EQ(changes, 6);
}

TEST_F(ColorEditor, DigitsCountWhileTheyAreTyped)
{
    const std::pair<std::u32string_view, NyString> cases[]{{U"3366CC", "3366CCFF"}, {U"#3366cc", "3366CCFF"},
        {U" 0x3366CC80 ", "3366CC80"}, {U"", "20408010"}, {U"red", "20408010"}, {U"-12345", "20408010"},
        {U"3366CC801", "20408010"}};
    for (const auto& [typed, digits] : cases) {
        editor.SetColor(NyColor::Parse("20408010"));
        Click(Find("hex"));
        Key('A', NyModifier::Ctrl);
        Key(NyKey::Delete);
        Type(typed);
        EXPECT_EQ(color.ToHexString(), digits);
        // The text must stay as typed until Enter: "#3366cc" keeps its 7 characters although the
        // colour is already 3366CCFF. Enter then writes the digits of the current colour, also
        // over junk.
        EXPECT_EQ(Find<NyEdit>("hex").GetText().Length(), static_cast<int>(typed.size()));
        Key(NyKey::Enter);
        ExpectEverywhere(digits);
    }
}

TEST_F(ColorEditor, HueAndSaturationStayAsTheUserSetThem)
{
    Enter("800000");
    for (int hue = 1; hue <= 100; ++hue) {
        // Steps the value and sends the notice itself, a hundred times. A hue worked out anew from
        // rounded red, green and blue could drift on the way.
        Find<NyTracker>("Hue").GetValue()->Step(1, 0);
        Find("Hue").PostNotify();
        Settle();
        ASSERT_EQ(Components(), (std::array{hue, 255, 128}));
    }
    KeyOn("Alpha", NyKey::Home);
    KeyOn("Value", NyKey::Home);
    KeyOn("Value", NyKey::End);
    EXPECT_EQ(Components(), (std::array{100, 255, 255}));
    Enter("000000");
    // Black has neither hue nor saturation, so both stay at what was set. The grey below has a
    // saturation of 0 but no hue, so just the hue stays.
    EXPECT_EQ(Components(), (std::array{100, 255, 0}));
    Enter("404040");
    EXPECT_EQ(Components(), (std::array{100, 0, 64}));
}

TEST_F(ColorEditor, TheFieldPicksWhatItShowsInEachMode)
{
    const struct {
        // x, y and slider are indices into Components(): 0 is hue, 1 saturation, 2 value.
        NyString box;
        int x, y, slider; // the components
    } modes[]{{"Valuelabel", 0, 1, 2}, {"Saturationlabel", 0, 2, 1}, {"Huelabel", 1, 2, 0}};

    for (const auto& mode : modes) {
        SCOPED_TRACE(mode.box.ToUTF8String());
        std::array<int, 3> expected{};
        const auto expect = [&](int x, int y, int slider) {
            expected[mode.x] = x, expected[mode.y] = y, expected[mode.slider] = slider;
            EXPECT_EQ(Components(), expected);
            EXPECT_LE(GetDistance(color, expected), 2);
        };
        Click(Find(mode.box));
        Click(field, NyPoint{264, 55});
        // Column 263 still belongs to the square, so x is held at 255, and row 100 gives 255 - 100
        // = 155. The drag goes on outside: (-37, -30) is held at 0 and 255, then (3, 300) at 3 and
        // 0. The move after the release must change nothing.
        Press(field, NyPoint{263, 100});
        expect(255, 155, 200);
        MoveBy({-300, -130});
        expect(0, 255, 200);
        MoveBy({40, 330});
        Release();
        MoveTo(field, NyPoint{100, 100});
        expect(3, 0, 200);
        Click(field, NyPoint{280, 105});
        expect(3, 0, 150);

        const NyBitmap picture = Picture(field);
        double worst = 0;
        for (int y = 0; y < 248; ++y) { // the marker lies below
            // For hue the slider shows pure hues at full saturation and value, otherwise it varies
            // one component of the chosen colour.
            std::array<int, 3> shown = mode.slider == 0 ? std::array{0, 255, 255} : expected;
            shown[mode.slider] = 255 - y;
            worst = std::max(worst, GetDistance(picture.Row(y)[280], shown));
            for (int x = 0; x < 256; ++x) {
                shown[mode.x] = x, shown[mode.y] = 255 - y, shown[mode.slider] = 150;
                worst = std::max(worst, GetDistance(picture.Row(y)[x], shown));
            }
        }
        EXPECT_LE(worst, 2);
    }
}

TEST_F(ColorEditor, OnlyAColourComesFromTheClipboard)
{
    ClickCaption(editor, "paste");
    for (const char* junk : {"FF0000FF", "<NyColor>FF00"}) {
        display.clipboard = {{"VeltraneColor", junk}};
        ClickCaption(editor, "paste");
    }
    ExpectEverywhere("20408010");
    EXPECT_EQ(changes, 0);

    ClickCaption(editor, "copy");
    EXPECT_THAT(
        display.clipboard["VeltraneColor"], testing::ContainsRegex("<NyColor>\\s*20408010\\s*</NyColor>"));
    editor.SetColor({});
    ClickCaption(editor, "paste");
    ExpectEverywhere("20408010");
    EXPECT_EQ(changes, 1);
}

TEST_F(ColorEditor, APresetBringsItsColourBackAndASavedStateDoesNot)
{
    NyXmlItem state;
    editor.SaveState(state);
    NyPresetManager(editor, "nycolor").AppendPreset();
    editor.SetColor(NyColor::Parse("FFFFFF"));
    // The state was saved with 20408010, but loading it must leave the white alone. The preset
    // does bring the colour back, and with a notice.
    editor.LoadState(state);
    ExpectEverywhere("FFFFFFFF");

    ClickCaption(editor, "presetnext");
    ExpectEverywhere("20408010");
    EXPECT_EQ(changes, 1);
}

TEST_F(GuiTest, AColourButtonFollowsItsEditorAndGoesBackUnlessAccepted)
{
    const NyColor red = NyColor::Parse("FF000000");
    const NyColor gray = NyColor::Parse("808080FF");
    NyColor color = red;
    std::vector<NyColor> heard;
    auto* const button = &Open(window.Add<NyColorSelectButton>("Color", &color));
    button->NotifyEvent.Connect(&window, [&] { heard.push_back(color); });
    EXPECT_GT(Pixel(*button).red, 250) << "whatever its alpha";

    const auto chooseGreyAnd = [&](const std::function<void()>& end) {
        heard.clear();
        // The steps have to be lined up before the click on the button, which brings up the dialog
        // they work in.
        Then([&] {
            EXPECT_EQ(Find<NyColorEditor>().GetColor(), color);
            Click(Find<NyColorButton>());
            EXPECT_NEAR(Pixel(*button).green, gray.green, 1);
            end();
        });
        Click(*button);
    };
    chooseGreyAnd([&] { Click(Find("buttoncancel")); });
    EXPECT_EQ(heard, (std::vector{gray, red}));
    chooseGreyAnd([&] { Key(NyKey::Escape); });
    EXPECT_EQ(heard, (std::vector{gray, red}));
    chooseGreyAnd([&] { Click(Find("buttonok")); });
    // Accepting tells the colour a second time, just as cancelling tells the old one after it is
    // restored.
    EXPECT_EQ(heard, (std::vector{gray, gray}));

    Then([&] {
        Click(Find("field"), NyPoint{0, 0});
        Key(NyKey::Enter);
    });
    Click(*button);
    EXPECT_EQ(color.ToHexString(), "FFFFFFFF");

    // As when its track leaves the list.
    chooseGreyAnd([&] {
        // The dialog outlives its button here. The later click in the field must not reach color,
        // which keeps the grey chosen before.
        delete button;
        Click(Find("field"));
        Click(Find("buttonok"));
    });
    EXPECT_EQ(color, gray);
}
