/*
 * Loads PNG and TGA pictures from memory and checks their pixels or the text of the error. The
 * fixtures share one pattern, which Fixture::PixelAt works out, so no second picture is needed to
 * compare with. Small TGA files are put together from TGAHeader and a few bytes. Both kinds go
 * through Load, which turns a NyException into its message and gives an empty string for success.
 */
#include "bitmaps/NyBitmap.h"
#include "core/NyException.h"
#include "io/streams/NyMemoryStream.h"
#include "io/streams/NyStdFileStream.h"
#include "tests/bitmaps/NyColorPrinter.h"
#include "tests/support/NyStringPrinter.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>
#include <string>
#include <utility>

namespace {

using namespace std::string_literals;

constexpr NyVector2DT<int> FixtureSize{9, 5};

// All fixtures show the same four levels, as greys or as colours. In some the third one is transparent.
struct Fixture {
    std::string file;
    bool isColored;
    bool isTransparent;
    bool isPaletted;

    NyColor PixelAt(int x, int y) const
    {
        // The levels are 0, 85, 170 and 255. At x = 1, y = 2 this is 5 % 4 * 85 = 85, in colour
        // (85, 170, 85). At x = 2, y = 0 it is 170, the level that can be transparent.
        const int level = (x + 2 * y) % 4 * 85;
        const int alpha = isTransparent && level == 170 ? 0 : 255;
        return isColored ? NyColor::FromRGB(level, 255 - level, 85, alpha)
                         : NyColor::FromRGB(level, level, level, alpha);
    }
    bool IsPNG() const { return file.ends_with("png"); }
    std::string Read() const
    {
        std::ifstream stream(FIXTURES "/" + file, std::ios::binary);
        return {std::istreambuf_iterator<char>(stream), {}};
    }
};

// The flags are in the order of the fields. The last one is what the loaded bitmap reports, and it
// holds for some grey pictures too.
const std::vector<Fixture> Fixtures = {
    {"grey2.png", false, false, true},
    {"grey16.png", false, false, true},
    {"grey8-transparent.png", false, true, false},
    {"grey16-alpha.png", false, true, false},
    {"palette2-interlaced.png", true, false, true},
    {"palette-transparent.png", true, true, true},
    {"rgb-transparent.png", true, true, false},
    {"rgb16-interlaced.png", true, false, false},
    {"rgba.png", true, true, false},
    {"grey-packed.tga", false, false, false},
    {"palette.tga", true, false, true},
    {"palette-packed.tga", true, false, true},
    {"rgb.tga", true, false, false},
    {"rgba-packed-from-top.tga", true, true, false},
};

// Gives the message of the error, if there was one.
NyString Load(const std::string& bytes, bool isPNG, NyBitmap& bitmap)
{
    NyMemoryStream stream;
    stream.AttachConstant(bytes.data(), bytes.size());
    try {
        isPNG ? bitmap.LoadPNG(stream) : bitmap.LoadTGA(stream);
        return "";
    } catch (const NyException& error) {
        // An error has to clear the bitmap even if it held a picture before: the test of cut and
        // damaged files uses one bitmap for many loads.
        EXPECT_TRUE(bitmap.IsEmpty());
        return error.message;
    }
}

NyBitmap LoadTGA(const std::string& bytes)
{
    NyBitmap bitmap;
    EXPECT_EQ(Load(bytes, false, bitmap), "");
    return bitmap;
}

NyString TGAError(const std::string& bytes)
{
    NyBitmap bitmap;
    return Load(bytes, false, bitmap);
}

// A file of one row, up to its pixels. The type has 8 added when the pixels are packed.
std::string TGAHeader(int type, int width, int pixelBits, int idLength = 0)
{
    // Only the low bytes of width and height are set, so the width goes up to 255. A test can set
    // the high bytes at 13 and 15 itself.
    std::string header(18, '\0');
    header[0] = static_cast<char>(idLength);
    header[2] = static_cast<char>(type);
    header[12] = static_cast<char>(width);
    header[14] = 1;
    header[16] = static_cast<char>(pixelBits);
    return header;
}

} // namespace

TEST(Images, EveryCommonFormIsRead)
{
    for (const Fixture& fixture : Fixtures) {
        SCOPED_TRACE(fixture.file);
        NyBitmap bitmap;
        ASSERT_EQ(Load(fixture.Read(), fixture.IsPNG(), bitmap), "");
        ASSERT_EQ(bitmap.Size(), FixtureSize);
        EXPECT_EQ(bitmap.IsPaletted(), fixture.isPaletted);
        for (int i = 0; i < FixtureSize.x * FixtureSize.y; ++i) {
            const NyVector2DT<int> at{i % FixtureSize.x, i / FixtureSize.x};
            ASSERT_EQ(std::as_const(bitmap).Pixels()[i], fixture.PixelAt(at.x, at.y)) << at.x << ',' << at.y;
        }
    }
}

