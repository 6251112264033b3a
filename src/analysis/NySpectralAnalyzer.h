#pragma once

#include "analysis/NyBinMap.h"
#include "analysis/NySampleHistory.h"
#include "analysis/NySpectrumSummary.h"
#include "bitmaps/NyColor.h"
#include "core/containers/NyList.h"
#include "dsp/NyBiquadCascade.h"
#include "dsp/NyHalfBandDecimator.h"
#include "platform/vector/NyRealFFT.h"

#include <array>

// The spectrum of a signal as it changes, on a logarithmic frequency axis.
//
// The audio thread only leaves the samples here. They are analysed when somebody looks, and then no more of
// them than the picture needs: it is the same as if all had been analysed all along, and who is not looked at
// costs next to nothing.
//
// With multiple resolutions, each level analyses the signal at half the rate of the one before, so that it
// tells frequencies apart twice as well. The lower the frequency, the finer the level that shows it.
class NySpectralAnalyzer {
public:
    // The axis. A rate that does not reach its end leaves the last points at the floor.
    static constexpr int PointCount = 1024;
    static constexpr double LowestFrequency = 20;
    static constexpr double HighestFrequency = 20000;

    struct Settings {
        double averagingTime = 0.1; // in seconds
        bool multiResolution = false;

        bool operator==(const Settings&) const = default;
    };

    // Hears of each new spectrum in turn. The call comes from inside anybody's Update, which is on the GUI
    // thread, under the analyser's lock: a listener may read the display curve there, but must take no lock
    // of a plug-in. It removes itself before it goes.
    class Listener {
    public:
        // So many spectra wait for listeners while nobody updates the analyser.
        static constexpr int LongestBacklog = 256;

        virtual void SpectrumAdded(NySpectralAnalyzer& analyzer) = 0;

    protected:
        ~Listener() = default;
    };

    NySpectralAnalyzer();

    // Starts anew. The settings are those that are most likely asked for.
    void Setup(double sampleRate, const Settings& expected);
    // From 0, a window as long as the frame, to 1, one of 20 ms: quicker, but less sharp.
    void SetWindowLength(double shortening);
    // Keeps as much of the past from now on as a picture with these settings needs.
    void Reserve(const Settings& expected);
    // For the audio thread. Never waits for an analysis.
    void AddSamples(const float* samples, int count) { history.Write(samples, count); }
    std::int64_t CountSamples() const { return history.GetExtent().end; } // since the setup

    // Analyses what has come since the last time. New settings look at the past again.
    void Update(const Settings& newSettings);
    // Magnitudes: a full-scale sine reads 0.5. A summary begins when it is first asked for.
    void GetDisplayCurve(
        float* curve, double deharmonize = 0, NySpectrumSummary::Kind kind = NySpectrumSummary::Average);
    // An average stays until something new comes: a signal that has stopped, or is paused, keeps its picture.
    void ResetSummaries();
    bool HasOldAverage(); // from before the reset

    void AddListener(Listener& listener);
    void RemoveListener(Listener& listener);

    static constexpr int MaxLevels = 5;
    // For a view that marks which level shows which frequencies.
    static NyColor GetLevelColor(int level);

private:
    static constexpr int FrameLength = 4096;
    static constexpr int HopLength = FrameLength / 4; // the new samples of each frame
    static constexpr int BinCount = FrameLength / 2;

    struct Level {
        float* End() { return samples.data() + fill; }

        std::array<float, 2 * FrameLength> samples;
        int fill = 0; // the latest frame ends here
        bool hasSpectrum = false;
        NyHalfBandDecimator decimator; // on the way to the next level
        std::array<std::unique_ptr<NySpectrumSummary>, NySpectrumSummary::KindCount> summaries;
        bool isAverageOld = false; // the next new spectrum begins it anew

        NyBinMap map;
        int firstPoint = 0;
        std::vector<float> weights; // of this level in its points
    };

    bool IsSetUp() const { return rate > 0; }
    int DeepestLevel() const { return DeepestLevel(settings); }
    int DeepestLevel(const Settings& of) const { return of.multiResolution ? levelCount - 1 : 0; }
    void BuildMaps();
    void BuildWindow();

    bool NeedsEverySpectrum() const;
    std::int64_t SamplesOfPicture(const Settings& of) const;
    std::int64_t SamplesOfBacklog() const;
    void Restart();
    bool AnalyzeHop();
    bool ReadHop(float* target);
    bool Advance(int index, int count);
    void AnalyzeFrame(Level& level);
    bool IsNew() const { return position > seenUntil; }

    std::unique_ptr<NySpectrumSummary> MakeSummary(NySpectrumSummary::Kind kind, int index) const;
    void ReadLevel(int index, NySpectrumSummary::Kind kind, double deharmonize, float* bins);

    NySampleHistory history; // at the rate of the host
    NyLock lock;             // of all that follows

    double rate = 0;    // of the first level
    int decimation = 1; // of the host's rate, when that is very high
    NyBiquadCascade inputFilter;
    NyChannelFilter inputFilterState;
    std::vector<float> hostSamples; // of one hop, before the decimation
    std::int64_t position = 0;      // in the history: all before it has been analysed
    std::int64_t seenUntil = 0;     // what lies before this is not new, even when it is analysed again

    Settings settings;
    NyRealFFT fft;
    double windowShortening = 0;
    std::array<float, FrameLength> window; // zeros fill what it leaves of the frame
    NyBinMap fullMap;
    std::array<Level, MaxLevels> levels;
    int levelCount = MaxLevels; // with multiple resolutions: low rates need fewer
    NyList<Listener*> listeners;
};
