/*
 * Decodes in place: a reference is longer than its character, so the write position never passes
 * the read position.
 */
#include "io/xml/XmlEntities.h"

#include "core/text/ASCII.h"

#include <algorithm>

namespace {

// Null when the text begins with none.
const XmlEntity* EntityAt(std::string_view text)
{
    // Only the document's side is lowered, so &AMP; matches too, while the table must be in lower
    // case.
    const auto isEqual = [](char a, char b) { return a == LowerASCII(b); };
    for (const XmlEntity& entity : XmlEntities) {
        if (std::ranges::equal(entity.reference, text.substr(0, entity.reference.size()), isEqual))
            return &entity;
    }
    return nullptr;
}

} // namespace

void DecodeXmlEntities(std::string& text)
{
    std::size_t end = text.find('&');
    if (end == text.npos)
        return;
    for (std::size_t i = end; i < text.size();) {
        const XmlEntity* entity = text[i] == '&' ? EntityAt(std::string_view(text).substr(i)) : nullptr;
        text[end++] = entity ? entity->character : text[i];
        // The result is not looked at again: &amp;lt; becomes &lt; and stays so.
        i += entity ? entity->reference.size() : 1;
    }
    text.resize(end);
}
