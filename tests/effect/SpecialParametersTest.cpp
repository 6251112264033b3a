/*
 * Checks the adapters of parameters that stand for whole objects: a signal generator, an ADSR and
 * an envelope. Each adapter covers a block of values between 0 and 1, addressed by a local index
 * and translated to and from the object's own fields and texts. Host changes go through SetValue
 * to the object and on to its editor, while editor events come back as indices through
 * SendAutomation. The last test turns to presets, from which the generator and groups of
 * parameters are randomised.
 */
#include "effect/ParameterFactory.h"

#include "effect/NyPresetManagerPluginGroupBase.h"
#include "modulation/ModulationEditors.h"
#include "tests/effect/DeclaringEffect.h"
#include "tests/support/Allocations.h"
#include "tests/support/ModulatedEffect.h"
#include "tests/support/NyStringPrinter.h"
#include "tests/support/SettingsFolder.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Positions in the adapters list, in the order in which the effect's blocks are created. A plain
// enum, so that it serves as an index without a cast.
enum Block { Main, StepValues, StepTypes, Transformations, ShapeHarmonics, Harmonics, ADSR, Envelope };

// The fixture is the owner of its own adapters. It passes update requests straight on to the
// editor and keeps only the indices of what is sent to the host.
class SpecialParameters : public testing::Test, public NyAutomationOwner {
protected:
    void SendAutomation(int index, double) override { sent.push_back(index); }
    void NeedUpdateEditor(NyAutomationAdapter& adapter) override { adapter.UpdateEditor(); }

    SettingsFolder folder;
    ModulatedEffect effect;
    NyParameterPanel* const noPanel = nullptr;
    // Members are initialised in the order of declaration, so effect and noPanel must stay above
    // the adapters that are made from them.
    const NyAutomationAdapters adapters = CreateParameterAdapters(effect, *this, noPanel);
    std::vector<int> sent;
};

} // namespace

TEST_F(SpecialParameters, HostsSeeTheirNamesAndTexts)
{
    std::vector<int> counts, orders;
    for (const auto& adapter : adapters) {
        counts.push_back(adapter->count);
        orders.push_back(adapter->compatibilityOrder);
    }
    ASSERT_THAT(counts, ElementsAre(4, 32, 32, 4, 14, 138, 11, 20));
    EXPECT_THAT(orders, ElementsAre(60, 78, 78, 78, 78, 78, 0, 0));

    const NyString lfo = "Band 1 - Tremolo - LFO - ";
    // Local indices follow from the layout of a block. Shape harmonics come in pairs of level and
    // phase, so phase 7 is 6 * 2 + 1 = 13. In Harmonics ten other values come first, so phase 64
    // is 10 + 63 * 2 + 1 = 137. A value with a sign is spread over the range: 0.25 of a step is 2
    // * 0.25 - 1 = -50%.
    const struct {
        Block block;
        int local;
        double value;
        NyString id;
        NyString text;
    } cases[]{
        {Main, 0, 0.3, lfo + "Shape", "50% Sine square, 50% Sine"},
        {StepValues, 3, 0.25, lfo + "Step sequencer - Value 4", "-50.0%"},
        {StepTypes, 31, 19.0 / 37, lfo + "Step sequencer - Shape 32", "Sine saw"},
        {Transformations, 2, 1, lfo + "Transformations - Full skew", "100.0%"},
        {ShapeHarmonics, 13, 0.5, lfo + "Shape harmonics - Phase 7", "50.0%"},
        {Harmonics, 5, 0, lfo + "Post-processor - Sharpen", "-100.0%"},
        {Harmonics, 137, 0.25, lfo + "Harmonics - Phase 64", "25.0%"},
        {ADSR, 1, 0.5, "Note - Attack", "625 ms"},
        {ADSR, 10, 0.3, "Note - Reserved", "0.300000"},
        {Envelope, 5, 0.25, "Curve - Point 2 Y", "25.0%"},
        {Envelope, 6, 0.25, "Curve - Point 2 curvature", "-50.0%"},
    };
    for (const auto& [block, local, value, id, text] : cases) {
        NyAutomationAdapter& adapter = *adapters[block];
        EXPECT_EQ(adapter.GetParameterID(local), id);
        EXPECT_EQ(adapter.GetValueNameFrom01(local, value), text);
        // The text has to lead back to the value it was made from, which is why the step type is
        // given as 19.0 / 37 and not as a rounded decimal.
        EXPECT_NEAR(adapter.ParseValueName(local, text), value, 1e-12) << id.ToUTF8String();

        const AllocationCounter allocations;
        adapter.SetValue(local, value, false);
        // Not a number is ignored: the checks below still find the value set just before. Neither
        // call may allocate memory.
        adapter.SetValue(local, std::nan(""), false);
        EXPECT_EQ(allocations.Count(), 0) << id.ToUTF8String();
        EXPECT_NEAR(adapter.GetValue(local), value, 1e-12) << id.ToUTF8String();
        EXPECT_EQ(adapter.GetValueName(local), text);
    }
    // The objects keep units of their own: the seventh phase has index 6, 625 ms are 0.625, and
    // the curve's 0.25 is stored as 2 * 0.25 - 1 = -0.5.
    EXPECT_EQ(effect.generator.operations.harmonicPhase[6], 0.5);
    EXPECT_EQ(effect.adsr.attackEnd, 0.625);
    EXPECT_EQ(effect.envelope.points[1].y, -0.5);
}

