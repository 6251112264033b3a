/*
 * Checks the arithmetic of the colour operations in two steps. A table fixes the exact result for
 * one pixel at a time, once from a flat colour through fill and once from a picture through blend.
 * Random areas then go through fill, cover, ink, plot and blend, and must match what one-pixel
 * calls made of the same input. The second test switches the global NyProcessorHasAVX2 between its
 * passes, so results with the flag off and on answer to the same reference.
 */
#include "raster/NyPixelOperator.h"

#include "platform/vector/ForThisProcessor.h"

#include <gtest/gtest.h>

#include <random>
#include <utility>
#include <vector>

namespace {

using enum NyColorOp;

// Alpha is as random as the other channels, so operations that keep, scale or add it are tested on
// it as well.
std::vector<NyColor> RandomColors(std::mt19937& random, std::size_t count)
{
    std::vector<NyColor> colors(count);
    for (NyColor& color : colors)
        color = NyColor::FromARGB(static_cast<std::uint32_t>(random()));
    return colors;
}

} // namespace

TEST(NyPixelOperator, EachOperationHasItsArithmetic)
{
    // Pixels are written as alpha, red, green, blue. In the row for Add, F0 + 64 stops at FF while
    // the target's alpha of 20 stays. In the row for AddAndOverflow, 64 + C8 makes 12C, of which
    // red keeps 2C without a carry into alpha, and a coverage of 0 doesn't hold the addition back.
    struct Case {
        NyColorOp op;
        std::uint32_t target;
        std::uint32_t color;
        int coverage;
        std::uint32_t result;
    };
    const Case cases[] = {
        {Alphablend, 0x10203040, 0xFFFFFFFF, 255, 0x10FEFEFE},
        {Alphablend, 0x00FF0180, 0xFF000000, 0, 0x00FE007F}, // even nothing takes one level away
        {Alphablend, 0x00000000, 0x80C86400, 128, 0x00321900},
        {Modulate, 0xFF804020, 0xFFFFFFFF, 255, 0xFF7F3F1F},
        {Modulate, 0xFF8040FF, 0xFF800000, 255, 0xFF3F0000},
        {Copy, 0x12345678, 0xFF010203, 128, 0x80010203},
        {Copy, 0x12345678, 0x7F010203, 255, 0x7F010203},
        {Overlay, 0x00FFFFFF, 0xFF010203, 100, 0x64010203},
        {Overlay, 0x00FFFFFF, 0xFF010203, 0, 0x00010203},
        {Overlay, 0xC8000000, 0xFFFFFFFF, 100, 0xFF636363},
        {Color, 0x55FF0000, 0xFF0000FF, 255, 0x550002FE}, // a red pixel takes the hue of blue
        {Color, 0x55404040, 0xFF0000FF, 255, 0x553F3F3F},
        {Invert, 0xFF00FF80, 0xFF123456, 255, 0xFFFE007E},
        {Add, 0x20F06400, 0xFF646464, 255, 0x20FFC864},
        {Subtract, 0x20F06400, 0xFF646464, 255, 0x208C0000},
        {Lighten, 0xFF000000, 0xFFFFFFFF, 128, 0xFF808080},
        {Lighten, 0xFF28140A, 0xFF282828, 255, 0xFF502814},
        {Darken, 0xFF000000, 0xFF000000, 255, 0xFF000000},
        {Darken, 0xFF64320A, 0xFFCDCDCD, 255, 0xFF321905},
        {Difference, 0xFF0A6400, 0xFF646464, 255, 0xFF590063}, // not where the pixel is brighter
        {IncContrast, 0xFF0A7FFF, 0xFFFFFFFF, 255, 0xFF097EFE},
        {IncContrast, 0xFF788C7F, 0xFF000000, 255, 0xFF07FE7E},
        {DecContrast, 0xFF0A7FFF, 0xFF808080, 255, 0xFF447EBE},
        {LightenByContrast, 0xFF007F40, 0xFFFFFFFF, 255, 0xFFFFFFFF},
        {LightenByContrast, 0xFF007F40, 0xFF7F7F7F, 255, 0xFF00FD7F},
        {DarkenByContrast, 0xFF00FFC0, 0xFF000000, 255, 0xFF000000},
        {DarkenByContrast, 0xFF40FFC0, 0xFF808080, 255, 0xFF00FF81},
        {AddAndOverflow, 0x01640000, 0x00C80102, 0, 0x012C0102},
    };
    for (const Case& test : cases) {
        // Find may return null, so the table can only hold operations that have an operator.
        const NyPixelOperator& pixelOperator = *NyPixelOperator::Find(test.op);
        const NyColor color = NyColor::FromARGB(test.color);
        NyColor filled = NyColor::FromARGB(test.target);
        NyColor blended = filled;
        pixelOperator.fill({&filled, 1, 1, 1}, color, test.coverage);
        // The flat colour serves here as a picture of one pixel, so blend has to agree with fill
        // to the last bit.
        pixelOperator.blend({&blended, 1, 1, 1}, &color, 1, test.coverage);
        EXPECT_EQ(filled.ToARGB(), test.result) << std::hex << "operation " << static_cast<int>(test.op)
                                                << " on " << test.target << " gives " << filled.ToARGB();
        EXPECT_EQ(blended, filled) << "operation " << static_cast<int>(test.op) << " with a picture";
    }
    // The values 1 to 16 have operators; None and the values just outside that range give null.
    EXPECT_EQ(NyPixelOperator::Find(None), nullptr);
    EXPECT_EQ(NyPixelOperator::Find(NyColorOp{17}), nullptr);
    EXPECT_EQ(NyPixelOperator::Find(NyColorOp{-1}), nullptr);
}

