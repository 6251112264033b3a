#pragma once

#include "styles/NyTextureElement.h"

// The textures of each kind of control, and how they are put together. States are NyStateFlags; values are
// normalised.

struct NyTextureCaption {
    void Load(const NyXmlItem& item, const NyTextureSource& source);

    NyTextureElement bar;
    NyColor textColor;
    NyColorOp textOp = NyColorOp::Alphablend;
    NyStdFont font = NyStdFont::Normal;
    int height = 0;
    int topBorder = 0; // the gap between it and the client area
    int imageHeight = 0;
    NyRect contentBorders;          // what the text and the buttons leave free at each side of the bar
    int textOffset = 0;             // downwards
    bool isAboveBackground = false; // the background starts below the bar, instead of lying beneath it
    bool centersText = true;
};

struct NyTextureFrame {
    void Load(const NyXmlItem& item, const NyTextureSource& source);
    const NyTextureCaption* GetCaption(NyCaptionType type) const; // null for none
    // All but the text and the buttons of the caption.
    void Draw(NyDrawer& drawer, const NyRect& rect, NyCaptionType captionType, std::uint8_t state) const;

    NyTextureElement image;
    NyTextureCaption smallCaption;
    NyTextureCaption normalCaption;
    NyTextureCaption largeCaption;
};

struct NyTextureButton {
    void Load(const NyXmlItem& item, const NyTextureSource& source);

    NyTextureElement image;
    NyPoint contentMove; // while it is pressed
};

struct NyTextureCheck {
    void Load(const NyXmlItem& item, const NyTextureSource& source);
    const NyTextureElement& GetMark(NyCheckBoxState check) const;

    NyTextureElement image;
    NyTextureElement on;
    NyTextureElement off;
    NyTextureElement grayed;
};

// A track, the selected part of it, and at its right end a field for the value.
struct NyTextureSlider {
    struct Selection {
        double start = 0;
        double end = 0;
    };

    void Load(const NyXmlItem& item, const NyTextureSource& source);
    // Nothing when the skin has no field, or the control is too narrow for it.
    std::optional<int> GetValueButtonWidth(int controlWidth) const;
    void Draw(
        NyDrawer& drawer, NyRect rect, Selection selection, bool showsValueButton, std::uint8_t state) const;

    NyTextureElement image;
    NyTextureElement selector;
    NyTextureElement valueButton;
    bool isSelectorOverlay = false; // the track goes on beneath the selection
    int borderSize = 0;             // at both ends of the track
    bool enablesValueButton = false;
};

// A dial, and a selector that goes round on it.
struct NyTextureRotary {
    void Load(const NyXmlItem& item, const NyTextureSource& source);
    // The dial is as large as fits, above the room for the value.
    void DrawAsRotator(NyDrawer& drawer, const NyRect& rect, double value, std::uint8_t state) const;
    // The dial stands at the left, with its own width.
    void DrawAsKnob(NyDrawer& drawer, const NyRect& rect, double value, std::uint8_t state) const;

    NyTextureElement image;
    NyTextureElement selector;
    NyTextureElement valueButton;
    double baseAngle = 0.785398; // from straight down to each end of the way
    double selectorRatio = 0.5;  // of the radius

private:
    void DrawSelector(NyDrawer& drawer, NyPoint center, NySize radii, double value, std::uint8_t state) const;
};

struct NyTextureScrollBar {
    void Load(const NyXmlItem& item, const NyTextureSource& source);

    NyTextureElement image;
    NyTextureElement locator;
    int arrowSize = 0;
    int locatorSize = 0; // its least length
};

struct NyTextureTabs {
    void Load(const NyXmlItem& item, const NyTextureSource& source);
    const NyTextureElement& GetItem(bool isSelected) const { return isSelected ? selectedItem : plainItem; }

    NyTextureElement image;
    NyTextureElement plainItem;
    NyTextureElement selectedItem;
    NyTextureElement focusMark; // over the selected item. A skin may do without
};

// The marks in the rows of lists, trees and menus.
struct NyTextureCheckIcons {
    void Load(const NyXmlItem& item, const NyTextureSource& source);
    const NyBitmap& Get(NyCheckBoxState check) const;

    NyBitmap on;
    NyBitmap off;
    NyBitmap grayed;
    std::uint8_t alpha = 255;
};

struct NyTextureRows {
    void Load(const NyXmlItem& item, const NyTextureSource& source);

    NyTextureElement selector; // of the current row
    NyTextureElement selectedItem;
};

struct NyTextureTree {
    void Load(const NyXmlItem& item, const NyTextureSource& source);

    NyColor lineColor = NyColor::FromARGB(0xA0000000);
    NyColor fillColor = NyColor::FromARGB(0xC0C0C0C0);
    int crossOffset = 3; // from the edge of an expander to its plus or minus
};

struct NyTextureSplitter {
    void Load(const NyXmlItem& item, const NyTextureSource& source);

    NyTextureElement vertical;
    NyTextureElement horizontal;
};

// All textures of one definition.
struct NyTextureSet {
    NyTextureSet() = default;
    // The sizes in the tables grow to what the textures need.
    NyTextureSet(const NyXmlItem& root, PictureReader& pictures, NyStyleTables& tables);

    // Null for the types that have none.
    const NyTextureFrame* GetFrame(NyControlType type) const;
    const NyTextureElement* GetBackground(NyControlType type) const;

    NyTextureFrame window;
    NyTextureFrame panel;
    NyTextureFrame control; // also of lists and trees
    NyTextureFrame edit;    // also of switchers
    NyTextureFrame menu;
    NyTextureButton button;
    NyTextureButton captionButton;
    NyTextureCheck checkBox;
    NyTextureCheck radioButton;
    NyTextureSlider tracker;
    NyTextureSlider progressBar;
    NyTextureRotary rotator;
    NyTextureRotary knob;
    NyTextureScrollBar hScrollBar;
    NyTextureScrollBar vScrollBar;
    NyTextureTabs tabSet;
    NyTextureTabs menuBar;
    NyTextureCheckIcons checkIcons;
    NyTextureRows listRows;
    NyTextureRows menuRows;
    NyTextureTree tree;
    NyTextureSplitter splitter;

private:
    void RaiseSizes(NyStyleTables& tables) const;
};
