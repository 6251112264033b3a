/*
 * Edits a style in place: the colour buttons, the presets and a loaded definition write straight
 * into it, and ReloadStyle then loads it again and lays out its windows. The settings are saved
 * before any control exists, and cancelling applies them again, whichever way the style was
 * changed. The public constructor arranges the plain window, while a derived one starts from the
 * protected constructor and calls the same building methods in its own order.
 */
#include "dialogs/styles/NyBaseStyleConfiguration.h"

#include "controls/containers/AddLabeledControl.h"
#include "controls/messages/NyMessageDialogWindow.h"
#include "dialogs/colours/NyColorButton.h"
#include "dialogs/files/NyFileDialog.h"
#include "dialogs/presets/PresetButtons.h"
#include "gui/layouts/Layouts.h"
#include "gui/windows/NyWindows.h"
#include "io/streams/NyStdFileStream.h"
#include "raster/NyRasteriser.h"

namespace {

constexpr char ColorHelp[] = "<name>Color button</name> shows a color editor to configure particular color.";
constexpr char LoadHelp[] = "<name>Load definition button</name> loads style resource from a file.";
constexpr char SaveHelp[] = "<name>Save definition button</name> saves current style resource into a file.";
constexpr char OkHelp[] = "<name><img icon=ok> button</name> accepts the settings and closes the window.";
constexpr char CancelHelp[] = "<name><img icon=cancel> button</name> cancels any changes.";

// Indexed like the main colours of the style. With fewer names than MainColorCount the rest would
// be null pointers, so a new colour needs a name here.
constexpr const char* ColorNames[MainColorCount] = {
    "General control background",
    "Control title background",
    "Background of editors",
    "Highlight of selectors",
};

// Display, storing and loading share this key, so presets already stored depend on its form. Index
// 2 gives "value2".
NyString GetPresetKey(int colorIndex)
{
    return FormatText("value{0}", colorIndex);
}

// Nothing when the user gives up.
std::optional<NyString> AskForDefinitionFile(NyControl& owner, NyFileDialog::Mode mode, const NyString& title)
{
    NyFileDialog dialog("BaseStyleLoadDialog", mode, Translate(title),
        {NyFileFilter{Translate("Style definition files"), {NyBaseStyle::DefinitionExtension}}});
    return dialog.ShowModal(&owner) == NyModalValue::Ok ? std::optional(dialog.GetFilePath()) : std::nullopt;
}

} // namespace

// Both kinds of window pass through here. No controls are added, so a derived constructor can
// still choose where they go.
NyBaseStyleConfiguration::NyBaseStyleConfiguration(NyControl* owner, NyBaseStyle& configured, WindowOnly)
    : NyWindow(owner, "NyBaseStyleConfiguration", Translate("Style configuration"), NyCaptionType::Small)
    , style(configured)
{
    saving.saveSubControlState = false;
    // Must precede every control that can change the style, since OnCancel returns to exactly this
    // state.
    style.SaveSettings(settingsAtOpening);
    presets.PresetLoadedEvent.RelayTo(NotifyEvent);
}

NyBaseStyleConfiguration::NyBaseStyleConfiguration(NyControl* owner, NyBaseStyle& configured)
    : NyBaseStyleConfiguration(owner, configured, WindowOnly{})
{
    AddColors(*this);

    auto& row = AddLayout<NyLayoutHorizontal>();
    AddButton(row, "loaddef", NyContentHandle::FromString("Load definition"), LoadHelp)
        .ClickEvent.Connect(this, &NyBaseStyleConfiguration::OnLoadDefinition);
    AddButton(row, "savedef", NyContentHandle::FromString("Save definition"), SaveHelp)
        .ClickEvent.Connect(this, &NyBaseStyleConfiguration::OnSaveDefinition);
    AddOkCancel(row);
}

void NyBaseStyleConfiguration::AddColors(NyControl& panel)
{
    AddPresetButtons(presets, panel);
    panel.AddLayout<NyLayoutGrid>(4);
    for (int i = 0; i < MainColorCount; ++i) {
        // The button gets the address of the colour inside the style, not a copy. The array must
        // therefore stay in place as long as the window exists.
        auto& button =
            panel.Add<NyColorSelectButton>(FormatText("maincoloreditor{0}", i), &style.GetMainColors()[i]);
        button.SetCaption(FormatText(Translate("Main color {0}"), i), NyCaptionType::Normal);
        button.geometry.minClientSize.y = 32;
        button.saving.enableSaveState = false;
        button.SetHelp(Translate(ColorHelp));
        button.NotifyEvent.Connect(this, &NyBaseStyleConfiguration::OnColorChanged);
        const NyString name = Translate(NyString::FromConstant(ColorNames[i]));
        AddLabeledControl(panel, NyContentHandle::FromString(name), button);
    }
}

