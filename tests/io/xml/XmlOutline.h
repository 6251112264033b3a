/*
 * Turns trees and exceptions into plain strings that tests can compare in a single check.
 */
#pragma once

#include "io/xml/NyXmlItem.h"

#include <gtest/gtest.h>

#include <string>

// A tree in one line: name, attributes, 'text', [children].
inline std::string Outline(const NyXmlItem& item)
{
    std::string line = item.name.ToUTF8String();
    for (int i = 0; i < item.attributes.Count(); ++i)
        line += " " + item.attributes.Name(i).ToUTF8String() + "=" + item.attributes.Value(i).ToUTF8String();
    if (!item.text.IsEmpty())
        line += " '" + item.text.ToUTF8String() + "'";
    for (const auto& child : item.children) {
        // Checks on the way that each child points back to its parent, so comparing outlines also
        // tests the links.
        EXPECT_EQ(child->parent, &item);
        line += "[" + Outline(*child) + "]";
    }
    return line;
}

// A returned "no error" means that the operation ran through. Exceptions of other types are not
// caught.
template <class Operation>
std::string ErrorOf(Operation operation)
{
    try {
        operation();
    } catch (const NyException& exception) {
        return exception.message.ToUTF8String();
    }
    return "no error";
}
