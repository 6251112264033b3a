/*
 * Checks how markup is parsed, measured and drawn, by reading back what lands on a page of pixels.
 * Draw clears the page and draws a document at its top left corner; Show then lets ReadPage turn
 * the cells back into text, with bold as capitals. Other tests search for the red area, look at
 * single pixels or ask for sizes without drawing. The expected numbers rest on TypewriterStyle,
 * which doubles the lengths it scales and has icons of 20 pixels.
 */
#include "richtext/NySTML.h"

#include "richtext/NySTMLParagraph.h"
#include "tests/bitmaps/NyColorPrinter.h"
#include "tests/richtext/TypewriterTest.h"

namespace {

class NySTMLTest : public TypewriterTest {
protected:
    void Draw(const NySTML& document, Size size, bool invert = false)
    {
        page.Fill({});
        document.DrawInRect(drawer, {0, 0, size.x - 1, size.y - 1}, invert);
    }
    void Draw(const std::string& markup, Size size, bool invert = false)
    {
        Draw(NySTML(NyString::FromUTF8(markup)), size, invert);
    }
    std::string Show(const std::string& markup, int columns = 30)
    {
        Draw(markup, {columns * step, page.Height()});
        return ReadPage();
    }
    Size Measure(const NyString& markup, int width)
    {
        Size size;
        size.y = NySTML(markup).GetHeightForWidth(drawer, width, &size.x);
        return size;
    }
};

std::string Repeated(const std::string& text, int count)
{
    std::string all;
    while (count-- > 0)
        all += text;
    return all;
}

} // namespace

TEST_F(NySTMLTest, MarkupBecomesLines)
{
    // An unmatched closing tag for italics and an unknown tag are skipped, an empty paragraph
    // takes a line, and text after a closed right tag stays on the right. Singleline text neither
    // wraps at 4 columns nor goes on after its break. Text directly in a row is dropped, and two
    // cells in 10 columns start at 0 and 5. Of the sets named h and H the later counts, and a set
    // that names itself still ends.
    const struct {
        const char* markup;
        int columns;
        const char* shown;
    } cases[]{
        {"<left>abc def ghi", 7, "abc def\nghi"},
        {"<left>abc def", 5, "abc\ndef"},
        {"abcdefg", 3, "abc\ndef\ng"},
        {"<left>ab c<b>de</b>f", 5, "ab\ncDEf"}, // a word goes on in the next run
        {"a&#10;&#10;b", 9, "a\n\nb"},
        {" <b> a \n\t b</b> c", 9, "A B c"},
        {"<B>a</i>b</b>c", 9, "Abc"},
        {"<right>ab</right>c<center>de</center>", 6, "    ab\n     c\n  de"},
        {"<p singleline=1>abc def&#10;ghi</p>jk", 4, "abc def\njk"},
        {"a<p></p>b<unknown>c", 9, "a\n\nbc"},
        {"<tr>a<tr><td padding=0>b</td>c<td padding=0>d</td></tr></tr>e<td>f", 10, "b    d\nef"},
        {"<tr><td padding=0><tr><td padding=0>a</td></tr>b</td><td padding=0>c</td></tr>", 4, "a c\nb"},
        {"<tagset name=h><right><b></tagset><h>ab</h>c", 4, "  AB\n   c"},
        {"<tagset name=h><b></tagset><tagset name=H><normal></tagset><h>a</h>b", 4, "ab"},
        {"<tagset name=h><b><h></tagset><h>a</h>b", 4, "Ab"},
    };
    for (const auto& [markup, columns, shown] : cases)
        EXPECT_EQ(Show(markup, columns), shown) << markup;
}

TEST_F(NySTMLTest, EscapedTextIsShownAsItIs)
{
    // ReadCell does not know the slash, so the closing tag reads back with a question mark in its
    // place.
    EXPECT_EQ(Show(EscapeSTML("<b>a&amp;\nb</li>").ToUTF8String()), "<b>a&amp;\nb<?li>");
}

TEST_F(NySTMLTest, OnlyLinesThatWrapAreJustified)
{
    // Six gaps share 15 pixels: each gets two, and the two spaces the other three.
    Draw("a b <cred><ci>d</ci></cred>e ffff", {6 * step + 15, 100});
    // Left of the d lie four gaps of 2 and the 3 pixels of both spaces, so its filled cell starts
    // 11 pixels after 4 * step and is still one step wide.
    const NyRect cell{4 * step + 4 * 2 + 3, 0, 5 * step + 4 * 2 + 3 - 1, lineHeight - 1};
    EXPECT_EQ(page.Row(0)[cell.left - 1], NyColor());
    EXPECT_EQ(page.Row(0)[cell.left], TypewriterStyle::White);
    EXPECT_EQ(page.Row(cell.bottom)[cell.right], TypewriterStyle::White);
    EXPECT_EQ(page.Row(0)[cell.right + 1], NyColor());

    // Neither a line before a forced break nor the last line is stretched; otherwise the letters
    // would leave their cells and not read back.
    EXPECT_EQ(Show("a b&#10;c d", 9), "a b\nc d");
}

