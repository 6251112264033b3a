#pragma once

#include "io/xml/NyXmlItem.h"

// What a presets file holds: "preset" elements, and "Directory" elements, which are folders with more of
// both.
namespace PresetXml {
constexpr char Preset[] = "preset";
constexpr char Folder[] = "Directory";
constexpr char Name[] = "name"; // of both, but folders spell it with a capital
constexpr char FolderName[] = "Name";
constexpr char Compressed[] = "compressed";
constexpr char ExchangeIndex[] = "ExchangeIndex";
constexpr char Kind[] = "Kind"; // of an exported folder: the name of the root that it lay under
} // namespace PresetXml

bool IsPresetItem(const NyXmlItem& item);
bool IsFolderItem(const NyXmlItem& item);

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

// Whether two presets, or two folders, have the same name and hold the same, in whichever form.
bool IsSameItem(const NyXmlItem& item, const NyXmlItem& other);

// For presets from a foreign file or a server, which are to go into a folder so far below the root. Throws
// for a folder without a name, and for a depth at which the presets file could not be read again.
void CheckForeignPresets(const NyXmlItem& root, int level = 0);
