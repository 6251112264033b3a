/*
 * Stores and loads the settings of a signal generator, and renders its steps into a period. One
 * set of functions serves both directions, with isStoring to tell them apart, so names and limits
 * stand in one place. Store handles the mode first, since it decides whether the layers and
 * operations or the harmonics follow. Counts come before the lists they measure, and loaded lists
 * are limited before they serve as levels or table numbers.
 */
#include "modulation/NySignalSettings.h"

#include "core/files/Paths.h"
#include "io/streams/NyMemoryStream.h"
#include "io/xml/NyXmlItem.h"

#include <algorithm>
#include <cmath>

namespace {

// What is no number becomes 0.
void LimitAll(std::span<float> values, float minimum, float maximum)
{
    // std::clamp would hand NaN on, as comparisons with it are false; infinities end at a limit.
    for (float& value : values)
        value = std::isnan(value) ? 0 : std::clamp(value, minimum, maximum);
}

// The child to store in, or to load from if there is one.
NyXmlItem* ChildOf(const NyStoreContext& context, const NyString& name)
{
    return context.isStoring ? &context.item.GetOrAddSubItem(name) : context.item.FindSubItem(name);
}

void StoreEnvelope(const NyStoreContext& context, const NyString& name, NyEnvelope& envelope)
{
    if (NyXmlItem* const item = ChildOf(context, name))
        envelope.Store({context.isStoring, *item});
}

// What a payload shorter than the values means: an error, or zeros for the rest.
enum class Missing { IsWrong, IsZero };

// A payload that cannot be read changes nothing.
void StoreFloats(const NyStoreContext& context, const NyString& name, std::span<float> values, float minimum,
    Missing missing = Missing::IsWrong)
{
    NyXmlItem* const item = ChildOf(context, name);
    if (!item)
        return;
    if (context.isStoring)
        return item->SetBinaryContent(values.data(), values.size_bytes(), NyPayload::Compressed);
    if (values.empty())
        return;
    // Read aside first, so that the values stay whole if reading fails midway. It starts as zeros,
    // which remain where a shorter payload ends: 20 floats for 32 values leave 12 at 0.
    std::vector<float> loaded(values.size());
    if (missing == Missing::IsZero) {
        NyMemoryStream payload;
        item->GetBinaryContent(payload, NyPayload::Compressed);
        payload.Read(loaded.data(), values.size_bytes());
    } else {
        item->GetBinaryContent(loaded.data(), values.size_bytes(), NyPayload::Compressed);
    }
    LimitAll(loaded, minimum, 1);
    std::ranges::copy(loaded, values.begin());
}

void StoreSteps(const NyStoreContext& context, NyStepSequence& steps, double& depth)
{
    // The item may be there from an earlier store; a list shortened from 12 to 8 steps must not
    // keep old entries.
    if (context.isStoring)
        context.item.children.Clear();
    // The count has to be within its limits before the spans below are cut by it, as they may not
    // exceed the arrays.
    context.StoreNumber("StepItemCount", steps.count, 1, NyStepSequence::MaxCount);
    context.StoreNumber("StepDepth", depth, 0, 1);
    context.StoreSwitch("StepBaseLowest", steps.baseLowest, true);
    context.StoreFloatList(std::span(steps.values).first(steps.count), "Item");
    context.StoreByteList(std::span(steps.types).first(steps.count), "Types");
    steps.Limit();
}

void StoreCustomSample(const NyStoreContext& context, NySignalSettings& settings)
{
    const NyString name = "CustomSample";
    if (context.isStoring && !settings.hasCustomSample)
        return context.item.DeleteSubItemsNamed(name);

    NyXmlItem* const item = ChildOf(context, name);
    StoreFloats(context, name, settings.customSample, -1);
    // No flag is stored: on loading, the presence of the child is the flag. Without it the depth
    // becomes 0 too, though the old values stay in the array.
    settings.hasCustomSample = item != nullptr;
    if (item)
        NyStoreContext{context.isStoring, *item}.StoreNumber("Depth", settings.customSampleDepth, 0, 1);
    else
        settings.customSampleDepth = 0;
}

void StoreOperations(const NyStoreContext& context, NySignalSettings& settings)
{
    NySignalOperations& operations = settings.operations;
    context.StoreNumber("Phase", operations.phase, -1, 1, 0);
    context.StoreNumber("Skew", operations.skew, -1, 1, 0);
    context.StoreNumber("FullSkew", operations.fullSkew, -1, 1, 0);
    context.StoreNumber("Halve", operations.halve, -1, 1, 0);
    for (int i = 0; i < NySignalOperations::AddedHarmonics; ++i) {
        const NyString number = NyString::FromInt64(i + 2);
        context.StoreNumber("Harmonic" + number, operations.harmonicLevel[i], -1, 1, 0);
        context.StoreNumber("HarmonicPhase" + number, operations.harmonicPhase[i], 0, 1, 0);
    }
    context.StoreSwitch("TransformEnable", operations.transformEnable, false);
    context.StoreSwitch("AmplitudeTransformEnable", operations.amplitudeTransformEnable, false);
    StoreEnvelope(context, "Transform", settings.transform);
    StoreEnvelope(context, "AmplitudeTransform", settings.amplitudeTransform);
}

void StoreNormalMode(const NyStoreContext& context, NySignalSettings& settings)
{
    context.StoreNumber("value", settings.shape, 0, SignalShapeCount - 1);
    context.StoreNumber("Smoothness", settings.smoothness, 0, 1);
    // Cleared first, so that the former depth cannot outlast a load that brings none.
    if (!context.isStoring)
        settings.envelopeDepth = 0;
    context.StoreNumber("EnvelopeDepth", settings.envelopeDepth, 0, 1);
    StoreEnvelope(context, "Envelope", settings.envelope);
    if (NyXmlItem* const item = ChildOf(context, "Step"))
        StoreSteps({context.isStoring, *item}, settings.steps, settings.stepDepth);
    StoreCustomSample(context, settings);
    // Added even on loading, unlike the children that ChildOf looks for: with an empty item the
    // numbers fall back to their defaults, where skipping would keep the former ones.
    StoreOperations({context.isStoring, context.item.GetOrAddSubItem("Operations")}, settings);
}

void StoreSeries(const NyStoreContext& context, NySignalHarmonics& harmonics)
{
    // With a count of 32, harmonics from the 33rd on are neither written nor changed by loading.
    context.StoreNumber("Count", harmonics.count, 0, NySignalHarmonics::MaxCount);
    const auto magnitudes = std::span(harmonics.magnitudes).first(harmonics.count);
    const auto phases = std::span(harmonics.phases).first(harmonics.count);
    // On storing, the child is created here, so the older form is met on loading alone.
    if (ChildOf(context, "Magnitudes")) {
        // A mix of presets has the count of one and the series of another.
        StoreFloats(context, "Magnitudes", magnitudes, 0, Missing::IsZero);
        StoreFloats(context, "Phases", phases, 0, Missing::IsZero);
    } else { // the older form
        context.StoreFloatList(magnitudes, "X");
        context.StoreFloatList(phases, "Y");
        LimitAll(magnitudes, 0, 1);
        LimitAll(phases, 0, 1);
    }
}

// The sample of another file must not pass for that of this one.
void SetSampleFilePath(NySignalHarmonics& harmonics, const NyString& path)
{
    // std::exchange sets the new path and returns the old one; the same path again keeps the
    // loaded sample and its results.
    if (std::exchange(harmonics.sampleFilePath, path) == path)
        return;
    harmonics.sample = nullptr;
    harmonics.extractedPeriod.Clear();
    harmonics.analysisMessage = {};
}

void StoreHarmonics(const NyStoreContext& context, NySignalHarmonics& harmonics)
{
    StoreSeries(context, harmonics);
    context.StoreNumber("Harmonicity", harmonics.harmonicity, -1, 1);
    context.StoreNumber("Slope", harmonics.slope, -1, 1);
    context.StoreNumber("Fullness", harmonics.fullness, 0, 1);
    context.StoreNumber("FundamentalMinimum", harmonics.fundamentalMinimum, 0, 1);
    context.StoreNumber("SampleRatio", harmonics.sampleRatio, 0, 1);
    context.StoreNumber("SamplePosition", harmonics.samplePosition, 0, 1);

    NyXmlItem& item = context.item;
    if (context.isStoring) {
        // A seed uses all 64 bits, of which a double keeps 53; one bit lost would draw another
        // series.
        item.SetAttribute("Seed", harmonics.seed);
        item.SetAttribute("SampleFilePath", ToStoredPath(harmonics.sampleFilePath));
    } else {
        // GetAttribute without a name reads the one that HasAttribute has just found, so no other
        // lookup may come between.
        if (item.HasAttribute("Seed"))
            harmonics.seed = NyStringUtils::TextToInt64(item.GetAttribute());
        if (item.HasAttribute("SampleFilePath"))
            SetSampleFilePath(harmonics, FromStoredPath(item.GetAttribute()));
    }

    NySignalHarmonics::PostProcess& post = harmonics.postProcess;
    context.StoreNumber("PostProcess.Sharpen", post.sharpen, -1, 1, 0);
    context.StoreNumber("PostProcess.Noise", post.noise, 0, 1, 0);
    context.StoreNumber("PostProcess.Clean", post.clean, 0, 1, 0);
    context.StoreNumber("PostProcess.Compress", post.compress, 0, 1, 0);
    context.StoreNumber("PostProcess.Harmonize", post.harmonize, 0, 1, 0);
}

} // namespace