TEST_F(NySTMLTest, AParagraphMayLieInTheMiddleOrAtTheBottomOfItsRoom)
{
    const NySTML document;
    const NySTMLContext context{document, drawer, -1, TypewriterStyle::White, 1};
    // With two lines of text in a room of four, Middle leaves one line free above and Bottom two.
    // In a room of one line the first line is kept and the second lost, so the text does not start
    // above its room.
    const auto show = [&](int flags, int lines) {
        NySTMLParagraph paragraph(flags, {});
        paragraph.AppendText("a\nb");
        page.Fill({});
        paragraph.Draw(context, {0, 0, 99, lines * lineHeight - 1}, false);
        return ReadPage();
    };
    EXPECT_EQ(show(NyTextFlags::Middle, 4), "\na\nb");
    EXPECT_EQ(show(NyTextFlags::Bottom, 4), "\n\na\nb");
    EXPECT_EQ(show(NyTextFlags::Bottom, 1), "a");
}

TEST_F(NySTMLTest, WidthAndHeightTradeAgainstEachOther)
{
    const NySTML text("abc de fghi");
    EXPECT_EQ(text.GetMinimalWidth(drawer), 4 * step);
    // A height below one line still yields the width of all 11 characters. Two lines split into 6
    // and 4 characters, so 6 cells are enough.
    EXPECT_EQ(text.GetWidthForHeight(drawer, 1), 11 * step);
    EXPECT_EQ(text.GetWidthForHeight(drawer, 2 * lineHeight), 6 * step);
    EXPECT_EQ(text.GetWidthForHeight(drawer, 9 * lineHeight), 4 * step + 1);
    EXPECT_TRUE(text.CanWrap());

    const NySTML line("abc de fghi", true);
    EXPECT_EQ(line.GetMinimalWidth(drawer), 11 * step);
    EXPECT_FALSE(line.CanWrap());

    EXPECT_EQ(Measure("", 100), Size());
    EXPECT_EQ(Measure("<center>", std::numeric_limits<int>::max()), (Size{0, lineHeight}));
    EXPECT_EQ(Measure("a <img icon=ok> b", 19), (Size{step, lineHeight})) << "it ends at what is too wide";
    EXPECT_EQ(Measure("a<img icon=ok>", 99), (Size{step + 20, 20}));
    EXPECT_EQ(
        NySTML("<p>a<l1>b</l1></p>c").GetSingleLineHeight(drawer), style.large.LineHeight() + lineHeight);
    EXPECT_EQ(
        text.GetSingleLineHeight(drawer, static_cast<int>(NyStdFont::Large1)), style.large.LineHeight());

    style.normal.charSpacing += 1;
    EXPECT_EQ(text.GetMinimalWidth(drawer), 4 * (step + 1)) << "the font has changed";
}

TEST_F(NySTMLTest, CellsAndObjectsTakeTheirPlaces)
{
    const std::string red = "<rectangle width=100% height=100%>";
    const std::string cell = "<td padding=0>";
    // Three cells without a width get 99 of the 300 pixels each, and the last one also the 3 left
    // over. A width of 30 becomes 60 and, with padding of 2 on both sides, 64. At the bottom of a
    // row 100 high the icon starts at 100 - 2 - 20 = 78. The indicator runs from its middle to its
    // value; a value of 7 stops at the full width, and an empty range gives one pixel.
    const struct {
        std::string markup;
        NyRect place;
    } cases[]{
        {"<tr>" + cell + cell + red + cell, {99, 0, 197, 0}},
        {"<tr>" + cell + cell + cell + red, {198, 0, 299, 0}},
        {"<tr cellspaces=10 padding=3 border=2>" + cell + cell + red, {155, 5, 294, 5}},
        {"<tr><td width=30>" + cell + red, {64, 0, 299, 0}},
        {"<tr><td width=MaxStdIconSizeX padding=0>" + cell + red, {19, 0, 299, 0}},
        {"<tr><td autosize=1>ab" + cell + red, {2 * step + 8, 0, 299, 0}},
        {"<tr><td width=100%>" + cell + red, {}},
        {"<tr height=100%><td valign=bottom><img icon=ok>", {2, 78, 21, 97}},
        {"<tr height=20><td valign=center><img icon=ok>", {2, 10, 21, 29}},
        {"<li size=1>a</li>", {2, (lineHeight + 3) / 2 - 2, 7, (lineHeight + 3) / 2 + 3}},
        {"<hline color=red/>", {6, 5, 293, 5}},
        {"<hline color=red width=50% align=right size=3 vspace=1/>", {156, 0, 293, 2}},
        {"a<rectangle height=10>b", {0, lineHeight, 0, lineHeight + 19}},
        {"<rectangle width=10 height=5 align=center bordercolor=00ff00>", {140, 1, 157, 8}},
        {"<indicator width=100% height=5 value=0.75 middle=0.5 bordercolor=00000000>", {149, 1, 224, 8}},
        {"<indicator width=100% height=5 value=7 bordercolor=00000000>", {0, 1, 299, 8}},
        {"<indicator width=100% height=5 value=1 max=0 bordercolor=00000000>", {0, 1, 0, 8}},
    };
    for (const auto& [markup, place] : cases) {
        Draw(markup, {300, 100});
        EXPECT_EQ(RedArea(), place.IsEmpty() ? NyRect() : place) << markup;
    }
}

