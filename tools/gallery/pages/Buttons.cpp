/*
 * Shows the button and check box variants on two pages. Both pages build their controls in the
 * window and give them to a layout. State that has to last longer than the page function, such as
 * the shared mode, the click count and the check box group, is kept by the window. Handlers and
 * buttons then refer to it by reference or pointer.
 */
#include "controls/buttons/NyCheckBox.h"
#include "controls/buttons/NyRepeaterButton.h"
#include "controls/buttons/NyStaticSwitchButton.h"
#include "tools/gallery/GalleryPage.h"

namespace {

// Called twice by the page below, so that the same switches can be compared with and without a
// background. Each call keeps a mode of its own, so the two rows switch independently.
void AddSwitches(GalleryWindow& window, bool withBackground)
{
    auto& row = window.AddLayout<NyLayoutTop>();
    // The start value 1 equals the switched value that "Sonogram" gets below.
    int& mode = window.Keep<int>(1);
    for (int value = 0; const char* name : {"Spectrum", "Sonogram", "Loudness"}) {
        auto& button = window.Add<NyButton>("", Text(NyString::FromConstant(name)));
        button.switchable = true;
        button.BindGroupValue(&mode);
        // Gives out 0, 1 and 2 in the order of the names.
        button.SetSwitchedValue(value++);
        button.SetShowBackground(withBackground);
        row.Add(button);
    }
    auto& pause = window.Add<NyButton>("", NyContentHandle::FromStdIcon(NyStdIcon::Pause));
    pause.switchable = true;
    pause.SetSwitchedContent(NyContentHandle::FromStdIcon(NyStdIcon::Play));
    pause.SetShowBackground(withBackground);
    row.Add(pause);
}

const GalleryPage buttons("Buttons", [](GalleryWindow& window) {
    auto& row = window.AddLayout<NyLayoutTop>();
    row.Add(window.Add<NyButton>("Process", NyStandardButton::Process));
    auto& disabled = window.Add<NyButton>("Disabled", Text("Disabled"));
    disabled.SetEnabled(false);
    row.Add(disabled);
    auto& repeater = window.Add<NyRepeaterButton>("Repeater", Text("Hold me"));
    // The count is captured as a reference to an int in the window, since the handler runs long
    // after this function has returned.
    repeater.ClickEvent.Connect(&window, [&repeater, &clicks = window.Keep<int>()] {
        repeater.SetContent(Text(FormatText("{0} clicks", ++clicks)));
    });
    row.Add(repeater);
    auto& label = window.Add<NyStaticSwitchButton>("Label", "Switch label", true);
    // Asks the window for a new layout whenever the label notifies.
    label.NotifyEvent.Connect(&window, [&window] { window.Relayout(); });
    row.Add(label);

    AddSwitches(window, true);
    AddSwitches(window, false);
    window.AddLayout<NyLayoutTop>().Add(window.Add<NyButtonWithInfo>(
        "Info", "Save as default", "New instances will start with these settings.", NyStdIcon::Save));
    NyDialogButtonBar::CreateOkCancel(window);
});

const GalleryPage checkBoxes("Check boxes", [](GalleryWindow& window) {
    auto& grid = window.AddLayout<NyLayoutGrid>(2);
    auto& group = window.Keep<NyCheckBoxGroup>();
    for (int state = 0; const char* name : {"Off", "On", "Grayed"}) {
        auto& box = window.Add<NyCheckBox>("", Text(NyString::FromConstant(name)), state);
        // Only the last round, with state 2, makes a box with three states.
        box.threeState = state == 2;
        grid.Add(box);
        // This is the only increment of state, so it has to follow both uses for the left box. The
        // first round makes "Off" with state 0 and then "Choice 1".
        grid.Add(group.Add(window.Add<NyCheckBox>("", Text(FormatText("Choice {0}", ++state)), true)));
    }
    auto& disabled = window.Add<NyCheckBox>("Disabled", Text("Disabled"), true);
    disabled.SetEnabled(false);
    grid.Add(disabled, 2);
    grid.Add(window.Add<NyCheckBoxWithInfo>("Info", "Smart bypass", "Silence is not processed.", true), 2);
});

} // namespace
