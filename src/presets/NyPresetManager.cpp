#include "presets/NyPresetManager.h"

#include "core/NyRandom.h"
#include "presets/PresetMixing.h"
#include "presets/PresetTree.h"
#include "presets/PresetsFile.h"

namespace {

// Far below the first preset there is only that one.
int WrapIndex(std::int64_t index, int count)
{
    constexpr int MostRounds = 100;
    if (index < 0)
        index = std::max(index + std::int64_t{MostRounds} * count, std::int64_t{0});
    return static_cast<int>(index % count);
}

} // namespace

bool NyPresetManager::StepPreset(int step, NyObject* control)
{
    const std::int64_t index = std::int64_t{currentIndex} + step;
    return LoadChosen([index](int count) { return WrapIndex(index, count); }, control);
}

bool NyPresetManager::LoadRandomPreset(NyObject* control)
{
    const auto choose = [](int count) {
        return static_cast<int>(DrawRandom() % static_cast<unsigned>(count));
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

bool NyPresetManager::LoadChosen(const std::function<int(int count)>& choose, NyObject* control)
{
    NyXmlItem preset;
    int index = -1;
    PresetsFile::Get(prefix).Read([&](const NyXmlItem& root) {
        const NyList<NyXmlItem*> presets = CollectPresetItems(root);
        if (presets.IsEmpty())
            return;
        index = choose(presets.Count());
        preset.CopyFrom(*presets[index]);
    });
    if (index < 0)
        return false;

    currentIndex = index; // even if the preset is damaged, so that the next step leads past it
    LoadPreset(preset, control);
    return true;
}

bool NyPresetManager::LoadPreset(const NyXmlItem& preset, NyObject* control)
{
    NyXmlItem content;
    GetPresetContent(preset, content);
    const int index = currentIndex;
    const bool isLoaded = owner.LoadPreset(content, control);
    currentIndex = index; // the settings may have brought one of their own
    if (!isLoaded)
        return false;
    PresetLoadedEvent.Post(owner.GetPresetSender());
    return true;
}

void NyPresetManager::AppendPreset(NyObject* control)
{
    PresetsFile& file = PresetsFile::Get(prefix);
    NyXmlItem preset(PresetXml::Preset);
    if (!owner.StorePreset(preset, {.control = control}))
        return;
    file.Change([&](NyXmlItem& root) { root.AddSubItem(preset.name).CopyFrom(preset); });
}

void NyPresetManager::StoreCurrentIndex(const NyStoreContext& context)
{
    const NyString key = "CurrentPresetIndex";
    if (context.isStoring)
        context.item.SetAttribute(key, int{currentIndex});
    else if (context.item.HasAttribute(key))
        currentIndex = static_cast<int>(NyStringUtils::TextToInt64(context.item.GetAttribute()));
}
