/*
 * Keeps binary data as hexadecimal digits in an element's text, deflated before that if asked.
 * Streams are chained for it: data passes the deflater and then the hexadecimal stream on its way
 * in, and the reverse on its way out. A whole XML document can be nested in one element by the
 * same path.
 */
#include "io/streams/NyHexaStream.h"
#include "io/streams/NyMemoryStream.h"
#include "io/streams/NyZLibStream.h"
#include "io/xml/NyXmlItem.h"

namespace {

// Calls read with a stream of the bytes that the text stands for.
template <class Function>
void ReadPayload(const NyString& text, NyPayload form, Function read)
{
    const std::string characters = text.ToUTF8String();
    NyMemoryStream digits;
    digits.AttachConstant(characters.data(), characters.size());
    NyHexaStream bytes(digits);
    if (form == NyPayload::Plain)
        return read(bytes);
    NyZLibStream inflated(bytes, NyZLibStream::Inflate);
    read(inflated);
}

} // namespace

void NyXmlItem::SetBinaryContent(NyStream& source, NyPayload form)
{
    if (form == NyPayload::Plain) {
        text = source.ReadAllAsHex(true);
        return;
    }
    NyMemoryStream digits;
    NyHexaStream bytes(digits);
    NyZLibStream deflated(bytes, NyZLibStream::Deflate);
    // The whole source is stored, wherever its position was.
    source.Seek(0);
    source.CopyTo(deflated);
    // The deflater holds back output until it is finished, so the digits are complete only after
    // this.
    deflated.Finish();
    text = NyString::FromAnsiBlock(digits.GetSharedBuffer());
}

void NyXmlItem::SetBinaryContent(const void* data, std::size_t size, NyPayload form)
{
    NyMemoryStream source;
    source.AttachConstant(data, size);
    SetBinaryContent(source, form);
}

void NyXmlItem::GetBinaryContent(NyStream& target, NyPayload form) const
{
    const std::int64_t start = target.GetPosition();
    ReadPayload(text, form, [&](NyStream& bytes) { bytes.CopyTo(target); });
    // Back to where the writing began, so that LoadXmlContent can read the document at once.
    target.Seek(start);
}

void NyXmlItem::GetBinaryContent(void* data, std::size_t size, NyPayload form) const
{
    ReadPayload(text, form, [&](NyStream& bytes) {
        // Only the compressed form insists on the full size. A shorter plain value is accepted.
        if (bytes.Read(data, size) < size && form == NyPayload::Compressed)
            throw NyException("Value doesn't have correct format.");
    });
}

void NyXmlItem::StoreXmlContent(const NyXmlItem& source, NyPayload form)
{
    NyMemoryStream document;
    source.WriteDocument(document, NyXmlLayout::Indented);
    SetBinaryContent(document, form);
}

void NyXmlItem::LoadXmlContent(NyXmlItem& target, NyPayload form) const
{
    NyMemoryStream document;
    GetBinaryContent(document, form);
    target.Load(document);
}
