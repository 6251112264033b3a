/*
 * Offers a signal generator to the host in blocks of numbers, with one adapter object for each
 * block. A table built once at construction ties each row to a name, a mapping and the address of
 * a number inside the generator, and the base class reads and writes through it under the locks.
 * In the other direction, EditorCreated turns events of the editor into automation of the rows
 * concerned. Its handlers calculate row numbers, so the order of the tables and that arithmetic
 * have to change together.
 */
#include "effect/ParameterSignalGenerator.h"

#include "core/Rounding.h"
#include "modulation/ModulationEditors.h"
#include "modulation/NySignalGenerator.h"
#include "values/UnitTexts.h"

namespace {

constexpr double LastShape = SignalShapeCount - 1;
// ListHarmonicsFields must put exactly this many rows first, since EditorCreated looks for the
// level of harmonic i in row 10 + 2i and for its phase in row 11 + 2i.
constexpr int GeneratorSettings = 10; // they stand before the harmonics themselves
constexpr int ShownHarmonics = 64;

NyString FormatStepType(double type)
{
    return GetIdentifier(StepTypeNames, static_cast<int>(type));
}

// Takes a name first, then a number, cut to a whole one. The upper limit is one more than the last
// type; that normalises to 1, which the mapping's toPlain brings back to the last type.
double ParseStepType(const NyString& text)
{
    const int named = FindIdentifier(StepTypeNames, text);
    return named >= 0 ? named : std::clamp<double>(std::trunc(ParseNumber(text)), 0, StepTypeCount);
}

NyString Numbered(const NyString& name, int index)
{
    return name + NyString::FromInt64(index + 1);
}

} // namespace

// The base needs the table before record and block exist, which is why ListFields is static and
// gets the generator as an argument. The rows keep addresses inside the generator and record is a
// reference, so both must outlive the adapter and stay where they are.
ParameterSignalGenerator::ParameterSignalGenerator(
    NyPlugin& owningEffect, const NyPluginSpecialParameter::SignalGenerator& shown, Block part)
    : ParameterSpecialBase(owningEffect, ListFields(*shown.generator, part))
    , record(shown)
    , block(part)
{
}

NyString ParameterSignalGenerator::GetSuffix(Block part)
{
    switch (part) {
    case Block::StepValues:
    case Block::StepTypes:
        return "Step sequencer";
    case Block::Transformations:
        return "Transformations";
    case Block::ShapeHarmonics:
        return "Shape harmonics";
    default:
        return {};
    }
}

std::vector<ParameterSpecialBase::Field> ParameterSignalGenerator::ListFields(
    NySignalGenerator& generator, Block part)
{
    // Static, because the rows keep the address of the mapping after this function has returned.
    static constexpr Mapping Shape{[](double value) { return value * LastShape; },
        [](double position) { return position / LastShape; }, FormatSignalGeneratorShape,
        ParseSignalGeneratorShape};
    // Type t lies at t / StepTypeCount, so with 8 types, type 3 would be 0.375 and come back as 3.
    // The upper end would round to 8, one past the last type, hence the limit.
    static constexpr Mapping StepType{
        [](double value) { return std::min(RoundHalfUp(value * StepTypeCount), StepTypeCount - 1.0); },
        [](double type) { return type / StepTypeCount; }, FormatStepType, ParseStepType};

    NySignalOperations& operations = generator.operations;
    std::vector<Field> table;
    switch (part) {
    case Block::Main:
        return {{"Shape", &Shape, &generator.shape}, {"Custom morph", &Fraction, &generator.envelopeDepth},
            {"Step sequencer", &Fraction, &generator.stepDepth},
            {"Smoothness", &Fraction, &generator.smoothness}};
    case Block::StepValues:
        for (int i = 0; i < NyStepSequence::MaxCount; ++i)
            table.push_back({Numbered("Value ", i), &Bipolar, &generator.steps.values[i]});
        return table;
    case Block::StepTypes:
        for (int i = 0; i < NyStepSequence::MaxCount; ++i)
            table.push_back({Numbered("Shape ", i), &StepType, &generator.steps.types[i]});
        return table;
    case Block::Transformations:
        return {{"Phase", &Bipolar, &operations.phase}, {"Skew", &Bipolar, &operations.skew},
            {"Full skew", &Bipolar, &operations.fullSkew}, {"Halve", &Bipolar, &operations.halve}};
    case Block::ShapeHarmonics:
        // Level and phase alternate, so harmonic i has rows 2i and 2i + 1. EditorCreated counts on
        // this with its stride of 2.
        for (int i = 0; i < NySignalOperations::AddedHarmonics; ++i) {
            table.push_back({Numbered("Level ", i), &Bipolar, &operations.harmonicLevel[i]});
            table.push_back({Numbered("Phase ", i), &Fraction, &operations.harmonicPhase[i]});
        }
        return table;
    default:
        return ListHarmonicsFields(generator);
    }
}

