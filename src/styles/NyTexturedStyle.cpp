/*
 * Finds the skin files on disk, loads one of them and answers questions of size and layout from
 * its textures. ApplySettings picks a file by name from those that FindStyleFiles lists, and the
 * name of that file is what SaveSettings writes back. LoadParts puts a new texture set in place,
 * and the captions, borders and client rectangles are read from it on each call. PrepareControl
 * and ReleaseControl tie a caption instance to a control for as long as the style serves it.
 */
#include "styles/NyTexturedStyle.h"

#include "controls/buttons/NyButton.h"
#include "core/files/NyFile.h"
#include "core/files/Paths.h"
#include "io/streams/NyStdFileStream.h"
#include "styles/ControlCaptionInstance.h"

#include <algorithm>

namespace {

NyString GetStylesIn(NyFile::SystemPathKind folder)
{
    return CombinePath(NyFile::GetSystemPath(folder), "NyTexturedStyles");
}

// Only files that were listed are opened, so a name from outside leads nowhere else. Null when there is none.
const NyString* FindStyleFile(const NyStringList& files, const NyString& name)
{
    // An exact match wins even when a similar one stands earlier: for "Dark" in a list of "dark"
    // and "Dark" the second is returned. The result points into the list, which must therefore
    // outlive it.
    const NyString* similar = nullptr;
    for (const NyString& file : files) {
        if (RemoveFileExtension(file) == name)
            return &file;
        if (!similar && NyStringUtils::CompareNoCase(RemoveFileExtension(file), name) == 0)
            similar = &file;
    }
    return similar;
}

} // namespace

NyStyleDescription NyTexturedStyle::GetDescription() const
{
    return {.version = 1,
        .name = "NyTexturedStyle",
        .description = "Universal textured style using XML definition",
        .author = "Veltrane"};
}

NyString NyTexturedStyle::GetStyleDirectory() const
{
    if (!directory.IsEmpty())
        return directory;
    const NyString own = GetStylesIn(NyFile::SystemPathKind::UserData);
    // It is enough that the folder exists. An empty one still counts here, and FindStyleFiles then
    // adds the shipped skins.
    return NyFile::Exists(own) ? own : GetShippedDirectory();
}

NyString NyTexturedStyle::GetShippedDirectory()
{
    return GetStylesIn(NyFile::SystemPathKind::Data);
}

// Those of the user come first.
NyStringList NyTexturedStyle::FindStyleFiles() const
{
    NyStringList folders{GetStyleDirectory()};
    // A directory that was set explicitly is searched alone. The comparison keeps the shipped
    // folder from being listed twice when GetStyleDirectory has already fallen back to it.
    if (const NyString shipped = GetShippedDirectory(); directory.IsEmpty() && shipped != folders[0])
        folders.Append(shipped);

    const NyFileFilterList definitions{NyFileFilter{{}, {DefinitionExtension}}};
    NyStringList files;
    for (const NyString& folder : folders) {
        // A folder out of reach is passed over, so the list may come back empty. ApplySettings
        // throws in that case.
        if (!NyFile::DirectoryAccessible(folder))
            continue;
        for (const NyString& file : NyFile::FindFiles(folder, {.files = true, .filter = &definitions}))
            files.Append(file);
    }
    return files;
}

NyStringList NyTexturedStyle::ListStyleNames() const
{
    NyStringList names;
    for (const NyString& file : FindStyleFiles()) {
        // Both folders may hold a skin of the same name, which is listed once.
        if (const NyString name = RemoveFileExtension(file); std::ranges::count(names, name) == 0)
            names.InsertSorted(name);
    }
    return names;
}

NyString NyTexturedStyle::GetStyleName() const
{
    return HasDefinition() ? GetDefinition().name : NyString();
}

void NyTexturedStyle::ApplySettings(const NyXmlItem& settings)
{
    // The list has to live until the end, since the path below refers to one of its entries.
    const NyStringList files = FindStyleFiles();
    if (files.IsEmpty())
        throw NyException("No styles are available. Please reinstall the software.");
    const NyString* found = FindStyleFile(files, settings.GetAttribute("Style", {}));
    if (!found)
        found = FindStyleFile(files, "Default");
    const NyString& path = found ? *found : files[0];

    NyStdFileStream file(path, NyStdFileStream::OpenRead);
    LoadDefinition(file);
    // The name comes from the file that was opened, not from the settings. A request that fell
    // back to "Default" is thus also saved as "Default".
    GetDefinition().name = RemoveFileExtension(path);
    NyBaseStyle::ApplySettings(settings);
}

