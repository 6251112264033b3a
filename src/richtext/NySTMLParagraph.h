#pragma once

#include "richtext/NySTMLLineLayouter.h"
#include "richtext/NySTMLObject.h"

// How the characters of a run look.
struct NySTMLLook {
    std::optional<NyStdFont> font;   // else that of the context
    std::optional<NyStdColor> color; // likewise
    std::uint8_t alpha = 255;
    bool highlight = false; // dark on light, or light on dark
};

// Runs of text and images between them, broken into lines.
class NySTMLParagraph : public NySTMLItem {
public:
    // Of the NyTextFlags, Middle and Bottom count only in a rectangle that is higher than the lines.
    NySTMLParagraph(int textFlags, const NySTMLLook& look);
    void ReadAttributes(const NyAttributeReader& attributes);
    // For all that is appended from now on.
    void SetLook(const NySTMLLook& look);
    // A paragraph does not start with blanks.
    void AppendText(NyString text);
    void AppendObject(std::unique_ptr<NySTMLObject> object);

    Size SizeForWidth(const NySTMLContext& context, int width) const override;
    int MinimalWidth(const NySTMLContext& context) const override;
    // Only fonts count, not images.
    int SingleLineHeight(const NySTMLContext& context) const override;
    bool CanWrap() const override;
    void Draw(const NySTMLContext& context, const NyRect& rect, bool invert) const override;

private:
    // A text, or an object.
    struct Run {
        NySTMLLook look;
        NyString text = {};
        std::unique_ptr<NySTMLObject> object = {};
    };
    class Painter;

    int ComputeHeight(const NySTMLContext& context, Size room) const override;
    std::vector<NySTMLPiece> MeasurePieces(const NySTMLContext& context) const;
    NySTMLLineLayouter MakeLayouter(const NySTMLContext& context, int width) const;

    std::vector<Run> runs; // the last one is a text, and only that may be empty
    int flags;
    NySTMLBackground background;
    NySTMLMemo<std::vector<NySTMLPiece>> pieces;
};
