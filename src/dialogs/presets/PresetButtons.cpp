#include "dialogs/presets/PresetButtons.h"

#include "controls/buttons/NyButton.h"
#include "controls/messages/NyMessageDialogWindow.h"
#include "dialogs/presets/PresetMenu.h"
#include "dialogs/presets/PresetWindow.h"
#include "gui/NyCaptionButton.h"
#include "gui/layouts/NyLayout.h"
#include "presets/NyPresetManager.h"

namespace {

constexpr char PresetsHelp[] =
    "<name>Presets button</name> displays a window where you can load and manage available presets. "
    "Hold <control>Ctrl</control> to load a random preset instead.";
constexpr char RandomHelp[] = "<name>Random button</name> generates random settings using existing presets.";

struct Arrow {
    const char* id;
    NyStdIcon icon;
    int step;
    const char* help;
};
constexpr Arrow Arrows[] = {
    {"presetprevious", NyStdIcon::Left, -1, "<name><img icon=left> button</name> loads previous preset."},
    {"presetnext", NyStdIcon::Right, 1, "<name><img icon=right> button</name> loads next preset."},
};

NyContentHandle MakePresetsContent(bool withText)
{
    return withText ? NyContentHandle::FromStringAndStdIcon(Translate("Presets"), NyStdIcon::Process)
                    : NyContentHandle::FromStdIcon(NyStdIcon::Process);
}

// A button of either kind that opens the preset window, and keeps it.
template <class Button>
class PresetsButton final : public Button {
public:
    using Button::Button;

    void Serve(NyPresetManager& manager, NyControl& anchor, bool withMenu)
    {
        this->ClickEvent.Connect(&manager, [=, this, &manager, &anchor] {
            ShowingFailure(anchor, [&] {
                if (withMenu)
                    OnPresetsMenuButton(manager, anchor);
                else
                    OnPresetsButton(manager, anchor);
            });
        });
    }

private:
    void OnPresetsButton(NyPresetManager& manager, NyControl& anchor)
    {
        if (GetInputModifiers() & NyModifier::Ctrl)
            manager.LoadRandomPreset(&anchor);
        else
            ShowPresetWindow(manager, anchor);
    }

    void OnPresetsMenuButton(NyPresetManager& manager, NyControl& anchor)
    {
        if (ShowPresetMenu(manager, anchor))
            ShowPresetWindow(manager, anchor);
    }

    void ShowPresetWindow(NyPresetManager& manager, NyControl& anchor)
    {
        window = std::make_unique<PresetWindow>(manager, &anchor);
        window->Show();
    }

    std::unique_ptr<PresetWindow> window;
};

template <class Button>
void ConnectArrow(Button& button, const Arrow& arrow, NyPresetManager& manager, NyControl& anchor)
{
    button.ClickEvent.Connect(&manager, [&arrow, &manager, &anchor] {
        ShowingFailure(anchor, [&] { manager.StepPreset(arrow.step, &anchor); });
    });
}

} // namespace

NyCaptionButton& AddPresetButtons(NyPresetManager& manager, NyControl& control, PresetCaptionOptions options)
{
    auto made =
        std::make_unique<PresetsButton<NyCaptionButton>>("presetbutton", MakePresetsContent(options.full));
    made->Serve(manager, control, options.withMenu);
    NyCaptionButton& presets = control.AddCaptionButton(std::move(made));
    presets.help = Translate(PresetsHelp);
    if (options.full) {
        for (const Arrow& arrow : Arrows) {
            NyCaptionButton& button = control.AddCaptionButton(std::make_unique<NyCaptionButton>(
                NyString::FromCString(arrow.id), NyContentHandle::FromStdIcon(arrow.icon)));
            ConnectArrow(button, arrow, manager, control);
            button.help = Translate(NyString::FromCString(arrow.help));
        }
    }
    control.GetCaptionButtonList().Last()->separated = true;
    return presets;
}

NyButton& AddPresetButtons(
    NyPresetManager& manager, NyLayout& layout, NyControl& parent, PresetPanelOptions options)
{
    auto& presets = parent.Add<PresetsButton<NyButton>>("presetbutton", MakePresetsContent(options.withText));
    presets.Serve(manager, presets, options.withMenu);
    if (options.compact)
        presets.placing.ratio = {0, 0};
    layout.Add(presets);
    for (const Arrow& arrow : Arrows) {
        NyButton& button =
            parent.Add<NyButton>(NyString::FromCString(arrow.id), NyContentHandle::FromStdIcon(arrow.icon));
        button.placing.ratio.x = 0;
        ConnectArrow(button, arrow, manager, button);
        button.SetHelp(Translate(NyString::FromCString(arrow.help)));
        layout.Add(button);
    }
    return presets;
}

NyCaptionButton& AddRandomButton(NyPresetManager& manager, NyControl& control)
{
    NyCaptionButton& button = control.AddCaptionButton(
        std::make_unique<NyCaptionButton>("Random", NyContentHandle::FromString(Translate("Random"))));
    button.ClickEvent.Connect(&manager,
        [&manager, &control] { ShowingFailure(control, [&] { manager.RandomizeFromPresets(&control); }); });
    button.help = Translate(RandomHelp);
    button.separated = true;
    return button;
}
