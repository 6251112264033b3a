/*
 * Checks how an alpha mask is loaded, searched for covered pixels and turned into a bitmap and
 * back. Loading works on a stored mask put together by hand, so that a test can cut it short or
 * overwrite one word and compare the error it gets. The other tests write small masks as plain
 * lists of values.
 */
#include "bitmaps/NyAlphaMask.h"

#include "bitmaps/NyBitmap.h"
#include "tests/bitmaps/NyColorPrinter.h"
#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

namespace {

using namespace std::string_literals;

NyAlphaMask MaskOf(int width, std::initializer_list<std::uint8_t> values)
{
    // The height follows from the number of values, which must be a multiple of the width; the
    // copy then runs through the rows as one block.
    NyAlphaMask mask({width, static_cast<int>(values.size()) / width});
    std::copy(values.begin(), values.end(), mask.Row(0));
    return mask;
}

std::string Word(std::uint32_t value)
{
    return {reinterpret_cast<const char*>(&value), sizeof value};
}

// 24 by 12 pixels in two tiles: the first is full of sevens, the second counts up.
std::string StoredMask()
{
    std::string tile(256, '\0');
    for (std::size_t i = 0; i < tile.size(); ++i)
        tile[i] = static_cast<char>(i);
    // The word at byte 20 is the state of the first tile, 0, followed by its one value; the state
    // 1 at byte 28 is followed by 256 values.
    return Word(24) + Word(12) + Word(2 | 1 << 16) + Word(0) + Word(0) + Word(0) + Word(7) + Word(1) + tile
        + "MASK";
}

NyString LoadError(const std::string& bytes)
{
    try {
        NyAlphaMask().LoadFromMemory(bytes.data(), bytes.size());
    } catch (const NyException& error) {
        EXPECT_EQ(error.code, NyError::Data);
        return error.message;
    }
    return "";
}

} // namespace

TEST(NyAlphaMask, TilesOfAStoredMaskFindTheirPlace)
{
    const std::string bytes = StoredMask();
    NyAlphaMask mask;
    mask.LoadFromMemory(bytes.data(), bytes.size());
    EXPECT_EQ(mask.Size(), (NyVector2DT<int>{24, 12}));
    EXPECT_EQ(mask.Row(11)[15], 7);
    // Column 17 is column 1 of the second tile, so row 3 holds 3 * 16 + 1 = 49.
    EXPECT_EQ(mask.Row(3)[17], 49);
    EXPECT_EQ(mask.Row(11)[23], 11 * 16 + 7);
}

TEST(NyAlphaMask, DamagedMasksAreRefused)
{
    const std::string bytes = StoredMask();
    const auto with = [&bytes](std::size_t at, std::uint32_t word) {
        return std::string(bytes).replace(at, 4, Word(word));
    };
    for (std::size_t size = 0; size < bytes.size(); ++size)
        ASSERT_EQ(LoadError(bytes.substr(0, size)), "Could not read required data from stream.") << size;
    EXPECT_EQ(LoadError(with(20, 2)), "Invalid file contents. Invalid sector state.");
    EXPECT_EQ(LoadError(with(bytes.size() - 4, 0)), "Invalid file contents. No alpha mask terminator found.");
    EXPECT_EQ(LoadError(with(0, 1 << 20)), "Invalid file contents. Invalid alpha mask size.");
    EXPECT_EQ(LoadError(with(4, 0xFFFFFFFF)), "Invalid file contents. Invalid alpha mask size.");
    // 8192 by 4097 makes 33,562,624 pixels: here the product is refused, with another message than
    // for a single side.
    EXPECT_EQ(
        LoadError(Word(1 << 13) + Word(4097) + bytes), "Invalid file contents. The picture is too large.");
}

TEST(NyAlphaMask, SpansAndRegionsHoldTheCoveredPixels)
{
    NyAlphaMask mask = MaskOf(5, {0, 5, 5, 0, 7, 0, 0, 0, 0, 0, 9, 9, 9, 9, 9});
    EXPECT_EQ(mask.Spans(), nullptr);
    mask.BuildSpans();
    // A span is a row with its first and last column, both included; row 1 covers nothing and has
    // none.
    EXPECT_EQ(*mask.Spans(), (NyList<NyAlphaMask::Span>{{0, 1, 2}, {0, 4, 4}, {2, 0, 4}}));

    // The threshold itself counts as covered: the 7 stays, the fives drop out.
    EXPECT_EQ(mask.ToRegion(7), (NyList<NyRect>{{4, 0, 4, 0}, {0, 2, 4, 2}}));
    EXPECT_EQ(mask.ToRegion(0).Count(), 3) << "everything";
    EXPECT_TRUE(mask.ToRegion(255).IsEmpty());
}

TEST(NyAlphaMask, CoverageBecomesTheAlphaOfABitmapAndComesBack)
{
    const NyAlphaMask mask = MaskOf(2, {255, 128, 0, 1});
    const NyBitmap bitmap = mask.ToBitmap(NyColor::FromRGB(1, 2, 3, 255));
    EXPECT_EQ(bitmap.Pixels()[1], NyColor::FromRGB(1, 2, 3, 128));
    const NyAlphaMask back = bitmap.ExtractAlpha();
    EXPECT_TRUE(std::equal(mask.Row(0), mask.Row(2), back.Row(0)));
    EXPECT_EQ(mask.ToBitmap(NyColor::FromRGB(0, 0, 0, 127)).Pixels()[0].alpha, 127);
}
