#pragma once

#include "audiofiles/mpeg/NyByteSource.h"

// A stretch of a source, with positions of its own. A source that cannot seek must stand where the stretch
// begins; the window then only goes forward, and nothing is written to it.
class NyByteWindow final : public NyStream {
public:
    // What lies beyond the end of the source is left out.
    NyByteWindow(NyByteSource& whole, std::int64_t offset, std::int64_t length);

    // Whether the source can reach it. If not, there is nothing to read.
    bool IsOpen() override { return isOpen; }
    NyStream* GetSubstream() override { return &source; }
    std::size_t Read(void* buffer, std::size_t size) override;
    // Only as much as fits.
    void Write(const void* data, std::size_t size) override;
    void Flush() override { source.Flush(); }
    void Seek(std::int64_t offset, Origin origin = Origin::Start) override;
    std::int64_t GetPosition() override { return position; }
    std::int64_t GetSize() override { return extent; }
    bool IsEnd() override { return position == extent; }

private:
    std::size_t Approach(std::size_t size);

    NyByteSource& source;
    bool isOpen;
    std::int64_t start;
    std::int64_t extent;
    std::int64_t position = 0;
};
