/*
 * Tests the number, list and enumeration values: how they show and read texts, spread a range over
 * the places 0 to 1, move in steps, and store themselves. Many tests move a value off its mark
 * before they set it, because a call that did nothing would pass otherwise. Limits get much of the
 * attention: empty lists, numbers that are not finite, integers too large for their type, and
 * rounding errors that would show up in a text.
 */
#include "values/NyValueList.h"
#include "values/NyValueNumber.h"

#include "io/xml/NyXmlItem.h"
#include "tests/support/NyStringPrinter.h"
#include "values/UnitTexts.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

enum class Meal { Breakfast, Lunch, Dinner };

} // namespace

// Lists the names in the order of the enumerators, as a name is matched by its position. It has to
// stand before the first use of NyValueEnum<Meal>, or the general template would be used.
template <>
inline constexpr std::string_view NyIdentifiersOf<Meal>[] { "Breakfast", "Lunch", "Dinner" };

TEST(NyValueNumber, EachUnitUnderstandsWhatItShows)
{
    // The number is what the value holds, the text what the unit makes of it. FrequencyLog holds a
    // power of ten, so 4 shows as 10.0 kHz. Volume holds a factor: 20 * log10(0.01) = -40 dB. A
    // shape of 4.25 lies a quarter of the way from shape 4 to shape 5, which gives the mixture of
    // 75% and 25%.
    const struct {
        const NyUnit* unit;
        double minimum, maximum;
        double number;
        NyString text;
    } cases[] = {
        {nullptr, 0, 100, 12.5, "12.5000"},
        {&NyUnit::Percent, 0, 1, 0.5, "50.0%"},
        {&NyUnit::Percent, -1, 1, 0.005, "0.50%"},
        {&NyUnit::Frequency, 20, 20000, 12500, "12.5 kHz"},
        {&NyUnit::Frequency, 0.01, 20000, 0.25, "0.2500 Hz"},
        {&NyUnit::FrequencyLinear, 0, 20000, 440, "440 Hz"},
        {&NyUnit::FrequencyLog, 1, 5, 4, "10.0 kHz"},
        {&NyUnit::Volume, 0, 4, 0, "silence"},
        {&NyUnit::Volume, 0, 4, 0.01, "-40.0 dB"},
        {&NyUnit::Volume, 0, 4, 1, "0.00 dB"},
        {&NyUnit::Pan, -1, 1, -0.5, "50% left"},
        {&NyUnit::Pan, -1, 1, 0.29, "29% right"},
        {&NyUnit::Pan, -1, 1, 0, "center"},
        {&NyUnit::Pitch, -4, 4, 1.5, "+1.50"},
        {&NyUnit::Milliseconds, 0, 5, 0.25, "250 ms"},
        {&NyUnit::Milliseconds, 0, 5, 0.0005, "0.50 ms"},
        {&NyUnit::Degrees, 0, 1, 0.25, u"90\xB0 (25.0%)"},
        {&NyUnit::SignalShape, 0, 15, 5, "Sine"},
        {&NyUnit::SignalShape, 0, 15, 4.25, "75% Sine square, 25% Sine"},
        {&NyUnit::SignalShape, 0, 15, 15, "Mess"},
    };
    for (const auto& c : cases) {
        NyValueNumber<double> value(c.number, c.minimum, c.maximum, c.unit);
        EXPECT_EQ(value.GetText(), c.text);
        // Away from the expected number, so that only a text that is understood can bring it back.
        value.SetNormalised(0.9);
        value.SetFromText(c.text);
        EXPECT_NEAR(value.Get(), c.number, 1e-12) << c.text.ToUTF8String();
        for (int i = 0; i <= 1000; ++i) {
            const double place = i / 1000.0;
            value.SetNormalised(place);
            const double number = value.Get();
            const NyString shown = value.GetText();
            EXPECT_EQ(value.GetTextAt(place), shown);
            // Jumps to the end that is farther away. A text that is not understood then leaves an
            // error of at least half the range, far above the 1% allowed below.
            value.SetNormalised(place < 0.5 ? 1 : 0);
            value.SetFromText(shown);
            const double understood = value.Get();
            // Texts are rounded, so the first reading may be off by 1% of the range.
            ASSERT_NEAR(understood, number, 0.01 * (c.maximum - c.minimum)) << shown.ToUTF8String();
            // From then on the text must be stable: showing and reading it again may not make the
            // number drift.
            value.SetFromText(value.GetText());
            ASSERT_NEAR(value.Get(), understood, 1e-9 * std::abs(understood)) << shown.ToUTF8String();
        }
    }

    NyValueNumber<int> note(69, 0, 127, &NyUnit::Note);
    for (int i = 0; i < 128; ++i) {
        note.SetFromText(note.GetTextOfStep(i));
        ASSERT_EQ(note.Get(), i);
    }
    // Here 69 is called A5, as 69 = 5 * 12 + 9. FormatPitch counts octaves differently and calls
    // 440 Hz, the same note in MIDI, A4.
    EXPECT_EQ(note.GetTextOfStep(69), "A5");
    // The last step is 127; one beyond has no text.
    EXPECT_EQ(note.GetTextOfStep(128), "");
    EXPECT_TRUE(note.SetFromText("c#5"));
    EXPECT_TRUE(note.SetFromText("60"));
    EXPECT_EQ(note.Get(), 60);
    EXPECT_FALSE(note.SetFromText("H"));
}

