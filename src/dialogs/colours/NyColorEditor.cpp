/*
 * Keeps one colour in two forms, as channels and as hue, saturation and value, and shows it in
 * trackers, a picture and digits. A changed channel, a palette click or Enter in the digits goes
 * through Choose, which gets the components by way of the field; a changed component goes the
 * other way, into the channels. Both ways meet in TakeChannels, which writes the binding and
 * refreshes the trackers. The digits are written in a separate step, so that typing there is not
 * disturbed. SetColor itself posts no notification, while the handlers of user input do.
 */
#include "dialogs/colours/NyColorEditor.h"

#include "controls/containers/AddLabeledControl.h"
#include "controls/edits/NyEdit.h"
#include "controls/values/NyTracker.h"
#include "core/text/NyCharFilter.h"
#include "dialogs/colours/NyColorButton.h"
#include "dialogs/presets/PresetButtons.h"
#include "graphics/NyDrawer.h"
#include "gui/Clipboard.h"
#include "gui/NyCaptionButton.h"
#include "gui/layouts/Layouts.h"
#include "values/NyValueNumber.h"

namespace {

using Mode = NyColorEditorField::Mode;

constexpr int PaletteColumns = 8;
// Alpha comes first and is 0xFF throughout, so picking from the palette also makes the colour
// opaque. Sixteen entries in eight columns give two rows.
constexpr std::uint32_t Palette[] = {
    0xFF808080, 0xFFFF0000, 0xFFFFFF00, 0xFF00FF00, 0xFF00FFFF, 0xFF0000FF, 0xFFFF00FF, 0xFFFFFFFF, //
    0xFF000000, 0xFF800000, 0xFF808000, 0xFF008000, 0xFF008080, 0xFF000080, 0xFF800080, 0xFF404040, //
};

NyClipboardFormat GetClipboardFormat()
{
    return RegisterClipboardFormatName("VeltraneColor");
}

NyContentHandle MakeLabel(const NyString& name)
{
    return NyContentHandle::FromString(Translate(name));
}

// Six or eight digits, also as others write them: "#3366CC" or "0x3366CC".
std::optional<NyColor> ReadDigits(NyString typed)
{
    typed.RemoveBlanks();
    // Each prefix is taken off at most once and in this order, so "#0x3366CC" loses both, while
    // "0x#3366CC" keeps its "#" and is refused.
    for (const NyString& prefix : NyStringList{"#", "0x"}) {
        if (typed.FindNoCase(prefix) == 0)
            typed.Delete(0, prefix.Length());
    }
    // Filtering a copy and comparing finds stray characters: "12G456" shrinks to "12456", differs
    // from what was typed, and is refused rather than read as something else.
    NyString digits = typed;
    digits.KeepFiltered(NyCharFilter::IntegerHexaFilter);
    if (digits != typed || (digits.Length() != 6 && digits.Length() != 8))
        return {};
    return NyColor::Parse(digits);
}

} // namespace

NyColorEditor::NyColorEditor(NyControl* parent, const NyString& id, NyValueBinding<NyColor> edited)
    : NyPanel(parent, id)
    , buttonRow(AddLayout<NyLayoutBottom>())
{
    // LoadState tests this flag before it takes a colour.
    saving.saveSubControlState = false;
    // The order counts from here on. The component rows ask the field for its mode, the rows go
    // into the grid added before them, and BindColor at the end reaches the field, the trackers
    // and the digits, so those must exist by then.
    AddCaptionButtons();
    AddPalette();
    AddField();

    AddLayout<NyLayoutGrid>(2);
    AddChannelRow("Red", channels.red, &NyColorEditor::OnChannelChanged);
    AddChannelRow("Green", channels.green, &NyColorEditor::OnChannelChanged);
    AddChannelRow("Blue", channels.blue, &NyColorEditor::OnChannelChanged);
    AddChannelRow("Alpha", channels.alpha, &NyColorEditor::OnAlphaChanged);
    AddComponentRow("Hue", components.hue, Mode::Hue);
    AddComponentRow("Saturation", components.saturation, Mode::Saturation);
    AddComponentRow("Value", components.value, Mode::Value);
    AddHexRow();

    // The field keeps its earlier hue for a grey, and its earlier saturation for black. Handing it
    // the starting components first means that an editor bound to black begins with saturation
    // 255, not with the field's own 128.
    field->SetHSV(components);
    BindColor(std::move(edited));
}

void NyColorEditor::AddCaptionButtons()
{
    const auto addButton = [this](const NyString& name, NyStdIcon icon, Handler onClick) {
        AddCaptionButton(std::make_unique<NyCaptionButton>(name, NyContentHandle::FromStdIcon(icon)))
            .ClickEvent.Connect(this, onClick);
    };
    SetCaptionButtons(GetCaptionButtons() & ~NyCaptionButtons::Help);
    addButton("copy", NyStdIcon::ClipboardCopy, &NyColorEditor::OnCopy);
    addButton("paste", NyStdIcon::ClipboardPaste, &NyColorEditor::OnPaste);
    AddRandomButton(presets, *this);
    AddPresetButtons(presets, *this);
    // LoadPreset sets the colour without posting, so this relay is what tells listeners of a
    // loaded preset.
    presets.PresetLoadedEvent.RelayTo(NotifyEvent);
}

