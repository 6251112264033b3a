#pragma once

#include "core/NyException.h"
#include "core/NyObject.h"
#include "core/NyRect.h"

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <utility>

// What bitmaps and masks have in common: a size in pixels, and the area that drawing may touch.
class NyBaseBitmap : public NyObject {
public:
    int Width() const { return width; }
    int Height() const { return height; }
    NyVector2DT<int> Size() const { return {width, height}; }
    bool IsEmpty() const { return width == 0; }
    NyRect Bounds() const { return {0, 0, width - 1, height - 1}; }

    const NyRect& ClipRect() const { return clip; }
    // The part outside the image is cut off.
    void SetClipRect(const NyRect& rect) { clip.Intersect(rect, Bounds()); }
    void ResetClipRect() { clip = Bounds(); }

    // A few bytes of a file can stand for gigabytes.
    static constexpr std::int64_t MostPixelsOfFile = 1 << 25;

protected:
    NyBaseBitmap() = default;
    NyBaseBitmap(const NyBaseBitmap& other) { SetSize(other.Size()); }
    NyBaseBitmap(NyBaseBitmap&& other) noexcept { *this = std::move(other); }
    NyBaseBitmap& operator=(NyBaseBitmap&& other) noexcept
    {
        SetSize(other.Size());
        other.SetSize({});
        return *this;
    }

    struct FreeMemory {
        void operator()(void* memory) const { std::free(memory); }
    };
    template <class T>
    using Block = std::unique_ptr<T[], FreeMemory>;

    // One zero for each pixel. Memory that comes zeroed from the system costs nothing until it is touched.
    template <class T>
    static Block<T> Allocate(const NyVector2DT<int>& size)
    {
        constexpr std::size_t MaxPixels = 1 << 30;
        const std::size_t count = static_cast<std::size_t>(size.x) * static_cast<std::size_t>(size.y);
        void* memory = count < MaxPixels ? std::calloc(count, sizeof(T)) : nullptr;
        if (!memory)
            throw NyException("Out of memory.");
        return Block<T>(static_cast<T*>(memory));
    }

    // Throws when a file tells of a larger picture than it may bring.
    static void CheckFileSize(std::int64_t width, std::int64_t height, std::int64_t mostPixels)
    {
        if (width * height > mostPixels)
            throw NyException::InvalidContents("The picture is too large.");
    }

    // The clip becomes the whole image.
    void SetSize(const NyVector2DT<int>& size)
    {
        width = size.x;
        height = size.y;
        ResetClipRect();
    }

    // Where a row starts among the pixels.
    std::size_t RowStart(int y) const
    {
        return static_cast<std::size_t>(y) * static_cast<std::size_t>(width);
    }
    std::size_t PixelCount() const { return RowStart(height); }

private:
    int width = 0;
    int height = 0;
    NyRect clip;
};
