/*
 * Turns runs of text and objects into measured pieces, has a layouter break these into lines, and
 * draws the lines aligned in a rectangle. While a paragraph is built, the appending methods fill
 * the list of runs. Measuring and drawing both start from MakeLayouter, so they break lines alike
 * for the same width. A piece carries the index of its run, through which the painter finds font,
 * colour or object again, so the order of the runs must not change while pieces are in use.
 */
#include "richtext/NySTMLParagraph.h"

#include "graphics/NyDrawer.h"
#include "io/xml/NyAttributeReader.h"

namespace {

using Line = NySTMLLineLayouter::Line;

// The font that a run is drawn in.
NyFont& GetFont(const NySTMLContext& context, const NySTMLLook& look)
{
    // A negative font in the context counts as font 0 here, while GetLineHeight passes it on as it
    // is.
    return look.font ? context.drawer.GetFont(*look.font) : context.drawer.GetFont(std::max(context.font, 0));
}

// The height to keep free for a run. Where nobody names a font, it is that of the control.
int GetLineHeight(const NySTMLContext& context, const NySTMLLook& look)
{
    return (look.font ? context.drawer.GetFont(*look.font) : context.drawer.GetFont(context.font))
        .LineHeight();
}

// How a line starts, and what a justified one adds between its pieces.
struct Spread {
    Spread(const Line& line, int room, int alignment);

    int indent = 0;
    int perPiece = 0;
    int forSpaces = 0;
};

Spread::Spread(const Line& line, int room, int alignment)
{
    // A justified line of 190 pixels with 5 pieces in a room of 200 has a slack of 10 and 4 gaps:
    // 2 pixels follow each piece, and the other 2 go to the blanks. A line of one piece has no gap
    // to divide by.
    const int slack = room - line.width;
    const int gaps = static_cast<int>(line.length) - 1;
    if (alignment == NyTextFlags::Center) {
        // An odd pixel goes to the left, so a slack of 5 indents by 3. A line that is 4 pixels too
        // wide starts 2 to the left of its room.
        indent = (slack + 1) >> 1;
    } else if (alignment == NyTextFlags::Right) {
        indent = slack;
    } else if (alignment == NyTextFlags::Justify && !line.endsParagraph && gaps > 0) {
        perPiece = slack / gaps;
        forSpaces = slack % gaps;
    }
}

// How far below the top of their room the lines start. Lines that are too high for it start at the top.
int GetDrop(const NySTMLLineLayouter& lines, int room, int textFlags)
{
    // Lines at the top need no measuring.
    if (!(textFlags & (NyTextFlags::Middle | NyTextFlags::Bottom)))
        return 0;
    const int slack = std::max(room - lines.Measure().y, 0);
    // Middle wins when both flags are set. Of 9 free rows, it leaves 4 above the lines and Bottom
    // leaves 9.
    return textFlags & NyTextFlags::Middle ? slack / 2 : slack;
}

} // namespace

// Draws lines. It asks the style for a font and a colour once for each run.
class NySTMLParagraph::Painter {
public:
    // This already draws the background, so a painter must be made before anything is drawn on
    // top. What the background returns, and not the argument, decides whether the content is drawn
    // inverted.
    Painter(const NySTMLParagraph& drawn, const NySTMLContext& usedContext, const NyRect& rect, bool invert)
        : paragraph(drawn)
        , context(usedContext)
        , highlightColor(context.drawer.GetStyleColor(NyStdColor::Text))
        , isInverted(drawn.background.Draw(context, rect, invert))
    {
        if (invert)
            highlightColor = highlightColor.Inverted();
    }

    void DrawLine(const Line& line, NyDrawer::Point pen, Spread spread);

private:
    void UseRun(const Run& next);
    int DrawGlyph(char16_t code, NyDrawer::Point baseline);

    const NySTMLParagraph& paragraph;
    const NySTMLContext& context;
    NyColor highlightColor;
    const bool isInverted;
    const Run* run = nullptr;
    NyFont* font = nullptr;
    NyColor color;
};

void NySTMLParagraph::Painter::UseRun(const Run& next)
{
    // Comparing addresses is enough, because the runs stay where they are while a paragraph is
    // drawn.
    if (std::exchange(run, &next) == &next)
        return;
    const NySTMLLook& look = run->look;
    font = &GetFont(context, look);
    color = (look.color ? context.drawer.GetStyleColor(*look.color) : context.color).Faded(look.alpha);
    // A highlighted run in inverted surroundings would be flipped twice, so it keeps its colour.
    if (look.highlight != isInverted)
        color = color.WithFlippedValue();
}

// Returns how far the pen moves down.
int NySTMLParagraph::Painter::DrawGlyph(char16_t code, NyDrawer::Point baseline)
{
    const NyGlyph& glyph = font->GetGlyph(code);
    // The top of a glyph counts from the top of its font's line, not from the baseline. With a
    // baseline at 30, an ascent of 12 and a top of 3, the mask starts at 21.
    const NyDrawer::Point corner{baseline.x + glyph.left, baseline.y - font->Ascent() + glyph.top};
    if (!glyph.mask.IsEmpty())
        context.drawer.MaskBlt(
            glyph.mask.Bounds().MovedBy(corner), glyph.mask, {}, color, NyColorOp::Alphablend);
    return glyph.advanceY;
}

