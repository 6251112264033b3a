/*
 * Picks a pool of presets, draws one at random and crosses it with further ones, drawn without
 * repetition. The list of pointers shrinks with each draw, while the tree itself is only read.
 */
#include "presets/PresetMixing.h"

#include "core/NyRandom.h"
#include "presets/PresetTree.h"

#include <algorithm>
#include <cmath>

namespace {

struct Pool {
    const NyXmlItem& folder;
    bool isMulti;
};

// With both folders a coin is tossed; with one of them that one is used, and with neither the
// whole file.
Pool ChoosePool(const NyXmlItem& root)
{
    const auto findFolder = [&](const NyString& name) {
        return root.FindSubItemByAttribute(PresetXml::Folder, PresetXml::FolderName, name);
    };
    const NyXmlItem* const ordinary = findFolder("Randomizer");
    if (!ordinary || (DrawRandom() & 1) != 0) {
        if (const NyXmlItem* const multi = findFolder("Randomizer Multi"))
            return {*multi, true};
    }
    return {ordinary ? *ordinary : root, false};
}

// How many presets are mixed into the first.
int CountMixed(int presets, bool isMulti)
{
    // 30 presets give 8 when multi, else 3, the cube root cut down. From 2 presets upwards the
    // result is below their number, so the list does not run empty while they are drawn.
    return isMulti ? std::clamp(presets / 2, 1, 8)
                   : std::clamp(static_cast<int>(std::pow(presets, 0.3333)), 1, 5);
}

void TakeRandomContent(NyList<NyXmlItem*>& presets, NyXmlItem& content)
{
    const int index = static_cast<int>(DrawRandom() % static_cast<unsigned>(presets.Count()));
    GetPresetContent(*presets.Take(index), content);
}

} // namespace

int MixRandomPresets(const NyXmlItem& root, NyXmlItem& mix)
{
    const Pool pool = ChoosePool(root);
    NyList<NyXmlItem*> presets = CollectPresetItems(pool.folder);
    const int count = presets.Count();
    if (count < 2)
        return 0;

    TakeRandomContent(presets, mix);
    for (int i = CountMixed(count, pool.isMulti); i > 0; --i) {
        NyXmlItem other;
        TakeRandomContent(presets, other);
        mix.RandomMix(other, true);
    }
    return pool.isMulti ? count * count : count;
}
