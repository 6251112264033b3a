#pragma once

#include "core/threads/NyLock.h"
#include "dsp/NySmoothingKernel.h"
#include "modulation/NySignalSettings.h"
#include "presets/NyPresetManager.h"

#include <memory>

// One period of a wave that modulates something, computed from its settings.
//
// Hosts, editors and the effect meet here on different threads. The operations take Lock themselves; whoever
// touches a setting or reads the output holds it, briefly, and takes no other lock meanwhile.
class NySignalGenerator final : public NyObject, public NySignalSettings, private PresetOwner {
public:
    NySignalGenerator();

    NySynchronizer& Lock() const { return *lock; }

    // Makes the output anew, after settings were changed. It allocates: not for the audio thread.
    void Compute();
    // Between 0 and 1 lies one period, and it repeats.
    float ValueAt(double phase) const
    {
        const double position = phase * SignalPeriodLength;
        const auto whole = static_cast<std::int64_t>(position);
        const auto fraction = static_cast<float>(position - static_cast<double>(whole));
        const auto at = [this](std::int64_t index) { return output[index & (SignalPeriodLength - 1)]; };
        return (1 - fraction) * at(whole) + fraction * at(whole + 1);
    }
    const SignalPeriod& Output() const { return output; }

    // All but the shape, the drawn curves and the steps start anew.
    void Reset();
    // Takes over settings and output, and shares the other's lock from now on. Nobody else uses this one yet.
    void CopyFrom(const NySignalGenerator& other);
    void Save(NyXmlItem& item);
    void Load(NyXmlItem& item);

    // The whole first channel becomes one period. Compute has to follow.
    void SetCustomSample(const NyAudioSample& sample);

    // Turns a period into harmonics, and goes on in that mode. It may be the output.
    void AnalyzeWaveform(const SignalPeriod& period);
    // Makes the magnitudes from the seed, the settings and the sample. Compute has to follow.
    void GenerateHarmonics();
    // Moves the settings of GenerateHarmonics; an amount of 1 draws fresh ones.
    void RandomizeGenerator(double amount);

    NyPresetManager presets{*this, "NySignalGenerator"};

private:
    // The part of a sample that is analysed, and its pitch.
    struct Excerpt {
        std::shared_ptr<const NyAudioSample> sample; // null when there is none that is long enough
        int start = 0;
        double pitch = 0;
    };

    void MixLayers();
    void ApplyOperations();
    void SumHarmonics();
    Excerpt FindExcerpt();
    bool AnalyzeSample(const Excerpt& excerpt);

    NyObject* GetPresetSender() override { return this; }
    bool StorePreset(NyXmlItem& preset, const PresetStoring& storing) override;
    bool LoadPreset(NyXmlItem& preset, NyObject* control) override;

    SignalPeriod output{};
    Excerpt lastExcerpt;
    NySmoothingKernel smoothing;
    NyRealFFT fft{SignalPeriodLength};
    std::shared_ptr<NyAudioLock> lock = std::make_shared<NyAudioLock>();
};
