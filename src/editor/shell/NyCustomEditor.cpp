/*
 * Builds the product's editor and keeps it in step with the plug-in. The constructor subscribes to
 * the plug-in and to the global track list, then builds the contents; a change of mode builds them
 * again, so CreateEditorContents must cope with leftovers of an earlier round. Changes travel to
 * the host through ReportChanges, on the timer and on hiding, measured against the state last
 * remembered. In the other direction, SettingsChangedEvent refreshes the caption and the
 * parameters.
 */
#include "editor/shell/NyCustomEditor.h"

#include "controls/menus/NyMenu.h"
#include "controls/messages/NyMessageDialogWindow.h"
#include "dialogs/presets/OnlineExchange.h"
#include "dialogs/presets/PresetButtons.h"
#include "editor/NyPluginParameters.h"
#include "editor/shell/ChannelModeDescription.h"
#include "editor/shell/ControllerEditor.h"
#include "editor/shell/MainMenu.h"
#include "editor/shell/NySlotStrip.h"
#include "editor/shell/SettingsWindow.h"
#include "editor/shell/StyleFile.h"
#include "gui/NyCaptionButton.h"
#include "gui/layouts/NyLayoutSide.h"
#include "io/NyModule.h"

namespace {

constexpr char BypassHelp[] =
    "<name>Bypass button</name> leads the audio around this instance, which then measures nothing new.";
constexpr char PanicHelp[] =
    "<name>! button</name> resets the plugin state. You can use it to force to plugin to rereport latency to "
    "the host and to avoid any audio problems."
    "<p>Some settings, such as a look-ahead, change the latency, and not every host follows such a change "
    "while it plays. When you have finished tweaking, press the button and the plugin reports its latency "
    "again."
    "<p>It also helps when another plugin has sent an extreme signal into this one. That can drive the "
    "filters to very high values, from which they take long to return. The button clears them, and "
    "processing starts from silence.";

constexpr int PanicWidth = 16;
constexpr int ChannelModeWidth = 36; // the caption keeps still when the name changes

// The host hears of what the user changes.
class PluginParametersExt final : public NyPluginParameters {
public:
    PluginParametersExt(NyControl* parent, NyAudioEffectPluginToAudioPluginAdapter& ofPlugin)
        : NyPluginParameters(parent, "MainPluginParameters", false, true)
        , plugin(ofPlugin)
    {
        textLock = &plugin.editorLock;
        SetParameters(&plugin.GetEffectHost());
        // Paired with the nullptr in the destructor: the contents can be rebuilt while the plug-in
        // lives on, and it must not be left with a panel that has gone. An old panel has to be
        // destroyed before a new one registers, or its destructor would clear the new one.
        plugin.SetParameterPanel(this);
        plugin.SettingsChangedEvent.Connect(this, &NyPluginParameters::Actualise);
    }
    ~PluginParametersExt() override { plugin.SetParameterPanel(nullptr); }

private:
    void OnParameterChanged(int index) override { plugin.SendEffectParameter(index); }

    NyAudioEffectPluginToAudioPluginAdapter& plugin;
};

NyString LoadHelp(const NyString& document)
{
    return NyModule::Get().LoadDocumentation(document);
}

} // namespace

NyCustomEditor::NyCustomEditor(NyVeltraneAudioEffectPlugin& ofPlugin)
    : NyEditor(ofPlugin, DefaultSize)
    , plugin(ofPlugin)
    , mode(PluginConfiguration::GetEditorMode(Mode::Knobs))
{
    // Both handlers are connected before the caption exists. UpdateChannelModeText allows for that
    // by testing the button for null.
    plugin.SettingsChangedEvent.Connect(this, &NyCustomEditor::OnSettingsChanged);
    NyTrackList::Global().changedEvent.Connect(this, &NyCustomEditor::OnTracksChanged);
    Build();
}

NyCustomEditor::~NyCustomEditor()
{
    // Done here while the object is still whole. In the base class's destructor the OnHide of this
    // class could no longer be reached, and with it the last report to the host and the closing of
    // the controller editor.
    Hide();
}

bool NyCustomEditor::Attach(std::uintptr_t hostWindow)
{
    const bool isShown = NyEditor::Attach(hostWindow);
    // The result is dropped: this call merely sets the starting point for ReportChanges, so that
    // what changed before the window opened is not reported as a change made in it.
    plugin.RememberState();
    return isShown;
}