TEST(Images, CutAndDamagedFilesDoNoHarm)
{
    for (const Fixture& fixture : Fixtures) {
        SCOPED_TRACE(fixture.file);
        const std::string whole = fixture.Read();
        NyBitmap bitmap;
        // Tries each length from 0 on, and each byte with its bits inverted. For a cut TGA or a
        // damaged file both success and a NyException will do, but another exception fails the
        // test.
        for (std::size_t i = 0; i < whole.size(); ++i) {
            const NyString error = Load(whole.substr(0, i), fixture.IsPNG(), bitmap);
            if (fixture.IsPNG() && i < whole.size() - 16) { // the end mark and a checksum may be missing
                ASSERT_EQ(error, "Error loading a PNG file.") << i;
            }
            std::string damaged = whole;
            damaged[i] = static_cast<char>(~damaged[i]);
            Load(damaged, fixture.IsPNG(), bitmap);
        }
    }
}

// Before anything is made for it.
TEST(Images, APictureThatWouldFillTheMemoryIsRefusedByItsHeader)
{
    // Both headers claim 8192 by 4097, one row more than 2^25 pixels. No pixels follow, so an
    // error about the size shows that the header was judged first.
    const std::string png = "\x89PNG\r\n\x1A\n"
                            "\0\0\0\x0DIHDR\0\0\x20\0\0\0\x10\1\x08\0\0\0\0\x34\xFE\xE3\x72"
                            "\0\0\0\0IDAT"s;
    std::string tga = TGAHeader(2 + 8, 0, 24);
    // The high bytes: 0x20 * 256 = 8192 wide and 0x10 * 256 + 1 = 4097 high.
    tga[13] = 0x20;
    tga[15] = 0x10;
    for (const bool isPNG : {true, false}) {
        NyBitmap bitmap;
        EXPECT_EQ(Load(isPNG ? png : tga, isPNG, bitmap), "Invalid file contents. The picture is too large.");
    }
}

TEST(Images, ASavedImageComesBackAsItWas)
{
    const TemporaryFolder folder;
    for (const char* name : {"rgba.png", "palette-transparent.png", "palette2-interlaced.png"}) {
        SCOPED_TRACE(name);
        NyBitmap original;
        original.LoadPNGFile(NyString::FromUTF8(FIXTURES "/"s + name));
        original.SavePNGFile(folder.Path("saved.png"));
        NyBitmap loaded;
        loaded.LoadPNGFile(folder.Path("saved.png"));
        EXPECT_EQ(loaded.IsPaletted(), original.IsPaletted());
        // The fixtures have five rows, one directly after the other, so Row(5) is the end of the
        // last.
        EXPECT_TRUE(std::equal(
            std::as_const(original).Row(0), std::as_const(original).Row(5), std::as_const(loaded).Row(0)));
    }

    NyMemoryStream unused;
    EXPECT_THROW(NyBitmap().SavePNG(unused), NyException);
    NyStdFileStream closed;
    EXPECT_THROW(NyBitmap({1, 1}).SavePNG(closed), NyException)
        << "an error of the stream is one of the image";
}

TEST(Images, TGAPixelsComeInRunsAndWords)
{
    // A word has its low byte first, five bits for each colour and the top bit for alpha. 0x7FFF
    // gives 31 * 8 = 248 three times and alpha 0; 0x801F gives blue 248 and alpha 128.
    EXPECT_EQ(
        LoadTGA(TGAHeader(2, 2, 16) + "\xFF\x7F\xFF\xFF").Pixels()[0], NyColor::FromRGB(248, 248, 248, 0));
    EXPECT_EQ(
        LoadTGA(TGAHeader(2, 2, 16) + "\xFF\x7F\x1F\x80").Pixels()[1], NyColor::FromRGB(0, 0, 248, 128));
    // 200 does not fit a signed char, so the length has to be read as unsigned for the bytes
    // before the pixel to be skipped.
    EXPECT_EQ(LoadTGA(TGAHeader(3, 1, 8, 200) + std::string(200, '\1') + "\7").Pixels()[0].red, 7);

    std::string header = TGAHeader(2, 1, 24);
    header[1] = header[5] = 1;
    header[7] = 24;
    EXPECT_EQ(LoadTGA(header + "\1\1\1" + "\3\2\1").Pixels()[0], NyColor::FromRGB(1, 2, 3))
        << "true colours do without the palette that comes with them";

    // 0x83 repeats the 1 four times, 0x01 announces two single pixels, and 0xFF repeats the 4 for
    // 128 pixels, though only one place is left.
    const NyBitmap runs = LoadTGA(TGAHeader(3 + 8, 7, 8) + "\x83\x01\x01\x02\x03\xFF\x04");
    EXPECT_EQ(runs.Pixels()[3].red, 1);
    EXPECT_EQ(runs.Pixels()[5].red, 3);
    EXPECT_EQ(runs.Pixels()[6].red, 4) << "the rest of the run lies behind the picture";

    EXPECT_TRUE(LoadTGA(TGAHeader(2, 0, 24)).IsEmpty());
    EXPECT_EQ(TGAError("short"), "Invalid file contents. No TGA header present.");
    EXPECT_EQ(TGAError(TGAHeader(2, 1, 15)), "Invalid file contents. Invalid TGA header.");
    EXPECT_EQ(TGAError(TGAHeader(2, 1, 24) + "\1\2"), "Could not read required data from stream.");
}
