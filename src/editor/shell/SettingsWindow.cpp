/*
 * Shows the settings in three panels: general switches, the channel mode and the automation
 * protection. The switches are stored in PluginConfiguration, some with an extra effect on this
 * plug-in or a notice to the user, while the other two panels act on the plug-in alone. Their
 * choices ask the plug-in for its present value, so a repaint on SettingsChangedEvent keeps them
 * right. The panels are filled before the window is measured, since the measured height decides
 * how they are arranged.
 */
#include "editor/shell/SettingsWindow.h"

#include "controls/buttons/NyButton.h"
#include "controls/messages/NyMessageDialogWindow.h"
#include "dialogs/presets/OnlineExchange.h"
#include "editor/shell/ChannelModeDescription.h"
#include "editor/shell/SurroundSettingsWindow.h"
#include "gui/NyPanel.h"
#include "gui/layouts/Layouts.h"
#include "gui/windows/NyWindows.h"

namespace {

constexpr char ExchangeText[] = "<p><b>Enable online preset exchange</b><p>This feature shares your presets "
                                "and receives presets from other users.";
constexpr char ConfirmationsText[] = "<p><b>Show confirmations for destructive actions</b><p>Should a "
                                     "confirmation window be shown when reseting settings etc.?";
constexpr char CompatibilityText[] = "<p><b>Automation compatibility mode</b><p>Fixes host automation "
                                     "assignments. Note that it is a system global setting.";
constexpr char TabletText[] = "<p><b>Tablet mode</b><p>Enables better support for tablets at the expense of "
                              "worse support for mouse.";
constexpr char SurroundText[] = "<p><b>Activate surround</b><p>You may disable surround for some older "
                                "hosts, which do not support surround compliant plugins.";

constexpr char CompatibilityNotice[] =
    "The automation compatibility mode has been changed. You need to restart the plugin in order for the "
    "settings to change effect. Note that this setting should be disabled only if your host does not select "
    "correct parameters after updating the plugin.";
constexpr char SurroundNotice[] =
    "Please restart your host for the settings to take effect. You may also need to make your host rescan "
    "the plugins. If surround tracks in Ardour then play only left and right, right-click the plugin there, "
    "open \"Pin Connections...\", and click \"Manual Config\" twice.";

constexpr int ExchangeButtonWidth = 100;

// Runs from the least protection to the most, with ever smaller blocks. At 48000 samples per
// second a block of 2048 lasts about 43 ms and one of 256 about 5 ms, while a size of 1 means
// every single sample.
constexpr struct {
    const char* title;
    const char* description;
    int blockSize; // in samples
} automationProtections[]{
    {"Minimal protection", "Minimal quality, minimal CPU hit.", 2048},
    {"Normal protection", "Normal quality, average CPU hit, usually good enough.", 256},
    {"High protection", "High quality, higher CPU hit.", 32},
    {"Very high protection", "Very high quality, very high CPU hit, artifacts very rare.", 8},
    {"Extreme protection",
        "Maximum quality, extreme CPU hit, artifacts caused only by digital audio limitations.", 1},
};

// In a line of its own.
NyCheckBox& AddBox(NyControl& panel, const NyString& id, const NyString& markup, NyValueBinding<int> state)
{
    auto& box = panel.Add<NyCheckBox>(id, NyContentHandle::FromSTMLText(markup), std::move(state));
    // A new layout per box makes this line the panel's last layout for the moment.
    // AddGeneralSettings counts on that when it sets a button beside a box.
    panel.AddLayout<NyLayoutTop>().Add(box);
    return box;
}

// A radio button for one value of a setting. It keeps no state of its own: a host may load another any time.
NyCheckBox& AddChoice(NyControl& panel, NyCheckBoxGroup& group, const NyString& markup,
    const std::function<bool()>& isChosen, const std::function<void()>& choose)
{
    // Called with 0 when the button goes off; there is no value to write then, as the button that
    // went on brings its own. The choice is copied in, because the caller's function object is
    // gone by the time of a click.
    const auto write = [&panel, choose](int isOn) {
        if (isOn)
            choose();
        panel.Invalidate(); // another one has gone off
    };
    return group.Add(AddBox(panel, {}, markup, {isChosen, write}));
}

} // namespace

SettingsWindow::SettingsWindow(NyAudioEffectPluginToAudioPluginAdapter& ofPlugin)
    : NyWindow(nullptr, "Settings", Translate("Settings"))
    , plugin(ofPlugin)
{
    saving.saveSubControlState = false; // each setting has its own place
    auto& column = AddLayout<NyLayoutGrid>(1);
    const auto addPanel = [&](const NyString& id, const NyString& caption) -> NyControl& {
        auto& panel = Add<NyPanel>(id);
        panel.SetCaption(Translate(caption), NyCaptionType::Normal);
        column.Add(panel);
        return panel;
    };
    AddGeneralSettings(addPanel("general", "General settings"));
    // Kept by name, as this is the panel that moves aside when the window is too high.
    NyControl& channelPanel = addPanel("Channel", "Channel mode");
    AddChannelModes(channelPanel);
    AddAutomationProtection(addPanel("Modulator", "Automation protection"));

    // In a large style the last choices would lie beneath the edge of the screen.
    WindowOptions().saveWindowSize = false;
    ComputeMinimalSize();
    // The height is known only after ComputeMinimalSize, and that needs the filled panels. A
    // minimal height of 1100 on a work area of 1040 moves the panel; an exact fit leaves the
    // single column.
    if (geometry.minSize.y > GetWindowWorkArea().Height())
        MoveAside(channelPanel);

    plugin.SettingsChangedEvent.Connect(this, &NyControl::Invalidate);
}

