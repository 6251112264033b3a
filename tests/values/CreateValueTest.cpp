/*
 * Checks how CreateValue turns an XML definition into a value, and how ParseAlignment reads a list
 * of sides. The tests go through tables: each row names a type, perhaps some attributes, and the
 * texts that the value must show. The first table covers the types without further attributes, the
 * second what the attributes change. Texts are compared instead of numbers, so units and formats
 * are checked along with the ranges.
 */
#include "values/CreateValue.h"

#include "core/NyException.h"
#include "io/xml/NyXmlItem.h"
#include "tests/support/NyStringPrinter.h"
#include "values/StandardEnumerations.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

// Passes on the null pointer that CreateValue returns for an unknown type, so callers must check
// before they use the value.
std::unique_ptr<NyValue> Create(const NyString& type, const NyStringPairList& attributes = {})
{
    NyXmlItem definition("value");
    definition.SetAttribute("type", type);
    for (const auto& [name, value] : attributes)
        definition.SetAttribute(name, value);
    return CreateValue(definition);
}

} // namespace

TEST(CreateValue, EachTypeStartsOutComplete)
{
    // The mixed spellings "Int32" and "DOUBLE" show that case does not matter. The start need not
    // be the lower end: "panorama" starts in the middle, "volume" and "timems" at the top.
    const struct {
        NyString type;
        NyString text;     // at the start
        NyString lastText; // of the range
    } cases[] = {
        {"int", "0", "100"},
        {"Int32", "0", "100"},
        {"int64", "0", "100"},
        {"int16", "0", "100"},
        {"float", "0.0000", "100.0000"},
        {"DOUBLE", "0.0000", "100.0000"},
        {"stepdouble", "0.0000", "100.0000"},
        {"percents", "0.00%", "100.0%"},
        {"signalgeneratorshape", "Sine", "Mess"},
        {"frequency", "1000 Hz", "20.0 kHz"},
        {"frequencylog", "100 Hz", "20.0 kHz"},
        {"frequencylinear", "1000 Hz", "20.0 kHz"},
        {"volume", "0.00 dB", "0.00 dB"},
        {"panorama", "center", "100% right"},
        {"pitch", "+1.00", "+4.00"},
        {"timems", "1000 ms", "1000 ms"},
        {"stdicon", "left", "phone"},
        {"stdbitmap", "yes", "exclamation"},
        {"stdcursor", "arrow", "hollow"},
        {"stdfont", "normal", "large4"},
        {"stdcolor", "text", "blue"},
        {"horizontalobjectlayout", "Left", "Right"},
        {"verticalobjectlayout", "Top", "Bottom"},
        {"language", "Default", "Nynorsk"},
        {"country", "Default", "Zimbabwe"},
        {"threadpriority", "Idle", "Critical"},
        {"controltype", "empty", "menubar"},
        {"captiontype", "none", "large"},
        {"modalvalue", "none", "no"},
        {"checkboxstate", "off", "grayed"},
    };
    for (const auto& [type, text, lastText] : cases) {
        const auto value = Create(type);
        // Ends the test here, since the lines below would use a null pointer.
        ASSERT_TRUE(value) << type.ToUTF8String();
        EXPECT_EQ(value->GetText(), text) << type.ToUTF8String();
        EXPECT_EQ(value->GetTextAt(1), lastText) << type.ToUTF8String();
        // Moves the value away first, so that SetDefault has something to undo. For "volume" and
        // "timems" this is no move, as they start at the top.
        value->SetNormalised(1);
        value->SetDefault();
        EXPECT_EQ(value->GetText(), text) << "the start is the default";
    }
    // An unknown type gives null, but a definition without a type throws.
    EXPECT_FALSE(Create("colour"));
    EXPECT_THROW(CreateValue(NyXmlItem("value")), NyException);
}

TEST(CreateValue, TheDefinitionChangesWhatItMentions)
{
    // A value without a default becomes the default too: "percents" with 0.5 returns to 50.0%.
    // With both given they stay apart, as for "int" with 7 and -5. A step of 0 is ignored and 0.1
    // is kept. An unknown name such as "?" selects the first entry but leaves the given default
    // alone.
    const struct {
        NyString type;
        NyStringPairList attributes;
        NyString text;
        NyString defaultText;
        NyString nextText; // one step above the default
    } cases[] = {
        {"double", {{"max", "10"}}, "0.0000", "0.0000", "0.1000"},
        {"double", {{"inc", "5"}, {"format", "{0;.1} dB"}}, "0.0 dB", "0.0 dB", "5.0 dB"},
        {"int", {{"min", "-5"}, {"default", "-5"}, {"value", "7"}}, "7", "-5", "-4"},
        {"percents", {{"value", "0.5"}}, "50.0%", "50.0%", "50.1%"},
        {"stepdouble", {{"step", "0.5"}}, "0.0000", "0.0000", "0.5000"},
        {"stepdouble", {{"step", "0"}}, "0.0000", "0.0000", "0.1000"},
        {"frequency", {{"min", "-1"}, {"value", "100"}}, "100 Hz", "100 Hz", "101 Hz"},
        {"timems", {{"value", "0.5"}}, "500 ms", "500 ms", "501 ms"},
        {"panorama", {}, "center", "center", "1% right"},
        {"stdcursor", {{"value", "CROSS"}}, "cross", "cross", "ibeam"},
        {"stdcursor", {{"default", "wait"}, {"value", "?"}}, "arrow", "wait", "cross"},
    };
    for (const auto& c : cases) {
        const auto value = Create(c.type, c.attributes);
        EXPECT_EQ(value->GetText(), c.text);
        value->SetDefault();
        EXPECT_EQ(value->GetText(), c.defaultText);
        // Counts from the default and not from the value: the "int" row goes from -5 to -4,
        // although it started at 7.
        value->Step(1, 0);
        EXPECT_EQ(value->GetText(), c.nextText);
    }
    EXPECT_EQ(Create("int", {{"id", "Volume"}})->key, "Volume");
    EXPECT_EQ(Create("int", {{"max", "10"}})->GetTextAt(1), "10");
    EXPECT_EQ(Create("frequency", {{"max", "0"}})->GetTextAt(0), "20.0 Hz") << "no logarithm: range kept";
}

TEST(StandardEnumerations, AlignmentsAddUpFromTheirSides)
{
    // The sums 5 (0101) and 10 (1010) share no bit, so the sides can be combined without getting
    // in each other's way.
    EXPECT_EQ(static_cast<int>(ParseAlignment("left,top")), 5);
    EXPECT_EQ(static_cast<int>(ParseAlignment("Right,Bottom")), 10);
    EXPECT_EQ(ParseAlignment(""), NyAlignment::Center);
    // The space belongs to the name, and " top" is not known.
    EXPECT_THROW(ParseAlignment("left, top"), NyException);
}
