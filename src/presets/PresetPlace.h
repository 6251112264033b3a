#pragma once

#include "io/xml/NyXmlItem.h"

// Remembers a preset of a file in which others come and go: its place alone would soon be that of another
// one.
struct PresetPlace {
    static constexpr int Gone = -1; // the fingerprint of none: the place is the gap that a preset has left

    int index = -1;      // in the order of CollectPresetItems; -1 for none
    int fingerprint = 0; // see GetFingerprint; 0 where only the index is known, as in older sessions
};

// A number that stands for the name of the preset and of its folders, or for what it holds when it has no
// name. It is stored in presets too, and those travel: they should tell nobody how others are called.
int GetFingerprint(const NyXmlItem& preset);
PresetPlace GetPresetPlace(const NyXmlItem& preset);

// Where it is by now, among all presets of the file. Of namesakes in one folder it is the nearest. -1 when it
// has gone.
int FindPreset(PresetPlace place, const NyList<NyXmlItem*>& presets);
// Whether its place has a namesake in a folder with another name. It may be the preset itself: good enough
// for a step, but not to replace it.
bool IsInRenamedFolder(PresetPlace place, const NyList<NyXmlItem*>& presets);