TEST(UnitTexts, DisplaysShowPitchAndLevel)
{
    // The cents are 1200 * log2(450 / 440) = 38.9, shown as +39. A pitch of 0 has no logarithm and
    // gives no text. FormatPan does not limit its number: 1e10 becomes 1e12 percent.
    const struct {
        NyString shown;
        NyString text;
    } cases[] = {
        {FormatPitch(440), "A4 (0 cents)"},
        {FormatPitch(450), "A4 (+39 cents)"},
        {FormatPitch(430), "A4 (-40 cents)"},
        {FormatPitch(0), ""},
        {FormatVolumeNumber(0.5), "-6.02"},
        {FormatVolumeNumber(0), "silence"},
        {FormatFrequency(0.000001), "0 Hz"},
        {FormatPan(-0.505), "50% left"},
        {FormatPan(1e10), "1000000000000% right"},
        {FormatNote(-1), ""},
    };
    for (const auto& [shown, text] : cases)
        EXPECT_EQ(shown, text);
}

TEST(NyValueNumber, ScalesSpreadTheRange)
{
    // The numbers belong to place 0.5: its square is 0.25, its fourth power 0.0625, and on the
    // logarithmic scale it is the geometric mean, 20 * sqrt(1000) = 632.46.
    const struct {
        NyScale scale;
        double minimum, maximum, number;
    } cases[] = {
        {NyScale::Linear, 0, 100, 50},
        {NyScale::Square, 0, 1, 0.25},
        {NyScale::FourthPower, 0, 1, 0.0625},
        {NyScale::Logarithmic, 20, 20000, 632.4555320336759},
    };
    for (const auto& c : cases) {
        // Starts at the maximum, so that the move to the middle is a change and returns true.
        NyValueNumber<double> value(c.maximum, c.minimum, c.maximum);
        value.scale = c.scale;
        EXPECT_TRUE(value.SetNormalised(0.5));
        EXPECT_NEAR(value.Get(), c.number, 1e-9);
        // One unit is a thousandth of the way along the scale, not of the number: 0.5 + 100 / 1000
        // = 0.6 for all four scales.
        value.StepBy(100);
        EXPECT_NEAR(value.GetNormalised(), 0.6, 1e-9);
        EXPECT_TRUE(value.SetNormalised(2));
        EXPECT_EQ(value.GetNormalised(), 1);
    }

    EXPECT_EQ(NyValueNumber<double>(5, 5, 5).GetNormalised(), 0) << "there is only one place";

    NyValueNumber<int> whole(0, 0, 100);
    // Both ends count, hence 101 and not 100.
    EXPECT_EQ(whole.GetStepCount(), 101);
    // Places are rounded to the nearest number: 0.004 is 0.4 and becomes 0, 0.005 is 0.5 and
    // becomes 1.
    for (const auto& [place, number] : {std::pair(0.004, 0), {0.005, 1}, {0.5, 50}, {1.0, 100}}) {
        whole.SetNormalised(place);
        EXPECT_EQ(whole.Get(), number);
        EXPECT_EQ(whole.GetStepIndex(), number);
    }
}

