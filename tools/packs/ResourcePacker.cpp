// Packs the files that a directory document names into one resource pack:
//
//     ResourcePacker FOLDER/directory.xml resources.nyrf
//
// Each entry has an "id" and a "filename", seen from the document's folder, and with compressed="1" its bytes
// are compressed. All else in the document goes into the pack as it is.

#include "core/files/Paths.h"
#include "io/NyResourcePack.h"
#include "io/streams/NyStdFileStream.h"
#include "io/streams/NyZLibStream.h"

#include <cstdio>

namespace {

void AppendFile(NyMemoryStream& data, const NyString& path, bool isCompressed)
{
    NyStdFileStream file(path, NyStdFileStream::OpenRead);
    if (!isCompressed)
        return file.CopyTo(data);
    NyZLibStream deflated(data, NyZLibStream::Deflate);
    file.CopyTo(deflated);
    deflated.Finish();
}

void Pack(const NyString& document, const NyString& target)
{
    NyResourcePack pack;
    pack.directory.LoadFromFile(document);
    NyMemoryStream data;
    NyXmlItemIterator elements(pack.directory.GetRequiredSubItem("resources"), "resource");
    while (NyXmlItem* element = elements.NextByPrefix()) {
        const NyString path = ReplaceFileName(document, element->GetRequiredAttribute("filename"));
        const std::int64_t offset = data.GetPosition();
        AppendFile(data, path, element->GetAttribute("compressed", "0") == "1");
        element->DeleteAttribute("filename");
        element->SetAttribute("offset", offset);
        element->SetAttribute("size", data.GetPosition() - offset);
    }
    pack.data = data.GetSharedBuffer();

    NyStdFileStream file(target, NyStdFileStream::OpenCreate);
    pack.Save(file);
    file.Close();
}

} // namespace

int main(int argc, char** argv)
{
    if (argc != 3) {
        std::fputs("Usage: ResourcePacker DIRECTORY-DOCUMENT PACK\n", stderr);
        return 2;
    }
    try {
        Pack(NormalizePath(FromSystemPath(argv[1])), NormalizePath(FromSystemPath(argv[2])));
    } catch (const NyException& failure) {
        std::fprintf(stderr, "ResourcePacker: %s\n", failure.message.ToUTF8String().c_str());
        return 1;
    }
    return 0;
}
