/*
 * Shows text fields, a keyboard for an edit, and scrolling controls on three pages. The first two
 * pages are about entering text: single lines with one special setting each, a combo box, and
 * multi-line edits with and without wrapping. The last one surrounds a scrolled form and a viewer
 * with zoomers and scroll bars. The same prose fills the multi-line edits and the viewer.
 */
#include "controls/containers/AddLabeledControl.h"
#include "controls/edits/NyComboEdit.h"
#include "controls/edits/NyKeyboardControl.h"
#include "controls/scrolling/NyScrollBar.h"
#include "controls/scrolling/NyViewer.h"
#include "controls/scrolling/NyZoomer.h"
#include "core/text/NyStringList.h"
#include "tools/gallery/GalleryPage.h"

namespace {

// The literals join into one text of eight lines, counting the empty one, with no line break at
// the end.
constexpr char Prose[] = "A line breaks behind the last blank that fits into its width.\n"
                         "Onlyawordthatislongerthanthewholelineiscutwhereverthelineends.\n\n"
                         "The bar at the side moves through the lines, and so do the wheel and the keys.\n"
                         "One\nTwo\nThree\nFour";

const GalleryPage edits("Edits", [](GalleryWindow& window) {
    // Returns the edit so that each call below can add the one setting that its label names.
    const auto add = [&](const NyString& label, const NyString& text) -> NyEdit& {
        auto& edit = window.Add<NyEdit>("", text, true);
        AddLabeledControl(window, Text(label), edit);
        return edit;
    };
    add("Plain", u"Příliš žluťoučký kůň").SelectAll();
    add("Hint", {}).SetHint("Not required");
    add("Masked", "secret").SetMaskChar(u'●');
    add("Number", "-6.5").SetFilter(NyCharFilter::FloatFilter);
    // The text has exactly five characters, so the field starts out at its limit.
    add("At most 5", "12345").SetMaxLength(5);
    add("Centred", "Middle").SetCenterText(true);
    add("Read only", "Cannot be changed").SetReadOnly(true);
    add("Disabled", "Cannot be reached").SetEnabled(false);

    auto& combo = window.Add<NyComboEdit>("", "Kick");
    NyStringList items;
    // Splits at the commas into four items. The angle brackets belong to the text of the last one.
    NyString("Kick,Snare,Overheads,<Room>").Split(u',', items);
    combo.SetItems(items);
    AddLabeledControl(window, Text("Combo"), combo);

    auto& row = window.AddLayout<NyLayoutHorizontal>();
    for (const bool wraps : {true, false}) {
        auto& edit = window.Add<NyMultiLineEdit>("", Prose, wraps);
        edit.SetWrapLines(wraps);
        // Eight is the number of lines in Prose before wrapping. The wrapped edit can need more.
        edit.SetRequestedLines(8);
        edit.geometry.minClientSize.x = 240;
        row.Add(edit);
    }
});

const GalleryPage keyboard("Keyboard", [](GalleryWindow& window) {
    auto& edit = window.Add<NyMultiLineEdit>("");
    edit.SetRequestedLines(4);
    window.SetClientControl(&edit);
    // The keyboard is created by the edit that it belongs to, so the edit has to exist first.
    window.AddLayout<NyLayoutBottom>().Add(edit.CreateKeyboard(window));
});

const GalleryPage scrolling("Scrolling", [](GalleryWindow& window) {
    auto& frame = window.AddLayout<NyLayoutCorner>();
    frame.bottom.Add(window.Add<NyZoomer>("", NyAxis::Horizontal, 0, 1, 0.1));
    frame.right.Add(window.Add<NyZoomer>("", NyAxis::Vertical, 0, 1, 0.1));
    frame.top.Add(window.Add<NyScrollBar>("", NyAxis::Horizontal, 0, 99, 30, 20));
    auto& disabled = window.Add<NyScrollBar>("");
    disabled.Disable();
    frame.left.Add(disabled);

    auto& row = window.AddLayout<NyLayoutHorizontal>();
    auto& scroller = window.Add<NyScroller>("");
    scroller.geometry.minClientSize = {200, 150};
    row.Add(scroller);
    NyContainer& form = scroller.GetContainer();
    for (int i = 1; i <= 20; ++i) {
        auto& edit = form.Add<NyEdit>("");
        // Wider than the scroller's minimum of 200, so at that size the form does not fit
        // sideways.
        edit.geometry.minClientSize.x = 250;
        AddLabeledControl(form, Text(FormatText("Track {0}", i)), edit);
    }
    // Prose does not end with a line break, so without the one added here "Four" and "A line"
    // would run together. The first operand has to be an NyString, as two character arrays cannot
    // be added.
    row.Add(window.Add<NyViewer>("", NyContentHandle::FromString(NyString(Prose) + "\n" + Prose), false));
});

} // namespace
