/*
 * Single-byte code pages are compared with the tables of iconv, and text lines are sent through
 * NyTextReader and NyTextWriter in several encodings. The code page test asks a codec for the
 * character of each byte from 0x80 to 0xFF and, where there is one, encodes it back. The line
 * tests keep text and expected bytes side by side, then feed the writer's output to the reader.
 */
#include "io/encodings/NyEncoding.h"

#include "core/NyException.h"
#include "io/encodings/NyTextReader.h"
#include "io/encodings/NyTextWriter.h"
#include "io/streams/NyMemoryStream.h"
#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>
#include <iconv.h>

#include <vector>

namespace {

// Stands for a byte without a character, both in the table of differences and in what the codecs
// return.
constexpr char16_t Unassigned = 0xFFFD;

NySharedMemory Block(std::string_view bytes)
{
    return NySharedMemory(bytes.data(), bytes.size());
}

// What the system's own converter makes of a byte.
char16_t SystemDecode(const char* encoding, char byte)
{
    // Naming the byte order keeps iconv from writing a byte order mark, which would fill the
    // single unit. The result is read as a char16_t, so the machine has to be little-endian.
    const iconv_t converter = iconv_open("UTF-16LE", encoding);
    EXPECT_NE(converter, reinterpret_cast<iconv_t>(-1)) << encoding;
    // iconv writes nothing for a byte that it cannot convert, and this value then remains as the
    // answer.
    char16_t unit = Unassigned;
    char* in = &byte;
    char* out = reinterpret_cast<char*>(&unit);
    std::size_t inSize = 1;
    std::size_t outSize = sizeof unit;
    iconv(converter, &in, &inSize, &out, &outSize);
    iconv(converter, nullptr, nullptr, &out, &outSize); // a letter that waits for its accent
    iconv_close(converter);
    return unit;
}

std::vector<NyString> ReadLines(std::string_view text, const NyString& encoding)
{
    NyMemoryStream stream;
    // The stream is attached to the caller's bytes, which have to stay alive until the last line
    // is read.
    stream.AttachConstant(text.data(), text.size());
    NyTextReader reader(stream, encoding);
    std::vector<NyString> lines;
    for (NyString line; reader.ReadLine(line);)
        lines.push_back(line);
    return lines;
}

std::string WriteLines(const std::vector<NyString>& lines, const NyString& encoding)
{
    NyMemoryStream stream;
    NyTextWriter writer(stream, encoding);
    for (const NyString& line : lines)
        writer.WriteLine(line);
    // The writer is closed before the buffer is taken, so that the result holds all it has to
    // write.
    writer.Close();
    // A copy is needed, as the stream and its buffer go out of scope here.
    return std::string(stream.GetSharedBuffer().Text());
}

} // namespace

TEST(NyEncoding, CodePagesAgreeWithTheSystemsTables)
{
    const struct {
        NyString name;
        const char* systemName;
        // These replace the system's answer: the greek page, for example, has no character at
        // 0xA4, 0xA5 and 0xAA, whatever iconv says.
        std::u16string_view differences = {}; // pairs of a byte and its character
        // Bytes below this count as unassigned without asking the system; for hp-roman8 these are
        // 0x80 to 0x9F.
        int firstAssigned = 0x80;
    } pages[] = {
        {"KOI8-R", "KOI8-R"},
        {"koi8-ru", "KOI8-U"},
        {"latin2", "ISO-8859-2"},
        {"latin3", "ISO-8859-3"},
        {"latin4", "ISO-8859-4"},
        {"Cyrillic", "ISO-8859-5"},
        {"arabic", "ISO-8859-6"},
        {"greek", "ISO-8859-7", u"\u00A4\uFFFD\u00A5\uFFFD\u00AA\uFFFD"},
        {"ISO 8859-8-I", "ISO-8859-8", u"\u00AF\u203E\u00FD\uFFFD\u00FE\uFFFD"},
        {"latin5", "ISO-8859-9"},
        {"latin6", "ISO-8859-10"},
        {"ISO-8859-13", "ISO-8859-13"},
        {"latin8", "ISO-8859-14"},
        {"latin10", "ISO-8859-16"},
        {"CP850", "CP850"},
        {"CP874", "WINDOWS-874"},
        {"CP866", "CP866"},
        {"CP1250", "CP1250"},
        {"CP1251", "CP1251"},
        {"ISO-8859-1", "CP1252"},
        {"CP1253", "CP1253"},
        {"CP1254", "CP1254"},
        {"CP1255", "CP1255"},
        {"CP1256", "CP1256"},
        {"CP1257", "CP1257"},
        {"CP1258", "CP1258"},
        {"Apple Roman", "MACINTOSH", u"\u00C6\u2206\u00F0\uF8FF"},
        {"hp-roman8", "HP-ROMAN8", {}, 0xA0},
    };
    for (const auto& page : pages) {
        const NyEncoding::Codec& codec = NyEncoding::GetCodec(page.name);
        for (int code = 0x80; code < 0x100; ++code) {
            const char byte = static_cast<char>(code);
            char16_t expected = code < page.firstAssigned ? Unassigned : SystemDecode(page.systemName, byte);
            for (std::size_t i = 0; i < page.differences.size(); i += 2) {
                if (page.differences[i] == code)
                    expected = page.differences[i + 1];
            }
            const NyString character = codec.Decode(Block({&byte, 1}));
            EXPECT_EQ(character, NyString::FromChar(expected))
                << page.systemName << std::hex << " 0x" << code;
            // Many bytes can decode to the same Unassigned, so there is no single byte to expect
            // on the way back.
            if (expected != Unassigned) {
                EXPECT_EQ(codec.Encode(character).Text(), std::string_view(&byte, 1)) << page.systemName;
            }
        }
        EXPECT_EQ(codec.Encode(u"a\u4E00z", true).Text(), std::string_view("az", 3));
    }
}

