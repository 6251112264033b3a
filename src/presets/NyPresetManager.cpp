/*
 * Picks, mixes and appends presets of the shared file. What is chosen is copied while the file is
 * read, and the owner gets the copy only after that. The choice is remembered as an index with a
 * fingerprint, so that a later step can find the preset again in a changed file.
 */
#include "presets/NyPresetManager.h"

#include "core/NyRandom.h"
#include "presets/PresetMixing.h"
#include "presets/PresetTree.h"
#include "presets/PresetsFile.h"

namespace {

// Far below the first preset there is only that one.
int WrapIndex(std::int64_t index, int count)
{
    // With 5 presets, -1 becomes 499 and so 4, the last one; -600 is still negative after 500 are
    // added and becomes 0. The count must not be 0.
    constexpr int MostRounds = 100;
    if (index < 0)
        index = std::max(index + std::int64_t{MostRounds} * count, std::int64_t{0});
    return static_cast<int>(index % count);
}

// A preset that has gone leaves a gap before the one that came after it.
std::int64_t FindStart(PresetPlace place, const NyList<NyXmlItem*>& presets, int step)
{
    if (place.fingerprint == 0 && place.index >= 0)
        return place.index;
    if (const int found = FindPreset(place, presets); found >= 0)
        return found;
    // If the preset at 3 has gone, a step of 1 starts at 2 and reaches 3, where its successor now
    // is; a step of -1 starts at 3 and reaches 2. With no preset yet, a step of 1 reaches the
    // first.
    return std::max(place.index, 0) - (step > 0 && !IsInRenamedFolder(place, presets) ? 1 : 0);
}

} // namespace

bool NyPresetManager::StepPreset(int step, NyObject* control)
{
    const PresetPlace current = currentPreset;
    const auto choose = [&](const Presets& presets) {
        return WrapIndex(FindStart(current, presets, step) + step, presets.Count());
    };
    return LoadChosen(choose, control);
}

bool NyPresetManager::LoadRandomPreset(NyObject* control)
{
    const auto choose = [](const Presets& presets) {
        return static_cast<int>(DrawRandom() % static_cast<unsigned>(presets.Count()));
    };
    return LoadChosen(choose, control);
}

int NyPresetManager::RandomizeFromPresets(NyObject* control)
{
    NyXmlItem mix;
    int choices = 0;
    PresetsFile::Get(prefix).Read([&](const NyXmlItem& root) { choices = MixRandomPresets(root, mix); });
    return choices > 0 && LoadPreset(mix, control) ? choices : 0;
}

bool NyPresetManager::LoadChosen(const std::function<int(const Presets& presets)>& choose, NyObject* control)
{
    NyXmlItem preset;
    PresetPlace chosen;
    PresetsFile::Get(prefix).Read([&](const NyXmlItem& root) {
        const Presets presets = CollectPresetItems(root);
        // Both ways of choosing divide by the count. The index stays negative, which is reported
        // as false below.
        if (presets.IsEmpty())
            return;
        chosen.index = choose(presets);
        chosen.fingerprint = GetFingerprint(*presets[chosen.index]);
        preset.CopyFrom(*presets[chosen.index]);
    });
    if (chosen.index < 0)
        return false;

    currentPreset = chosen; // even if the preset is damaged, so that the next step leads past it
    // Comes after the assignment, because LoadPreset puts back the current preset that it finds on
    // entry.
    LoadPreset(preset, control);
    return true;
}

bool NyPresetManager::LoadPreset(const NyXmlItem& preset, NyObject* control)
{
    NyXmlItem content;
    GetPresetContent(preset, content);
    const PresetPlace current = currentPreset;
    const bool isLoaded = owner.LoadPreset(content, control);
    currentPreset = current; // the settings may have brought one of their own
    if (!isLoaded)
        return false;
    PresetLoadedEvent.Post(owner.GetPresetSender());
    return true;
}

void NyPresetManager::AppendPreset(NyObject* control)
{
    PresetsFile& file = PresetsFile::Get(prefix);
    NyXmlItem preset(PresetXml::Preset);
    // Stored before the file is changed, so that giving up leaves the file alone.
    if (!owner.StorePreset(preset, {.control = control}))
        return;
    file.Change([&](NyXmlItem& root) { root.AddSubItem(preset.name).CopyFrom(preset); });
}

void NyPresetManager::StoreCurrentIndex(const NyStoreContext& context)
{
    using Limits = std::numeric_limits<int>;
    PresetPlace place = currentPreset;
    context.StoreNumber("CurrentPresetIndex", place.index, -1, Limits::max());
    context.StoreNumber("CurrentPresetFingerprint", place.fingerprint, Limits::min(), Limits::max(), 0);
    // Only reading brings a new place; storing leaves the current one untouched.
    if (!context.isStoring)
        currentPreset = place;
}
