#pragma once

#include "io/streams/NyStream.h"

#include <array>

// Digests what is written to it: write, Finish, then take the digest as often as wanted.
class NyHashStream : public NyStream {
public:
    static constexpr std::size_t BlockSize = 64;
    using Words = std::array<std::uint32_t, 5>;

    void Write(const void* data, std::size_t size) override;
    void Finish();
    // Starts a new digest.
    void Reset();

    std::size_t GetDigestSize() const { return sizeof(std::uint32_t) * wordCount; }
    void WriteDigest(NyStream& target) const;
    NyString GetDigestText() const; // upper-case hexadecimal digits

protected:
    using Block = std::array<std::uint32_t, BlockSize / sizeof(std::uint32_t)>;

    explicit NyHashStream(std::size_t digestWords)
        : wordCount(digestWords)
    {
    }
    virtual void ProcessBlock(const Block& block, Words& state) const = 0;

private:
    static constexpr Words InitialState = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476, 0xC3D2E1F0};

    std::size_t wordCount;
    Words words = InitialState;
    std::array<std::uint8_t, BlockSize> pending;
    std::uint64_t total = 0; // bytes
};

class NyMD5Stream : public NyHashStream {
public:
    NyMD5Stream()
        : NyHashStream(4)
    {
    }

private:
    void ProcessBlock(const Block& block, Words& state) const override;
};

// RIPEMD-160.
class NyRIPEMDStream : public NyHashStream {
public:
    NyRIPEMDStream()
        : NyHashStream(5)
    {
    }

private:
    void ProcessBlock(const Block& block, Words& state) const override;
};
