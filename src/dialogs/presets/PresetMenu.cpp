#include "dialogs/presets/PresetMenu.h"

#include "controls/menus/NyMenu.h"
#include "core/files/NyFile.h"
#include "dialogs/presets/PresetLabels.h"
#include "presets/NyPresetManager.h"
#include "presets/PresetTree.h"
#include "presets/PresetsFile.h"

namespace {

// What comes last in a menu that is higher than the screen cannot be reached.
bool FitsScreen(NyMenu& menu, const NyControl& anchor)
{
    menu.UseStyleOf(&anchor);
    menu.SetWindowPosition(NyControl::GetScreenCursorPosition());
    menu.ComputeMinimalSize();
    return menu.GetEffectiveSize().y <= menu.GetWindowWorkArea().Height();
}

// The values below these are the places of presets.
enum Entry { Close = NyMenu::NothingChosen, Edit = 100'000, Add };

} // namespace

bool ShowPresetMenu(NyPresetManager& manager, NyControl& anchor)
{
    PresetsFile& file = PresetsFile::Get(manager.prefix);
    NyXmlItem offered;
    const auto copyTopPresets = [&](const NyXmlItem& root) {
        for (NyXmlItemIterator presets(root, PresetXml::Preset);
             presets.Next() && offered.children.Count() < Edit;)
            offered.AddSubItem(PresetXml::Preset).CopyFrom(presets.GetItem());
    };
    if (NyFile::IsMissing(file.path) || !file.Read(copyTopPresets))
        return true;

    NyMenu menu;
    for (const auto& preset : offered.children) {
        PresetLabel label = manager.owner.DisplayPreset(*preset, &anchor).value_or(PresetLabel{});
        menu.AddItem(ToContent(std::move(label)), menu.GetItemCount());
    }
    menu.NewItem<NyMenuItem>(
        Translate("Add"), Translate("Saves the current settings as a new preset."), NyStdIcon::Add, Add);
    menu.NewItem<NyMenuItem>(Translate("Edit"),
        Translate("Shows a preset editor providing additional features."), NyStdIcon::Process, Edit);
    menu.NewItem<NyMenuItem>(Translate("Close"), Translate("Closes this menu."), NyStdIcon::Close, Close);

    if (!FitsScreen(menu, anchor))
        return true;

    const NyWatched watched(&anchor);
    if (menu.ShowModal(&anchor) != NyModalValue::Ok || !watched)
        return false;
    const int chosen = menu.GetChosenValue();
    if (chosen == Add) {
        manager.AppendPreset(&anchor);
    } else if (chosen != Edit) {
        const NyXmlItem& preset = *offered.children[chosen];
        manager.currentPreset = GetPresetPlace(preset);
        manager.LoadPreset(preset, &anchor);
    }
    return chosen == Edit;
}
