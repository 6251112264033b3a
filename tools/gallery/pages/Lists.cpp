/*
 * Shows list boxes, trees, a chooser for strings, and menus. Small helpers make numbered names,
 * columns and filled menus, so that the pages differ mainly in the settings they try out. List and
 * tree pages fill the given window from left to right, column by column. The chooser and the last
 * menu page open modal windows one after another instead. Menus and value lists used by buttons
 * are kept by the window, as they are needed when a button is clicked.
 */
#include "controls/buttons/NyButton.h"
#include "controls/lists/NyListBox.h"
#include "controls/lists/NyStringListBoxWithTree.h"
#include "controls/menus/NyMenuBar.h"
#include "controls/menus/NyValueMenu.h"
#include "controls/trees/NyTreeControl.h"
#include "tools/gallery/GalleryPage.h"
#include "values/NyValueList.h"

namespace {

// Keeps the names grouped: "Sine" and "Saw" with a count of 2 give Sine 1, Sine 2, Saw 1, Saw 2.
// No names or a count of 0 give an empty list.
NyStringList Numbered(const NyStringList& names, int count)
{
    NyStringList all;
    for (const NyString& name : names) {
        for (int i = 1; i <= count; ++i)
            all.Append(FormatText("{0} {1}", name, i));
    }
    return all;
}

// Gives each control its own left layout and returns it with its type, so that callers can go on
// with settings of that type.
template <class Control>
Control& AddColumn(GalleryWindow& window, const NyString& id, int width = 150)
{
    auto& control = window.Add<Control>(id);
    control.geometry.minClientSize = {width, 210};
    window.AddLayout<NyLayoutLeft>().Add(control);
    return control;
}

// Adds three names times the count, so a count of 20 makes 60 items.
NyListBox& AddTracks(GalleryWindow& window, const NyString& id, int count, int width = 150)
{
    auto& list = AddColumn<NyListBox>(window, id, width);
    for (const NyString& name : Numbered({"Drums", "Guitar", "Voice"}, count))
        list.NewItem<NyStringListBoxItem>(name);
    return list;
}

const GalleryPage lists("Lists", [](GalleryWindow& window) {
    AddTracks(window, "Plain", 20).SelectItem(2);

    // Three names times three give nine items, so the indexes 1 to 5 used below all exist.
    NyListBox& many = AddTracks(window, "Many", 3);
    many.multiSelect = many.itemChecks = many.itemMovable = true;
    many.SetCheck(1, NyCheckBoxState::On);
    many.SetCheck(2, NyCheckBoxState::Grayed);
    many.SetSelected(1, true);
    many.SetSelected(3, true);
    many.GetItem(4).enabled = false;
    many.GetItem(5).hasCheckBox = false;

    NyListBox& grid = AddTracks(window, "Grid", 15, 220);
    // Three columns of 70 come to 210, which is within the 220 that this list asks for.
    grid.SetColumnWidth(window.ScaleX(70));
    grid.SetComputeColumnCount(true);

    auto& notes = AddColumn<NyListBox>(window, "Notes");
    // Goes with items of different heights: the loop mixes short names with a longer note.
    notes.SetItemHeight(0);
    for (const NyString& name : Numbered({"Take"}, 8)) {
        notes.NewItem(NyContentHandle::FromStringAndStdIcon(name, NyStdIcon::Play));
        notes.NewItem(
            NyContentHandle::FromSTMLText("<b>Note:</b> this item is as high as its text needs to be."));
    }

    NyListBox& off = AddTracks(window, "Disabled", 1, 80);
    off.SetEnabled(false);
});

// Builds four levels: the root, 3 buses, 9 tracks and 18 takes, 31 items in all.
NyTreeControl& AddSession(GalleryWindow& window, const NyString& id)
{
    auto& tree = AddColumn<NyTreeControl>(window, id, 190);
    tree.SetRootItem(std::make_unique<NyTreeControlItem>(Text("Session")));
    for (const NyString& bus : NyStringList{"Drums", "Guitars", "Voices"}) {
        auto& folder =
            tree.GetRootItem()->NewChild(NyContentHandle::FromStringAndStdIcon(bus, NyStdIcon::Directory));
        for (const NyString& track : Numbered({"Track"}, 3)) {
            auto& item = folder.NewChild(Text(track));
            for (const NyString& take : Numbered({"Take"}, 2))
                item.NewChild(Text(take));
            // Opens a track only if neither it nor its bus has one before it. That is Track 1 of
            // Drums, and the tracks elsewhere stay closed.
            item.SetOpen(!item.GetPrevious() && !folder.GetPrevious());
        }
    }
    return tree;
}

const GalleryPage trees("Trees", [](GalleryWindow& window) {
    AddSession(window, "Plain");

    NyTreeControl& checked = AddSession(window, "Checked");
    checked.itemChecks = true;
    checked.SetShowRoot(false);
    checked.GetItemAtIndex(0)->SetCheck(NyCheckBoxState::Grayed);
    checked.GetItemAtIndex(2)->SetCheck(NyCheckBoxState::On);
    checked.GetItemAtIndex(3)->enabled = false;
    checked.SetSelected(checked.GetItemAtIndex(4));
});

// Shows the same twelve values twice, first in folders and then as a flat list. The second chooser
// is made only after the first has been closed.
const GalleryPage strings("Strings in folders", [](NyControl* owner) {
    for (const bool inFolders : {true, false}) {
        NyStringListBoxWithTreeWindow chooser(
            inFolders ? NyString("InFolders") : NyString("Flat"), "Select parameter", "Global");
        int value = 0;
        for (const NyString& band : Numbered({"Band"}, 4)) {
            // In the flat round each name occurs four times, and only the value tells the bands
            // apart.
            for (const NyString& name : NyStringList{"Frequency", "Gain", "Q"})
                chooser.AddString(
                    inFolders ? NyStringList{"Equalizer", band, name} : NyStringList{name}, value++);
        }
        // Values count up from 0 with three for each band, so 4 is the Gain of Band 2.
        chooser.SelectValue(4);
        chooser.ShowModal(owner);
    }
});

// Takes any menu, so the menu bar, the button and the modal page can share these entries. The
// submenus go two levels deep, through Recent and Older to "Rough mix".
void FillFileMenu(NyMenu& menu)
{
    menu.AddItem("Load", NyStdIcon::Load);
    NyMenu& recent = menu.AddItem("Recent", {}).CreateSubmenu();
    for (const NyString& name : Numbered({"Mix"}, 3))
        recent.AddItem(name, {});
    recent.AddItem("Older", NyStdIcon::Directory).CreateSubmenu().AddItem("Rough mix", {});
    menu.AddItem("Save", NyStdIcon::Save).enabled = false;
    menu.AddSeparator();
    menu.AddItem("Delete <b>everything</b>", NyStdIcon::DeleteFile);
}

void FillViewMenu(NyMenu& menu)
{
    // Turns on check boxes for the whole menu. "Reset" has to opt out below.
    menu.itemChecks = true;
    menu.AddItem(Text("Spectrum")).SetCheck(NyCheckBoxState::On);
    menu.AddItem(Text("Sonogram"));
    menu.AddSeparator();
    menu.AddItem(Text("Reset")).hasCheckBox = false;
}

const GalleryPage menuBar("Menu bar", [](GalleryWindow& window) {
    auto& bar = window.Add<NyMenuBar>("Bar");
    FillFileMenu(bar.AddItem(Text("File")).CreateSubmenu());
    FillViewMenu(bar.AddItem(Text("View")).CreateSubmenu());
    bar.AddItem(Text("Disabled")).enabled = false;
    bar.AddItem(Text("About"));
    window.AddLayout<NyLayoutTop>().Add(bar);

    auto& row = window.AddLayout<NyLayoutTop>();
    auto& menu = window.Keep<NyMenu>();
    FillFileMenu(menu);
    // The handler runs after this function has returned, so what it captures by reference has to
    // live on in the window, as menu does. A plain local would be gone by then.
    row.Add(window.Add<NyButton>("", Text("Menu at the pointer"), &window, [&] { menu.Show(&window); }));

    // One menu serves both buttons, as the list and the handler for the chosen step are passed
    // anew with each Show.
    auto& valueMenu = window.Keep<NyValueMenu>();
    // With three names, the counts give lists of 6 and 21 entries.
    for (const int count : {2, 7}) {
        auto& shapes =
            window.Keep<NyValueList>(NyValueBinding<int>(), Numbered({"Sine", "Saw", "Square"}, count));
        row.Add(window.Add<NyButton>("", Text(FormatText("{0} steps", shapes.GetStepCount())), &window,
            [&] { valueMenu.Show(window, shapes, [&](int step) { shapes.SetStep(step); }); }));
    }
});

// Shows its four menus in turn. They can be locals, because ShowModal is called on each while this
// function is still running.
const GalleryPage menus("Menus", [](NyControl* owner) {
    NyMenu file, view, described, large;
    FillFileMenu(file);
    FillViewMenu(view);
    described.NewItem<NyMenuItem>("Copy", "Puts the settings on the clipboard.", NyStdIcon::ClipboardCopy, 0);
    described.NewItem<NyMenuItem>("Paste", "Takes them from there.", NyStdIcon::ClipboardPaste, 1);
    // Makes 128 entries, to see how a very long menu is shown.
    for (const NyString& name : Numbered({"Controller"}, 128))
        large.AddItem(Text(name));
    for (NyMenu* menu : {&file, &view, &described, &large})
        menu->ShowModal(owner);
});

} // namespace
