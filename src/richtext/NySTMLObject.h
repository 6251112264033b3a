#pragma once

#include "richtext/NySTML.h"

#include <optional>

// What is not text. It has a natural size, may ask for a larger one, and is aligned in the room that it gets.
class NySTMLObject : public NySTMLItem {
public:
    virtual void ReadAttributes(const NyAttributeReader& attributes);
    virtual Size GetSize(const NySTMLContext&) const { return {1, 1}; }

    Size SizeForWidth(const NySTMLContext& context, int) const override { return GetSize(context); }
    int MinimalWidth(const NySTMLContext& context) const override { return GetSize(context).x; }
    int SingleLineHeight(const NySTMLContext& context) const override { return GetSize(context).y; }
    void Draw(const NySTMLContext& context, const NyRect& rect, bool invert) const override;

protected:
    int ComputeHeight(const NySTMLContext& context, Size room) const override;
    virtual void DrawContent(const NySTMLContext& context, const NyRect& rect, bool invert) const = 0;

    NySTMLSize widthRule;

private:
    NySTMLSize heightRule;
    NyHorizontalObjectLayout align = NyHorizontalObjectLayout::Left;
    NyVerticalObjectLayout verticalAlign = NyVerticalObjectLayout::Center;
};

// A rule across the whole width.
class NySTMLLine : public NySTMLObject {
public:
    NySTMLLine() { widthRule = {NySTMLSize::Mode::Percent, 100}; }
    void ReadAttributes(const NyAttributeReader& attributes) override;
    Size GetSize(const NySTMLContext&) const override { return {2 * space.x + 1, thickness + 2 * space.y}; }

private:
    void DrawContent(const NySTMLContext& context, const NyRect& rect, bool invert) const override;

    int thickness = 1;
    NyStdColor color = NyStdColor::Shape;
    std::uint8_t alpha = 200;
    Size space{6, 6};
};

// A patch of colour.
class NySTMLRectangle : public NySTMLObject {
public:
    void ReadAttributes(const NyAttributeReader& attributes) override;

protected:
    NyColor color = NyColor::FromRGB(255, 0, 0);
    NyColor borderColor;

private:
    void DrawContent(const NySTMLContext& context, const NyRect& rect, bool invert) const override;
};

// A bar from the middle of a range to a value.
class NySTMLIndicator : public NySTMLRectangle {
public:
    NySTMLIndicator() { borderColor = NyColor::FromRGB(0, 0, 0); }
    void ReadAttributes(const NyAttributeReader& attributes) override;

private:
    void DrawContent(const NySTMLContext& context, const NyRect& rect, bool invert) const override;
    int GetPosition(const NyRect& rect, double number) const;

    double value = 0;
    double minimum = 0;
    double maximum = 1;
    double middle = 0;
};

// A picture of the style or of the document. Within a paragraph it stands like a large letter.
class NySTMLImage : public NySTMLObject {
public:
    NySTMLImage() = default;
    explicit NySTMLImage(NyStdIcon icon)
        : image(icon)
    {
    }
    void ReadAttributes(const NyAttributeReader& attributes) override;
    Size GetSize(const NySTMLContext& context) const override;

private:
    void DrawContent(const NySTMLContext& context, const NyRect& rect, bool invert) const override;
    const NyBitmap* Resolve(const NySTMLContext& context) const;

    NySTML::Image image;
    std::optional<std::uint32_t> key; // of one of the document's images, which is shown instead
};
