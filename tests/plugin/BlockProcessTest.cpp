/*
 * Sends known signals through a BlockProcess and compares what comes out with values worked out by
 * hand. A Rig ties it to an Effect that only delays and scales, so each sample can be predicted,
 * and to the smoothing of parameters. Play cuts a signal into blocks of uneven length, while tests
 * of pointers, parts or allocations call Process themselves. The effect's onPart hook shows how a
 * block was split and what the effect got, and it can throw in place of a failing effect.
 */
#include "plugin/BlockProcess.h"

#include "core/NyException.h"
#include "platform/vector/VectorArithmetic.h"
#include "tests/support/Allocations.h"
#include "tests/support/NyStringPrinter.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <functional>
#include <random>

namespace {

constexpr int Stride = ChannelLayout::GroupStride;

using Signal = std::vector<float>;
using StereoSignal = std::array<Signal, 2>;

// Gives out what it gets, louder and later.
class Effect final : public BlockEffect {
public:
    void SetupProcessing(int channels, double newRate) override
    {
        channelCount = channels;
        rate = newRate;
        // The delays take their length here, so a latency that is set after Setup would be
        // reported but not heard.
        for (NyDelayLine& delay : delays)
            delay.FitLength(latency);
    }
    int GetEffectLatency() const override { return latency; }
    int GetEffectTail() const override { return tail; }
    void ProcessPart(float* const* inputs, float* const* outputs, int count, double seconds) override
    {
        for (int i = 0; i < channelCount; ++i) {
            delays[i].Process(inputs[i], outputs[i], count);
            ScaleFloatArray(outputs[i], count, gain);
        }
        // Runs after the outputs are written, so when it throws, the effect has already left sound
        // in them. With shared buffers the inputs may by then hold the result; tests that look at
        // them use no gain and no latency.
        if (onPart)
            onPart(inputs, count, seconds);
    }
    void UpdateParameters() override { }

    // Latency and tail count samples at the rate of the effect: with twofold oversampling, 50 here
    // are 25 for the host.
    int latency = 0;
    int tail = 0;
    float gain = 1;
    std::function<void(float* const* inputs, int count, double seconds)> onPart;

    int channelCount = 0;
    double rate = 0;

private:
    // One for each channel that a group can have; the first channelCount of them are used.
    NyDelayLine delays[Stride];
};

struct Rig {
    explicit Rig(const BlockSetup& setup = {}, int latency = 0, float gain = 1)
    {
        // Must precede Setup, in which the effect fits its delays to the latency.
        effect.latency = latency;
        effect.gain = gain;
        blocks.Setup(setup);
    }

    // In blocks of many lengths.
    StereoSignal Play(StereoSignal input, bool isInPlace, bool isBypassed)
    {
        const StereoSignal untouched = input;
        // The 7 lies outside the noise, so a sample that was left unwritten stands out.
        StereoSignal separate{Signal(input[0].size(), 7), Signal(input[1].size(), 7)};
        StereoSignal& output = isInPlace ? input : separate;
        // Starts from the same seed each time, so a failure comes back with the same blocks.
        // Lengths run from 1 to 700, and the last block takes what remains.
        std::minstd_rand random;
        const int total = static_cast<int>(input[0].size());
        for (int done = 0; done < total;) {
            const int count = std::min(1 + static_cast<int>(random() % 700), total - done);
            const float* const inputs[] = {&input[0][done], &input[1][done]};
            float* const outputs[] = {&output[0][done], &output[1][done]};
            blocks.Process({inputs, outputs, count, true}, isBypassed);
            done += count;
        }
        // In place the input is meant to be overwritten. Otherwise Process must leave it as it
        // was.
        EXPECT_TRUE(isInPlace || input == untouched);
        return output;
    }

