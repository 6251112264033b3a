/*
 * Checks how fonts are found, loaded, measured and cut to a width, using the DejaVu faces
 * installed on the system and fonts loaded from memory. A font has to be opened or loaded first
 * and then given a size before its glyphs can be measured. Most expectations compare glyphs or
 * fonts with each other, so few of them depend on exact pixel counts.
 */
#include "graphics/NyFont.h"

#include "io/streams/NyMemoryStream.h"
#include "io/streams/NyStdFileStream.h"
#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

namespace {

// Allows missing styles to be imitated. The negative default height means 12 pixels.
NyFont Opened(const NyString& name, bool bold, bool italic, double height = -12)
{
    NyFont font;
    font.Open(name, bold, italic, true);
    font.SetSize(height, 0);
    return font;
}

// Returns an empty text if nothing was thrown. Exceptions of other types pass through and fail the
// test.
NyString ErrorOf(const std::function<void()>& action)
{
    try {
        action();
    } catch (const NyException& error) {
        return error.message;
    }
    return "";
}

} // namespace

TEST(NyFont, TheSystemHasItsFacesByFamilyAndStyle)
{
    // The case of the family name doesn't matter.
    EXPECT_EQ(NyFont::FindSystemFont("dejavu sans", false, false, false).path,
        "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf");
    EXPECT_EQ(NyFont::FindSystemFont("DejaVu Sans", true, false, false).path,
        "/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf");
    EXPECT_EQ(NyFont::FindSystemFont("DejaVu Sans", true, true, true).path,
        "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf")
        << "the plainest face is the base of an imitation";

    // The family exists here, only not in this style, and the message tells that apart from an
    // unknown family.
    EXPECT_EQ(ErrorOf([] { NyFont().Open("DejaVu Sans", true, true, false); }),
        "Font DejaVu Sans was not found in the system with correct styles.");
    EXPECT_EQ(ErrorOf([] { NyFont().Open("No Such Font", false, false, true); }),
        "Font No Such Font was not found in the system.");
}

TEST(NyFont, MissingStylesAreImitated)
{
    NyFont plain = Opened("DejaVu Sans", false, false, -40);
    NyFont imitated = Opened("DejaVu Sans", true, true, -40);
    EXPECT_TRUE(imitated.isBold && imitated.isItalic);
    const int advance = plain.GetGlyph(u'H').advanceX;
    // Imitated bold makes characters a quarter wider; the 1 allows for rounding.
    EXPECT_NEAR(imitated.GetGlyph(u'H').advanceX, advance * 5 / 4, 1);
    EXPECT_GT(imitated.GetGlyph(u'l').mask.Width(), plain.GetGlyph(u'l').mask.Width() * 2) << "slanted";
}

TEST(NyFont, GlyphsStandOnTheBaseline)
{
    NyFont font = Opened("DejaVu Sans", false, false);
    EXPECT_EQ(font.LineHeight(), font.Ascent() + font.Descent());
    const NyGlyph& letter = font.GetGlyph(u'H');
    // top counts down from the top of the line, so top plus height is the glyph's lower edge. For
    // H that is the baseline, and g reaches below it.
    EXPECT_EQ(letter.top + letter.mask.Height(), font.Ascent());
    EXPECT_GT(font.GetGlyph(u'g').top + font.GetGlyph(u'g').mask.Height(), font.Ascent());
    EXPECT_TRUE(font.GetGlyph(u' ').mask.IsEmpty());
    EXPECT_TRUE(font.GetGlyph(u'\t').mask.IsEmpty()) << "though the face has no sign for it";
    EXPECT_GT(font.GetGlyph(u' ').advanceX, 0);
    // Two different characters the face lacks get the same sign.
    EXPECT_EQ(font.GetGlyph(0xFFE9).mask.Size(), font.GetGlyph(0xFFEA).mask.Size()) << "missing characters";

    EXPECT_EQ(Opened("DejaVu Sans", false, false, 100).LineHeight(),
        Opened("DejaVu Sans", false, false, -100).LineHeight())
        << "a point is a pixel";

    const int height = font.LineHeight();
    // A size that is refused must leave the font as it was.
    EXPECT_EQ(ErrorOf([&] { font.SetSize(1e300, 0); }), "Unable to accept required font size.");
    EXPECT_EQ(font.LineHeight(), height);
    font.SetSize(99, -12);
    EXPECT_EQ(font.LineHeight(), height) << "one negative size makes both whole pixels, and 99 is none";
}

