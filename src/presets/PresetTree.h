#pragma once

#include "io/xml/NyXmlItem.h"

// What a presets file holds: "preset" elements, and "Directory" elements, which are folders with more of
// both.

// In the order in which presets are counted: those of a folder come before those of its subfolders.
NyList<NyXmlItem*> CollectPresetItems(const NyXmlItem& folder);

// The preset as its owner stored it.
void GetPresetContent(const NyXmlItem& preset, NyXmlItem& content);
// Presets lie compressed in the file. Those without a name never do, nor do those behind them. Returns how
// many have been compressed, or 0 when it met one without a name.
int CompressPresets(NyXmlItem& root);

// Adds copies of all presets whose name is new in its folder, marks them with the index, and returns how
// many. Presets that come from elsewhere have such a mark.
int MergePresets(NyXmlItem& target, const NyXmlItem& source, int exchangeIndex);
enum class PresetMarking { All, Unmarked };
int MarkExchanged(NyXmlItem& folder, PresetMarking which, int exchangeIndex);
// Whether each preset of the other folder is here with the same content, whatever its mark.
bool HoldsPresetsOf(const NyXmlItem& folder, const NyXmlItem& other);

// A folder of presets with its subfolders, for a tree that shows them. It refers to the elements.
class PresetFolder {
public:
    explicit PresetFolder(NyXmlItem& folder, PresetFolder* parentFolder = nullptr);
    PresetFolder(const PresetFolder&) = delete;
    PresetFolder& operator=(const PresetFolder&) = delete;

    // The one of that element, here or below. Null when there is none.
    PresetFolder* Find(const NyXmlItem& folder);

    NyString name; // a root has none in the file
    NyXmlItem& item;
    PresetFolder* const parent;
    const int level; // 0 is the root
    bool isOpen = true;
    NyList<std::unique_ptr<PresetFolder>> children;
};
