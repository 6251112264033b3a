/*
 * Checks how a parameter turns its value into the host's number from 0 to 1, into text and into a
 * stored attribute, and back again. The kinds covered are floats, integers, enumerations and
 * switches. Most cases go through SetNormalised or Load and then read the value itself, so
 * rounding, limits and defaults are seen directly. Saving, smoothing and random changes have tests
 * of their own.
 */
#include "effect/NyPluginParameter.h"

#include "core/NyRandom.h"
#include "io/xml/NyXmlItem.h"
#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace {

using Parameter = NyPluginParameter;

constexpr const char* Levels[] = {"Low", "Middle", "High"};
constexpr double NotANumber = std::numeric_limits<double>::quiet_NaN();

Parameter Make(const Parameter::Value& value, const NyString& key = "Key")
{
    return Parameter("Name", key, "", value);
}

Parameter MakeFloat(
    double minimum, double maximum, double start, Parameter::Scale scale = Parameter::Scale::Linear)
{
    return Make(Parameter::Float{minimum, maximum, start, scale});
}

} // namespace

TEST(NyPluginParameter, HostNumbersSpreadOverTheRange)
{
    // With the square scale the host's number is the root of the share of the range: 25 of 100
    // gives 0.5, and 0.5 squared times 100 gives 25 again.
    Parameter squared = MakeFloat(0, 100, 25, Parameter::Scale::Square);
    EXPECT_EQ(squared.GetNormalised(), 0.5);
    squared.SetNormalised(0.1);
    squared.SetNormalised(squared.GetDefaultNormalised());
    EXPECT_DOUBLE_EQ(squared.As<Parameter::Float>().value, 25);

    Parameter whole = Make(Parameter::Integer{-10, 10, 0});
    Parameter choice = Make(Parameter::Enumeration{Levels, 3, 0});
    // Integers round to the nearest: 0.37 of the 20 steps is 7.4, so -2.6 becomes -3, and at 0.375
    // the half in -2.5 goes up to -2. Enumerations divide the range into equal parts instead: 0.66
    // times 3 is 1.98, index 1, and 0.67 gives 2.01, index 2. At 1 the product would be 3 and is
    // held at the last index.
    const struct {
        double normalised;
        int integer;
        int index;
    } cases[] = {{0, -10, 0}, {0.37, -3, 1}, {0.375, -2, 1}, {0.66, 3, 1}, {0.67, 3, 2}, {1, 10, 2},
        {1.5, 10, 2}, {-1, -10, 0}};
    for (const auto& [normalised, integer, index] : cases) {
        whole.SetNormalised(normalised);
        choice.SetNormalised(normalised);
        EXPECT_EQ(whole.As<Parameter::Integer>().value, integer) << normalised;
        EXPECT_EQ(choice.As<Parameter::Enumeration>().index, index) << normalised;
    }
    // Not a number compares with nothing, so it needs a defined outcome: the minimum.
    whole.SetNormalised(NotANumber);
    EXPECT_EQ(whole.As<Parameter::Integer>().value, -10);
}

TEST(NyPluginParameter, EveryTextThatIsShownIsUnderstood)
{
    Parameter seconds = MakeFloat(0, 5, 0.1);
    seconds.unit = &NyUnit::Milliseconds;
    Parameter percent = MakeFloat(0, 0.2, 0.04);
    percent.unit = &NyUnit::Percent;
    Parameter decibels = MakeFloat(-48, 48, 0);
    decibels.format = "{+0.2} dB";
    const Parameter parameters[] = {seconds, percent, decibels, Make(Parameter::Integer{0, 100, 5}),
        Make(Parameter::Enumeration{Levels, 3, 1}), Make(Parameter::Switch{true})};
    const NyString texts[] = {"100 ms", "4.0%", "0.00 dB", "5", "Middle", "On"};
    for (std::size_t i = 0; i < std::size(parameters); ++i) {
        EXPECT_EQ(parameters[i].GetText(), texts[i]);
        // Compares texts rather than numbers, since the shown text is rounded and cannot give back
        // the exact number. Reading it must still lead to the same text.
        for (const double normalised : {0.0, 0.5, 0.74, 1.0}) {
            const NyString shown = parameters[i].GetTextOf(normalised);
            EXPECT_EQ(parameters[i].GetTextOf(parameters[i].ParseText(shown)), shown);
        }
    }
    // With neither a unit nor a format, six decimals are shown.
    EXPECT_EQ(MakeFloat(0, 1, 0.25).GetText(), "0.250000");
    // ParseText does not limit its result: 150 in a range up to 100 gives 1.5.
    EXPECT_EQ(MakeFloat(0, 100, 0).ParseText("150"), 1.5);
    // Names are matched without regard to case. The unknown text after it yields 0.
    EXPECT_EQ(parameters[4].ParseText("high"), 1);
    EXPECT_EQ(parameters[4].ParseText("?"), 0);
    EXPECT_EQ(parameters[5].GetTextOf(0.5), "On");
}

