#pragma once

#include "core/files/NyFileReplacement.h"
#include "io/streams/NyStream.h"

#include <cstdio>
#include <memory>

// A file on disk.
class NyStdFileStream : public NyStream {
public:
    enum Mode {
        OpenRead,
        OpenReadWrite, // an existing file
        OpenCreate,    // a new file that takes the place of an old one when it is closed
    };

    NyStdFileStream() = default;
    NyStdFileStream(const NyString& fileName, Mode mode) { Open(fileName, mode); }
    NyStdFileStream(const NyStdFileStream&) = delete;
    NyStdFileStream& operator=(const NyStdFileStream&) = delete;
    ~NyStdFileStream() override;

    // An empty name opens the last file again.
    void Open(const NyString& fileName, Mode mode);
    // Whoever has written calls it at the end: only it reports that the last bytes did not reach the disk,
    // and a created file without it never was.
    void Close();

    std::size_t Read(void* buffer, std::size_t size) override;
    void Write(const void* data, std::size_t size) override;
    void Seek(std::int64_t offset, Origin origin = Origin::Start) override;
    std::int64_t GetPosition() override;
    std::int64_t GetSize() override;
    // Measured by the size that the file had when it was opened.
    bool IsEnd() override { return GetPosition() >= sizeAtOpen; }
    bool IsOpen() override { return file != nullptr; }
    void Flush() override;
    void Truncate() override;

protected:
    std::FILE* file = nullptr;

private:
    enum class Direction { None, Reading, Writing };

    void EnsureOpen() const;
    void Turn(Direction next);
    void CheckWritten(bool isWritten) const;

    NyString name;
    std::unique_ptr<NyFileReplacement> replacement; // of a file that is being created
    Direction direction = Direction::None;
    std::int64_t sizeAtOpen = 0;
};
