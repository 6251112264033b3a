#pragma once

#include "analysis/NyIntegratedLoudness.h"
#include "core/threads/NyLock.h"
#include "core/threads/NyRelaxed.h"
#include "dsp/NyBiquadCascade.h"
#include "dsp/NyRunningAverage.h"

// How loud a signal is after ITU-R BS.1770, in units relative to -23 LUFS. One thread brings the samples,
// another looks at the result and may begin anew at any time.
class NyLoudnessMeter {
public:
    static constexpr int MaxChannels = 8;

    enum Mode {
        Momentary, // over 0.4 seconds
        ShortTerm, // over 3 seconds
        Integrated // over the whole programme, without its quiet parts
    };

    explicit NyLoudnessMeter(Mode modeOfMeter)
        : mode(modeOfMeter)
    {
    }

    void Setup(double sampleRate, int channels);
    void Process(const float* const* channels, int count);
    void Reset();

    Mode GetMode() const { return mode; }
    double GetLoudness() const { return ToLoudness(power); }
    double GetHighest() const { return ToLoudness(highestPower); } // since the reset; not of Integrated

    static NyString FormatLoudness(double loudness);

private:
    static double ToLoudness(double meanSquare);
    void Measure(const float* const* weighted, int count);

    const Mode mode;
    NyAudioLock lock; // of the measuring
    int channelCount = 0;
    NyBiquadCascade kWeighting;
    NyChannelFilter filters[MaxChannels];
    NyRunningAverage means[MaxChannels];
    NyIntegratedLoudness integrated;

    NyRelaxed<double> power = 0.0;
    NyRelaxed<double> highestPower = 0.0;
};
