#include "editor/analyzer/NyAnalyzerView.h"

#include "dialogs/WindowServices.h"
#include "gui/windows/NyWindow.h"
#include "io/NyModule.h"
#include "platform/window/NyMemoryDisplay.h"
#include "tests/support/MadeUpBand.h"
#include "tests/support/SettingsFolder.h"
#include "tests/support/Skin.h"

#include <benchmark/benchmark.h>

// One picture of the analyser at the size that it has in the editor: the analysis of 50 ms of each track, the
// painting, and the pixels on their way to a display in memory. At 20 pictures a second, 1 ms is 2 % of a
// core.
namespace {

void Picture(benchmark::State& state)
{
    constexpr int Period = 50;
    const SettingsFolder settings;
    const NyModuleHold module;
    NyMemoryDesktop desktop([] { NyEventProcessor::Global().ProcessEvents(); });
    const NyWindows windows(desktop, MakeWindowServices([] { return MakeSkin(); }));
    MadeUpBand band(static_cast<int>(state.range(1)));
    band[0].SetMode(static_cast<QuellmereAudioEffectPlugin::Mode>(state.range(0)));

    NyWindow window(nullptr, {}, {});
    window.geometry.minClientSize = {788, 338};
    const std::unique_ptr<NyAnalyzerEditor> editor = CreateAnalyzerEditor(band[0], window);
    window.ShowWindow();
    const auto showPicture = [&] {
        editor->Refresh();
        desktop.Settle();
    };
    for (int second = 0; second < 6; ++second) { // fills the sonograms
        showPicture();
        band.Play(1000);
    }
    showPicture();

    for (auto _ : state) {
        state.PauseTiming();
        band.Play(Period);
        state.ResumeTiming();
        showPicture();
    }
}

} // namespace

BENCHMARK(Picture)
    ->ArgNames({"mode", "tracks"})
    ->ArgsProduct({{0, 1, 2, 3}, {1, 40}})
    ->Unit(benchmark::kMillisecond);
