/*
 * Parses a piece of XML held in memory and hands the finished element to the caller, who then owns
 * it.
 */
#pragma once

#include "io/streams/NyMemoryStream.h"
#include "io/xml/NyXmlItem.h"

// The element that a text describes.
inline std::unique_ptr<NyXmlItem> Described(std::string_view xml)
{
    NyMemoryStream source;
    source.AttachConstant(xml.data(), xml.size());
    auto element = std::make_unique<NyXmlItem>();
    element->Load(source);
    return element;
}
