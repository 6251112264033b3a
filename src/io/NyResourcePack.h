#pragma once

#include "io/streams/NyMemoryStream.h"
#include "io/xml/NyXmlItem.h"

#include <span>

// One resource of a pack. It points into the pack, and is valid until that is loaded again or cleared.
struct NyResource {
    // The bytes from the first one on, decompressed if need be: then no more than asked for.
    NyMemoryStream Open(std::size_t mostBytes = SIZE_MAX) const;

    NyString name;
    const NyXmlItem* element; // all that the directory says of it
    std::span<const std::uint8_t> stored;
    bool isCompressed;
};

// Named bytes, such as pictures, in one file or block of memory: an XML directory tells where each of them
// lies. Names compare without case.
class NyResourcePack {
public:
    // Each replaces the contents. One that throws leaves no resource but those before a faulty entry.
    void Load(NyStream& stream);
    void LoadFromFile(const NyString& path);
    // Copies nothing: the memory must outlive the contents.
    void LoadFromMemory(std::span<const std::uint8_t> memory);
    void Clear();

    bool IsEmpty() const { return resources.IsEmpty(); }
    bool Contains(const NyString& name) const { return resources.Find(name) >= 0; }
    const NyResource& Find(const NyString& name) const;

    // Writes the directory and the data as they are: whoever changes them sees to it that they agree.
    void Save(NyStream& stream) const;
    NyXmlItem directory;
    NySharedMemory data;

private:
    void LoadContents(NyMemoryStream& document, const NySharedMemory& block);
    void AddResource(const NyXmlItem& element);

    NyNamedList<NyResource> resources;
};
