/*
 * Gives the parts and measures of user interfaces a number in code and a word in text. Behind each
 * enumeration stands its specialisation of NyIdentifiersOf, whose word at position n belongs to
 * the enumerator n, so both lists have to change together and in one order. NyValueEnum builds its
 * choices from such words and takes the first one for a text that names none.
 */
#pragma once

#include "core/text/NyIdentifiers.h"

// What user interfaces and styles call their parts by. The words are those of their XML.

enum class NyStdIcon {
    // The numbers run from 0 without a gap, as the words do: Up is 2, and "up" is the third word.
    // A new icon takes the same place in both lists.
    Left,
    Right,
    Up,
    Down,
    Add,
    Delete,
    MoveUp,
    MoveDown,
    Duplicate,
    Report,
    List,
    Eye,
    Plus,
    Minus,
    Mul,
    Div,
    Close,
    Maximize,
    Unmaximize,
    Minimize,
    Help,
    Collapse,
    Load,
    Save,
    SaveAs,
    DeleteFile,
    Directory,
    DirectoryUp,
    Cancel,
    Ok,
    Default,
    Enable,
    Pencil,
    Selector,
    Eraser,
    Arrow,
    ClipboardCopy,
    ClipboardPaste,
    Process,
    Play,
    Pause,
    ZoomIn,
    ZoomOut,
    ZoomDefault,
    Bullet1,
    Bullet2,
    Bullet3,
    CheckBoxOff,
    CheckBoxOn,
    CheckBoxGrayed,
    Www,
    Mail,
    Phone,
};
// Being inline, the array may stand in a header that many source files include and is still one
// object.
template <>
inline constexpr std::string_view NyIdentifiersOf<NyStdIcon>[] {
    "left", "right", "up", "down", "add", "delete", "moveup", "movedown", "duplicate", "report", "list",
        "eye", "plus", "minus", "mul", "div", "close", "maximize", "unmaximize", "minimize", "help",
        "collapse", "load", "save", "saveas", "deletefile", "directory", "directoryup", "cancel", "ok",
        "default", "enable", "pencil", "selector", "eraser", "arrow", "clipboardcopy", "clipboardpaste",
        "process", "play", "pause", "zoomin", "zoomout", "zoomdefault", "bullet1", "bullet2", "bullet3",
        "checkboxoff", "checkboxon", "checkboxgrayed", "www", "mail", "phone"
};

// The pictures of message boxes.
enum class NyStdBitmap { Yes, No, Notice, Question, Exclamation };
// No assertion below measures this list, so a new picture needs its word added by hand.
template <>
inline constexpr std::string_view NyIdentifiersOf<NyStdBitmap>[] {
    "yes", "no", "notice", "question", "exclamation"
};

enum class NyStdCursor {
    Arrow,
    Wait,
    Cross,
    IBeam,
    Link,
    No,
    Pen,
    Eraser,
    Selection,
    Move,
    Size,
    // This cursor and the next have shortened words, "arrowud" and "arrowlr", which their names do
    // not tell.
    ArrowUpDown,
    ArrowLeftRight,
    Hollow, // nothing is seen of it
};
template <>
inline constexpr std::string_view NyIdentifiersOf<NyStdCursor>[] {
    "arrow", "wait", "cross", "ibeam", "link", "no", "pen", "eraser", "selection", "move", "size", "arrowud",
        "arrowlr", "hollow"
};

// Normal comes first, so it is also what a NyValueEnum of fonts takes for an unknown text.
enum class NyStdFont { Normal, Bold, Italic, Small, Large1, Large2, Large3, Large4 };
template <>
inline constexpr std::string_view NyIdentifiersOf<NyStdFont>[] {
    "normal", "bold", "italic", "small", "large1", "large2", "large3", "large4"
};

enum class NyStdColor { Text, Shape, Highlight, Light, Dark, Red, Green, Blue };
template <>
inline constexpr std::string_view NyIdentifiersOf<NyStdColor>[] {
    "text", "shape", "highlight", "light", "dark", "red", "green", "blue"
};

// How a style draws a control.
enum class NyControlType {
    Empty,
    NoBackground,
    Window,
    Panel,
    Control,
    Static,
    Button,
    CaptionButton,
    CheckBox,
    Tracker,
    Rotator,
    Knob,
    HScrollBar,
    VScrollBar,
    Edit,
    Switcher,
    ProgressBar,
    ListBox,
    TreeControl,
    TabSet,
    Menu,
    MenuBar,
};
template <>
inline constexpr std::string_view NyIdentifiersOf<NyControlType>[] {
    "empty", "nobackground", "window", "panel", "control", "static", "button", "captionbutton", "checkbox",
        "tracker", "rotator", "knob", "hscrollbar", "vscrollbar", "edit", "switcher", "progressbar",
        "listbox", "treecontrol", "tabset", "menu", "menubar"
};

enum class NyCaptionType { None, Small, Normal, Large };
template <>
inline constexpr std::string_view NyIdentifiersOf<NyCaptionType>[] { "none", "small", "normal", "large" };

// How a modal window was left.
enum class NyModalValue { None, Ok, Cancel, Yes, No };
// None comes first, so NyModalValue{} holds no answer yet.
template <>
inline constexpr std::string_view NyIdentifiersOf<NyModalValue>[] { "none", "ok", "cancel", "yes", "no" };

