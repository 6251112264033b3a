/*
 * Times fills, blits, tiles, glyphs, lines and stretching of NyRasteriser, most of them next to a
 * pixman version. Run drives the square pictures: it prepares a Pictures, calls the given drawing
 * once per round and reports pixels per second. Both libraries draw into NyBitmap memory, which
 * Wrap lends to pixman without a copy. The text benchmarks keep loops of their own, because layout
 * and glyph preparation must stay out of the timing.
 */
#include "raster/NyRasteriser.h"

#include "graphics/NyTextLayout.h"

#include <benchmark/benchmark.h>
#include <pixman.h>

#include <algorithm>
#include <memory>
#include <vector>

// Each primitive stands beside the same work done by pixman. The argument is the side of a square in pixels:
// a button, a control, a window.

namespace {

using enum NyColorOp;

constexpr NyColor Translucent = NyColor::FromARGB(0x80406080);
// The same colour as above: red 0x40 times alpha 0x80 / 0xFF is about 0x20, and doubling the byte
// gives the 16 bits that pixman wants, 0x2020.
constexpr pixman_color_t TranslucentForPixman = {0x2020, 0x3030, 0x4040, 0x8080}; // premultiplied

using Image = std::unique_ptr<pixman_image_t, decltype(&pixman_image_unref)>;

// The image only borrows the pixels, so the bitmap has to outlive it. The last argument is the
// length of a row in bytes, for rows that follow each other without gaps.
Image Wrap(NyBitmap& bitmap)
{
    return {pixman_image_create_bits(PIXMAN_a8r8g8b8, bitmap.Width(), bitmap.Height(),
                reinterpret_cast<std::uint32_t*>(bitmap.Pixels()), 4 * bitmap.Width()),
        pixman_image_unref};
}
Image Solid(const pixman_color_t& color)
{
    return {pixman_image_create_solid_fill(&color), pixman_image_unref};
}

// The order of the members matters: side gives the bitmaps their size, and the images point into
// the bitmaps. Destruction runs backwards, so the images let go before the pixels are freed.
struct Pictures {
    explicit Pictures(const benchmark::State& state)
        : side(static_cast<int>(state.range(0)))
    {
        target.Fill(NyColor::FromARGB(0xFF808080));
        // The last argument runs from 64 to 191, so no pixel is fully clear or fully opaque and
        // blending has no shortcut to take. The colours stay at 63 or less, below that value, as
        // they must in premultiplied pixels.
        for (int y = 0; y < side; ++y) {
            for (int x = 0; x < side; ++x)
                source.Row(y)[x] = NyColor::FromRGB(x & 63, y & 63, 30, 64 + ((x + y) & 127));
        }
    }
    void Count(benchmark::State& state) const
    {
        // This kind of counter is multiplied by the number of rounds and divided by the time: a
        // side of 1000 at 1 ms a round shows as 1e9 pixels per second.
        state.counters["pixels"] =
            benchmark::Counter(double(side) * side, benchmark::Counter::kIsIterationInvariantRate);
    }

