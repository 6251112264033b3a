/*
 * Adds the choice of a skin and two zoom factors to the colour window. The list and the trackers
 * do not touch the style themselves: their handler combines the chosen name and the zoom copy with
 * the saved settings of the style, applies the result and reloads. Colours take the direct way of
 * the base class. When applying or reloading fails, the previous settings are applied again and
 * the list returns to the previous skin.
 */
#include "dialogs/styles/NyTexturedStyleConfiguration.h"

#include "controls/containers/AddLabeledControl.h"
#include "controls/lists/NyListBox.h"
#include "controls/messages/NyMessageDialogWindow.h"
#include "controls/values/NyTracker.h"
#include "gui/NyPanel.h"
#include "gui/layouts/Layouts.h"
#include "values/NyValueNumber.h"

namespace {

constexpr char Warning[] =
    "When you select different style, size of most control will change. However some of the properties "
    "cannot be adjusted correctly, so the style will be fully updated after you restart the application.";

constexpr double LeastZoom = 0.8;
constexpr double GreatestZoom = 2;
// The trackers thus offer 0.8, 0.9, 1 and so on up to 2.
constexpr double ZoomStep = 0.1;

} // namespace

NyTexturedStyleConfiguration::NyTexturedStyleConfiguration(NyControl* owner, NyTexturedStyle& configured)
    : NyBaseStyleConfiguration(owner, configured, WindowOnly{})
    , zoom(configured.GetZoom())
{
    // Created first but filled last, so the buttons are added after all other controls.
    auto& buttonRow = AddLayout<NyLayoutBottom>();
    auto& column = AddLayout<NyLayoutVertical>();
    column.Add(AddWarning());
    column.Add(AddStyleList(configured));

    NyControl& size = AddPanel("size", "Size");
    // The trackers work on the member that was copied from the style, so moving them has no effect
    // on the style until OnSettingsChanged passes the values on.
    AddZoomRow(size, "resizex", "X", zoom.x);
    AddZoomRow(size, "resizey", "Y", zoom.y);
    column.Add(size);

    NyControl& colors = AddPanel("colors", "Color settings");
    AddColors(colors);
    column.Add(colors);

    AddOkCancel(buttonRow);
}

NyControl& NyTexturedStyleConfiguration::AddWarning()
{
    auto& warning = Add<NyStaticMultiLine>("warning", NyContentHandle::FromSTMLText(Translate(Warning)));
    warning.placing.ratio = {100, 0};
    warning.sizing.plastic = true;
    return warning;
}

NyControl& NyTexturedStyleConfiguration::AddStyleList(const NyTexturedStyle& configured)
{
    styleList = &Add<NyListBox>("styles");
    styleList->SetCaption(Translate("Available styles"), NyCaptionType::Normal);
    styleList->minVisibleRows = 4; // more would push the buttons off a laptop at the greatest zoom
    styleList->geometry.minClientSize.x = 300;
    for (const NyString& name : configured.ListStyleNames())
        styleList->NewItem<NyStringListBoxItem>(name);
    // Selected before the handler is connected, so that showing the present skin does not apply
    // and reload it.
    SelectSkin(configured.GetStyleName());
    styleList->OnSelectionChange.Connect(this, &NyTexturedStyleConfiguration::OnSettingsChanged);
    return *styleList;
}

NyControl& NyTexturedStyleConfiguration::AddPanel(const NyString& id, const NyString& caption)
{
    auto& panel = Add<NyPanel>(id);
    panel.SetCaption(Translate(caption), NyCaptionType::Normal);
    panel.placing.ratio.y = 0;
    return panel;
}

// The value keeps the address of the factor, which must therefore outlive the tracker. A member of
// the window does, a local variable of the caller would not.
void NyTexturedStyleConfiguration::AddZoomRow(
    NyControl& panel, const NyString& id, const NyString& label, double& factor)
{
    auto value = std::make_unique<NyValueNumber<double>>(&factor, LeastZoom, GreatestZoom, &NyUnit::Percent);
    value->SetGrid(ZoomStep);
    value->defaultValue = 1;
    auto& tracker = panel.Add<NyTracker>(id, std::move(value));
    tracker.NotifyEvent.Connect(this, &NyTexturedStyleConfiguration::OnSettingsChanged);
    AddLabeledControl(panel, NyContentHandle::FromString(label), tracker);
}

// A damaged skin must not stay chosen: it would be stored, and no editor would open again.
void NyTexturedStyleConfiguration::OnSettingsChanged()
{
    // Two separate copies of the present settings: this one stays as it is for the way back, the
    // other receives the new values.
    NyXmlItem before;
    style.SaveSettings(before);
    NyXmlItem settings;
    style.SaveSettings(settings);
    // With nothing selected the name saved from the style stays in the settings, and the zoom is
    // still applied.
    if (const NyListBoxItem* const chosen = styleList->GetCurrentItem())
        settings.SetAttribute("Style", chosen->GetText());
    settings.SetAttribute("ResizeX", zoom.x);
    settings.SetAttribute("ResizeY", zoom.y);
    ShowingFailure(*this, [&] {
        try {
            ApplySettings(settings);
            ReloadStyle();
        } catch (const NyException&) {
            // The settings go back before the list does, and the rethrown exception then reaches
            // ShowingFailure.
            ApplySettings(before);
            SelectSkin(before.GetAttribute("Style", {}));
            throw;
        }
    });
}

// A name that is not in the list leaves the selection as it is. If a name occurs twice, the last
// one ends up selected.
void NyTexturedStyleConfiguration::SelectSkin(const NyString& name)
{
    for (int i = 0; i < styleList->GetItemCount(); ++i) {
        if (styleList->GetItem(i).GetText() == name)
            styleList->SelectItem(i);
    }
}

// Without any skin to choose, colours and zoom go into the definition that the style holds.
void NyTexturedStyleConfiguration::ApplySettings(const NyXmlItem& settings)
{
    // The selection in the list decides, not the name in the settings, and this holds for
    // cancelling as well. The qualified call below bypasses the override of the textured style.
    if (styleList->GetCurrentItem())
        style.ApplySettings(settings);
    else
        style.NyBaseStyle::ApplySettings(settings);
}
