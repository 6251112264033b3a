/*
 * Fills one page with four audio graphs in a grid of two columns. Each graph gets its own
 * synthetic sample and its own editor. The window keeps the samples and graphs, because they are
 * handed on by pointer or reference and are needed after the page function has returned.
 */
#include "audiofiles/NyAudioSample.h"
#include "graphs/NyAudioImageGraph.h"
#include "graphs/NyGraphEditor.h"
#include "tools/gallery/GalleryPage.h"

namespace {

// A plucked string, an octave higher and shorter in each further channel.
const NyAudioSample& MakeSample(GalleryWindow& window, int channels, int samples)
{
    auto& sample = window.Keep<NyAudioSample>();
    sample.SetSize(channels, samples);
    for (int channel = 0; channel < channels; ++channel) {
        for (int i = 0; i < samples; ++i) {
            // The exponent runs from 0 to nearly -4 in channel 0 and to nearly -8 in channel 1,
            // whatever the length. The last samples are thus damped to about 0.018 and 0.0003.
            const double fading = std::exp(-4.0 * (channel + 1) * i / samples);
            sample.Channel(channel)[i] = static_cast<float>(0.9 * fading * std::sin(0.2 * (channel + 1) * i));
        }
    }
    return sample;
}

const GalleryPage audioImages("Audio images", [](GalleryWindow& window) {
    auto& grid = window.AddLayout<NyLayoutGrid>(2);
    grid.verticalFill = true;
    const auto addGraph = [&](int channels, int samples) -> NyAudioImageGraph& {
        auto& graph = window.Keep<NyAudioImageGraph>();
        graph.SetAudio(&MakeSample(window, channels, samples));
        auto& editor = window.Add<NyGraphEditor>();
        editor.geometry.minClientSize = {340, 200};
        editor.AddGraph(graph);
        grid.Add(editor);
        // Returned so that a caller can change one setting of an otherwise equal graph.
        return graph;
    };
    addGraph(1, 200);
    addGraph(2, 400'000);
    addGraph(1, 20'000).scale = NyAmplitudeScale::Decibels90;
    addGraph(2, 1000).vertical = true;
});

} // namespace