TEST(NyValueNumber, StepsGrowUpToTheLargeOne)
{
    NyValueNumber<double> real(0, 0, 100);
    // Each level doubles the step of 0.1, so level 3 moves 0.8. Level 4 would move 1.6 but is held
    // at the large step of 1.0, and so is level 2000, whose power of two no double can hold.
    for (const auto& [level, moved] : {std::pair(0, 0.1), {3, 0.8}, {4, 1.0}, {2000, 1.0}}) {
        real.SetDefault();
        EXPECT_TRUE(real.Step(1, level));
        EXPECT_NEAR(real.Get(), moved, 1e-12);
    }
    real.SetDefault();
    // Already at the minimum, so nothing changes.
    EXPECT_FALSE(real.Step(-1, 0));

    NyValueNumber<int> whole(50, 0, 100);
    // A small amount still moves a whole number by one: 1 and 4 both lead to 51, and it takes 8 to
    // reach 52. Only 0 leaves it in place.
    for (const auto& [amount, number] : {std::pair(1, 51), {4, 51}, {8, 52}, {-5, 49}, {0, 50}}) {
        whole.SetDefault();
        whole.StepBy(amount);
        EXPECT_EQ(whole.Get(), number) << amount;
    }

    // A grid that is coarse for its range can still be walked.
    NyValueNumber<double> snapped(0.375, 0, 1);
    // Snaps the present number at once: 0.375 is one and a half cells and goes up to 0.5. From
    // here a step is a whole cell, since a smaller one would be rounded back.
    snapped.SetGrid(0.25);
    EXPECT_EQ(snapped.Get(), 0.5);
    EXPECT_TRUE(snapped.Step(1, 0));
    EXPECT_EQ(snapped.Get(), 0.75);
    EXPECT_TRUE(snapped.StepBy(-2));
    EXPECT_EQ(snapped.Get(), 0.25);
    // The end of the range must stay within reach, although the grid has only 0.75 and 1.0 near
    // it.
    snapped.maximum = 0.9; // lies off the grid
    snapped.SetNormalised(1);
    EXPECT_EQ(snapped.Get(), 0.9);
    EXPECT_EQ(snapped.GetNormalised(), 1);
}

TEST(NyValueNumber, ComesBackToWhereItWasWithoutARest)
{
    // Sums of small steps leave rounding errors, which some texts make plain: a volume of 1e-17
    // would show as -340 dB instead of silence. With the square scale from -6 to 30, zero lies at
    // the place sqrt(6 / 36) = 0.408, which a double cannot hold exactly.
    const struct {
        const NyUnit* unit;
        double minimum, maximum, number;
        NyScale scale;
        NyString text;
    } cases[] = {
        {nullptr, -48, 48, 0, NyScale::Linear, "0.00 dB"},
        {nullptr, -6, 30, 0, NyScale::Square, "0.00 dB"},
        {&NyUnit::Pitch, -4, 4, 0, NyScale::Linear, "0.00"},
        {&NyUnit::Pan, -1, 1, 0, NyScale::Linear, "center"},
        {&NyUnit::Volume, 0, 4, 0, NyScale::Linear, "silence"},
        {&NyUnit::Volume, 0, 4, 0, NyScale::FourthPower, "silence"},
        {&NyUnit::Volume, 0, 4, 1, NyScale::Square, "0.00 dB"},
    };
    for (const auto& c : cases) {
        NyValueNumber<double> value(c.number, c.minimum, c.maximum, c.unit);
        value.scale = c.scale;
        if (!c.unit)
            value.format = "{+0.2} dB";
        const double place = value.GetNormalised();
        // Up first, because silence is the lower end, where steps down would be lost and the way
        // back would not match.
        for (int i = 0; i < 50; ++i)
            value.StepBy(i < 25 ? 1 : -1);
        EXPECT_EQ(value.GetText(), c.text) << "StepBy";
        value.SetDefault();
        for (int i = 0; i < 50; ++i)
            value.Step(i < 25 ? 1 : -1, 0);
        EXPECT_EQ(value.GetText(), c.text) << "Step";
        // About the size of the rounding error of a double near 1.
        for (const double rest : {-3e-16, 3e-16}) {
            value.SetNormalised(place + rest);
            EXPECT_EQ(value.GetText(), c.text) << "SetNormalised";
        }
    }
}

