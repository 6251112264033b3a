#pragma once

#include "core/NyRect.h"
#include "core/text/NyString.h"
#include "graphics/NyFont.h"

#include <limits>

// How text lies in its rectangle: one value of each group, added up.
namespace NyTextFlags {
enum : int {
    Left = 0,
    Center = 1,
    Right = 2,
    Justify = 3, // but for the last line of each paragraph
    Horizontal = 3,

    Top = 0,
    Bottom = 4,
    Middle = 8,

    SingleLine = 16, // up to the first line feed, whatever its width
};
}

// The one set of rules by which text becomes lines, for measuring as for drawing.
//
// A line breaks after a blank or a control character, which is not shown then. A word that is too long breaks
// anywhere. The text ends before a character that alone is wider than a line.
class NyTextLayout {
public:
    static constexpr int Unlimited = std::numeric_limits<int>::max();

    struct Line {
        int length = 0;      // with the blank or line feed that ends it
        int shownLength = 0; // without it
        int width = 0;
        int blanks = 0;
        bool endsParagraph = false;
    };

    // The text and the font must outlive the layout.
    NyTextLayout(const NyString& text, NyFont& font, int width, int flags);

    int LineCount() const { return lineCount; }
    int MaxWidth() const { return maxWidth; } // of the lines
    int TotalHeight() const { return lineCount * font.LineHeight(); }

    // Calls draw(mask, topLeft) for each glyph, in a rectangle of the width that the layout was made for.
    // Lines that start below the rectangle are left out.
    template <class Draw>
    void Place(const NyRect& rect, Draw draw) const;

    static Line MeasureLine(const NyString& text, int start, NyFont& font, int width);
    // The narrowest width that breaks no word.
    static int MeasureMinimalWidth(const NyString& text, NyFont& font, int flags);
    // The narrowest width at which the text is no higher than that.
    static int MeasureWidthForHeight(const NyString& text, NyFont& font, int height, int flags);

private:
    // What a justified line adds between its characters.
    struct Stretch {
        int perCharacter = 0;
        int forBlanks = 0;
    };

    Line MeasureLine(int start) const;
    int GetTop(const NyRect& rect) const;
    int GetLeft(const NyRect& rect, const Line& line) const;
    Stretch GetStretch(const Line& line) const;
    template <class Draw>
    void PlaceLine(int start, const Line& line, NyVector2DT<int> pen, Draw& draw) const;

    const NyString& text;
    NyFont& font;
    int width;
    int flags;
    int lineCount = 0;
    int maxWidth = 0;
};

// Other control characters take no room and are not shown.
inline bool IsShownCharacter(char16_t c)
{
    return c >= u' ' || c == u'\t';
}

template <class Draw>
void NyTextLayout::Place(const NyRect& rect, Draw draw) const
{
    int start = 0;
    int top = GetTop(rect);
    for (int i = 0; i < lineCount && (i == 0 || top <= rect.bottom); ++i) {
        const Line line = MeasureLine(start);
        PlaceLine(start, line, {GetLeft(rect, line), top}, draw);
        start += line.length;
        top += font.LineHeight();
    }
}

template <class Draw>
void NyTextLayout::PlaceLine(int start, const Line& line, NyVector2DT<int> pen, Draw& draw) const
{
    Stretch stretch = GetStretch(line);
    int blanksLeft = line.blanks;
    for (int i = start; i < start + line.shownLength; ++i) {
        const char16_t c = text[i];
        if (!IsShownCharacter(c))
            continue;
        const NyGlyph& glyph = font.GetGlyph(c);
        if (!glyph.mask.IsEmpty())
            draw(glyph.mask, NyVector2DT<int>{pen.x + glyph.left, pen.y + glyph.top});
        pen.x += glyph.advanceX + font.charSpacing + stretch.perCharacter;
        pen.y += glyph.advanceY;
        if (c <= u' ' && blanksLeft > 0) {
            const int share = stretch.forBlanks / blanksLeft--;
            stretch.forBlanks -= share;
            pen.x += share;
        }
    }
}
