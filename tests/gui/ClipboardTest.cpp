/*
 * Checks text and document transfer through a clipboard map that the tests fill and read by format
 * name, including what happens when the wanted format is absent.
 */
#include "gui/Clipboard.h"

#include "tests/support/GuiTest.h"

using ClipboardTest = GuiTest;

TEST_F(ClipboardTest, TextsAreUTF8AndOlderOnesAreReadToo)
{
    CopyTextToClipboard(u"caf\u00E9");
    EXPECT_EQ(display.clipboard["UTF8_STRING"], "caf\xC3\xA9");
    // The explicit length of 9 carries the zero byte and "rest" into the entry, so the second read
    // shows that older text ends at the zero.
    display.clipboard["STRING"] = std::string("old\xE9\0rest", 9);
    EXPECT_EQ(GetClipboardText(), NyString(u"caf\u00E9"));
    display.clipboard.erase("UTF8_STRING");
    EXPECT_EQ(GetClipboardText(), NyString(u"old\u00E9"));
}

TEST_F(ClipboardTest, ADocumentComesBackInItsOwnFormatOnly)
{
    const NyClipboardFormat format = RegisterClipboardFormatName("Settings");
    NyXmlItem copied("settings");
    copied.AddSubItem("track").SetAttribute("name", NyString(u"B\u00E4ss"));
    CopyToClipboard(format, copied);
    // An empty stream must not replace the document just copied, or the paste below would fail.
    CopyStreamToClipboard(format, NyMemoryStream()); // leaves it as it is

    NyXmlItem pasted;
    EXPECT_THROW(GetClipboardText(), NyException);
    EXPECT_EQ(PasteFromClipboard(format, pasted), NyXmlItem::WholeDocument);
    try {
        PasteFromClipboard(RegisterClipboardFormatName("Color"), pasted);
        ADD_FAILURE();
    } catch (const NyException& failure) {
        EXPECT_TRUE(failure.message.ToUTF8String().starts_with("No data present in clipboard. "));
    }
    EXPECT_TRUE(pasted.HasSameContent(copied));
}
