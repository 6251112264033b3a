/*
 * Reads and writes PNG pictures through libpng, with a stream as source or target of the bytes.
 * PNGFile owns the library's structures, and its Run is the place a library error jumps back to
 * and becomes an exception. Loading takes two runs: the first reads the header and sets up the
 * conversions, then the bitmap is created between the runs, and the second fills its rows. Plain
 * gray and paletted pictures become indexes with a palette, others become colours. Saving gathers
 * its palette first and then writes in a single run.
 */
#include "bitmaps/NyBitmap.h"
#include "core/NyException.h"
#include "io/streams/NyStdFileStream.h"

#include <algorithm>
#include <csetjmp>
#include <png.h>

namespace {

// libpng requires that its error handler does not return. The jump lands in the setjmp of the Run
// that is active.
[[noreturn]] void Fail(png_structp png, png_const_charp)
{
    png_longjmp(png, 1);
}

void IgnoreWarning(png_structp, png_const_charp) { }

NyStream& StreamOf(png_structp png)
{
    return *static_cast<NyStream*>(png_get_io_ptr(png));
}

// The library is written in C: no exception may pass through it.
void ReadBytes(png_structp png, png_bytep bytes, std::size_t size)
{
    // A short read counts as a failure too. The error is raised only after the guarded call has
    // ended, so the long jump does not skip the lambda or what it holds.
    const bool isRead =
        GuardEntrance("NyBitmap::LoadPNG", false, [&] { return StreamOf(png).Read(bytes, size) == size; });
    if (!isRead)
        png_error(png, "read error");
}

void WriteBytes(png_structp png, png_bytep bytes, std::size_t size)
{
    // The comma drops the result of Write, so the block counts as written once that call returns.
    const bool isWritten =
        GuardEntrance("NyBitmap::SavePNG", false, [&] { return StreamOf(png).Write(bytes, size), true; });
    if (!isWritten)
        png_error(png, "write error");
}

// Must exist although it does nothing: given a null flush function, libpng falls back on its own,
// which takes the stream pointer for a C FILE.
void FlushBytes(png_structp) { }

// The two structures with which the library reads or writes one image.
class PNGFile {
public:
    enum Mode { Read, Write };

    PNGFile(NyStream& stream, Mode fileMode)
        : mode(fileMode)
    {
        const auto create = mode == Read ? png_create_read_struct : png_create_write_struct;
        png = create(PNG_LIBPNG_VER_STRING, nullptr, Fail, IgnoreWarning);
        if (!png)
            throw NyException("Could not initialize libpng.");
        info = png_create_info_struct(png);
        if (!info) {
            // The destructor does not run for an object whose constructor throws, so the first
            // structure has to be released here.
            Destroy();
            throw NyException("Could not initialize libpng info structure.");
        }
        if (mode == Read)
            png_set_read_fn(png, &stream, ReadBytes);
        else
            png_set_write_fn(png, &stream, WriteBytes, FlushBytes);
    }
    // A copy would destroy the same two structures a second time.
    PNGFile(const PNGFile&) = delete;
    PNGFile& operator=(const PNGFile&) = delete;
    ~PNGFile() { Destroy(); }

    // The library leaves its calls by a long jump when they fail. So nothing that needs a destructor may be
    // made in them.
    template <class Calls>
    void Run(Calls calls)
    {
        // setjmp gives 0 when it is first passed and another value when Fail jumps back. It is set
        // anew for each run, because a jump into a Run that has already returned would be
        // undefined.
        if (setjmp(png_jmpbuf(png)) != 0)
            throw NyException("Error loading a PNG file.");
        calls(png, info);
    }

private:
    void Destroy()
    {
        // Either structure may still be null here, which libpng accepts. The mode picks the
        // function that matches the one used for creation.
        if (mode == Read)
            png_destroy_read_struct(&png, &info, nullptr);
        else
            png_destroy_write_struct(&png, &info);
    }

