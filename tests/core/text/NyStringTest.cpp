/*
 * Checks the string class mainly against a second source of truth: a std::u16string that gets the
 * same changes, or the same text built in another way. Strings are copied freely and must behave
 * as independent values, also between threads and when a string is its own argument. Other tests
 * cover the conversions to and from ANSI, UTF-8 and wide blocks, and the limits of searching,
 * cutting, splitting, trimming and filtering. Random steps use a fixed seed, so they repeat
 * exactly.
 */
#include "core/text/NyString.h"

#include "core/containers/NySharedMemory.h"
#include "core/text/NyCharFilter.h"
#include "core/text/NyStringList.h"
#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>

#include <array>
#include <random>
#include <string>
#include <thread>
#include <vector>

namespace {

// The two overloads lead to different methods: a single character goes to Split, a string to
// SplitByString, and these treat leading separators differently.
NyStringList SplitAt(const NyString& text, char16_t separator)
{
    NyStringList fields;
    text.Split(separator, fields);
    return fields;
}

NyStringList SplitAt(const NyString& text, const NyString& separator)
{
    NyStringList fields;
    text.SplitByString(separator, fields);
    return fields;
}

// Takes the text by value, so the change works on a copy and the caller's string can be compared
// with it afterwards.
template <class Change>
NyString Changed(NyString text, Change change)
{
    change(text);
    return text;
}

} // namespace

TEST(NyString, ACopyKeepsItsTextWhenTheOtherChanges)
{
    const NyString literal = "Gain";
    NyString copy = literal;
    copy.Append(" 1");
    // Three strings now come from one text. Each change below must reach its own string only.
    NyString shared = copy;
    shared.Delete(0, 5);
    copy.Insert(0, u'+');

    EXPECT_EQ(literal, "Gain");
    EXPECT_EQ(copy, "+Gain 1");
    EXPECT_EQ(shared, "1");
}

TEST(NyString, AStringMayBeGivenToItself)
{
    NyString text = NyString::FromCString("ab");
    text.Append(text);
    EXPECT_EQ(text, "abab");
    // Source and target are the same string, so the inserted text must be the old one: "abab" goes
    // in after the first "a" of "abab".
    text.Insert(1, text);
    EXPECT_EQ(text, "aababbab");
    text.ReplaceChar(u'b', text);
    // The text has four "a" and four "b", and each "b" becomes the old eight characters: 4 + 32 =
    // 36.
    EXPECT_EQ(text.Length(), 4 + 4 * 8);
    text = *&text;
    EXPECT_EQ(text.Length(), 36);
}

TEST(NyString, ChangesLikeAStandardTextHoweverItIsKept)
{
    struct Pair {
        NyString text;
        std::u16string expected;
    };
    std::array<Pair, 4> pairs;
    std::mt19937 random(1);
    // The upper limit is included, so an index may equal the length. That is the last position the
    // standard string accepts without throwing.
    const auto upTo = [&](std::size_t most) { return static_cast<int>(random() % (most + 1)); };
    for (int step = 0; step < 20000; ++step) {
        auto& [text, expected] = pairs[random() % pairs.size()];
        // A copy made before the change, so the operand keeps its old text even when the same pair
        // is picked twice.
        const Pair other = pairs[random() % pairs.size()];
        const int index = upTo(expected.size());
        const int count = upTo(9);
        const char16_t letter = "ab "[random() % 3];
        // A text longer than 99 characters is always reset by case 0, which stops the appends from
        // growing it further and further.
        switch (expected.size() > 99 ? 0 : random() % 10) {
        case 0:
            text = "a bb a b";
            expected = u"a bb a b";
            break;
        case 1:
            text.Append(other.text);
            expected += other.expected;
            break;
        case 2:
            text.Insert(index, other.text);
            expected.insert(index, other.expected);
            break;
        case 3:
            text.Insert(index, letter);
            expected.insert(index, 1, letter);
            break;
        case 4:
            text.Delete(index, count);
            expected.erase(index, count);
            break;
        case 5:
            text = text.Mid(index, count);
            expected = expected.substr(index, count);
            break;
        case 6:
            text.RemoveBlanks();
            std::erase(expected, u' ');
            break;
        case 7:
            // Makes room for the text, the new letters and one unit more before appending.
            text.Reserve(text.Length() + 1 + count);
            text.Append(letter, count);
            expected.append(count, letter);
            break;
        case 8:
            text.Append(std::u16string_view(other.expected));
            expected += other.expected;
            break;
        case 9: // a part of its own
            // The view points into the string's own buffer. If Append has to move the buffer, it
            // must still read these characters from the old one.
            text.Append(std::u16string_view(text.MakeWritable() + index, expected.size() - index));
            expected += expected.substr(index);
            break;
        }
        ASSERT_EQ(text, NyString(expected)) << "step " << step;
        // The round trip through a wide block also checks the end mark, after each kind of change.
        ASSERT_EQ(NyString::FromWideBlock(text.ToWide(true)), text) << "not terminated in step " << step;
    }
}

