/*
 * Clicks through the settings window and compares its check boxes with the stored switches and the
 * plugin's state. Checks condenses a panel into one string, so a whole group is compared at once.
 * Changes also come from outside the window, through Store or a switch, to see that it follows
 * them.
 */
#include "editor/shell/SettingsWindow.h"

#include "controls/buttons/NyButton.h"
#include "tests/support/GainEffect.h"
#include "tests/support/GuiTest.h"

namespace {

using namespace PluginConfiguration;

class SettingsWindowTest : public GuiTest {
protected:
    void OpenSettings()
    {
        // The new window is built before the old one is released, so for a moment both exist when
        // settings are opened again.
        settings = std::make_unique<SettingsWindow>(plugin);
        settings->Show();
        Settle();
    }
    // Keeps the order of the panel's children, which is why the tests can pick a choice by its
    // index.
    std::vector<NyCheckBox*> ChoicesOf(const NyString& panel)
    {
        std::vector<NyCheckBox*> boxes;
        for (NyControl* const child : Find(panel, settings.get()).GetChildren()) {
            if (auto* const box = dynamic_cast<NyCheckBox*>(child))
                boxes.push_back(box);
        }
        return boxes;
    }
    std::string Checks(const NyString& panel)
    {
        std::string marks;
        // A disabled box gives a blank even if it is checked, so x and a dot both imply that it
        // can be clicked.
        for (const NyCheckBox* const box : ChoicesOf(panel))
            marks += !box->IsEnabled() ? ' ' : box->IsChecked() ? 'x' : '.';
        return marks;
    }
    // Reads the drawn pixel where the mark lies, 4 from the left at middle height. This reveals a
    // box whose state has changed but which was not painted again.
    NyColor MarkOf(int protection)
    {
        const NyCheckBox& box = *ChoicesOf("Modulator")[protection];
        return Pixel(box, NyPoint{4, Middle(box).y});
    }
    void Load(const NyString& attribute, const NyString& value)
    {
        NyXmlItem state("settings");
        state.SetAttribute(attribute, value);
        // The false makes the plugin read from the item; with true, as in a later test, it writes
        // into it.
        plugin.Store({false, state});
    }

    NyAudioEffectPluginToAudioPluginAdapter plugin{"Louder", "Somebody", GainEffect::Factory};
    std::unique_ptr<SettingsWindow> settings;
};

} // namespace

TEST_F(SettingsWindowTest, EachSwitchIsKeptInTheSettingsOfTheUser)
{
    OpenSettings();
    EXPECT_EQ(Checks("general"), " xx..") << "there is no server to exchange with";
    EXPECT_FALSE(Find("onlinepresetexchangenow").IsEnabled());
    ConfigurationFile(NyFile::SystemPathKind::UserData, "NyPluginConfiguration.xml")
        .Change([](NyXmlItem& root) { root.SetAttribute("Server", "maker.test"); });
    OpenSettings();

    const std::tuple<NyString, const Switch&, bool> cases[] = {
        {"enableonlinepresetexchange", OnlinePresetExchange, false},
        {"showconfirmations", Confirmations, false},
        {"automationcompatibilitymode", AutomationCompatibility, true},
        {"TabletMode", TabletMode, false},
        {"SurroundActivated", Surround, true},
    };
    for (const auto& [id, setting, needsRestart] : cases) {
        const bool before = setting.IsOn();
        // These switches bring a message when clicked, which Enter has to dismiss. It must be
        // queued before the click.
        if (needsRestart)
            Then([&] { Key(NyKey::Enter); });
        Click(Find(id));
        EXPECT_NE(setting.IsOn(), before) << id.ToUTF8String();
    }
    EXPECT_EQ(plugin.presets.exchangeAddress, "maker.test/nyonlinepresetexchange.php");
    EXPECT_TRUE(windows.tabletMode);

    Click(Find("Close"));
    Confirmations.Set(true); // by another instance
    OpenSettings();
    // Exchange, tablet mode and surround were clicked on and automation compatibility off.
    // Confirmations were clicked off but set again since, so the second mark shows that a reopened
    // window reads the switches anew.
    EXPECT_EQ(Checks("general"), "xx.xx");
    Click(Find("enableonlinepresetexchange"));
    EXPECT_EQ(plugin.presets.exchangeAddress, "");
}

TEST_F(SettingsWindowTest, ASettingThatCannotBeWrittenIsReported)
{
    OpenSettings();
    const TemporaryFolder folder;
    folder.Write("file");
    // The configuration folder lies at a plain file, so the click below cannot store its switch.
    const ScopedVariable blocked("XDG_CONFIG_HOME", folder / "file");
    Then([&] {
        EXPECT_EQ(TopWindow().GetCaption(), "Error");
        Key(NyKey::Enter);
    });
    Click(Find("SurroundActivated"));
}

TEST_F(SettingsWindowTest, TheChoicesAreThoseOfThePluginWhoeverMakesThem)
{
    OpenSettings();
    // The eighth choice is blank because surround is not activated. For the same reason its
    // settings button does not exist, and Find throws.
    EXPECT_EQ(Checks("Channel"), "x...... ");
    EXPECT_THROW(Find("SurroundSettings"), std::runtime_error);
    Click(*ChoicesOf("Channel")[5]);
    Click(*ChoicesOf("Modulator")[3]);
    EXPECT_EQ(Checks("Channel") + Checks("Modulator"), ".....x. ...x.");
    EXPECT_TRUE(plugin.GetEffect().description.hostState->midSideMode);
    EXPECT_EQ(plugin.MaxLFOBlockSize(), 8);
    EXPECT_EQ(MarkOf(2), MarkOf(1)) << "the former choice is still drawn";
    EXPECT_NE(MarkOf(3), MarkOf(1));

    Click(Find("showconfirmations")); // takes the focus and the pointer away
    // None of the five choices stands for 100, so all must be cleared, and the mark of the former
    // one must vanish from the screen too.
    Load("MaxLFOBlockSize", "100");
    EXPECT_EQ(Checks("Modulator"), ".....");
    EXPECT_EQ(MarkOf(3), MarkOf(1));
}

TEST_F(SettingsWindowTest, ASurroundChannelThatIsSwitchedOffLeavesTheProcessing)
{
    Surround.Set(true);
    OpenSettings();
    Click(*ChoicesOf("Channel")[7]);
    // Counted after the surround mode was chosen, so only the channel switched off below can raise
    // it.
    const int preparations = static_cast<GainEffect&>(plugin.GetEffect()).preparations;
    Then([&] { Click(Find("check4")), Key(NyKey::Escape); });
    Click(Find("SurroundSettings"));
    EXPECT_GT(static_cast<GainEffect&>(plugin.GetEffect()).preparations, preparations);

    NyXmlItem state("settings");
    plugin.Store({true, state});
    // One digit for each channel: check4 counts from one and clears the fourth.
    EXPECT_EQ(state.GetAttribute("SurroundChannelsEnable", {}), "11101111");
}

TEST_F(SettingsWindowTest, EveryChoiceIsOnASmallScreenToo)
{
    OpenSettings(); // the size that it has on a large one must not come back
    Click(Find("Close"));
    display.monitors = {{{0, 0, 1280, 720}, {0, 0, 1280, 720}}};
    OpenSettings();
    EXPECT_LE(settings->geometry.size.y, 720);
    // The last choice of the panel can be clicked only if the window still brings it onto the
    // screen of 720 lines.
    Click(*ChoicesOf("Modulator").back());
    EXPECT_EQ(plugin.MaxLFOBlockSize(), 1);
}
