#pragma once

#include "io/streams/NyStream.h"

#include <memory>
#include <span>
#include <vector>

// A filter that codes its bytes in blocks of a fixed size. One object serves one pass over the data: writes
// and then Finish, or reads until one comes short.
class NyBufferingStream : public NyStream {
public:
    enum Direction { Reading, Writing };
    using Block = std::span<std::uint8_t>;
    using ConstBlock = std::span<const std::uint8_t>;
    class BlockModificationProcessor;
    class CBCBlockModification;

    ~NyBufferingStream() override;

    // Starts a new pass.
    void SetBlockSizes(std::size_t plainSize, std::size_t codedSize);
    void SetBlockModification(std::unique_ptr<BlockModificationProcessor> stage); // null: the default

    std::size_t Read(void* buffer, std::size_t size) override;
    void Write(const void* data, std::size_t size) override;
    // Writes the incomplete last block, which is lost otherwise.
    virtual void Finish();

    const Direction direction; // a note for the owner

protected:
    NyBufferingStream(NyStream& codedSide, Direction use);

    virtual bool IsReadyFor(Direction) const { return true; }
    virtual void EncodeBlock(ConstBlock plain, Block coded) = 0;
    virtual void DecodeBlock(ConstBlock coded, Block plain) = 0;

private:
    void RequireReady(Direction use) const;
    void WriteBlock();
    ConstBlock ReadBlock();

    NyStream& other;
    std::unique_ptr<BlockModificationProcessor> processor;
    std::vector<std::uint8_t> plainBlock;
    std::vector<std::uint8_t> codedBlock;
    std::size_t gathered = 0; // bytes in the plain block that wait to be written
    ConstBlock unread;        // what is left of the block read last
};

// Decides how blocks are chained and what becomes of an incomplete last one. This one chains nothing and
// fills the last block with zeros, which a reader gets along with the data.
class NyBufferingStream::BlockModificationProcessor {
public:
    virtual ~BlockModificationProcessor() = default;

    virtual void Setup(std::size_t /*plainSize*/, std::size_t /*codedSize*/) { }
    // The block holds `count` bytes. False lets them pass as they are now, without coding.
    virtual bool BeforeEncode(Block plain, std::size_t count);
    virtual void AfterEncode(ConstBlock /*coded*/) { }
    virtual bool BeforeDecode(Block coded, std::size_t count);
    virtual void AfterDecode(Block /*plain*/) { }
};

// Cipher-block chaining from a vector of zeros. An incomplete last block is not enciphered, only mixed with
// the plain block before it, so that the coded data is as long as the plain data.
class NyBufferingStream::CBCBlockModification : public BlockModificationProcessor {
public:
    void Setup(std::size_t plainSize, std::size_t codedSize) override;
    bool BeforeEncode(Block plain, std::size_t count) override;
    void AfterEncode(ConstBlock coded) override;
    bool BeforeDecode(Block coded, std::size_t count) override;
    void AfterDecode(Block plain) override;

private:
    std::vector<std::uint8_t> lastPlain;
    std::vector<std::uint8_t> lastCoded;
    std::vector<std::uint8_t> beingDecoded;
};

// A block stream with a key. It codes nothing until it has one.
class NyCryptoStream : public NyBufferingStream {
public:
    virtual void SetKeyLength(int bits);
    // The flags matter only to ciphers whose key has a public and a private half.
    virtual void GenerateKeys(bool newPublic) = 0;
    virtual void WriteKey(NyStream& target, bool privatePart) const = 0;
    virtual void ReadKey(NyStream& source, bool privatePart) = 0;
    virtual void SetKeyText(const NyString& text);

protected:
    using NyBufferingStream::NyBufferingStream;
};
