// One sheet with all that a skin draws, each control in each of its states.

#include "bitmaps/NyCursor.h"
#include "controls/buttons/NyButton.h"
#include "controls/buttons/NyCheckBox.h"
#include "controls/containers/NyStatic.h"
#include "controls/containers/NyTabSet.h"
#include "controls/edits/NyEdit.h"
#include "controls/lists/NyListBox.h"
#include "controls/menus/NyMenuBar.h"
#include "controls/scrolling/NyZoomer.h"
#include "controls/trees/NyTreeControl.h"
#include "controls/values/NyKnob.h"
#include "controls/values/NyProgressBar.h"
#include "controls/values/NySelector.h"
#include "controls/values/NySwitcher.h"
#include "controls/values/NyTracker.h"
#include "controls/values/NyValueButton.h"
#include "gui/NyCaptionButton.h"
#include "gui/NyPanel.h"
#include "gui/NyStyle.h"
#include "tools/gallery/GalleryPage.h"
#include "values/NyValueList.h"
#include "values/NyValueNumber.h"

namespace {

using namespace NyStateFlags;

// The order is that of the headings in StateTable, from Normal to Disabled. The last entry is 0: a
// control counts as disabled when the Enabled bit is missing, so the other four must carry it.
constexpr std::uint8_t States[] = {Enabled, Enabled | Highlighted, Enabled | Focused, Enabled | Clicked, 0};

// Looks the same whatever the user does.
template <class Control>
class Posing : public Control {
public:
    using Control::Control;
    // Answers with the fixed pose where the base class would work out the flags from the mouse and
    // the focus. Only this answer changes; members such as enabled keep their own values.
    std::uint8_t GetStateFlags() const override { return pose; }

    // Set after construction, because the inherited constructors know nothing of a pose.
    std::uint8_t pose = Enabled;
};

NyContentHandle TextIn(NyStdFont font, const NyString& text)
{
    NyContentHandle content = Text(text);
    content.Edit().font = font;
    return content;
}

std::unique_ptr<NyValue> Gain(double decibels)
{
    // The format is set while the pointer still has its concrete type, as the caller gets only an
    // NyValue. Callers have to stay within -48 and 48.
    auto gain = std::make_unique<NyValueNumber<double>>(decibels, -48, 48);
    gain->format = "{0.2} dB";
    return gain;
}

// Rows of five controls, each behind its name.
class StateTable {
public:
    // The grid has six columns and takes its cells in the order in which they are added. So the
    // spans of a row, with the name as 1, have to add up to six, or what follows lands under the
    // wrong heading.
    explicit StateTable(NyControl& parent)
        : panel(parent)
        , grid(parent.AddLayout<NyLayoutGrid>(6))
    {
        for (const NyString& heading :
            NyStringList{"", "Normal", "Hover", "Focus", "Pressed, on", "Disabled"})
            AddName(heading);
    }

    void AddName(const NyString& name) { grid.Add(panel.Add<NyStatic>("", TextIn(NyStdFont::Small, name))); }

    // Creates the control in the panel, gives it its pose and puts it into the next cells of the
    // grid. The result has the concrete type, so that a caller can go on setting it up.
    template <class Control>
    Posing<Control>& Add(std::uint8_t pose, int span, auto&&... arguments)
    {
        // Values arrive as unique pointers, which can only be moved, so the arguments have to be
        // forwarded and not copied.
        auto& control = panel.Add<Posing<Control>>("", std::forward<decltype(arguments)>(arguments)...);
        control.pose = pose;
        grid.Add(control, span);
        return control;
    }

