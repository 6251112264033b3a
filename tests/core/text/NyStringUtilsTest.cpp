/*
 * Checks the free functions around text: numbers to text and back, comparison, folding of accents,
 * hexadecimal digits and character substitution. Formatting and reading are tested against each
 * other where a round trip must be exact, and by tables where the input is odd. The last two tests
 * cover readable quantities and the matching of names by their words.
 */
#include "core/text/NyStringUtils.h"

#include "core/NyException.h"
#include "core/text/Quantities.h"
#include "core/text/Words.h"
#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>

#include <cfloat>
#include <cmath>
#include <cstdint>
#include <random>

TEST(NyStringUtils, IntegersAsText)
{
    EXPECT_EQ(NyStringUtils::Int64ToText(INT64_MIN), "-9223372036854775808");
    EXPECT_EQ(NyStringUtils::Int64ToText(-5, 10, 3, u'0'), "-005");
    EXPECT_EQ(NyStringUtils::Int64ToText(255, 16), "FF");
    // The smallest value is -2^63, whose magnitude needs 64 binary digits besides the sign. It has
    // no positive counterpart in 64 bits.
    EXPECT_EQ(NyStringUtils::Int64ToText(INT64_MIN, 2).Length(), 1 + 64);
    EXPECT_EQ(NyStringUtils::UInt64ToText(UINT64_MAX, 16), "FFFFFFFFFFFFFFFF");

    int consumed = -1;
    EXPECT_EQ(NyStringUtils::TextToInt64("fg", 16, &consumed), 15);
    EXPECT_EQ(consumed, 1);
    EXPECT_EQ(NyStringUtils::TextToInt64("12a"), 12);
    EXPECT_EQ(NyStringUtils::TextToInt64("-9223372036854775808"), INT64_MIN);
    // Integers are read without skipping blanks, and a sign alone does not count as consumed.
    for (const NyString& text : {NyString(" 1"), NyString("-"), NyString("-x")}) {
        EXPECT_EQ(NyStringUtils::TextToInt64(text, 10, &consumed), 0);
        EXPECT_EQ(consumed, 0) << "no digits, no number";
    }
}

TEST(NyStringUtils, DoublesAsText)
{
    // The second argument works in two ways: 0, 3 and 9 give that many decimals, while 10, 12 and
    // 17 give significant digits without trailing zeros, with an exponent for very small values.
    EXPECT_EQ(NyStringUtils::DoubleToText(0.1, 10), "0.1");
    EXPECT_EQ(NyStringUtils::DoubleToText(1.0, 3), "1.000");
    EXPECT_EQ(NyStringUtils::DoubleToText(2.5, 0), "2") << "ties go to even";
    EXPECT_EQ(NyStringUtils::DoubleToText(1e-7, 12), "1e-07");
    // Sign, 309 digits, point and 9 decimals make 320 characters, the room needed for the longest
    // number in this form.
    EXPECT_EQ(NyStringUtils::DoubleToText(-DBL_MAX, 9).Length(), 1 + 309 + 1 + 9);

    std::mt19937_64 random(1);
    for (int i = 0; i < 10000; ++i) {
        // Random bits reach all magnitudes evenly, unlike random numbers from a range. Infinities
        // and NaN are left out, and 17 significant digits are enough to identify a double.
        const std::uint64_t bits = random();
        const double value = std::bit_cast<double>(bits);
        if (std::isfinite(value)) {
            ASSERT_EQ(NyStringUtils::TextToDouble(NyStringUtils::DoubleToText(value, 17)), value);
        }
    }
}

TEST(NyStringUtils, OnlyFiniteDecimalNumbersAreRead)
{
    // With 400 zeros the digits alone leave the range of a double, so the exponent must be taken
    // into account together with them: 1e400 times 1e-50 is still too large and gives DBL_MAX, and
    // 1e-401 times 1e50 is still too small and gives 0.
    const NyString zeros = NyString().Append(u'0', 400);
    const struct {
        NyString text;
        double value;
    } cases[] = {
        {" \t-1.5 dB", -1.5},
        {"+.5", 0.5},
        {"1e3x", 1000},
        {"", 0},
        {"info", 0},
        {"nan", 0},
        {"0x10", 0},
        {"--1", 0},
        {"1,5", 1},
        {"1e999", DBL_MAX},
        {"-1e999", -DBL_MAX},
        {"1e-999", 0},
        {zeros + "5e1", 50},
        {"0." + zeros + "1e50", 0},
        {"1" + zeros + "e-50", DBL_MAX},
    };
    for (const auto& [text, value] : cases)
        EXPECT_EQ(NyStringUtils::TextToDouble(text), value) << text.ToUTF8String();
    EXPECT_FALSE(std::signbit(NyStringUtils::TextToDouble("-"))) << "it would be shown as -0";
    // The second argument is returned only when no number is found. In "0x" the zero is a number,
    // so 0 comes back and not 7.
    EXPECT_EQ(NyStringUtils::TextToDouble("-x", 7), 7);
    EXPECT_EQ(NyStringUtils::TextToDouble("0x", 7), 0);
}