    // The process is built from the other two, so they are declared first and destroyed last.
    Effect effect;
    ParameterSmoothing smoothing;
    BlockProcess blocks{effect, smoothing};
};

Signal MakeNoise(int count, unsigned seed)
{
    // The same seed gives the same noise. Callers use different seeds for left and right, so that
    // swapped channels are noticed.
    std::minstd_rand random(seed);
    std::uniform_real_distribution<float> level(-1, 1);
    Signal noise(static_cast<std::size_t>(count));
    std::ranges::generate(noise, [&] { return level(random); });
    return noise;
}

// Kept by hand: a mode that is missing here is not covered by the loop over all modes.
constexpr ChannelMode AllModes[] = {ChannelMode::LeftAndRight, ChannelMode::Left, ChannelMode::Right,
    ChannelMode::Mid, ChannelMode::Side, ChannelMode::MidAndSide, ChannelMode::InvertedRight,
    ChannelMode::Surround};

} // namespace

TEST(BlockProcess, AnEffectThatChangesNothingIsNotHeard)
{
    const StereoSignal input{MakeNoise(5000, 1), MakeNoise(5000, 2)};
    for (const ChannelMode mode : AllModes) {
        for (const int latency : {0, 1000}) {
            for (const bool isBypassed : {false, true}) {
                Rig rig({.mode = mode}, latency);
                // Turning the right channel over is the work of the mode, so it must stop when the
                // effect is bypassed. The delay must not: both cases are compared at the same
                // latency.
                const bool isInverted = !isBypassed && mode == ChannelMode::InvertedRight;
                for (const bool isInPlace : {false, true}) {
                    rig.blocks.Setup({.mode = mode});
                    const StereoSignal output = rig.Play(input, isInPlace, isBypassed);
                    // Samples before the latency hold nothing of this input and are not compared.
                    // The small tolerance leaves room for rounding, as when middle and side are
                    // made and taken apart again.
                    for (int i = latency; i < 5000; ++i) {
                        ASSERT_NEAR(output[0][i], input[0][i - latency], 2e-7);
                        ASSERT_NEAR(output[1][i], (isInverted ? -1 : 1) * input[1][i - latency], 2e-7);
                    }
                }
            }
        }
    }
}

TEST(BlockProcess, TheModeChoosesWhatTheEffectGets)
{
    struct Case {
        const char* mode;
        int channels;
        float left; // of 1 and 0.25, when the effect doubles
        float right;
    };
    // Left 1 and right 0.25 make a middle of 0.625 and a side of 0.375. Doubling the middle gives
    // 1.25 + 0.375 = 1.625 and 1.25 - 0.375 = 0.875; doubling the side gives 0.625 + 0.75 = 1.375
    // and 0.625 - 0.75 = -0.125. These are exact in binary, so they are compared without
    // tolerance. Small letters must be understood too, and surround in a stereo setup means two
    // channels.
    const Case cases[] = {
        {"L+R", 2, 2, 0.5f},
        {"l", 1, 2, 0.25f},
        {"R", 1, 1, 0.5f},
        {"M", 1, 1.625f, 0.875f},
        {"S", 1, 1.375f, -0.125f},
        {"m+s", 2, 2, 0.5f},
        {"L+R-", 2, 2, -0.5f},
        {"7.1", 2, 2, 0.5f},
        {"5.1", 2, 2, 0.5f},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.mode);
        Rig rig({.mode = ParseChannelMode(NyString::FromConstant(c.mode))}, 0, 2);
        EXPECT_EQ(rig.effect.channelCount, c.channels);
        const StereoSignal output = rig.Play({Signal{1}, Signal{0.25f}}, false, false);
        EXPECT_EQ(output[0][0], c.left);
        EXPECT_EQ(output[1][0], c.right);
    }
}