void SettingsWindow::MoveAside(NyControl& panel)
{
    // A copy, taken before ClearLayouts does away with the grid that lists the panels. Index 0 is
    // that grid, the one layout the constructor has added to the window.
    const NyList<NyControl*> panels = GetLayouts()[0]->GetControls();
    ClearLayouts();
    AddLayout<NyLayoutRight>().Add(panel);
    // The others keep their order: general, channel, automation becomes general above automation,
    // with channel on the right. The moved panel is skipped, or it would end up in two layouts.
    for (NyControl* const other : panels) {
        if (other != &panel)
            AddLayout<NyLayoutTop>().Add(*other);
    }
}

void SettingsWindow::AddGeneralSettings(NyControl& panel)
{
    using namespace PluginConfiguration;
    const NyString exchangeAddress = GetPresetExchangeAddress();

    // The box starts from what this plug-in really uses, an address or none. The handler is needed
    // besides the stored setting: without it the plug-in's presets would keep their old address
    // until an editor builds its contents again.
    NyCheckBox& exchange = AddSwitch(panel, "enableonlinepresetexchange", ExchangeText, OnlinePresetExchange,
        !plugin.presets.exchangeAddress.IsEmpty(),
        [=, this](bool isOn) { plugin.presets.exchangeAddress = isOn ? exchangeAddress : NyString(); });
    auto& exchangeNow = panel.Add<NyButton>("onlinepresetexchangenow",
        NyContentHandle::FromString("Exchange now!"), this, [this] { ExchangeNow(plugin.presets, *this); });
    exchangeNow.placing.ratio.x = 0;
    exchangeNow.geometry.minClientSize.x = ExchangeButtonWidth;
    // The last layout is the line of the exchange box, so the button lands beside it. This has to
    // happen before the next AddSwitch adds a line.
    panel.GetLayouts().Last()->Add(exchangeNow);
    // Without an address there is nothing to exchange with, so both the box and the button are
    // disabled.
    exchange.SetEnabled(!exchangeAddress.IsEmpty());
    exchangeNow.SetEnabled(!exchangeAddress.IsEmpty());

    AddSwitch(panel, "showconfirmations", ConfirmationsText, Confirmations, Confirmations.IsOn());
    AddSwitch(panel, "automationcompatibilitymode", CompatibilityText, AutomationCompatibility,
        AutomationCompatibility.IsOn(),
        [this](bool) { ShowInformationMessage(Translate(CompatibilityNotice), this); });
    // Bound to the address of the running flag, where the switches around it pass a value. A click
    // thus changes the mode at once, and AddSwitch stores it as well, so no handler is needed.
    AddSwitch(panel, "TabletMode", TabletText, TabletMode, &NyWindows::Get().tabletMode);
    AddSwitch(panel, "SurroundActivated", SurroundText, Surround, Surround.IsOn(),
        [this](bool) { ShowInformationMessage(Translate(SurroundNotice), this); });
}

NyCheckBox& SettingsWindow::AddSwitch(NyControl& panel, const NyString& id, const NyString& markup,
    const Switch& setting, NyValueBinding<int> state, const std::function<void(bool isOn)>& handler)
{
    NyCheckBox& box = AddBox(panel, id, Translate(markup), std::move(state));
    // The setting is captured by reference and must outlive the window, as those of
    // PluginConfiguration do. The handler is copied, since the argument ends with the call.
    box.NotifyEvent.Connect(this, [this, &box, &setting, handler] {
        ShowingFailure(*this, [&] {
            // Stored before the handler runs: if storing throws, the failure is shown and no
            // notice speaks of a change that was not kept.
            setting.Set(box.IsChecked());
            if (handler)
                handler(box.IsChecked());
        });
    });
    return box;
}

void SettingsWindow::AddChannelModes(NyControl& panel)
{
    // Read once, while the window is made. Switching surround on in the panel above changes
    // neither the choice nor the button here until the window is made again.
    const bool offersSurround = PluginConfiguration::Surround.IsOn();
    for (int i = 0; i < std::ssize(NyIdentifiersOf<ChannelMode>); ++i) {
        const auto mode = static_cast<ChannelMode>(i);
        // The mode is copied into both functions, as they are called long after the loop. The
        // first tells whether the button is on, the second carries out the choice.
        NyCheckBox& box = AddChoice(
            panel, channelModes, ChannelModeDescription(mode),
            [=, this] { return plugin.ChannelModeInUse() == mode; },
            [=, this] { plugin.SetChannelMode(mode); });
        box.SetEnabled(mode != ChannelMode::Surround || offersSurround);
    }
    if (offersSurround) {
        panel.AddLayout<NyLayoutTop>().Add(panel.Add<NyButton>("SurroundSettings",
            NyContentHandle::FromString("Surround settings"), this, &SettingsWindow::ShowSurroundSettings));
    }
}

void SettingsWindow::AddAutomationProtection(NyControl& panel)
{
    // Refers to the plug-in's own value, so a choice takes hold there directly and no copy needs
    // to be written back.
    NyRelaxed<int>& chosen = plugin.MaxLFOBlockSize();
    for (const auto& protection : automationProtections) {
        const int size = protection.blockSize;
        // A button is on only if the size matches exactly. With a size of 64, which is not in the
        // table, none of them would be on.
        AddChoice(
            panel, protections,
            FormatText("<p><b>{0}</b><p>{1}", NyString::FromCString(protection.title),
                NyString::FromCString(protection.description)),
            [&chosen, size] { return chosen == size; }, [&chosen, size] { chosen = size; });
    }
}

void SettingsWindow::ShowSurroundSettings()
{
    // A temporary is enough, because ShowModal returns only after the window is closed.
    SurroundSettingsWindow(plugin).ShowModal(this);
}
