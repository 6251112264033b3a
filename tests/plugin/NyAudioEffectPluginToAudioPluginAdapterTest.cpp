/*
 * Runs GainEffect inside the adapter and checks what passes between the two. A change goes in
 * through SetParameter and reaches the effect with the next ProcessAudio call, so the tests read
 * its result from the processed samples or from the effect's counters. Controllers, presets and
 * the editor are reached through the same plugin object. Work meant for the editor waits until
 * GUIThread runs it, and a preset switch may finish some time after the block that caused it.
 */
#include "plugin/NyAudioEffectPluginToAudioPluginAdapter.h"

#include "tests/support/GUIThread.h"
#include "tests/support/GainEffect.h"
#include "tests/support/NyStringPrinter.h"
#include "tests/support/SettingsFolder.h"

#include <gtest/gtest.h>

namespace {

class EffectAdapterTest : public testing::Test {
protected:
    GainEffect& Effect() { return static_cast<GainEffect&>(plugin.GetEffect()); }
    // What a sample of 0.5 becomes.
    float Process(int count = 1)
    {
        std::vector<float> left(static_cast<std::size_t>(count), 0.5f);
        std::vector<float> right = left;
        float* channels[] = {left.data(), right.data()};
        plugin.ProcessAudio(channels, channels, count, true);
        return right.back();
    }

    // Stands before the plugin, so it is constructed first and destroyed last.
    SettingsFolder folder;
    NyAudioEffectPluginToAudioPluginAdapter plugin{"Gain", "Veltrane", GainEffect::Factory};
};

} // namespace

TEST_F(EffectAdapterTest, TheEffectHearsOfChangesBeforeTheNextBlock)
{
    // Counted from here, as the effect may have been prepared before.
    const int preparations = Effect().preparations;
    plugin.SetParameter(0, 1, false);
    plugin.SetParameter(0, 0.75, false);
    EXPECT_EQ(Effect().preparations, preparations);
    // 0 is -20 dB and 0.75 is 10 dB, a factor of 10^(10/20), the root of 10. The second value has
    // replaced the first.
    EXPECT_NEAR(Process(), 0.5 * std::sqrt(10), 1e-5);
    EXPECT_EQ(Process(), Process());
    // Two changes and three blocks need one preparation, made by the first block.
    EXPECT_EQ(Effect().preparations, preparations + 1);
}

TEST_F(EffectAdapterTest, TheEffectSaysHowLongABlockMayBe)
{
    // A declared length of 0 is taken as 1, so 300 samples still get through, one at a time.
    for (const auto& [declared, longest] : {std::pair(0, 1), std::pair(100, 100)}) {
        Effect().SetLongestBlock(declared);
        Process(300);
        EXPECT_EQ(Effect().longestProcessed, longest);
    }
}

TEST_F(EffectAdapterTest, WithoutAnEffectThereIsNoPlugin)
{
    const auto noEffect = [](NyPlugin*, int, const NyCallbackArguments&) -> std::intptr_t { return 0; };
    EXPECT_THROW(NyAudioEffectPluginToAudioPluginAdapter("None", "Veltrane", noEffect), NyException);
}

TEST_F(EffectAdapterTest, ParametersComeAndGoWithTheEffect)
{
    const int own = plugin.GetParameterCount();
    NyControllerRecord& record = plugin.controllers.records[0];
    record.parameterName = "Depth";
    NyPluginParameter depth("Depth", "Depth", {}, NyPluginParameter::Float{0, 1, 0.5});
    // The second round replaces parameters that are already replaced. The count must not grow, and
    // the record must find its target by name again.
    for (int i = 0; i < 2; ++i) {
        Effect().ReplaceParameters({&depth});
        EXPECT_EQ(plugin.GetParameterCount(), own);
        EXPECT_EQ(plugin.GetParameterID(record.parameterIndex), "Depth");
    }
    // The effect was given the address of a local, so its parameters go while that still exists.
    Effect().DropParameters();
    EXPECT_EQ(plugin.parameters.FindByID("Depth"), -1);
    EXPECT_EQ(plugin.parameters.Count(), own);
}