TEST(BlockProcess, SurroundChannelsThatAreOffGoAround)
{
    constexpr int ChannelsInUse = 6;
    // The last pattern switches on just the two channels beyond the six in use, so nothing at all
    // may be doubled.
    for (const std::string_view switches : {"11101111", "01111111", "00000011"}) {
        SCOPED_TRACE(switches);
        BlockSetup setup{.groupSize = 8, .channelsInUse = ChannelsInUse, .mode = ChannelMode::Surround};
        for (int i = 0; i < Stride; ++i)
            setup.surroundChannels[i] = switches[i] == '1';
        Rig rig(setup, 1, 2);

        float samples[Stride][2] = {};
        float* channels[Stride];
        for (int i = 0; i < Stride; ++i) {
            channels[i] = samples[i];
            // Only the first sample carries a level. With a latency of 1 it must come out second
            // on every channel, also on those that go around the effect. For "11101111" the third
            // channel gives 6 and the fourth, which is off, stays at 4.
            samples[i][0] = static_cast<float>(i + 1);
        }
        rig.blocks.Process({channels, channels, 2, true}, false);
        for (int i = 0; i < Stride; ++i) {
            const float gain = i < ChannelsInUse && switches[i] == '1' ? 2 : 1;
            EXPECT_NEAR(samples[i][0], 0, 1e-10);
            EXPECT_EQ(samples[i][1], gain * static_cast<float>(i + 1)) << i;
        }
    }
}

TEST(BlockProcess, MissingChannelsAreFilled)
{
    struct Case {
        BlockSetup setup;
        const char* host;         // a digit for the level of each channel, '-' for a missing one
        std::vector<float> heard; // by the effect
    };
    // A gap takes the level of the channel before it, as in "12-45--8", where 5 fills two places.
    // Without a first channel a stereo pair is silent, even if the second is there. Channels
    // beyond presentInputs are ignored: a single one is spread over its pair, also in the second
    // group, and in surround the rest is silent.
    const Case cases[] = {
        {{}, "12", {1, 2}},
        {{}, "1-", {1, 1}},
        {{}, "-2", {0, 0}},
        {{.presentInputs = 1}, "19", {1, 1}},
        {{.presentInputs = 0}, "--", {0, 0}},
        {{.inputGroups = 2, .presentInputs = 1}, "1-------------- ", {1, 1, 0, 0}},
        {{.inputGroups = 2}, "12------34", {1, 2, 3, 4}},
        {{.inputGroups = 2, .groupSize = 8, .presentInputs = 1}, "1-------3", {1, 1, 3, 3}},
        {{.groupSize = 8, .presentInputs = 2, .channelsInUse = 8, .mode = ChannelMode::Surround}, "12345678",
            {1, 2, 0, 0, 0, 0, 0, 0}},
        {{.groupSize = 8, .channelsInUse = 8, .mode = ChannelMode::Surround}, "12-45--8",
            {1, 2, 2, 4, 5, 5, 5, 8}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.host);
        float levels[2 * Stride];
        const float* inputs[2 * Stride] = {};
        for (int i = 0; c.host[i]; ++i) {
            // The characters '-' and ' ' come before '0' and so give a negative level, which
            // becomes a null pointer.
            levels[i] = static_cast<float>(c.host[i] - '0');
            inputs[i] = levels[i] > 0 ? &levels[i] : nullptr;
        }
        float left = 7;
        // Only the left output is connected; the rest are null.
        float* const outputs[Stride] = {&left};

        Rig rig(c.setup);
        std::vector<float> heard;
        rig.effect.onPart = [&](float* const* channels, int, double) {
            for (int i = 0; i < c.setup.inputGroups * Stride; ++i) {
                // Each group takes up Stride places however many channels it has, so for two
                // stereo groups the places 0, 1, 8 and 9 are recorded. Levels below 1e-10 count as
                // silence, which need not be exactly zero.
                if (i % Stride < rig.effect.channelCount)
                    heard.push_back(channels[i][0] < 1e-10f ? 0 : channels[i][0]);
            }
        };
        rig.blocks.Process({inputs, outputs, 1, true}, false);
        EXPECT_EQ(heard, c.heard);
        EXPECT_NEAR(left, c.heard[0], 1e-10) << "the left output is not that of a channel that is missing";
    }
}

