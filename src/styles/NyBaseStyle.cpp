#include "styles/NyBaseStyle.h"

#include "core/files/NyFile.h"
#include "core/files/Paths.h"
#include "gui/windows/NyWindows.h"
#include "io/NyModule.h"
#include "io/streams/NyStdFileStream.h"
#include "styles/DefinitionReading.h"

namespace {

bool HasCaption(const NyControl& control)
{
    return control.GetCaptionType() != NyCaptionType::None;
}

} // namespace

void NyBaseStyle::LoadDefinition(NyStream& stream)
{
    auto loaded = std::make_unique<Definition>();
    loaded->pack.Load(stream);
    if (HasDefinition())
        loaded->name = GetDefinition().name;
    next = std::move(loaded);
}

void NyBaseStyle::SaveDefinition(NyStream& stream) const
{
    GetResources().Save(stream);
}

NyBaseStyle::Definition& NyBaseStyle::GetDefinition() const
{
    if (!HasDefinition())
        throw NyException("Style resources have not been loaded.");
    return next ? *next : *current;
}

void NyBaseStyle::LoadDefaultDefinition()
{
    try {
        const NyModuleHold module;
        NyMemoryStream member = NyModule::Get().resources.Find("nystyle").Open();
        return LoadDefinition(member);
    } catch (const NyException&) {
        // The module has none that can be used: there may be a file.
    }
    for (const NyString& folder : {GetPathDirectory(NyFile::GetLibraryPath()), GetCurrentDirectoryPath()}) {
        if (const NyString path = CombinePath(folder, "nystyle.nyrf"); NyFile::Exists(path)) {
            NyStdFileStream file(path, NyStdFileStream::OpenRead);
            return LoadDefinition(file);
        }
    }
    throw NyException("No style definition has been found.");
}

void NyBaseStyle::ApplySettings(const NyXmlItem& settings)
{
    NyXmlItem& root = GetResources().directory;
    for (int i = 0; i < MainColorCount; ++i) {
        if (settings.HasAttribute(GetMainColorKey(i)))
            root.SetAttribute(GetMainColorKey(i), settings.GetAttribute());
    }
    root.SetAttribute("ResizeX", ReadZoom(settings, "ResizeX"));
    root.SetAttribute("ResizeY", ReadZoom(settings, "ResizeY"));
}

void NyBaseStyle::SaveSettings(NyXmlItem& settings) const
{
    const NyXmlItem& root = GetResources().directory;
    for (int i = 0; i < MainColorCount; ++i) {
        const NyString key = GetMainColorKey(i);
        settings.SetAttribute(key, root.GetAttribute(key, tables.mainColors[i].ToHexString()));
    }
    settings.SetAttribute("ResizeX", tables.zoom.x);
    settings.SetAttribute("ResizeY", tables.zoom.y);
}

void NyBaseStyle::StoreMainColors()
{
    for (int i = 0; i < MainColorCount; ++i)
        GetResources().directory.SetAttribute(GetMainColorKey(i), tables.mainColors[i].ToHexString());
}

void NyBaseStyle::Load(NyWindows* windowManager)
{
    NyStyle::Load(windowManager);
    if (!HasDefinition())
        LoadDefaultDefinition();

    std::unique_ptr<Definition> candidate = std::move(next); // dropped when it cannot be read
    const NyResourcePack& pack = (candidate ? candidate : current)->pack;
    PictureReader pictures(pack);
    NyStyleTables fresh(pack, pictures);
    LoadParts(pack.directory, pictures, fresh);
    std::swap(tables, fresh);
    if (candidate)
        current = std::move(candidate);
}

bool NyBaseStyle::Configure(NyControl* owner)
{
    const NyWindows* const manager = GetWindows();
    return manager && manager->GetServices().configureStyle
        && manager->GetServices().configureStyle(*this, owner);
}

const NyBitmap& NyBaseStyle::GetIcon(int index, NyControl*, std::uint8_t)
{
    return tables.icons[NyStdIcon{index}];
}

const NyBitmap& NyBaseStyle::GetMessageBitmap(int index, NyControl*, std::uint8_t)
{
    return tables.messageBitmaps[NyStdBitmap{index}];
}

NyFont& NyBaseStyle::GetFont(int index, NyControl*, std::uint8_t)
{
    return tables.fonts[NyStdFont{index}];
}

