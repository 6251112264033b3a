/*
 * Reads and writes a pack: a header of three 32-bit numbers, an XML directory, and a block of
 * data. Both ways of loading clear the old contents, split the pack and meet in LoadContents,
 * which turns directory entries into checked ranges of the block. Resources point into the
 * directory and the block, so they must not be used after either has gone.
 */
#include "io/NyResourcePack.h"

#include "io/streams/NyStdFileStream.h"
#include "io/streams/NyZLibStream.h"

namespace {

struct Header {
    std::uint32_t directorySize;
    std::uint32_t dataSize;
};

Header ReadHeader(NyStream& stream)
{
    stream.ReadLittleEndian<std::uint32_t>(); // reserved
    const auto directorySize = stream.ReadLittleEndian<std::uint32_t>();
    return {directorySize, stream.ReadLittleEndian<std::uint32_t>()};
}

// A few bytes that swell to millions would fill the memory with elements.
void CheckLength(NyMemoryStream document)
{
    constexpr std::int64_t Longest = 1 << 20;
    std::int64_t length = document.GetSize();
    try {
        NyZLibStream inflated(document, NyZLibStream::Inflate);
        // One byte past the limit is enough to tell: a directory of 1048576 bytes passes, a longer
        // one does not. When inflating throws, length is still the stored size.
        inflated.Seek(Longest + 1);
        length = inflated.GetPosition();
    } catch (const NyException&) {
        // It is a plain document, or a damaged one, of which its reader tells.
    }
    if (length > Longest)
        throw NyException::InvalidContents("The directory is too long.");
}

} // namespace

NyMemoryStream NyResource::Open(std::size_t mostBytes) const
{
    NyMemoryStream bytes;
    bytes.AttachConstant(stored.data(), stored.size());
    // The stored bytes are read in place, and mostBytes does not limit them.
    if (!isCompressed)
        return bytes;
    NyMemoryStream inflated;
    NyZLibStream(bytes, NyZLibStream::Inflate).CopyTo(inflated, mostBytes);
    // Copying leaves the position at the end, but callers read from the start.
    inflated.Seek(0);
    return inflated;
}

void NyResourcePack::Load(NyStream& stream)
{
    Clear();
    const Header header = ReadHeader(stream);
    NyMemoryStream document;
    stream.CopyExactly(document, header.directorySize);
    NyMemoryStream block;
    stream.CopyExactly(block, header.dataSize);
    document.Seek(0);
    // The buffer is shared, so it lives on in data when the stream here is gone.
    LoadContents(document, block.GetSharedBuffer());
}

void NyResourcePack::LoadFromFile(const NyString& path)
{
    NyStdFileStream file(path, NyStdFileStream::OpenRead);
    Load(file);
}

void NyResourcePack::LoadFromMemory(std::span<const std::uint8_t> memory)
{
    Clear();
    NyMemoryStream pack;
    pack.AttachConstant(memory.data(), memory.size());
    const Header header = ReadHeader(pack);
    const std::span<const std::uint8_t> contents = pack.GetUnread();
    // The sum is taken in 64 bits: in 32, 0xFFFFFFFF + 2 would wrap to 1 and pass. Bytes behind
    // the data are ignored.
    if (contents.size() < std::uint64_t{header.directorySize} + header.dataSize)
        ThrowStreamReadError();
    NyMemoryStream document;
    document.AttachConstant(contents.data(), header.directorySize);
    LoadContents(document, NySharedMemory::Borrowed(contents.data() + header.directorySize, header.dataSize));
}

void NyResourcePack::LoadContents(NyMemoryStream& document, const NySharedMemory& block)
{
    CheckLength(document);
    directory.LoadCompressed(document);
    // AddResource checks against data and cuts its ranges from it, so this has to come before the
    // loop.
    data = block;
    NyXmlItemIterator elements(directory.GetOrAddSubItem("resources"), "resource");
    while (const NyXmlItem* element = elements.NextByPrefix())
        AddResource(*element);
}

void NyResourcePack::AddResource(const NyXmlItem& element)
{
    const NyString name = element.GetRequiredAttribute("id");
    const auto compressed = NyStringUtils::TextToInt64(element.GetAttribute("compressed", "0"));
    const auto size = NyStringUtils::TextToInt64(element.GetRequiredAttribute("size"));
    const auto offset = NyStringUtils::TextToInt64(element.GetRequiredAttribute("offset"));
    const auto end = static_cast<std::int64_t>(data.Size());
    // The subtraction cannot overflow, as offset + size could. With 100 bytes of data, offset 90
    // allows a size of 10 but not of 11.
    if (offset < 0 || offset > end || size < 0 || size > end - offset)
        ThrowStreamReadError();
    const auto stored =
        data.Bytes().subspan(static_cast<std::size_t>(offset), static_cast<std::size_t>(size));
    // Only the low byte of the number counts: 256 means uncompressed.
    resources.Append({name, &element, stored, (compressed & 0xFF) != 0});
}

void NyResourcePack::Clear()
{
    resources.Clear();
    directory.Clear();
    data = {};
}

const NyResource& NyResourcePack::Find(const NyString& name) const
{
    const int index = resources.Find(name);
    if (index < 0)
        throw NyException("Cannot find requested resource ({0}).", name);
    return resources[index];
}

void NyResourcePack::Save(NyStream& stream) const
{
    // The directory goes to memory first, because its size precedes it in the stream.
    NyMemoryStream document;
    directory.SaveCompressed(document);
    stream.WriteLittleEndian<std::uint32_t>(0);
    stream.WriteLittleEndian(static_cast<std::uint32_t>(document.GetSize()));
    stream.WriteLittleEndian(static_cast<std::uint32_t>(data.Size()));
    stream.Write(document.GetContent().data(), document.GetContent().size());
    stream.Write(data.Data(), data.Size());
}