TEST(BlockProcess, OutputsMayLieInAnyInput)
{
    for (const bool isBypassed : {false, true}) {
        Rig rig;
        float first = 1;
        float second = 2;
        float* const channels[] = {&first, &second};
        float* const crossed[] = {&second, &first};
        // Each output lies in the input of the other channel. If the left one were written before
        // the right one was read, both would end up as 1.
        rig.blocks.Process({channels, crossed, 1, true}, isBypassed);
        EXPECT_EQ(first, 2);
        EXPECT_EQ(second, 1);

        float* const mono[] = {&first, nullptr};
        // After the swap the first holds 2. The missing right input is filled from it, while the
        // left output lies in the same memory.
        rig.blocks.Process({mono, channels, 1, true}, isBypassed);
        EXPECT_EQ(first, 2);
        EXPECT_EQ(second, 2);
    }
}

TEST(BlockProcess, OutputsThatNobodyConnectedMayShareABuffer)
{
    for (const ChannelMode mode : {ChannelMode::LeftAndRight, ChannelMode::MidAndSide}) {
        Rig rig({.mode = mode});
        const float left = 1;
        const float right = 0.25f;
        const float* const inputs[] = {&left, &right};
        float shared = 7;
        // Both outputs point to one value. The left must be what remains in it; if the right were
        // written last, 0.25 would be found.
        float* const outputs[] = {&shared, &shared};
        rig.blocks.Process({inputs, outputs, 1, true}, false);
        EXPECT_EQ(shared, left) << "the right channel of the effect lies elsewhere";
    }
}

TEST(BlockProcess, WhatOthersHavePutOutStays)
{
    const float input = 0.25f;
    const float* const inputs[] = {&input, &input};
    const auto play = [&](Rig& rig, bool isReplacing, bool isBypassed) {
        float left = 1;
        float right = 1;
        float* const outputs[] = {&left, &right};
        // The exception is of no interest here, only what it leaves in the outputs.
        try {
            rig.blocks.Process({inputs, outputs, 1, isReplacing}, isBypassed);
        } catch (const NyException&) {
        }
        EXPECT_EQ(left, right);
        return left;
    };
    Rig rig({}, 0, 2);
    // The outputs start at 1. Replacing gives 0.25 * 2 = 0.5, adding gives 1 + 0.5, and adding
    // while bypassed gives 1 + 0.25.
    EXPECT_EQ(play(rig, true, false), 0.5f);
    EXPECT_EQ(play(rig, false, false), 1.5f);
    EXPECT_EQ(play(rig, false, true), 1.25f);
    rig.effect.onPart = [](auto...) { throw NyException("No sound today."); };
    // The effect has written its output before it throws, yet none of it may be heard: a replaced
    // output becomes silent and an added one keeps its 1. Bypassed, the input still comes through.
    EXPECT_EQ(play(rig, true, false), 0);
    EXPECT_EQ(play(rig, false, false), 1);
    EXPECT_EQ(play(rig, true, true), 0.25f);
}

namespace {

// A single parameter that takes part in smoothing. The index is ignored, and isSmoothing keeps the
// last notice, so a test can see whether a glide was ended.
class Level final : public NyAutomationAdapter {
public:
    void SetValue(int, double newValue, bool) override { value = newValue; }
    double GetValue(int) const override { return value; }
    NyString GetName(int) const override { return "Level"; }
    NyString GetValueName(int) const override { return {}; }
    NyString GetValueNameFrom01(int, double) const override { return {}; }
    bool IsSmoothed(int) const override { return true; }
    void SetSmoothing(int, bool isActive) override { isSmoothing = isActive; }

    double value = 0.2;
    bool isSmoothing = false;
};

} // namespace

