#pragma once

#include "core/events/NyEvent.h"
#include "graphics/NyDrawnControl.h"
#include "values/StandardEnumerations.h"

class NyAlphaMask;
class NyCaptionButton;
class NyScrollBar;
class NyStream;
class NyWindows;
class NyXmlItem;
struct NyCursor;
struct NySystemEvent;

// What a class of styles tells about itself.
struct NyStyleDescription {
    int kind = 0;
    std::uint8_t version = 0;
    NyString name;
    NyString description;
    NyString author;
};

// A control has two client rectangles, each within a border of its own.
enum class NyBorderKind { Outer, Inner };
struct NyClientRects {
    NyRect outer;
    NyRect inner;
};

// What a row of a list, a tree or a menu is doing while it is drawn.
struct NyItemState {
    bool isEnabled = true;
    bool isSelected = false;
    bool isHighlighted = false; // it is the current row
};

// Decides how controls look and how large they are: colours, fonts, pictures, measures, borders, captions and
// the drawing of every background. Controls and drawers borrow it; only the GUI thread touches it.
//
// Points and rectangles are in the coordinates of the control. Nothing may be asked before Load.
class NyStyle : public NyEventTarget, public NyDrawnStyle {
public:
    using Point = NyVector2DT<int>;
    using Size = NyVector2DT<int>;

    virtual NyStyleDescription GetDescription() const = 0;

    // The definition is a resource pack; the settings are what the user has chosen. Both take effect with the
    // next Load.
    virtual void LoadDefinition(NyStream& stream) = 0;
    virtual void SaveDefinition(NyStream& stream) const = 0;
    virtual void ApplySettings(const NyXmlItem&) { }
    virtual void SaveSettings(NyXmlItem&) const { }
    // Where the definitions of this class of styles lie. The folder need not exist.
    virtual NyString GetStyleDirectory() const;
    void SetStyleDirectory(const NyString& folder) { directory = folder; } // empty: the usual one

    // Reads the definition, also again. When it throws, the style is as it was. Fonts, pictures and cursors
    // keep their addresses. A style that only draws into bitmaps needs no window manager.
    virtual void Load(NyWindows* windowManager) { windows = windowManager; }
    NyWindows* GetWindows() const { return windows; }
    // Lets the user change the style in a modal window. True when it was changed.
    virtual bool Configure(NyControl* /*owner*/) { return false; }

    // The look, by name. The control may be null.
    using NyDrawnStyle::GetColor, NyDrawnStyle::GetFont, NyDrawnStyle::GetIcon,
        NyDrawnStyle::GetMessageBitmap, NyDrawnStyle::GetValue;
    const NyBitmap& GetIcon(NyStdIcon icon, NyControl* control = nullptr, std::uint8_t state = Usual)
    {
        return GetIcon(static_cast<int>(icon), control, state);
    }
    const NyBitmap& GetMessageBitmap(
        NyStdBitmap bitmap, NyControl* control = nullptr, std::uint8_t state = Usual)
    {
        return GetMessageBitmap(static_cast<int>(bitmap), control, state);
    }
    NyFont& GetFont(NyStdFont font, NyControl* control = nullptr, std::uint8_t state = Usual)
    {
        return GetFont(static_cast<int>(font), control, state);
    }
    NyColor GetColor(NyStdColor color, NyControl* control = nullptr, std::uint8_t state = Usual)
    {
        return GetColor(static_cast<int>(color), control, state);
    }
    int GetValue(NyStdValue value) { return GetValue(static_cast<int>(value)); }
    virtual NyCursor& GetCursor(
        NyStdCursor cursor, NyControl* control = nullptr, std::uint8_t state = Usual) = 0;
    std::uint8_t GetTextShadowAlpha(NyControl*) override { return 255; }
    // From the style's units to pixels.
    int ScaleX(int size) override { return size; }
    int ScaleY(int size) override { return size; }