// A cast from bool fits: false is 0, Off, and true is 1, On.
enum class NyCheckBoxState { Off, On, Grayed };
template <>
inline constexpr std::string_view NyIdentifiersOf<NyCheckBoxState>[] { "off", "on", "grayed" };

enum class NyHorizontalObjectLayout { Left, Center, Right };
// These words and those of the vertical layout start with a capital, unlike the lists above.
template <>
inline constexpr std::string_view NyIdentifiersOf<NyHorizontalObjectLayout>[] { "Left", "Center", "Right" };

enum class NyVerticalObjectLayout { Top, Center, Bottom };
template <>
inline constexpr std::string_view NyIdentifiersOf<NyVerticalObjectLayout>[] { "Top", "Center", "Bottom" };

// Where a content lies: across and down, added up.
enum class NyAlignment { Center = 0, Left = 1, Right = 2, Top = 4, Bottom = 8 };
// The sum of the sides is the position: Right and Bottom make 2 + 8 = 10, the eleventh word. The
// fillers "yyy" and "xxx" keep places 3 and 7, or the words behind them would move to wrong
// numbers.
template <>
inline constexpr std::string_view NyIdentifiersOf<NyAlignment>[] {
    "center,center", "left,center", "right,center", "yyy", "center,top", "left,top", "right,top", "xxx",
        "center,bottom", "left,bottom", "right,bottom"
}; // no two sides meet at 3 and 7
// The result may have no enumerator of its own, as Left with Top, which is 5; the underlying int
// holds it all the same.
constexpr NyAlignment operator|(NyAlignment a, NyAlignment b)
{
    return static_cast<NyAlignment>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr bool HasSide(NyAlignment alignment, NyAlignment side)
{
    // Adding a side that is already there changes nothing: 5 | 1 stays 5, so left and top has
    // Left, while 5 | 2 is 7, so it lacks Right. Center is 0 and therefore counts as a side of any
    // alignment.
    return (alignment | side) == alignment;
}
// Throws for an unknown text.
inline NyAlignment ParseAlignment(const NyString& text)
{
    // Across comes before down in one text: "left,top" gives 5, but "top,left" is not in the list.
    return ParseRequiredIdentifier(text, NyAlignment::Center, "NyAlignment");
}

// How a picture fills an area that is larger.
enum class NyBitmapFill { Stretch, HPattern, VPattern, Pattern };
template <>
inline constexpr std::string_view NyIdentifiersOf<NyBitmapFill>[] {
    "Stretch", "HPattern", "VPattern", "Pattern"
};
// Throws for an unknown text.
inline NyBitmapFill ParseBitmapFill(const NyString& text)
{
    return ParseRequiredIdentifier(text, NyBitmapFill::Stretch, "NyBitmapFill");
}

// The measures of a style.
enum class NyStdValue {
    // The number says where a measure stands in the list, not how large it is.
    DefLayoutSpace,
    ScrollerLayoutSpace,
    XSpaceInNyContent,
    YSpaceInNyContent,
    XBorderInNyContent,
    YBorderInNyContent,
    DefaultListBoxItemHeight,
    ListBoxItemCheckBoxSize,
    DefaultTreeItemHeight,
    TreeItemCheckBoxSize,
    AlphaEnabled,
    AlphaDisabled,
    TabSetLeftSize,
    TabSetRightSize,
    TabSetOverlapSize,
    MenuBarLeftSize,
    MenuBarRightSize,
    MenuBarOverlapSize,
    CheckBoxIconSize,
    MaxStdIconSizeX,
    MaxStdIconSizeY,
    MaxStdBitmapSizeX,
    MaxStdBitmapSizeY,
    HSplitterSize,
    VSplitterSize,
    WindowBorderSizeX,
    // A measure added behind this one has to take its place in the last assertion too.
    WindowBorderSizeY,
};
template <>
inline constexpr std::string_view NyIdentifiersOf<NyStdValue>[] {
    "deflayoutspace", "scrollerlayoutspace", "xspaceinnycontent", "yspaceinnycontent", "xborderinnycontent",
        "yborderinnycontent", "defaultlistboxitemheight", "listboxitemcheckboxsize", "defaulttreeitemheight",
        "treeitemcheckboxsize", "alphaenabled", "alphadisabled", "tabsetleftsize", "tabsetrightsize",
        "tabsetoverlapsize", "menubarleftsize", "menubarrightsize", "menubaroverlapsize", "checkboxiconsize",
        "maxstdiconsizex", "maxstdiconsizey", "maxstdbitmapsizex", "maxstdbitmapsizey", "hsplittersize",
        "vsplittersize", "windowbordersizex", "windowbordersizey"
};

// The words and the values of the long lists go in step.
static_assert(std::size(NyIdentifiersOf<NyStdIcon>) == static_cast<int>(NyStdIcon::Phone) + 1);
// The last number plus one is the count: MenuBar is 21, so 22 words are due. Only lengths are
// compared, so two swapped words would pass.
static_assert(std::size(NyIdentifiersOf<NyControlType>) == static_cast<int>(NyControlType::MenuBar) + 1);
static_assert(std::size(NyIdentifiersOf<NyStdValue>) == static_cast<int>(NyStdValue::WindowBorderSizeY) + 1);