TEST(BlockProcess, ParametersGlideThroughLongBlocks)
{
    struct Case {
        int count;
        int longest;
        int longestGliding;
        double from;
        std::vector<int> parts;
        std::vector<double> values;
    };
    // While gliding, a part is as long as the smaller limit allows and gets the value that belongs
    // to its start: from 0.2 to 0.6 in 200 samples with parts of 80, the starts 0, 80 and 160 give
    // 0.2, 0.36 and 0.52. A block that fits into one part takes the new value at once. Without a
    // change the limit for gliding does not count, and a longestPart of 0 leads to parts of 256.
    const Case cases[] = {
        {1024, 5000, 256, 0.2, {256, 256, 256, 256}, {0.2, 0.3, 0.4, 0.5}},
        {200, 5000, 256, 0.2, {200}, {0.6}},
        {200, 5000, 32, 0.6, {200}, {0.6}},
        {200, 5000, 80, 0.2, {80, 80, 40}, {0.2, 0.36, 0.52}},
        {200, 100, 150, 0.2, {100, 100}, {0.2, 0.4}},
        {300, 0, 500, 0.6, {256, 44}, {0.6, 0.6}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::PrintToString(c.parts));
        Rig rig;
        Level level;
        level.value = c.from;
        rig.smoothing.Add(level, 0);
        const Signal input(2000);
        rig.Play({input, input}, false, false); // nothing glides at first

        rig.blocks.stage.longestPart = c.longest;
        rig.blocks.stage.longestGlidingPart = c.longestGliding;
        std::vector<int> parts;
        std::vector<double> values;
        std::vector<double> starts;
        // Set only now, so that the blocks played before are not recorded.
        rig.effect.onPart = [&](float* const*, int count, double seconds) {
            parts.push_back(count);
            values.push_back(level.value);
            starts.push_back(seconds);
        };
        // The blocks before have settled on c.from, so this is the change to glide through, or
        // none where c.from is 0.6 already.
        level.value = 0.6;
        Signal output(2000);
        const float* const inputs[] = {input.data(), input.data()};
        float* const outputs[] = {output.data(), output.data()};
        rig.blocks.Process({inputs, outputs, c.count, true}, false);
        EXPECT_EQ(parts, c.parts);
        EXPECT_THAT(values, testing::Pointwise(testing::DoubleNear(1e-9), c.values));
        // The time handed to the effect is the start of the part within the block. For 1024
        // samples in parts of 256 the last one starts at 768 / 44100 seconds.
        EXPECT_DOUBLE_EQ(starts.back(), (c.count - parts.back()) / 44100.0);
        // The last part got less than the target, so the exact value has to be put back after the
        // block, and the smoothing has to be ended.
        EXPECT_EQ(level.value, 0.6);
        EXPECT_FALSE(level.isSmoothing);
    }
}

TEST(BlockProcess, AValueThatComesDuringAGlideHolds)
{
    Rig rig;
    Level level;
    rig.smoothing.Add(level, 0);
    const StereoSignal input{Signal(1000), Signal(1000)};
    Signal output(1000);
    const float* const inputs[] = {input[0].data(), input[1].data()};
    float* const outputs[] = {output.data(), output.data()};
    const HostBlock block{inputs, outputs, 1000, true};
    // Settles the smoothing on 0.2, so that the next change has somewhere to glide from.
    rig.blocks.Process(block, false);

    level.value = 0.6;
    // Writes to the parameter while the block glides towards 0.6. Putting 0.6 back at the end
    // would lose the newer value.
    rig.effect.onPart = [&](auto...) { level.value = 0.9; };
    rig.blocks.Process(block, false);
    EXPECT_EQ(level.value, 0.9);

    rig.effect.onPart = [](auto...) { throw NyException("No sound today."); };
    // Process passes the exception on, with the parameter left at a value from within the glide.
    // That value must not be taken for a new target: the next block still has to arrive at 0.9.
    EXPECT_THROW(rig.blocks.Process(block, false), NyException);
    EXPECT_LT(level.value, 0.9) << "the glide began where the last one was left";
    rig.effect.onPart = nullptr;
    rig.blocks.Process(block, false);
    EXPECT_EQ(level.value, 0.9);
}

