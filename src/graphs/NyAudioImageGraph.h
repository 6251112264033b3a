#pragma once

#include "graphs/AudioImage.h"
#include "graphs/NyGraph.h"

// Shows the waveform of a sample, as much of it as the editor has in view.
class NyAudioImageGraph : public NyGraph {
public:
    // The sample is borrowed, and null shows nothing. Whoever changes or frees it calls this again before the
    // next painting.
    void SetAudio(const NyAudioSample* sample);

    void UpdateView(NyGraphEditor&) override { image.Free(); }
    void Draw(NyGraphEditor& editor, NyDrawer& drawer) override;

    // A change of these two shows after Actualise of the editor.
    NyAmplitudeScale scale = NyAmplitudeScale::Linear;
    bool vertical = false; // time runs upward
    std::uint8_t imageAlpha = 200;

private:
    void RenderImage(NyGraphEditor& editor);

    const NyAudioSample* audio = nullptr;
    // Both are made by the painting that first needs them.
    std::optional<NyAudioPeaks> peaks;
    NyBitmap image;
};