TEST(NyString, BytesAreWidenedWithTheirSignAndComeBack)
{
    const NyString text = "\xE9";
    // The byte is widened as a signed char: E9 is -23, which is FFE9 in 16 bits. Going back keeps
    // the low byte.
    EXPECT_EQ(text[0], 0xFFE9);
    EXPECT_EQ(text.ToAnsi().Text(), "\xE9");
    EXPECT_EQ(text, NyString::FromCString("\xE9"));
    // The argument true adds the terminating zero to the result, hence the length of 2 for "e".
    EXPECT_EQ(NyString(u"\u00E9").ToAnsi(true).Text(), std::string_view("e", 2)) << "accents fold";
}

TEST(NyString, ATextIsTheSameHoweverItIsKept)
{
    const std::string_view letters = "abcdefghijklmnopqrstuvwxyz0123456789";
    // Lengths from 0 to 36 are all tried, so a limit between ways of storing or converting within
    // this range is crossed.
    for (std::size_t length = 0; length <= letters.size(); ++length) {
        const std::string_view bytes = letters.substr(0, length);
        NyString wide;
        for (const char c : bytes)
            wide.Append(static_cast<char16_t>(c));
        const NyString narrow = NyString::FromAnsi(bytes);
        EXPECT_EQ(narrow, wide);
        EXPECT_EQ(narrow, NyString::FromUTF8(bytes));
        EXPECT_EQ(narrow.ToUTF8String(), bytes);
        EXPECT_EQ(NyString::FromWideBlock(narrow.ToWide()), wide);
        EXPECT_EQ(Changed(narrow, [](NyString& s) { s.Append(u'!'); }), wide + "!");
        // The change above was made on a copy, which must not write into text shared with this
        // string.
        EXPECT_EQ(narrow, wide) << "the change reached the other string";
    }
    EXPECT_EQ(NyString::FromUTF8(std::string_view("ab\0c", 4)), "ab");
}

TEST(NyString, CutsAndSearchesStayInsideTheText)
{
    const NyString abc = "abc";
    EXPECT_EQ(abc.Mid(1, 99), "bc");
    // A negative start gives an empty text and is not moved to 0, while a count that is too large
    // is cut at the end.
    EXPECT_EQ(abc.Mid(-1, 2), "");
    EXPECT_EQ(abc.Mid(3, 1), "");
    EXPECT_EQ(abc.Find(u'a', 5), -1);
    EXPECT_EQ(NyString("abca").ReverseFind(u'a', 99), 3);
    EXPECT_EQ(abc.ReverseFind(u'x'), -1);
    // "Two" begins at 4, before the start at 5, so the match is the one at 8.
    EXPECT_EQ(NyString("one Two TWO").FindNoCase("two", 5), 8);
    EXPECT_EQ(abc.FindNoCase("abcd"), -1);
    EXPECT_EQ(Changed("abc", [](NyString& s) { s.Delete(1, 5); }), "a");
    EXPECT_EQ(Changed("abc", [](NyString& s) { s.Delete(3, 1); }), "abc");
    EXPECT_EQ(Changed("ab", [](NyString& s) { s.Insert(99, "x"); }), "abx");
}

TEST(NyString, ReplacedTextIsNotSearchedAgain)
{
    NyString text = "aba";
    // The new "aa" contains the character searched for. Looking at it again would never end.
    EXPECT_EQ(text.ReplaceChar(u'a', "aa"), 2);
    EXPECT_EQ(text, "aabaa");
    EXPECT_EQ(text.ReplaceNoCase("AA", "a"), 2);
    EXPECT_EQ(text, "aba");
    EXPECT_EQ(text.ReplaceNoCase("", "x"), 0);
}

TEST(NyString, SplitSkipsLeadingSeparatorsOfOneCharacterOnly)
{
    // The two leading commas are skipped, but the pair in the middle gives an empty field. A
    // separator closes a field, so nothing follows the last one.
    EXPECT_EQ(SplitAt(",,a,,b,,", u','), (NyStringList{"a", "", "b", ""}));
    EXPECT_EQ(SplitAt(",,,", u','), (NyStringList{}));
    // A separator given as a string keeps the empty field in front.
    EXPECT_EQ(SplitAt(",a,", ","), (NyStringList{"", "a"}));
    EXPECT_EQ(SplitAt("1 AND 2 and 3", " and "), (NyStringList{"1", "2", "3"}));
    EXPECT_EQ(SplitAt("abc", ""), (NyStringList{"abc"}));
}