    int side;
    NyBitmap target{{side, side}};
    NyBitmap source{{side, side}};
    Image pixmanTarget = Wrap(target);
    Image pixmanSource = Wrap(source);
};

// The target is not restored between rounds, so a blend works on what the rounds before it left.
template <class Draw>
void Run(benchmark::State& state, Draw draw)
{
    Pictures pictures(state);
    for (auto step : state) {
        draw(pictures);
        benchmark::ClobberMemory();
    }
    pictures.Count(state);
}

void Composite(pixman_op_t op, pixman_image_t* source, const Pictures& to)
{
    pixman_image_composite32(op, source, nullptr, to.pixmanTarget.get(), 0, 0, 0, 0, 0, 0, to.side, to.side);
}

void FillCopy(benchmark::State& state)
{
    // The rasteriser is built in every round, so its construction is part of the time.
    Run(state,
        [](Pictures& p) { NyRasteriser(p.target).FillRectangle(p.target.Bounds(), Translucent, Copy); });
}
void FillCopyPixman(benchmark::State& state)
{
    Run(state, [](Pictures& p) {
        // Here pixman counts the row length in 32-bit words, not in bytes: the side itself, not
        // four times the side.
        pixman_fill(reinterpret_cast<std::uint32_t*>(p.target.Pixels()), p.side, 32, 0, 0, p.side, p.side,
            Translucent.ToARGB());
    });
}
void FillBlend(benchmark::State& state)
{
    Run(state, [](Pictures& p) {
        NyRasteriser(p.target).FillRectangle(p.target.Bounds(), Translucent, Alphablend);
    });
}
void FillBlendPixman(benchmark::State& state)
{
    // Made once, so that only the compositing is timed.
    const Image color = Solid(TranslucentForPixman);
    Run(state, [&](Pictures& p) { Composite(PIXMAN_OP_OVER, color.get(), p); });
}
void BlitCopy(benchmark::State& state)
{
    Run(state, [](Pictures& p) { NyRasteriser(p.target).BitBltCopy(p.target.Bounds(), p.source, {0, 0}); });
}
void BlitCopyPixman(benchmark::State& state)
{
    Run(state, [](Pictures& p) { Composite(PIXMAN_OP_SRC, p.pixmanSource.get(), p); });
}
void BlitBlend(benchmark::State& state)
{
    Run(state, [](Pictures& p) {
        NyRasteriser(p.target).BitBlt(p.target.Bounds(), p.source, {0, 0}, 255, Alphablend);
    });
}
void BlitBlendPixman(benchmark::State& state)
{
    Run(state, [](Pictures& p) { Composite(PIXMAN_OP_OVER, p.pixmanSource.get(), p); });
}

// A texture of 2 by 2 pixels.
void Tiles(benchmark::State& state)
{
    Run(state, [](Pictures& p) {
        NyRasteriser(p.target).PatBlt(p.target.Bounds(), p.source, {0, 0, 1, 1}, 255, Alphablend, {0, 0});
    });
}
void TilesPixman(benchmark::State& state)
{
    NyBitmap texture({2, 2});
    texture.Fill(Translucent);
    const Image tile = Wrap(texture);
    // Without a repeat, everything outside the 2 by 2 pixels would be transparent, and just one
    // corner of the target would be drawn.
    pixman_image_set_repeat(tile.get(), PIXMAN_REPEAT_NORMAL);
    Run(state, [&](Pictures& p) { Composite(PIXMAN_OP_OVER, tile.get(), p); });
}

// A line of text whose glyphs are rendered and placed: what remains is putting them onto the picture.
struct PlacedText {
    // The mask is borrowed: it must stay valid after the temporary layout that handed it out is
    // gone.
    struct Glyph {
        const NyAlphaMask* mask;
        NyRasteriser::Point at;
    };

    explicit PlacedText(const benchmark::State& state)
    {
        font.Open("DejaVu Sans", false, false, true);
        font.SetSize(static_cast<double>(state.range(0)), 0);
        const NyString text = "Mid 2.4 kHz -12.5 dB collides with Vocals";
        NyTextLayout(text, font, target.Width(), NyTextFlags::SingleLine)
            .Place(target.Bounds(), [&](const NyAlphaMask& mask, NyRasteriser::Point at) {
                glyphs.push_back({&mask, at});
            });
    }

