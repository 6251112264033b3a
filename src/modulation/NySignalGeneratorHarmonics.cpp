/*
 * Builds the harmonics that make up a period, from a given period, a recording or a seed.
 * GenerateHarmonics runs the whole path: FindExcerpt picks a place in the sample and finds its
 * pitch, AnalyzeSample cuts one period there, and AnalyzeWaveform turns that into magnitudes and
 * phases; a series drawn from the seed is then mixed in, scaled and post-processed. Settings,
 * magnitudes and the remembered excerpt are shared between threads under Lock, but the pitch
 * search runs without it. RandomizeGenerator changes settings alone, so new magnitudes come with
 * the next GenerateHarmonics.
 */
#include "modulation/NySignalGenerator.h"

#include "core/Negligible.h"
#include "core/Rounding.h"
#include "dsp/NyPitchDetectorFFT.h"
#include "dsp/Resampling.h"
#include "platform/vector/VectorArithmetic.h"
#include "platform/vector/VectorMath.h"

#include <numbers>
#include <optional>

// The operations of NySignalGenerator that make up harmonics: from a period, from a recording, from a seed.

namespace {

using Magnitudes = NySignalHarmonics::Values;

constexpr int Length = SignalPeriodLength;
constexpr int Count = NySignalHarmonics::MaxCount;
constexpr double Inaudible = 0.00001;

// By the interval in semitones, from the octave on.
constexpr double HarmonicConsonance[12]{1.0, 0.1, 0.6, 0.3, 0.3, 0.5, 0.15, 0.8, 0.15, 0.4, 0.45, 0.2};

// The same numbers from 0 to 1 for the same seed.
class SeededDraws {
public:
    explicit SeededDraws(std::uint64_t seed)
        : sequence((seed + 1) * (seed * 0xABCDEF12))
    {
    }
    double Next() { return static_cast<double>(sequence.Next()) / 0x1p64; }

private:
    NyRandomSequence<std::uint64_t> sequence;
};

// How much of a harmonic is wanted, by how well it sounds with the fundamental.
double WeighHarmonic(int number, double harmonicity)
{
    // Harmonic 3 lies 19.02 semitones above the fundamental: nearest 19, so interval 7 with 0.8,
    // of which the detuning takes just 0.0015. Harmonic 7 at 33.69 is nearest to 34, interval 10,
    // and its detuning of 0.62 leaves 0.06 of 0.45.
    const double semitones = 12 * std::log2(number);
    const double nearest = RoundHalfUp(semitones);
    const double detuning = 2 * (semitones - nearest);
    const double consonance =
        std::max(HarmonicConsonance[static_cast<int>(nearest) % 12] - detuning * detuning, 0.0);

    const double liking = harmonicity < 0 ? 1 - consonance : consonance;
    const double strength = std::abs(harmonicity);
    // Both branches meet at a strength of 0.5, where the weight is the liking itself. Towards 0
    // all weights approach 1; towards 1 the exponent grows to 5, so that 0.8 falls to 0.33.
    return strength >= 0.5 ? std::pow(liking, 8 * (strength - 0.5) + 1) : 1 - 2 * strength * (1 - liking);
}

// Mixes a random series into the magnitudes, by its share.
void DrawSeries(NySignalHarmonics& harmonics, double share, SeededDraws& draws)
{
    Magnitudes& magnitudes = harmonics.magnitudes;
    // A fullness of 0.5 gives a sparseness of 0.001, and the level below runs from about -0.98 to
    // 1.2 before it is clamped: some 45 of 100 harmonics fall silent. At a fullness of 0 about
    // five in six do.
    const double sparseness = std::pow(1 - harmonics.fullness, 10);
    const double steepness = 10 * harmonics.slope * harmonics.slope;

    Magnitudes series;
    series[0] = static_cast<float>(std::lerp(harmonics.fundamentalMinimum, 1, draws.Next()));
    magnitudes[0] = static_cast<float>(magnitudes[0] * (1 - share));
    for (int k = 1; k < Count; ++k) {
        // Two draws are taken per harmonic whatever the settings are, so moving slope or fullness
        // reshapes the same series instead of drawing another.
        magnitudes[k] = static_cast<float>(share * draws.Next() + (1 - share) * magnitudes[k]);
        const double level =
            std::clamp(std::lerp(-1000 * sparseness, 1 + 200 * sparseness, draws.Next()), 0.0, 1.0);
        const double place = static_cast<double>(k) / Count;
        const double tilt = std::pow(harmonics.slope >= 0 ? place : 1 - place, steepness);
        series[k] = static_cast<float>(tilt * level * WeighHarmonic(k + 1, harmonics.harmonicity));
    }
    VectorMix2(magnitudes.data(), magnitudes.data(), static_cast<float>(1 - share), series.data(),
        static_cast<float>(share), Count);
}

void Sharpen(Magnitudes& magnitudes, double amount)
{
    const auto power = static_cast<float>(std::pow(4, amount));
    for (float& magnitude : magnitudes)
        magnitude = std::pow(magnitude, power);
}

void AddNoise(Magnitudes& magnitudes, double amount, SeededDraws& draws)
{
    for (float& magnitude : std::span(magnitudes).subspan(1))
        magnitude = std::clamp(static_cast<float>(amount * (2 * draws.Next() - 1) + magnitude), 0.0f, 1.0f);
}

// A gate with a short ramp below its threshold.
void Clean(Magnitudes& magnitudes, float threshold)
{
    // At a threshold of 0.5 the gate is closed up to 0.45; 0.48 becomes 10 * 0.03 = 0.3, and at
    // 0.5 the ramp meets the unchanged values without a jump.
    const auto closed = static_cast<float>(0.9 * threshold);
    for (float& magnitude : magnitudes) {
        if (magnitude < threshold)
            magnitude = threshold / (threshold - closed) * std::max(magnitude - closed, 0.0f);
    }
}

// Along two lines from 0 to 1, whose knee rises with the amount.
void Compress(Magnitudes& magnitudes, double amount)
{
    // 0.499 rather than 0.5 keeps the knee above 0, since it is a divisor. An amount of 0.5 puts
    // the knee at 0.25 and its level at 0.75, so 0.1 becomes about 0.3.
    const auto knee = static_cast<float>(0.5 - 0.499 * amount);
    const float level = 1 - knee;
    for (float& magnitude : magnitudes)
        magnitude = magnitude < knee ? level / knee * magnitude : level + knee / level * (magnitude - knee);
}

// Each harmonic adds to its octaves, less and less.
void Harmonize(Magnitudes& magnitudes, float amount)
{
    // From the top down, so that a harmonic passes on its own level before lower ones add to it.
    // With an amount of 0.5 a fundamental of 1 adds 0.5, 0.25 and 0.125 to harmonics 2, 4 and 8.
    for (int number = Count / 2; number >= 1; --number) {
        float level = magnitudes[number - 1];
        for (int octave = 2 * number; octave <= Count && level >= Inaudible; octave *= 2)
            magnitudes[octave - 1] += level *= amount;
    }
}

// The order matters: noise comes before the gate, which can remove it again, and harmonizing comes
// last, as its sums may exceed 1 until the final clamp.
void PostProcess(Magnitudes& magnitudes, const NySignalHarmonics::PostProcess& settings, SeededDraws& draws)
{
    if (std::abs(settings.sharpen) >= Negligible)
        Sharpen(magnitudes, settings.sharpen);
    if (settings.noise > Inaudible)
        AddNoise(magnitudes, settings.noise, draws);
    if (settings.clean > Inaudible)
        Clean(magnitudes, static_cast<float>(settings.clean));
    if (settings.compress > Inaudible)
        Compress(magnitudes, settings.compress);
    if (settings.harmonize > Inaudible)
        Harmonize(magnitudes, static_cast<float>(settings.harmonize));
    ClampFloatArray(magnitudes.data(), Count, 0, 1);
}

std::span<const float> SignalFrom(const NyAudioSample& sample, int start)
{
    return {sample.Channel(0) + start, sample.Channel(0) + sample.SampleCount()};
}

// In hertz, from the first second; 0 when there is none.
double DetectPitch(std::span<const float> signal, double rate)
{
    NyPitchDetectorFFT detector;
    detector.SetSampleRate(rate);
    detector.minFrequency = 20;
    // std::clamp needs a lower limit that is not above the upper one: FindExcerpt leaves at least
    // Length values from the start on.
    const double count = std::clamp<double>(RoundHalfUp(rate), Length, static_cast<double>(signal.size()));
    detector.AddSamples(signal.data(), static_cast<int>(count));
    return detector.Frequency();
}

// The first value from `first` to `last` with which the signal rises through 0.
std::optional<int> FindRise(std::span<const float> signal, int first, int last)
{
    for (int i = first; i <= last && i < std::ssize(signal); ++i) {
        if (signal[i - 1] < 0 && signal[i] >= 0)
            return i;
    }
    return std::nullopt;
}

// From one rise through 0 up to the next that is about a period later.
std::span<const float> CutPeriod(std::span<const float> signal, int periodLength)
{
    const int lastWithRoom = static_cast<int>(signal.size()) - Length;
    const auto rest = signal.subspan(FindRise(signal, 1, Length).value_or(std::min(Length, lastWithRoom)));
    // Beginning 2 values early allows for a pitch found slightly too low, and still passes over
    // rises inside the period. For 100 values the search begins at 98; a rise at 100 makes a cut
    // of 101, closing value included.
    const int last = FindRise(rest, std::max(periodLength - 2, 1), Length - 1).value_or(Length - 1);
    return rest.first(std::min<std::size_t>(last + 1, rest.size()));
}

} // namespace