TEST(NyValueNumber, TypedTextsAreReadByTheFormatAndKeptInRange)
{
    NyValueNumber<int> whole(5, -10, 10);
    whole.format = "{+0} steps";
    // The unit may be left out and blanks around the number are skipped. A number too large for an
    // int ends at the maximum, while a text without a number leaves the 5 alone.
    for (const auto& [typed, number] : {std::pair<NyString, int>("+7 steps", 7), {"-3", -3}, {" 3 ", 3},
             {"99999999999", 10}, {"many", 5}, {"-", 5}, {"", 5}}) {
        whole.SetDefault();
        EXPECT_EQ(whole.SetFromText(typed), number != 5);
        EXPECT_EQ(whole.Get(), number) << typed.ToUTF8String();
    }
    NyValueNumber<double> logarithm(2, 1, 4, &NyUnit::FrequencyLog);
    // The value is an exponent, and the logarithm of 0 is minus infinity, so the text is refused
    // instead of being moved to the minimum.
    EXPECT_FALSE(logarithm.SetFromText("0"));
    EXPECT_FALSE(logarithm.SetNormalised(std::numeric_limits<double>::quiet_NaN()));
    EXPECT_EQ(logarithm.Get(), 2);
    NyValueNumber<double> gain(0.01, 0, 4, &NyUnit::Volume);
    // Read as 0 dB, such a text would set the factor to 1, a hundred times the present 0.01.
    for (const NyString& typed : {NyString(), NyString("loud")}) {
        EXPECT_FALSE(gain.SetFromText(typed));
        EXPECT_EQ(gain.Get(), 0.01) << "0 dB would be loud indeed";
    }
    // The factor for 9999 dB is too large for a double, yet the result must be the maximum.
    EXPECT_TRUE(gain.SetFromText("9999"));
    EXPECT_EQ(gain.Get(), 4);
    NyValueNumber<double> plain(5, 0, 100);
    for (const NyString& typed : NyStringList{"-", ".", "--5"})
        EXPECT_FALSE(plain.SetFromText(typed)) << typed.ToUTF8String();
    EXPECT_TRUE(plain.SetFromText(" 12.5"));
    EXPECT_EQ(plain.Get(), 12.5);
}

TEST(NyValueNumber, TheWidestRangesHold)
{
    using Limits = std::numeric_limits<std::int64_t>;
    // The distance between these limits does not fit into the type itself, and a double cannot
    // tell neighbours apart near them. One step from max() - 1 must still land exactly on max()
    // and not wrap round.
    NyValueNumber<std::int64_t> value(Limits::max() - 1, Limits::min(), Limits::max());
    value.step = 1;
    EXPECT_TRUE(value.Step(1, 0));
    EXPECT_EQ(value.Get(), Limits::max());
    EXPECT_EQ(value.GetNormalised(), 1);
    // The true count is far beyond an int, so it is held at the largest one.
    EXPECT_EQ(value.GetStepCount(), std::numeric_limits<int>::max());
    EXPECT_TRUE(value.SetNormalised(0));
    EXPECT_EQ(value.Get(), Limits::min());
}

