#pragma once

#include "io/streams/NyStdFileStream.h"

#include <cstdio>

// The standard input and output of the process. Positions and the size are those of the input, which has them
// when it comes from a file.
class NyConsoleStream : public NyStdFileStream {
public:
    NyConsoleStream() { file = stdin; }
    ~NyConsoleStream() override { file = nullptr; }

    void Write(const void* data, std::size_t size) override { std::fwrite(data, 1, size, stdout); }
    void Flush() override { std::fflush(stdout); }
    bool IsEnd() override { return std::feof(stdin) != 0; }

private:
    // The handles stay those of the process.
    using NyStdFileStream::Close;
    using NyStdFileStream::Open;
};