TEST(BlockProcess, OversamplingKeepsAllChannelsInStep)
{
    StereoSignal input{Signal(3000), Signal(3000)};
    // A single peak, whose place in the output shows the delay of each channel.
    input[0][100] = input[1][100] = 1;
    for (const bool isBypassed : {false, true}) {
        Rig rig({.sampleRate = 48000, .mode = ChannelMode::Left, .oversampling = 2}, 50);
        // Comes after Setup and still counts in GetTail below, unlike a latency, which the delays
        // would miss.
        rig.effect.tail = 1000;
        EXPECT_EQ(rig.effect.rate, 96000);
        // The 768 belong to the oversampling; the effect's 50 samples at 96000 are 25 at 48000.
        // The peak therefore moves from 100 to 893, also on the right channel, which goes around
        // the effect, and also when bypassed.
        EXPECT_EQ(rig.blocks.GetLatency(), 768 + 25);
        EXPECT_EQ(rig.blocks.GetTail(), 500 + 16384);
        for (const Signal& output : rig.Play(input, false, isBypassed))
            EXPECT_EQ(std::ranges::max_element(output) - output.begin(), 100 + 768 + 25);
    }

    Rig clipped({.oversampling = 2, .clipLevel = 0.5f}, 0, 8);
    // The peak is far above 0.5 after a gain of 8. The largest sample must be exactly the clip
    // level, so nothing that follows the clipping may raise it again.
    EXPECT_EQ(std::ranges::max(clipped.Play(input, false, false)[0]), 0.5f);
}

TEST(BlockProcess, TheOutputCanFollowTheInput)
{
    const StereoSignal input{MakeNoise(200000, 1), MakeNoise(200000, 2)};
    for (const ChannelMode mode : {ChannelMode::LeftAndRight, ChannelMode::MidAndSide}) {
        Rig difference({.mode = mode, .givesDifference = true}, 0, 3);
        Rig matched({.mode = mode, .matchesLoudness = true}, 0, 3);
        // With a gain of 3 the effect gives three times the input; less the input itself, twice is
        // left.
        const StereoSignal twice = difference.Play(input, true, false);
        const StereoSignal same = matched.Play(input, true, false);
        // Only the last thousand samples are compared, so the matching of loudness has 199000 to
        // undo the gain of 3.
        for (int i = 199000; i < 200000; ++i) {
            ASSERT_NEAR(twice[1][i], 2 * input[1][i], 1e-6);
            ASSERT_NEAR(same[1][i], input[1][i], 0.01);
        }
    }
}

TEST(BlockProcess, NoBlockAllocatesUpToTheLengthThatWasAnnounced)
{
    const Signal input(4096);
    Signal output(4096);
    const float* const inputs[] = {input.data(), input.data()};
    float* const bothOutputs[] = {output.data(), output.data()};
    float* const oneOutput[] = {output.data(), nullptr};
    for (const int oversampling : {1, 2}) {
        // Announces 4096, the longest block used below. Play is not used here, since it allocates
        // signals of its own.
        Rig rig({.longestBlock = 4096,
                    .mode = ChannelMode::Mid,
                    .oversampling = oversampling,
                    .matchesLoudness = true},
            100);
        Level level;
        rig.smoothing.Add(level, 0);

        // Comes after all the preparations, so that only allocations during the blocks are
        // counted.
        const AllocationCounter allocations;
        for (const int count : {1, 64, 4096, 1000}) {
            // Switches between 0.2 and 0.8 for each length, so that blocks with a parameter change
            // are covered as well.
            level.value = 1 - level.value;
            for (const bool isBypassed : {false, true}) {
                rig.blocks.Process({inputs, bothOutputs, count, true}, isBypassed);
                rig.blocks.Process({inputs, bothOutputs, count, false}, isBypassed);
                rig.blocks.Process({inputs, oneOutput, count, true}, isBypassed);
            }
        }
        EXPECT_EQ(allocations.Count(), 0);
    }
}