void NyTexturedStyle::SaveSettings(NyXmlItem& settings) const
{
    NyBaseStyle::SaveSettings(settings);
    settings.SetAttribute("Style", GetStyleName());
}

void NyTexturedStyle::LoadParts(const NyXmlItem& root, PictureReader& pictures, NyStyleTables& freshTables)
{
    // The new set is complete before the old one goes, so an exception while it is built leaves
    // the old textures in place. Captions obtained from GetCaptionRecord before this are no longer
    // valid afterwards.
    textures = std::make_unique<NyTextureSet>(root, pictures, freshTables);
}

const NyTextureCaption* NyTexturedStyle::GetCaptionRecord(NyControlType type, NyCaptionType captionType) const
{
    const NyTextureFrame* frame = textures->GetFrame(type);
    return frame ? frame->GetCaption(captionType) : nullptr;
}

const NyTextureCaption* NyTexturedStyle::GetCaptionOf(const NyControl& control) const
{
    return GetCaptionRecord(control.GetControlType(), control.GetCaptionType());
}

int NyTexturedStyle::GetCaptionHeight(
    NyControlType type, NyCaptionType captionType, bool usesValueBorders) const
{
    const NyTextureCaption* caption = GetCaptionRecord(type, captionType);
    if (!caption)
        return 0;
    // With a height of 20 and a gap of 3 this gives 23, or 20 when the value borders are used.
    return caption->height + (usesValueBorders ? 0 : caption->topBorder);
}

NySize NyTexturedStyle::GetBorderSize(NyControlType type, NyBorderKind) const
{
    const NyTextureElement* background = textures->GetBackground(type);
    // Inner and outer borders are the same here, so the kind is not looked at.
    return background ? background->border : Size{};
}

// The content of a tracker is its value, in the field that it has for it.
NyClientRects NyTexturedStyle::ComputeClientRects(const NyControl& control)
{
    const NyControlType type = control.GetControlType();
    NyClientRects rects = NyBaseStyle::ComputeClientRects(control);
    if (type == NyControlType::Rotator) {
        rects.outer = rects.inner = control.GetLocalRect();
    } else if (type == NyControlType::Tracker) {
        // Without a field the rectangles of the base class stay.
        if (const NyRect field = GetTrackerThumbRect(control); !field.IsEmpty())
            rects = {field, field};
    }
    const NyTextureElement* background = textures->GetBackground(type);
    const Point offset = background ? background->contentOffset : Point{};
    // The offset comes last, so it also shifts the rectangles replaced above. Their size does not
    // change.
    return {rects.outer.MovedBy(offset), rects.inner.MovedBy(offset)};
}

NySize NyTexturedStyle::GetCollapsedSize(const NyControl& control)
{
    const int border = GetBorderSize(control.GetControlType(), NyBorderKind::Inner).y;
    const NyTextureCaption* caption = GetCaptionOf(control);
    // The caption takes the place of the upper border. With a border of 2 and a caption of 20 the
    // height is 22, without a caption 4.
    return {0, (caption ? caption->height : border) + border};
}

void NyTexturedStyle::PrepareControl(NyControl& control)
{
    NyBaseStyle::PrepareControl(control);
    // A control can lose its caption when its type or the skin changes. Its instance is then only
    // hidden, and can be shown again by a later call; ReleaseControl is what gives it up.
    if (const NyTextureCaption* caption = GetCaptionOf(control))
        ControlCaptionInstance::Provide(control).Update(*caption);
    else if (ControlCaptionInstance* instance = ControlCaptionInstance::Find(control))
        instance->Hide();
}

void NyTexturedStyle::ReleaseControl(NyControl& control)
{
    ControlCaptionInstance::Release(control);
}

NyControl* NyTexturedStyle::GetCaptionButtonControl(NyControl&, NyCaptionButton& button)
{
    return ControlCaptionInstance::FindButtonOf(button);
}
