/*
 * Loads and saves whole documents and compares trees, written text or error messages with what is
 * expected. Load and Written go through memory streams, so one test can feed what it writes
 * straight back into the reader. XmlFileTest saves to a real file and uses child processes to make
 * a save fail or die midway, then checks which content is left. The payload tests cover bytes and
 * documents kept inside an item's text, plain or compressed.
 */
#include "io/streams/NyMemoryStream.h"
#include "io/xml/NyMLParser.h"
#include "tests/io/xml/XmlOutline.h"
#include "tests/support/TemporaryFolder.h"

#include <csignal>
#include <filesystem>
#include <set>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

// What loading a document gives: its tree, an error, or "nothing".
std::string Load(std::string_view document)
{
    NyMemoryStream stream;
    stream.AttachConstant(document.data(), document.size());
    NyXmlItem root;
    std::string result;
    // A document without content makes root.Load return false, which is told apart from an error
    // by the word "nothing".
    const std::string error = ErrorOf([&] { result = root.Load(stream) ? Outline(root) : "nothing"; });
    return error == "no error" ? result : error;
}

std::string Written(const NyXmlItem& root, NyXmlLayout layout, const NyString& encoding = "utf-8")
{
    NyMemoryStream stream;
    root.WriteDocument(stream, layout, encoding);
    const auto content = stream.GetContent();
    return {content.begin(), content.end()};
}

} // namespace

TEST(NyMLParser, ReportsTagsAndTextsUntilItIsStopped)
{
    // Both handlers return true to stop the parser. Parse still returns true then, so a stop does
    // not count as a failure.
    struct Recorder : NyMLParser {
        bool OnElement(const NyString& name, NyXmlAttributes& attributes, bool isClosing) override
        {
            report += (isClosing ? "</" : "<") + name.ToUTF8String();
            for (int i = 0; i < attributes.Count(); ++i)
                report += " " + attributes.Value(i).ToUTF8String();
            report += ">";
            return name == "end";
        }
        bool OnText(const NyString& text) override
        {
            report += "'" + text.ToUTF8String() + "'";
            return text == "stop";
        }
        std::string report;
    };
    const struct {
        std::string_view markup;
        std::string_view report;
    } cases[] = {
        {"a  <b c='1\n2'>x</b>\n<i/>y ", "'a '<b 1\n2>'x'</b>' '<i></i>'y '"},
        {"<b>stop<i>", "<b>'stop'"},
        {"<end/><i>", "<end>"},
    };
    // In the first case a run of white space comes out as one space, even the line feed between
    // two tags, while the line feed inside the attribute value is kept. An element closed in
    // itself is reported as an opening and a closing tag.
    for (const auto& [markup, report] : cases) {
        NyTextSource source(markup);
        Recorder recorder;
        EXPECT_TRUE(recorder.Parse(source));
        EXPECT_EQ(recorder.report, report);
    }
}

