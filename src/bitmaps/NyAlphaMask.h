#pragma once

#include "bitmaps/NyBaseBitmap.h"
#include "bitmaps/NyColor.h"
#include "core/containers/NyList.h"

#include <cstdint>
#include <optional>

class NyBitmap;
class NyStream;

// How much of each pixel a shape covers: 0 is nothing, 255 the whole pixel. Glyphs and icons in one colour
// are drawn through such masks.
class NyAlphaMask : public NyBaseBitmap {
public:
    // A stretch of covered pixels, both ends included.
    struct Span {
        int y;
        int x0;
        int x1;

        bool operator==(const Span&) const = default;
    };

    NyAlphaMask() = default;
    explicit NyAlphaMask(const NyVector2DT<int>& size) { Create(size); }
    NyAlphaMask(NyAlphaMask&&) = default;
    NyAlphaMask& operator=(NyAlphaMask&&) = default;

    // Nothing is covered at first.
    void Create(const NyVector2DT<int>& size);
    void Clear() { Create({}); }
    // On an error the mask holds what was read before it.
    void LoadFromStream(NyStream& stream);
    void LoadFromMemory(const void* data, std::size_t size);

    const std::uint8_t* Row(int y) const { return coverage.get() + RowStart(y); }
    std::uint8_t* Row(int y) { return coverage.get() + RowStart(y); }

    // Collects the covered pixels from the top left, row by row, so that drawing visits no others. The
    // coverage must stay as it is from then on.
    void BuildSpans();
    // Null when they were never built.
    const NyList<Span>* Spans() const { return spans ? &*spans : nullptr; }

    NyBitmap ToBitmap(NyColor color) const;
    // The area where the coverage reaches the threshold, as rectangles that do not overlap.
    NyList<NyRect> ToRegion(std::uint8_t threshold) const;

    // Drawing leaves alone what is not covered, as it does once the spans are built. Blending would else take
    // up to one level off every pixel, which adds up under many layers.
    bool isInk = false;

private:
    template <class Found>
    void FindSpans(std::uint8_t threshold, Found found) const;

    Block<std::uint8_t> coverage;
    std::optional<NyList<Span>> spans;
};