TEST(NyPluginParameter, AStoredValueOutsideItsRangeBecomesTheNearest)
{
    // Numbers outside the range move to its nearest end, even one too large for 32 bits. Text that
    // holds no number gives the default: x in a range of 0 to 10 loads as 5, which is 0.5.
    const struct {
        Parameter::Value value;
        NyString stored;
        double loaded;
        NyString savedAgain;
    } cases[] = {
        {Parameter::Float{0, 10, 5}, "11", 1, "10"},
        {Parameter::Float{0, 10, 5}, "x", 0.5, "5"},
        {Parameter::Integer{0, 10, 5}, "", 0.5, "5"},
        {Parameter::Integer{0, 10, 5}, "-99999999999", 0, "0"},
        {Parameter::Enumeration{Levels, 3, 1}, "7", 1, "High"},
        {Parameter::Switch{false}, "7", 1, "1"},
    };
    for (const auto& [value, stored, loaded, savedAgain] : cases) {
        NyXmlItem item("settings");
        Parameter parameter = Make(value);
        // Moves the value off its default, so that loading from an item without the attribute has
        // something to restore.
        parameter.SetNormalised(1);
        parameter.Load(item, false);
        EXPECT_EQ(parameter.GetText(), Make(value).GetText()) << "missing: the default";
        item.SetAttribute("parameterKey", stored);
        parameter.Load(item, false);
        EXPECT_EQ(parameter.GetNormalised(), loaded) << stored.ToUTF8String();
        parameter.Save(item, false);
        const NyString saved = item.GetAttribute("parameterKey", {});
        // An enumeration also stores the name of its choice under a key ending in Enum. The other
        // kinds have no such key, and the plain value is compared instead.
        EXPECT_EQ(item.GetAttribute("parameterKeyEnum", saved), savedAgain);
    }
}

TEST(NyPluginParameter, ASectionsStateFitsTheNext)
{
    NyXmlItem item("settings");
    const Parameter::Value level = Parameter::Enumeration{Levels, 3, 0};
    Parameter first = Make(level, "Level 1");
    first.SetNormalised(1);
    // The true leaves the section's number out of the key, so Level 1 and Level 2 both use
    // parameterLevel and one can load what the other saved.
    first.Save(item, true);
    Parameter second = Make(level, "Level 2");
    second.Load(item, true);
    EXPECT_EQ(second.GetText(), "High");

    // A name that is not among the levels leads back to Low, the default, and does not keep High.
    item.SetAttribute("parameterLevelEnum", "Unheard of");
    second.Load(item, true);
    EXPECT_EQ(second.GetText(), "Low");
}

TEST(NyPluginParameter, ARampLeavesTheValueAlone)
{
    Parameter parameter = MakeFloat(0, 10, 5);
    const auto& number = parameter.As<Parameter::Float>();
    // The ramp starts at the present value. While smoothing is on, SetNormalised moves only
    // rampValue, here to 0.1 of 10, and value stays at 5. With it off, value is written again.
    parameter.SetSmoothing(true);
    EXPECT_EQ(number.rampValue, 5);
    parameter.SetNormalised(0.1);
    EXPECT_EQ(number.value, 5);
    EXPECT_EQ(number.rampValue, 1);
    parameter.SetSmoothing(false);
    parameter.SetNormalised(0.2);
    EXPECT_EQ(number.value, 2);
}

TEST(NyPluginParameter, RandomValuesStayNearAndInRange)
{
    // A fixed start makes the thousand draws the same in each run.
    NyRandom.Restart(0);
    Parameter parameter = MakeFloat(0, 100, 50);
    for (int i = 0; i < 1000; ++i) {
        const double before = parameter.GetNormalised();
        parameter.Randomize(false, 0.3);
        // The small allowance covers rounding. The next check is the same as asking for a number
        // between 0 and 1.
        ASSERT_LE(std::abs(parameter.GetNormalised() - before), 0.3 + 1e-12);
        ASSERT_LE(std::abs(parameter.GetNormalised() - 0.5), 0.5);
    }
    parameter.randomizable = false;
    const double kept = parameter.GetNormalised();
    parameter.Randomize(false, 1);
    EXPECT_EQ(parameter.GetNormalised(), kept);
    // The true overrides randomizable, which has just held the value in place.
    parameter.Randomize(true, 1);
    EXPECT_NE(parameter.GetNormalised(), kept);
    for (int i = 0; i < 20; ++i) {
        // Starts each draw from the upper end, where a draw around the old value that is cut at
        // the limit would often stay at 1.
        parameter.SetNormalised(1);
        parameter.Randomize(true, 1);
        EXPECT_LT(parameter.GetNormalised(), 1)
            << "drawn from the whole range, not from around the old value";
    }
}
