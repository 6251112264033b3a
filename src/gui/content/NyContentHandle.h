#pragma once

#include "gui/content/NyContentData.h"

class NyValue;

// A content as a value: cheap to copy, because copies share it until one of them is changed.
//
//     NyContentHandle label = NyContentHandle::FromString("Gain");
//     label.Edit().font = NyStdFont::Bold;
//     label->Draw(drawer, rect);
class NyContentHandle {
public:
    // The text flags of captions, labels and values.
    static constexpr int OneLine = NyTextFlags::Middle | NyTextFlags::SingleLine;

    // Shows nothing.
    NyContentHandle();
    NyContentHandle(const NyContentHandle&) = default; // also for moving: a handle always has a content
    NyContentHandle& operator=(const NyContentHandle&) = default;

    static NyContentHandle FromString(const NyString& text, int textFlags = OneLine);
    static NyContentHandle FromStdIcon(NyStdIcon icon, int imageFlags = 0);
    static NyContentHandle FromStdBitmap(NyStdBitmap bitmap, int imageFlags = 0);
    // Bitmaps and masks are borrowed.
    static NyContentHandle FromBitmap(const NyBitmap* bitmap, int imageFlags = 0);
    static NyContentHandle FromAlphaMask(
        const NyAlphaMask* mask, NyStdColor color = NyStdColor::Shape, int imageFlags = 0);
    // A text with an image may wrap.
    static NyContentHandle FromStringAndStdIcon(
        const NyString& text, NyStdIcon icon, NyImagePlacement placement = NyImagePlacement::Left);
    static NyContentHandle FromStringAndStdBitmap(
        const NyString& text, NyStdBitmap bitmap, NyImagePlacement placement = NyImagePlacement::Left);
    static NyContentHandle FromStringAndBitmap(
        const NyString& text, const NyBitmap* bitmap, NyImagePlacement placement = NyImagePlacement::Left);
    static NyContentHandle FromTextAndImage(const NyString& text, const NyAlphaMask* mask, NyStdColor color,
        NyImagePlacement placement = NyImagePlacement::Left);
    static NyContentHandle FromSTML(std::shared_ptr<const NySTML> document);
    // Of the text flags only SingleLine counts. Throws for malformed markup.
    static NyContentHandle FromSTMLText(const NyString& markup, int textFlags = 0);

    const NyContentData& operator*() const { return *data; }
    const NyContentData* operator->() const { return data.get(); }
    // For changing it: from here on this handle has a content of its own.
    NyContentData& Edit();
    void LoadFromXml(const NyXmlItem& item) { Edit().LoadFromXml(item); }

private:
    std::shared_ptr<NyContentData> data;
};

// The text of a value on one line: as it is, at a place between 0 and 1, and at one of its steps.
NyContentHandle GetContent(const NyValue& value);
NyContentHandle GetContentAt(const NyValue& value, double place);
NyContentHandle GetContentOfStep(const NyValue& value, int index);
