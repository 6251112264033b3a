#pragma once

#include "gui/NyGeometry.h"
#include "values/StandardEnumerations.h"

#include <cstdint>
#include <limits>

class NyBitmap;
class NyLayout;

// The plain data of a control, in small groups. Writing to it has no effect of its own: it counts from the
// next layout, painting or input on.

// Where a control lies and how large it is.
struct NyControlGeometry {
    NyPoint position;     // in the parent; that of a window is on the screen
    NySize size;          // once the window is shown, change it with SetSize
    NySize minSize;       // measured
    NySize minClientSize; // asked for, in the style's units
    NySize collapsedSize; // 0 in an axis where the normal size stays
    NyPoint scrollOffset; // added to the position

    // The results of the last layout. The rectangles are in the control's own coordinates.
    NyPoint origin;        // in the window
    NyRect contentRect;    // for the control's own content
    NyRect fullClientRect; // for all children
    NyRect clientRect;     // what the layouts have left of that
    NyRect clipRect;       // what can be seen of the control
};

// How a control lies in the room that a layout gives it.
struct NyControlPlacing {
    // Its share of all that the controls with 0 leave, which keep their size in that axis. Equal shares are
    // equally long, so each needs as much as the longest.
    NyVector2DT<int> ratio{100, 100};
    NySize border;                             // stays free on both sides
    NyAlignment alignment = NyAlignment::Left; // where it keeps its size
    bool saveRatio = false;
    bool ratioFromMinimalSize = false;
    bool overlay = false;        // it lies over the parent, outside its layouts and its client area
    bool noScrollOffset = false; // for one that a layout places

    // These belong to the layouts.
    bool layoutPlaced = false; // by a layout, or as the client control
    NyLayout* ownerLayout = nullptr;
};

// How a control is measured.
struct NyControlSizing {
    bool autoSize = true;             // it starts at the style's default size and grows to its minimal size
    bool shrinkToMinimalSize = false; // and then takes exactly that
    bool autoDetectMinimalSize = true;
    bool minimalSizeFixed = false; // measuring leaves it as it is
    bool minimalSizeFromLayouts = true;
    bool growToChildren = true;    // to those that no layout places
    bool adaptSize = true;         // it takes part in AdaptSizes
    bool plastic = false;          // width and height trade against each other, as in wrapping text
    bool plasticAdaptSize = false; // its minimal size has about the shape of the screen
    float plasticAspect = 1;       // a factor on that shape
};

// How a control takes input.
struct NyControlHandling {
    bool acceptsInput = true;
    bool tabStop = true;           // it can have the focus
    bool childrenEnabled = true;   // off: all of them count as disabled
    bool mouseTransparent = false; // the parent chooses the cursor, and the pointer causes no repainting
    bool clickable = false;        // a left press posts PressEvent, and the cursor is a hand
    bool decidesClicks = false;    // it posts ClickEvent itself
    bool noCaptureOnPress = false;
    bool pointerWhileInactive = false; // it takes the pointer without activating its window
    bool acceptsDrop = false;          // for any files to arrive, the window must say so too
    bool captionPart = false; // its presses reach the window, and it is enabled whatever childrenEnabled says
    bool keepOnClear = false; // DeleteChildren spares it unless all go
};

// How a control is drawn.
struct NyControlLook {
    bool hasStateLook = false; // it looks different beneath the pointer and while it is pressed
    bool hasPressedLook = true;
    bool textShadow = true;
    bool useValueBorders = false; // the style's window borders take the place of those of its type
    bool inverted = false;        // decided by the style
    bool highlighted = false;     // set while a selected item is drawn
};

// How a control takes part in help and in the manual.
struct NyControlHelping {
    bool inHelp = true;
    bool useParentHelp = false;
    bool collectsChildHelp = true;
    bool isContainer = false; // its children's help stands for its own
    bool mainEditor = false;  // its manual bears the name of the module
};

// What a control remembers between two showings of its window. Without a given id it remembers nothing.
struct NyControlSaving {
    bool enableSaveState = true;
    bool saveSubControlState = true;
    bool collapsable = false; // whether it is collapsed
};

// The standard buttons of a caption, as bits.
namespace NyCaptionButtons {
enum : std::uint8_t { Close = 1, Maximize = 2, Minimize = 4, Help = 8, Standard = 15 };
}

// What only the root of a tree has.
struct NyWindowOptions {
    bool closeOnEscape = true;
    bool closeOnDeactivate = false; // for one with an owner; starts as NyWindows::closeOnDeactivate says
    bool endsByItself = false;      // when its work is done; a dialog without an owner stands beside it
    bool confirmClose = false;
    bool f1Help = true;
    bool inputWhileInactive = false; // the pointer activates it without a press

    bool movable = true;
    bool dragByCaptionOnly = true;
    NyFill resizable{true, true}; // measuring sets it by what the contents fill
    int resizeBorder = 6;
    NySize maxSize{std::numeric_limits<int>::max(), std::numeric_limits<int>::max()};
    bool moveToScreenCenter = true; // at the next showing

    bool minimalSizeComputed = false;
    bool sizesAdapted = true;     // cleared by a window that wants AdaptSizes before it is shown
    bool ignoreFillFlags = false; // it keeps its size also where its contents do not fill it

    bool autoSaveState = true;
    bool saveStateOnlyOnOk = false;
    bool saveWindowPos = true;
    bool saveWindowSize = true;

    bool repaintAll = false;                    // each painting draws all; Invalidate does nothing
    const NyBitmap* backgroundBitmap = nullptr; // takes the place of the style's background and shape
};
