#pragma once

#include "bitmaps/NyColor.h"
#include "core/NyObject.h"
#include "core/NyRect.h"
#include "values/StandardEnumerations.h"

class NyAttributeReader;
class NyDrawer;
class NySTML;

// What all items of a document are measured and drawn with.
struct NySTMLContext {
    const NySTML& document;
    NyDrawer& drawer;
    int font;           // of text without a font of its own; -1 when the caller named none
    NyColor color;      // of text without a colour of its own
    std::uint64_t pass; // tells this measuring or drawing from all others
};

// What an item has worked out for a pass. Within one it is asked about many widths; between two the fonts and
// the style may change.
template <class T>
class NySTMLMemo {
public:
    template <class Compute>
    const T& Get(const NySTMLContext& context, Compute compute) const
    {
        if (pass != context.pass) {
            value = compute();
            pass = context.pass;
        }
        return value;
    }

private:
    mutable std::uint64_t pass = 0;
    mutable T value;
};

// A piece of a document: items stand one below the other, each as wide as their container.
//
// Once its markup has been read an item stays as it is, so that copies of a document can share it.
class NySTMLItem : public NyObject {
public:
    using Size = NyVector2DT<int>;
    // No size that markup asks for, and no item, is larger. The sum of a few sizes therefore fits an int.
    static constexpr int MaxSize = 1 << 26;
    static constexpr int Bounded(std::int64_t size)
    {
        return static_cast<int>(std::clamp<std::int64_t>(size, -MaxSize, MaxSize));
    }

    // The width that it uses of the given one, and its height.
    virtual Size SizeForWidth(const NySTMLContext& context, int width) const = 0;
    virtual int MinimalWidth(const NySTMLContext& context) const = 0;
    virtual int SingleLineHeight(const NySTMLContext& context) const = 0;
    virtual bool CanWrap() const { return false; }

    // Finds its height in that room. Each drawing has a layout before it.
    int Layout(const NySTMLContext& context, Size room) const
    {
        return height = ComputeHeight(context, room);
    }
    int GetHeight() const { return height; }
    virtual void Draw(const NySTMLContext& context, const NyRect& rect, bool invert) const = 0;

protected:
    virtual int ComputeHeight(const NySTMLContext& context, Size room) const = 0;

private:
    mutable int height = 0;
};

// The size that markup gives to a row, a cell or an object: "20", "50%" or the name of a style's measure.
struct NySTMLSize {
    enum class Mode { Pixels, Percent, StyleValue };

    static NySTMLSize Parse(const NyString& text);
    bool IsPercent() const { return mode == Mode::Percent; }
    bool IsGiven() const { return value != 0 || mode == Mode::StyleValue; }
    // The pixels of a size that is no percentage.
    int GetWidth(const NyDrawer& drawer) const;
    int GetHeight(const NyDrawer& drawer) const;
    // What it takes of the room that there is.
    int GetWidthIn(const NyDrawer& drawer, int room) const;
    int GetHeightIn(const NyDrawer& drawer, int room) const;

    Mode mode = Mode::Pixels;
    int value = 0; // for a style's measure, its number
};

// What lies behind a paragraph, a cell or a row.
struct NySTMLBackground {
    void ReadFill(const NyAttributeReader& attributes);
    void ReadBorder(const NyAttributeReader& attributes);
    // Returns whether what lies on it is to be drawn inverted.
    bool Draw(const NySTMLContext& context, NyRect rect, bool invert) const;

    bool isInverting = false;   // filled with the colour of text
    std::uint8_t fillAlpha = 0; // tinted with the colour of text
    NyColor fill;
    int border = 0;
    std::uint8_t borderAlpha = 255;
};

// Fills with a colour that is a little lighter or darker half way down.
void FillShaded(NyDrawer& drawer, const NyRect& rect, NyColor color);
