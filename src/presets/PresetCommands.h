#pragma once

#include "presets/PresetPlace.h"

class PresetsFile;

// What the user does to the presets and folders of a file.
//
// The user chooses among the elements of a copy, and other windows and processes may have changed the file
// since that was made. So each command is given an element as it was seen, and looks for it in the file as it
// is by now. It throws, and changes nothing, when the element has gone or when something would be lost that
// the user has not seen.
class PresetCommands {
public:
    explicit PresetCommands(PresetsFile& presetsFile)
        : file(presetsFile)
    {
    }

    // These two give the place of the new preset.
    PresetPlace AddPreset(const NyXmlItem& seenFolder, const NyXmlItem& preset) const;
    // Only the place stays, and the mark of the exchange.
    PresetPlace ReplacePreset(const NyXmlItem& seenPreset, const NyXmlItem& preset) const;

    // The new folder comes last. The root is neither renamed nor deleted.
    void AddFolder(const NyXmlItem& seenParent, const NyString& name) const;
    void RenameFolder(const NyXmlItem& seenFolder, const NyString& name) const;
    void Delete(const NyXmlItem& seenItem) const;

    void ExportFolder(const NyXmlItem& folder, const NyString& path) const;
    // Throws for a file that is damaged or holds something else than presets of this kind, which have names
    // or have none.
    void LoadExportedFolder(const NyString& path, bool haveNames, NyXmlItem& exported) const;
    // Takes the place of all that the folder holds.
    void ImportFolder(const NyXmlItem& seenFolder, const NyXmlItem& exported) const;

private:
    PresetsFile& file;
};

// The element of a presets file that stands for one of an earlier copy. A preset is known by its name and its
// content; a folder by its name, and by its content where namesakes have come or gone. Null when there is
// none. It walks over all siblings: to find thousands of them, walk both trees side by side.
NyXmlItem* FindAgain(const NyXmlItem& seen, const NyXmlItem& root);
