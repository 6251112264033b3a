/*
 * Walks, compares, compresses and merges trees of presets and folders. Compressing leaves a preset
 * its name and a flag outside and puts the whole of it into a document, which GetPresetContent
 * unpacks where a comparison needs it. Merging and comparing go folder by folder and match by
 * name. Exchange marks are attributes of the preset element and do not make two presets differ.
 */
#include "presets/PresetTree.h"

#include "core/containers/NyHashMap.h"
#include "io/streams/NyMemoryStream.h"
#include "presets/PresetDocument.h"

using namespace PresetXml;

namespace {

template <class Function>
void ForEach(const NyXmlItem& folder, const NyString& itemName, Function&& f)
{
    NyXmlItemIterator items(folder, itemName);
    while (NyXmlItem* item = items.Next())
        f(*item);
}

void CollectPresets(const NyXmlItem& folder, NyList<NyXmlItem*>& presets)
{
    ForEach(folder, Preset, [&](NyXmlItem& preset) { presets.Append(&preset); });
    ForEach(folder, Folder, [&](const NyXmlItem& subfolder) { CollectPresets(subfolder, presets); });
}

void Compress(NyXmlItem& preset)
{
    // A copy, since Clear takes the attribute away. The document is written before that and holds
    // them all, with a mark if there was one; outside, only the name comes back.
    const NyString name = preset.GetRequiredAttribute(Name);
    NyMemoryStream document;
    preset.SaveCompressed(document);
    preset.Clear();
    preset.SetAttribute(Name, name);
    preset.SetAttribute(Compressed, 1);
    preset.SetBinaryContent(document, NyPayload::Plain);
}

// Finds the children of one kind by their names.
NyHashMap<NyString, NyXmlItem*> IndexByName(const NyXmlItem& folder, const NyString& itemName)
{
    NyHashMap<NyString, NyXmlItem*> index;
    ForEach(folder, itemName, [&](NyXmlItem& item) { index.Insert(item.GetRequiredAttribute(Name), &item); });
    return index;
}

bool HaveSameName(const NyXmlItem& item, const NyXmlItem& other)
{
    return NyStringUtils::CompareNoCase(item.GetAttribute(Name, {}), other.GetAttribute(Name, {})) == 0;
}

bool HaveSameContent(const NyXmlItem& preset, const NyXmlItem& other)
{
    if (preset.HasAttribute(Compressed) && preset.text == other.text)
        return true; // even when the content is damaged
    // Both are unpacked, so that a plain preset can equal a compressed one.
    NyXmlItem contents[2];
    try {
        GetPresetContent(preset, contents[0]);
        GetPresetContent(other, contents[1]);
    } catch (const NyException&) {
        return false; // one is damaged, and the other may be whole
    }
    // A mark may lie inside the document or beside it, depending on whether it was set before
    // compressing, so it is left out of the comparison.
    for (NyXmlItem& content : contents)
        content.DeleteAttribute(ExchangeIndex);
    return contents[0].HasSameContent(contents[1]);
}

// Whether each child of one kind has a match in the folder. There may be thousands, mostly in the same order,
// so the search for one begins behind the last match.
template <class Condition>
bool HasMatches(const NyXmlItem& folder, const NyXmlItem& other, const NyString& itemName, Condition isMatch)
{
    NyList<const NyXmlItem*> own;
    ForEach(folder, itemName, [&](const NyXmlItem& item) { own.Append(&item); });
    // For A, B, C here and A, C, B there, C is found behind A, and B by the second search, which
    // covers the part up to the last match. One item may serve for several equal ones, so a true
    // result does not prove equal numbers.
    auto* next = own.begin();
    NyXmlItemIterator items(other, itemName);
    while (const NyXmlItem* const item = items.Next()) {
        const auto fits = [&](const NyXmlItem* candidate) {
            return HaveSameName(*candidate, *item) && isMatch(*candidate, *item);
        };
        auto* found = std::find_if(next, own.end(), fits);
        if (found == own.end()) {
            found = std::find_if(own.begin(), next, fits);
            if (found == next)
                return false;
        }
        next = found + 1;
    }
    return true;
}

} // namespace

bool IsPresetItem(const NyXmlItem& item)
{
    return NyStringUtils::CompareNoCase(item.name, Preset) == 0;
}

bool IsFolderItem(const NyXmlItem& item)
{
    return NyStringUtils::CompareNoCase(item.name, Folder) == 0;
}

