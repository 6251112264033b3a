/*
 * Moves bytes, text and XML documents between the program and the system clipboard. A document is
 * written to a stream, whose shared buffer ends in Put; reading goes back the same way from Find
 * and Get. Put and Find each open the clipboard anew through the desktop of the window manager.
 */
#include "gui/Clipboard.h"

#include "gui/windows/NyWindows.h"
#include "platform/window/NyClipboard.h"
#include "platform/window/NyDesktop.h"

#include <cerrno>

namespace {

[[noreturn]] void Fail(const char* message, int systemError)
{
    // The code is kept first, because WithSystemText is given only the message.
    KeepSystemError(systemError);
    throw NyException::WithSystemText(NyString::FromConstant(message));
}

NyClipboard Open(const char* failure)
{
    NyWindows* const windows = NyWindows::Find();
    if (!windows || !windows->GetSystem().GetDesktop().Connect())
        Fail(failure, ENOTCONN);
    return NyClipboard(windows->GetSystem().GetDesktop());
}

void Put(const std::string& format, std::string bytes)
{
    if (!Open("Error opening system clipboard.").Put(format, std::move(bytes)))
        Fail("Error accessing clipboard.", EBUSY);
}

// Absence comes back as an empty optional, so that GetClipboardText can try a second format. Get
// turns it into ENODATA for callers that have no other choice.
std::optional<std::string> Find(const std::string& format)
{
    try {
        return Open("Error accessing clipboard.").Get(format);
    } catch (const std::bad_alloc&) {
        Fail("System memory error occured.", ENOMEM);
    }
}

std::string Get(const std::string& format)
{
    std::optional<std::string> bytes = Find(format);
    if (!bytes)
        Fail("No data present in clipboard.", ENODATA);
    return std::move(*bytes);
}

} // namespace

NyClipboardFormat RegisterClipboardFormatName(const NyString& name)
{
    return {name.ToUTF8String()};
}

void CopyDataToClipboard(const NyClipboardFormat& format, const NySharedMemory& data)
{
    if (data.Size() > 0)
        Put(format.name, std::string(data.Text()));
}

void CopyStreamToClipboard(const NyClipboardFormat& format, const NyMemoryStream& stream)
{
    CopyDataToClipboard(format, stream.GetSharedBuffer());
}

void CopyTextToClipboard(const NyString& text)
{
    Put(NyClipboard::Text, text.ToUTF8String());
}

void CopyToClipboard(const NyClipboardFormat& format, const NyXmlItem& document)
{
    NyMemoryStream stream;
    document.WriteDocument(stream, NyXmlLayout::Indented);
    CopyStreamToClipboard(format, stream);
}

NySharedMemory GetClipboardContent(const NyClipboardFormat& format)
{
    const std::string bytes = Get(format.name);
    return {bytes.data(), bytes.size()};
}

// A text ends at its first zero.
NyString GetClipboardText()
{
    if (const std::optional<std::string> text = Find(NyClipboard::Text))
        return NyString::FromUTF8(text->c_str());
    const std::string bytes = Get(NyClipboard::Latin1Text);
    std::u16string text;
    // A Latin-1 byte equals its Unicode code point, so 0xE9 becomes U+00E9. The unsigned type
    // matters: a signed char would be sign-extended and give 0xFFE9.
    for (const unsigned char byte : bytes)
        text += byte;
    return NyString(text.c_str());
}

void PasteClipboardToStream(const NyClipboardFormat& format, NyMemoryStream& stream)
{
    stream.SetShared(GetClipboardContent(format));
}

NyXmlItem::Extent PasteFromClipboard(const NyClipboardFormat& format, NyXmlItem& document)
{
    NyMemoryStream stream;
    PasteClipboardToStream(format, stream);
    return document.Load(stream);
}
