/*
 * Applies the user's edits to a presets file, although the elements were picked in an older copy.
 * Each edit runs inside file.Change, where FindAgain looks for the element in the present tree,
 * folder by folder from the root, and an exception ends the edit before the tree is altered.
 * Deleting and importing also demand unchanged content, since they discard it. Folders travel
 * through files of their own: LoadExportedFolder checks one, and ImportFolder then puts its
 * content in place of the old.
 */
#include "presets/PresetCommands.h"

#include "core/NyException.h"
#include "io/streams/NyStdFileStream.h"
#include "presets/PresetDocument.h"
#include "presets/PresetTree.h"
#include "presets/PresetsFile.h"

using namespace PresetXml;

namespace {

[[noreturn]] void ThrowChangedElsewhere()
{
    throw NyException("The presets have just been changed elsewhere, so nothing has been done. "
                      "Please check them and try again.");
}

template <class Items>
int PlaceAmong(const Items& items, const NyXmlItem* item)
{
    const auto found = std::ranges::find(items, item);
    return found == items.end() ? -1 : static_cast<int>(found - items.begin());
}

NyList<NyXmlItem*> CollectNamesakes(const NyXmlItem& folder, const NyXmlItem& of)
{
    // A missing name reads as empty, so presets without names are all namesakes of each other.
    const NyString name = of.GetAttribute(Name, {});
    NyList<NyXmlItem*> namesakes;
    for (NyXmlItemIterator items(folder, of.name); NyXmlItem* const item = items.Next();) {
        if (item->GetAttribute(Name, {}) == name)
            namesakes.Append(item);
    }
    return namesakes;
}

NyXmlItem& Find(const NyXmlItem& seen, NyXmlItem& root)
{
    NyXmlItem* const found = FindAgain(seen, root);
    if (!found)
        ThrowChangedElsewhere();
    return *found;
}

NyXmlItem& FindUnchanged(const NyXmlItem& seen, NyXmlItem& root)
{
    NyXmlItem& found = Find(seen, root);
    // A folder may have been found by its place alone, so its content is compared here.
    if (!IsSameItem(found, seen))
        ThrowChangedElsewhere();
    return found;
}

// What is found wrong with a foreign file would tell the user nothing.
bool LoadWhole(const NyString& path, NyXmlItem& document)
{
    try {
        return LoadForeignPresets(NyStdFileStream(path, NyStdFileStream::OpenRead).ReadAll(), document);
    } catch (const NyException& failure) {
        // Only a file that cannot be opened keeps its own message; other failures end in the
        // general one of LoadExportedFolder.
        if (failure.code == NyError::Open)
            throw;
        return false;
    }
}

// Whether a name is that of a root in a presets file with another prefix.
bool IsOtherRoot(const NyString& name, const NyString& ownRoot)
{
    const NyString ending = "presets";
    // For "synthpresets" the prefix has 12 - 7 = 5 letters, so this is another root unless it is
    // the own one. A bare "presets" has no prefix and does not count.
    const int prefixLength = name.Length() - ending.Length();
    return prefixLength > 0 && NyStringUtils::CompareNoCase(name, prefixLength, ending, 0) == 0
        && NyStringUtils::CompareNoCase(name, ownRoot) != 0;
}

bool IsPresetDirectory(const NyXmlItem& exported)
{
    // An empty directory passes; one with content must have a folder or a preset in it.
    return exported.children.IsEmpty() || exported.FindSubItem(Folder)
        || !CollectPresetItems(exported).IsEmpty();
}

// Folders that earlier versions have exported do not tell their kind.
bool IsOfOtherKind(const NyXmlItem& exported, const NyString& ownRoot, bool haveNames)
{
    const NyList<NyXmlItem*> presets = CollectPresetItems(exported);
    // One preset that fits is enough, and a folder without presets is not refused on this ground.
    const auto fits = [=](const NyXmlItem* preset) { return preset->HasAttribute(Name) == haveNames; };
    return IsOtherRoot(exported.GetAttribute(Kind, exported.name), ownRoot)
        || (!presets.IsEmpty() && std::ranges::none_of(presets, fits));
}

int GetLevel(const NyXmlItem& item)
{
    // 0 for the root, 1 for a folder directly in it.
    return item.parent ? GetLevel(*item.parent) + 1 : 0;
}

} // namespace

