/*
 * Opens font faces through FreeType, by family name from the system's font folder, from a file or
 * from memory, and turns characters into alpha masks with pixel measures. A face has to be opened
 * before it can be styled or sized, and sized before glyphs are drawn, since each glyph is placed
 * from the ascent that sizing sets. Glyphs are rendered on first request and kept in pages; a
 * change of face, style or size drops them. The FreeType library and the sorted list of system
 * fonts are shared by all fonts.
 */
#include "graphics/NyFont.h"

#include "core/NyGlobal.h"
#include "core/files/NyFile.h"
#include "core/files/Paths.h"
#include "graphics/NyTextLayout.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <cmath>

namespace {

// FreeType counts 64 units to a pixel, and 0x10000 to one in a matrix.
constexpr double UnitsPerPixel = 64;
constexpr FT_Fixed One = 0x10000;

// Division drops the fraction towards zero, so 703 units give 10 pixels and -703 give -10.
int ToPixels(FT_Pos units)
{
    return static_cast<int>(units / 64);
}

struct FreeType {
    FreeType()
    {
        FT_Library opened = nullptr;
        if (FT_Init_FreeType(&opened) != 0)
            throw NyException("Could not initialize the font library.");
        // FT_Done_FreeType is the deleter, so the library closes when the last holder lets go, be
        // it this object or a face.
        library.reset(opened, FT_Done_FreeType);
    }

    std::shared_ptr<FT_LibraryRec_> library; // which each open face shares, in case it goes last
};
constinit NyGlobal<FreeType> freeType;

// The cuts that the marks for bold and italic tell already.
bool IsPlainStyle(const NyString& styleName)
{
    const NyStringList plain = {"", "regular", "book", "italic", "oblique", "bold"};
    return plain.Find(styleName) >= 0;
}

// A cut that the two flags cannot tell becomes part of the name: family "Sans" with style
// "Condensed" is listed as "Sans Condensed". FreeType may leave either name null, which counts as
// empty here.
void Describe(NyFontDescriptor& descriptor, FT_Face face)
{
    const NyString styleName = NyString::FromUTF8(face->style_name ? face->style_name : "");
    descriptor.name = NyString::FromUTF8(face->family_name ? face->family_name : "");
    if (!IsPlainStyle(styleName))
        descriptor.name.Append(u' ').Append(styleName);
    descriptor.isItalic = face->style_flags & FT_STYLE_FLAG_ITALIC;
    descriptor.isBold = face->style_flags & FT_STYLE_FLAG_BOLD;
}

// Orders by name without regard to case, then regular before bold, then upright before italic. The
// path decides last, so that equal faces keep a fixed order. FindSystemFont relies on this when it
// falls back to the first of a family.
int CompareFonts(const NyFontDescriptor& a, const NyFontDescriptor& b)
{
    if (const int order = NyStringUtils::CompareNoCase(a.name, b.name))
        return order;
    if (a.isBold != b.isBold)
        return a.isBold ? 1 : -1;
    if (a.isItalic != b.isItalic)
        return a.isItalic ? 1 : -1;
    return NyStringUtils::Compare(a.path, b.path);
}

// The plainest face of a family comes first.
struct SystemFonts : NyList<NyFontDescriptor> {
    SystemFonts()
    {
        const NyString folder = NyFile::GetSystemPath(NyFile::SystemPathKind::Fonts);
        for (const NyString& path : NyFile::FindFiles(folder, {.files = true, .recursive = true})) {
            FT_Face face = nullptr;
            // Index 0 opens the first face of a file, so a collection is listed by that one alone.
            if (FT_New_Face(freeType->library.get(), ToSystemPath(path).c_str(), 0, &face) != 0)
                continue; // no font
            NyFontDescriptor descriptor;
            descriptor.path = path;
            // The names must be read before FT_Done_Face, since the strings belong to the face.
            Describe(descriptor, face);
            FT_Done_Face(face);
            Append(std::move(descriptor));
        }
        Sort(0, Count() - 1, CompareFonts);
    }
};
constinit NyGlobal<SystemFonts> systemFonts;

// One negative measure switches both to whole pixels, and a positive one beside it becomes 0,
// which lets it follow the other. Height -12 with width 0 asks for 12 pixels; height 12.5 asks for
// 800 units.
FT_Error RequestSize(FT_Face face, double height, double width)
{
    constexpr double MaxSize = 0x7FFF;
    // Written as a negated test so that NaN, which fails every comparison, is refused too. The
    // limit also keeps the casts below in range.
    if (!(std::abs(height) <= MaxSize && std::abs(width) <= MaxSize))
        return FT_Err_Invalid_Pixel_Size;
    if (height < 0 || width < 0)
        return FT_Set_Pixel_Sizes(
            face, static_cast<FT_UInt>(std::max(-width, 0.0)), static_cast<FT_UInt>(std::max(-height, 0.0)));
    // With both resolutions 0 FreeType assumes 72 dots per inch, which makes a point a pixel.
    return FT_Set_Char_Size(face, static_cast<FT_F26Dot6>(width * UnitsPerPixel),
        static_cast<FT_F26Dot6>(height * UnitsPerPixel), 0, 0);
}

// Letters of less than 10 pixels stand so close that words run together, unless their blanks are wider.
constexpr int NarrowestSmallBlank = 3;

bool IsSmall(FT_Face face)
{
    // The scale is a 16.16 factor from font units to 1/64 pixels, so the product is the height of
    // the em, compared with 640. Faces made of ready pictures have no such scale and never count
    // as small.
    return FT_IS_SCALABLE(face)
        && FT_MulFix(face->units_per_EM, face->size->metrics.y_scale) < 10 * UnitsPerPixel;
}

int BitsPerPixel(const FT_Bitmap& bitmap)
{
    switch (bitmap.pixel_mode) {
    case FT_PIXEL_MODE_MONO:
        return 1;
    case FT_PIXEL_MODE_GRAY2:
        return 2;
    case FT_PIXEL_MODE_GRAY4:
        return 4;
    default:
        return 8;
    }
}

// Fonts with ready pictures have fewer levels at times, down to black and white.
int GetCoverage(const FT_Bitmap& bitmap, int x, int y)
{
    const std::uint8_t* row = bitmap.buffer + std::ptrdiff_t{y} * bitmap.pitch;
    const int bits = BitsPerPixel(bitmap);
    const int full = (1 << bits) - 1;
    const int place = x * bits;
    // Pixels are packed from the highest bit down. With 1 bit each, x = 10 is bit 2 from the left
    // in byte 1, hence a shift by 5. A level of 2 out of 3 becomes 170.
    const int level = row[place / 8] >> (8 - bits - place % 8) & full;
    return level * 255 / full;
}

NyAlphaMask MakeMask(const FT_Bitmap& bitmap)
{
    NyAlphaMask mask({static_cast<int>(bitmap.width), static_cast<int>(bitmap.rows)});
    for (int y = 0; y < mask.Height(); ++y) {
        for (int x = 0; x < mask.Width(); ++x)
            mask.Row(y)[x] = static_cast<std::uint8_t>(GetCoverage(bitmap, x, y));
    }
    // Comes after the last pixel is written, since the spans describe the finished rows.
    mask.BuildSpans();
    return mask;
}

// Many faces have no sign for a tab, or for the black circle that hides a password, and none has one for
// the codes that stand for bytes in file names.
char16_t GetLookalike(char16_t code)
{
    return code == u'\t' ? u' ' : code == u'●' ? u'•' : ToShownCharacter(code);
}

} // namespace