    Mode mode;
    png_structp png = nullptr;
    png_infop info = nullptr;
};

// Entry i is the gray of brightness i, so an 8-bit gray sample can serve as an index unchanged.
NyPalette GetGrays()
{
    NyPalette palette;
    for (int i = 0; i < 256; ++i)
        palette[static_cast<std::size_t>(i)] = NyColor::FromRGB(i, i, i);
    return palette;
}

// Colours that the file does not give are black.
void ReadPalette(png_structp png, png_infop info, NyPalette& palette)
{
    // These stay null and 0 when the file lacks the chunk, and the loop below then does nothing.
    png_colorp colors = nullptr;
    png_bytep alphas = nullptr;
    int colorCount = 0;
    int alphaCount = 0;
    png_get_PLTE(png, info, &colors, &colorCount);
    png_get_tRNS(png, info, &alphas, &alphaCount, nullptr);
    palette.fill(NyColor::FromRGB(0, 0, 0));
    for (int i = 0; i < colorCount; ++i) {
        // The transparency chunk may be shorter than the palette. With 16 colours and 3 alphas,
        // entries 0 to 2 take theirs and 3 to 15 are opaque.
        const int alpha = i < alphaCount ? alphas[i] : 255;
        palette[static_cast<std::size_t>(i)] =
            NyColor::FromRGB(colors[i].red, colors[i].green, colors[i].blue, alpha);
    }
}

// Asks for pixels as they lie in a bitmap.
void ExpandToPixels(png_structp png)
{
    // Turns low depths into 8 bits and a transparent colour into an alpha channel. The filler of
    // 255 is added only where there is no alpha yet, and the order ends as blue, green, red,
    // alpha.
    png_set_expand(png);
    png_set_gray_to_rgb(png);
    png_set_add_alpha(png, 255, PNG_FILLER_AFTER);
    png_set_bgr(png);
}

} // namespace

// The old picture is freed at the start, so a failed load leaves the bitmap empty. The new one is
// built in a local and moved in at the end, so a half-read picture does not show up here.
void NyBitmap::LoadPNG(NyStream& stream, std::int64_t mostPixels)
{
    // Carries plain values from the first run to the second. It lives outside both, so a jump out
    // of a run does not pass over its lifetime.
    struct {
        NyVector2DT<int> size;
        bool isPaletted;
        int passes;
        std::size_t rowBytes;
    } image{};
    NyPalette palette = GetGrays();
    NyBitmap loaded;

    Free();
    PNGFile file(stream, PNGFile::Read);
    file.Run([&](png_structp png, png_infop info) {
        constexpr png_uint_32 SkipTexts = 1; // they swell as well
        // For libpng a limit of 1 means that no such chunk is kept, while 0 would mean no limit.
        png_set_chunk_cache_max(png, SkipTexts);
        png_read_info(png, info);
        // Comes before the bitmap is created, so that a header with a huge size is turned down
        // before memory is taken for it.
        CheckFileSize(png_get_image_width(png, info), png_get_image_height(png, info), mostPixels);
        const int type = png_get_color_type(png, info);
        // Gray with a transparent shade cannot use the gray palette, whose entries are opaque, so
        // it is loaded as colours.
        const bool isGray = type == PNG_COLOR_TYPE_GRAY && !png_get_valid(png, info, PNG_INFO_tRNS);
        image.isPaletted = isGray || type == PNG_COLOR_TYPE_PALETTE;
        if (type == PNG_COLOR_TYPE_PALETTE)
            ReadPalette(png, info, palette);

        // Brings 16-bit samples down to 8; lower depths are left to the branches below.
        png_set_scale_16(png);
        // Gray samples are scaled, while packed indexes are only spread to a byte each: a 4-bit 15
        // becomes gray 255, but stays index 15.
        if (isGray)
            png_set_expand_gray_1_2_4_to_8(png);
        else if (image.isPaletted)
            png_set_packing(png);
        else
            ExpandToPixels(png);
        // Gives 7 for an interlaced picture and 1 for others. It has to be called before the
        // update below.
        image.passes = png_set_interlace_handling(png);
        // Makes the information describe the converted rows. Asked earlier, the row size would be
        // that of the stored data.
        png_read_update_info(png, info);
        image.size = {static_cast<int>(png_get_image_width(png, info)),
            static_cast<int>(png_get_image_height(png, info))};
        image.rowBytes = png_get_rowbytes(png, info);
    });

    if (image.isPaletted)
        loaded.CreatePaletted(image.size, palette);
    else
        loaded.Create(image.size);
    auto* rows = image.isPaletted ? loaded.Indexes() : reinterpret_cast<png_bytep>(loaded.Pixels());
    // The distance between two rows of the bitmap, in bytes: one for an index, a whole NyColor for
    // a colour.
    const std::size_t expected = loaded.RowStart(1) * (image.isPaletted ? 1 : sizeof(NyColor));
    file.Run([&](png_structp png, png_infop) {
        // libpng writes a full row without knowing the room there is, so a different size must
        // stop the load before the first row.
        if (image.rowBytes != expected)
            png_error(png, "unexpected row size");
        // Each pass of an interlaced picture adds pixels to the rows left by the pass before, so
        // all passes go over the same memory.
        for (int pass = 0; pass < image.passes; ++pass) {
            for (int y = 0; y < loaded.Height(); ++y)
                png_read_row(png, rows + static_cast<std::size_t>(y) * expected, nullptr);
        }
    });
    if (image.isPaletted)
        loaded.ApplyPalette();
    *this = std::move(loaded);
}

