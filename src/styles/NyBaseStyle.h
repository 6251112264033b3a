#pragma once

#include "gui/NyStyle.h"
#include "io/NyResourcePack.h"
#include "styles/NyStyleTables.h"

// The part of a style that is looked up in tables: colours, fonts, pictures, sizes and the geometry of
// frames. They are read from a definition, which is a resource pack whose directory describes the style.
class NyBaseStyle : public NyStyle {
public:
    static constexpr char DefinitionExtension[] = "nyrf";

    void LoadDefinition(NyStream& stream) override;
    void SaveDefinition(NyStream& stream) const override;
    // The main colours and the zoom. A colour that is not named stays; a zoom that is not named becomes 1.
    void ApplySettings(const NyXmlItem& settings) override;
    void SaveSettings(NyXmlItem& settings) const override;
    // Without a definition it takes the module's own. One that cannot be read gives way to the one before it.
    void Load(NyWindows* windowManager) override;
    // With the window that the services of its window manager provide.
    bool Configure(NyControl* owner) override;

    // The definition that the next Load reads. Throws when there is none.
    NyResourcePack& GetResources() const { return GetDefinition().pack; }
    NyVector2DT<double> GetZoom() const { return tables.zoom; }
    // A colour editor may work on them in place, and then stores them in the definition for the next Load.
    NyMainColors& GetMainColors() { return tables.mainColors; }
    void StoreMainColors();

    using NyStyle::GetColor, NyStyle::GetFont, NyStyle::GetIcon, NyStyle::GetMessageBitmap, NyStyle::GetValue;
    const NyBitmap& GetIcon(int index, NyControl* control, std::uint8_t state) override;
    const NyBitmap& GetMessageBitmap(int index, NyControl* control, std::uint8_t state) override;
    NyFont& GetFont(int index, NyControl* control, std::uint8_t state) override;
    NyColor GetColor(int index, NyControl* control, std::uint8_t state) override;
    int GetValue(int index) override;
    NyCursor& GetCursor(NyStdCursor cursor, NyControl* control, std::uint8_t state) override;
    std::uint8_t GetTextShadowAlpha(NyControl* control) override;
    int ScaleX(int size) override;
    int ScaleY(int size) override;

    void AdjustForCaption(const NyControl& control, NyRect& rect) override;
    int AddBorders(const NyControl& control, bool vertical, int extent) override;
    int RemoveBorders(const NyControl& control, bool vertical, int extent) override;
    NyClientRects ComputeClientRects(const NyControl& control) override;
    Size ClientToWindowSize(const NyControl& control, Size client, NyBorderKind kind) override;
    bool IsInClipRect(const NyControl& control, Point point) override;
    bool IsInCaption(const NyControl& control, Point point) override;
    Size GetMinimalClientSize(const NyControl& control) override;
    Size GetDefaultSize(const NyControl& control) override;
    Size GetCollapsedSize(const NyControl& control) override;

    void PrepareControl(NyControl& control) override;
    void ReleaseControl(NyControl&) override { }
    bool FilterSystemEvent(NyControl&, const NySystemEvent&) override { return false; }
    NyControl* GetCaptionButtonControl(NyControl&, NyCaptionButton&) override { return nullptr; }

    virtual int GetCaptionHeight(
        NyControlType type, NyCaptionType captionType, bool usesValueBorders) const = 0;
    virtual Size GetBorderSize(NyControlType type, NyBorderKind kind) const = 0;

protected:
    struct Definition {
        NyResourcePack pack;
        NyString name; // under which the user has chosen it
    };

    bool HasDefinition() const { return next || current; }
    Definition& GetDefinition() const;
    // The last step of Load, for what a derived style reads. It may still change the tables that were read,
    // and must change nothing of its own when it throws.
    virtual void LoadParts(
        const NyXmlItem& /*root*/, PictureReader& /*pictures*/, NyStyleTables& /*freshTables*/)
    {
    }

    NyStyleTables tables;

private:
    void LoadDefaultDefinition();
    int GetCaptionHeightOf(const NyControl& control) const;
    Size GetBorderOf(const NyControl& control, NyBorderKind kind) const;

    std::unique_ptr<Definition> current; // the tables were read from it
    std::unique_ptr<Definition> next;
};
