#pragma once

#include <string>
#include <string_view>

// The only references that are written and understood. Any other one stays in the text as it is.
struct XmlEntity {
    char character;
    std::string_view reference;
};
inline constexpr XmlEntity XmlEntities[] = {
    {'&', "&amp;"},
    {'<', "&lt;"},
    {'>', "&gt;"},
    {'\'', "&apos;"},
    {'"', "&quot;"},
    {'\n', "&#10;"},
};

// Puts the characters in the place of their references.
void DecodeXmlEntities(std::string& text);
