/*
 * Finds a preset again after the tree around it has changed. A place pairs its index with a
 * fingerprint, 20 bits from the preset and 12 from its folders, which the searches compare with
 * those of the presets in a given list.
 */
#include "presets/PresetPlace.h"

#include "io/streams/NyMemoryStream.h"
#include "presets/PresetTree.h"

#include <zlib.h>

namespace {

constexpr unsigned FolderBits = 0xFFF; // of a fingerprint; the others are those of the preset itself

// CRC-32 gives the same value in each run, which a stored fingerprint needs.
unsigned Hash(const std::string& text)
{
    return static_cast<unsigned>(
        crc32_z(0, reinterpret_cast<const unsigned char*>(text.data()), text.size()));
}

std::string WriteDocument(const NyXmlItem& preset)
{
    NyMemoryStream document;
    preset.WriteDocument(document, NyXmlLayout::Compact);
    document.Seek(0);
    return document.ReadAll();
}

} // namespace

int GetFingerprint(const NyXmlItem& preset)
{
    const std::string itself =
        preset.HasAttribute(PresetXml::Name) ? preset.GetAttribute().ToUTF8String() : WriteDocument(preset);
    std::string folders;
    // From the innermost folder to the root: a preset in B within A gives "/B/A/" when the root
    // has no name.
    for (const NyXmlItem* folder = preset.parent; folder; folder = folder->parent)
        folders += '/' + folder->GetAttribute(PresetXml::FolderName, {}).ToUTF8String();
    return static_cast<int>((Hash(itself) & ~FolderBits) | (Hash(folders) & FolderBits));
}

PresetPlace GetPresetPlace(const NyXmlItem& preset)
{
    const NyXmlItem* root = &preset;
    while (root->parent)
        root = root->parent;
    const NyList<NyXmlItem*> presets = CollectPresetItems(*root);
    const auto* const found = std::ranges::find(presets, &preset);
    return {found == presets.end() ? -1 : static_cast<int>(found - presets.begin()), GetFingerprint(preset)};
}

int FindPreset(PresetPlace place, const NyList<NyXmlItem*>& presets)
{
    if (place.fingerprint == 0)
        return place.index < presets.Count() ? place.index : -1;
    const auto getDistance = [&](int index) { return std::abs(std::int64_t{index} - place.index); };
    int nearest = -1;
    for (int i = 0; i < presets.Count(); ++i) {
        // Of two at the same distance the earlier wins: with index 5, place 3 is taken rather than
        // 7.
        if (GetFingerprint(*presets[i]) == place.fingerprint
            && (nearest < 0 || getDistance(i) < getDistance(nearest)))
            nearest = i;
    }
    return nearest;
}

bool IsInRenamedFolder(PresetPlace place, const NyList<NyXmlItem*>& presets)
{
    // The XOR is at most 0xFFF when the upper 20 bits agree: 0x12345ABC and 0x12345001 give 0xABD.
    // Equal fingerprints pass as well.
    return place.index >= 0 && place.index < presets.Count()
        && static_cast<unsigned>(GetFingerprint(*presets[place.index]) ^ place.fingerprint) <= FolderBits;
}