NyColor NyBaseStyle::GetColor(int index, NyControl* control, std::uint8_t state)
{
    if (!control)
        return tables.colors[NyStdColor{index}];
    return tables.GetShade(NyStdColor{index}, state, control->look.inverted != control->look.highlighted);
}

int NyBaseStyle::GetValue(int index)
{
    return tables.values[NyStdValue{index}];
}

NyCursor& NyBaseStyle::GetCursor(NyStdCursor cursor, NyControl*, std::uint8_t)
{
    return tables.cursors[cursor];
}

std::uint8_t NyBaseStyle::GetTextShadowAlpha(NyControl* control)
{
    return tables.rendering[control ? control->GetControlType() : NyControlType::Empty].textShadowAlpha;
}

int NyBaseStyle::ScaleX(int size)
{
    return Zoomed(size, tables.zoom.x);
}

int NyBaseStyle::ScaleY(int size)
{
    return Zoomed(size, tables.zoom.y);
}

int NyBaseStyle::GetCaptionHeightOf(const NyControl& control) const
{
    return GetCaptionHeight(control.GetControlType(), control.GetCaptionType(), control.look.useValueBorders);
}

NySize NyBaseStyle::GetBorderOf(const NyControl& control, NyBorderKind kind) const
{
    if (control.look.useValueBorders)
        return {tables.values[NyStdValue::WindowBorderSizeX], tables.values[NyStdValue::WindowBorderSizeY]};
    return GetBorderSize(control.GetControlType(), kind);
}

void NyBaseStyle::AdjustForCaption(const NyControl& control, NyRect& rect)
{
    if (HasCaption(control))
        rect.top = GetCaptionHeightOf(control);
}

int NyBaseStyle::AddBorders(const NyControl& control, bool vertical, int extent)
{
    const Size border = GetBorderOf(control, NyBorderKind::Outer);
    return extent + 2 * (vertical ? border.y : border.x);
}

int NyBaseStyle::RemoveBorders(const NyControl& control, bool vertical, int extent)
{
    return extent - AddBorders(control, vertical, 0);
}

NyClientRects NyBaseStyle::ComputeClientRects(const NyControl& control)
{
    const NyRect whole = control.GetLocalRect();
    const auto within = [&](NyBorderKind kind) {
        const Size border = GetBorderOf(control, kind);
        NyRect rect{border.x, border.y, whole.right - border.x, whole.bottom - border.y};
        AdjustForCaption(control, rect);
        return rect;
    };
    return {within(NyBorderKind::Outer), within(NyBorderKind::Inner)};
}

NySize NyBaseStyle::ClientToWindowSize(const NyControl& control, Size client, NyBorderKind kind)
{
    const Size border = GetBorderOf(control, kind);
    const int top = HasCaption(control) ? GetCaptionHeightOf(control) : border.y;
    return client + Size{2 * border.x, top + border.y};
}

bool NyBaseStyle::IsInClipRect(const NyControl& control, Point point)
{
    return control.geometry.clipRect.Contains(point);
}

bool NyBaseStyle::IsInCaption(const NyControl& control, Point point)
{
    if (HasCaption(control))
        return point.y < GetCaptionHeight(control.GetControlType(), control.GetCaptionType(), false);
    return point.y < GetBorderSize(control.GetControlType(), NyBorderKind::Inner).y;
}

NySize NyBaseStyle::GetMinimalClientSize(const NyControl& control)
{
    const Size border = GetBorderOf(control, NyBorderKind::Outer);
    return tables.sizes[control.GetControlType()].minimal - border - border;
}

NySize NyBaseStyle::GetDefaultSize(const NyControl& control)
{
    const NyStyleTables::TypeSizes& sizes = tables.sizes[control.GetControlType()];
    return LargerOf(sizes.usual, sizes.minimal);
}

NySize NyBaseStyle::GetCollapsedSize(const NyControl& control)
{
    if (HasCaption(control))
        return {0, GetCaptionHeightOf(control)};
    return {0, 2 * GetBorderSize(control.GetControlType(), NyBorderKind::Inner).y};
}

// The nearest control on the way up whose type does not follow its parent decides.
void NyBaseStyle::PrepareControl(NyControl& control)
{
    using Rendering = NyStyleTables::Rendering;
    Rendering::Inversion inversion = Rendering::AsParent;
    for (const NyControl* asked = &control; asked && inversion == Rendering::AsParent;
         asked = asked->GetParent())
        inversion = tables.rendering[asked->GetControlType()].inversion;
    control.look.inverted = inversion == Rendering::Always;
}