TEST_F(NySTMLTest, ARowIsWideEnoughForEachShare)
{
    // The cell of 25% needs 2 * step + 4 for one of its words, so four times that must be left
    // beside the fixed cell of 2 * 10 + 4 and the 10 of spacing.
    const NyString row = "<tr cellspaces=5><td width=10>a</td><td width=25%>ab cd</td><td>e</td></tr>";
    EXPECT_EQ(NySTML(row).GetMinimalWidth(drawer), 24 + 10 + 4 * (2 * step + 4));
    const Size natural{24 + 10 + 4 * (5 * step + 4), lineHeight + 4};
    EXPECT_EQ(Measure(row, 1000), natural);
    EXPECT_EQ(Measure(row, natural.x), natural);
    EXPECT_EQ(Measure(row, natural.x - 1).y, 2 * lineHeight + 4);
}

TEST_F(NySTMLTest, FillsDecideWhetherTextIsInverted)
{
    Draw("<l1>b", {100, 100});
    // The greenest pixel of the b serves as a probe: later draws put the same letter in the same
    // place, so its brightness tells whether the text is white.
    const NyColor* const stem = std::ranges::max_element(page.Pixels(), page.Row(100), {}, &NyColor::green);
    const auto hasWhiteText = [&](const std::string& attributes, bool invert) {
        Draw("<p " + attributes + "><l1>b", {100, 100}, invert);
        return stem->green > 128;
    };
    EXPECT_TRUE(hasWhiteText("", false));
    EXPECT_FALSE(hasWhiteText("", true));
    EXPECT_FALSE(hasWhiteText("invert=1", false));
    EXPECT_TRUE(hasWhiteText("invert=1", true));
    EXPECT_TRUE(hasWhiteText("fill=800000", true));

    page.Fill(NyColor::FromRGB(0, 0, 0));
    NySTML("<p fillalpha=50 fill=ff0000>").DrawInRect(drawer, page.Bounds());
    EXPECT_NEAR(page.Row(0)[0].green, 0x50, 3);
}

TEST_F(NySTMLTest, ImagesAreFoundByTheirKeys)
{
    NyBitmap wide({30, 4});
    wide.Fill(TypewriterStyle::Red);
    // An id counts by its first four characters, lowest byte first: abcd is 0x64636261. The
    // numbers -1 and 7 have no image and take no room, so 30 + 6 pixels remain.
    NySTML document("<img number=-1><img number=7><img id=abcde><img number=0>");
    document.AddImage(0x64636261, &wide);
    document.AddImage(0, NyStdIcon::Bullet1);

    const NySTML copy = document;
    // Parse adds to the document instead of replacing its content, hence the height of 6 + 20
    // below, and it leaves the copy alone.
    document.Parse("<img icon=ok>");
    Draw(copy, {100, 100});
    EXPECT_EQ(RedArea(), (NyRect{0, 0, 35, 5}));
    EXPECT_EQ(document.GetHeightForWidth(drawer, 100), 6 + 20);

    // Two images are there already, so the keys from 2 on fill the document up to MaxImages.
    for (std::uint32_t key = 2; key < NySTML::MaxImages; ++key)
        document.AddImage(key, &wide);
    EXPECT_THROW(document.AddImage(100, &wide), NyException);
}

TEST_F(NySTMLTest, HostileMarkupEndsSoon)
{
    for (const std::string& markup : {std::string("a</li>"), std::string("<b =>"), Repeated("<li>", 100000)})
        EXPECT_THROW(Show(markup), NyException) << markup.substr(0, 20);

    // Each level of these doubles the work of one who is not careful.
    std::string sets;
    // Each set names the next one twice, which would come to about 2 to the power of 5000
    // expansions if all were followed.
    for (int i = 0; i < 5000; ++i)
        sets += "<tagset name=t" + std::to_string(i) + ">" + Repeated("<t" + std::to_string(i + 1) + ">", 2)
            + "</tagset>";
    EXPECT_EQ(Show(sets + "<t0>a"), "a");
    EXPECT_EQ(Show(Repeated("<tr><td autosize=1 padding=0>", 60) + "a"), "a");
}