TEST(XmlDocument, LoadsWhatIsMarkup)
{
    // Entities are decoded once, so &amp;lt; becomes the text &lt; and no bracket. Unknown ones
    // and those without a semicolon stay as written. Text before and after a child is joined into
    // one with a single space. In CDATA entities stay untouched, but white space is still folded.
    // Raw line breaks inside an attribute value are dropped, as are zeros.
    const struct {
        std::string_view document;
        std::string_view tree;
    } cases[] = {
        {"<root B=\"2\" c=3 a=\"1\"/>", "root a=1 B=2 c=3"},
        {"<r>  hello   <b/>  world </r>", "r 'hello world'[b]"},
        {"<r>1 &lt; 2 &amp;&amp; 3 &GT; 2&#10;x</r>", "r '1 < 2 && 3 > 2\nx'"},
        {"<r>&amp;lt; &lt &amp &#101; &nbsp; & </r>", "r '&lt; &lt &amp &#101; &nbsp; &'"},
        {"<r a=\"&quot;&apos;\" b=&lt; />", "r a=\"' b=<"},
        {"<r><! [CDATA[ x   &lt; < y ]]><![IGNORE[z]]><!-- <no> -- > --></r>", "r 'x &lt; < y'"},
        {"<?xml version=\"1.0\" encoding=\"UTF-8\" ?>\r\n<!DOCTYPE r>\r\n<R\r\n "
         "a\r\n=\"1\r\n2\">\r\n</r\r\n>",
            "R a=12"},
        {"<?xml version='1.0' encoding='utf-8'?><r a='1 \"2\"' b = 'x'/>", "r a=1 \"2\" b=x"},
        {"<r a=\"1\" A=\"2\"/>", "r A=2 a=1"},
        {"<r><a>open", "r[a 'open']"},
        {"<r/><second", "r"},
        {" \xEF\xBB\xBF<r a=\"\xC3\xA9\xF0\x9F\x98\x80\"/>", "r a=\xC3\xA9\xF0\x9F\x98\x80"},
        {"<?xml version=\"1.0\" encoding=\"windows-1251\"?><r a=\"\xCF\"/>", "r a=\xD0\x9F"},
        {std::string_view("\xFF\xFE<\0r\0/\0>\0", 10), "r"},
        {std::string_view("<r\0a=\"1\0002\"/>", 13), "r a=12"},
        {"", "nothing"},
        {" \n ", "nothing"},
    };
    // Loading ends with the root element, so the broken "<second" after it does no harm, and
    // elements still open at the end are accepted. Two attributes that differ just in case stay
    // side by side here, while SetAttribute would replace the first.
    for (const auto& [document, tree] : cases)
        EXPECT_EQ(Load(document), tree) << document;
}

TEST(XmlDocument, SaysWhatIsWrong)
{
    // The second case is no error: white space may stand between the slash and the bracket, and
    // the text after the root is ignored. Text before the root is refused.
    const struct {
        std::string_view document;
        std::string_view error;
    } cases[] = {
        {"< ", "Invalid file contents. No element name found."},
        {"<a / >x", "a"},
        {"<a /b>", "Invalid file contents. Invalid element finishing sequence."},
        {"<a \"b\">", "Invalid file contents. Special character found where attribute expected."},
        {"<a b>", "Invalid file contents. Invalid character found where attribute expected."},
        {"<a b=\"1\"", "Invalid file contents. Invalid character found where attribute expected."},
        {"<?xml ? <a/>", "Invalid file contents. Invalid special element sequence."},
        {"<a></a", "Invalid file contents. Invalid closing element syntax."},
        {"<a></b>", "Invalid file contents. Invalid closing element name."},
        {"</a>", "Invalid file contents. Invalid closing element name."},
        {"<a b=\"1", "Invalid file contents. No ending delimiter found."},
        {"<a><!-- x", "Invalid file contents. No ending delimiter found."},
        {"<a\xC0\xBC/>", "Invalid file contents. Invalid name."}, // a '<' in two bytes
        {"<a \xC3=1/>", "Invalid file contents. Invalid name."},
        {"x<a/>", "Text outside of any element."},
        {"<?xml version=\"1.0\"?>", "The XML does not contain any elements."},
        {"<?xml encoding=\"klingon\"?><a/>", "No codec found for encoding klingon."},
    };
    for (const auto& [document, error] : cases)
        EXPECT_EQ(Load(document), error) << document;
}

TEST(XmlDocument, HostileDocumentsCostNoMoreThanTheirSize)
{
    std::string nested;
    std::string manyAttributes = "<a";
    // Counting down delivers the attributes far from their sorted order, which would make a reader
    // that inserts them one at a time shift the rest again and again. The 100000 open elements
    // would exhaust the stack of a reader or destructor that calls itself per level without a
    // limit.
    for (int i = 100000; i > 0; --i) {
        nested += "<a>";
        manyAttributes += " x" + std::to_string(i) + "=1";
    }
    EXPECT_EQ(Load(nested), "Invalid file contents. Elements are nested too deep.");
    // Names are sorted as text, so x10 follows x1 directly.
    EXPECT_EQ(Load(manyAttributes + "/>").substr(0, 14), "a x1=1 x10=1 x");
}