// A failure is shown first, since rebuilding ends every dialog.
void NyCustomEditor::SetMode(Mode newMode)
{
    mode = newMode;
    // The mode is set before this, and a failure to store it is shown without stopping the change:
    // this editor is still rebuilt in the new mode.
    ShowingFailure(*this, [this] { PluginConfiguration::SetEditorMode(mode); });
    RecreateEditorContents();
}

void NyCustomEditor::OnEditStyle()
{
    GetStyle().Configure(this);
    // The size is read after the configuring, because the style also governs the size. Saving
    // comes last, so if it throws, the plug-in already knows the new size.
    plugin.ChangeEditorSize(GetSize());
    StyleFile::Save(GetStyle());
}

void NyCustomEditor::ShowSettingsWindow()
{
    // Made anew for each showing, so it starts from the settings as they are now. The assignment
    // destroys the window of an earlier call.
    settingsWindow = std::make_unique<SettingsWindow>(plugin);
    settingsWindow->Show(this);
}

// Unlike other windows of the editor, it leaves the editor usable.
void NyCustomEditor::ShowControllerEditor(int controller, bool learns)
{
    controllerEditor = std::make_unique<ControllerEditor>(plugin, controller, learns);
    controllerEditor->SetOwner(this);
    // Activated only if showing it succeeded.
    if (controllerEditor->ShowWindow())
        controllerEditor->ActivateWindow();
}

void NyCustomEditor::CloseControllerEditor()
{
    // The window is not destroyed directly but through CallOutsideHandlers, since this is called
    // from a handler such as OnHide. Two requests in a row do no harm, because resetting an empty
    // pointer does nothing.
    if (controllerEditor)
        CallOutsideHandlers([this] { controllerEditor.reset(); });
}

void NyCustomEditor::UpdateOnlineExchange()
{
    const bool isOn = PluginConfiguration::OnlinePresetExchange.IsOn();
    // An empty address is how the presets know that the exchange is off. The settings window reads
    // the state of its box from the same field.
    plugin.presets.exchangeAddress = isOn ? GetPresetExchangeAddress() : NyString();
}

void NyCustomEditor::CreateEditorContents()
{
    // On a rebuild this would still point to the button of the old caption. It stays null until
    // CreateCaption has made the new one, and UpdateChannelModeText does nothing meanwhile.
    channelModeButton = nullptr;
    plugin.SetEditorMode(mode);
    GuardEntrance("OnlinePresetExchange", [] { PluginConfiguration::OnlinePresetExchange.WriteIfMissing(); });
    UpdateOnlineExchange();
    SetHelp(LoadHelp(plugin.name));
    CreateCaption();

    NyLayout& bottom = AddLayout<NyLayoutBottom>();
    NyControl& userControls = Add<NyContainer>("UserControls");
    AddLayout<NyLayoutTop>().Add(userControls);
    userControls.SetVisible(false); // whoever adds a control shows it: empty, it would leave a gap

    NyControl& container = Add<NyContainer>("PluginParametersContainer");
    SetClientControl(&container);
    container.SetClientControl(&container.Add<PluginParametersExt>(plugin));

    bottom.Add(Add<NySlotStrip>(plugin));
}

void NyCustomEditor::CreateCaption()
{
    SetCaption(plugin.name, NyCaptionType::Normal);
    // Replaces the plain name by one with the version behind it: "Abc" at version 1.2 reads "Abc
    // (1.2)", the brackets in normal type.
    SetCaptionContent(NyContentHandle::FromSTMLText(
        FormatText("<p singleline=1>{0} <normal>({1})", plugin.name, plugin.VersionText)));

    NyCaptionButton& presets = AddPresetButtons(plugin.presets, *this);
    // The help that came with the button is replaced only if a document was found; an empty one
    // would wipe it out.
    if (const NyString help = LoadHelp("FPresets"); !help.IsEmpty())
        presets.help = help;

    NyCaptionButton& bypass = AddTextButton("Bypass", Translate("Bypass"), Translate(BypassHelp));
    bypass.switchable = true;
    // The button works on the plug-in's own flag through this pointer, so there is no second copy
    // to keep equal. When the flag changes elsewhere, a repaint is enough.
    bypass.switched = &plugin.isBypassed;
    // Without a host adapter the flag still changes, but there is nobody to tell.
    bypass.ClickEvent.Connect(this, [this] {
        if (plugin.hostAdapter)
            plugin.hostAdapter->SendBypassAutomation(plugin.isBypassed);
    });

    NyCaptionButton& panic = AddTextButton("Panic", "!", Translate(PanicHelp));
    panic.content.Edit().font = NyStdFont::Bold;
    panic.minClientSize.x = PanicWidth;
    panic.ClickEvent.Connect(this, [this] {
        plugin.InitProcessing();
        plugin.GetEffect().Signal(); // so that its window begins anew, too
    });

    // Starts without a text. UpdateChannelModeText, called below, fills in the name, and for that
    // the pointer must already be set.
    channelModeButton = &AddTextButton("ChannelMode", {}, LoadHelp("FChannelMode"));
    channelModeButton->minClientSize.x = ChannelModeWidth;
    channelModeButton->ClickEvent.Connect(this, &NyCustomEditor::ShowChannelModeMenu);
    UpdateChannelModeText();

    NyCaptionButton& settings = AddTextButton("settings", Translate("Settings"), LoadHelp("FPluginSettings"));
    settings.separated = true;
    settings.ClickEvent.Connect(this, &NyCustomEditor::ShowMainMenu);
}

