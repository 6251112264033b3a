/*
 * Packs are built by hand as strings of three words, an XML directory and a data part, then loaded
 * through both the memory and the stream entry of NyResourcePack. One test reads resources back
 * from a pack and from its saved copy; the other spoils lengths, ranges and attributes and
 * compares the failure messages. Offsets in the directory count from the start of the data part.
 */
#include "io/NyResourcePack.h"

#include "core/NyException.h"
#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>

namespace {

std::string Word(std::uint32_t value)
{
    // The four bytes are copied as they lie in memory, so a pack gets the byte order of the
    // machine that runs the test.
    return {reinterpret_cast<const char*>(&value), sizeof value};
}

// The data are "loudness", and "spectrum " three times as Python's zlib.compress writes it at level 1.
using namespace std::string_literals;
// The suffix s keeps the zero bytes inside the packed part; a plain literal would end the string
// at the first of them. With it the data are 8 + 20 = 28 bytes.
const std::string data = "loudness\x78\x01\x2b\x2e\x48\x4d\x2e\x29\x2a\xcd\x55\x28"
                         "\xc6\x60\x00\x00\x99\xab\x0a\xba"s;

std::string PackWith(
    const std::string& entries, std::uint32_t dataSize = static_cast<std::uint32_t>(data.size()))
{
    const std::string directory = "<solution><resources>" + entries + "</resources></solution>";
    return Word(0) + Word(static_cast<std::uint32_t>(directory.size())) + Word(dataSize) + directory + data;
}

std::span<const std::uint8_t> BytesOf(const std::string& text)
{
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

std::string Read(const NyResourcePack& pack, const NyString& name)
{
    return pack.Find(name).Open().ReadAll();
}

// Both ways to load have to answer alike.
std::string FateOf(const std::string& bytes)
{
    const auto fate = [](auto load) -> std::string {
        try {
            NyResourcePack pack;
            load(pack);
            return "good";
        } catch (const NyException& failure) {
            return failure.message.ToUTF8String();
        }
    };
    const std::string fromMemory = fate([&](NyResourcePack& pack) { pack.LoadFromMemory(BytesOf(bytes)); });
    const std::string fromStream = fate([&](NyResourcePack& pack) {
        NyMemoryStream stream;
        stream.AttachConstant(bytes.data(), bytes.size());
        pack.Load(stream);
    });
    // Answers that differ are joined, which matches no expected message and shows both in the
    // report.
    return fromMemory == fromStream ? fromMemory : fromMemory + " / " + fromStream;
}

} // namespace

TEST(NyResourcePack, ResourcesAreFoundAndReadWhateverTheirForm)
{
    const std::string bytes = PackWith("<resourceEq id='Loud' offset='0' size='8' hotx='3'/>"
                                       "<xresource id='style'/><res id='res'/>"
                                       "<resource id='wide' offset='8' size='20' compressed='1'/>");
    NyResourcePack pack;
    pack.LoadFromMemory(BytesOf(bytes));
    NyMemoryStream saved;
    pack.Save(saved);
    saved.Seek(0);
    NyResourcePack copy;
    copy.Load(saved);

    for (const NyResourcePack* each : {&pack, &copy}) {
        EXPECT_EQ(Read(*each, "LOUD"), "loudness");
        EXPECT_EQ(Read(*each, "loud"), "loudness") << "each reader starts at the first byte";
        EXPECT_EQ(Read(*each, "Wide"), "spectrum spectrum spectrum ");
        // The limit counts unpacked bytes: the 20 stored bytes unpack to 27, of which the first 8
        // are asked for.
        EXPECT_EQ(each->Find("wide").Open(8).ReadAll(), "spectrum");
        EXPECT_EQ(each->Find("loud").element->GetAttribute("hotx", ""), "3");
        EXPECT_FALSE(each->Contains("style") || each->Contains("res"));
        EXPECT_THROW(each->Find("style"), NyException);
    }
}

TEST(NyResourcePack, DamagedPacksAreRefused)
{
    const std::string tooShort = "Could not read required data from stream.";
    const std::string good = PackWith("<resource id='a' offset='20' size='8'/>");
    EXPECT_EQ(FateOf(good), "good");
    // The header takes 12 bytes and the directory 83, so the three cuts end inside the header,
    // inside the directory and one byte before the end of the data.
    EXPECT_EQ(FateOf(good.substr(0, 11)), tooShort);
    EXPECT_EQ(FateOf(good.substr(0, 40)), tooShort);
    EXPECT_EQ(FateOf(good.substr(0, good.size() - 1)), tooShort);
    EXPECT_EQ(FateOf(Word(0) + Word(0xFFFFFFFF) + Word(0xFFFFFFFF)), tooShort);

    // In 28 bytes of data 20 + 8 just fits, but 21 + 8 does not, and even an empty range may not
    // start at 29. In the last place the sum of offset and size exceeds a signed 64-bit number, so
    // a wrapped sum must not pass for a small one.
    for (const char* place : {"offset='21' size='8'", "offset='-1' size='1'", "offset='9' size='-1'",
             "offset='29' size='0'", "offset='1' size='9223372036854775807'"})
        EXPECT_EQ(FateOf(PackWith("<resource id='a' " + std::string(place) + "/>")), tooShort) << place;
    EXPECT_EQ(FateOf(PackWith("<resource offset='0' size='1'/>")), "Could not find required attribute (id).");

    NyResourcePack swelling;
    swelling.directory.name = "solution";
    // These 2097152 letters shrink to less than 10000 bytes when saved, so the refusal has to go
    // by the unpacked length and not by the size of the file.
    swelling.directory.text = NyString::FromCString(std::string(2 << 20, 'x').c_str());
    NyMemoryStream saved;
    swelling.Save(saved);
    EXPECT_LT(saved.GetSize(), 10000);
    EXPECT_EQ(FateOf(std::string(saved.GetSharedBuffer().Text())),
        "Invalid file contents. The directory is too long.");
}
