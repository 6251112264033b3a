#pragma once

#include "graphics/NyDrawer.h"
#include "values/StandardEnumerations.h"

#include <functional>
#include <memory>
#include <optional>
#include <variant>

class NyContentRenderer;
class NySTML;
class NyXmlItem;

// Where the image of a content stands beside its text.
enum class NyImagePlacement { Right, Left, Below, Above };

// What a control shows: a text, an image, both, a document of rich text, or something that draws itself. It
// measures and draws that with the look that a drawer gives it.
class NyContentData {
public:
    using Size = NyVector2DT<int>;
    using TextProvider = std::function<NyString()>;
    using ImageProvider = std::function<const NyBitmap*()>;
    using DrawCallback = std::function<void(NyDrawer&, const NyRect&)>;
    // Bitmaps and masks are borrowed: they outlive the content, or are its attachment.
    using Image = std::variant<std::monostate, const NyBitmap*, const NyAlphaMask*, NyStdIcon, NyStdBitmap,
        ImageProvider>;

    // Shows nothing again. The alignment and the border stay.
    void Reset();
    void SetText(const NyString& newText);
    void SetTextProvider(TextProvider provider);
    void SetIcon(NyStdIcon icon) { image = icon; }
    void SetBitmap(NyStdBitmap bitmap) { image = bitmap; }
    void SetBorder(int x, int y) { borderX = x, borderY = y; }
    // Both reset the content. The markup stays on one line when the text flags said so.
    void SetSTML(std::shared_ptr<const NySTML> document);
    void SetSTMLText(const NyString& markup);
    void LoadFromXml(const NyXmlItem& item);

    NyString GetText() const { return textProvider ? textProvider() : text.value_or(NyString()); }
    // Null when there is none.
    const NySTML* GetSTML() const { return stml.get(); }
    int GetFontIndex() const { return font ? static_cast<int>(*font) : -1; } // as drawers take it
    bool HasImage() const { return !std::holds_alternative<std::monostate>(image); }
    bool IsEmpty() const;
    // Whether it can trade width for height.
    bool CanWrap(NyDrawer& drawer) const;

    // All sizes include the borders.
    Size ComputeSize(NyDrawer& drawer) const;
    int ComputeWidthForHeight(NyDrawer& drawer, int height) const;
    int ComputeHeightForWidth(NyDrawer& drawer, int width, int* widthUsed = nullptr) const;
    int ComputeMinimalWidth(NyDrawer& drawer) const;
    int ComputeMinimalHeight(NyDrawer& drawer) const;

    void Draw(NyDrawer& drawer, const NyRect& rect) const;

    int textFlags = NyTextFlags::Middle;
    std::optional<NyStdFont> font; // else that of the control
    NyStdColor textColor = NyStdColor::Text;
    std::optional<NyColor> ownTextColor; // in place of the style's
    std::uint8_t textAlpha = 255;

    Image image;
    int imageFlags = 0;                        // NyFitFlags
    NyStdColor imageColor = NyStdColor::Shape; // of a mask
    std::uint8_t imageAlpha = 255;
    NyImagePlacement placement = NyImagePlacement::Left;
    int spaceBetweenTextAndBitmap = 0; // when it is more than the style's
    // Lives as long as this content or a copy of it.
    std::shared_ptr<const NyObject> attachment;

    // Either draws in place of everything else. What a callback draws takes no room.
    DrawCallback drawCallback;
    std::shared_ptr<const NyContentRenderer> renderer;

    NyAlignment alignment = NyAlignment::Left | NyAlignment::Top; // so it fills the rectangle
    std::optional<int> borderX;                                   // else that of the style
    std::optional<int> borderY;

private:
    Size GetBorder(const NyDrawer& drawer) const;
    template <class Use>
    auto WithRenderer(NyDrawer& drawer, Use use) const;

    std::optional<NyString> text; // an empty one is still a line high
    TextProvider textProvider;
    std::shared_ptr<const NySTML> stml;
};

// The place of something of that size in a rectangle. Aligned to the left or to the top, it gets the whole
// width or height.
NyRect AlignRectangle(NyAlignment alignment, const NyRect& rect, NyVector2DT<int> size);
