#pragma once

#include "richtext/NySTMLContainer.h"

#include <variant>

class NyBitmap;

// A document of rich text, read from markup such as
//
//     <b>Gain</b> is <cred>loud</cred><hline/><tr><td width=30><img icon=ok></td><td>Done</td></tr>
//
// NySTMLParser.h lists the elements. Fonts are numbers of NyStdFont; -1 is the normal one.
class NySTML : public NySTMLContainer {
public:
    // A bitmap is borrowed.
    using Image = std::variant<const NyBitmap*, NyStdIcon, NyStdBitmap>;
    static constexpr int MaxImages = 64;

    NySTML() = default;
    explicit NySTML(const NyString& markup, bool singleLine = false);

    // Appends to what is there. Throws for malformed markup; what was read before stays.
    void Parse(const NyString& markup);
    bool isSingleLine = false; // no paragraph that is parsed will wrap

    // The image that <img number=key> shows, or <img id=abcd> with NyString::ToFourCharCode. Throws when the
    // document has too many.
    void AddImage(std::uint32_t key, Image image);
    // Null when there is none.
    const NyBitmap* LookupImage(std::uint32_t key, const NyDrawer& drawer) const;
    static const NyBitmap* GetBitmap(const Image& image, const NyDrawer& drawer);

    // The narrowest width at which it is no higher than that.
    int GetWidthForHeight(NyDrawer& drawer, int maxHeight, int font = -1) const;
    int GetHeightForWidth(NyDrawer& drawer, int width, int* widthUsed = nullptr, int font = -1) const;
    int GetMinimalWidth(NyDrawer& drawer, int font = -1) const;
    int GetSingleLineHeight(NyDrawer& drawer, int font = -1) const;
    // A transparent colour stands for that of the style's text.
    void DrawInRect(
        NyDrawer& drawer, const NyRect& rect, bool invert = false, int font = -1, NyColor color = {}) const;

private:
    NySTMLContext MakeContext(NyDrawer& drawer, int font, NyColor color = {}) const;

    std::vector<std::pair<std::uint32_t, Image>> images;
};

// Markup that shows the text as it is. Every name that goes into markup goes through here.
NyString EscapeSTML(const NyString& text);
