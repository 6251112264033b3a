/*
 * Changes a loaded skin for a test: EditSkin parses a short document, Overlay merges it into the
 * skin's directory item by item, and the style then loads itself again from the result.
 */
#pragma once

#include "tests/support/NyStringPrinter.h"
#include "tests/support/Skin.h"

#include <string>

inline std::unique_ptr<NyXmlItem> ParseXml(std::string_view text)
{
    NyMemoryStream stream;
    stream.AttachConstant(text.data(), text.size());
    auto item = std::make_unique<NyXmlItem>();
    item->Load(stream);
    return item;
}

// Lays the attributes and children of a document over those of the same names.
inline void Overlay(NyXmlItem& target, const NyXmlItem& changes)
{
    for (int i = 0; i < changes.attributes.Count(); ++i)
        target.SetAttribute(changes.attributes.Name(i), changes.attributes.Value(i));
    for (const auto& child : changes.children)
        Overlay(target.GetOrAddSubItem(child->name), *child);
}

inline void EditSkin(NyBaseStyle& style, std::string_view changes)
{
    // Overlay does not compare the names of the roots, so the changes may call theirs anything.
    Overlay(style.GetResources().directory, *ParseXml(changes));
    style.Load(style.GetWindows());
}
