/*
 * Plays a user in the style configuration windows and checks both the style and the pixels of a
 * second open window. A modal window blocks its caller until it closes, so a test hands the user's
 * actions to Then before the call or click that opens the window. Nested windows, such as the
 * colour editor, get their actions in the same way. The fixture saves two skins for the tests,
 * which cover cancelling, keeping, dragging, presets and definition files.
 */
#include "controls/buttons/NyButton.h"
#include "controls/edits/NyEdit.h"
#include "controls/lists/NyListBox.h"
#include "controls/messages/NyMessageDialogWindow.h"
#include "controls/values/NyTracker.h"
#include "dialogs/styles/NyTexturedStyleConfiguration.h"
#include "io/streams/NyStdFileStream.h"
#include "tests/support/GuiTest.h"

namespace {

// The style has a folder of its own with two skins, and a second window shows it too.
class StyleConfiguration : public GuiTest {
protected:
    StyleConfiguration()
    {
        SaveSkin("Default");
        // Default is saved before the mark is set and Other after it, so the mark tells which skin
        // is loaded.
        style.GetResources().directory.SetAttribute("mark", "other");
        SaveSkin("Other");
        style.SetStyleDirectory(skins.Path());
        style.ApplySettings(NyXmlItem());
        style.Load(&windows);

        // Zoom 2 in x turns the 100 of client width into 200, which is where the 100 extra pixels
        // in the first test come from.
        other.geometry.minClientSize = {100, 50};
        other.WindowOptions().moveToScreenCenter = false;
        other.ShowWindow();
        Open();
    }

    void SaveSkin(const std::string& name)
    {
        NyStdFileStream file(skins.Path(name + ".nyrf"), NyStdFileStream::OpenCreate);
        style.SaveDefinition(file);
        file.Close();
    }
    bool HoldsOtherSkin() const { return style.GetResources().directory.HasAttribute("mark"); }

    // Returns what the configuration reports: the tests expect true once something was changed,
    // even if it was cancelled, and false if nothing was.
    bool Configure(std::function<void()> user)
    {
        Then(std::move(user));
        return style.Configure(&window);
    }
    void ChooseRedGround()
    {
        Then([&] {
            Find<NyEdit>("hex").SetText("FF0000");
            Find("hex").SetFocus();
            Key(NyKey::Enter);
            EXPECT_TRUE(OtherIsRed()) << "while the colour editor is open";
            Click(Find("buttonok"));
        });
        Click(Find("maincoloreditor0"));
    }
    // Compares channels instead of an exact colour: red 200 with blue 90 passes, with blue 100 it
    // does not.
    bool OtherIsRed() { return Pixel(other).red > 2 * Pixel(other).blue; }
    void ZoomFullyInX()
    {
        Find("resizex").SetFocus();
        Key(NyKey::End);
    }
    void ChooseOtherSkin()
    {
        Find("styles").SetFocus();
        Key(NyKey::Down);
    }

    TemporaryFolder skins;
    // The cast is unchecked, so the default style of the windows has to be a NyTexturedStyle.
    NyTexturedStyle& style = static_cast<NyTexturedStyle&>(windows.GetDefaultStyle());
    NyWindow other{nullptr, "", "Other"};
};

} // namespace

TEST_F(StyleConfiguration, EachChangeShowsAtOnceInAllWindowsAndCancelTakesAllBack)
{
    const NyBitmap before = Picture(other);
    NyXmlItem settingsBefore;
    style.SaveSettings(settingsBefore);

    EXPECT_TRUE(Configure([&] {
        ChooseRedGround();
        const NyRect screen = other.GetWindowWorkArea();
        // Puts the window against the right edge, where growth has to go to the left: with an edge
        // at 1920 and a width of 150 it starts at 1770, and 100 more pixels move it to 1670.
        other.SetWindowPosition({screen.right - before.Width(), screen.top});
        ZoomFullyInX();
        EXPECT_EQ(other.GetEffectiveSize(), (NySize{before.Width() + 100, before.Height()}));
        EXPECT_EQ(other.GetRectInParent().right, screen.right);
        ChooseOtherSkin();
        EXPECT_TRUE(HoldsOtherSkin());
        EXPECT_EQ(style.GetZoom(), (NyVector2DT<double>{2, 1}));
        EXPECT_TRUE(OtherIsRed());
        Click(Find("cancel"));
    }));

    NyXmlItem settings;
    style.SaveSettings(settings);
    EXPECT_TRUE(settings.HasSameContent(settingsBefore));
    EXPECT_FALSE(HoldsOtherSkin());
    const NyBitmap after = Picture(other);
    // The sizes must agree before the pixels are compared, because std::equal reads as many pixels
    // from the old picture as the new one has.
    ASSERT_EQ(other.GetEffectiveSize(), (NySize{before.Width(), before.Height()}));
    EXPECT_TRUE(std::equal(after.Pixels(), after.Row(after.Height()), before.Pixels()));
}