    // Borders and captions. A caption takes the place of the top border.
    virtual void AdjustForCaption(const NyControl& control, NyRect& rect) = 0;
    virtual int AddBorders(const NyControl& control, bool vertical, int extent) = 0;
    virtual int RemoveBorders(const NyControl& control, bool vertical, int extent) = 0;
    virtual NyClientRects ComputeClientRects(const NyControl& control) = 0;
    virtual Size ClientToWindowSize(const NyControl& control, Size client, NyBorderKind kind) = 0;
    virtual bool IsInClipRect(const NyControl& control, Point point) = 0;
    // On the caption, or on the top border when there is none: where a window is dragged.
    virtual bool IsInCaption(const NyControl& control, Point point) = 0;

    // Sizes, by the type of the control.
    virtual Size GetMinimalClientSize(const NyControl& control) = 0;
    virtual Size GetDefaultSize(const NyControl& control) = 0;
    virtual Size GetCollapsedSize(const NyControl& control) = 0; // width 0: it keeps its own

    // The life of a control. It is prepared before each update of its geometry: the style sets whether it is
    // drawn inverted, and fills its caption. It is released before its children go.
    virtual void PrepareControl(NyControl& control) = 0;
    virtual void ReleaseControl(NyControl& control) = 0;
    // Once, before a window is first shown. A shape that stays empty leaves it rectangular.
    virtual void PrepareWindow(NyControl& /*window*/, NyAlphaMask& /*shape*/) { }
    // Sees all input before the control does. True when the style took it.
    virtual bool FilterSystemEvent(NyControl& control, const NySystemEvent& event) = 0;
    // The control that shows the button in the caption. Null before the window was prepared.
    virtual NyControl* GetCaptionButtonControl(NyControl& window, NyCaptionButton& button) = 0;

    // The background, the frame and the caption: all that lies beneath the content.
    virtual void DrawControl(NyControl& control, NyDrawer& drawer) = 0;
    // Moves the content of a pressed button.
    virtual void AdjustContentRect(NyControl& control, NyRect& rect) = 0;

    // The normalised value under the pointer, which lies outside 0..1 beyond the ends of the track.
    virtual double GetTrackerValueAt(const NyControl& tracker, int x) = 0;
    // The field that shows the value. Empty when there is none.
    virtual NyRect GetTrackerThumbRect(const NyControl& tracker) = 0;
    // Both hand over to the bar, with the length of its arrows.
    virtual void ProcessScrollBarEvent(NyScrollBar& bar, const NySystemEvent& event) = 0;
    virtual NyStdCursor GetScrollBarCursorAt(NyScrollBar& bar, Point point) = 0;

    // The parts that controls draw among their content, in the state of the drawer.
    virtual void DrawCheckBox(
        NyControl& control, NyDrawer& drawer, NyCheckBoxState check, const NyRect& rect) = 0;
    virtual void DrawItemBackground(
        NyControl& control, NyDrawer& drawer, const NyRect& rect, NyItemState item) = 0;
    // A ring with a minus or a plus, whose bars cross at the point.
    virtual void DrawTreeExpander(
        NyControl& control, NyDrawer& drawer, const NyRect& rect, Point cross, bool isExpanded) = 0;
    virtual void DrawTreeLine(NyControl& control, NyDrawer& drawer, Point from, Point to) = 0;
    virtual void DrawTab(NyControl& control, NyDrawer& drawer, const NyRect& rect, bool isSelected) = 0;
    virtual void DrawMenuBarItem(
        NyControl& control, NyDrawer& drawer, const NyRect& rect, bool isSelected, bool isEnabled) = 0;
    // One bar of a splitter. A vertical one stands between two columns.
    virtual void DrawSplitter(
        NyControl& control, NyDrawer& drawer, const NyRect& rect, bool isVertical, bool isPressed) = 0;

protected:
    NyString directory; // takes the place of the usual folder

private:
    static constexpr std::uint8_t Usual = NyStateFlags::Enabled;

    NyWindows* windows = nullptr;
};
