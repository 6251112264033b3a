/*
 * The waveform is drawn once into a cached image, which every painting then blends onto the area.
 * SetAudio and UpdateView free that image, and the next Draw renders it anew. The extremes in
 * `peaks` depend on the sample alone, so they survive a change of view and go only with the
 * sample.
 */
#include "graphs/NyAudioImageGraph.h"

#include "audiofiles/NyAudioSample.h"
#include "graphics/NyDrawer.h"
#include "graphs/NyGraphEditor.h"

void NyAudioImageGraph::SetAudio(const NyAudioSample* sample)
{
    audio = sample;
    peaks.reset();
    image.Free();
}

void NyAudioImageGraph::Draw(NyGraphEditor& editor, NyDrawer& drawer)
{
    const NyRect& area = editor.GetArea();
    if (!audio || audio->IsEmpty() || area.IsEmpty())
        return;
    if (image.IsEmpty())
        RenderImage(editor);
    drawer.BitBlt(area, image, {}, imageAlpha, NyColorOp::Alphablend);
}

void NyAudioImageGraph::RenderImage(NyGraphEditor& editor)
{
    const NyInterval& times = vertical ? editor.GetViewY() : editor.GetViewX();
    const NyInterval& heights = vertical ? editor.GetViewX() : editor.GetViewY();
    // Of 1000 samples, a share of 0.5 gives number 500. A share of 1 would give 1000, one past the
    // last, hence the clamp to 999.
    const auto sampleAt = [count = audio->SampleCount()](double share) {
        return static_cast<int>(std::clamp(count * share, 0.0, count - 1.0));
    };
    // Opaque, because `imageAlpha` makes the picture translucent as a whole in Draw.
    const auto opaque = [&](NyStdColor index) {
        NyColor color = editor.GetColor(index);
        color.alpha = 255;
        return color;
    };

    if (!peaks)
        peaks.emplace(*audio);
    image.Create({editor.GetArea().Width(), editor.GetArea().Height()});
    image.Fill(NyColor::FromRGB(255, 255, 255, 0));
    RenderAudioImage(*peaks, image,
        {.first = sampleAt(times.low),
            .last = sampleAt(times.high),
            .amplitudes = scale == NyAmplitudeScale::Linear ? NyInterval{-1, 1}.Part(heights) : heights,
            .scale = scale,
            .vertical = vertical,
            .evenColor = opaque(NyStdColor::Blue),
            .oddColor = opaque(NyStdColor::Red)});
}
