#include "dialogs/presets/PresetButtons.h"

#include "controls/buttons/NyButton.h"
#include "gui/NyCaptionButton.h"
#include "gui/layouts/NyLayout.h"
#include "presets/NyPresetManager.h"

namespace {

constexpr char PresetsHelp[] =
    "<name>Presets button</name> displays a window where you can load and manage "
    "available presets. Hold <control>Ctrl</control> to load a random preset instead.";
constexpr char RandomHelp[] = "<name>Random button</name> generates random settings using existing presets.";

struct Arrow {
    NyString id;
    NyStdIcon icon;
    int step;
    NyString help;
};
const Arrow Arrows[] = {
    {"presetprevious", NyStdIcon::Left, -1, "<name><img icon=left> button</name> loads previous preset."},
    {"presetnext", NyStdIcon::Right, 1, "<name><img icon=right> button</name> loads next preset."},
};

NyContentHandle MakePresetsContent(bool withText)
{
    return withText ? NyContentHandle::FromStringAndStdIcon(Translate("Presets"), NyStdIcon::Process)
                    : NyContentHandle::FromStdIcon(NyStdIcon::Process);
}

} // namespace

NyCaptionButton& AddPresetButtons(NyPresetManager& manager, NyControl& control, PresetCaptionOptions options)
{
    NyCaptionButton& presets = control.AddCaptionButton(
        std::make_unique<NyCaptionButton>("presetbutton", MakePresetsContent(options.full)));
    presets.help = Translate(PresetsHelp);
    if (options.full) {
        for (const Arrow& arrow : Arrows) {
            NyCaptionButton& button = control.AddCaptionButton(
                std::make_unique<NyCaptionButton>(arrow.id, NyContentHandle::FromStdIcon(arrow.icon)));
            button.ClickEvent.Connect(
                &manager, [&manager, &control, &arrow] { manager.StepPreset(arrow.step, &control); });
            button.help = Translate(arrow.help);
        }
    }
    control.GetCaptionButtonList().Last()->separated = true;
    return presets;
}

NyButton& AddPresetButtons(
    NyPresetManager& manager, NyLayout& layout, NyControl& parent, PresetPanelOptions options)
{
    NyButton& presets = parent.Add<NyButton>("presetbutton", MakePresetsContent(options.withText));
    if (options.compact)
        presets.placing.ratio = {0, 0};
    layout.Add(presets);
    for (const Arrow& arrow : Arrows) {
        NyButton& button = parent.Add<NyButton>(arrow.id, NyContentHandle::FromStdIcon(arrow.icon));
        button.placing.ratio.x = 0;
        button.ClickEvent.Connect(
            &manager, [&manager, &button, &arrow] { manager.StepPreset(arrow.step, &button); });
        button.SetHelp(Translate(arrow.help));
        layout.Add(button);
    }
    return presets;
}

NyCaptionButton& AddRandomButton(NyPresetManager& manager, NyControl& control)
{
    NyCaptionButton& button = control.AddCaptionButton(
        std::make_unique<NyCaptionButton>("Random", NyContentHandle::FromString(Translate("Random"))));
    button.ClickEvent.Connect(&manager, [&manager, &control] { manager.RandomizeFromPresets(&control); });
    button.help = Translate(RandomHelp);
    button.separated = true;
    return button;
}
