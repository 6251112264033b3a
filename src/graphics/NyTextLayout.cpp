/*
 * Breaks text into lines and works out where they lie. The constructor only counts lines and finds
 * the widest; the lines are not stored, so placing measures them again by the same function and
 * gets the same breaks. The searches for a fitting width build trial layouts.
 */
#include "graphics/NyTextLayout.h"

#include <algorithm>

NyTextLayout::NyTextLayout(const NyString& shownText, NyFont& usedFont, int lineWidth, int textFlags)
    : text(shownText)
    , font(usedFont)
    , width(lineWidth)
    , flags(textFlags)
{
    Line line = MeasureLine(0);
    // A length of 0 ends the loop, at the end of the text or at a character wider than the line.
    for (int start = 0; line.length > 0; line = MeasureLine(start)) {
        ++lineCount;
        maxWidth = std::max(maxWidth, line.width);
        start += line.length;
        if (flags & NyTextFlags::SingleLine)
            return;
    }
}

NyTextLayout::Line NyTextLayout::MeasureLine(int start) const
{
    return MeasureLine(text, start, font, flags & NyTextFlags::SingleLine ? Unlimited : width);
}

NyTextLayout::Line NyTextLayout::MeasureLine(const NyString& text, int start, NyFont& font, int width)
{
    Line line;
    // The line as it stood before the latest blank, with that blank counted in the length only.
    // Going back to it drops the blank's width.
    Line atBreak;
    for (int i = start; i < text.Length(); ++i) {
        const char16_t c = text[i];
        if (c <= u' ') {
            atBreak = line;
            ++atBreak.length;
        }
        if (c == u'\n') {
            atBreak.endsParagraph = true;
            return atBreak;
        }
        if (IsShownCharacter(c)) {
            const int advance = font.GetAdvance(c);
            // Subtracting keeps an Unlimited width from overflowing.
            if (advance > width - line.width)
                return atBreak.length > 0 ? atBreak : line;
            line.width += advance;
            line.blanks += c <= u' ';
        }
        line.shownLength = ++line.length;
    }
    line.endsParagraph = true;
    return line;
}

int NyTextLayout::GetTop(const NyRect& rect) const
{
    const int room = std::max(rect.Height() - TotalHeight(), 0);
    if (flags & NyTextFlags::Middle)
        return rect.top + room / 2;
    return flags & NyTextFlags::Bottom ? rect.top + room : rect.top;
}

int NyTextLayout::GetLeft(const NyRect& rect, const Line& line) const
{
    const int room = width - line.width;
    switch (flags & NyTextFlags::Horizontal) {
    case NyTextFlags::Center:
        // The shift rounds the same way for negative room, which a single line that is too wide
        // has: 5 gives 3, and -5 gives -2.
        return rect.left + ((room + 1) >> 1);
    case NyTextFlags::Right:
        return rect.left + room;
    default:
        return rect.left;
    }
}

NyTextLayout::Stretch NyTextLayout::GetStretch(const Line& line) const
{
    if ((flags & NyTextFlags::Horizontal) != NyTextFlags::Justify || line.endsParagraph)
        return {};
    const int room = width - line.width;
    const int gaps = line.length - 1;
    // Room 17 over 5 gaps adds 3 to each character and leaves 2 for the blanks.
    return gaps > 0 ? Stretch{room / gaps, room % gaps} : Stretch{0, room};
}

int NyTextLayout::MeasureMinimalWidth(const NyString& text, NyFont& font, int flags)
{
    if (flags & NyTextFlags::SingleLine)
        return NyTextLayout(text, font, Unlimited, flags).MaxWidth();
    int widest = 0;
    int word = 0;
    for (int i = 0; i < text.Length(); ++i) {
        word = text[i] > u' ' ? word + font.GetAdvance(text[i]) : 0;
        widest = std::max(widest, word);
    }
    return widest;
}

int NyTextLayout::MeasureWidthForHeight(const NyString& text, NyFont& font, int height, int flags)
{
    int fitting = NyTextLayout(text, font, Unlimited, NyTextFlags::Left).MaxWidth();
    if (flags & NyTextFlags::SingleLine)
        return fitting;
    int tooNarrow = MeasureMinimalWidth(text, font, flags);
    // Halves the range between a width taken as too narrow and one known to fit. A fitting trial
    // moves the upper end to its widest line, which may be less than the middle. If line feeds
    // alone make the text too high, the unbroken width is returned.
    while (fitting - tooNarrow > 1) {
        const int middle = tooNarrow + (fitting - tooNarrow) / 2;
        const NyTextLayout layout(text, font, middle, NyTextFlags::Left);
        if (layout.TotalHeight() > height)
            tooNarrow = middle;
        else
            fitting = layout.MaxWidth();
    }
    return fitting;
}
