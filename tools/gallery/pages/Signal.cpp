/*
 * Shows the editors of a signal generator, some inside the gallery window and some as modal
 * windows. MakeGenerator supplies them with a generator in which steps, transformation and
 * harmonics are set, and MakePluck with the sound that its harmonics are taken from. The editors
 * work on a generator that they do not own. So the gallery window keeps those of the embedded
 * editors, while the modal pages hold theirs on the stack or in a temporary.
 */
#include "graphs/signal/NySignalGeneratorEditor.h"
#include "graphs/signal/NySignalGeneratorEditorAdvanced.h"
#include "graphs/signal/NySignalGeneratorEditorHarmonicsGenerator.h"
#include "graphs/signal/NyStepSequencerEditor.h"
#include "tools/gallery/GalleryPage.h"

#include <numbers>

namespace {

// A note of 110 Hz that dies away, its higher partials first.
std::shared_ptr<NyAudioSample> MakePluck()
{
    // One channel of 66150 samples at 44100 a second, which is 1.5 seconds.
    auto pluck = std::make_shared<NyAudioSample>();
    pluck->SetFormat(1, 44100, 66150, true);
    for (int i = 0; i < pluck->SampleCount(); ++i) {
        const double time = i / pluck->sampleRate;
        for (int partial = 1; partial <= 8; ++partial) {
            // Partial n has the frequency 110 * n, starts at 0.55 / n and decays with exp(-n *
            // time). After one second the first is down to 37 percent of its start, the eighth to
            // 0.03 percent. The partials are summed in place, so the samples have to be zero
            // beforehand.
            const double wave = std::sin(2 * std::numbers::pi * 110 * partial * time);
            pluck->Channel(0)[i] += static_cast<float>(0.55 / partial * std::exp(-partial * time) * wave);
        }
    }
    return pluck;
}

// Something of each layer.
std::unique_ptr<NySignalGenerator> MakeGenerator(NySignalSettings::Mode mode = {})
{
    auto generator = std::make_unique<NySignalGenerator>();
    generator->shape = 5.4;
    generator->stepDepth = 0.45;
    generator->smoothness = 0.1;
    // Values and types are parallel lists: entry i of both describes step i, so they need the same
    // length, eight here.
    generator->steps.values = {1, -0.2f, 0.6f, 0.3f, -0.5f, 0.8f, 0, 0.5f};
    generator->steps.types = {0, 1, 11, 19, 0, 23, 2, 13};
    generator->operations.transformEnable = true;
    generator->harmonics.seed = 7;
    generator->harmonics.sampleRatio = 0.8;
    generator->harmonics.sample = MakePluck();
    // Has to follow the seed, the ratio and the sample, as the harmonics are computed from what is
    // set at this moment.
    generator->GenerateHarmonics();
    generator->mode = mode;
    return generator;
}

// Satisfies the editors, which require a link, where there is no host that could be told of a
// change.
struct NoHost final : NySignalGeneratorEditorLink {
    void ShowHostChange(Window) override { }
};

const GalleryPage editors("Signal generator", [](GalleryWindow& window) {
    auto& column = window.AddLayout<NyLayoutVertical>();
    const auto add = [&](const NyString& caption, NySignalSettings::Mode mode, NyValueControlKind kind) {
        // The editor receives a bare pointer, so the window keeps the owning one. It is wrapped in
        // Keep as an argument, and thus exists before the editor does.
        auto& editor = window.Add<NySignalGeneratorEditor>(
            "", window.Keep<std::unique_ptr<NySignalGenerator>>(MakeGenerator(mode)).get(), kind);
        editor.SetCaption(caption, NyCaptionType::Normal);
        editor.geometry.minClientSize.x = 480;
        column.Add(editor);
    };
    add("Shape", NySignalSettings::Mode::Normal, NyValueControlKind::Tracker);
    add("Harmonics", NySignalSettings::Mode::Harmonics, NyValueControlKind::Knob);
    add("Compact", NySignalSettings::Mode::Normal, NyValueControlKind::ValueButton);
});

const GalleryPage advanced("Signal generator, advanced", [](NyControl* owner) {
    NoHost link;
    // The temporary generator lives until the end of the whole expression, and this includes
    // ShowModal. Split into two statements, the line would leave the editor with a dangling
    // reference.
    NySignalGeneratorEditorAdvanced(owner, *MakeGenerator(), link).ShowModal();
});

const GalleryPage harmonics("Signal generator, harmonics", [](NyControl* owner) {
    NoHost link;
    // The windows open one after the other, the second when the first has closed, and each has a
    // fresh generator.
    for (const auto kind : {NyValueControlKind::Tracker, NyValueControlKind::Knob})
        NySignalGeneratorEditorHarmonicsGenerator(owner, *MakeGenerator(), link, kind).ShowModal();
});

const GalleryPage steps("Signal generator, steps", [](NyControl* owner) {
    // Has a name, as both windows below use it: the first gets the whole generator, the second
    // only the number and the values of its steps.
    const auto generator = MakeGenerator();
    NyStepSequencerEditor(owner, "StepSequencerEditor", "Step sequencer", *generator, nullptr).ShowModal();
    NyStepSequencerEditor(owner, "PlainSteps", "Plain steps", generator->steps.count, generator->steps.values)
        .ShowModal();
});

// A right click opens the menu again.
const GalleryPage typeMenu("Signal generator, type menu", [](NyControl* owner) {
    NyWindow window(owner, "SignalTypes", "Signal types");
    window.geometry.minClientSize = {200, 60};
    // Declared after the window, so it is destroyed first. The handler refers to both, and they
    // stay valid until ShowModal has returned.
    NySignalTypeMenu menu;
    window.RightClickEvent.Connect(&menu, [&] { menu.Show(window); });
    // Posted before the window runs, so that the menu opens by itself once events are handled, in
    // the same way as after a real click.
    window.RightClickEvent.Post(&window, 0, 0);
    window.ShowModal();
});

} // namespace