void NyColorEditor::AddPalette()
{
    auto& grid = AddLayout<NyLayoutGrid>(PaletteColumns);
    for (const std::uint32_t argb : Palette) {
        auto& button = Add<NyColorButton>(NyString(), NyColor::FromARGB(argb));
        // The captured reference stands for the button itself, not for a variable of the loop, so
        // it stays good after the loop has ended.
        button.ClickEvent.Connect(this, [this, &button] { Choose(button.GetColor()); });
        grid.Add(button);
    }
}

void NyColorEditor::AddField()
{
    field = &Add<NyColorEditorField>("field");
    field->NotifyEvent.Connect(this, &NyColorEditor::OnFieldChanged);
    AddLayout<NyLayoutLeft>().Add(*field);
}

void NyColorEditor::AddChannelRow(const NyString& name, std::uint8_t& channel, Handler onChange)
{
    GetFormLayout(*this).Add(Add<NyStatic>(name + "label", MakeLabel(name)));
    AddTracker(name, channel, onChange);
}

void NyColorEditor::AddComponentRow(const NyString& name, std::uint8_t& component, Mode mode)
{
    // The check box doubles as the row's label, and starts checked if the field is already in this
    // mode.
    auto& box =
        modeBoxes.Add(Add<NyCheckBox>(name + "label", MakeLabel(name), int{field->GetMode() == mode}));
    box.placing.ratio.x = 0;
    box.NotifyEvent.Connect(this, &NyColorEditor::OnModeChanged);
    // Filed under the number of its mode, so that OnModeChanged can turn the selected box back
    // into a mode.
    boxOfMode[static_cast<int>(mode)] = &box;
    GetFormLayout(*this).Add(box);
    AddTracker(name, component, &NyColorEditor::OnHSVChanged);
}

void NyColorEditor::AddTracker(const NyString& name, std::uint8_t& level, Handler onChange)
{
    // The tracker edits the member in place through this pointer. By the time its handler runs,
    // the channel or component already has the new level, which is why the handlers take no
    // argument. The members must therefore be assigned to, never replaced by others.
    auto value = std::make_unique<NyValueNumber<int>>(&level, 0, 255);
    value->defaultValue = 128;
    auto& tracker = Add<NyTracker>(name, std::move(value));
    tracker.geometry.minClientSize.x = 64;
    tracker.helping.useParentHelp = true;
    tracker.NotifyEvent.Connect(this, onChange);
    GetFormLayout(*this).Add(tracker);
    trackers.Append(&tracker);
}

void NyColorEditor::AddHexRow()
{
    hexEdit = &Add<NyEdit>("hex");
    hexEdit->geometry.minClientSize.x = 160; // so the trackers above have room for their numbers
    hexEdit->NotifyEvent.Connect(this, &NyColorEditor::OnDigitsTyped);
    // Enter also rewrites the digits in their full form. With "12" in the box, which is no colour,
    // it brings back the colour that was last written there.
    hexEdit->EnterEvent.Connect(this, [this] { Choose(GetTypedColor()); });
    AddLabeledControl(*this, MakeLabel("Hex"), *hexEdit);
}

void NyColorEditor::AddOkCancelButtons(bool areDefault)
{
    const auto addButton = [&](const NyString& id, NyStdIcon icon, NyModalValue value) -> NyButton& {
        auto& button = Add<NyButton>(id, NyContentHandle::FromStdIcon(icon));
        button.modalValue = value;
        if (areDefault)
            button.SetDefault();
        buttonRow.Add(button);
        return button;
    };
    // With the focus in the palette, Enter would throw away what was picked in the field.
    addButton("buttonok", NyStdIcon::Ok, NyModalValue::Ok).SetFocus();
    addButton("buttoncancel", NyStdIcon::Cancel, NyModalValue::Cancel);
}

// For changes made by code. Handlers that need listeners to hear of the change use Choose instead.
void NyColorEditor::SetColor(NyColor newColor)
{
    TakeColor(newColor);
    WriteDigits();
}

void NyColorEditor::BindColor(NyValueBinding<NyColor> edited)
{
    color = std::move(edited);
    // The value read from the new binding is also written back to it, through TakeChannels.
    SetColor(color.Get());
}

void NyColorEditor::TakeColor(NyColor newColor)
{
    channels = newColor;
    field->SetColor(newColor);
    // Read from the field and not from the colour, because the field fills in what a grey or black
    // leaves open. If the hue was 85 and the new colour is 0xFF808080, the saturation becomes 0
    // and the hue tracker stays at 85.
    components = field->GetHSV();
    TakeChannels();
}

