#pragma once

#include "core/containers/NySharedMemory.h"
#include "io/streams/NyStream.h"

#include <span>

// Bytes in memory that can be shared with others: whoever writes first takes a private copy.
class NyMemoryStream : public NyStream {
public:
    static constexpr std::size_t MaxSize = 0x7FFFFFFF;

    NyMemoryStream() = default;

    // Works on the caller's memory, which must outlive its use here. Writes within its size change it in
    // place, longer ones go on in a private copy.
    void Attach(void* data, std::size_t size);
    // Only reads the caller's memory: a write goes on in a private copy.
    void AttachConstant(const void* data, std::size_t size);

    // The whole content, to be passed on without copying it.
    NySharedMemory GetSharedBuffer() const { return memory; }
    void SetShared(const NySharedMemory& content);
    std::span<const std::uint8_t> GetContent() const { return memory.Bytes(); }
    std::span<const std::uint8_t> GetUnread() const { return GetContent().subspan(position); }
    void Clear() { SetShared({}); }
    // Makes room for so many bytes. A longer content is cut to them.
    void Reserve(std::size_t size);

    std::size_t Read(void* buffer, std::size_t size) override;
    void Write(const void* data, std::size_t size) override;
    // Stops at both ends.
    void Seek(std::int64_t offset, Origin origin = Origin::Start) override;
    std::int64_t GetPosition() override { return static_cast<std::int64_t>(position); }
    std::int64_t GetSize() override { return static_cast<std::int64_t>(memory.Size()); }
    bool IsEnd() override { return position == memory.Size(); }
    void Flush() override { }
    // A zero byte is part of the line.
    bool ReadLine(NyString& line) override;
    using NyStream::ReadAll;
    std::string_view ReadAll(std::string& storage) override;

private:
    void MakeWritable();

    NySharedMemory memory;
    std::size_t position = 0;
    bool mayWriteToBorrowed = false;
};