void NySTMLParagraph::Painter::DrawLine(const Line& line, NyDrawer::Point pen, Spread spread)
{
    pen.x += spread.indent;
    // Each blank takes its part of what is left, so nothing remains at the end: 5 pixels over 3
    // blanks become 1, 2 and 2. A blank that gets a part was counted here, so the divisor is at
    // least 1.
    int spaces = static_cast<int>(std::ranges::count_if(line.shown, &NySTMLPiece::IsSpace));
    for (const NySTMLPiece& piece : line.shown) {
        if (!IsShownCharacter(piece.code))
            continue;
        const int widening = piece.IsSpace() ? spread.forSpaces / spaces-- : 0;
        spread.forSpaces -= widening;
        // The right and bottom edges belong to the rectangle, hence the 1 taken off here and added
        // again where the pen moves on.
        const NyRect cell{pen.x, pen.y, pen.x + piece.width + widening - 1, pen.y + line.height - 1};

        UseRun(paragraph.runs[static_cast<std::size_t>(piece.run)]);
        if (run->look.highlight)
            context.drawer.FillRectangle(cell, highlightColor, NyColorOp::Alphablend);
        if (run->object)
            run->object->Draw(context, cell, isInverted);
        else
            pen.y += DrawGlyph(piece.code, {pen.x, pen.y + line.ascent});
        pen.x = cell.right + 1 + spread.perPiece;
    }
}

// ---- Building

NySTMLParagraph::NySTMLParagraph(int textFlags, const NySTMLLook& look)
    : flags(textFlags)
{
    runs.push_back({look});
}

void NySTMLParagraph::ReadAttributes(const NyAttributeReader& attributes)
{
    // Without the attribute the flag from the constructor stays. A false one clears it, even where
    // the whole document is on a single line.
    if (const std::optional<bool> singleLine = attributes.GetFlag("singleline"))
        flags = *singleLine ? flags | NyTextFlags::SingleLine : flags & ~NyTextFlags::SingleLine;
    background.ReadFill(attributes);
}

void NySTMLParagraph::SetLook(const NySTMLLook& look)
{
    // The last run is never an object, since AppendObject puts an empty text behind it, so no
    // object can get another look here.
    if (runs.back().text.IsEmpty())
        runs.back().look = look;
    else
        runs.push_back({look});
}

void NySTMLParagraph::AppendText(NyString text)
{
    // A text of nothing but blanks leaves the run empty, so the next one is trimmed as well.
    // Behind an object there is more than one run, and blanks stay.
    if (runs.size() == 1 && runs.back().text.IsEmpty())
        text.TrimLeft();
    runs.back().text += text;
}

void NySTMLParagraph::AppendObject(std::unique_ptr<NySTMLObject> object)
{
    // This has to be a copy: SetLook may add a run and so move the others, and the look is needed
    // once more after that.
    const NySTMLLook look = runs.back().look;
    SetLook(look);
    runs.back().object = std::move(object);
    runs.push_back({look});
}

// ---- Measuring and drawing

std::vector<NySTMLPiece> NySTMLParagraph::MeasurePieces(const NySTMLContext& context) const
{
    std::vector<NySTMLPiece> measured;
    for (int index = 0; const Run& run : runs) {
        if (run.object) {
            const Size size = run.object->GetSize(context);
            measured.push_back({NySTMLPiece::ObjectCode, index, size.x, size.y, -1});
        }
        NyFont& font = GetFont(context, run.look);
        for (int i = 0; i < run.text.Length(); ++i) {
            const char16_t code = run.text[i];
            // A character that is not shown still becomes a piece, without a width, so the
            // layouter gets to see it. DrawLine skips it.
            const int width = IsShownCharacter(code) ? font.GetAdvance(code) : 0;
            measured.push_back({code, index, width, font.LineHeight(), font.Ascent()});
        }
        ++index;
    }
    return measured;
}

NySTMLLineLayouter NySTMLParagraph::MakeLayouter(const NySTMLContext& context, int width) const
{
    // The pieces do not depend on the width, so one measurement can serve several widths.
    return {pieces.Get(context, [&] { return MeasurePieces(context); }), width, !CanWrap()};
}

bool NySTMLParagraph::CanWrap() const
{
    return !(flags & NyTextFlags::SingleLine);
}

NySTMLItem::Size NySTMLParagraph::SizeForWidth(const NySTMLContext& context, int width) const
{
    const Size size = MakeLayouter(context, width).Measure();
    // A paragraph without lines is still one line high, in the font of its first run.
    return {size.x, size.y > 0 ? size.y : GetLineHeight(context, runs.front().look)};
}

int NySTMLParagraph::ComputeHeight(const NySTMLContext& context, Size room) const
{
    return SizeForWidth(context, room.x).y;
}

int NySTMLParagraph::MinimalWidth(const NySTMLContext& context) const
{
    const NySTMLLineLayouter layouter = MakeLayouter(context, MaxSize);
    // A text that wraps can shrink to its widest word; one that does not needs its full width.
    return CanWrap() ? layouter.MeasureWidestWord() : layouter.Measure().x;
}

int NySTMLParagraph::SingleLineHeight(const NySTMLContext& context) const
{
    int highest = 0;
    for (const Run& run : runs)
        highest = std::max(highest, GetLineHeight(context, run.look));
    return highest;
}

void NySTMLParagraph::Draw(const NySTMLContext& context, const NyRect& rect, bool invert) const
{
    Painter painter(*this, context, rect, invert);
    const NyRect clip = context.drawer.GetClipRect();
    NySTMLLineLayouter layouter = MakeLayouter(context, rect.Width());
    int top = rect.top + GetDrop(layouter, rect.Height(), flags);
    for (Line line = layouter.NextLine(); line.length > 0 && top <= rect.bottom;) {
        const Line next = layouter.NextLine();
        line.endsParagraph |= next.length == 0;
        // Accents and tails reach a little beyond their line.
        if (top + 2 * line.height >= clip.top && top - line.height <= clip.bottom)
            painter.DrawLine(line, {rect.left, top}, {line, rect.Width(), flags & NyTextFlags::Horizontal});
        top += line.height;
        line = next;
    }
}