TEST(NyEncoding, OnlyKnownNamesHaveACodec)
{
    EXPECT_EQ(NyEncoding::GetCodec("").Name(), "ascii");
    EXPECT_EQ(NyEncoding::GetCodec("UTF-8").Name(), "utf8");
    EXPECT_EQ(NyEncoding::GetCodec("Utf16").Name(), "utf16");
    EXPECT_EQ(NyEncoding::GetCodec("iso-8859-1").Name(), "windows-1252");
    // A codec's own name need not be a name to ask for: the empty name gives the codec called
    // ascii, but asking for ascii fails.
    for (const NyString& name : {NyString("ascii"), NyString("latin1"), NyString("utf")})
        EXPECT_THROW(NyEncoding::GetCodec(name), NyException) << name.ToUTF8String();
}

TEST(NyTextReader, LinesAreDecodedWithoutTheirEnds)
{
    const std::string longLine(1000, 'x');
    // Some literals are split because a hexadecimal escape runs on through following letters: \xBF
    // and a in one piece would be a single number. Texts with zero bytes carry their length for
    // the same kind of reason, as the literal would otherwise end early.
    const struct {
        NyString encoding;
        std::string text;
        std::vector<NyString> lines;
    } cases[] = {
        {"utf-8",
            "\xEF\xBB\xBF"
            "a\r\n\nb",
            {"a", "", "b"}},
        {"utf-8",
            "\xC3"
            "AB \xF0\x9F\x98\x80\n"
                + longLine + "\xC3",
            {u"\1B \U0001F600", NyString::FromUTF8(longLine)}},
        {"utf-16",
            std::string("\xFF\xFE"
                        "A\0\0\1\n\0B\0C",
                11),
            {u"A\u0100", "B"}},
        {"koi8-r", "\xC1\n\t", {u"\u0430", "\t"}},
        {"", std::string("\xE9\0z\n", 4), {"\xE9", "z"}},
    };
    // In the first case the mark is dropped, the empty line is kept and the last line counts
    // without an end. In the second a C3 before A turns into U+0001 and the rest of the line
    // survives, while a C3 at the very end vanishes. The UTF-16 text has an odd length, and its
    // lone last byte 43 is left out. The last case ends a line at a zero byte too.
    for (const auto& [encoding, text, lines] : cases)
        EXPECT_EQ(ReadLines(text, encoding), lines) << encoding.ToUTF8String();
    // The byte order mark of big-endian text is refused, not read with its bytes swapped.
    EXPECT_THROW(ReadLines("\xFE\xFF", "utf-16"), NyException);
}

TEST(NyTextReader, AFailingSourceIsNotTheEndOfTheText)
{
    // Nothing is overridden, so reading fails in the base class. ReadLine has to pass that on,
    // since a plain false would look like a text that ended properly.
    struct BrokenStream : NyStream { };
    BrokenStream stream;
    NyTextReader reader(stream, "utf-8");
    NyString line;
    EXPECT_THROW(reader.ReadLine(line), NyException);
}

TEST(NyTextWriter, WritesWhatTheReaderReads)
{
    const std::vector<NyString> lines = {"plain text that is longer than a block of sixteen",
        u"\u00E9t\u00E9 \u0416 \u20AC", "", u"tab\tand\x7F"};
    EXPECT_EQ(WriteLines({u"\u00E9A"}, "utf-8"),
        "\xC3\xA9"
        "A\n");
    EXPECT_EQ(WriteLines({u"\u00E9"}, ""), "\xE9\n");
    // UTF-16 output starts with the mark FF FE and puts the low byte first, while the UTF-8 output
    // above has no mark.
    EXPECT_EQ(WriteLines({"A"}, "utf-16"),
        std::string("\xFF\xFE"
                    "A\0\n\0",
            6));
    for (const NyString& encoding : {NyString("utf-8"), NyString("utf-16")})
        EXPECT_EQ(ReadLines(WriteLines(lines, encoding), encoding), lines);
}
