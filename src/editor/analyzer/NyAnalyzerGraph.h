#pragma once

#include "analysis/NyCurveSampler.h"
#include "analysis/NyCurveShaper.h"
#include "editor/analyzer/FollowTracks.h"
#include "graphs/NyGraph.h"

// What all graphs of one editor have in common: the settings of the instance that shows them, whichever
// tracks they show, and the tools that go with these.
struct NyAnalyzerDisplay {
    NySpectralAnalyzer::Settings spectrum;
    NyCurveShaper::Settings shape;
    double deharmonization = 0;
    double decay = 0;   // of the held peaks; with 1 they stand still
    double floor = -90; // in dB, at the bottom of the view
    bool normalize = false;

    NyCurveShaper shaper;
    NyCurveSampler sampler;
};

// The spectrum of a track as a graph. The view goes from 20 Hz to 20 kHz, and from the floor to 0 dB.
class NyAnalyzerGraph : public NyGraph {
public:
    using Curve = std::array<float, NySpectralAnalyzer::PointCount>;

    NyAnalyzerGraph(NyAnalyzerDisplay& sharedDisplay, NyTrackPointer shownTrack);

    // Once for each refresh, also while it is not shown.
    virtual void UpdateCurve();
    void Reset();                                   // forgets the peaks that are falling back
    bool HasGoneOn();                               // whether sound has come since the last call
    const Curve& GetCurve() const { return curve; } // magnitudes, not normalised
    virtual void SetLooks(const NyTrackLooks& looks) { ownColor = looks.color; }

    void UpdateView(NyGraphEditor& editor) override;

    const NyTrackPointer track;

protected:
    virtual void ReadCurve(Curve& latest);
    virtual NyCurveShaper::Settings GetShape() const { return display.shape; }
    // From 0 at the floor to 1 at 0 dB.
    Curve GetHeights() const;

    NyAnalyzerDisplay& display;

private:
    Curve held{};
    Curve curve{};
    bool beginsAnew = false; // nothing is held yet
    std::int64_t knownSamples = 0;
};