TEST(NyFont, FontsComeFromMemoryToo)
{
    const std::string text(1000, 'x');
    // A thousand letters x are no font in any format.
    const NySharedMemory nonsense(text.data(), text.size());
    NyFont font;
    EXPECT_EQ(
        ErrorOf([&] { font.LoadMemory(nonsense); }), "Invalid file contents. Unknown font file format.");
    EXPECT_EQ(
        ErrorOf([&] { font.LoadFile("/no/such/file"); }), "Invalid file contents. Invalid font file format.");
    // After the failed attempts the font is still closed, and measuring it gives 0 and no error.
    EXPECT_EQ(font.GetTextWidth("a closed font has no width"), 0);

    NyFont opened = Opened("DejaVu Sans", false, false);
    NyMemoryStream content;
    NyStdFileStream(opened.path, NyStdFileStream::OpenRead).CopyTo(content);
    font.LoadMemory(content.GetSharedBuffer());
    // The font has to keep hold of the data itself, since the stream lets go of it before the
    // first glyph is needed.
    content.Clear();
    font.SetSize(-12, 0);
    EXPECT_EQ(font.GetTextWidth("Text"), opened.GetTextWidth("Text"));
}

TEST(NyFont, ReadyPicturesMayHaveFewLevels)
{
    // Builds a BDF font in memory whose only glyph, A, is a single row of four pixels. The fourth
    // number after SIZE is the bits per pixel, and the row is written in hexadecimal, filled up to
    // whole bytes.
    const auto drawn = [](const std::string& bitsPerPixel, const std::string& row) {
        const std::string content = "STARTFONT 2.1\nFONT Levels\nSIZE 4 75 75 " + bitsPerPixel
            + "\nFONTBOUNDINGBOX 4 1 0 0\nSTARTPROPERTIES 2\nFONT_ASCENT 4\nFONT_DESCENT 0\nENDPROPERTIES\n"
              "CHARS 1\nSTARTCHAR A\nENCODING 65\nSWIDTH 1000 0\nDWIDTH 4 0\nBBX 4 1 0 0\nBITMAP\n"
            + row + "\nENDCHAR\nENDFONT\n";
        NyFont font;
        font.LoadMemory(NySharedMemory(content.data(), content.size()));
        font.SetSize(-4, 0);
        const std::uint8_t* coverages = font.GetGlyph(u'A').mask.Row(0);
        // The values are copied because the mask belongs to the font, which ends with this call.
        return std::vector<int>(coverages, coverages + 4);
    };
    // The levels are spread over 0 to 255: four bits have 15 steps of 17, so 5 becomes 85 and A,
    // which is 10, becomes 170.
    EXPECT_EQ(drawn("4", "05AF"), (std::vector<int>{0, 85, 170, 255}));
    // 1B is 00 01 10 11 in bits, with steps of 85.
    EXPECT_EQ(drawn("2", "1B"), (std::vector<int>{0, 85, 170, 255}));
    // 50 is 0101 0000 in bits, and the last four only fill up the byte.
    EXPECT_EQ(drawn("1", "50"), (std::vector<int>{0, 255, 0, 255}));
}

TEST(NyFont, TextIsCutWhereItNoLongerFits)
{
    // All characters of this face are equally wide, so widths can be given as a number of
    // characters.
    NyFont font = Opened("DejaVu Sans Mono", false, false);
    font.charSpacing = 2;
    const int step = font.GetAdvance(u'x');
    EXPECT_EQ(step, font.GetGlyph(u'x').advanceX + 2);
    // The spacing is added after the last character too.
    EXPECT_EQ(font.GetTextWidth("ab c"), 4 * step);

    const auto fit = [&](const NyString& text, int characters) {
        return font.FitText(text, characters * step).length;
    };
    // A line break ends the text, even with room left.
    EXPECT_EQ(fit("ab\ncd", 9), 2);
    EXPECT_EQ(fit("abcd", 3), 3);
    // The control character takes no width but counts in the length, so four characters fit into
    // three steps. The literal is split because b, c and d would otherwise be read as part of the
    // hexadecimal number.
    EXPECT_EQ(fit("a\x01"
                  "bcd",
                  3),
        4);
    // One pixel too few for the third character leaves it out entirely.
    EXPECT_EQ(font.FitText("abcd", 3 * step - 1).width, 2 * step);

    const auto fitAtBlank = [&](const NyString& text, int characters) {
        return font.FitTextAtBlank(text, characters * step).length;
    };
    // The blank stays with the text before it: "ab cd " has six characters. With room for four the
    // cut moves back to "ab ".
    EXPECT_EQ(fitAtBlank("ab cd ef", 6), 6);
    EXPECT_EQ(fitAtBlank("ab cd ef", 4), 3);
    EXPECT_EQ(fitAtBlank("ab cd", 5), 5);
    // Without a blank the word itself is cut, so that the text still moves on.
    EXPECT_EQ(fitAtBlank("abcd", 3), 3);
    // Here the line break is counted with its line, unlike in FitText, which stops before it.
    EXPECT_EQ(fitAtBlank("ab\ncd", 9), 3);
    EXPECT_EQ(fitAtBlank("abc", 0), 0);
}
