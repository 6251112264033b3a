#pragma once

#include "gui/content/NyContentHandle.h"
#include "gui/content/NyContentRenderer.h"

// The renderers that a content has by itself. Each lives for one question, or for one drawing.

// A text, an image, both or neither.
class NyTextAndImageRenderer final : public NyContentRenderer {
public:
    NyTextAndImageRenderer(const NyContentData& shown, std::optional<NyString> shownText, NyDrawer& drawer);

    bool CanWrap(NyDrawer& drawer) const override;
    NyVector2DT<int> ComputeSize(NyDrawer& drawer) const override;
    int ComputeWidthForHeight(NyDrawer& drawer, int height) const override;
    NyVector2DT<int> ComputeSizeForWidth(NyDrawer& drawer, int width) const override;
    int ComputeMinimalWidth(NyDrawer& drawer) const override;
    int ComputeMinimalHeight(NyDrawer& drawer) const override;
    void Draw(NyDrawer& drawer, const NyRect& rect) const override;

private:
    using Size = NyVector2DT<int>;

    bool HasCharacters() const { return text && !text->IsEmpty(); }
    NyFont& GetFont(const NyDrawer& drawer) const { return drawer.GetFont(content.GetFontIndex()); }
    Size WithImage(Size textSize) const;
    void DrawImage(NyDrawer& drawer, const NyRect& rect) const;

    const NyContentData& content;
    const std::optional<NyString> text;
    const NyBitmap* bitmap = nullptr;
    const NyAlphaMask* mask = nullptr;
    Size imageSize;
    Size taken; // from the text, by the image and the space beside it: a width or a height
};

// A document of rich text.
class NySTMLRenderer final : public NyContentRenderer {
public:
    explicit NySTMLRenderer(const NyContentData& shown)
        : content(shown)
        , document(*shown.GetSTML())
        , font(shown.GetFontIndex())
    {
    }

    bool CanWrap(NyDrawer& drawer) const override;
    NyVector2DT<int> ComputeSize(NyDrawer& drawer) const override;
    int ComputeWidthForHeight(NyDrawer& drawer, int height) const override;
    NyVector2DT<int> ComputeSizeForWidth(NyDrawer& drawer, int width) const override;
    int ComputeMinimalWidth(NyDrawer& drawer) const override;
    int ComputeMinimalHeight(NyDrawer& drawer) const override;
    void Draw(NyDrawer& drawer, const NyRect& rect) const override;

private:
    const NyContentData& content;
    const NySTML& document;
    const int font;
};

// Draws a content that may be too long for its room: a text on one line then ends in an ellipsis.
void DrawWithEllipsis(NyContentHandle content, NyDrawer& drawer, const NyRect& rect);
