#pragma once

#include "io/streams/NyStream.h"

#include <cstdio>

// The standard input and output of the process.
class NyConsoleStream : public NyStream {
public:
    std::size_t Read(void* buffer, std::size_t size) override { return std::fread(buffer, 1, size, stdin); }
    void Write(const void* data, std::size_t size) override { std::fwrite(data, 1, size, stdout); }
    void Flush() override { std::fflush(stdout); }
    bool IsEnd() override { return std::feof(stdin) != 0; }
};