    // Calls addOne once for each entry of States, with its flags and its column from 0 to 4. The
    // callback has to add one control of span 1 each time: the name and five controls fill the six
    // columns.
    void AddRow(const NyString& name, auto addOne)
    {
        AddName(name);
        for (int column = 0; column < std::ssize(States); ++column)
            addOne(States[column], column);
    }

private:
    NyControl& panel;
    NyLayoutGrid& grid;
};

void FillStates(GalleryWindow& window, NyControl& panel)
{
    // May end with this function, as it holds only references; the controls belong to the panel.
    StateTable table(panel);
    table.AddRow("Button", [&](std::uint8_t pose, int) {
        table.Add<NyButton>(pose, 1, NyContentHandle::FromStringAndStdIcon("Presets", NyStdIcon::Process));
    });
    table.AddRow("Edit", [&](std::uint8_t pose, int) { table.Add<NyEdit>(pose, 1, "Lead vocal"); });
    table.AddRow("Check box", [&](std::uint8_t pose, int column) {
        // One check state for each column: the third shows state 2, the last two show state 1. The
        // label is the identifier of the state, so it always agrees with the mark.
        constexpr int Checks[] = {0, 0, 2, 1, 1};
        table.Add<NyCheckBox>(pose, 1, Text(GetIdentifier(NyCheckBoxState{Checks[column]})), Checks[column]);
    });
    table.AddRow("Radio button", [&](std::uint8_t pose, int column) {
        // Off in the first two columns, on in the other three.
        const bool isOn = column >= 2;
        // Each button gets a group of its own. In one common group the three that are on would
        // switch each other off. The window keeps the groups, because they have to outlive this
        // function.
        window.Keep<NyCheckBoxGroup>().Add(
            table.Add<NyCheckBox>(pose, 1, Text(GetIdentifier(NyCheckBoxState{isOn})), isOn));
    });
    table.AddRow("Knob", [&](std::uint8_t pose, int column) {
        // Runs through the whole range of Gain: columns 0 to 4 give -48, -24, 0, 24 and 48 dB.
        table.Add<NyKnob>(pose, 1, Gain(24 * column - 48)).placing.ratio.x = 0;
    });
    table.AddRow("Rotator",
        [&](std::uint8_t pose, int column) { table.Add<NyRotator>(pose, 1, Gain(24 * column - 48)); });

    table.AddName("Tracker");
    // Spans of 2, 2 and 1 fill the five columns behind the name, so the headings of the states do
    // not apply from this row on.
    table.Add<NyTracker>(Enabled, 2, Gain(20));
    table.Add<NyTracker>(Enabled | Focused | Highlighted, 2, Gain(-9.6));
    table.Add<NyProgressBar>(Enabled, 1).SetPosition(62);

    table.AddName("Value, switcher");
    table.Add<NyValueButton>(Enabled, 1, Gain(3));
    table.Add<NySwitcher>(
        Enabled, 2, std::make_unique<NyValueList>(1, NyStringList{"Left", "Left + Right", "Right"}));
    table.Add<NySelector>(
        Enabled, 2, std::make_unique<NyValueList>(1, NyStringList{"A", "B", "C", "D", "E", "F"}));

    table.AddName("Tabs");
    // Spans the five columns behind the name, as the tabs are one control.
    NyTabSet& tabs = table.Add<NyTabSet>(Enabled, 5, true);
    for (const NyString& name : NyStringList{"Spectrum", "Sonogram", "Collisions", "Loudness"}) {
        NyContentHandle caption = TextIn(NyStdFont::Large1, name);
        caption.Edit().alignment = NyAlignment::Center;
        tabs.AddTab(caption);
    }
    // Comes after the loop, because a tab can be selected only once it has been added.
    tabs.SetSelected(1);
}

NyControl& AddPanel(NyControl& parent, const NyString& title)
{
    // The title serves twice, as the name of the panel and as its visible caption.
    NyPanel& panel = parent.Add<NyPanel>(title);
    panel.SetCaption(title, NyCaptionType::Normal);
    return panel;
}

NyControl& AddList(NyControl& parent)
{
    NyControl& panel = AddPanel(parent, "Presets");
    panel.SetHelp("A list in a panel.");
    // Posing, so that the list looks focused although the focus may be elsewhere.
    auto& list = panel.Add<Posing<NyListBox>>("");
    list.pose = Enabled | Focused;
    list.itemChecks = true;
    list.minVisibleRows = 6;
    // The new item is made before the argument of SetCheck is evaluated, so the count already
    // includes it. The first item gets (1 + 1) % 3 = 2, the second 0, the third 1, and so on,
    // which brings all three check states into the visible rows.
    for (const NyString& name : NyStringList{"Lead vocal", "Drumset", "Bass", "Guitar", "Vocals",
             "Percussion", "Piano", "Strings", "Brass", "Choir", "Organ", "Effects"})
        list.NewItem<NyStringListBoxItem>(name).SetCheck(NyCheckBoxState{(list.GetItemCount() + 1) % 3});
    list.GetItem(3).enabled = false;
    list.SelectItem(2);
    // Stands after the selection, so that the list begins with its first row wherever SelectItem
    // may have scrolled.
    list.SetFirstVisible(0);
    panel.SetClientControl(&list);
    return panel;
}

NyControl& AddTree(NyControl& parent)
{
    NyControl& panel = AddPanel(parent, "Tracks");
    panel.saving.collapsable = true;
    auto& tree = panel.Add<NyTreeControl>("");
    NyTreeControlItem& mix = tree.CreateDefaultRoot();
    mix.content = Text("Mix");
    NyTreeControlItem& drums = mix.NewChild(Text("Drums"));
    drums.NewChild(Text("Kick"));
    // Snare lies two levels below the root, so it can be seen only when both Drums and Mix are
    // open. That is what OpenParents is for below.
    tree.SetSelected(&drums.NewChild(Text("Snare")));
    mix.NewChild(Text("Vocals")).NewChild(Text("Lead"));
    mix.NewChild(Text("Bass"));
    // Dereferences the selection, so it has to follow SetSelected.
    tree.OpenParents(*tree.GetSelected());
    panel.SetClientControl(&tree);
    return panel;
}

void DrawSignalColors(NyDrawer& drawer, const NyRect& rect)
{
    // Each swatch takes a third of the width less a gap of 4. In a rectangle of 120 by 20 they are
    // 36 by 16 and start 0, 40 and 80 from the left, 2 below the top.
    NyRect swatch = RectAt({rect.left, rect.top + 2}, {rect.Width() / 3 - 4, rect.Height() - 4});
    for (const NyStdColor color : {NyStdColor::Red, NyStdColor::Green, NyStdColor::Blue}) {
        drawer.FillRectangle(swatch, drawer.GetStyleColor(color), NyColorOp::Alphablend);
        // Moves by the full third, not by the width of the swatch, which leaves the gap.
        swatch = swatch.MovedBy({rect.Width() / 3, 0});
    }
}

NyControl& AddWell(NyControl& parent)
{
    NyControl& well = parent.Add<NyControl>("");
    auto& zoomer = well.Add<NyZoomer>("Zoomer", NyAxis::Horizontal, 0, 1, 0.1);
    zoomer.SetValues(0, 1, 0.2, 0.4);
    well.AddLayout<NyLayoutBottom>().Add(zoomer);

    auto& buttons = well.AddLayout<NyLayoutTop>();
    // The same button twice, first off and then on. It is made switchable before it is switched.
    for (const bool isOn : {false, true}) {
        auto& flat = well.Add<NyButton>("", NyContentHandle::FromStringAndStdIcon("Pause", NyStdIcon::Pause));
        flat.SetShowBackground(false);
        flat.switchable = true;
        flat.SetSwitched(isOn);
        buttons.Add(flat);
    }

    auto& grid = well.AddLayout<NyLayoutGrid>(2);
    using enum NyStdFont;
    // Seven fonts and the swatches after them make eight cells, which fill four rows of two. Each
    // text names its own font through GetIdentifier.
    for (const NyStdFont font : {Large3, Normal, Large2, Italic, Large1, Small, Bold})
        grid.Add(well.Add<NyStatic>("", TextIn(font, "Font " + GetIdentifier(font)), true));
    // Has no text, only a callback. DrawSignalColors is a free function without state, so it can
    // be called whenever the control is painted.
    NyContentHandle swatches;
    swatches.Edit().drawCallback = DrawSignalColors;
    grid.Add(well.Add<NyStatic>("", swatches, true));
    return well;
}

void AddPictures(NyControl& parent, int columns, const std::vector<NyContentHandle>& pictures)
{
    auto& grid = parent.AddLayout<NyLayoutGrid>(columns);
    // Taken by value, because Edit() changes the handle and the vector is const.
    for (NyContentHandle picture : pictures) {
        picture.Edit().SetBorder(0, 0);
        grid.Add(parent.Add<NyStatic>("", picture));
    }
}

// Goes from 0 to the number of identifiers and casts each index, so the enum has to count from 0
// without gaps. Enum must be named by the caller, as no argument tells it; the pictures come in
// the order of the enum.
template <class Enum>
std::vector<NyContentHandle> ShowAll(auto show)
{
    std::vector<NyContentHandle> pictures;
    for (int i = 0; i < std::ssize(NyIdentifiersOf<Enum>); ++i)
        pictures.push_back(show(static_cast<Enum>(i)));
    return pictures;
}

void FillCaption(NyControl& window)
{
    // The window takes over the button, and the reference that comes back lets the caller change
    // it afterwards, as is done for the last one.
    const auto add = [&](const NyContentHandle& content, bool isOn) -> NyCaptionButton& {
        return window.AddCaptionButton(std::make_unique<NyCaptionButton>("", content, isOn, isOn));
    };
    add(NyContentHandle::FromStringAndStdIcon("Presets", NyStdIcon::Process), false);
    add(Text("On"), true);
    NyCaptionButton& last = add(Text("Disabled"), false);
    last.enabled = false;
    last.separated = true;
    window.SetHelp("All that a skin draws.");
}

void FillMenuBar(NyMenuBar& bar)
{
    bar.AddItem(Text("File"));
    bar.AddItem(Text("Edit"));
    bar.AddItem(Text("View"));
    bar.SetCurrent(1);
}

// Fills the window that it is given instead of opening one of its own. The calls of addRow decide
// the order from top to bottom: menu bar, states, panels, icons, then cursors and message
// pictures.
const GalleryPage parts("Parts", [](GalleryWindow& window) {
    // Each new row of the window holds what is added to it.
    const auto addRow = [&](auto&... controls) {
        // The fold adds the controls from left to right. They are taken as plain references, so
        // each has to exist already and only its place is decided here.
        NyLayout& row = window.AddLayout<NyLayoutTop>();
        (row.Add(controls), ...);
    };
    FillCaption(window);
    auto& bar = window.Add<NyMenuBar>("");
    FillMenuBar(bar);
    addRow(bar);

    auto& states = window.Add<NyContainer>();
    FillStates(window, states);
    addRow(states);

    NyControl& list = AddList(window);
    NyControl& well = AddWell(window);
    addRow(list, well, AddTree(window));

    const auto icons = ShowAll<NyStdIcon>([](NyStdIcon icon) { return NyContentHandle::FromStdIcon(icon); });
    // The same icons go into two kinds of parent, a container and a plain control, so that they
    // can be compared on both backgrounds.
    NyControl& dark = window.Add<NyContainer>();
    NyControl& light = window.Add<NyControl>("");
    AddPictures(dark, 18, icons);
    AddPictures(light, 18, icons);
    addRow(dark, light);

    NyControl& cursors = window.Add<NyContainer>();
    NyControl& messages = window.Add<NyContainer>();
    AddPictures(cursors, 14, ShowAll<NyStdCursor>([&](NyStdCursor cursor) {
        // Hands over the address of an image that lives in the style of the window.
        return NyContentHandle::FromBitmap(&window.GetStyle().GetCursor(cursor).image);
    }));
    AddPictures(messages, 5,
        ShowAll<NyStdBitmap>([](NyStdBitmap bitmap) { return NyContentHandle::FromStdBitmap(bitmap); }));
    addRow(cursors, messages);
});

} // namespace