TEST_F(EffectAdapterTest, AGainIsAddedWithinItsRange)
{
    EXPECT_TRUE(plugin.ApplyGain(0.5));
    // 20 * log10(0.5) = -6.0206, added to 0 dB.
    EXPECT_NEAR(Effect().GetDecibels(), -6.0206, 1e-4);
    // A gain of 0 has no finite level in decibels, so the result stops at the lower end of the
    // range.
    EXPECT_TRUE(plugin.ApplyGain(0));
    EXPECT_EQ(Effect().GetDecibels(), -20);
}

TEST_F(EffectAdapterTest, RandomSettingsMoveWhatMayBeRandom)
{
    NyControllerRecord& record = plugin.controllers.records[0];
    plugin.GenerateRandomSettings(0.01);
    // 0.01 of the 40 dB range is 0.4 dB.
    EXPECT_NEAR(Effect().GetDecibels(), 0, 0.41);
    EXPECT_LE(record.value.GetNormalised(), 0.01);
    plugin.GenerateRandomSettings(1);
    EXPECT_NE(Effect().GetDecibels(), 0);
    // A trigger is left out, since moving it would switch the preset.
    EXPECT_EQ(plugin.GetParameter(plugin.parameters.FindByID("Preset trigger - next")), 0);
}

TEST_F(EffectAdapterTest, AnOpenEditorHearsOfNewProcessing)
{
    const GUIThread gui;
    plugin.SetSampleRate(96000);
    plugin.SetEditorOpen(true);
    plugin.SetSampleRate(48000);
    EXPECT_EQ(Effect().guiInits, 0) << "not on this thread";
    EXPECT_TRUE(gui.RunNext());
    EXPECT_EQ(Effect().guiInits, 1);
}

TEST_F(EffectAdapterTest, TriggersStepThroughThePresets)
{
    for (const double decibels : {1, 2, 3}) {
        Effect().SetDecibels(decibels);
        plugin.presets.AppendPreset();
    }
    const int next = plugin.parameters.FindByID("Preset trigger - next");
    const int previous = plugin.parameters.FindByID("Preset trigger - previous");
    // Hosts that open a session set all parameters as they were, after the state or without one.
    for (const bool hasState : {false, true}) {
        if (hasState)
            plugin.LoadState(plugin.SaveState().Bytes());
        for (const double value : {1, 0}) {
            plugin.SetParameter(next, value, false);
            Process();
        }
    }
    // Leads to preset 0, where the moves begin.
    plugin.presets.StepPreset(1);
    struct Move {
        int trigger;
        double value;
        int preset; // that it leads to, counted from 0
    };
    // A trigger steps when it rises to 2/3 or above. From 0, 0.7 leads to 1, 0.9 is still above,
    // 0.5 only falls back, and 2/3 leads to 2. The two triggers keep separate positions, and the
    // last move wraps from 2 to 0.
    const Move moves[] = {{next, 0.7, 1}, {next, 0.9, 1}, {next, 0.5, 1}, {next, 2.0 / 3, 2},
        {previous, 1, 1}, {next, 0, 1}, {next, 1, 2}, {previous, 0.6, 2}, {next, 0.6, 2}, {next, 1, 0}};
    for (const Move& move : moves) {
        plugin.SetParameter(move.trigger, move.value, true);
        Process();
        const auto isThere = [&] {
            // Preset 0 holds 1 dB, preset 1 holds 2 dB and preset 2 holds 3 dB.
            return Effect().GetDecibels() == move.preset + 1
                && PresetPlace(plugin.presets.currentPreset).index == move.preset;
        };
        // The preset arrives later than the block, so this polls for about five seconds before it
        // gives up.
        for (int i = 0; i < 5000 && !isThere(); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        ASSERT_TRUE(isThere()) << "preset " << move.preset;
    }
}