void NySignalGenerator::AnalyzeWaveform(const SignalPeriod& period)
{
    constexpr double Turn = 2 * std::numbers::pi;
    const NyLockGuard guard(Lock());
    // A copy, because the transform works in place and because the period may be the output, which
    // Compute makes anew.
    SignalPeriod spectrum = period;
    fft.Forward(spectrum.data());
    VectorAddConstant(spectrum.data(), Length, 1e-15f);

    const float* const bins = spectrum.data() + 2; // from the fundamental on
    float* const magnitudes = harmonics.magnitudes.data();
    VectorMagnitude(magnitudes, bins, Count);
    VectorSquareRoot(magnitudes, magnitudes, Count);
    VectorNormalise(magnitudes, magnitudes, Count);
    for (int k = 0; k < Count; ++k) {
        // 1.25 is a quarter turn plus a whole one that keeps the number positive for fmod: an
        // angle of -0.25 turns gives 0, an angle of 0 gives 0.25. Just below a whole turn is as
        // good as 0, and the angle of a nearly silent harmonic means little, so both become 0.
        const double afterSine = std::fmod(std::atan2(bins[2 * k + 1], bins[2 * k]) / Turn + 1.25, 1);
        harmonics.phases[k] =
            magnitudes[k] > 0.001 && afterSine < 0.99999 ? static_cast<float>(afterSine) : 0;
    }
    mode = Mode::Harmonics;
    Compute();
}

