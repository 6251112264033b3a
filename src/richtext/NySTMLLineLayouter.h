#pragma once

#include "core/NyVector2D.h"

#include <span>

// A character of a paragraph or an object in it, with its measures.
struct NySTMLPiece {
    // What stands for an object: it is part of a word, like a letter.
    static constexpr char16_t ObjectCode = u'\uFFFC';

    // A line may break here.
    bool IsBlank() const { return code <= u' '; }
    // A blank that takes room, and more of it in a justified line.
    bool IsSpace() const { return code == u' ' || code == u'\t'; }

    char16_t code;
    int run; // of the paragraph
    int width;
    int height;
    int ascent; // -1 for an object
};

// Breaks the pieces of a paragraph into lines, one after the other.
//
// A line breaks after a blank, which is not shown then. A word that is too long breaks anywhere. The
// paragraph ends before a piece that alone is wider than a line.
class NySTMLLineLayouter {
public:
    struct Line {
        std::span<const NySTMLPiece> shown;
        std::size_t length = 0; // with the blank that ends it; 0 behind the last line
        int width = 0;
        int height = 0;
        int ascent = -1;
        bool endsParagraph = false; // at a line feed, or at the end
    };

    // A single line goes up to the first line feed, whatever its width.
    NySTMLLineLayouter(std::span<const NySTMLPiece> pieces, int lineWidth, bool singleLine);

    Line NextLine();
    // Of the lines to come: the width of the widest, and the height of all.
    NyVector2DT<int> Measure() const;
    int MeasureWidestWord() const;

private:
    Line FitLine() const;

    std::span<const NySTMLPiece> rest;
    int width;
    bool isSingleLine;
};
