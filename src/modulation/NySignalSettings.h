#pragma once

#include "audiofiles/NyAudioSample.h"
#include "core/NyRandom.h"
#include "modulation/NyEnvelope.h"
#include "modulation/SignalTables.h"

#include <cstdint>
#include <memory>

// Up to 32 heights side by side, each with a shape of its own.
struct NyStepSequence {
    static constexpr int MaxCount = 32;

    NyStepSequence();
    // Fills one period; the depth scales the heights.
    void RenderSteps(SignalPeriod& period, double depth) const;
    // Brings count, heights and types within their limits, after they were read from outside.
    void Limit();
    bool operator==(const NyStepSequence&) const = default;

    int count = 8;
    std::array<float, MaxCount> values; // -1 to 1
    std::array<std::uint8_t, MaxCount> types{};
    bool baseLowest = true; // shapes rise from -1, not from 0
};

// What happens to the period once its layers are mixed, in this order. 0 changes nothing.
struct NySignalOperations {
    static constexpr int AddedHarmonics = 7; // the second to the eighth

    // From -1 to 1.
    double phase = 0;
    double skew = 0;
    double fullSkew = 0;
    double halve = 0;
    std::array<double, AddedHarmonics> harmonicLevel{};
    std::array<double, AddedHarmonics> harmonicPhase{}; // 0 to 1

    bool transformEnable = false;
    bool amplitudeTransformEnable = false;
};

// A period as a sum of sines, and what makes up such sums.
struct NySignalHarmonics {
    static constexpr int MaxCount = 256;
    static constexpr int UsualCount = 32;
    using Values = std::array<float, MaxCount>; // from the fundamental on, each from 0 to 1

    int count = UsualCount;
    Values magnitudes{1}; // the square roots of the amplitudes
    Values phases{};

    double harmonicity = 0.5; // from -1, only dissonant ones, to 1, only octaves
    double slope = -0.5;      // from -1, dark, to 1, bright
    double fullness = 0.5;
    double fundamentalMinimum = 0.75;
    std::int64_t seed = static_cast<std::int64_t>(NyRandom64.Next());

    double sampleRatio = 1;      // the share of what was found in the sample
    double samplePosition = 0.2; // where it is looked for
    NyString sampleFilePath;
    std::shared_ptr<const NyAudioSample> sample; // of that file; null until an editor loads it
    NyAudioSample extractedPeriod;
    NyString analysisMessage;

    struct PostProcess {
        double sharpen = 0; // from -1
        double noise = 0;
        double clean = 0;
        double compress = 0;
        double harmonize = 0;
    } postProcess;
};

// All that decides the period of a signal generator. Numbers go from 0 to 1 where nothing else is said.
struct NySignalSettings {
    enum class Mode { Normal, Harmonics };
    static constexpr double UsualShape = 5; // the sine

    NySignalSettings();
    // Only what the mode uses is written. What is loaded is brought within its limits.
    void Store(const NyStoreContext& context);

    Mode mode = Mode::Normal;

    // The layers of the normal mode, from the lowest: a built-in wave, a drawn one, steps, a recorded one.
    double shape = UsualShape; // 0 to 15; between whole numbers two waves are mixed
    NyEnvelope envelope;
    double envelopeDepth = 0;
    NyStepSequence steps;
    double stepDepth = 0;
    bool hasCustomSample = false;
    SignalPeriod customSample{};
    double customSampleDepth = 0;

    NySignalOperations operations;
    NyEnvelope transform; // of time
    double smoothness = 0;
    NyEnvelope amplitudeTransform;

    NySignalHarmonics harmonics;
};

template <>
inline constexpr std::string_view NyIdentifiersOf<NySignalSettings::Mode>[] { "Normal", "Harmonics" };
