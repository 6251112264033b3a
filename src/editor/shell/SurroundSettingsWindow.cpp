#include "editor/shell/SurroundSettingsWindow.h"

#include "controls/buttons/NyCheckBox.h"
#include "controls/containers/NyStatic.h"
#include "gui/NyPanel.h"
#include "gui/layouts/NyLayoutGrid.h"
#include "plugin/NyAudioPlugin.h"

namespace {

constexpr struct {
    const char* name;
    const char* idPrefix;
    const char* speakers[ChannelLayout::GroupStride];
} speakerLayouts[]{
    {"5.1", "51", {"L", "R", "C", "LFe", "L surr", "R surr"}},
    {"6.1", "61", {"L", "R", "C", "LFe", "L surr", "R surr", "C surround"}},
    {"7.1", "71", {"L", "R", "C", "LFe", "L surr", "R surr", "L center", "R center"}},
};

constexpr int ColumnWidth = 64;

} // namespace

SurroundSettingsWindow::SurroundSettingsWindow(NyAudioPlugin& plugin)
    : NyWindow(nullptr, "SurroundSettings", Translate("Surround settings"))
{
    saving.saveSubControlState = false; // what the boxes show belongs to the plug-in
    auto& table = Add<NyPanel>("EnabledChannels");
    SetClientControl(&table);
    auto& grid = table.AddLayout<NyLayoutGrid>(2 + std::size(speakerLayouts));
    const auto addCell = [&](const NyString& id, const NyString& text, NyStdFont font = NyStdFont::Normal) {
        auto& cell = table.Add<NyStatic>(id, NyContentHandle::FromString(text));
        cell.SetFont(font);
        cell.geometry.minClientSize.x = ColumnWidth;
        grid.Add(cell);
    };

    grid.SkipCell();
    addCell("Number", "Channel", NyStdFont::Bold);
    for (const auto& layout : speakerLayouts)
        addCell(NyString::FromConstant(layout.name), NyString::FromConstant(layout.name), NyStdFont::Bold);

    for (int i = 0; i < ChannelLayout::GroupStride; ++i) {
        const NyString number = FormatText("{0}", i + 1);
        auto& box = table.Add<NyCheckBox>("check" + number, NyContentHandle(), &plugin.surroundChannels[i]);
        box.NotifyEvent.Connect(&plugin, &NyAudioPlugin::InitProcessing);
        grid.Add(box);
        addCell("index" + number, number);
        for (const auto& layout : speakerLayouts) {
            if (const char* const speaker = layout.speakers[i])
                addCell(NyString::FromConstant(layout.idPrefix) + number, NyString::FromConstant(speaker));
            else
                grid.SkipCell();
        }
    }
    plugin.SettingsChangedEvent.Connect(this, &NyControl::Invalidate);
}
