#pragma once

#include "analysis/NyChannelMeter.h"
#include "analysis/NyIntegratedLoudness.h"
#include "core/threads/NyLock.h"
#include "dsp/NyBiquadCascade.h"
#include "dsp/NyRunningAverage.h"

// How loud a signal is after ITU-R BS.1770, in units relative to -23 LUFS. One thread brings the samples,
// another looks at the result and may begin anew at any time.
class NyLoudnessMeter final : public NyChannelMeter {
public:
    // States keep these numbers: a new one comes last.
    enum Mode {
        Momentary, // over 0.4 seconds
        ShortTerm, // over 3 seconds
        Integrated // over the whole programme, without its quiet parts
    };

    // One that stands alone keeps both windows filled, so that a change of its mode shows at once.
    explicit NyLoudnessMeter(Mode firstMode, bool standsAlone = false)
        : standalone(standsAlone)
        , mode(firstMode)
    {
    }

    void Setup(double sampleRate, int channels) override;
    void Process(const float* const* channels, int count) override;
    // For one that stands alone: a block of which no samples came counts as silence.
    void AddPeak(int channel, double peak, int sampleCount) override;
    void ResetValues() override; // the highest value and the integration
    void Reset() override;
    void Free(); // for one that is attached to no track: it keeps no room for samples

    Mode GetMode() const { return mode; }
    void SetMode(Mode newMode); // of one that stands alone
    double GetLoudness() const { return ToLoudness(power); }
    double GetHighest() const { return ToLoudness(highestPower); } // since the reset; not of Integrated

    static NyString FormatLoudness(double loudness);

    const bool standalone;
    NyRelaxed<bool> prefilter = true; // the K-weighting; Integrated never does without

private:
    static constexpr Mode WindowModes[] = {Momentary, ShortTerm};

    static double ToLoudness(double meanSquare);
    bool Keeps(Mode window) const { return standalone || mode == window; }
    void Measure(const float* const* plain, const float* const* weighted, int count);
    void UpdatePower();

    NyRelaxed<Mode> mode;
    NyAudioLock lock; // of the measuring
    NyBiquadCascade kWeighting;
    NyChannelFilter filters[MaxChannels];
    NyRunningAverage means[std::size(WindowModes)][MaxChannels];
    NyIntegratedLoudness integrated;

    NyRelaxed<double> power = 0.0;
    NyRelaxed<double> highestPower = 0.0;
};
