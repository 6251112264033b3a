#pragma once

#include "io/streams/NyMemoryStream.h"
#include "io/xml/NyXmlItem.h"

// What the user copies and pastes, within the library and between programs. For the GUI thread, while there
// is a window manager. All throw when they fail, as reading does when there is nothing of the format.

// Programs know a format by its name.
struct NyClipboardFormat {
    std::string name;
};
NyClipboardFormat RegisterClipboardFormatName(const NyString& name);

// Each replaces all that was there, even with an empty text. Only data of no bytes change nothing.
void CopyDataToClipboard(const NyClipboardFormat& format, const NySharedMemory& data);
void CopyStreamToClipboard(const NyClipboardFormat& format, const NyMemoryStream& stream);
void CopyTextToClipboard(const NyString& text);
void CopyToClipboard(const NyClipboardFormat& format, const NyXmlItem& document);

NySharedMemory GetClipboardContent(const NyClipboardFormat& format);
NyString GetClipboardText();
// Each replaces the content of the stream or the document.
void PasteClipboardToStream(const NyClipboardFormat& format, NyMemoryStream& stream);
NyXmlItem::Extent PasteFromClipboard(const NyClipboardFormat& format, NyXmlItem& document);