TEST(XmlDocument, HasTwoLayouts)
{
    NyXmlItem root("root");
    root.SetAttribute("b", 2);
    root.SetAttribute("a", "x<\"&'\n>\ty");
    root.AddSubItem("e");
    root.AddSubItem("t").text = "one two";
    // In the indented layout this text breaks before "next". The first line then has 61
    // characters, which are 67 bytes in UTF-8 because each of the six Cyrillic letters takes two.
    root.AddSubItem("long").text = u"Привет7890 1234567890 1234567890 1234567890 1234567890 123456 next line";
    root.children[1]->AddSubItem("u");

    const std::string start = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n"
                              "<root a=\"x&lt;&quot;&amp;&apos;&#10;&gt;\ty\" b=\"2\">";
    // Line feeds in an attribute value are written as &#10;, since a raw one would be lost on
    // loading. A tab is written as it is.
    EXPECT_EQ(Written(root, NyXmlLayout::Indented),
        start
            + "\n\t<e/>\n\t<t>\n\t\tone two\n\t\t<u/>\n\t</t>\n\t<long>\n"
              "\t\tПривет7890 1234567890 1234567890 1234567890 1234567890 123456\n\t\tnext line\n\t</long>\n"
              "</root>\n");
    // The compact layout does no wrapping or indenting, and "u" stands directly behind the text of
    // its parent.
    EXPECT_EQ(Written(root, NyXmlLayout::Compact),
        start
            + "<e/>\n<t>one two<u/></t>\n"
              "<long>Привет7890 1234567890 1234567890 1234567890 1234567890 123456 next "
              "line</long>\n</root>\n");

    root.children[1]->AddSubItem("");
    EXPECT_EQ(ErrorOf([&] { Written(root, NyXmlLayout::Compact); }), "XML entity cannot have empty name.");
}

TEST(XmlDocument, ReadsBackWhatItWrites)
{
    NyXmlItem root("Root");
    NyXmlItem* item = &root;
    for (int depth = 0; depth < 40; ++depth)
        item = &item->AddSubItem(FormatText("level{0}", depth));
    item->SetAttribute("text", NyString(u"  \"a\" <&> 'ä' Привет \U0001F600\n\n "));
    item->text = NyString(u"ü & \n <i>");
    // Long enough for several blocks of the writer, and with every choice of attributes.
    for (int i = 0; i < 4096; ++i) {
        NyXmlItem& choice = root.AddSubItem("i");
        for (int bit = 0; bit < 12; ++bit) {
            // Each of the 4096 numbers stands for one set of twelve attributes: 5 is binary 101
            // and gives a0=5 and a2=5, while 0 gives an item without attributes.
            if (i >> bit & 1)
                choice.SetAttribute(FormatText("a{0}", bit), i);
        }
    }

    // Both layouts are read back in both encodings, so white space added for indentation must not
    // show up as text.
    for (const NyXmlLayout layout : {NyXmlLayout::Indented, NyXmlLayout::Compact}) {
        for (const char* encoding : {"utf-8", "UTF-16"})
            EXPECT_EQ(Load(Written(root, layout, NyString::FromConstant(encoding))), Outline(root));
    }
}

TEST(XmlDocument, WhatWasReadTogetherLivesApart)
{
    const std::string_view document = "<r><a y='1' x='2'/><a y='3' x='4'/><a y='5' x='6'/></r>";
    NyMemoryStream stream;
    stream.AttachConstant(document.data(), document.size());
    auto root = std::make_unique<NyXmlItem>();
    root->Load(stream);
    // Items that came from one document are changed one at a time. The others must keep their
    // attributes even if loading gave them common storage.
    root->children[0]->DeleteAttribute("x");
    root->children[1]->SetAttribute("w", 0);
    EXPECT_EQ(Outline(*root), "r[a y=1][a w=0 x=4 y=3][a x=6 y=5]");
    // Take hands over the third item, which must remain usable after the rest of the tree is
    // destroyed.
    const std::unique_ptr<NyXmlItem> kept = root->children.Take(2);
    root.reset();
    EXPECT_EQ(Outline(*kept), "a x=6 y=5");
}

