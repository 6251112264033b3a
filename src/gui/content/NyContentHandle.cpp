/*
 * Makes contents that are shared until they are changed. Copies of a handle point to the same
 * data, and Edit splits off a private copy first if there is another owner. The factories fill a
 * new handle, whose data nobody shares yet, so some write to it directly. Those with text and
 * image first build the image and then add the text through WithText.
 */
#include "gui/content/NyContentHandle.h"

#include "values/NyValue.h"

namespace {

NyContentHandle FromImage(NyContentData::Image image, int imageFlags)
{
    NyContentHandle content;
    content.Edit().image = std::move(image);
    content.Edit().imageFlags = imageFlags;
    return content;
}

// Setting the text leaves the image alone. The text flags stay at the content's default, without
// SingleLine.
NyContentHandle WithText(NyContentHandle content, const NyString& text, NyImagePlacement placement)
{
    content.Edit().SetText(text);
    content.Edit().placement = placement;
    return content;
}

} // namespace

// A new handle gets its own empty content at once, so the operators can dereference the pointer
// without a test.
NyContentHandle::NyContentHandle()
    : data(std::make_shared<NyContentData>())
{
}

// Call this anew for each round of changes instead of keeping the reference. Once the handle has
// been copied, a write through an old reference would show in the copy as well.
NyContentData& NyContentHandle::Edit()
{
    if (data.use_count() > 1)
        data = std::make_shared<NyContentData>(*data);
    return *data;
}

NyContentHandle NyContentHandle::FromString(const NyString& text, int textFlags)
{
    NyContentHandle content;
    content.data->SetText(text);
    content.data->textFlags = textFlags;
    return content;
}

NyContentHandle NyContentHandle::FromStdIcon(NyStdIcon icon, int imageFlags)
{
    return FromImage(icon, imageFlags);
}

NyContentHandle NyContentHandle::FromStdBitmap(NyStdBitmap bitmap, int imageFlags)
{
    return FromImage(bitmap, imageFlags);
}

NyContentHandle NyContentHandle::FromBitmap(const NyBitmap* bitmap, int imageFlags)
{
    return FromImage(bitmap, imageFlags);
}

NyContentHandle NyContentHandle::FromAlphaMask(const NyAlphaMask* mask, NyStdColor color, int imageFlags)
{
    NyContentHandle content = FromImage(mask, imageFlags);
    // The handle from FromImage is the sole owner by now, so no Edit is needed.
    content.data->imageColor = color;
    return content;
}

NyContentHandle NyContentHandle::FromStringAndStdIcon(
    const NyString& text, NyStdIcon icon, NyImagePlacement placement)
{
    return WithText(FromStdIcon(icon), text, placement);
}

NyContentHandle NyContentHandle::FromStringAndStdBitmap(
    const NyString& text, NyStdBitmap bitmap, NyImagePlacement placement)
{
    return WithText(FromStdBitmap(bitmap), text, placement);
}

NyContentHandle NyContentHandle::FromStringAndBitmap(
    const NyString& text, const NyBitmap* bitmap, NyImagePlacement placement)
{
    return WithText(FromBitmap(bitmap), text, placement);
}

NyContentHandle NyContentHandle::FromTextAndImage(
    const NyString& text, const NyAlphaMask* mask, NyStdColor color, NyImagePlacement placement)
{
    return WithText(FromAlphaMask(mask, color), text, placement);
}

NyContentHandle NyContentHandle::FromSTML(std::shared_ptr<const NySTML> document)
{
    NyContentHandle content;
    content.data->SetSTML(std::move(document));
    return content;
}

NyContentHandle NyContentHandle::FromSTMLText(const NyString& markup, int textFlags)
{
    NyContentHandle content;
    // The flags must be there before the markup: SetSTMLText reads SingleLine from them and then
    // resets the content, flags included.
    content.data->textFlags = textFlags;
    content.data->SetSTMLText(markup);
    return content;
}

NyContentHandle GetContent(const NyValue& value)
{
    // The default flags of FromString keep the text on one line.
    return NyContentHandle::FromString(value.GetText());
}

NyContentHandle GetContentAt(const NyValue& value, double place)
{
    return NyContentHandle::FromString(value.GetTextAt(place));
}

NyContentHandle GetContentOfStep(const NyValue& value, int index)
{
    return NyContentHandle::FromString(value.GetTextOfStep(index));
}
