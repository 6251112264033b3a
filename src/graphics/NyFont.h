#pragma once

#include "bitmaps/NyAlphaMask.h"
#include "core/NyVector2D.h"
#include "core/containers/NySharedMemory.h"
#include "core/text/NyString.h"

#include <array>
#include <memory>

struct FT_FaceRec_;
struct FT_LibraryRec_;

// A file with a face that a font can be opened with.
struct NyFontDescriptor {
    NyString path;
    NyString name; // that of the family; a cut such as "Condensed" or "Bold Italic" belongs to it
    bool isItalic = false;
    bool isBold = false;
};

struct NyGlyph {
    bool isLoaded = false;
    int advanceX = 0;
    int advanceY = 0;
    // Where the mask lies, from the pen and from the top of the line.
    int left = 0;
    int top = 0;
    NyAlphaMask mask; // empty for a blank
};

// A face at one size, with the glyphs that it has drawn so far. All measures are pixels.
class NyFont : public NyFontDescriptor {
public:
    NyFont() = default;

    // Opens a face of the system. When it lacks a style, and any style will do, the font imitates that style.
    void Open(const NyString& familyName, bool bold, bool italic, bool anyStyle);
    static const NyFontDescriptor& FindSystemFont(
        const NyString& familyName, bool bold, bool italic, bool anyStyle);
    void LoadFile(const NyString& fontPath);
    void LoadMemory(const NySharedMemory& content);
    void Close();

    // Slants and widens what is not slanted or bold by itself.
    void SetStyle(bool bold, bool italic);
    // In points, which are pixels here; negative sizes are whole pixels. Width 0 follows the height.
    void SetSize(double height, double width);

    int Ascent() const { return ascent; }
    int Descent() const { return descent; }
    int LineHeight() const { return lineHeight; }
    int charSpacing = 0; // follows every character

    // Characters that the face lacks share its sign for them.
    const NyGlyph& GetGlyph(char16_t code)
    {
        const std::unique_ptr<GlyphPage>& page = glyphs[code >> 8];
        return page && (*page)[code & 255].isLoaded ? (*page)[code & 255] : RenderGlyph(code);
    }
    int GetAdvance(char16_t code) { return GetGlyph(code).advanceX + charSpacing; }

    // On one line, whatever the characters.
    int GetTextWidth(const NyString& text);
    // On as many lines as it has.
    NyVector2DT<int> GetTextExtent(const NyString& text);

    struct Fit {
        int length; // in characters
        int width;
    };
    // The start of the text that fits: up to the first line feed, or up to the last blank before the end.
    Fit FitText(const NyString& text, int maxWidth);
    Fit FitTextAtBlank(const NyString& text, int maxWidth);

private:
    struct CloseFace {
        std::shared_ptr<FT_LibraryRec_> library;
        void operator()(FT_FaceRec_* face) const;
    };
    using Face = std::unique_ptr<FT_FaceRec_, CloseFace>;
    using GlyphPage = std::array<NyGlyph, 256>;

    void UseFace(FT_FaceRec_* opened, int error);
    const NyGlyph& RenderGlyph(char16_t code);
    void ClearGlyphCache();

    NySharedMemory memory; // the face reads from it
    Face face;
    std::array<std::unique_ptr<GlyphPage>, 256> glyphs;
    int ascent = 0;
    int descent = 0;
    int lineHeight = 0;
};