std::vector<ParameterSpecialBase::Field> ParameterSignalGenerator::ListHarmonicsFields(
    NySignalGenerator& generator)
{
    NySignalHarmonics& harmonics = generator.harmonics;
    std::vector<Field> table{
        {"Generator - Harmonicity", &Bipolar, &harmonics.harmonicity},
        {"Generator - Slope", &Bipolar, &harmonics.slope},
        {"Generator - Fullness", &Fraction, &harmonics.fullness},
        {"Generator - Fundamental minimum", &Fraction, &harmonics.fundamentalMinimum},
        {"Generator - Sample ratio", &Fraction, &harmonics.sampleRatio},
        {"Post-processor - Sharpen", &Bipolar, &harmonics.postProcess.sharpen},
        {"Post-processor - Noise", &Fraction, &harmonics.postProcess.noise},
        {"Post-processor - Clean", &Fraction, &harmonics.postProcess.clean},
        {"Post-processor - Compress", &Fraction, &harmonics.postProcess.compress},
        {"Post-processor - Harmonize", &Fraction, &harmonics.postProcess.harmonize},
    };
    // 64 pairs after the 10 settings make 138 rows.
    for (int i = 0; i < ShownHarmonics; ++i) {
        table.push_back({Numbered("Harmonics - Level ", i), &Fraction, &harmonics.magnitudes[i]});
        table.push_back({Numbered("Harmonics - Phase ", i), &Fraction, &harmonics.phases[i]});
    }
    return table;
}

NySynchronizer* ParameterSignalGenerator::GetObjectLock() const
{
    return &record.generator->Lock();
}

// For the blocks of steps and shape harmonics this returns before any lock is taken. Otherwise the
// whole work, Compute included, runs inside Change, so both locks are held until the new output is
// there.
void ParameterSignalGenerator::Randomize(double amount)
{
    if (block != Block::Main && block != Block::Transformations && block != Block::Harmonics)
        return;
    Change([&] {
        if (block == Block::Main) {
            RandomizeLayers(amount);
        } else if (block == Block::Harmonics) {
            record.generator->RandomizeGenerator(amount);
            record.generator->GenerateHarmonics();
        }
        record.generator->Compute();
        return true;
    });
}

// Steps are rarely wanted, so they get little.
void ParameterSignalGenerator::RandomizeLayers(double amount)
{
    // Shifts a value of 0 to 1 by at most `most` either way and stops at the ends. From 0.5 with a
    // most of 0.2, a drawn 0.75 gives 0.5 + 0.4 * 0.25 = 0.6.
    const auto move = [](double value, double most) {
        return std::clamp(value + 2 * most * (DrawRandomFraction() - 0.5), 0.0, 1.0);
    };
    NySignalGenerator& generator = *record.generator;
    // Brought to 0 to 1 for the move and back again, so that the amount means a share of the whole
    // range of shapes.
    generator.shape = LastShape * move(generator.shape / LastShape, amount);
    DrawRandom();
    // Drawn afresh whatever the amount, while the shape moves from where it was.
    generator.envelopeDepth = DrawRandomFraction();
    // Below the full amount the depth moves by a quarter of it at most. At the full amount the
    // 20th power keeps it near 0: a drawn 0.5 gives about 0.000001, 0.9 gives 0.12, and only draws
    // above about 0.966 pass one half.
    generator.stepDepth =
        amount < 1 ? move(generator.stepDepth, amount / 4) : std::pow(DrawRandomFraction(), 20);
}

void ParameterSignalGenerator::EditorCreated()
{
    NySignalGeneratorEditorLink* const editor = record.editor;
    if (!editor)
        return;
    // Disconnects first, so that another call for the same editor does not leave two handlers that
    // send everything twice.
    const auto listen = [this](auto& event, auto handler) {
        event.DisconnectTarget(*this);
        event.Connect(this, handler);
    };
    const auto sendFirst = [this](int many) {
        return [=, this] {
            for (int i = 0; i < many; ++i)
                SendAutomation(i);
        };
    };
    // Hosts see only the lower harmonics.
    const auto sendItem = [this](int first, int stride) {
        // Turns the item of an event into a row: harmonic 3 has its level in row 10 + 3 * 2 = 16.
        // Item 64 would be row 138, which is past the table and dropped. A negative item has to be
        // refused by itself, as -1 would otherwise land on row 8, one of the settings.
        return [=, this](const NyOnItemParams<int>& params) {
            if (const int local = first + params.item * stride; params.item >= 0 && local < count)
                SendAutomation(local);
        };
    };

    switch (block) {
    case Block::Main:
        return listen(editor->ValuesChangedEvent, sendFirst(count));
    case Block::StepValues:
        return listen(editor->StepValueEvent, sendItem(0, 1));
    case Block::StepTypes:
        return listen(editor->StepTypeEvent, [this](const NyOnItemParams<int>& step) {
            SendAutomationValueWithChange(step.item, GetValue(step.item));
        });
    case Block::Transformations:
        listen(editor->TransformationsChangedEvent, sendFirst(count));
        // Sends row 0 alone, so Phase has to stay the first row of its table.
        return listen(editor->PhaseChangedEvent, sendFirst(1));
    case Block::ShapeHarmonics:
        listen(editor->ShapeHarmonicLevelEvent, sendItem(0, 2));
        return listen(editor->ShapeHarmonicPhaseEvent, sendItem(1, 2));
    case Block::Harmonics:
        // Sends the settings only; the rows of single harmonics follow from the two events below.
        listen(editor->HarmonicsChangedEvent, sendFirst(GeneratorSettings));
        listen(editor->HarmonicLevelEvent, sendItem(GeneratorSettings, 2));
        return listen(editor->HarmonicPhaseEvent, sendItem(GeneratorSettings + 1, 2));
    }
}

void ParameterSignalGenerator::UpdateEditor()
{
    using Window = NySignalGeneratorEditorLink::Window;
    NySignalGeneratorEditorLink* const editor = record.editor;
    if (!editor)
        return;
    // Both step blocks share one window, and the blocks other than Harmonics share Advanced.
    if (block == Block::StepValues || block == Block::StepTypes)
        editor->ShowHostChange(Window::StepSequencer);
    else
        editor->ShowHostChange(block == Block::Harmonics ? Window::HarmonicsGenerator : Window::Advanced);
}
