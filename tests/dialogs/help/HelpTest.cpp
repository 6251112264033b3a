/*
 * Tests the help of controls in three forms: the text composed for a control, the viewer that F1
 * or the caption button opens, and the manual written as HTML with pictures. Put and PutInCaption
 * fill a window with controls and their help, Composed and WriteManual fetch the results, and
 * HasInOrder, Images and Shows check them. Steps for a dialog are queued with Then before the key
 * or click that opens it. Output goes to two folders: user, which HOME points to, and home, where
 * the program's own data lies.
 */
#include "controls/buttons/NyButton.h"
#include "controls/containers/NyStatic.h"
#include "controls/messages/NyMessageDialogWindow.h"
#include "controls/messages/NyViewerWindow.h"
#include "dialogs/files/NyFileDialog.h"
#include "dialogs/help/HelpMarkup.h"
#include "dialogs/help/Manual.h"
#include "gui/NyCaptionButton.h"
#include "gui/NyPanel.h"
#include "gui/layouts/Layouts.h"
#include "io/xml/NyXmlItem.h"
#include "tests/support/GuiTest.h"
#include "tests/support/OwnProcess.h"

#include <set>

namespace fs = std::filesystem;

namespace {

constexpr std::uint8_t AllThreeKeys = NyModifier::Ctrl | NyModifier::Alt | NyModifier::Shift;

// A kind of control that tells how it is used.
class Lever : public NyStatic {
public:
    Lever(NyControl* parent, const NyString& id, const NyString& usage = "<control>Pull</control> it.")
        : NyStatic(parent, id, NyContentHandle::FromString(id))
        , line(usage)
    {
    }
    void GetHelpText(NyXmlItem& description) const override
    {
        NyStatic::GetHelpText(description);
        DescribeUsage(description, "Lever", "A lever moves.", {line});
    }

private:
    const NyString line;
};

class Help : public GuiTest {
protected:
    template <class Control = NyButton>
    Control& Put(NyControl& parent, const NyString& id, const NyString& help)
    {
        auto& control = parent.Add<Control>(id);
        control.SetHelp(help);
        control.geometry.minClientSize = {120, 20};
        parent.AddLayout<NyLayoutTop>().Add(control);
        return control;
    }
    NyCaptionButton& PutInCaption(const NyString& help)
    {
        NyCaptionButton& button = window.AddCaptionButton(
            std::make_unique<NyCaptionButton>("Eye/Ear", NyContentHandle::FromStdIcon(NyStdIcon::Eye)));
        button.help = help;
        return button;
    }
    void PressF1(const NyControl& control)
    {
        MoveTo(control);
        Key(NyKey::F1);
    }
    void ThenExpectError(const NyString& part)
    {
        Then([this, part] {
            const NyString message = TextOf("Info");
            EXPECT_GE(message.FindNoCase(part), 0) << message.ToUTF8String();
            Click(Find("Button0"));
        });
    }

    // Without the definitions of the tags, and with '|' where a block begins.
    static NyString Composed(NyControl& control)
    {
        NyString help = ComposeHelp(control);
        help.ReplaceNoCase("<justify><s/></justify>", "|");
        // Everything up to the end of this definition is cut off, so the result depends on it
        // staying the last one that ComposeHelp puts before the text.
        const NyString lastDefinition = R"(<tagset name="range"><cgreen></tagset>)";
        return help.Mid(help.FindNoCase(lastDefinition) + lastDefinition.Length());
    }
    std::string WriteManual(NyControl& control)
    {
        GenerateDocumentation(control, user.Path("manual.htm"));
        return user.Read("manual.htm");
    }
    std::set<std::string> Images() const
    {
        std::set<std::string> names;
        // Paths are relative to images, so a picture in a subfolder reads
        // "controls/Test_Panel_Inout.png". The iterator throws if the folder does not exist.
        for (const auto& entry : fs::recursive_directory_iterator(user / "images")) {
            if (entry.path().extension() == ".png")
                names.insert(entry.path().lexically_relative(user / "images"));
        }
        return names;
    }
    bool Shows(const std::string& file, const NyControl& control)
    {
        NyBitmap saved;
        saved.LoadPNGFile(user.Path(file));
        const NyBitmap seen = Picture(control);
        // The bounds are compared first, since std::equal reads as many pixels from the saved
        // picture as the seen one has.
        return saved.Bounds() == seen.Bounds()
            && std::equal(seen.Pixels(), seen.Pixels() + seen.Width() * seen.Height(), saved.Pixels());
    }

