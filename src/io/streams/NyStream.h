#pragma once

#include "core/NyObject.h"
#include "core/text/NyString.h"

#include <algorithm>
#include <array>
#include <bit>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

// Bytes in order: a file, memory, a connection, or a filter that works on another stream.
//
// An operation that a stream cannot offer throws. A filter never owns the stream beneath it. A stream belongs
// to one thread at a time.
class NyStream : public NyObject {
public:
    enum class Origin { Start, Current, End };

    // The stream that a filter works on.
    virtual NyStream* GetSubstream();

    // Returns fewer bytes than asked only at the end of the data, and 0 when nothing is left.
    virtual std::size_t Read(void* buffer, std::size_t size);
    virtual void Write(const void* data, std::size_t size);

    // Unless a stream knows better, it seeks forward only, by reading. The end stops it without an error.
    virtual void Seek(std::int64_t offset, Origin origin = Origin::Start);
    virtual std::int64_t GetPosition();
    virtual std::int64_t GetSize();
    virtual bool IsEnd();
    virtual bool IsOpen() { return true; }
    virtual void Flush();
    virtual void Truncate(); // cuts the stream at its position

    // For formats with fixed fields: a stream that ends too early throws.
    void ReadExactly(void* buffer, std::size_t size);
    template <std::integral Integer>
    Integer ReadLittleEndian();
    template <std::integral Integer>
    Integer ReadBigEndian();
    template <std::integral Integer>
    void WriteLittleEndian(Integer value)
    {
        Write(&value, sizeof value);
    }
    void CopyExactly(NyStream& target, std::uint64_t size);

    // One character per byte, without the line feed and carriage returns. False when the stream has ended.
    virtual bool ReadLine(NyString& line);
    NyString ReadRequiredLine();
    // UTF-8 without a byte-order mark.
    void WriteText(const NyString& text);
    void WriteLine(const NyString& text);
    void WriteZeros(std::size_t size);

    // These go on from the current position to the end.
    void CopyTo(NyStream& target, std::size_t mostBytes = SIZE_MAX);
    std::string ReadAll();
    // The same without a copy, where a stream has the bytes in memory. Otherwise the storage holds them.
    virtual std::string_view ReadAll(std::string& storage) { return storage = ReadAll(); }
    // These two can go back to the start first.
    NyString ReadAllAsHex(bool fromStart);
    // 8-bit text without control characters. A zero counts as a line feed.
    NyString ReadAllText(bool rewind = false);
    // Writes the bytes that the text spells in hexadecimal. An odd last digit is ignored.
    void WriteFromHex(const NyString& digits);
};

// For readers that find less in a stream than its format promises.
[[noreturn]] void ThrowStreamReadError();

template <std::integral Integer>
Integer NyStream::ReadLittleEndian()
{
    Integer value;
    ReadExactly(&value, sizeof value);
    return value;
}

template <std::integral Integer>
Integer NyStream::ReadBigEndian()
{
    std::array<std::uint8_t, sizeof(Integer)> bytes;
    ReadExactly(bytes.data(), bytes.size());
    std::reverse(bytes.begin(), bytes.end());
    return std::bit_cast<Integer>(bytes);
}