TEST(NyValueNumber, StoresAPlainNumber)
{
    double fraction = 0.123456789012345;
    const NyValueNumber<double> percent(&fraction, 0, 1, &NyUnit::Percent);
    const NyValueNumber<float> single(0.5F, 0, 1);
    NyXmlItem item;
    percent.Store(item);
    // The bare fraction is stored, without the percent sign: twelve decimals for a double, six for
    // a float.
    EXPECT_EQ(item.GetAttribute("value", {}), "0.123456789012");
    single.Store(item);
    EXPECT_EQ(item.GetAttribute("value", {}), "0.500000");

    NyValueNumber<double> loaded(7, 0, 10);
    // Loading does not apply the range, so 1000 stays although the maximum is 10. An empty text
    // keeps the number from the row before.
    for (const auto& [text, number] :
        {std::pair<NyString, double>("1e3", 1000), {"0.25", 0.25}, {"", 0.25}}) {
        item.SetAttribute("value", text);
        loaded.Load(item);
        EXPECT_EQ(loaded.Get(), number);
    }
    // Without the attribute the value goes back to its default.
    loaded.Load(NyXmlItem());
    EXPECT_EQ(loaded.Get(), 7);
}

TEST(NyValueList, IsFoundByName)
{
    // Index 7 is beyond the three entries and ends at the last one.
    NyValueList list(7, {"Low", "Middle", "High"});
    EXPECT_EQ(list.GetText(), "High");
    EXPECT_FALSE(list.Step(1, 5));
    // Part of a name is not enough, but case is ignored, as the next line shows.
    EXPECT_FALSE(list.SetFromText("Mid"));
    EXPECT_TRUE(list.SetFromText("MIDDLE"));
    EXPECT_EQ(list.GetNormalised(), 0.5);
    // 0.8 * 2 = 1.6 is rounded to index 2.
    EXPECT_EQ(list.GetTextAt(0.8), "High");
    EXPECT_FALSE(list.SetNormalised(std::numeric_limits<double>::quiet_NaN()));
    NyXmlItem item;
    list.Store(item);
    // Leaves "Middle", so that Load has to bring it back.
    EXPECT_TRUE(list.SetDefault());
    list.Load(item);
    EXPECT_EQ(list.GetText(), "Middle");

    // With no entries the index stays 0, and attempts to set it are refused.
    NyValueList empty(3, {});
    EXPECT_EQ(empty.Get(), 0);
    EXPECT_EQ(empty.GetText(), "");
    EXPECT_FALSE(empty.SetFromText(""));
    EXPECT_FALSE(empty.SetNormalised(1));
}

TEST(NyValueEnum, EditsTheVariableOfItsOwner)
{
    NyRelaxed<Meal> next = Meal::Lunch;
    // Works on the variable itself and takes what it holds now, Lunch, as the default.
    NyValueEnum<Meal> value(&next);
    EXPECT_EQ(value.GetText(), "Lunch");
    EXPECT_TRUE(value.SetStep(2));
    EXPECT_EQ(next, Meal::Dinner);
    // Differs from NyValueList, which refuses an unknown name and stays where it is.
    EXPECT_TRUE(value.SetFromText("Supper")) << "unknown: the first one";
    EXPECT_EQ(next, Meal::Breakfast);
    EXPECT_TRUE(value.SetDefault());
    EXPECT_EQ(next, Meal::Lunch);
}

TEST(NyValue, AHookSpeaksForWhatTheValueStandsFor)
{
    double level = 0.5;
    NyValueNumber<double> value(&level, 0, 1);
    // One hook serves both ways: an empty text asks what to show, any other text is what was
    // typed.
    value.textHook = [&](const NyString& typed) {
        if (typed.IsEmpty())
            return level > 0.5 ? NyString("loud") : NyString("quiet");
        // Writes 3 past the range on purpose. The value must apply its limits after the hook,
        // which leaves 1.
        level = typed == "loud" ? 3 : 0;
        return typed;
    };
    EXPECT_EQ(value.GetText(), "quiet");
    EXPECT_TRUE(value.SetFromText("loud"));
    EXPECT_EQ(level, 1);
    EXPECT_EQ(value.GetText(), "loud");
}