TEST(XmlDocument, CompressedAndPlainLoadFromWhereTheStreamStands)
{
    NyXmlItem root("state");
    root.SetAttribute("a", 1);
    for (const bool isCompressed : {true, false}) {
        NyMemoryStream stream;
        stream.WriteText("before");
        if (isCompressed)
            root.SaveCompressed(stream);
        else
            root.WriteDocument(stream, NyXmlLayout::Indented);
        // "before" takes six bytes, so the document begins at position 6. LoadCompressed has to
        // start there, accept the plain form as well, and replace the "old" child.
        stream.Seek(6);
        NyXmlItem loaded;
        loaded.AddSubItem("old");
        loaded.LoadCompressed(stream);
        EXPECT_EQ(Outline(loaded), "state a=1");
    }
}

class XmlFileTest : public testing::Test {
protected:
    void SetUp() override
    {
        std::filesystem::create_directory(folder);
        for (int i = 0; i < 5000; ++i)
            large.AddSubItem("value").SetAttribute("n", i);
    }
    void TearDown() override { std::filesystem::remove_all(folder); }

    void Save(const NyXmlItem& root) const { root.SaveToFile(name, NyXmlLayout::Indented); }
    std::string Loaded() const
    {
        NyXmlItem root;
        root.LoadFromFile(name);
        return Outline(root);
    }

    // The process number keeps test processes that run at the same time apart. The name below is
    // built from this member, so the folder must stay declared first. A forked child inherits both
    // values and therefore saves to the same file as its parent.
    const std::filesystem::path folder = testing::TempDir() + "xml" + std::to_string(getpid());
    const NyString name = NyString::FromUTF8((folder / "settings.xml").native());
    NyXmlItem small{"small"};
    NyXmlItem large{"large"};
};

TEST_F(XmlFileTest, FailedSaveKeepsTheOldFile)
{
    Save(small);
    // The nameless item stands behind 5000 good ones, so the save fails late, when nearly
    // everything has been turned into text.
    large.AddSubItem("");
    EXPECT_EQ(ErrorOf([&] { Save(large); }), "XML entity cannot have empty name.");
    EXPECT_EQ(Loaded(), "small");

    // A process that may only write short files meets the same error as one with a full disk.
    large.children.Last()->Delete();
    // The size limit holds for a whole process, so it is set in a child and leaves the test runner
    // alone.
    const pid_t child = fork();
    if (child == 0) {
        const rlimit limit = {10000, 10000};
        // Crossing the limit would otherwise kill the child by signal. Ignored, it makes the write
        // fail with an error that can be reported.
        signal(SIGXFSZ, SIG_IGN);
        const bool isLimited = setrlimit(RLIMIT_FSIZE, &limit) == 0;
        // The large tree needs far more than 10000 bytes: 5000 lines of at least 16 bytes. _exit
        // skips the clean-up of the test runner, which must run in the parent alone.
        _exit(isLimited && ErrorOf([&] { Save(large); }).starts_with("Error writing to file") ? 0 : 1);
    }
    // If fork or waitpid fails, the -1 remains and the check below reports it.
    int status = -1;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(Loaded(), "small");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 1) << "something is left over";
}

TEST_F(XmlFileTest, KilledSaveLeavesOneWholeFile)
{
    Save(small);
    const std::set<std::string> whole = {Outline(small), Outline(large)};
    for (int attempt = 0; attempt < 40; ++attempt) {
        const pid_t child = fork();
        if (child == 0) {
            for (;;) {
                Save(large);
                Save(small);
            }
        }
        // The delays run from 0 to 19.5 milliseconds in steps of half a millisecond, so the kill
        // falls at different moments of a save.
        usleep(static_cast<useconds_t>(500 * attempt));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        // The file may hold either tree, depending on the last save that finished, but not a part
        // of one or nothing. The save at the beginning makes sure that there is a file even if the
        // first child dies at once.
        EXPECT_TRUE(whole.contains(Loaded()));
    }
}