TEST(NyStringUtils, NamesCompareWithoutCaseAndAccents)
{
    EXPECT_EQ(NyStringUtils::CompareNoCase(u"\u00C9cran", "ecran"), 0);
    EXPECT_EQ(NyStringUtils::CompareNoCase("abc", "abd"), -1);
    // The result is the difference of the first unequal characters. The shorter text counts as 0
    // there, and "c" is 99.
    EXPECT_EQ(NyStringUtils::CompareNoCase("ab", "abc"), -99);
    EXPECT_NE(NyStringUtils::CompareNoCase(u"Stra\u00DFe", "STRASSE"), 0);
    // Compare ignores accents as CompareNoCase does, but case still matters.
    EXPECT_EQ(NyStringUtils::Compare(u"\u00E9", "e"), 0);
    EXPECT_LT(NyStringUtils::Compare("E", "e"), 0);
    // The numbers are start positions in both texts, and the last one limits the length: "ab" is
    // compared with "ab".
    EXPECT_EQ(NyStringUtils::Compare("xab", 1, "abc", 0, 2), 0);
    EXPECT_EQ(NyStringUtils::Compare("xab", 1, "yyab", 2), 0);
}

TEST(NyStringUtils, OnlyPlainLettersHaveCase)
{
    EXPECT_EQ(NyString(u"A\u00E9b1z").ToUpper(), u"A\u00E9B1Z");
    EXPECT_EQ(NyString(u"a\u00C9B1Z").ToLower(), u"a\u00C9b1z");
}

TEST(NyStringUtils, LettersFoldToTheirBase)
{
    int folded = 0;
    // Goes through all 65536 units, so a lost or added entry in the folding shows up in the count.
    for (int c = 0; c < 0x10000; ++c)
        folded += FoldChar(static_cast<char16_t>(c)) != c;
    EXPECT_EQ(folded, 988);
    EXPECT_EQ(FoldChar(u'\u01D6'), u'u');
    EXPECT_EQ(FoldChar(u'\u30AC'), u'\u30AB');
}

TEST(NyStringUtils, HexadecimalDigitsAreChecked)
{
    EXPECT_EQ(HexDigitValue(u'0'), 0);
    EXPECT_EQ(HexDigitValue(u'f'), 15);
    EXPECT_THROW(HexDigitValue(u'g'), NyException);
    EXPECT_EQ(PointerToHex(0xBEEF), "0000BEEF");
}

TEST(NyStringUtils, OnlyListedCharactersAreSubstituted)
{
    NyCharSubstitutes substitutes{};
    substitutes[u'&'] = "&amp;";
    substitutes[u'\n'] = "";
    // Characters without an entry, such as "a", and those far up such as U+0100 pass through
    // unchanged.
    EXPECT_EQ(SubstituteChars(substitutes, u"&a\u0100&\n"), u"&amp;a\u0100&amp;");
    EXPECT_EQ(SubstituteChars(substitutes, "abc"), "abc");
}

TEST(Quantities, ReadAsPeopleSayThem)
{
    // The number of decimals follows the size, so that small times keep their digits: 0.05 has
    // three, 0.5 two, 5 one and 250 none. In the last case -12.5 is a tie and goes to the even
    // -12.
    const std::pair<double, NyString> times[] = {{0, "0 ms"}, {0.00005, "0.050 ms"}, {0.0005, "0.50 ms"},
        {0.005, "5.0 ms"}, {0.25, "250 ms"}, {-0.0125, "-12 ms"}};
    for (const auto& [seconds, text] : times)
        EXPECT_EQ(FormatMilliseconds(seconds), text);

    // Two neighbouring units are shown and the rest is cut off: 90061 seconds are one day, one
    // hour and 61 seconds, and the 61 are dropped.
    const std::pair<int, NyString> durations[] = {{90061, "1 days, 1 hours"}, {86400, "1 days, 0 hours"},
        {3700, "1 hours, 1 min"}, {59, "0 min, 59 sec"}, {0, "0 min, 0 sec"}};
    for (const auto& [seconds, text] : durations)
        EXPECT_EQ(FormatDuration(seconds), text);

    // The nearest semitone gives the name: 20000 Hz is about 66 above A4, five octaves to A9 and
    // six more to D#10. A frequency without a pitch gives an empty name.
    const std::pair<double, NyString> notes[] = {
        {440, "A4"}, {261.63, "C4"}, {15.4, "B-1"}, {20000, "D#10"}, {0, ""}, {-1, ""}, {INFINITY, ""}};
    for (const auto& [frequency, name] : notes)
        EXPECT_EQ(FormatNoteName(frequency), name);
}

TEST(Words, NamesMatchByTheirWords)
{
    // A number joins the word before it, so "Band", "1" and "2" become one entry, while the first
    // "1" has nothing to join. Punctuation is removed, and "--" leaves no word at all.
    NyStringList words = {"1", "Band", "1", "2", "--", "Gain:"};
    NormalizeWords(words);
    EXPECT_EQ(words, (NyStringList{"1", "Band 1 2", "Gain"}));

    EXPECT_EQ(WordMatchScore("Filter gain", "gain"), PerfectMatch);
    EXPECT_EQ(WordMatchScore("", "gain"), PerfectMatch);
    EXPECT_EQ(WordMatchScore("Band 1 Gain x", "y band 1 gain"), 4 + 1) << "a run, then its tail";
    EXPECT_EQ(WordMatchScore("a b", "c d"), 0);
}