TEST_F(StyleConfiguration, OkAndEscapeKeepTheChangesAndTheNextWindowStartsFromThem)
{
    EXPECT_FALSE(Configure([&] { Click(Find("ok")); }));
    EXPECT_TRUE(Configure([&] {
        ChooseOtherSkin();
        Key(NyKey::Escape);
    }));
    EXPECT_TRUE(Configure([&] {
        ZoomFullyInX();
        Click(Find("ok"));
    }));
    EXPECT_EQ(style.GetStyleName(), "Other");
    EXPECT_FALSE(Configure([&] {
        EXPECT_EQ(Find<NyTracker>("resizex").GetValue()->GetNormalised(), 1);
        Click(Find("ok"));
    }));
}

TEST_F(StyleConfiguration, TheZoomRisesStepByStepThoughItMovesTheSliderThatIsDragged)
{
    const std::tuple<NyString, Button, NyPoint> drags[] = {
        {"resizex", Button::Left, {4, 0}}, {"resizey", Button::Middle, {0, -1}}};
    for (const auto& [id, button, move] : drags) {
        Configure([&] {
            auto& slider = Find<NyTracker>(id);
            Press(slider, NyPoint{60, 10}, button);
            for (int i = 0; i < 60; ++i) {
                // Read afresh for each move, so that a jump back or ahead caused by the moving
                // slider shows in that one step.
                const double before = slider.GetValue()->GetNormalised();
                MoveBy(move);
                const double rise = slider.GetValue()->GetNormalised() - before;
                EXPECT_TRUE(rise >= 0 && rise < 0.1) << id.ToUTF8String() << ' ' << rise;
            }
            Release(button);
            // A rise of 0 passes each step above, so this makes sure that the slider moved at all.
            EXPECT_GT(slider.GetValue()->GetNormalised(), 0.5);
            Click(Find("cancel"));
        });
    }
}

TEST_F(StyleConfiguration, ADamagedSkinIsReportedAndDoesNotStayChosen)
{
    style.GetResources().directory.children.Clear();
    SaveSkin("Other");
    style.ApplySettings(NyXmlItem());
    Configure([&] {
        bool isReported = false;
        Then([&] {
            isReported = true;
            Key(NyKey::Enter);
        });
        ChooseOtherSkin();
        EXPECT_TRUE(isReported);
        EXPECT_EQ(Find<NyListBox>("styles").GetCurrentItem()->GetText(), "Default");
        Click(Find("ok"));
    });
    EXPECT_EQ(style.GetStyleName(), "Default");
}

TEST_F(StyleConfiguration, ZoomAndCancelWorkWithoutAnySkinInTheFolder)
{
    style.SetStyleDirectory(skins.Path("none"));
    Configure([&] {
        EXPECT_EQ(Find<NyListBox>("styles").GetItemCount(), 0);
        ZoomFullyInX();
        EXPECT_EQ(style.GetZoom().x, 2);
        Click(Find("cancel"));
    });
    EXPECT_EQ(style.GetZoom().x, 1);
}

// Loading the style deletes the caption button whose click is being handled.
TEST_F(StyleConfiguration, APresetBringsItsColoursBack)
{
    const NyMainColors colors = style.GetMainColors();
    const auto clickInCaption = [&](const NyString& name) { ClickCaption(Find("colors"), name); };
    Configure([&] {
        clickInCaption("presetbutton");
        Click(Find("add", &Find("listbox")));
        Key(NyKey::Escape);

        ChooseRedGround();
        clickInCaption("presetnext");
        EXPECT_EQ(style.GetMainColors(), colors);

        ChooseRedGround();
        // Taken while the configuration is still the top window; the preset list opens above it in
        // the next line.
        NyControl& configuration = TopWindow();
        clickInCaption("presetbutton");
        Click(Find("load"));
        configuration.EndModal(NyModalValue::Ok);
    });
    EXPECT_EQ(style.GetMainColors(), colors);
    EXPECT_FALSE(OtherIsRed());
}

TEST_F(StyleConfiguration, ADefinitionIsSavedAndLoadedAndADamagedOneChangesNothing)
{
    TemporaryFolder folder;
    NyBaseStyleConfiguration configuration(&window, style);
    const auto chooseFile = [&](const NyString& button) {
        // The name is captured by value: it comes from a temporary that is gone when the action
        // runs.
        Then([&, button] {
            Find<NyEdit>("path").SetText(folder.Path());
            Find("path").SetFocus();
            Key(NyKey::Enter);
            if (button == "savedef")
                Find<NyEdit>("filename").SetText("Mine");
            Click(Find("ok"));
        });
    };

    Then([&] {
        chooseFile("savedef");
        Click(Find("savedef"));
        EXPECT_FALSE(configuration.HasChanged());

        ChooseRedGround();
        chooseFile("loaddef");
        Click(Find("loaddef"));
        EXPECT_FALSE(OtherIsRed());

        ChooseRedGround();
        // Cuts the file short at 1000 bytes; the failed load must leave the red ground as it is.
        folder.Write("Mine.nyrf", folder.Read("Mine.nyrf").substr(0, 1000));
        chooseFile("loaddef");
        // The actions run in the order in which the windows open, so the one for the message
        // follows the one for the file window.
        Then([&] { Click(Find<NyMessageDialogWindow>().GetButton(0)); });
        Click(Find("loaddef"));
        EXPECT_TRUE(OtherIsRed());
        Click(Find("ok"));
    });
    EXPECT_EQ(configuration.ShowModal(), NyModalValue::Ok);
}
