#pragma once

#include "io/streams/NyStream.h"

// A stretch of another stream, with positions of its own. A stream that cannot seek must stand where the
// stretch begins.
class NyByteWindow final : public NyStream {
public:
    // What lies beyond the end of the stream is left out.
    NyByteWindow(NyStream& whole, std::int64_t offset, std::int64_t length);

    NyStream* GetSubstream() override { return &stream; }
    std::size_t Read(void* buffer, std::size_t size) override;
    // Only as much as fits.
    void Write(const void* data, std::size_t size) override;
    void Flush() override { stream.Flush(); }
    void Seek(std::int64_t offset, Origin origin = Origin::Start) override;
    std::int64_t GetPosition() override { return position; }
    std::int64_t GetSize() override { return extent; }
    bool IsEnd() override { return position == extent; }

private:
    std::size_t Approach(std::size_t size);

    NyStream& stream;
    std::int64_t start;
    std::int64_t extent;
    std::int64_t position = 0;
};
