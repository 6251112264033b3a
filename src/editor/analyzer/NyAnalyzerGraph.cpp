/*
 * Turns the spectrum of one track into the curve that its graph draws: read it, hold its peaks,
 * then shape the result. The peaks are kept unshaped in held, so shaping does not add up from one
 * refresh to the next. Reset makes the holding start over.
 */
#include "editor/analyzer/NyAnalyzerGraph.h"

#include "graphs/NyGraphEditor.h"

NyAnalyzerGraph::NyAnalyzerGraph(NyAnalyzerDisplay& sharedDisplay, NyTrackPointer shownTrack)
    : track(std::move(shownTrack))
    , display(sharedDisplay)
{
}

void NyAnalyzerGraph::UpdateCurve()
{
    if (!shown) {
        if (display.decay < 1)
            Reset(); // what is shown again has no peaks of long ago
        return track->spectrum.Reserve(display.spectrum);
    }
    ReadCurve(curve);
    beginsAnew = beginsAnew && track->spectrum.HasOldAverage(); // that would bring the peaks back
    // While an old average is still in the reading, the curve is shown as it is read and nothing
    // of it goes into held.
    if (!beginsAnew) {
        NyCurveShaper::Hold(held.data(), curve.data(), display.decay);
        curve = held;
    }
    display.shaper.Shape(curve.data(), GetShape());
}

void NyAnalyzerGraph::Reset()
{
    held = {};
    beginsAnew = true;
}

bool NyAnalyzerGraph::HasGoneOn()
{
    const std::int64_t samples = track->spectrum.CountSamples();
    // The new count is stored as well, so a second call gives false unless samples came in
    // between.
    return std::exchange(knownSamples, samples) != samples;
}

void NyAnalyzerGraph::UpdateView(NyGraphEditor& editor)
{
    display.sampler.SetView(editor.GetViewX().low, editor.GetViewX().high, editor.GetArea().Width());
}

void NyAnalyzerGraph::ReadCurve(Curve& latest)
{
    track->spectrum.Update(display.spectrum);
    track->spectrum.GetDisplayCurve(latest.data(), display.deharmonization);
}

NyAnalyzerGraph::Curve NyAnalyzerGraph::GetHeights() const
{
    Curve heights = curve;
    if (display.normalize)
        NyCurveShaper::Normalize(heights.data());
    NyCurveShaper::ToHeights(heights.data(), display.floor);
    return heights;
}
