/*
 * Shows the help of a small form in two ways. Both pages build the same form with help texts on
 * the window, the edit and the check box. One opens the help of the edit at once, and the other
 * only offers the form.
 */
#include "controls/buttons/NyCheckBox.h"
#include "controls/containers/AddLabeledControl.h"
#include "controls/edits/NyEdit.h"
#include "dialogs/help/HelpActions.h"
#include "tools/gallery/GalleryPage.h"

namespace {

const GalleryKeepOut opensBrowser("Generate");

// Returns the name field, whose help the first page opens.
NyControl& BuildForm(NyControl& window)
{
    window.SetHelp(
        "<name>Track window</name> says how one track is shown. See <reference>Name</reference> first.");
    auto& name = window.Add<NyEdit>("Name", "Lead vocal");
    name.geometry.minClientSize.x = 200;
    name.SetHelp(
        "<name>Name</name> is what the other instances call this one, such as <example>Bass</example>.");
    AddLabeledControl(window, Text("Name"), name);
    auto& thick = window.Add<NyCheckBox>("Thick");
    thick.SetHelp("<name><img icon=pencil> Thick line</name> draws the curve <value>3 pixels</value> wide.");
    AddLabeledControl(window, Text("Thick line"), thick);
    return name;
}

const GalleryPage control("Help of a control", [](NyControl* owner) {
    GalleryWindow window(owner, "Track");
    NyControl& name = BuildForm(window);
    // Modeless, so that the code goes on and can open the help while the form is visible. The
    // window is a local and goes away when this function ends.
    window.ShowModeless();
    ShowHelpWindow(NyHelpMode::Silent, name);
});

const GalleryPage whole("Help of a window", [](GalleryWindow& window) { BuildForm(window); });

} // namespace
