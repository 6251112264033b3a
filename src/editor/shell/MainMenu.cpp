/*
 * Fills the main menu once, while it is being made, in four groups divided by separators. An entry
 * joins a title, a description and an icon to an action that takes the editor; AddEntry wires the
 * action so that it runs on the editor and needs nothing of the menu. Ticks, enabled states and
 * the entry for the default size are settled during the filling, so a later change shows up in the
 * next menu. Actions call the editor or its plug-in, or work on a copied MakerContact.
 */
#include "editor/shell/MainMenu.h"

#include "controls/messages/NyMessageDialogWindow.h"
#include "editor/shell/ControllerEditor.h"
#include "editor/shell/MakerContact.h"
#include "editor/shell/NyCustomEditor.h"
#include "editor/shell/StyleFile.h"
#include "richtext/NySTML.h"

namespace {

constexpr char ResetQuestion[] = "Are you sure you want to reset the default editor size and style?";
constexpr char ResetNotice[] =
    "Default editor size and style has successfuly been reverted to original settings. "
    "Please restart your host for the changes to take effect.";
constexpr char ModeDescription[] =
    "Changes the editor mode for all instances of the plugin, the change may need restart of your host.";

void ShowMIDISettings(NyCustomEditor& editor)
{
    editor.ShowControllerEditor(ControllerEditor::NoController, false);
}

void SetDefaultSize(NyCustomEditor& editor)
{
    editor.StoreEditorSizeAsDefault();
    ShowInformationMessage(Translate("Default editor size has successfuly been set."), &editor);
}

void ResetSizeAndStyle(NyCustomEditor& editor)
{
    // With confirmations switched off the reset goes ahead without a question. Answering no leaves
    // both the stored size and the style file as they were.
    if (PluginConfiguration::Confirmations.IsOn()
        && !ShowQuestionMessage(Translate(ResetQuestion), &editor, false))
        return;
    editor.ResetDefaultSize();
    StyleFile::Delete();
    // Comes last on purpose: if one of the two steps above throws, the handler made in AddEntry
    // shows that failure and this notice does not appear.
    ShowInformationMessage(Translate(ResetNotice), &editor);
}

void SetDefaultSettings(NyCustomEditor& editor)
{
    editor.GetPlugin().SetDefaultSettingsToCurrent();
    ShowInformationMessage(Translate("Default settings have successfuly been set."), &editor);
}

// The text names the address at its {0}.
NyString DescribeAddress(const NyString& text, const NyString& address, const NyString& textWithoutAddress)
{
    // The text is translated before the address goes in, so the lookup sees the text with its {0}.
    // An empty address would leave a gap in that sentence, hence the separate wording.
    return address.IsEmpty() ? Translate(textWithoutAddress)
                             : FormatText(Translate(text), EscapeSTML(address));
}

} // namespace

MainMenu::MainMenu(NyCustomEditor& ofEditor)
    : NyMenu(&ofEditor, "MixerModeMenu")
    , editor(ofEditor)
{
    // The order of these calls is the order of the entries. They read the editor member, so they
    // have to come after it is set.
    AddWindows();
    AddSeparator();
    AddDefaults();
    AddSeparator();
    AddEditorModes();
    AddSeparator();
    AddMaker();
}

void MainMenu::AddWindows()
{
    AddEntry(Translate("Settings"),
        Translate("Displays plugin processing settings defining mostly audio quality and performance."),
        NyStdIcon::Process, &NyCustomEditor::ShowSettingsWindow);
    AddEntry(Translate("MIDI settings"), Translate("Displays a setup for external MIDI controllers."),
        NyStdIcon::Process, ShowMIDISettings);
    AddEntry(Translate("Style"),
        Translate("Shows a style configuration, which defines appearance and size of the plugin."),
        NyStdIcon::Eye, &NyCustomEditor::OnEditStyle);
}

void MainMenu::AddDefaults()
{
    // An editor of fixed size has no size of its own to store, so the entry is left out and not
    // merely disabled.
    if (editor.IsResizable()) {
        AddEntry(Translate("Set default editor size"),
            Translate("Sets current size of the GUI as default for all new instances of this plugin."),
            NyStdIcon::Process, SetDefaultSize);
    }
    AddEntry(Translate("Reset default editor size and style"),
        Translate("Reverts to original style and default size of the GUI."), NyStdIcon::Process,
        ResetSizeAndStyle);
    AddEntry(Translate("Set default settings"),
        Translate("Sets current settings as defaults which will be used everytime the plugin is open."),
        NyStdIcon::Process, SetDefaultSettings);
}

void MainMenu::AddEditorModes()
{
    using enum NyCustomEditor::Mode;
    for (const NyCustomEditor::Mode mode : {Sliders, Knobs, Buttons}) {
        // The tick compares with the mode in force while the menu is made. The mode is captured by
        // value, because the action runs long after the loop has ended.
        AddEntry(GetIdentifier(mode), Translate(ModeDescription),
            mode == editor.GetMode() ? NyStdIcon::CheckBoxOn : NyStdIcon::CheckBoxOff,
            [mode](NyCustomEditor& changed) { changed.SetMode(mode); });
    }
}

void MainMenu::AddMaker()
{
    // Filled in the order of the fields: owner, product, version. The maker is left to its
    // default, which reads the configuration.
    const MakerContact contact{editor, editor.GetPlugin().name, NyVeltraneAudioEffectPlugin::VersionText};
    // Titles are translated in here, but descriptions arrive translated, since some already have
    // an address filled in. The inner [=] copies the contact into the action; a reference would
    // dangle once this function returns.
    const auto add = [&](const NyString& title, const NyString& description, NyStdIcon icon, bool hasAddress,
                         void (MakerContact::*action)() const) {
        // An entry without its address stays visible but disabled. That keeps the precondition of
        // the contact's methods, which do not test the address again.
        AddEntry(Translate(title), description, icon, [=](NyCustomEditor&) { (contact.*action)(); }).enabled =
            hasAddress;
    };

    add("Check for updates", Translate("Checks Veltrane server for potential updates."), NyStdIcon::Process,
        contact.HasServer(), &MakerContact::CheckForUpdates);
    add("Home",
        DescribeAddress(
            "Opens {0} in your web browser.", contact.maker.webAddress, "Opens Veltrane web site."),
        NyStdIcon::Www, contact.HasWebSite(), &MakerContact::OpenProductPage);
    add("Audio tutorials", Translate("Opens Veltrane audio processing tutorials page."), NyStdIcon::Www,
        contact.HasWebSite(), &MakerContact::OpenTutorials);
    add("Contact support", Translate("Lets you write a message to Veltrane."), NyStdIcon::Pencil,
        contact.HasServer(), &MakerContact::ShowContactForm);
    add("Mail support",
        DescribeAddress("Starts a mail to {0} in your mail client.", contact.maker.mailAddress,
            "Starts a mail to Veltrane in your mail client."),
        NyStdIcon::Mail, contact.HasMail(), &MakerContact::OpenMailSupport);
}

NyMenuItem& MainMenu::AddEntry(const NyString& title, const NyString& description, NyStdIcon icon,
    const std::function<void(NyCustomEditor&)>& action)
{
    NyMenuItem& item = AddItem(std::make_unique<NyMenuItem>(title, description, icon, 0));
    // The handler holds a copy of the action and a reference bound to the editor itself, and does
    // not capture this. It therefore does not depend on the menu still being there while the
    // action runs.
    item.OnChosen.Connect(
        &editor, [&owner = editor, action] { ShowingFailure(owner, [&] { action(owner); }); });
    return item;
}
