/*
 * Connects a content to a control: the control's sizes come from measuring the content, and Paint
 * draws it into the content rectangle. Measuring and painting go through the virtual GetContent,
 * so a class that overrides it changes both alike.
 */
#include "gui/content/NyControlContent.h"

NyControlContent::NyControlContent(NyControl* parent, const NyString& id, const NyContentHandle& shown)
    : NyControl(parent, id)
    , content(shown)
{
}

void NyControlContent::SetContent(const NyContentHandle& shown)
{
    SetContentQuiet(shown);
    Invalidate();
}

void NyControlContent::SetContentQuiet(const NyContentHandle& shown)
{
    content = shown;
    // The hook gets the stored handle, not the argument, so its changes last. SetContent repaints
    // only after it has run.
    OnContentChanged(content);
}

void NyControlContent::LoadFromXml(const NyXmlItem& element)
{
    NyControl::LoadFromXml(element);
    content.LoadFromXml(element);
}

NySize NyControlContent::ComputeContentSize()
{
    NyDrawer drawer = CreateDrawer();
    const NyContentHandle shown = GetContent();
    // A plastic control reports its minimal sizes here; ComputePlasticSize then finds one extent
    // from the other.
    if (sizing.plastic)
        return {shown->ComputeMinimalWidth(drawer), shown->ComputeMinimalHeight(drawer)};
    return shown->ComputeSize(drawer);
}

int NyControlContent::ComputePlasticSize(NyAxis given, int extent)
{
    NyDrawer drawer = CreateDrawer();
    // The axis names the extent that is given, so a given height yields a width.
    return given == NyAxis::Vertical ? GetContent()->ComputeWidthForHeight(drawer, extent)
                                     : GetContent()->ComputeHeightForWidth(drawer, extent);
}

void NyControlContent::DrawBackground(NyDrawer& drawer)
{
    if (!look.highlighted)
        return NyControl::DrawBackground(drawer);
    const NyColor color = drawer.GetStyleColor(NyStdColor::Shape).Inverted().Faded(drawer.GetStateAlpha());
    drawer.FillRectangle(GetLocalRect(), color, NyColorOp::Alphablend);
}

void NyControlContent::Paint(NyDrawer& drawer)
{
    GetContent()->Draw(drawer, GetContentRect());
}
