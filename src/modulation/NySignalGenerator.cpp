/*
 * Computes one period of a signal into output, either as a sum of harmonics through an inverse FFT
 * or as a mix of layers that then runs through a fixed chain of operations. Compute does this from
 * the current settings; Load and Reset call it themselves, while after SetCustomSample the caller
 * has to. Load and Reset hold the lock during that call and Compute takes it again, so one thread
 * must be able to take it twice.
 */
#include "modulation/NySignalGenerator.h"

#include "core/Negligible.h"
#include "core/Rounding.h"
#include "dsp/Resampling.h"
#include "io/xml/NyXmlItem.h"
#include "modulation/NyEnvelopeComputer.h"
#include "platform/vector/VectorArithmetic.h"

namespace {

constexpr int Length = SignalPeriodLength;
// Also the mask that wraps an index round the period, which needs Length to be a power of two.
constexpr int Last = Length - 1;

bool IsZero(double value)
{
    return std::abs(value) < Negligible;
}

bool IsOn(double weight)
{
    return weight >= 0.00001;
}

bool IsFull(double weight)
{
    return weight >= 0.99999;
}

void Mix(SignalPeriod& period, const SignalPeriod& layer, double weight)
{
    const auto share = static_cast<float>(weight);
    VectorMix2(period.data(), period.data(), 1 - share, layer.data(), share, Length);
}

// A step of 1 / Length stops short of x = 1, where the next period starts; 1 / Last ends on it.
SignalPeriod Render(const NyEnvelope& envelope, double step)
{
    SignalPeriod period;
    NyEnvelopeComputer(envelope).RenderFloat(period.data(), 0, step, Length);
    return period;
}

void Normalise(SignalPeriod& period, float lowestPeak)
{
    if (const float peak = VectorMaxAbs(period.data(), Length); peak > lowestPeak)
        ScaleFloatArray(period.data(), Length, 1 / peak);
}

// Between two points, and round the ends of the period.
double ReadAt(const SignalPeriod& period, double position)
{
    // Rounds down for negative positions too: -0.25 gives index -1, wrapped to the last point, and
    // fraction 0.75.
    const double whole = std::floor(position);
    const auto index = static_cast<std::int64_t>(whole);
    const double fraction = position - whole;
    return (1 - fraction) * period[index & Last] + fraction * period[(index + 1) & Last];
}

// Each point takes the value from the position that the function names for it.
template <class Function>
void Warp(SignalPeriod& period, Function positionOf)
{
    const SignalPeriod before = period;
    for (int i = 0; i < Length; ++i)
        period[i] = static_cast<float>(ReadAt(before, positionOf(i)));
}

void ShiftPhase(SignalPeriod& period, double phase)
{
    // The mask wraps phases outside 0 to 1 as well: -0.25 shifts like 0.75.
    const int shift = static_cast<int>(RoundHalfUp(phase * Length)) & Last;
    std::ranges::rotate(period, period.end() - shift);
}

// Along the cubic from 0 to 1 that has one slope at both ends.
void Skew(SignalPeriod& period, double skew)
{
    // Skew 0 gives slope 1, the straight line. At skew 1 the slope is 3, the steepest at which the
    // cubic does not turn back; t = 0.25 then reads from 0.4375.
    Warp(period, [slope = std::pow(3, skew)](int i) {
        const double t = i / double{Last};
        return Last * double{static_cast<float>((((2 * slope - 2) * t + 3 - 3 * slope) * t + slope) * t)};
    });
}

void FullSkew(SignalPeriod& period, double skew)
{
    // Both ends stay in place. At t = 0.5, skew 1 reads from about 0.001 and skew -1 from about
    // 0.999.
    Warp(period, [=, power = std::pow(10, std::abs(skew))](int i) {
        const double t = i / double{Last};
        return Last * (skew > 0 ? std::pow(t, power) : 1 - std::pow(1 - t, power));
    });
}

// Moves the middle of the period. Each half keeps two points at least.
void Halve(SignalPeriod& period, double halve)
{
    constexpr int Half = Length / 2;
    const int middle = Half + static_cast<int>(std::clamp(halve, -1.0, 1.0) * (Half - 2));
    if (middle == Half)
        return;
    // Source and target overlap, so both halves are resampled from a copy.
    const SignalPeriod before = period;
    ResampleLinearCopy(period.data(), middle, before.data(), Half);
    ResampleLinearCopy(period.data() + middle, Length - middle, before.data() + Half, Half);
}

void AddHarmonics(SignalPeriod& period, const NySignalOperations& operations)
{
    const SignalPeriod fundamental = period;
    for (int k = 0; k < NySignalOperations::AddedHarmonics; ++k) {
        const double level = operations.harmonicLevel[k];
        const double start = operations.harmonicPhase[k] * Length;
        if (IsZero(level))
            continue;
        // Reads the fundamental k + 2 times as fast, from a copy so that one harmonic does not
        // feed the next. The start is not multiplied by that factor, so the phase is a part of the
        // harmonic's own cycle.
        for (int i = 0; i < Length; ++i)
            period[i] += static_cast<float>(level * ReadAt(fundamental, start + (k + 2) * i));
    }
}

void TransformAmplitude(SignalPeriod& period, const NyEnvelope& transform)
{
    NyEnvelopeComputer curve(transform);
    for (float& value : period) {
        // Samples rise and fall, while GetValue only moves forward.
        curve.Seek(value);
        value = static_cast<float>(curve.GetValue(value));
    }
}

} // namespace