// All roads to a pixel agree, on every processor, and pixels in groups become what each would become alone.
TEST(NyPixelOperator, ManyPixelsChangeLikeOne)
{
    // The references below are made with the flag off; hadAVX2 keeps the real answer for the
    // second pass.
    const bool hadAVX2 = std::exchange(NyProcessorHasAVX2, false);
    std::mt19937 random(7);
    // Each operation meets each width from 1 to 40, so groups of pixels with every kind of
    // remainder occur.
    for (int round = 0; round < 16 * 40; ++round) {
        const int op = 1 + round % 16;
        const int width = 1 + round / 16;
        constexpr int Height = 2;
        const auto count = static_cast<std::size_t>(width * Height);
        const NyPixelOperator& pixelOperator = *NyPixelOperator::Find(NyColorOp{op});

        const std::vector<NyColor> before = RandomColors(random, count);
        const std::vector<NyColor> sources = RandomColors(random, count);
        const NyColor color = RandomColors(random, 1).front();
        const int alpha = static_cast<int>(random() % 256);
        std::vector<std::uint8_t> coverages(count);
        std::vector<NyPixelOperator::Dot> dots(count);
        std::vector<NyColor> filled = before, covered = before, inked = before, blended = before;
        for (std::size_t i = 0; i < count; ++i) {
            // At least a third of the coverages are zero, because cover and ink differ only there.
            coverages[i] = static_cast<std::uint8_t>(random() % 3 == 0 ? 0 : random());
            dots[i] = {static_cast<int>(i), coverages[i]};
            pixelOperator.fill({&filled[i], 1, 1, 1}, color, alpha);
            pixelOperator.fill({&covered[i], 1, 1, 1}, color, coverages[i]);
            // Ink leaves a pixel of coverage 0 alone, whereas cover still applies the operation,
            // which can change it: Alphablend takes a level away even then.
            if (coverages[i] > 0)
                inked[i] = covered[i];
            pixelOperator.blend({&blended[i], 1, 1, 1}, &sources[i], 1, alpha);
        }

        for (const bool hasAVX2 : {false, hadAVX2}) {
            NyProcessorHasAVX2 = hasAVX2;
            // Every call starts from a fresh copy of the same pixels, so no result depends on an
            // earlier one.
            const auto changed = [&](auto change) {
                std::vector<NyColor> pixels = before;
                change(NyPixelOperator::Area{pixels.data(), width, width, Height});
                return pixels;
            };
            using Area = NyPixelOperator::Area;
            ASSERT_EQ(filled, changed([&](const Area& area) { pixelOperator.fill(area, color, alpha); }))
                << op;
            ASSERT_EQ(covered, changed([&](const Area& area) {
                pixelOperator.cover(area, coverages.data(), width, color);
            })) << op;
            ASSERT_EQ(inked, changed([&](const Area& area) {
                pixelOperator.ink(area, coverages.data(), width, color);
            })) << op;
            ASSERT_EQ(covered, changed([&](const Area& area) {
                // Dots carry an index instead of a place. The rows follow each other without a
                // gap, so the index runs on from the first row into the second.
                pixelOperator.plot(area.pixels, dots.data(), width * Height, color);
            })) << op;
            ASSERT_EQ(blended, changed([&](const Area& area) {
                pixelOperator.blend(area, sources.data(), width, alpha);
            })) << op;
        }
        // The next round makes its references with the flag off again.
        NyProcessorHasAVX2 = false;
    }
    NyProcessorHasAVX2 = hadAVX2;
}