void NyBaseStyleConfiguration::AddOkCancel(NyLayout& row)
{
    // Needs no click handler: the changes are in the style by now, so it is enough to end the
    // window with Ok.
    NyButton& ok = AddButton(row, "ok", NyContentHandle::FromStdIcon(NyStdIcon::Ok), OkHelp);
    ok.modalValue = NyModalValue::Ok;
    NyButton& cancel = AddButton(row, "cancel", NyContentHandle::FromStdIcon(NyStdIcon::Cancel), CancelHelp);
    cancel.ClickEvent.Connect(this, &NyBaseStyleConfiguration::OnCancel);
    ok.placing.ratio.y = cancel.placing.ratio.y = 0;
}

// The button becomes a child of the window and the row merely arranges it, so the returned
// reference does not depend on the row.
NyButton& NyBaseStyleConfiguration::AddButton(
    NyLayout& row, const NyString& id, const NyContentHandle& content, const NyString& help)
{
    auto& button = Add<NyButton>(id, content);
    button.SetHelp(Translate(help));
    row.Add(button);
    return button;
}

// Every change ends here, after the style has received its new values. Loading comes before the
// new layout, so that the windows are measured with what was loaded. An exception from Load leaves
// both the flag and the layout as they were.
void NyBaseStyleConfiguration::ReloadStyle()
{
    style.Load(style.GetWindows());
    changed = true;
    NyWindows::Get().RelayoutWindowsOfStyle(&style);
}

// The button has written its colour into the style already.
void NyBaseStyleConfiguration::OnColorChanged()
{
    // Stored before the style is loaded anew, so that the reload works with the new colours.
    style.StoreMainColors();
    ReloadStyle();
}

void NyBaseStyleConfiguration::OnCancel()
{
    // A virtual call, so a derived window decides how its own settings are taken back. The reload
    // makes HasChanged true even if the user had changed nothing.
    ApplySettings(settingsAtOpening);
    ReloadStyle();
    EndModal(NyModalValue::Cancel);
}

void NyBaseStyleConfiguration::OnLoadDefinition()
{
    const auto path = AskForDefinitionFile(*this, NyFileDialog::Mode::Open, "Load style definition");
    // Giving up in the file dialog leaves the style untouched and causes no reload.
    if (!path)
        return;
    try {
        // Opening, reading and reloading share one handler, so a failure in any of them ends in
        // the same message and the window stays open.
        NyStdFileStream file(*path, NyStdFileStream::OpenRead);
        style.LoadDefinition(file);
        ReloadStyle();
    } catch (const NyException&) {
        ShowErrorMessage(Translate("Error loading specified style definition."), this);
    }
}

// Writes the style as it is now, with the changes made in this window so far. Cancelling
// afterwards restores the style but not the file.
void NyBaseStyleConfiguration::OnSaveDefinition()
{
    const auto path = AskForDefinitionFile(*this, NyFileDialog::Mode::Save, "Save style definition");
    if (!path)
        return;
    try {
        NyStdFileStream file(*path, NyStdFileStream::OpenCreate);
        style.SaveDefinition(file);
        // Closed inside the try block, so that an exception on closing is reported too instead of
        // being left to the destructor.
        file.Close();
    } catch (const NyException&) {
        ShowErrorMessage(Translate("Error saving the style definition."), this);
    }
}

// Draws one square for each colour, side by side, and gives the label no text. At a scale of one
// the four cells of 24 make a strip of 96 by 24, and colour 2 starts at x = 48.
std::optional<PresetLabel> NyBaseStyleConfiguration::DisplayPreset(const NyXmlItem& preset, NyObject*)
{
    const NySize cell{ScaleX(24), ScaleY(24)};
    NyBitmap swatches({MainColorCount * cell.x, cell.y});
    for (int i = 0; i < MainColorCount; ++i) {
        const NyColor color = NyColor::Parse(preset.GetAttribute(GetPresetKey(i), {}));
        NyRasteriser(swatches).FillRectangle(RectAt({i * cell.x, 0}, cell), color, NyColorOp::Copy);
    }
    return PresetLabel{{}, std::move(swatches)};
}

bool NyBaseStyleConfiguration::StorePreset(NyXmlItem& preset, const PresetStoring&)
{
    for (int i = 0; i < MainColorCount; ++i)
        preset.SetAttribute(GetPresetKey(i), style.GetMainColors()[i].ToHexString());
    return true;
}

// Colours without an attribute keep their present value: a preset with just "value0" and "value2"
// leaves colours 1 and 3 alone.
bool NyBaseStyleConfiguration::LoadPreset(NyXmlItem& preset, NyObject*)
{
    for (int i = 0; i < MainColorCount; ++i) {
        if (preset.HasAttribute(GetPresetKey(i)))
            style.GetMainColors()[i] = NyColor::Parse(preset.GetAttribute());
    }
    // Called once after the loop, so that four new colours cost a single reload.
    OnColorChanged();
    return true;
}
