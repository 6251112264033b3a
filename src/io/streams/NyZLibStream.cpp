/*
 * Runs zlib between the caller and another stream, with one buffer for the compressed side.
 * Writing passes output on as soon as it is produced; reading refills the buffer when its input is
 * used up and inflates straight into the caller's memory. The state tells which direction works
 * and how zlib is released, and becomes Ended after Finish or at the end of the compressed data.
 */
#include "io/streams/NyZLibStream.h"

#include "core/NyException.h"

namespace {

constexpr std::size_t MaxPiece = std::size_t{1} << 30; // zlib counts in 32 bits

// Real documents stay far below one of these; a few bytes that fill the memory pass both.
constexpr std::int64_t FreeSize = 64 << 20;
constexpr std::uint64_t MaxExpansion = 200;

} // namespace

NyZLibStream::NyZLibStream(NyStream& compressedStream, Mode mode, int quality)
    : compressed(compressedStream)
    , state(mode == Deflate ? State::Deflating : State::Inflating)
{
    // Maps quality to zlib's levels 0 to 9: 100 gives 99 / 10 = 9, 55 gives 5, and 1 gives 0,
    // which stores without compressing.
    if (mode == Deflate && deflateInit(&zlib, std::clamp((quality - 1) / 10, 0, 9)) != Z_OK)
        throw NyException(NyError::Open, "Could not initialize deflating.");
    if (mode == Inflate && inflateInit(&zlib) != Z_OK)
        throw NyException(NyError::Open, "Could not initialize inflating.");
}

NyZLibStream::~NyZLibStream()
{
    End();
}

void NyZLibStream::End()
{
    // The state makes a second call harmless, so the destructor may follow Finish.
    if (state == State::Deflating)
        deflateEnd(&zlib);
    else if (state == State::Inflating)
        inflateEnd(&zlib);
    state = State::Ended;
}

void NyZLibStream::Write(const void* data, std::size_t size)
{
    if (state != State::Deflating)
        return NyStream::Write(data, size);
    const auto* bytes = static_cast<const Bytef*>(data);
    while (size > 0) {
        const std::size_t piece = std::min(size, MaxPiece);
        zlib.next_in = const_cast<Bytef*>(bytes);
        zlib.avail_in = static_cast<uInt>(piece);
        DeflateInput(Z_NO_FLUSH);
        bytes += piece;
        size -= piece;
        total += static_cast<std::int64_t>(piece);
    }
}

void NyZLibStream::Finish()
{
    if (state != State::Deflating)
        return;
    DeflateInput(Z_FINISH);
    End();
}

void NyZLibStream::DeflateInput(int flush)
{
    // A full output buffer may mean that zlib holds more, so this goes on until some room is left;
    // by then the input has been used up.
    do {
        zlib.next_out = buffer.data();
        zlib.avail_out = static_cast<uInt>(buffer.size());
        deflate(&zlib, flush);
        if (const std::size_t produced = buffer.size() - zlib.avail_out)
            compressed.Write(buffer.data(), produced);
    } while (zlib.avail_out == 0);
}

std::size_t NyZLibStream::Read(void* target, std::size_t size)
{
    if (state == State::Deflating)
        return NyStream::Read(target, size);
    auto* const bytes = static_cast<Bytef*>(target);
    std::size_t done = 0;
    // Goes on until the request is filled, because a short count tells callers that the data has
    // ended.
    while (done < size && state == State::Inflating)
        done += InflateInto(bytes + done, std::min(size - done, MaxPiece));
    return done;
}

// Returns the number of bytes that one step has given.
std::size_t NyZLibStream::InflateInto(std::uint8_t* target, std::size_t size)
{
    if (zlib.avail_in == 0)
        Refill();
    zlib.next_out = target;
    zlib.avail_out = static_cast<uInt>(size);
    const int result = inflate(&zlib, Z_SYNC_FLUSH);
    const std::size_t produced = size - zlib.avail_out;
    total += static_cast<std::int64_t>(produced);

    // Tested after each step, so bytes of earlier steps may have been handed out already. At
    // 100,000,000 bytes the quotient is 500,000, and fewer compressed bytes than that throw.
    const bool isBoundless =
        total > FreeSize && static_cast<std::uint64_t>(total) / MaxExpansion > zlib.total_in;
    if ((result != Z_OK && result != Z_STREAM_END) || isBoundless)
        throw NyException(NyError::Data, "Source compressed stream has invalid content.");
    if (result == Z_STREAM_END)
        End();
    return produced;
}

void NyZLibStream::Refill()
{
    zlib.next_in = buffer.data();
    zlib.avail_in = static_cast<uInt>(compressed.Read(buffer.data(), buffer.size()));
    // zlib has not met the end of its data yet, so an empty source means that the data was cut
    // off.
    if (zlib.avail_in == 0)
        throw NyException("Source compressed stream has invalid content.");
}