    NyFont font;
    std::vector<Glyph> glyphs;
    NyBitmap target{{600, 32}};
};

void Glyphs(benchmark::State& state)
{
    PlacedText text(state);
    for (auto step : state) {
        for (const PlacedText::Glyph& glyph : text.glyphs)
            NyRasteriser(text.target)
                .MaskBlt(
                    glyph.mask->Bounds().MovedBy(glyph.at), *glyph.mask, {0, 0}, Translucent, Alphablend);
        benchmark::ClobberMemory();
    }
}

void GlyphsPixman(benchmark::State& state)
{
    PlacedText text(state);
    const Image to = Wrap(text.target);
    const Image color = Solid(TranslucentForPixman);
    pixman_glyph_cache_t* cache = pixman_glyph_cache_create();
    // Glyphs can only be inserted into a frozen cache, and while it is frozen none are evicted.
    // The pointers in line depend on that until the loop has ended.
    pixman_glyph_cache_freeze(cache);
    std::vector<pixman_glyph_t> line;
    for (PlacedText::Glyph& glyph : text.glyphs) {
        // With null for the bits pixman allocates them, and rounds rows up to four bytes: a width
        // of 5 takes 8. Hence the copy goes row by row with the stride that it reports.
        const Image image{
            pixman_image_create_bits(PIXMAN_a8, glyph.mask->Width(), glyph.mask->Height(), nullptr, 0),
            pixman_image_unref};
        auto* bytes = reinterpret_cast<std::uint8_t*>(pixman_image_get_data(image.get()));
        for (int y = 0; y < glyph.mask->Height(); ++y)
            std::copy_n(
                glyph.mask->Row(y), glyph.mask->Width(), bytes + y * pixman_image_get_stride(image.get()));
        // The address of the placed glyph is its key, which is why the loop takes references: a
        // local copy could give each glyph the same address. The cache keeps its own copy of the
        // image, so this one may go at the end of the step.
        line.push_back(
            {glyph.at.x, glyph.at.y, pixman_glyph_cache_insert(cache, &glyph, nullptr, 0, 0, image.get())});
    }
    for (auto step : state) {
        pixman_composite_glyphs_no_mask(PIXMAN_OP_OVER, color.get(), to.get(), 0, 0, 0, 0, cache,
            static_cast<int>(line.size()), line.data());
        benchmark::ClobberMemory();
    }
    // A cache has to be thawed before it can be destroyed.
    pixman_glyph_cache_thaw(cache);
    pixman_glyph_cache_destroy(cache);
}

// Curves and stretched frames have no exact counterpart elsewhere.
void Curve(benchmark::State& state)
{
    NyBitmap target({1000, 300});
    for (auto step : state) {
        // The starting point is kept in the bitmap, so each round must go back to the left edge.
        // The heights zigzag between 150 and 249: x = 1, 2, 3 gives 187, 224, 161.
        target.currentPointDouble = {0, 150};
        for (int x = 1; x < 1000; ++x)
            NyRasteriser(target).LineToDouble({double(x), 150.0 + x * 37 % 100}, Translucent, Alphablend);
        benchmark::ClobberMemory();
    }
}
void Stretch(benchmark::State& state)
{
    Run(state, [](Pictures& p) {
        NyRasteriser(p.target).StretchBlt(
            p.target.Bounds(), p.source, {3, 3, p.side / 2, p.side / 2}, 255, Alphablend);
    });
}

#define SIDES Arg(24)->Arg(300)->Arg(1000)
BENCHMARK(FillCopy)->SIDES;
BENCHMARK(FillCopyPixman)->SIDES;
BENCHMARK(BlitCopy)->SIDES;
BENCHMARK(BlitCopyPixman)->SIDES;
BENCHMARK(FillBlend)->SIDES;
BENCHMARK(FillBlendPixman)->SIDES;
BENCHMARK(BlitBlend)->SIDES;
BENCHMARK(BlitBlendPixman)->SIDES;
BENCHMARK(Tiles)->SIDES;
BENCHMARK(TilesPixman)->SIDES;
// The argument is the font size here, not a side.
BENCHMARK(Glyphs)->Arg(11)->Arg(20);
BENCHMARK(GlyphsPixman)->Arg(11)->Arg(20);
BENCHMARK(Stretch)->SIDES;
BENCHMARK(Curve);

} // namespace