NyXmlItem* FindAgain(const NyXmlItem& seen, const NyXmlItem& root)
{
    // A root stands for the other root whatever they hold, which ends the recursion.
    if (!seen.parent)
        return const_cast<NyXmlItem*>(&root);
    const NyXmlItem* const folder = FindAgain(*seen.parent, root);
    if (!folder)
        return nullptr;

    const NyList<NyXmlItem*> before = CollectNamesakes(*seen.parent, seen);
    const NyList<NyXmlItem*> now = CollectNamesakes(*folder, seen);
    const int place = PlaceAmong(before, &seen);
    // With as many namesakes as before, the place decides, even if the content has changed: the
    // second of two is still the second. Otherwise only equal content counts.
    if (IsFolderItem(seen) && now.Count() == before.Count())
        return now[place];
    const auto isSame = [&](const NyXmlItem* item) { return IsSameItem(*item, seen); };
    // The old place is tried first, so that among identical twins the chosen one is found rather
    // than the first.
    if (place < now.Count() && isSame(now[place]))
        return now[place];
    const auto found = std::ranges::find_if(now, isSame);
    return found == now.end() ? nullptr : *found;
}

PresetPlace PresetCommands::AddPreset(const NyXmlItem& seenFolder, const NyXmlItem& preset) const
{
    PresetPlace place;
    file.Change([&](NyXmlItem& root) {
        NyXmlItem& added = Find(seenFolder, root).AddSubItem(Preset);
        added.CopyFrom(preset);
        place = GetPresetPlace(added);
    });
    return place;
}

PresetPlace PresetCommands::ReplacePreset(const NyXmlItem& seenPreset, const NyXmlItem& preset) const
{
    PresetPlace place;
    file.Change([&](NyXmlItem& root) {
        NyXmlItem& replaced = Find(seenPreset, root);
        // Read before the copy, which replaces the attributes.
        const NyString mark = replaced.GetAttribute(ExchangeIndex, {});
        replaced.CopyFrom(preset);
        CompressPresets(root); // which would hide the mark
        if (!mark.IsEmpty())
            replaced.SetAttribute(ExchangeIndex, mark);
        place = GetPresetPlace(replaced);
    });
    return place;
}

void PresetCommands::AddFolder(const NyXmlItem& seenParent, const NyString& name) const
{
    file.Change(
        [&](NyXmlItem& root) { Find(seenParent, root).AddSubItem(Folder).SetAttribute(FolderName, name); });
}

void PresetCommands::RenameFolder(const NyXmlItem& seenFolder, const NyString& name) const
{
    if (seenFolder.parent)
        file.Change([&](NyXmlItem& root) { Find(seenFolder, root).SetAttribute(FolderName, name); });
}

void PresetCommands::Delete(const NyXmlItem& seenItem) const
{
    // Throws when the item no longer is as the user saw it, for example a folder that has gained a
    // preset since.
    if (seenItem.parent)
        file.Change([&](NyXmlItem& root) { FindUnchanged(seenItem, root).Delete(); });
}

void PresetCommands::ExportFolder(const NyXmlItem& folder, const NyString& path) const
{
    // A copy, so that the mark of the kind does not get into the caller's tree.
    NyXmlItem exported;
    exported.CopyFrom(folder);
    if (folder.parent) // the name of the root tells the kind
        exported.SetAttribute(Kind, file.rootName);
    exported.SaveToFile(path, NyXmlLayout::Indented);
}

void PresetCommands::LoadExportedFolder(const NyString& path, bool haveNames, NyXmlItem& exported) const
{
    if (!LoadWhole(path, exported) || !IsPresetDirectory(exported))
        throw NyException("File \"{0}\" is damaged or is not a preset directory.", path);
    if (IsOfOtherKind(exported, file.rootName, haveNames))
        throw NyException("File \"{0}\" holds presets of another kind.", path);
    CheckForeignPresets(exported);
}

void PresetCommands::ImportFolder(const NyXmlItem& seenFolder, const NyXmlItem& exported) const
{
    // Done before the file is touched. The level is handed over because the content will lie that
    // much deeper than in its own file.
    CheckForeignPresets(exported, GetLevel(seenFolder));
    file.Change([&](NyXmlItem& root) {
        NyXmlItem& folder = FindUnchanged(seenFolder, root);
        // Only the content is exchanged; the folder's own attributes, such as its name, stay.
        folder.children.Clear();
        folder.CopySubItems(exported);
    });
}