TEST_F(SpecialParameters, ValuesStayWithinWhatTheObjectsAllow)
{
    // A value above 1 ends at the last type, 36.
    adapters[StepTypes]->SetValue(0, 1.5, false);
    EXPECT_EQ(effect.generator.steps.types[0], 36);

    const NyEnvelope before = effect.envelope;
    // None of these can be moved, be it a fixed end, a locked point or one the curve doesn't have.
    // Setting them is no error and changes nothing.
    for (const int fixedLockedOrMissing : {0, 8, 9, 10, 12, 19})
        adapters[Envelope]->SetValue(fixedLockedOrMissing, 0.7, false);
    EXPECT_EQ(effect.envelope, before);
    EXPECT_EQ(adapters[Envelope]->GetValueName(12), "");
    // Local index 4 is the X of point 2. It can't reach 1 but stops the smallest gap before it.
    adapters[Envelope]->SetValue(4, 1, false);
    EXPECT_EQ(effect.envelope.points[1].x, 1 - NyEnvelope::SmallestGap);

    for (int round = 0; round < 50; ++round) {
        for (const auto& adapter : adapters) {
            adapter->Randomize(round % 2 == 0 ? 1 : 0.3);
            for (int i = 0; i < adapter->count; ++i)
                ASSERT_NEAR(adapter->GetValue(i), 0.5, 0.5) << adapter->GetName(i).ToUTF8String();
        }
    }
    EXPECT_GT(effect.adsr.end, 0.05);
}

TEST_F(SpecialParameters, EditsReachTheHostAndItsOwnChangesDoNotComeBack)
{
    struct CurveEditor final : NyObject, NyCurveEditorLink {
        void ShowChangedCurve() override { ++refreshes; }
        int refreshes = 0;
    } curve;
    struct GeneratorEditor final : NyObject, NySignalGeneratorEditorLink {
        void ShowHostChange(Window window) override { shown = window; }
        // Starts with another window than the expected one, so that the call has to change it.
        Window shown = Window::Advanced;
    } wave;
    std::get<NyPluginSpecialParameter::Envelope>(effect.specials[2].object).editor = &curve;
    std::get<NyPluginSpecialParameter::SignalGenerator>(effect.specials[0].object).editor = &wave;
    // The second call must not connect the events again, or each edit below would be sent twice.
    for (const auto& adapter : adapters) {
        adapter->EditorCreated();
        adapter->EditorCreated();
    }

    // The first change is loud and the second silent, yet both show up in their editors. Neither
    // is sent back to the host.
    adapters[Envelope]->SetValue(1, 0, false);
    adapters[StepTypes]->SetValue(1, 0.5, true);
    EXPECT_EQ(curve.refreshes, 1);
    EXPECT_EQ(wave.shown, GeneratorEditor::Window::StepSequencer);
    EXPECT_THAT(sent, IsEmpty());

    // Harmonics count from 0 here, so 63 is the last one, with local index 137. Shape harmonic 2
    // has its level at 2 * 2 = 4.
    wave.HarmonicPhaseEvent.Send(&wave, 63);
    wave.HarmonicLevelEvent.Send(&wave, 64); // hosts don't see it
    wave.ShapeHarmonicLevelEvent.Send(&wave, 2);
    wave.PhaseChangedEvent.Send(&wave);
    // Taking the list away leaves it empty, so the count below belongs to the curve alone.
    EXPECT_THAT(std::exchange(sent, {}), ElementsAre(137, 4, 0));
    // The event doesn't say what was changed, so all 20 values of the block are sent.
    curve.ChangeEvent.Send(&curve);
    EXPECT_EQ(sent.size(), 20u);
}

TEST_F(SpecialParameters, GeneratorsAndGroupsAreRandomisedFromTheirPresets)
{
    for (const double shape : {1, 2}) {
        effect.generator.shape = shape;
        effect.generator.presets.AppendPreset();
    }
    // No preset has the shape 9, so it shows whether one was loaded: half an amount leaves the
    // generator alone, and the full amount takes a preset.
    effect.generator.shape = 9;
    effect.Randomize(0.5);
    EXPECT_EQ(effect.generator.shape, 9);
    effect.Randomize(1);
    EXPECT_THAT(effect.generator.shape, testing::AnyOf(1, 2));

    using Parameter = NyPluginParameter;
    DeclaringEffect bands({Parameter("Band 1", "Band 1", "", Parameter::Group{}),
        Parameter("Gain", "Gain 1", "", Parameter::Float{0, 1, 0.25}),
        Parameter("Band 2", "Band 2", "", Parameter::Group{}),
        Parameter("Gain", "Gain 2", "", Parameter::Float{0, 1, 1})});
    // Both managers use the same kind, "Band", so what the first one saves can be loaded into the
    // second group.
    NyPresetManagerPluginGroupBase first(bands, 0, "Band");
    const NyPresetManagerPluginGroupBase second(bands, 2, "Band");
    // Both presets hold the first group's gain of 0.25, so the result is the same whichever is
    // picked.
    first.presets.AppendPreset();
    first.presets.AppendPreset();
    bands.RandomizeGroupsFromPresets();
    EXPECT_EQ(bands.parameters[3].GetNormalised(), 0.25);
}