TEST(NyValue, NeverWritesBackWhatItHasOnlyRead)
{
    // Stands for a parameter that a host may change between a read and a write.
    struct Watched {
        Watched() = default;
        // An assignment from a number builds a marked object first and copies it over the
        // variable, mark included. Reading goes through the operators below and leaves no trace.
        Watched(double)
            : wasWritten(true)
        {
        }
        Watched(int)
            : wasWritten(true)
        {
        }
        explicit operator double() const { return 1; }
        explicit operator int() const { return 1; }
        bool wasWritten = false;
    } variable;
    NyValueNumber<double> number(&variable, 0.0, 2.0);
    NyValueList list(&variable, {"a", "b", "c"});
    // The variable always reads as 1, which is the middle of 0 to 2 and index 1 of the list, so
    // each call asks for what is already there. A call that returned true would end the chain and
    // fail the test.
    EXPECT_FALSE(number.Clamp() || list.Clamp() || number.SetNormalised(0.5) || list.SetStep(1));
    EXPECT_FALSE(variable.wasWritten);
}

TEST(NyValueNumber, WhatIsBeyondAllNumbersComesBackIntoTheRange)
{
    using Limits = std::numeric_limits<double>;
    // The constructor already corrects the variable it points to, and takes the default from the
    // corrected number. What is not a number goes to the minimum.
    for (auto [variable, limited] :
        {std::pair{Limits::infinity(), 5.0}, {-Limits::infinity(), 1.0}, {Limits::quiet_NaN(), 1.0}}) {
        const NyValueNumber<double> value(&variable, 1.0, 5.0);
        EXPECT_EQ(variable, limited);
        EXPECT_EQ(value.defaultValue, limited);
    }
    // The first is 2^64 + 5 and the last -2^64 + 5. Cut to 64 bits, both would become 5, which is
    // inside the range and would look like a proper entry.
    for (const auto& [typed, limited] : {std::pair<NyString, int>{"18446744073709551621", 100},
             {"9223372036854775808", 100}, {"-18446744073709551611", 0}}) {
        NyValueNumber<int> value(50, 0, 100);
        value.SetFromText(typed);
        EXPECT_EQ(value.Get(), limited);
    }
}

TEST(NyValueNumber, WholeNumbersFollowAScaleAndKeepTheirSteps)
{
    NyValueNumber<int> value(0, 0, 100);
    value.scale = NyScale::Square;
    // Place 0.001 squared, times 100, is 0.0001 and would round back to 0, so the value has to
    // move by a whole number at least.
    EXPECT_TRUE(value.StepBy(1));
    EXPECT_EQ(value.Get(), 1);
    value.SetNormalised(0.5);
    EXPECT_EQ(value.Get(), 25);
    EXPECT_EQ(value.GetNormalised(), 0.5);
    // Steps count the whole numbers and take no notice of the scale: place 0.5 is number 25 and
    // step 25.
    EXPECT_EQ(value.GetStepIndex(), 25);
    value.SetStep(7);
    EXPECT_EQ(value.Get(), 7);
}

TEST(NyValueNumber, APitchShowsThroughItsFormatAndStoresWithoutIt)
{
    NyValueNumber<double> pitch(1.0, -4.0, 4.0, &NyUnit::Pitch);
    pitch.format = "{0.1} st";
    EXPECT_TRUE(pitch.SetFromText("2.5 st"));
    EXPECT_EQ(pitch.GetText(), "2.5 st");
    // ToText leaves out the format and its " st", so that a later change of the format does not
    // affect stored numbers.
    EXPECT_EQ(pitch.ToText(), "2.500000");
    // Like loading, FromText does not apply the range: 9 is kept above the maximum of 4.
    pitch.FromText("9");
    EXPECT_EQ(pitch.Get(), 9);
}
