#pragma once

#include "styles/NyBaseStyle.h"
#include "styles/NyTextureSet.h"

// The style in use everywhere. It draws each kind of control with the textures of a skin, which is one of the
// definitions in its folders.
//
//     style.ApplySettings(settings); // "Style" names the skin
//     style.Load(&windows);
class NyTexturedStyle : public NyBaseStyle {
public:
    NyStyleDescription GetDescription() const override;

    // The user's own folder when there is one, else that of the bundle.
    NyString GetStyleDirectory() const override;
    static NyString GetShippedDirectory(); // that of the bundle
    // The skins of both, sorted. Of two with one name the user's counts.
    NyStringList ListStyleNames() const;
    NyString GetStyleName() const;
    // A skin that is not there gives way to "Default", and that to the first one.
    void ApplySettings(const NyXmlItem& settings) override;
    void SaveSettings(NyXmlItem& settings) const override;

    // Null for a type without a frame, and without a caption.
    const NyTextureCaption* GetCaptionRecord(NyControlType type, NyCaptionType captionType) const;
    int GetCaptionHeight(NyControlType type, NyCaptionType captionType, bool usesValueBorders) const override;
    Size GetBorderSize(NyControlType type, NyBorderKind kind) const override;
    NyClientRects ComputeClientRects(const NyControl& control) override;
    Size GetCollapsedSize(const NyControl& control) override;

    void PrepareControl(NyControl& control) override;
    void ReleaseControl(NyControl& control) override;
    NyControl* GetCaptionButtonControl(NyControl& window, NyCaptionButton& button) override;

    void DrawControl(NyControl& control, NyDrawer& drawer) override;
    void AdjustContentRect(NyControl& control, NyRect& rect) override;
    double GetTrackerValueAt(const NyControl& tracker, int x) override;
    NyRect GetTrackerThumbRect(const NyControl& tracker) override;
    void ProcessScrollBarEvent(NyScrollBar& bar, const NySystemEvent& event) override;
    NyStdCursor GetScrollBarCursorAt(NyScrollBar& bar, Point point) override;

    void DrawCheckBox(
        NyControl& control, NyDrawer& drawer, NyCheckBoxState check, const NyRect& rect) override;
    void DrawItemBackground(
        NyControl& control, NyDrawer& drawer, const NyRect& rect, NyItemState item) override;
    void DrawTreeExpander(
        NyControl& control, NyDrawer& drawer, const NyRect& rect, Point cross, bool isExpanded) override;
    void DrawTreeLine(NyControl& control, NyDrawer& drawer, Point from, Point to) override;
    void DrawTab(NyControl& control, NyDrawer& drawer, const NyRect& rect, bool isSelected) override;
    void DrawMenuBarItem(
        NyControl& control, NyDrawer& drawer, const NyRect& rect, bool isSelected, bool isEnabled) override;
    void DrawSplitter(
        NyControl& control, NyDrawer& drawer, const NyRect& rect, bool isVertical, bool isPressed) override;

protected:
    void LoadParts(const NyXmlItem& root, PictureReader& pictures, NyStyleTables& freshTables) override;

private:
    NyStringList FindStyleFiles() const;
    const NyTextureCaption* GetCaptionOf(const NyControl& control) const;
    const NyTextureScrollBar& GetScrollBarOf(const NyControl& control) const;
    std::optional<int> GetValueButtonWidth(const NyControl& tracker) const;
    NyColor InState(NyColor color, const NyDrawer& drawer) const;

    void DrawFrame(NyControl& control, NyDrawer& drawer, std::uint8_t state);
    void DrawCheckBoxControl(NyControl& control, NyDrawer& drawer, std::uint8_t state);
    void DrawScrollBar(NyControl& control, NyDrawer& drawer, std::uint8_t state);

    std::unique_ptr<const NyTextureSet> textures = std::make_unique<NyTextureSet>();
};
