/*
 * Keeps a document's images and answers requests for its size and its drawing. Parsing appends
 * items to the container that this class derives from. A measuring or drawing call first makes a
 * context with a fresh pass number and hands it down to the items, which may keep results for that
 * pass in an NySTMLMemo. Drawing does a layout first, because it reads the heights that the layout
 * stored.
 */
#include "richtext/NySTML.h"

#include "graphics/NyDrawer.h"
#include "io/xml/XmlEntities.h"
#include "richtext/NySTMLParser.h"

#include <atomic>

namespace {

// Counted up before use, so the first pass is 1 and a fresh memo, whose pass is 0, does not look
// up to date. One counter serves all documents because copies share their items.
constinit std::atomic<std::uint64_t> passCount{0};

} // namespace

NySTML::NySTML(const NyString& markup, bool singleLine)
    : isSingleLine(singleLine)
{
    Parse(markup);
}

void NySTML::Parse(const NyString& markup)
{
    NyTextSource source(markup);
    NySTMLParser(*this).Parse(source);
}

void NySTML::AddImage(std::uint32_t key, Image image)
{
    if (std::ssize(images) == MaxImages)
        throw NyException("A document cannot have more than {0} images.", MaxImages);
    images.emplace_back(key, image);
}

const NyBitmap* NySTML::LookupImage(std::uint32_t key, const NyDrawer& drawer) const
{
    // AddImage does not look for an equal key, so among duplicates the one added first is found.
    const auto found = std::ranges::find(images, key, [](const auto& entry) { return entry.first; });
    return found == images.end() ? nullptr : GetBitmap(found->second, drawer);
}

const NyBitmap* NySTML::GetBitmap(const Image& image, const NyDrawer& drawer)
{
    if (const auto* icon = std::get_if<NyStdIcon>(&image))
        return &drawer.GetIcon(*icon);
    if (const auto* picture = std::get_if<NyStdBitmap>(&image))
        return &drawer.GetStyleBitmap(*picture);
    return std::get<const NyBitmap*>(image);
}

NySTMLContext NySTML::MakeContext(NyDrawer& drawer, int font, NyColor color) const
{
    return {
        *this, drawer, font, color.alpha > 0 ? color : drawer.GetStyleColor(NyStdColor::Text), ++passCount};
}

int NySTML::GetWidthForHeight(NyDrawer& drawer, int maxHeight, int font) const
{
    const NySTMLContext context = MakeContext(drawer, font);
    // Bisects between two widths: 40 and 200 try 120, and if that is too high go on with 120 and
    // 200. The upper bound starts at the unwrapped width, which is the result when nothing
    // narrower fits, whatever its height.
    int tooNarrow = MinimalWidth(context);
    int fitting = SizeForWidth(context, MaxSize).x;
    while (fitting - tooNarrow > 1) {
        const int middle = (tooNarrow + fitting) / 2;
        (SizeForWidth(context, middle).y > maxHeight ? tooNarrow : fitting) = middle;
    }
    return fitting;
}

int NySTML::GetHeightForWidth(NyDrawer& drawer, int width, int* widthUsed, int font) const
{
    const Size size = SizeForWidth(MakeContext(drawer, font), Bounded(width));
    if (widthUsed)
        *widthUsed = size.x;
    return size.y;
}

int NySTML::GetMinimalWidth(NyDrawer& drawer, int font) const
{
    return MinimalWidth(MakeContext(drawer, font));
}

int NySTML::GetSingleLineHeight(NyDrawer& drawer, int font) const
{
    return SingleLineHeight(MakeContext(drawer, font));
}

void NySTML::DrawInRect(NyDrawer& drawer, const NyRect& rect, bool invert, int font, NyColor color) const
{
    const NySTMLContext context = MakeContext(drawer, font, color);
    // With the edges inside MaxSize, their differences cannot overflow an int.
    const NyRect place{Bounded(rect.left), Bounded(rect.top), Bounded(rect.right), Bounded(rect.bottom)};
    Layout(context, {place.Width(), place.Height()});
    Draw(context, place, invert);
}

NyString EscapeSTML(const NyString& text)
{
    static constexpr NyCharSubstitutes References = [] {
        NyCharSubstitutes references{};
        for (const XmlEntity& entity : XmlEntities)
            references[static_cast<std::size_t>(entity.character)] = entity.reference.data();
        return references;
    }();
    return SubstituteChars(References, text);
}