NyList<NyXmlItem*> CollectPresetItems(const NyXmlItem& folder)
{
    NyList<NyXmlItem*> presets;
    CollectPresets(folder, presets);
    return presets;
}

void GetPresetContent(const NyXmlItem& preset, NyXmlItem& content)
{
    if (!preset.HasAttribute(Compressed))
        return content.CopyFrom(preset);
    bool isWhole = false;
    try {
        isWhole = LoadDocument(GetPresetDocument(preset), content);
    } catch (const NyException&) {
        // What is wrong with its document would tell the user nothing.
    }
    // A document cut off at the size limit is not whole either, and is reported as damaged.
    if (!isWhole)
        throw NyException::InvalidContents("The preset is damaged.");
}

int CompressPresets(NyXmlItem& root)
{
    int compressed = 0;
    NyXmlItemRecursiveIterator items(root);
    while (NyXmlItem* item = items.Next()) {
        if (!IsPresetItem(*item))
            continue;
        // Those before it stay compressed, though the result is 0.
        if (!item->HasAttribute(Name))
            return 0;
        // Compressing twice would wrap the document again and hide a mark set beside it.
        if (item->HasAttribute(Compressed))
            continue;
        Compress(*item);
        ++compressed;
    }
    return compressed;
}

int MergePresets(NyXmlItem& target, const NyXmlItem& source, int exchangeIndex)
{
    int added = 0;
    const auto addCopy = [&](const NyXmlItem& item) -> NyXmlItem& {
        NyXmlItem& copy = target.AddSubItem(item.name);
        copy.CopyFrom(item);
        return copy;
    };

    // Indexed before copies are added, so two new namesakes in the source are both added. A known
    // name keeps the target's preset, even when the contents differ.
    const auto presets = IndexByName(target, Preset);
    ForEach(source, Preset, [&](const NyXmlItem& preset) {
        if (presets.Find(preset.GetRequiredAttribute(Name)))
            return;
        addCopy(preset).SetAttribute(ExchangeIndex, exchangeIndex);
        ++added;
    });

    const auto folders = IndexByName(target, Folder);
    ForEach(source, Folder, [&](const NyXmlItem& folder) {
        // A known folder is merged into, a new one is copied whole. With "Lead" known, a source
        // with "Lead", "Pad" and a new folder of 3 presets adds 1 + 3 = 4.
        if (NyXmlItem* const* known = folders.Find(folder.GetRequiredAttribute(Name)))
            added += MergePresets(**known, folder, exchangeIndex);
        else
            added += MarkExchanged(addCopy(folder), PresetMarking::All, exchangeIndex);
    });
    return added;
}

int MarkExchanged(NyXmlItem& folder, PresetMarking which, int exchangeIndex)
{
    int marked = 0;
    for (NyXmlItem* const preset : CollectPresetItems(folder)) {
        if (which == PresetMarking::Unmarked && preset->HasAttribute(ExchangeIndex))
            continue;
        preset->SetAttribute(ExchangeIndex, exchangeIndex);
        ++marked;
    }
    return marked;
}

bool HoldsPresetsOf(const NyXmlItem& folder, const NyXmlItem& other)
{
    // A subfolder needs a namesake here even when it is empty.
    return HasMatches(folder, other, Preset, HaveSameContent)
        && HasMatches(folder, other, Folder, HoldsPresetsOf);
}

bool IsSameItem(const NyXmlItem& item, const NyXmlItem& other)
{
    if (item.HasSameContent(other))
        return true;
    if (!HaveSameName(item, other))
        return false;
    if (IsPresetItem(item))
        return HaveSameContent(item, other);
    // Both ways, since one way only shows that nothing is missing here: a folder with A and B
    // holds the presets of one with A, but not the reverse.
    return HoldsPresetsOf(item, other) && HoldsPresetsOf(other, item);
}

void CheckForeignPresets(const NyXmlItem& root, int level)
{
    constexpr int DeepestLevel = 200;
    // Checked on entry, so it bounds this recursion too. Level 200 passes and 201 throws; a start
    // at level 3 leaves room for 197 more.
    if (level > DeepestLevel)
        throw NyException::InvalidContents("Elements are nested too deep.");
    for (const auto& child : root.children) {
        if (IsFolderItem(*child))
            child->GetRequiredAttribute(FolderName);
        CheckForeignPresets(*child, level + 1);
    }
}