TEST_F(XmlFileTest, OnlyAMissingFileCountsAsEmpty)
{
    EXPECT_EQ(large.LoadToChange(name), "");
    EXPECT_TRUE(large.children.IsEmpty());
    // A link to itself stands for a disk that fails for a moment.
    std::filesystem::create_symlink("settings.xml", folder / "settings.xml");
    // Opening such a link fails although its name exists. Treating that as an empty file would let
    // a later save replace content that was just out of reach.
    EXPECT_THROW(large.LoadToChange(name), NyException);
}

TEST(XmlPayload, KeepsBytesInTheText)
{
    const std::uint8_t bytes[] = {0x00, 0x7F, 0xFF};
    NyXmlItem item("item");
    item.SetBinaryContent(bytes, sizeof bytes, NyPayload::Plain);
    EXPECT_EQ(Outline(item), "item '007FFF'");

    std::uint8_t block[4] = {1, 1, 1, 1};
    // Five digits make two whole bytes, 00 and 7F. The odd last digit is ignored, and the rest of
    // the block keeps its ones.
    item.text = "007fF";
    item.GetBinaryContent(block, sizeof block, NyPayload::Plain);
    EXPECT_EQ(std::string(block, block + 4), std::string("\0\x7F\1\1", 4));
    item.text = "0G";
    EXPECT_EQ(ErrorOf([&] { item.GetBinaryContent(block, sizeof block, NyPayload::Plain); }),
        "Invalid character to be converted to a number.");

    item.SetBinaryContent(bytes, sizeof bytes, NyPayload::Compressed);
    item.GetBinaryContent(block, 3, NyPayload::Compressed);
    EXPECT_TRUE(std::equal(bytes, bytes + 3, block));
    // Asking for four bytes where three were stored is an error in the compressed form, whereas
    // the plain form above accepts too few.
    EXPECT_EQ(ErrorOf([&] { item.GetBinaryContent(block, 4, NyPayload::Compressed); }),
        "Value doesn't have correct format.");
    item.SetBinaryContent(nullptr, 0, NyPayload::Compressed);
    NyMemoryStream target;
    target.WriteText("0123456789");
    item.GetBinaryContent(target, NyPayload::Compressed);
    EXPECT_EQ(target.GetSize(), 10);
    item.text = "414243";
    // The three decoded bytes go in at position 10 and the position returns to where they begin,
    // so the target can be read right away.
    item.GetBinaryContent(target, NyPayload::Plain);
    EXPECT_EQ(target.GetPosition(), 10);
    EXPECT_EQ(target.GetSize(), 13);
}

TEST(XmlPayload, HoldsADocument)
{
    NyXmlItem source("settings");
    source.AddSubItem("a").text = "text";
    for (const NyPayload form : {NyPayload::Plain, NyPayload::Compressed}) {
        NyXmlItem item("DefaultSettings");
        item.StoreXmlContent(source, form);
        NyXmlItem target;
        // The target takes the name "settings" of the stored document, not that of the item
        // holding it.
        item.LoadXmlContent(target, form);
        EXPECT_EQ(Outline(target), Outline(source));
    }
}

TEST(XmlDocument, EveryFileNameSurvivesInItsStoredForm)
{
    const TemporaryFolder folder;
    // The names hold a byte that is not valid UTF-8, a line feed, and text that already looks like
    // a stored or escaped form. "%41" must come back as these three characters and not as "A".
    for (const char* bytes :
        {"/m/caf\xE9\\1 %41.wav", "/m/two\nlines", "file://%41", "/m/caf\xC3\xA9 100%.wav"}) {
        NyXmlItem item("sample");
        item.SetAttribute("path", ToStoredPath(FromSystemPath(bytes)));
        item.SaveToFile(folder.Path("state.xml"), NyXmlLayout::Compact);
        item.LoadFromFile(folder.Path("state.xml"));
        EXPECT_EQ(ToSystemPath(FromStoredPath(item.GetRequiredAttribute("path"))), bytes);
    }
    // An ordinary name is stored unchanged, even with a percent sign in it.
    EXPECT_EQ(ToStoredPath(u"/m/caf\xE9 100%.wav"), u"/m/caf\xE9 100%.wav");
}
