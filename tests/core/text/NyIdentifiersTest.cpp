/*
 * Checks the mapping between identifiers and values in both directions. Enumerations go through
 * ParseIdentifier and GetIdentifier, which answer unknown input with a fallback value or an empty
 * text. ParseRequiredIdentifier works on a plain list and throws when a text is given that is not
 * in it.
 */
#include "core/text/NyIdentifiers.h"

#include "core/NyException.h"
#include "core/threads/NyThread.h"
#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>

TEST(NyIdentifiers, NameTheValuesOfAnEnumeration)
{
    using enum NyThread::Priority;
    // Case is ignored but the whole name must match: "Crit" is no short form of Critical and gives
    // Idle.
    const struct {
        NyString text;
        NyThread::Priority priority;
    } cases[] = {
        {"Critical", Critical}, {"CRITICAL", Critical}, {"Normal", Normal}, {"Crit", Idle}, {"", Idle}};
    for (const auto& [text, priority] : cases)
        EXPECT_EQ(ParseIdentifier<NyThread::Priority>(text), priority) << text.ToUTF8String();
    EXPECT_EQ(GetIdentifier(Highest), "Highest");
    EXPECT_EQ(GetIdentifier(static_cast<NyThread::Priority>(7)), "");
    EXPECT_EQ(GetIdentifier(static_cast<NyThread::Priority>(-1)), "");
}

TEST(NyIdentifiers, ARequiredOneIsRefusedByName)
{
    // The comma is part of a name, so this list has two entries and the result is an index into
    // it.
    constexpr std::string_view sides[]{"left,top", "right,top"};
    EXPECT_EQ(ParseRequiredIdentifier(sides, "Right,Top", 0, "NySide"), 1);
    // An empty text returns the fallback as it is, even though 5 is no index of this list.
    EXPECT_EQ(ParseRequiredIdentifier(sides, "", 5, "NySide"), 5);
    try {
        // The blank after the comma is enough to make the text unknown.
        ParseRequiredIdentifier(sides, "left, top", 0, "NySide");
        FAIL();
    } catch (const NyException& e) {
        EXPECT_EQ(e.message, "Invalid NySide identifier to parse (left, top).");
    }
}