void NyBitmap::LoadPNGFile(const NyString& path, std::int64_t mostPixels)
{
    NyStdFileStream file(path, NyStdFileStream::OpenRead);
    LoadPNG(file, mostPixels);
}

void NyBitmap::SavePNG(NyStream& stream) const
{
    if (IsEmpty())
        throw NyException("Empty image cannot be saved to PNG.");

    // Filled before the run, from which errors leave by a jump. Without a palette the loop ends at
    // once and neither array is used.
    std::array<png_color, 256> colors;
    std::array<png_byte, 256> alphas{};
    for (std::size_t i = 0; IsPaletted() && i < colors.size(); ++i) {
        colors[i] = {Palette()[i].red, Palette()[i].green, Palette()[i].blue};
        alphas[i] = Palette()[i].alpha;
    }
    const bool isOpaque = std::count(alphas.begin(), alphas.end(), 255) == 256;

    PNGFile file(stream, PNGFile::Write);
    file.Run([&](png_structp png, png_infop info) {
        png_set_compression_level(png, 9);
        png_set_IHDR(png, info, static_cast<png_uint_32>(Width()), static_cast<png_uint_32>(Height()), 8,
            IsPaletted() ? PNG_COLOR_TYPE_PALETTE : PNG_COLOR_TYPE_RGB_ALPHA, PNG_INTERLACE_NONE,
            PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
        if (IsPaletted()) {
            png_set_PLTE(png, info, colors.data(), static_cast<int>(colors.size()));
            // The transparency chunk is left out when all 256 entries have alpha 255.
            if (!isOpaque)
                png_set_tRNS(png, info, alphas.data(), static_cast<int>(alphas.size()), nullptr);
        }
        png_write_info(png, info);
        // Rows lie in memory as blue, green, red, alpha; libpng swaps them while writing, as a PNG
        // stores red first.
        if (!IsPaletted())
            png_set_bgr(png);
        for (int y = 0; y < Height(); ++y)
            png_write_row(
                png, IsPaletted() ? Indexes() + RowStart(y) : reinterpret_cast<png_const_bytep>(Row(y)));
        png_write_end(png, info);
    });
}

void NyBitmap::SavePNGFile(const NyString& path) const
{
    NyStdFileStream file(path, NyStdFileStream::OpenCreate);
    SavePNG(file);
    file.Close();
}