// The search for the pitch takes long: nobody has to wait for it, and it is not repeated for the same place.
NySignalGenerator::Excerpt NySignalGenerator::FindExcerpt()
{
    NyLockGuard guard(Lock());
    const int count = harmonics.sample ? harmonics.sample->SampleCount() : 0;
    if (count < Length)
        return lastExcerpt = {};
    Excerpt excerpt{harmonics.sample,
        std::max(std::min(count - 2 * Length, static_cast<int>(harmonics.samplePosition * count)), 0)};
    if (excerpt.sample == lastExcerpt.sample && excerpt.start == lastExcerpt.start)
        return lastExcerpt;
    // From here on the copy is used: it keeps the sample alive even if another thread replaces it
    // meanwhile.
    guard.Unlock();

    excerpt.pitch = DetectPitch(SignalFrom(*excerpt.sample, excerpt.start), excerpt.sample->sampleRate);
    const NyLockGuard again(Lock());
    return lastExcerpt = excerpt;
}

// Leaves the harmonics of one period of the sample, and a message in any case.
bool NySignalGenerator::AnalyzeSample(const Excerpt& excerpt)
{
    constexpr double LowestPitch = 10;
    if (!excerpt.sample) {
        harmonics.analysisMessage = Translate("Sample not loaded or too short.");
        return false;
    }
    const double pitch = excerpt.pitch;
    // Negated, so that a pitch that is not a number is refused as well.
    if (!(pitch > LowestPitch)) {
        harmonics.analysisMessage = Translate("Unable to detect sample pitch.");
        return false;
    }

    const NyAudioSample& sample = *excerpt.sample;
    const auto cut = CutPeriod(SignalFrom(sample, excerpt.start),
        static_cast<int>(std::min<double>(sample.sampleRate / pitch, Length)));
    SignalPeriod period;
    ResampleLinearCopy(period.data(), Length, cut.data(), static_cast<int>(cut.size()));
    for (float& value : period) // files of floats may hold anything
        value = std::abs(value) < 1e9f ? value : 0;
    harmonics.extractedPeriod.SetFormat(1, sample.sampleRate, Length, false);
    std::ranges::copy(period, harmonics.extractedPeriod.Channel(0));
    // Overwrites magnitudes and phases and switches the mode. It takes the lock that
    // GenerateHarmonics holds already, so the lock has to allow this to the same thread.
    AnalyzeWaveform(period);
    harmonics.analysisMessage = FormatText(
        Translate("Sample analyzed successfuly.\nDetected pitch {0}Hz, length of a period {1} samples"),
        pitch, cut.size());
    return true;
}