TEST(NyString, CharactersAreTrimmedAndFiltered)
{
    EXPECT_EQ(Changed(" \t a b\n", [](NyString& s) { s.Trim(); }), "a b");
    EXPECT_EQ(Changed(" \n", [](NyString& s) { s.Trim(); }), "");
    EXPECT_EQ(Changed(" a ", [](NyString& s) { s.TrimLeft(); }), "a ");
    EXPECT_EQ(Changed(" a ", [](NyString& s) { s.TrimRight(); }), " a");
    // Blanks go together with the digits, so none is left at the end after "12" is removed.
    EXPECT_EQ(Changed("1 Gain 12", [](NyString& s) { s.TrimRightDigits(); }), "1 Gain");
    EXPECT_EQ(Changed(" 3 band 4", [](NyString& s) { s.TrimLeftDigits(); }), "band 4");
    EXPECT_EQ(Changed("a\tb\n", [](NyString& s) { s.BlankControlChars(); }), "a b ");
    // Tab and line feed stay, while the carriage return and other control characters go.
    EXPECT_EQ(Changed("a\tb\r\n\x01", [](NyString& s) { s.RemoveControlChars(); }), "a\tb\n");
}

TEST(NyString, FiltersKeepTheirCharactersOnly)
{
    using namespace NyCharFilter;
    // The low byte of U+0161 is 0x61, the code of "a". A filter that looked at the low byte alone
    // would keep it.
    const NyString text = u"aG\u0161 -1.5+";
    // The pair holds a reference, so the filter objects themselves are used and not copied.
    const std::pair<const Interface&, NyString> cases[] = {{AllFilter, text}, {LettersFilter, "aG"},
        {AlphaFilter, "aG -1.5"}, {AlphaStrictFilter, "aG15"}, {IntegerHexaFilter, "a15"},
        {IntegerFilter, "-15"}, {FloatFilter, "-1.5"}};
    for (const auto& [filter, kept] : cases)
        EXPECT_EQ(Changed(text, [&](NyString& s) { s.KeepFiltered(filter); }), kept);
}

TEST(NyString, UTF8KeepsEveryCharacterAndMarksWhatIsBroken)
{
    // Each code point below 0x11000 is tried, and from there on one in 251, which still reaches
    // all the higher planes in a short time. Zero is left out since it ends a text.
    for (char32_t c = 1; c < 0x110000; c += c < 0x11000 ? 1 : 251) {
        // FromUTF8 drops a leading byte order mark, and surrogates are no characters by
        // themselves, so neither would come back.
        if (c == 0xFEFF || (c >= 0xD800 && c < 0xE000))
            continue;
        NyString text;
        if (c > 0xFFFF)
            text.Append(static_cast<char16_t>(0xD7C0 + (c >> 10)))
                .Append(static_cast<char16_t>(0xDC00 | (c & 0x3FF)));
        else
            text.Append(static_cast<char16_t>(c));
        ASSERT_EQ(NyString::FromUTF8(text.ToUTF8String()), text)
            << "U+" << std::hex << static_cast<unsigned>(c);
    }
    // Plain characters go in blocks, up to the first other one.
    const std::pair<char16_t, std::string> others[] = {{u'\u00E9', "\xC3\xA9"}, {u'\n', "\n"}};
    for (const auto& [character, bytes] : others) {
        // Moves the one special character through each place of texts up to 39 long, so it falls
        // before, on and after block borders.
        for (std::size_t length = 1; length < 40; ++length) {
            for (std::size_t place = 0; place < length; ++place) {
                const std::string before(place, 'a');
                const std::string after(length - place - 1, 'b');
                NyString text = NyString::FromAnsi(before);
                text.Append(character).Append(NyString::FromAnsi(after));
                ASSERT_EQ(text.ToUTF8String(), before + bytes + after);
                ASSERT_EQ(NyString::FromUTF8(text.ToUTF8String()), text);
            }
        }
    }
    EXPECT_EQ(NyString(u"\U0001F600A").ToUTF8String(),
        "\xF0\x9F\x98\x80"
        "A");
    EXPECT_EQ(NyString::FromUTF8("\xEF\xBB\xBF"
                                 "A"),
        "A");
    // C3 announces a second byte. "A" is not a valid one, yet it is used up with it, and both
    // become a single mark 0x01.
    EXPECT_EQ(NyString::FromUTF8("\xC3"
                                 "AB"),
        "\x01"
        "B");
    // A lone high surrogate takes the next unit with it when written as UTF-8, so "b" is lost too.
    EXPECT_EQ(NyString(u"a\xD800"
                       u"bc")
                  .ToUTF8String(),
        "ac");
}

TEST(NyString, CopiesAreSharedBetweenThreads)
{
    const NyString shared = NyString::FromCString("shared text of some length");
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; ++t) {
        // Each thread captures its own copy, then copies and changes that again and again, so
        // copies of one text are made and dropped in all threads at once.
        threads.emplace_back([copy = shared] {
            for (int i = 0; i < 2000; ++i) {
                NyString changed = copy;
                changed.Append(u'!');
                ASSERT_EQ(changed.Length(), copy.Length() + 1);
            }
        });
    }
    // The threads must be joined before they are destroyed, and the last check should see the text
    // after all changes.
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(shared, "shared text of some length");
}
