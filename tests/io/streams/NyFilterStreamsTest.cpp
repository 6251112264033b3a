/*
 * Streams that pack, spell out or digest the bytes passing through them are tested over memory
 * streams. Compressed data are checked against data from outside, against zlib's own function and
 * by reading them back, then cut, changed and blown up to see how reading fails. The hexadecimal
 * stream is used in both directions over one text, and the digests are compared with fixed values.
 */
#include "core/NyException.h"
#include "io/streams/NyHashStream.h"
#include "io/streams/NyHexaStream.h"
#include "io/streams/NyMemoryStream.h"
#include "io/streams/NyZLibStream.h"
#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>

namespace {

std::string Compressed(std::string_view text, int quality = 100)
{
    NyMemoryStream target;
    NyZLibStream zlib(target, NyZLibStream::Deflate, quality);
    zlib.Write(text.data(), text.size());
    // Finish has to come before the buffer is taken, because a compressor holds back output until
    // it knows that the text has ended.
    zlib.Finish();
    return std::string(target.GetSharedBuffer().Text());
}

std::string Decompressed(std::string_view data)
{
    NyMemoryStream source;
    source.AttachConstant(data.data(), data.size());
    NyZLibStream zlib(source, NyZLibStream::Inflate);
    NyMemoryStream target;
    zlib.CopyTo(target);
    return std::string(target.GetSharedBuffer().Text());
}

std::string FateOf(std::string_view data)
{
    try {
        Decompressed(data);
    } catch (const NyException& exception) {
        // Any other code than Data counts as cut short, so the two words tell a wrong content from
        // a missing one.
        return exception.code == NyError::Data ? "damaged" : "cut short";
    }
    return "good";
}

template <class Hash>
NyString DigestOf(std::string_view text)
{
    Hash hash;
    // Two writes of uneven size make the hash join pieces across its block limits: 64 bytes arrive
    // as 21 and 43.
    hash.Write(text.data(), text.size() / 3);
    hash.Write(text.data() + text.size() / 3, text.size() - text.size() / 3);
    hash.Finish();
    return hash.GetDigestText();
}

} // namespace

TEST(NyZLibStream, SpeaksTheFormatOfTheCommonTools)
{
    // Python's zlib.compress(b"spectrum " * 3, 1)
    NyMemoryStream foreign;
    foreign.WriteFromHex("78012b2e484d2e292acd5528c660000099ab0aba");
    EXPECT_EQ(Decompressed(foreign.GetSharedBuffer().Text()), "spectrum spectrum spectrum ");
    EXPECT_EQ(Decompressed(Compressed("")), "");

    std::string text;
    for (int i = 0; i < 50000; ++i)
        text += std::to_string(i * 7919);
    std::string own = Compressed(text);
    // One byte more than needed, so that a text which unpacks too long is not cut to the right
    // size; uncompress then stores the real length here.
    uLongf size = text.size() + 1;
    std::string unpacked(size, '\0');
    ASSERT_EQ(uncompress(reinterpret_cast<Bytef*>(unpacked.data()), &size,
                  reinterpret_cast<const Bytef*>(own.data()), own.size()),
        Z_OK);
    unpacked.resize(size);
    EXPECT_EQ(unpacked, text);
    EXPECT_EQ(Decompressed(own), text);
    // Stored blocks still need a header and a checksum around them, which makes the result longer
    // than the text.
    EXPECT_GT(Compressed(text, 10).size(), text.size()) << "the lowest quality only stores";
    EXPECT_LT(own.size(), Compressed(text, 20).size());
}

TEST(NyZLibStream, DamagedDataIsNeverTakenForTheEnd)
{
    const std::string good = Compressed("a text that is long enough to be worth its compression, a text");
    EXPECT_EQ(FateOf(good), "good");
    // Each shorter beginning has to fail, even the empty one and the one that lacks just the last
    // byte.
    for (std::size_t size = 0; size < good.size(); ++size)
        EXPECT_EQ(FateOf(good.substr(0, size)), "cut short") << size;
    for (std::size_t i = 0; i < good.size(); ++i) {
        std::string damaged = good;
        // One bit is turned in each byte in turn. Which of the two failures follows is left open,
        // since a changed byte may also make the data seem to go on.
        damaged[i] ^= 0x10;
        EXPECT_NE(FateOf(damaged), "good") << i;
    }
}