// The channels become the colour, and all but the digits follows.
void NyColorEditor::TakeChannels()
{
    color.Set(channels);
    // The levels were changed behind the trackers' backs, so each has to read its own again.
    for (NyTracker* const tracker : trackers)
        tracker->Actualise();
    InvalidateRect(geometry.contentRect);
}

void NyColorEditor::WriteDigits()
{
    // Kept as the fallback for GetTypedColor. It does not change during typing, since
    // OnDigitsTyped does not come through here.
    writtenColor = channels;
    hexEdit->SetText(channels.ToHexString());
}

// What is no colour leaves the one that was written there before.
NyColor NyColorEditor::GetTypedColor() const
{
    return ReadDigits(hexEdit->GetText()).value_or(writtenColor);
}

void NyColorEditor::Choose(NyColor chosen)
{
    SetColor(chosen);
    PostNotify();
}

void NyColorEditor::OnAlphaChanged()
{
    // Alpha has no part in hue, saturation and value, so the components are left as they are
    // instead of being computed anew with rounding.
    TakeChannels();
    WriteDigits();
    PostNotify();
}

void NyColorEditor::OnHSVChanged()
{
    // The field must have the components first, because OnFieldChanged reads them back from it.
    field->SetHSV(components);
    OnFieldChanged();
}

void NyColorEditor::OnFieldChanged()
{
    components = field->GetHSV();
    // The components are not computed back from the result. At value 1 a channel can be only 0 or
    // 1, so many hues end in the same colour, and the trackers would jump away from what the user
    // set.
    channels.SetHSV(components);
    TakeChannels();
    WriteDigits();
    PostNotify();
}

// The text stays as it is typed: after six digits two more may follow.
void NyColorEditor::OnDigitsTyped()
{
    // Typing "3366CC" over older digits gives no colour until the sixth digit; up to then the
    // colour falls back to the one last written. Keystrokes that leave the colour unchanged post
    // nothing.
    if (GetTypedColor() == channels)
        return;
    TakeColor(GetTypedColor());
    PostNotify();
}

void NyColorEditor::OnModeChanged()
{
    // The position in the array is the mode's number. If no box is selected, nothing matches and
    // the field keeps its mode.
    if (const auto on = std::ranges::find(boxOfMode, modeBoxes.GetSelected()); on != boxOfMode.end())
        field->SetMode(static_cast<Mode>(on - boxOfMode.begin()));
}

void NyColorEditor::OnCopy()
{
    NyXmlItem document("NyColor");
    document.text = GetColor().ToHexString();
    try {
        CopyToClipboard(GetClipboardFormat(), document);
    } catch (const NyException&) {
        // There is no clipboard, and nothing that the user could do about it.
    }
}

void NyColorEditor::OnPaste()
{
    NyXmlItem document;
    try {
        // If Parse throws, Choose is not reached and the colour stays as it was.
        if (PasteFromClipboard(GetClipboardFormat(), document) == NyXmlItem::WholeDocument)
            Choose(NyColor::Parse(document.text));
    } catch (const NyException&) {
        // The clipboard holds no colour.
    }
}

// The room that the controls leave shows the colour.
void NyColorEditor::Paint(NyDrawer& drawer)
{
    drawer.FillRectangle(GetContentRect(), GetColor(), NyColorOp::Alphablend);
}

void NyColorEditor::LoadFromXml(const NyXmlItem& element)
{
    NyPanel::LoadFromXml(element);
    ReadColor(element, "color");
}

bool NyColorEditor::SaveState(NyXmlItem& element) const
{
    NyPanel::SaveState(element);
    element.SetAttribute("color", GetColor().ToHexString());
    return true;
}

void NyColorEditor::LoadState(const NyXmlItem& element)
{
    NyPanel::LoadState(element);
    // The boxes that choose the mode are children too, so the field's mode is brought in line with
    // them after the panel has loaded.
    if (saving.saveSubControlState) {
        ReadColor(element, "color");
        OnModeChanged();
    }
}

void NyColorEditor::ReadColor(const NyXmlItem& element, const NyString& attribute)
{
    // GetAttribute takes no name here: it reads the attribute that HasAttribute has just found, so
    // no other lookup may come between the two.
    if (element.HasAttribute(attribute))
        SetColor(NyColor::Parse(element.GetAttribute()));
}

std::optional<PresetLabel> NyColorEditor::DisplayPreset(const NyXmlItem& preset, NyObject*)
{
    NyBitmap swatch({ScaleX(48), ScaleY(24)});
    swatch.Fill(NyColor::Parse(preset.GetAttribute("value", {})));
    // The label's text stays empty; the swatch alone stands for the preset.
    return PresetLabel{{}, std::move(swatch)};
}

bool NyColorEditor::StorePreset(NyXmlItem& preset, const PresetStoring&)
{
    preset.SetAttribute("value", GetColor().ToHexString());
    return true;
}

bool NyColorEditor::LoadPreset(NyXmlItem& preset, NyObject*)
{
    // A preset without the attribute leaves the colour alone, and still counts as loaded.
    ReadColor(preset, "value");
    return true;
}
