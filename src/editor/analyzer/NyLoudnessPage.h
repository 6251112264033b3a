#pragma once

#include "analysis/QuellmereAudioEffectPlugin.h"
#include "controls/scrolling/NyScroller.h"
#include "editor/analyzer/NyPeakMeter.h"
#include "graphs/NyBarMeter.h"

// The loudness of a track as one bar, with a mark at the highest value so far.
class LoudnessMeterITU1770 final : public NyPeakMeter::Item {
public:
    // One that stands alone has a menu for its mode.
    LoudnessMeterITU1770(NyControl* parent, NyPeakMeter& set, NyTrackPointer meteredTrack,
        NyLoudnessMeter::Mode mode, bool standalone = false);
    ~LoudnessMeterITU1770() override;

    // A new one measures. One that rests costs nothing, and begins anew afterwards.
    void SetMeasuring(bool measures);

    NyLoudnessMeter& GetMeter() override { return meter; }
    void UpdateDisplay() override;

private:
    double GetValue(int) const override { return meter.GetLoudness(); }
    NyString GetValueText(double value) const override { return NyLoudnessMeter::FormatLoudness(value); }
    void BuildContextMenu(NyMenu& menu) override;
    void OnContextMenuItem(int value) override;

    NyLoudnessMeter meter;
    bool isMeasuring = false;
    NyBarMeter::Range3Colors valueRange;
    NyBarMeter::Range3Colors holdRange;
};

// The page of the loudness: the choice of the mode, a scale, and a meter for each track.
class NyLoudnessPage final : public NyScroller {
public:
    NyLoudnessPage(NyControl* parent, const NyString& id, QuellmereAudioEffectPlugin& shownEffect);

    // The meters exist while the effect shows this page. One goes on measuring until its mode changes, but
    // only an integration outlasts the closing of the window.
    void RebuildMeters(std::span<const NyTrackPointer> tracks);
    void Refresh();

private:
    std::vector<NyTrackPointer> ChooseTracks(std::span<const NyTrackPointer> tracks) const;
    void OnBecameHidden() override { MeasureIfOpen(); }
    void OnTimer() override { MeasureIfOpen(); }
    void MeasureIfOpen();

    QuellmereAudioEffectPlugin& effect;
    NyControl* modeSelector = nullptr;
    NyLayout* rowLayout = nullptr;
    NyPeakMeter meters;
    std::vector<std::unique_ptr<LoudnessMeterITU1770>> rows;
};