TEST(NyZLibStream, AFewBytesCannotFillTheMemory)
{
    // 104857600 spaces shrink to less than 200000 bytes, more than 500 to 1, and reading has to
    // give up on them with the code for damaged data.
    const std::string bomb = Compressed(std::string(100 << 20, ' '));
    ASSERT_LT(bomb.size(), 200'000u);
    EXPECT_EQ(FateOf(bomb), "damaged");
}

TEST(NyZLibStream, WorksInOneDirectionOnly)
{
    NyMemoryStream memory;
    NyZLibStream zlib(memory, NyZLibStream::Deflate);
    char byte = 'x';
    zlib.Write(&byte, 1);
    EXPECT_THROW(zlib.Read(&byte, 1), NyException);
    zlib.Finish();
    // The position counts the bytes written before compression, so it is 1 however long the output
    // is.
    EXPECT_EQ(zlib.GetPosition(), 1);
    EXPECT_THROW(zlib.Write(&byte, 1), NyException);
}

TEST(NyHexaStream, ShowsTheBytesThatATextSpells)
{
    NyMemoryStream text;
    // Five digits make two whole bytes; the odd one at the end is ignored, and both cases of
    // letters are read.
    text.WriteText("0aFf1");
    text.Seek(0);
    NyHexaStream hexa(text);
    EXPECT_EQ(hexa.GetSize(), 2);
    EXPECT_EQ(hexa.ReadBigEndian<std::uint16_t>(), 0x0AFF);
    char byte;
    EXPECT_EQ(hexa.Read(&byte, 1), 0u);

    std::string bytes(10000, '\0');
    // The values run 0, 37, 74, 111, which are the 00, 25, 4A and 6F expected below.
    for (std::size_t i = 0; i < bytes.size(); ++i)
        bytes[i] = static_cast<char>(i * 37);
    text.Clear();
    hexa.Write(bytes.data(), bytes.size());
    EXPECT_EQ(text.GetSharedBuffer().Text().substr(0, 8), "00254A6F");
    // Positions count bytes and not digits, so this skips two characters of the text, and 9999
    // bytes are left to read.
    hexa.Seek(1);
    std::string read(bytes.size(), '?');
    read.resize(hexa.Read(read.data(), read.size()));
    EXPECT_EQ(read, bytes.substr(1));

    text.Seek(0);
    const NyString digits = text.ReadAllText();
    NyMemoryStream direct;
    // The extra digit is half a byte and must be dropped.
    direct.WriteFromHex(digits + "0");
    EXPECT_EQ(direct.GetSharedBuffer().Text(), bytes);
    direct.Seek(0);
    EXPECT_EQ(direct.ReadAllAsHex(true), digits);
    // U+0130 has the same low byte as the digit 0, so it would pass if characters were cut to a
    // byte before the check.
    for (const NyString& broken : {NyString("0g"), NyString("g0"), NyString("0\xFF"), NyString(u"\u01300")})
        EXPECT_THROW(direct.WriteFromHex(broken), NyException) << broken.ToUTF8String();
}

TEST(NyHashStream, DigestsAreThePublishedOnes)
{
    // The lengths lie around the padding of 64-byte blocks. One marker byte and 8 bytes of length
    // follow the text, so 55 bytes just fill a block, 56 need a second one, and 64 leave the
    // padding a block of its own.
    const struct {
        std::string text;
        NyString md5;
        NyString ripemd;
    } cases[] = {
        {"", "D41D8CD98F00B204E9800998ECF8427E", "9C1185A5C5E9FC54612808977EE8F548B2258D31"},
        {"abc", "900150983CD24FB0D6963F7D28E17F72", "8EB208F7E05D987A9B044A8E98C6B087F15A0BFC"},
        {std::string(55, 'a'), "EF1772B6DFF9A122358552954AD0DF65",
            "0D8A8C9063A48576A7C97E9F95253A6E53FF6765"},
        {std::string(56, 'a'), "3B0C8AC703F828B04C6C197006D17218",
            "E72334B46C83CC70BEF979E15453706C95B888BE"},
        {std::string(64, 'a'), "014842D480B571495A4A0363793F7367",
            "9DFB7D374AD924F3F88DE96291C33E9ABED53E32"},
        {std::string(1000000, 'a'), "7707D6AE4E027C70EEA2A935C2296F21",
            "52783243C1697BDBE16D37F97F68F08325DC1528"},
    };
    for (const auto& [text, md5, ripemd] : cases) {
        EXPECT_EQ(DigestOf<NyMD5Stream>(text), md5) << text.size();
        EXPECT_EQ(DigestOf<NyRIPEMDStream>(text), ripemd) << text.size();
    }
}
