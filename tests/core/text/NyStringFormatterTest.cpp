/*
 * Checks two opposite uses of the same placeholder syntax: FormatText puts arguments into a
 * pattern, and NyStringScanner reads numbers out of a text by such a pattern. A placeholder holds
 * the number of its argument and then options for sign, width, base and decimals. The scanner is
 * built from pattern and text, and its Read calls then deliver the fields in the order of their
 * numbers.
 */
#include "core/text/NyStringFormatter.h"

#include "core/NyException.h"
#include "core/text/NyStringScanner.h"
#include "tests/support/NyStringPrinter.h"

#include <gmock/gmock.h>

#include <vector>

using testing::ElementsAre;

namespace {

std::vector<int> Scan(const NyString& pattern, const NyString& text)
{
    NyStringScanner scanner(pattern, text);
    // The size is taken before reading because FieldCount can shrink during it. The elements start
    // at 0.
    std::vector<int> numbers(static_cast<std::size_t>(scanner.FieldCount()));
    for (int& number : numbers)
        scanner.Read(number);
    return numbers;
}

} // namespace

TEST(NyStringFormatter, ArgumentsGoToTheirNumbers)
{
    EXPECT_EQ(FormatText("{1} and {0}", "a", "b"), "b and a");
    EXPECT_EQ(FormatText("{1}{0}", "x", "y"), "yx");
    // An argument has one place only, so the earlier placeholder stays empty and just the blank
    // before "a" remains.
    EXPECT_EQ(FormatText("{0} {0}", "a"), " a") << "the last place counts";
    EXPECT_EQ(FormatText("<{0}|{1}>", "a"), "<a|>");
    EXPECT_EQ(FormatText("{{0}}", 1), "{0}");
    // Numbers out of range, such as 40 and -1, leave nothing in the text and raise no error.
    EXPECT_EQ(FormatText("{40}{-1}{0}", "a"), "a");
}

TEST(NyStringFormatter, NumbersFollowTheirOptions)
{
    EXPECT_EQ(FormatText("{0:04}-{1:02}-{2:02}", 2024, 5, 7), "2024-05-07");
    EXPECT_EQ(FormatText("{0x;02}{1x;02}{2x;02}{3x;02}", 255, 128, 0, 255u), "FF8000FF");
    EXPECT_EQ(FormatText("{0x;02} {1} {2+}", 10, 10, 10u), "0A 10 +10") << "each has its own";
    EXPECT_EQ(FormatText("{0}", 3.14159265), "3.1416");
    // The zero in ".02" keeps trailing zeros, giving "1.50", while ".12" below lets 0.1 stay
    // short.
    EXPECT_EQ(FormatText("{0;+.02}", 1.5), "+1.50");
    EXPECT_EQ(FormatText("{0.12}", 0.1), "0.1");
    // The width counts digits without the sign, and the sign comes before the padding: 5 in width
    // 3 gives "-  5" or "+005".
    EXPECT_EQ(FormatText("{0 3}", -5), "-  5");
    EXPECT_EQ(FormatText("{0+03}", 5), "+005");
    EXPECT_EQ(FormatText("{0+}", 0), "0");
}

TEST(NyStringFormatter, AnUnfinishedPlaceholderIsAnError)
{
    for (const char* format : {"{0", "{0;.4", "{"}) {
        try {
            FormatText(NyString::FromConstant(format), 1);
            // A missing exception is recorded without leaving the loop, so the remaining formats
            // are tried too.
            ADD_FAILURE() << format;
        } catch (const NyException& e) {
            EXPECT_EQ(e.message, "Formatting string ends in an argument specification.");
        }
    }
}

TEST(NyStringScanner, FieldsEndAtTheNextCharacterOfThePattern)
{
    const NyString time = "{0:02}:{1:02}:{2:02}.{3}";
    EXPECT_THAT(Scan(time, "12:34:56.789"), ElementsAre(12, 34, 56, 789));
    // The text ends after two fields, so the count is 2 although the pattern has four.
    EXPECT_THAT(Scan(time, "12:34"), ElementsAre(12, 34));
    EXPECT_THAT(Scan("{1} \tof {0}", "3 of\n 7"), ElementsAre(7, 3)) << "blanks are alike";
    // The literal text must match as well: "or" differs from "of", so the second field is not
    // reached.
    EXPECT_THAT(Scan("{0} of {1}", "3 or 7"), ElementsAre(3));
    EXPECT_THAT(Scan("{0;+} dB", "+5 dB"), ElementsAre(5));
    EXPECT_THAT(Scan("{0}:{40}:{-1}", "1:2:3"), ElementsAre(1, 0, 0)) << "there are 32 numbers";
}

TEST(NyStringScanner, AFieldWithoutANumberEndsTheReading)
{
    NyStringScanner scanner("{0}:{1}", "7:x");
    EXPECT_EQ(scanner.FieldCount(), 2);
    std::int32_t first = -1, second = -1, third = -1;
    scanner.Read(first);
    // There is no number in "x", so this read stores 0 and cuts the count to 1. The third read is
    // past the end and leaves its variable alone.
    scanner.Read(second);
    scanner.Read(third);
    EXPECT_EQ(first, 7);
    EXPECT_EQ(second, 0);
    EXPECT_EQ(third, -1);
    EXPECT_EQ(scanner.FieldCount(), 1);

    double frequency = 0;
    NyStringScanner("{0} Hz", "440.5  Hz").Read(frequency);
    EXPECT_EQ(frequency, 440.5);
}
