/*
 * Splits a sequence of pieces into lines, greedily from the front. NextLine fits one line and
 * drops its pieces from the rest; a length of 0 tells the caller to stop. Measure takes the same
 * steps on a copy, so the lines to come stay untouched.
 */
#include "richtext/NySTMLLineLayouter.h"

#include "richtext/NySTMLItem.h"

NySTMLLineLayouter::NySTMLLineLayouter(std::span<const NySTMLPiece> pieces, int lineWidth, bool singleLine)
    : rest(pieces)
    , width(singleLine ? NySTMLItem::MaxSize : lineWidth)
    , isSingleLine(singleLine)
{
}

NySTMLLineLayouter::Line NySTMLLineLayouter::FitLine() const
{
    Line line;
    Line atBreak;
    for (const NySTMLPiece& piece : rest) {
        const bool fits = piece.width <= width - line.width;
        // An object that does not fit must not raise the line that it is pushed out of.
        if (fits || piece.ascent >= 0) {
            line.height = std::max(line.height, piece.height);
            line.ascent = std::max(line.ascent, piece.ascent);
        }
        if (piece.IsBlank()) {
            atBreak = line;
            // The blank counts in the length but is not shown. With pieces 10 wide and a line of
            // 40, "ab cd" overflows at d: two pieces are shown, three are consumed, and c starts
            // the next line.
            atBreak.shown = rest.first(atBreak.length++);
            atBreak.endsParagraph = piece.code == u'\n';
            if (atBreak.endsParagraph)
                return atBreak;
        }
        if (!fits && atBreak.length > 0)
            return atBreak;
        // There was no blank so far, so the word breaks before this piece. If it is the first one,
        // the length stays 0 and the paragraph ends.
        if (!fits)
            break;
        line.width += piece.width;
        ++line.length;
    }
    line.shown = rest.first(line.length);
    line.endsParagraph = line.length == rest.size();
    if (isSingleLine && !line.shown.empty() && line.shown.back().IsBlank())
        line.shown = rest.first(line.length - 1);
    return line;
}

NySTMLLineLayouter::Line NySTMLLineLayouter::NextLine()
{
    Line line = FitLine();
    // A single line uses up the rest, so that nothing behind a line feed comes as a second line.
    rest = rest.subspan(isSingleLine ? rest.size() : line.length);
    return line;
}

NyVector2DT<int> NySTMLLineLayouter::Measure() const
{
    NyVector2DT<int> size;
    NySTMLLineLayouter lines = *this;
    for (Line line = lines.NextLine(); line.length > 0; line = lines.NextLine())
        size = {std::max(size.x, line.width), NySTMLItem::Bounded(size.y + line.height)};
    return size;
}

int NySTMLLineLayouter::MeasureWidestWord() const
{
    int widest = 0;
    int word = 0;
    for (const NySTMLPiece& piece : rest) {
        word = piece.IsBlank() ? 0 : NySTMLItem::Bounded(word + piece.width);
        widest = std::max(widest, word);
    }
    return widest;
}
