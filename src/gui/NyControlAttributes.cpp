#include "gui/NyControl.h"
#include "gui/NyXmlLoader.h"
#include "io/xml/NyAttributeReader.h"

// The attributes that the element of every control may have.

namespace {

void ReadState(NyControl& control, const NyAttributeReader& attributes)
{
    if (const NyString* id = attributes.Find("id"))
        control.SetID(*id);
    if (const auto visible = attributes.GetFlag("visible"))
        control.SetVisible(*visible);
    if (const auto type = attributes.GetIdentifier<NyControlType>("controltype"))
        control.SetControlType(*type);
    if (const auto enabled = attributes.GetFlag("enabled"))
        control.SetEnabled(*enabled);
    attributes.Read("tabstop", control.handling.tabStop);
    if (const auto font = attributes.GetIdentifier<NyStdFont>("font"))
        control.SetFont(*font);
}

void ReadSize(NyControl& control, const NyAttributeReader& attributes)
{
    NyControlGeometry& geometry = control.geometry;
    attributes.ReadPixels("posx", geometry.position.x);
    attributes.ReadPixels("posy", geometry.position.y);
    attributes.ReadPixels("sizex", geometry.size.x, 0);
    attributes.ReadPixels("sizey", geometry.size.y, 0);
    attributes.ReadPixels("minclientsizex", geometry.minClientSize.x, 0);
    attributes.ReadPixels("minclientsizey", geometry.minClientSize.y, 0);
    attributes.Read("autodetectminimalsize", control.sizing.autoDetectMinimalSize);
    attributes.Read("overlaycontrol", control.placing.overlay);
    attributes.Read("adaptsize", control.sizing.adaptSize);
    attributes.Read("plastic", control.sizing.plastic);
    attributes.Read("plasticadaptsize", control.sizing.plasticAdaptSize);
    attributes.Read("collapsable", control.saving.collapsable);
    if (const auto collapsed = attributes.GetFlag("collapsed"))
        control.SetCollapsed(*collapsed);
}

void ReadPlacing(NyControl& control, const NyAttributeReader& attributes)
{
    NyControlPlacing& placing = control.placing;
    attributes.Read("layoutratiox", placing.ratio.x, 0);
    attributes.Read("layoutratioy", placing.ratio.y, 0);
    attributes.ReadPixels("layoutborderx", placing.border.x, 0);
    attributes.ReadPixels("layoutbordery", placing.border.y, 0);
    if (attributes.GetFlag("clientlayout").value_or(false) && !control.IsRoot())
        control.GetParent()->SetClientControl(&control);
    if (const NyString* placement = attributes.Find("layoutplacement"))
        placing.alignment = ParseAlignment(*placement);
    attributes.Read("layoutsaveratio", placing.saveRatio);
}

void ReadCaptionAndHelp(NyControl& control, const NyAttributeReader& attributes)
{
    if (const NyString* caption = attributes.Find("caption"))
        control.SetCaption(*caption, NyCaptionType::Normal);
    if (const auto type = attributes.GetIdentifier<NyCaptionType>("captiontype"))
        control.SetCaptionType(*type);
    if (attributes.GetFlag("showhelp").value_or(false))
        control.SetCaptionButtons(control.GetCaptionButtons() | NyCaptionButtons::Help);
    if (const NyString* help = attributes.Find("help"))
        control.SetHelp(*help);
    attributes.Read("useparenthelp", control.helping.useParentHelp);
}

void ReadWindowOptions(NyWindowOptions& options, const NyAttributeReader& attributes)
{
    attributes.Read("closeonescape", options.closeOnEscape);
    attributes.Read("movetoscreencenter", options.moveToScreenCenter);
    attributes.Read("autosavestate", options.autoSaveState);
    attributes.Read("savewindowpos", options.saveWindowPos);
    attributes.Read("savewindowsize", options.saveWindowSize);
}

} // namespace

void NyControl::LoadFromXml(const NyXmlItem& element)
{
    const NyAttributeReader attributes(element);
    ReadState(*this, attributes);
    ReadSize(*this, attributes);
    ReadPlacing(*this, attributes);
    ReadCaptionAndHelp(*this, attributes);
    if (IsRoot())
        ReadWindowOptions(WindowOptions(), attributes);
    attributes.Read("enablesavestate", saving.enableSaveState);
    attributes.Read("savesubcontrolstate", saving.saveSubControlState);
    NyXmlLoader::LoadChildren(*this, element);
}