void NySignalGenerator::GenerateHarmonics()
{
    // Before the guard: if the lock were held here, FindExcerpt could not release it for the
    // search.
    const Excerpt excerpt = FindExcerpt();
    const NyLockGuard guard(Lock());
    // Without a usable excerpt the share is 1 and nothing remains of the former magnitudes, while
    // the phases stay. A sampleRatio of 0.75 leaves 0.25 to the draws.
    const double drawnShare = AnalyzeSample(excerpt) ? 1 - harmonics.sampleRatio : 1;
    SeededDraws draws(static_cast<std::uint64_t>(harmonics.seed));
    if (std::abs(drawnShare) >= Negligible)
        DrawSeries(harmonics, drawnShare, draws);
    if (const float largest = VectorMaximum(harmonics.magnitudes.data(), Count); largest > 1e-10f)
        ScaleFloatArray(harmonics.magnitudes.data(), Count, 1 / largest);
    PostProcess(harmonics.magnitudes, harmonics.postProcess, draws);
}

void NySignalGenerator::RandomizeGenerator(double amount)
{
    const NyLockGuard guard(Lock());
    NySignalHarmonics::PostProcess& post = harmonics.postProcess;
    const auto optional = {&post.noise, &post.clean, &post.compress, &post.harmonize, &harmonics.sampleRatio};
    if (amount < 1) {
        const auto move = [amount](double& setting, double minimum) {
            setting = std::clamp(setting + DrawRandomBipolar() * amount, minimum, 1.0);
        };
        move(harmonics.harmonicity, -1);
        move(harmonics.slope, -1);
        move(harmonics.fullness, 0);
        move(harmonics.fundamentalMinimum, 0);
        move(post.sharpen, -1);
        for (double* const setting : optional)
            move(*setting, 0);
        return;
    }

    const auto drawOrNone = [] { return DrawRandomFraction() > 0.5 ? 0 : DrawRandomFraction(); };
    // The root favours consonance: fractions above 0.25 give a positive value. The square below
    // favours dark slopes, which it gives up to a fraction of 0.71.
    harmonics.harmonicity = 2 * std::sqrt(DrawRandomFraction()) - 1;
    harmonics.slope = 2 * std::pow(DrawRandomFraction(), 2) - 1;
    harmonics.fullness = DrawRandomFraction();
    harmonics.fundamentalMinimum = std::sqrt(DrawRandomFraction());
    harmonics.seed = static_cast<std::int64_t>(NyRandom64.Next());
    post.sharpen = 2 * drawOrNone() - 1;
    for (double* const setting : optional)
        *setting = drawOrNone();
}
