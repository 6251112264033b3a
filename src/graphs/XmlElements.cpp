/*
 * Maps the element names of XML interfaces to functions that create a layout or a control under a
 * given parent. The table entries are instantiations of a few small templates, which differ in the
 * arguments they pass to the constructor. Layouts and controls each come back as a reference to
 * their base class, so two function types are enough for the whole table. RegisterXmlElements
 * hands the table to the loader, and has to run before an interface that uses these names is
 * loaded.
 */
#include "graphs/XmlElements.h"

#include "controls/buttons/NyCheckBox.h"
#include "controls/buttons/NyRepeaterButton.h"
#include "controls/containers/NySplitter.h"
#include "controls/containers/NyStatic.h"
#include "controls/containers/NyTabSet.h"
#include "controls/edits/NyComboEdit.h"
#include "controls/lists/NyListBox.h"
#include "controls/menus/NyMenuBar.h"
#include "controls/scrolling/NyScrollBar.h"
#include "controls/scrolling/NyZoomer.h"
#include "controls/trees/NyTreeControl.h"
#include "controls/values/NyKnob.h"
#include "controls/values/NyProgressBar.h"
#include "controls/values/NyRotator.h"
#include "controls/values/NySwitcher.h"
#include "controls/values/NyTracker.h"
#include "dialogs/colours/NyColorButton.h"
#include "dialogs/colours/NyColorEditor.h"
#include "dialogs/files/NyDirectoryTreeControl.h"
#include "dialogs/files/NyFileListBox.h"
#include "dialogs/files/NyFileSelector.h"
#include "graphs/NyGraphEditor.h"
#include "graphs/NyVector2DEditor.h"
#include "graphs/signal/NySignalGeneratorEditor.h"
#include "gui/NyPanel.h"
#include "gui/NyXmlLoader.h"
#include "gui/layouts/Layouts.h"

namespace {

template <class Kind>
NyLayout& Layout(NyControl& parent)
{
    return parent.AddLayout<Kind>();
}

// As its constructor makes it with a parent and no id.
template <class Kind>
NyControl& Control(NyControl& parent)
{
    return parent.Add<Kind>(NyString());
}

// One whose text, when the element gives one, stays on one line.
template <class Kind>
NyControl& Labeled(NyControl& parent)
{
    NyContentHandle nothing;
    nothing.Edit().textFlags = NyContentHandle::OneLine;
    return parent.Add<Kind>(NyString(), nothing);
}

// With the button of the keyboard on the screen.
template <class Kind>
NyControl& Edit(NyControl& parent)
{
    return parent.Add<Kind>(NyString(), NyString(), true);
}

// A new control needs the template whose arguments its constructor accepts: Control passes an id,
// Labeled an id and a content handle, Edit an id, a string and a flag. Each entry instantiates its
// template here, so a constructor that cannot take these arguments fails to compile. The names are
// what interfaces write, and need not resemble the class, as "overlay" for NyLayoutSwitch shows;
// renaming one breaks the interfaces that use it.
constexpr NyXmlElement Elements[]{
    {"grid", Layout<NyLayoutGrid>},
    {"top", Layout<NyLayoutTop>},
    {"left", Layout<NyLayoutLeft>},
    {"right", Layout<NyLayoutRight>},
    {"bottom", Layout<NyLayoutBottom>},
    {"corner", Layout<NyLayoutCorner>},
    {"vertical", Layout<NyLayoutVertical>},
    {"horizontal", Layout<NyLayoutHorizontal>},
    {"overlay", Layout<NyLayoutSwitch>},
    {"occupyborder", Layout<NyLayoutOccupyBorder>},

    {"control", Control<NyControl>},
    {"panel", Control<NyPanel>},
    {"container", Control<NyContainer>},
    {"static", Labeled<NyStatic>},
    {"multilinestatic", Control<NyStaticMultiLine>},
    {"button", Labeled<NyButton>},
    {"repeaterbutton", Labeled<NyRepeaterButton>},
    {"checkbox", Labeled<NyCheckBox>},
    {"comboedit", Control<NyComboEdit>},
    {"edit", Edit<NyEdit>},
    {"multilineedit", Edit<NyMultiLineEdit>},
    {"tabset", Control<NyTabSet>},
    {"listbox", Control<NyListBox>},
    {"treecontrol", Control<NyTreeControl>},
    {"directorytree", Control<NyDirectoryTreeControl>},
    {"filelistbox", Control<NyFileListBox>},
    {"fileselector", Control<NyFileSelector>},
    {"menubar", Control<NyMenuBar>},
    {"progressbar", Control<NyProgressBar>},
    {"scrollbar", Control<NyScrollBar>},
    {"tracker", Control<NyTracker>},
    {"rotator", Control<NyRotator>},
    {"knob", Control<NyKnob>},
    {"zoomer", Control<NyZoomer>},
    {"grapheditor", Control<NyGraphEditor>},
    {"coloreditor", Control<NyColorEditor>},
    {"colorselectbutton", Control<NyColorSelectButton>},
    {"vector2deditor", Control<NyVector2DEditor>},
    {"signalgeneratoreditor", Control<NySignalGeneratorEditor>},
    {"splitter", Control<NySplitter>},
    {"switcher", Control<NySwitcher>},
};

} // namespace

// Has to be called explicitly, since nothing here registers itself during static initialization.
void RegisterXmlElements()
{
    NyXmlLoader::UseElements(Elements);
}
