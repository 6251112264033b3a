#pragma once

#include "audiofiles/mpeg/BitOrder.h"
#include "io/streams/NyStream.h"

#include <optional>
#include <span>
#include <vector>

// Reads another stream so that one can look ahead, and writes to it. Nothing here fails at the end: missing
// bytes count as 0.
class NyByteSource final : public NyStream {
public:
    enum class Access { Forward, Seekable };

    // Positions are those of a seekable stream; otherwise they count from here.
    explicit NyByteSource(NyStream& source, Access sourceAccess = Access::Forward);

    // The next bytes, fewer only at the end. They are valid until the next operation.
    std::span<const std::uint8_t> Peek(std::size_t size);
    bool StartsWith(std::string_view text);
    std::size_t Skip(std::size_t size);
    // Up to four bytes, the highest first.
    std::uint32_t PeekNumber(int size);
    std::uint32_t TakeNumber(int size);
    // Up to 32 bits, from where the last ones ended. Align before bytes are taken again.
    std::uint32_t TakeBits(int count);
    void SkipBits(std::size_t count);
    void AlignToByte() { SkipBits((8 - bitsTaken) % 8); }
    // Of the bytes that were taken from the stream, those that are still to be read.
    std::size_t CountBuffered() const { return buffer.size() - next; }
    // A seekable stream is left at the position; any other one ends here.
    void StopReading();
    // What is written after it is lost.
    void StopWriting();

    bool IsSeekable() const { return access == Access::Seekable; }
    NyStream* GetSubstream() override { return &stream; }
    std::size_t Read(void* target, std::size_t size) override;
    // A seekable stream is written to at the position, any other one where it stands.
    void Write(const void* data, std::size_t size) override;
    void Flush() override { stream.Flush(); }
    std::int64_t CountWritten() const { return written; }
    // Stops at both ends. One that is not seekable only goes forward.
    void Seek(std::int64_t offset, Origin origin = Origin::Start) override;
    std::int64_t GetPosition() override { return position; }
    std::int64_t GetSize() override { return stream.GetSize(); }
    bool IsEnd() override { return Peek(1).empty(); }

    std::size_t readBufferSize = 16384;
    BitOrder bitOrder = BitOrder::HighestFirst;
    NyStream* copyTarget = nullptr;       // gets every byte that is read or skipped, and moves along
    std::optional<std::uint8_t> fillByte; // what Read gives for the bytes that are missing
    bool hasReadError = false;            // fewer bytes were read or skipped than asked; the user clears it
    bool hasWriteError = false;           // likewise, for written ones

private:
    std::size_t Take(std::uint8_t* target, std::size_t size);
    std::size_t WriteThrough(const void* data, std::size_t size);

    NyStream& stream;
    Access access;
    std::int64_t position;
    std::vector<std::uint8_t> buffer;
    std::size_t next = 0;      // in the buffer
    std::size_t bitsTaken = 0; // of the next byte
    std::int64_t written = 0;
    bool isReadingStopped = false;
    bool isWritingStopped = false;
};