    // Declared before the two variables, which take their values from its path. The programs
    // folder does not exist at first, so no browser can be found through PATH.
    TemporaryFolder user;
    const ScopedVariable userHome{"HOME", user / ""};
    const ScopedVariable programs{"PATH", user / "programs"};
};
using HelpDeathTest = Help;

// Each search starts behind the previous match, so a part that occurs only earlier fails: {"b",
// "a"} is not found in "ab". With a single part this is a plain test for containment.
testing::AssertionResult HasInOrder(const std::string& text, std::initializer_list<std::string_view> parts)
{
    std::size_t position = 0;
    for (const std::string_view part : parts) {
        position = text.find(part, position);
        if (position == text.npos)
            return testing::AssertionFailure() << '"' << part << "\" is not at its place in\n" << text;
        position += part.size();
    }
    return testing::AssertionSuccess();
}

TEST_F(Help, AWindowGathersWhatItsVisiblePartsMean)
{
    window.SetHelp("window");
    PutInCaption("caption");
    PutInCaption("hidden").visible = false;
    // The container passes on what its child means and drops its own text, while the panel speaks
    // for its child: "inner" and "panel" are expected below, "container" and "told by the panel"
    // are not.
    Put(Put<NyContainer>(window, "Box", "container"), "Inner", "inner");
    Put(Put<NyPanel>(window, "Panel", "panel"), "Inner", "told by the panel");
    Put<Lever>(window, "Lever", "lever");
    Put(window, "Hidden", "hidden").SetVisible(false);
    Put(window, "Secret", "secret").helping.inHelp = false;
    Open();

    const std::string help = Composed(window).ToUTF8String();
    EXPECT_TRUE(help.starts_with("|window|caption|inner|panel|lever<p/><p><i><cgreen>Move mouse")) << help;
    window.helping.collectsChildHelp = false;
    EXPECT_EQ(Composed(window), "|window");
}

TEST_F(Help, APartOfAControlAddsItsUsageToTheMeaningOfTheWhole)
{
    auto& whole = Put<Lever>(window, "Whole", {});
    auto& part = whole.Add<Lever>("Part", "Push it.");
    part.helping.useParentHelp = true;
    whole.helping.collectsChildHelp = false;
    const NyString usage =
        "<center invert=1 singleline=1><l2>General control usage</l2></center><tr><td><justify>"
        "</justify>A lever moves.<li>Push it.</li><li><control>Pull</control> it.</li></td></tr>";
    const NyString heading = "<center invert=1 singleline=1><l2>Control meaning</l2></center>";

    EXPECT_EQ(Composed(part), usage);
    part.SetHelp("part");
    EXPECT_EQ(Composed(part), heading + "|part<p/>" + usage);
    // With useParentHelp the text of the whole takes the place of the part's own; "part" was shown
    // above because the whole had none.
    whole.SetHelp("whole");
    EXPECT_EQ(Composed(part), heading + "|whole<p/>" + usage);
}

TEST_F(Help, F1IsSilentWithoutHelpAndTheCaptionButtonSaysSo)
{
    auto& mute = Put(Put<NyContainer>(window, "Box", {}), "Mute", {});
    Open();
    // No step is queued for a viewer, so F1 must not open one here.
    PressF1(mute);

    // Stands for a program that is busy: the wait cursor must be lifted while the viewer is open
    // and be back afterwards.
    const NyCursorOverride waiting;
    Then([&] {
        EXPECT_FALSE(windows.GetCursorOverride());
        EXPECT_EQ(TextOf("static"), "Sorry, no help is defined for this control.");
        EXPECT_THROW(Find("Generate"), std::runtime_error);
        Key(NyKey::Enter);
    });
    // Two of the three keys are not enough for a manual, so the click still asks for help.
    Hold(NyModifier::Ctrl | NyModifier::Alt);
    Click(Find("Help"));
    EXPECT_EQ(windows.GetCursorOverride(), NyStdCursor::Wait);

    mute.SetHelp("<b");
    ThenExpectError("Invalid");
    PressF1(mute);
}

// GoogleTest runs suites whose names end in DeathTest before the others; the alias gives this test
// that place while it keeps the fixture of Help.
TEST_F(HelpDeathTest, TheViewerOpensTheManualInTheBrowserOrSaysWhyNot)
{
    RunInAProcessOfItsOwn([this] {
        auto& meter = Put(window, "Veltrane Meter", "<name>Meter</name> measures.");
        const std::string manual = "Veltrane/Documentations/Meter/Meter_documentation.htm";
        const auto thenChoose = [this](const NyString& button) {
            Then([this, button] { Click(Find(button)); });
        };
        Open();

        // This step looks and leaves the viewer open, so the click queued next acts on the same
        // viewer.
        Then([&] { EXPECT_LT(Find("Generate").geometry.origin.x, Find("okbutton").geometry.origin.x); });
        thenChoose("okbutton");
        PressF1(meter);
        EXPECT_FALSE(fs::exists(home / "Veltrane/Documentations"));

        // PATH leads nowhere yet, so no browser starts. The message names the manual, which has
        // been written nonetheless.
        thenChoose("Generate");
        ThenExpectError(home.Path(manual));
        PressF1(meter);
        EXPECT_TRUE(HasInOrder(home.Read(manual), {"measures.", "</body>"}));

        fs::create_directory(user / "programs");
        // The program /bin/true succeeds without doing anything, so from here on no error message
        // is expected.
        fs::create_symlink("/bin/true", user / "programs/xdg-open");
        thenChoose("Generate");
        PressF1(meter);

        // The control may go while its help is read.
        fs::remove(home / manual);
        Then([&] { delete &meter; });
        thenChoose("Generate");
        PressF1(meter);
        // The manual was removed above, so its absence shows that Generate wrote nothing for the
        // deleted control.
        EXPECT_FALSE(fs::exists(home / manual));
    });
}

TEST_F(Help, TheManualHasASectionAndAPictureForEachControlWithHelp)
{
    PutInCaption("<name><img icon=eye> button</name> looks.");
    PutInCaption("Without a name.");
    auto& panel = Put<NyPanel>(window, "Panel", u"<NAME>Größe</NAME> holds<p>levers.</p>");
    // The slash is dropped in picture names, so "In/out" and "Inout" both want
    // Test_Panel_Inout.png, and the second gets a 0 appended. The unclosed img tag must not
    // swallow the text before it.
    auto& lever = Put<Lever>(panel, "In/out", "<name>Lever</name> ends in <img icon=up");
    Put<Lever>(panel, "Inout", "<name>Twin</name>");
    Put(Put<NyPanel>(window, "Mute", {}), "#1", "<name>First</name>");
    Put(Put<NyPanel>(window, "Secret", "secret"), "Inner", "secret").GetParent()->helping.inHelp = false;
    Put(window, "Hidden", "secret").SetVisible(false);
    Open();
    PutInCaption("<name>Late</name> is drawn from its content: the style has not made a control of it yet.");

    const std::string manual = WriteManual(window);
    // The control "#1" keeps its # in the file name, but the link has to say %23, because a bare #
    // would begin a fragment.
    EXPECT_TRUE(HasInOrder(manual,
        {"encoding=\"utf-8\"", "<h1>Test</h1>\n<img src=\"images/Test.png\" align=\"center\" />",
            "<h3><img src=\"images/Test_CaptionPanel_Button0.png\" /> button</h3>",
            ">the button</span> looks.", "<h2>Größe</h2>",
            "<span class=\"name\">Größe</span> holds<br />levers.\n</p>",
            "<h3><img src=\"images/Test_Panel_Inout.png\" />\nLever</h3>", "ends in the\n</p>",
            "images/Test_Panel_Inout0.png", "images/Test_Mute_%231.png", "<h1>Control specification</h1>",
            "<h2>Lever</h2>\n\n<img src=\"images/controls/Test_Panel_Inout.png\"",
            "<li><span class=\"control\">Pull</span> it.</li>", "</body>"}));
    EXPECT_FALSE(HasInOrder(manual, {"secret"}) || HasInOrder(manual, {"Without"}));
    // Both levers have a picture of their own, but one picture under controls serves for their
    // kind. "Mute" has no help and so no picture.
    EXPECT_EQ(Images(),
        (std::set<std::string>{"Test.png", "Test_CaptionPanel_Button0.png", "Test_EyeEar.png",
            "Test_Mute_#1.png", "Test_Panel.png", "Test_Panel_Inout.png", "Test_Panel_Inout0.png",
            "controls/Test_Panel_Inout.png"}));
    EXPECT_TRUE(Shows("images/Test_Panel_Inout.png", lever));
    EXPECT_TRUE(Shows("images/Test_Panel.png", panel));
}

TEST_F(Help, TextsFromFilesFrameTheManualOfTheEditorAndLessThatOfADialog)
{
    // Each text holds its own name in brackets, so the manual shows where it was inserted.
    for (const std::string name :
        {"DTAGS.txt", "styles.css", "DBEGIN.txt", "DBEGINMAIN.txt", "MIDI.txt", "DEND.txt"})
        home.Write("Veltrane/Data/Doc/" + name, "[" + name + "]");
    for (const std::string name : {"INTRO", "1", "9", "OUTRO"})
        user.Write("GENDOC_" + name + ".txt", "[" + name + "]");
    NyModule::Get().documentationFiles = {"Missing.txt", "MIDI.txt"};
    window.helping.mainEditor = true;
    NyWindow dialog(&window, "Dialog", "Dialog");
    Put<Lever>(dialog, "Lever", {});

    EXPECT_TRUE(HasInOrder(WriteManual(window),
        {"[DTAGS.txt]", "[styles.css]", "<link", "<body>\n[INTRO][DBEGIN.txt]\n[DBEGINMAIN.txt]",
            "<h1>tests_dialogs_help</h1>", "[MIDI.txt][1][9]", "Control specification",
            "[DEND.txt]\n[OUTRO]</body>"}));
    EXPECT_TRUE(HasInOrder(WriteManual(dialog), {"[DBEGIN.txt]\n\n\n<h1>Dialog</h1>", "[9][DEND.txt]"}));
    EXPECT_EQ(Images(), std::set<std::string>{"Dialog.png"});
}

TEST_F(Help, TheManualRemovesNoFileThatItDidNotWrite)
{
    auto& button = Put(window, "Go", "<name>Go</name>");
    user.Write("images/Test.png", "mine");
    WriteManual(window);
    // Test.png was there first and belongs to the user, so the picture of the window goes to
    // Test0.png.
    EXPECT_EQ(Images(), (std::set<std::string>{"Test.png", "Test0.png", "Test_Go.png"}));

    user.Write("images/later/holiday.png", "mine");
    button.SetVisible(false);
    const std::string manual = WriteManual(window);
    // The second run takes away its own Test_Go.png, whose button is now hidden, and leaves the
    // picture that was added in between.
    EXPECT_EQ(Images(), (std::set<std::string>{"Test.png", "Test0.png", "later/holiday.png"}));
    EXPECT_EQ(user.Read("images/Test.png"), "mine");

    user.Write("outside.png");
    // Both entries lead out of images, one through "..", the other by an absolute path, and
    // neither may cause a deletion.
    user.Write("images/.generated",
        "<images><image path='../outside.png'/><image path='" + (user / "outside.png").native()
            + "'/></images>");
    WriteManual(window);
    EXPECT_TRUE(fs::exists(user / "outside.png"));

    fs::remove_all(user / "images");
    // A file in place of the folder leaves no room for pictures. The manual from before must
    // survive that failure unchanged.
    user.Write("images", "a file in the way");
    user.Write("manual.htm", manual);
    EXPECT_THROW(WriteManual(window), NyException);
    EXPECT_EQ(user.Read("manual.htm"), manual);
}

TEST_F(Help, WithThreeKeysTheCaptionButtonSavesAScreenshotOrAManual)
{
    Put(window, "Go", "<name>Go</name> starts.");
    Open();
    const NyControl& button = Find("Help");
    Hold(NyModifier::Ctrl | NyModifier::Shift);
    RightClick(button);
    EXPECT_TRUE(fs::is_empty(user / ""));

    Hold(AllThreeKeys);
    // Number 00 is taken, so the screenshot has to go to 01.
    user.Write("tests_dialogs_help00.png", "older");
    RightClick(button);
    EXPECT_EQ(user.Read("tests_dialogs_help00.png"), "older");
    EXPECT_TRUE(Shows("tests_dialogs_help01.png", window));

    Then([&] {
        // The keys are released first, or Enter would reach the file dialog with modifiers held.
        Hold(0);
        Find<NyFileDialog>().SetFileName("guide");
        Key(NyKey::Enter);
    });
    Click(button);
    EXPECT_TRUE(HasInOrder(user.Read("guide.htm"), {"starts."}));

    // HOME now names a missing folder, so saving fails; the wait cursor must be gone after the
    // error too.
    const ScopedVariable nowhere("HOME", user / "missing");
    Hold(AllThreeKeys);
    ThenExpectError("could not be created");
    RightClick(button);
    EXPECT_FALSE(windows.GetCursorOverride());
}

} // namespace
