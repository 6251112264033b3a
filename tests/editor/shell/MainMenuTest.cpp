/*
 * Works the main menu of a real editor on the simulated display and checks what each choice leaves
 * behind: stored defaults, a style file, another mode or another window. Choose opens the menu,
 * picks a row and presses the buttons of the messages that follow. The checks then read the
 * configuration, the editor or a second plugin made afterwards.
 */
#include "editor/shell/MainMenu.h"

#include "controls/values/NyValueButton.h"
#include "editor/shell/NyCustomEditor.h"
#include "editor/shell/StyleFile.h"
#include "tests/support/GainEffect.h"
#include "tests/support/GuiTest.h"

namespace {

using namespace PluginConfiguration;

class MainMenuTest : public GuiTest {
protected:
    // By their rows, in which separators count.
    enum Entry {
        Settings,
        MIDISettings,
        Style,
        DefaultSize = 4,
        Reset,
        DefaultSettings,
        Buttons = 10,
        FirstOfMaker = 12
    };

    MainMenuTest()
    {
        editor.ShowWindow();
        Settle();
    }

    MainMenu& OpenMenu()
    {
        ClickCaption(editor, "settings");
        return Find<MainMenu>();
    }
    // Then the user presses the buttons of the messages that come.
    void Choose(Entry entry, std::initializer_list<NyString> buttons = {})
    {
        // The item is selected at once, but the button presses are only queued. They have to be in
        // place before Enter sets off the choice, because the messages come while it is carried
        // out.
        OpenMenu().SelectItem(entry);
        for (const NyString& button : buttons)
            Then([=, this] { Click(Find(button)); });
        Key(NyKey::Enter);
    }

    NyVeltraneAudioEffectPlugin plugin{"Louder", "Somebody", GainEffect::Factory};
    NyCustomEditor editor{plugin};
};

} // namespace

TEST_F(MainMenuTest, OnlyTheAddressesThatAreSetCanBeChosen)
{
    // One mark for each row from FirstOfMaker on, x for enabled: with Server alone, rows 12 and 15
    // can be chosen.
    const std::pair<NyString, std::string> cases[] = {
        {"Nothing", "....."}, {"Server", "x..x."}, {"WebAddress", ".xx.."}, {"MailAddress", "....x"}};
    for (const auto& [key, expected] : cases) {
        ConfigurationFile(NyFile::SystemPathKind::UserData, "NyPluginConfiguration.xml")
            .Change([&](NyXmlItem& root) {
                // Without this the address of the previous case would still be set.
                root.Clear();
                root.SetAttribute(key, "<no markup");
            });
        const MainMenu& menu = OpenMenu();
        std::string enabled;
        for (int i = FirstOfMaker; i < menu.GetItemCount(); ++i)
            enabled += menu.GetItem(i).enabled ? 'x' : '.';
        EXPECT_EQ(enabled, expected);
        Key(NyKey::Escape);
    }
}

TEST_F(MainMenuTest, TheDefaultsAreKeptUntilTheUserResetsThem)
{
    // Buttons are found by their position in the message, so Yes in a question and Ok in a notice
    // are both Button0.
    const NyString Yes = "Button0", No = "Button1", Ok = "Button0";
    editor.SetSize({900, 500});
    plugin.SetParameter(0, 0.75, false);
    Choose(DefaultSize, {Ok});
    Choose(DefaultSettings, {Ok});
    Choose(Buttons);
    StyleFile::Save(editor.GetStyle());
    const auto hasStyleFile = [] {
        return NyFile::Exists(CombinePath(NyModule::GetOwnDataPath(), "Style.cfg"));
    };

    Choose(Reset, {No});
    // Only a plugin and an editor made after the refusal show what is really stored, as the open
    // ones hold these values anyway.
    NyVeltraneAudioEffectPlugin next("Louder", "Somebody", GainEffect::Factory);
    const NyCustomEditor nextEditor(next);
    EXPECT_EQ(next.GetParameter(0), 0.75);
    EXPECT_EQ(nextEditor.GetSize(), (NyEditorSize{900, 500}));
    EXPECT_EQ(nextEditor.GetMode(), EditorMode::Buttons);
    EXPECT_TRUE(hasStyleFile());

    Choose(Reset, {Yes, Ok});
    EXPECT_FALSE(GetDefaultSize("Louder"));
    EXPECT_FALSE(hasStyleFile());

    StyleFile::Save(editor.GetStyle());
    // With confirmations off the question is left out and just the closing notice comes, hence one
    // button instead of two.
    Confirmations.Set(false);
    Choose(Reset, {Ok});
    EXPECT_FALSE(hasStyleFile());
}

TEST_F(MainMenuTest, AModeOrAStyleThatCannotBeKeptIsReportedAndUsedAllTheSame)
{
    const TemporaryFolder folder;
    folder.Write("file");
    // The configuration folder now lies at a plain file, so nothing can be created below it and
    // each attempt to store fails.
    const ScopedVariable blocked("XDG_CONFIG_HOME", folder / "file");
    Choose(Buttons, {"Button0"});
    EXPECT_NO_THROW(Find<NyValueButton>("Gain", &editor));
    Choose(Style, {"ok", "Button0"});
}

TEST_F(MainMenuTest, TheMIDISettingsLeaveTheEditorUsableAndGoWithIt)
{
    Choose(MIDISettings);
    // Turns false once the window is destroyed, which the last check relies on.
    const NyWatched<> midi(&TopWindow());
    EXPECT_EQ(midi->GetCaption(), "MIDI settings");
    midi->SetWindowPosition({950, 550});

    Choose(Settings);
    EXPECT_EQ(TopWindow().GetCaption(), "Settings");
    EXPECT_TRUE(midi->IsWindowVisible());

    editor.Detach();
    Settle();
    EXPECT_FALSE(midi);
}