NyCaptionButton& NyCustomEditor::AddTextButton(const NyString& id, const NyString& text, const NyString& help)
{
    NyCaptionButton& button =
        AddCaptionButton(std::make_unique<NyCaptionButton>(id, NyContentHandle::FromString(text)));
    button.help = help;
    return button;
}

void NyCustomEditor::ProcessUpdate()
{
    plugin.GetEffect().ProcessUpdate();
}

void NyCustomEditor::OnTimer()
{
    ReportChanges();
    NyEditor::OnTimer();
}

void NyCustomEditor::OnHide()
{
    // Catches what has changed since the last tick of the timer, before the window goes.
    ReportChanges();
    CloseControllerEditor();
    NyEditor::OnHide();
}

void NyCustomEditor::ReportChanges()
{
    // The order of the two tests matters: RememberState runs even without an adapter, so the
    // remembered state moves on. Swapped, old changes would pile up and be reported once an
    // adapter appears.
    if (plugin.RememberState() && plugin.hostAdapter)
        plugin.hostAdapter->ReportChange();
}

void NyCustomEditor::OnSettingsChanged()
{
    UpdateChannelModeText();
    Invalidate(); // for the bypass
}

// The looks of another track lie in its own state, and it may have no window that would tell the host.
void NyCustomEditor::OnTracksChanged(const NyOnItemParams<NyTrackList::Change>& changed)
{
    // Told directly and not through ReportChanges: this plug-in's own state need not have changed,
    // so a comparison could find nothing to report.
    if (changed.item == NyTrackList::Change::Looks && plugin.IsEditorOpen() && plugin.hostAdapter)
        plugin.hostAdapter->ReportChange();
}

void NyCustomEditor::UpdateChannelModeText()
{
    const NyString name = GetIdentifier(plugin.ChannelModeInUse());
    // An unchanged name ends it here, so that a change of other settings does not cause a new
    // layout. The null test must come first, as the second test uses the button.
    if (!channelModeButton || channelModeButton->content->GetText() == name)
        return;
    channelModeButton->content = NyContentHandle::FromString(name);
    Relayout();
}

void NyCustomEditor::ShowChannelModeMenu()
{
    // The member is a pointer to NyControl, which is too general for adding items, so a NyMenu
    // reference is kept before ownership moves into it.
    auto made = std::make_unique<NyMenu>(this, "ChannelModeMenu");
    NyMenu& menu = *made;
    channelModeMenu = std::move(made);

    const bool hasSurround = PluginConfiguration::Surround.IsOn();
    // The index serves as the mode and as the number of the item. This relies on the modes
    // counting up from 0 without gaps, in the order of their identifiers.
    for (int i = 0; i < std::ssize(NyIdentifiersOf<ChannelMode>); ++i) {
        const auto offered = static_cast<ChannelMode>(i);
        NyMenuItem& item = menu.AddItem(NyContentHandle::FromSTMLText(ChannelModeDescription(offered)), i);
        // Surround stays in the list while it is switched off, but cannot be chosen.
        item.enabled = offered != ChannelMode::Surround || hasSurround;
        item.OnChosen.Connect(this, [this, offered] { plugin.SetChannelMode(offered); });
    }
    menu.Show();
}

void NyCustomEditor::ShowMainMenu()
{
    // Covers failures in making and showing the menu. The entries' actions run later and are
    // guarded one by one in MainMenu::AddEntry.
    ShowingFailure(*this, [this] {
        mainMenu = std::make_unique<MainMenu>(*this);
        mainMenu->Show();
    });
}
