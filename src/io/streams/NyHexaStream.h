#pragma once

#include "io/streams/NyStream.h"

// The bytes whose hexadecimal text lies in another stream. Positions and sizes count bytes, not digits.
class NyHexaStream : public NyStream {
public:
    explicit NyHexaStream(NyStream& textStream)
        : text(textStream)
    {
    }

    std::size_t Read(void* buffer, std::size_t size) override;
    void Write(const void* data, std::size_t size) override;
    void Seek(std::int64_t offset, Origin origin = Origin::Start) override { text.Seek(2 * offset, origin); }
    std::int64_t GetPosition() override { return text.GetPosition() / 2; }
    std::int64_t GetSize() override { return text.GetSize() / 2; }
    bool IsEnd() override { return text.IsEnd(); }
    void Flush() override { text.Flush(); }

private:
    NyStream& text;
};