void NyFont::CloseFace::operator()(FT_FaceRec_* opened) const
{
    // The deleter still holds its share of the library here, so the face never closes after its
    // library.
    FT_Done_Face(opened);
}

// An exact match of both styles wins wherever it stands in the family. Otherwise the first entry
// is taken, the plainest by the sort order, but only if any style will do.
const NyFontDescriptor& NyFont::FindSystemFont(
    const NyString& familyName, bool bold, bool italic, bool anyStyle)
{
    const NyFontDescriptor* firstOfFamily = nullptr;
    for (const NyFontDescriptor& font : *systemFonts) {
        if (NyStringUtils::CompareNoCase(font.name, familyName) != 0)
            continue;
        if (font.isBold == bold && font.isItalic == italic)
            return font;
        if (!firstOfFamily)
            firstOfFamily = &font;
    }
    if (!firstOfFamily)
        throw NyException("Font {0} was not found in the system.", familyName);
    if (!anyStyle)
        throw NyException("Font {0} was not found in the system with correct styles.", familyName);
    return *firstOfFamily;
}

void NyFont::Open(const NyString& familyName, bool bold, bool italic, bool anyStyle)
{
    LoadFile(FindSystemFont(familyName, bold, italic, anyStyle).path);
    // Loading has set isBold and isItalic to what the file offers, so this imitates only what is
    // missing.
    SetStyle(bold, italic);
}

void NyFont::LoadFile(const NyString& fontPath)
{
    // The old face goes first, so a load that fails leaves the font closed.
    Close();
    FT_Face opened = nullptr;
    const FT_Error error = FT_New_Face(freeType->library.get(), ToSystemPath(fontPath).c_str(), 0, &opened);
    UseFace(opened, error);
    path = fontPath;
}

void NyFont::LoadMemory(const NySharedMemory& content)
{
    Close();
    FT_Face opened = nullptr;
    const FT_Error error = FT_New_Memory_Face(
        freeType->library.get(), content.Data(), static_cast<FT_Long>(content.Size()), 0, &opened);
    UseFace(opened, error);
    // FreeType reads from these bytes for as long as the face is open and makes no copy, so the
    // font must hold on to them.
    memory = content;
}

