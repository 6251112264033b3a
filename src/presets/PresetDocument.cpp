#include "presets/PresetDocument.h"

#include "core/NyException.h"
#include "io/streams/NyMemoryStream.h"
#include "io/streams/NyZLibStream.h"
#include "presets/PresetTree.h"

#include <algorithm>

namespace {

// Of one document.
constexpr int MostPresets = 50'000;
constexpr int MostFolders = 10'000;
constexpr int LongestName = 1'000;

// A signal generator with all that it can hold has less than half of it.
constexpr std::size_t MostPresetBytes = 2 << 20;
constexpr std::size_t MostBytesOfAllPresets = 256 << 20;

// Of a damaged preset nothing is known before it is loaded, and the others may be fine.
std::size_t MeasurePreset(const NyXmlItem& preset)
{
    try {
        return GetPresetDocument(preset).size();
    } catch (const NyException&) {
        return 0;
    }
}

struct Totals {
    int presets = 0;
    int folders = 0;
    std::size_t bytes = 0;
};

// The document of a plain preset holds all that lies in it, which is not measured again.
bool IsWithinLimits(const NyXmlItem& parent, Totals& totals, bool isMeasured = false)
{
    return std::ranges::all_of(parent.children, [&](const auto& item) {
        const bool isPreset = IsPresetItem(*item);
        const bool isPlain = isPreset && !item->HasAttribute(PresetXml::Compressed);
        const std::size_t bytes = isPreset && !(isPlain && isMeasured) ? MeasurePreset(*item) : 0;
        totals.bytes += bytes;
        totals.presets += isPreset;
        totals.folders += IsFolderItem(*item);
        return bytes <= MostPresetBytes && totals.bytes <= MostBytesOfAllPresets
            && totals.presets <= MostPresets && totals.folders <= MostFolders
            && item->GetAttribute(PresetXml::Name, {}).Length() <= LongestName
            && IsWithinLimits(*item, totals, isMeasured || isPlain);
    });
}

} // namespace

std::string InflateDocument(std::string bytes, std::size_t mostBytes)
{
    NyMemoryStream compressed;
    compressed.AttachConstant(bytes.data(), bytes.size());
    std::string document;
    try {
        NyZLibStream inflated(compressed, NyZLibStream::Inflate);
        char block[16384];
        while (document.size() <= mostBytes && !inflated.IsEnd())
            document.append(block, inflated.Read(block, sizeof block));
        return document;
    } catch (const NyException&) {
        return bytes; // nothing marks a compressed document
    }
}

std::string GetPresetDocument(const NyXmlItem& preset)
{
    NyMemoryStream document;
    if (preset.HasAttribute(PresetXml::Compressed)) {
        preset.GetBinaryContent(document, NyPayload::Plain);
        return InflateDocument(document.ReadAll(), MostPresetBytes);
    }
    preset.WriteDocument(document, NyXmlLayout::Compact);
    document.Seek(0);
    return document.ReadAll();
}

bool LoadDocument(std::string_view document, NyXmlItem& root, DocumentLimits most)
{
    NyMemoryStream stream;
    stream.AttachConstant(document.data(), document.size());
    return std::ranges::count(document, '<') <= most.tags
        && std::ranges::count(document, '=') <= most.attributes
        && root.Load(stream) == NyXmlItem::WholeDocument;
}

bool LoadForeignPresets(std::string_view document, NyXmlItem& root)
{
    Totals totals;
    return LoadDocument(document, root) && IsWithinLimits(root, totals);
}
