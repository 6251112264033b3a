/*
 * Cuts a stream of bytes into blocks, codes them and exchanges them with another stream. Writing
 * gathers plain bytes until a block is full, and Finish must be called to send a last partial one.
 * Reading fetches one block at a time and hands it out piece by piece. Around each coding step a
 * processor may change the block, chain it to its neighbours, or have a short block bypass the
 * cipher. Both directions need block sizes and a subclass that reports itself ready.
 */
#include "io/ciphers/NyBufferingStream.h"

#include "core/NyException.h"

namespace {

using Block = NyBufferingStream::Block;
using ConstBlock = NyBufferingStream::ConstBlock;

void MixIn(Block block, ConstBlock other)
{
    for (std::size_t i = 0; i < std::min(block.size(), other.size()); ++i)
        block[i] ^= other[i];
}

void KeepStart(Block kept, ConstBlock block)
{
    // The block must be at least as long as what is kept.
    std::copy_n(block.begin(), kept.size(), kept.begin());
}

} // namespace

NyBufferingStream::NyBufferingStream(NyStream& codedSide, Direction use)
    : direction(use)
    , other(codedSide)
    , processor(std::make_unique<BlockModificationProcessor>())
{
}

NyBufferingStream::~NyBufferingStream() = default;

void NyBufferingStream::SetBlockSizes(std::size_t plainSize, std::size_t codedSize)
{
    plainBlock.resize(plainSize);
    codedBlock.resize(codedSize);
    // Bytes not yet written or read are dropped. The view of unread bytes must go in any case,
    // since resizing may move the memory under it.
    gathered = 0;
    unread = {};
    processor->Setup(plainSize, codedSize);
}

void NyBufferingStream::SetBlockModification(std::unique_ptr<BlockModificationProcessor> stage)
{
    // Null brings back the default processor, which pads with zeros.
    processor = stage ? std::move(stage) : std::make_unique<BlockModificationProcessor>();
    processor->Setup(plainBlock.size(), codedBlock.size());
}

void NyBufferingStream::RequireReady(Direction use) const
{
    if (plainBlock.empty() || codedBlock.empty() || !IsReadyFor(use))
        throw NyException(NyError::NotReady, "Buffering stream has not been initialized.");
}

std::size_t NyBufferingStream::Read(void* buffer, std::size_t size)
{
    RequireReady(Reading);
    std::size_t done = 0;
    while (done < size) {
        // A new block is fetched only when the last is used up, because it overwrites the memory
        // that the view points into. If it is empty too, the data has ended, and the caller gets
        // fewer bytes than asked for.
        if (unread.empty())
            unread = ReadBlock();
        if (unread.empty())
            break;
        const std::size_t piece = std::min(size - done, unread.size());
        std::copy_n(unread.begin(), piece, static_cast<std::uint8_t*>(buffer) + done);
        unread = unread.subspan(piece);
        done += piece;
    }
    return done;
}

ConstBlock NyBufferingStream::ReadBlock()
{
    const std::size_t count = other.Read(codedBlock.data(), codedBlock.size());
    // When the processor declines to decode, the bytes in codedBlock are handed out as they now
    // are.
    if (count == 0 || !processor->BeforeDecode(codedBlock, count))
        return ConstBlock(codedBlock).first(count);
    DecodeBlock(codedBlock, plainBlock);
    processor->AfterDecode(plainBlock);
    return plainBlock;
}

void NyBufferingStream::Write(const void* data, std::size_t size)
{
    RequireReady(Writing);
    for (ConstBlock rest(static_cast<const std::uint8_t*>(data), size); !rest.empty();) {
        // With blocks of 8 and 5 bytes gathered, a write of 10 takes 3, sends the block, and keeps
        // 7. A full block never waits, so Finish finds only partial ones.
        const std::size_t piece = std::min(rest.size(), plainBlock.size() - gathered);
        std::copy_n(rest.begin(), piece, plainBlock.data() + gathered);
        rest = rest.subspan(piece);
        gathered += piece;
        if (gathered == plainBlock.size())
            WriteBlock();
    }
}

void NyBufferingStream::Finish()
{
    if (gathered > 0)
        WriteBlock();
}

void NyBufferingStream::WriteBlock()
{
    const std::size_t count = std::exchange(gathered, 0);
    if (!processor->BeforeEncode(plainBlock, count)) {
        other.Write(plainBlock.data(), count);
        return;
    }
    EncodeBlock(plainBlock, codedBlock);
    processor->AfterEncode(codedBlock);
    other.Write(codedBlock.data(), codedBlock.size());
}

bool NyBufferingStream::BlockModificationProcessor::BeforeEncode(Block plain, std::size_t count)
{
    // A reader gets these zeros back as data, since the true length is not recorded.
    std::ranges::fill(plain.subspan(count), 0);
    return true;
}

bool NyBufferingStream::BlockModificationProcessor::BeforeDecode(Block coded, std::size_t count)
{
    // Padded blocks are always complete, so a short one means that the data was cut off.
    if (count < coded.size())
        ThrowStreamReadError();
    return true;
}

void NyBufferingStream::CBCBlockModification::Setup(std::size_t plainSize, std::size_t codedSize)
{
    // The shorter size is used so that KeepStart finds enough bytes in plain and coded blocks
    // alike.
    lastPlain.assign(std::min(plainSize, codedSize), 0);
    lastCoded = beingDecoded = lastPlain;
}

bool NyBufferingStream::CBCBlockModification::BeforeEncode(Block plain, std::size_t count)
{
    if (count < plain.size()) {
        // A short last block is only mixed with the previous plain block and keeps its length: 20
        // bytes in blocks of 8 give two coded blocks and 4 bytes mixed with plain bytes 8 to 11.
        MixIn(plain.first(count), lastPlain);
        return false;
    }
    // Kept before the mixing below changes the plain bytes.
    KeepStart(lastPlain, plain);
    MixIn(plain, lastCoded);
    return true;
}

void NyBufferingStream::CBCBlockModification::AfterEncode(ConstBlock coded)
{
    KeepStart(lastCoded, coded);
}

bool NyBufferingStream::CBCBlockModification::BeforeDecode(Block coded, std::size_t count)
{
    if (count < coded.size()) {
        // Mixing the same bytes in a second time restores the plain ones.
        MixIn(coded.first(count), lastPlain);
        return false;
    }
    // Needs its own buffer, because AfterDecode still has to mix in the coded block before this
    // one.
    KeepStart(beingDecoded, coded);
    return true;
}

void NyBufferingStream::CBCBlockModification::AfterDecode(Block plain)
{
    MixIn(plain, lastCoded);
    KeepStart(lastPlain, plain);
    // The block just decoded becomes the previous one, and the old buffer is reused for the next.
    lastCoded.swap(beingDecoded);
}

void NyCryptoStream::SetKeyLength(int)
{
    throw NyException::NotImplemented("set crypto key length");
}

void NyCryptoStream::SetKeyText(const NyString&)
{
    // Stands for ciphers that do not override it, as NyBlowfishStream does.
    throw NyException::NotImplemented("set crypto-stream key in text form");
}