NySignalGenerator::NySignalGenerator()
{
    Compute();
}

void NySignalGenerator::Compute()
{
    const NyLockGuard guard(Lock());
    if (mode == Mode::Harmonics)
        return SumHarmonics();
    if (!hasCustomSample)
        customSampleDepth = 0;
    shape = std::clamp(shape, 0.0, SignalShapeCount - 1.0);
    MixLayers();
    ApplyOperations();
}

// What lies beneath a full layer is not computed. The steps are rendered with their depth, and mixed by it
// again unless they lie on a full envelope alone.
void NySignalGenerator::MixLayers()
{
    if (IsFull(customSampleDepth)) {
        output = customSample;
        return;
    }

    const bool hasSample = IsOn(customSampleDepth);
    // A full layer may still be mixed with a share just below 1, so what lies beneath has to be
    // silent.
    if (IsFull(envelopeDepth) || IsFull(stepDepth)) {
        output.fill(0);
    } else {
        const auto [index, fraction] = SignalShapeIndex(shape);
        output = GetSignalShapeTable(index);
        Mix(output, GetSignalShapeTable(index + 1), fraction);
    }

    const bool isEnvelopeAlone = IsFull(envelopeDepth) && !hasSample;
    if (IsOn(envelopeDepth) && !IsFull(stepDepth))
        Mix(output, Render(envelope, 1.0 / Length), isEnvelopeAlone ? 1 : envelopeDepth);

    if (IsOn(stepDepth)) {
        SignalPeriod layer{};
        steps.RenderSteps(layer, stepDepth);
        // With a depth of 0.5, the output keeps a share of 0.5 either way, and the layer gets 1
        // when added, else 0.5.
        const bool isAdded = isEnvelopeAlone || (IsFull(stepDepth) && !hasSample);
        const auto share = static_cast<float>(stepDepth);
        VectorMix2(output.data(), output.data(), 1 - share, layer.data(), isAdded ? 1 : share, Length);
    }
    if (hasSample)
        Mix(output, customSample, customSampleDepth);
}