NyStepSequence::NyStepSequence()
{
    for (int i = 0; i < MaxCount; ++i)
        values[i] = i % 2 == 0 ? 1 : -1;
}

void NyStepSequence::RenderSteps(SignalPeriod& period, double depth) const
{
    for (int step = 0; step < count; ++step) {
        const int start = SignalPeriodLength * step / count;
        // Taken from the next start, so that rounding leaves no gap or overlap: 10 values in 3
        // steps would start at 0, 3 and 6, the last step being 4 long.
        const int length = SignalPeriodLength * (step + 1) / count - start;
        const double height = values[step] * depth;
        // A table value of 0 lands on the base and 1 on the height: a height of 0.5 over a base of
        // -1 gives -0.25 halfway. Type 0 is flat at 1 and reaches its height with either base.
        const float base = baseLowest && types[step] != 0 ? -1 : 0;
        const auto table = GetStepTypeTable(types[step]);
        for (int i = 0; i < length; ++i)
            period[start + i] =
                static_cast<float>(table[StepTypeLength * i / length] * (height - base)) + base;
    }
}

void NyStepSequence::Limit()
{
    count = std::clamp(count, 1, MaxCount);
    LimitAll(values, -1, 1);
    for (std::uint8_t& type : types)
        type = std::min<std::uint8_t>(type, StepTypeCount - 1);
}

NySignalSettings::NySignalSettings()
{
    envelope.minY = -1;
    envelope.AddEndPoints(0, 0);
    // The ends are fixed at 0 before the inner points come in, so those stay movable while the
    // curve still meets itself where the period repeats.
    for (NyEnvelope::ControlPoint& end : envelope.points)
        end.isYFixed = true;
    envelope.points.insert(envelope.points.begin() + 1, {{.x = 0.25, .y = 1}, {.x = 0.75, .y = -1}});

    transform.AddEndPoints(0, 1);
    amplitudeTransform.minX = amplitudeTransform.minY = -1;
    amplitudeTransform.AddEndPoints(-1, 1);
}

void NySignalSettings::Store(const NyStoreContext& context)
{
    if (context.isStoring)
        context.item.SetAttribute("Mode", GetIdentifier(mode));
    else
        mode = ParseIdentifier<Mode>(context.GetAttribute("Mode"));

    // On loading, the settings of the other mode keep their former values.
    if (mode == Mode::Normal)
        StoreNormalMode(context, *this);
    else
        StoreHarmonics({context.isStoring, context.item.GetOrAddSubItem("Harmonics")}, harmonics);
}
