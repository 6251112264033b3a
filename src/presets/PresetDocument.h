#pragma once

#include "io/xml/NyXmlItem.h"

#include <string_view>

// The documents in which presets come: files that users pass around, replies of a server, the state that a
// host has kept, and each compressed preset in them. A few megabytes may stand for more than the machine
// holds, so what is far larger than real presets need is refused before it is built.

// A compressed document, or a plain one as it is. Inflating ends soon after so many bytes, and leaves a part.
std::string InflateDocument(std::string bytes, std::size_t mostBytes);
// The document of one preset, in whichever form that lies in its file. Of one that is too large it is a part.
std::string GetPresetDocument(const NyXmlItem& preset);

// There is room for a thousand envelopes that were drawn by hand.
struct DocumentLimits {
    int tags = 500'000;
    int attributes = 600'000;
};
// False for a part of a document, and for one that is too large. It may throw as well.
bool LoadDocument(std::string_view document, NyXmlItem& root, DocumentLimits most = {});
// The same for presets from a foreign file or a server, with all that lies compressed in them.
bool LoadForeignPresets(std::string_view document, NyXmlItem& root);