void NySignalGenerator::ApplyOperations()
{
    constexpr double WidestSmoothing = 256; // in points to either side
    constexpr float LowestPeak = 0.1f;      // what is quieter stays so

    ShiftPhase(output, operations.phase);
    if (!IsZero(operations.skew))
        Skew(output, operations.skew);
    if (!IsZero(operations.fullSkew))
        FullSkew(output, operations.fullSkew);
    Halve(output, operations.halve);
    AddHarmonics(output, operations);
    // The curve's y is the place to read from, as a part of the period: 0.25 reads a quarter of
    // the way in, and 1 wraps to the start.
    if (operations.transformEnable)
        Warp(output, [times = Render(transform, 1.0 / Last)](int i) { return double{times[i]} * Length; });
    if (smoothness > 0) {
        smoothing.SetRadius(smoothness * WidestSmoothing);
        // Circular, so that the ends of the period still fit together.
        smoothing.ConvolveCircular(output.data(), output.data(), Length);
    }
    // A peak of 0.5 is raised to 1, while one of 0.05 becomes 0.5. This comes before the amplitude
    // transform, whose curve thus gets values from -1 to 1.
    ScaleFloatArray(output.data(), Length, 1 / std::max(VectorMaxAbs(output.data(), Length), LowestPeak));
    if (operations.amplitudeTransformEnable)
        TransformAmplitude(output, amplitudeTransform);
}

void NySignalGenerator::SumHarmonics()
{
    output.fill(0);
    for (int k = 0; k < harmonics.count; ++k) {
        // Magnitude 0.5 gives amplitude 0.25. Each harmonic fills a pair of real and imaginary
        // part, the first one at 2 and 3; 0 and 1 stay empty, so there is no constant part. The
        // last index is 2 * count + 1 and has to fit into output.
        const float amplitude = harmonics.magnitudes[k] * harmonics.magnitudes[k];
        const float angle = harmonics.phases[k] * 2 * std::numbers::pi_v<float>;
        output[2 * (k + 1)] = amplitude * std::sin(angle);
        output[2 * (k + 1) + 1] = -amplitude * std::cos(angle);
    }
    fft.Inverse(output.data());
    Normalise(output, 1e-10f);
}

void NySignalGenerator::Reset()
{
    const NyLockGuard guard(Lock());
    mode = Mode::Normal;
    envelopeDepth = stepDepth = customSampleDepth = smoothness = 0;
    steps.baseLowest = true;
    hasCustomSample = false;
    operations = {};
    harmonics = {};
    Compute();
}

void NySignalGenerator::CopyFrom(const NySignalGenerator& other)
{
    const NyLockGuard guard(other.Lock());
    NySignalSettings::operator=(other);
    // The finished period is copied too, so nothing is computed here.
    output = other.output;
    smoothing = other.smoothing;
    lock = other.lock;
}

void NySignalGenerator::Save(NyXmlItem& item)
{
    const NyLockGuard guard(Lock());
    Store({true, item});
    presets.StoreCurrentIndex({true, item});
}

void NySignalGenerator::Load(NyXmlItem& item)
{
    const NyLockGuard guard(Lock());
    Store({false, item});
    presets.StoreCurrentIndex({false, item});
    // Under the same guard, so that others who take the lock do not see new settings with an old
    // output.
    Compute();
}

void NySignalGenerator::SetCustomSample(const NyAudioSample& sample)
{
    if (sample.IsEmpty())
        throw NyException("Specified sample is empty");
    const NyLockGuard guard(Lock());
    for (int i = 0; i < Length; ++i) {
        // Picks the sample at or before each place in the first channel, without interpolation.
        // The 64 bits keep the product from overflowing.
        const float value = sample.Channel(0)[std::int64_t{i} * sample.SampleCount() / Length];
        customSample[i] = std::isfinite(value) ? value : 0;
    }
    Normalise(customSample, 1e-8f);
    hasCustomSample = true;
}

bool NySignalGenerator::StorePreset(NyXmlItem& preset, const PresetStoring& storing)
{
    // Without a name, nothing is saved.
    if (!AskNewPresetName(preset, storing))
        return false;
    Save(preset);
    return true;
}

bool NySignalGenerator::LoadPreset(NyXmlItem& preset, NyObject*)
{
    Load(preset);
    return true;
}
