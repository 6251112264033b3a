/*
 * Checks where text is broken into lines, and that updating the lines after a change equals
 * breaking the whole text anew. Widths are given in columns of a font with equal advances, which
 * makes them easy to turn into pixels.
 */
#include "controls/edits/NyEditLines.h"

#include "graphics/NyFont.h"

#include <gtest/gtest.h>

#include <random>

namespace {

class NyEditLinesTest : public testing::Test {
protected:
    NyEditLinesTest()
    {
        font.Open("DejaVu Sans Mono", false, false, true);
        font.SetSize(12, 0);
    }

    NyEditLines::Rules Columns(int count)
    {
        // A negative count means no limit at all, whereas 0 is a limit in which nothing fits.
        return {font, count < 0 ? std::nullopt : std::optional(count * font.GetAdvance(u'a'))};
    }
    static std::string Show(const NyString& text, const NyEditLines& lines)
    {
        std::string shown;
        for (int i = 0; i < lines.Count(); ++i)
            shown += "[" + text.Mid(lines[i].start, lines[i].length).ToUTF8String() + "]";
        return shown;
    }

    NyFont font;
};

} // namespace

TEST_F(NyEditLinesTest, OnlyTheBlankAtABreakIsLeftOut)
{
    // At 4 columns the long word is cut into abcd and efgh, and its rest i still shares a line
    // with j. At width 0 a line takes one character nonetheless.
    const std::tuple<NyString, int, std::string> cases[] = {
        {"", 4, "[]"},
        {"a\nb\n", -1, "[a][b][]"},
        {"aaaaaaa b", -1, "[aaaaaaa b]"},
        {"ab cd e\n", 4, "[ab][cd e][]"},
        {"abcdefghi j", 4, "[abcd][efgh][i j]"},
        {"ab", 0, "[a][b][]"},
    };
    for (const auto& [text, columns, expected] : cases) {
        NyEditLines lines;
        lines.Break(text, Columns(columns));
        EXPECT_EQ(Show(text, lines), expected);
    }
}

TEST_F(NyEditLinesTest, BreakingOnlyWhatChangedGivesTheSameLines)
{
    std::mt19937 random(1);
    const auto below = [&](int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); };
    for (const int columns : {-1, 0, 1, 5}) {
        NyString text;
        NyEditLines kept;
        for (int step = 0; step < 2000; ++step) {
            const int place = below(text.Length() + 1);
            // No more is removed than stands behind the place, which may be the end itself.
            const int removed = std::min(below(6), text.Length() - place);
            const int inserted = below(6);
            text.Delete(place, removed);
            for (int i = 0; i < inserted; ++i)
                text.Insert(place, u"abcd  \n"[below(7)]);
            // The text is already changed at this call. The lines are carried through the 2000
            // steps, so each update builds on the one before.
            kept.BreakChanged(text, Columns(columns), place, removed, inserted);

            NyEditLines fresh;
            fresh.Break(text, Columns(columns));
            ASSERT_EQ(Show(text, kept), Show(text, fresh));
        }
    }
}
