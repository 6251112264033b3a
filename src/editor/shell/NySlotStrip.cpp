/*
 * Puts a selector of eight slots and three buttons in one row. The plug-in holds the current slot:
 * the selector and the A/B button ask it to switch, and the selector takes its display back from
 * the plug-in whenever the settings change. Copying and pasting pass the settings through the
 * clipboard as an XML document, under one format name that both sides must share.
 */
#include "editor/shell/NySlotStrip.h"

#include "controls/buttons/NyButton.h"
#include "controls/values/NySelector.h"
#include "gui/Clipboard.h"
#include "gui/layouts/NyLayoutSide.h"
#include "io/NyModule.h"
#include "plugin/shell/NyVeltraneAudioEffectPlugin.h"
#include "values/NyValueList.h"

namespace {

constexpr char ABHelp[] =
    "<name>A/B button</name> switches between this and previous preset. You can do the same thing by "
    "clicking on particular preset, but this makes it easier letting you close your eyes and listen, hence "
    "avoiding prejudice.";
constexpr char CopyHelp[] =
    "<name><img icon=clipboardcopy> button</name> copies current settings to clipboard. "
    "Other presets and upsampling settings are not copied.";
constexpr char PasteHelp[] =
    "<name><img icon=clipboardpaste> button</name> pastes settings from clipboard into current preset. "
    "This includes the name and color of the instance.";

constexpr char SettingsName[] = "NyAudioPluginSettings"; // of the clipboard's format and of the document

} // namespace

NySlotStrip::NySlotStrip(NyControl* parent, NyVeltraneAudioEffectPlugin& ofPlugin)
    : NyContainer(parent, "container")
    , plugin(ofPlugin)
{
    NyLayout& row = AddLayout<NyLayoutTop>();

    // The position of a letter is the number of its slot, A being 0 and H being 7. OnABButton
    // counts the same way, so the order of the letters must not change.
    NySelector& selector = Add<NySelector>("presets",
        std::make_unique<NyValueList>(
            plugin.GetCurrentSlot(), NyStringList{"A", "B", "C", "D", "E", "F", "G", "H"}));
    selector.SetFont(NyStdFont::Bold);
    selector.SetHelp(NyModule::Get().LoadDocumentation("FAHPresets"));
    selector.NotifyEvent.Connect(this, [this, &selector] { plugin.SelectSlot(selector.GetSelected()); });
    // The way back: the slot can change without the selector, for instance by the A/B button, so
    // the display is read from the plug-in. The captured selector is a child of this strip, so it
    // is there as long as the strip is.
    plugin.SettingsChangedEvent.Connect(
        this, [this, &selector] { selector.SetSelected(plugin.GetCurrentSlot()); });
    row.Add(selector);

    // Help texts are handed over untranslated and are translated in here.
    const auto addButton = [&](const NyString& id, const NyContentHandle& shown, const NyString& help,
                               void (NySlotStrip::*handler)()) {
        NyButton& button = Add<NyButton>(id, shown, this, handler);
        button.placing.ratio.x = 0;
        button.SetHelp(Translate(help));
        row.Add(button);
    };
    addButton("AH", NyContentHandle::FromString("A/B"), ABHelp, &NySlotStrip::OnABButton);
    addButton(
        "copy", NyContentHandle::FromStdIcon(NyStdIcon::ClipboardCopy), CopyHelp, &NySlotStrip::CopySettings);
    addButton("paste", NyContentHandle::FromStdIcon(NyStdIcon::ClipboardPaste), PasteHelp,
        &NySlotStrip::PasteSettings);
}

void NySlotStrip::OnABButton()
{
    constexpr int SlotA = 0;
    constexpr int SlotB = 1;
    int other = plugin.GetPreviousSlot();
    // Without a previous slot, A and B are compared: from A (0) it goes to B (1), from B to A, and
    // from another slot such as D (3) to B.
    if (other == NyVeltraneAudioEffectPlugin::NoSlot)
        other = plugin.GetCurrentSlot() == SlotB ? SlotA : SlotB;
    plugin.SelectSlot(other);
}

void NySlotStrip::CopySettings()
{
    GuardEntrance("CopySettings", [this] {
        NyXmlItem settings(SettingsName);
        plugin.CopySettingsTo(settings);
        // The clipboard is written last, so if gathering the settings throws, its old content
        // remains.
        CopyToClipboard(RegisterClipboardFormatName(SettingsName), settings);
    });
}

// When the clipboard holds something else, nothing happens.
void NySlotStrip::PasteSettings()
{
    GuardEntrance("PasteSettings", [this] {
        NyXmlItem settings;
        // The settings are loaded only if a whole document was read. Anything less leaves the
        // current slot untouched.
        if (PasteFromClipboard(RegisterClipboardFormatName(SettingsName), settings)
            == NyXmlItem::WholeDocument)
            plugin.LoadPreset(settings, this);
    });
}