void NyFont::UseFace(FT_FaceRec_* opened, int error)
{
    if (error == FT_Err_Unknown_File_Format)
        throw NyException::InvalidContents("Unknown font file format.");
    if (error != 0)
        throw NyException::InvalidContents("Invalid font file format.");
    // From here the face is owned, together with a share of the library. The checks above throw
    // before anything is taken over.
    face = Face(opened, {freeType->library});
    Describe(*this, opened);
}

void NyFont::Close()
{
    ClearGlyphCache();
    // The face must go before the memory that it may still read from.
    face.reset();
    memory = {};
    ascent = descent = lineHeight = 0;
}

void NyFont::SetStyle(bool bold, bool italic)
{
    ClearGlyphCache();
    const bool widens = bold && !isBold;
    const bool slants = italic && !isItalic;
    if (!widens && !slants)
        return;
    // Widening stretches x by 5/4; slanting moves a point right by a quarter of its height, so 8
    // pixels up means 2 to the right. FreeType applies the matrix to the advance as well, so
    // widened letters also stand further apart.
    FT_Matrix matrix = {widens ? One * 5 / 4 : One, slants ? One / 4 : 0, 0, One};
    FT_Set_Transform(face.get(), &matrix, nullptr);
    isBold |= widens;
    isItalic |= slants;
}

void NyFont::SetSize(double height, double width)
{
    ClearGlyphCache();
    if (RequestSize(face.get(), height, width) != 0 || face->size->metrics.height <= 0)
        throw NyException("Unable to accept required font size.");

    const FT_Size_Metrics& metrics = face->size->metrics;
    ascent = ToPixels(metrics.ascender);
    descent = -ToPixels(metrics.descender);
    // A face may ask for less than its letters need. With ascent 11, descent 3 and a height of 13,
    // the line becomes 14, so that neighbouring lines do not overlap.
    lineHeight = std::max(ToPixels(metrics.height), ascent + descent);
}

// References that GetGlyph has returned are invalid after this.
void NyFont::ClearGlyphCache()
{
    for (std::unique_ptr<GlyphPage>& page : glyphs)
        page.reset();
}

// A glyph that cannot be drawn is an empty one, and the text goes on.
const NyGlyph& NyFont::RenderGlyph(char16_t code)
{
    // The high byte picks the page and the low byte the glyph: 0x20AC is glyph 0xAC of page 0x20.
    // Pages exist only for ranges that were asked for.
    std::unique_ptr<GlyphPage>& page = glyphs[code >> 8];
    if (!page)
        page = std::make_unique<GlyphPage>();
    NyGlyph& glyph = (*page)[code & 255];
    // Set before drawing, so that a glyph that fails is remembered as empty and not tried again
    // each time.
    glyph.isLoaded = true;
    const char16_t drawn = FT_Get_Char_Index(face.get(), code) != 0 ? code : GetLookalike(code);
    if (FT_Load_Char(face.get(), drawn, FT_LOAD_RENDER | FT_LOAD_FORCE_AUTOHINT) != 0)
        return glyph;

    // The slot is reused by the next load, so everything needed is copied out now.
    const FT_GlyphSlot slot = face->glyph;
    glyph.advanceX = ToPixels(slot->advance.x);
    if (drawn == u' ' && IsSmall(face.get()))
        glyph.advanceX = std::max(glyph.advanceX, NarrowestSmallBlank);
    glyph.advanceY = ToPixels(slot->advance.y);
    glyph.left = slot->bitmap_left;
    // FreeType measures up from the baseline, the glyph down from the top of the line: ascent 11
    // and bitmap top 8 give 3.
    glyph.top = ascent - slot->bitmap_top;
    glyph.mask = MakeMask(slot->bitmap);
    return glyph;
}

int NyFont::GetTextWidth(const NyString& text)
{
    int width = 0;
    for (int i = 0; i < text.Length(); ++i)
        width += GetAdvance(text[i]);
    return width;
}

// Without a width limit only line feeds break lines. Empty text has no lines and measures 0 by 0.
NyVector2DT<int> NyFont::GetTextExtent(const NyString& text)
{
    const NyTextLayout layout(text, *this, NyTextLayout::Unlimited, NyTextFlags::Left);
    return {layout.MaxWidth(), layout.TotalHeight()};
}

NyFont::Fit NyFont::FitText(const NyString& text, int maxWidth)
{
    Fit fit{};
    for (; fit.length < text.Length() && text[fit.length] != u'\n'; ++fit.length) {
        const char16_t c = text[fit.length];
        const int advance = IsShownCharacter(c) ? GetAdvance(c) : 0;
        // Compares with the room left instead of adding up, so a huge maxWidth cannot overflow.
        // With advances of 6 and a maximum of 20, three characters fit, 18 wide.
        if (advance > maxWidth - fit.width)
            break;
        fit.width += advance;
    }
    return fit;
}

NyFont::Fit NyFont::FitTextAtBlank(const NyString& text, int maxWidth)
{
    const NyTextLayout::Line line = NyTextLayout::MeasureLine(text, 0, *this, maxWidth);
    // The length counts the blank at the break, but the width does not.
    return {line.length, line.width};
}
