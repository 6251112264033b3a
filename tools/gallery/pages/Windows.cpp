/*
 * Shows how windows behave: a page with its own caption button, dialogs that open further dialogs,
 * and a panel that can be collapsed. The buttons stand in a column at the left, and a panel that
 * fills the remaining room makes the window resizable. OpenNested calls itself through a button,
 * so the dialogs form a chain in which each owns the next.
 */
#include "controls/buttons/NyButton.h"
#include "controls/containers/NyStatic.h"
#include "gui/NyCaptionButton.h"
#include "gui/NyPanel.h"
#include "tools/gallery/GalleryPage.h"

namespace {

// Uses all the room that it gets, so that its window can be resized.
class Filler : public NyPanel {
public:
    using NyPanel::NyPanel;
    NyFill GetFillFlags() const override { return {true, true}; }
};

void OpenNested(NyControl& owner, bool closesOnDeactivate)
{
    // Lives on the stack of this call. The button's handler runs inside ShowModal below, so its
    // reference to the dialog stays valid, and a deeper dialog has to return before this one can
    // go.
    NyWindow dialog(&owner, "Nested", "Nested", NyCaptionType::Small);
    dialog.WindowOptions().closeOnDeactivate = closesOnDeactivate;
    NyDialogButtonBar::CreateOkCancel(dialog);
    // Hands the same flag on, so that a whole chain closes on deactivation or none of it does.
    dialog.SetClientControl(&dialog.Add<NyButton>(
        "Deeper", Text("One more"), &dialog, [&] { OpenNested(dialog, closesOnDeactivate); }));
    dialog.ShowModal();
}

const GalleryPage windows("Windows", [](GalleryWindow& window) {
    window.SetHelp("Move it by its caption, resize it by its edges.");
    window.AddCaptionButton(std::make_unique<NyCaptionButton>("Pin", Text("Pin"), true)).savesState = true;
    window.WindowOptions().confirmClose = true;

    auto& column = window.AddLayout<NyLayoutLeft>();
    // Takes the handler as auto, so that any lambda fits. The handlers capture only the window,
    // which is still there when a button is clicked, long after this callback has returned.
    const auto addButton = [&](const NyString& text, auto handler) {
        auto& button = window.Add<NyButton>("", Text(text), &window, handler);
        button.placing.ratio.y = 0;
        column.Add(button);
    };
    addButton("Dialog", [&window] { OpenNested(window, false); });
    addButton("Dialog that a click beside it closes", [&window] { OpenNested(window, true); });

    auto& details = window.Add<NyPanel>("Details");
    details.SetCaption("Collapsable", NyCaptionType::Normal);
    details.saving.collapsable = true;
    details.placing.ratio.y = 0;
    details.SetClientControl(&details.Add<NyStatic>("", Text("Double-click the caption.")));
    column.Add(details);

    // Without a control that fills both directions there would be nothing to take up the
    // additional room.
    auto& rest = window.Add<Filler>("Rest");
    rest.geometry.minClientSize = {200, 150};
    window.SetClientControl(&rest);
});

} // namespace
