#include "controls/containers/NyStatic.h"

NyStatic::NyStatic(NyControl* parent, const NyString& id, const NyContentHandle& shown, bool keepLayoutRatio)
    : NyControlContent(parent, id, shown)
{
    handling.tabStop = false;
    handling.mouseTransparent = true;
    if (!keepLayoutRatio)
        placing.ratio.x = 0;
    SetControlType(NyControlType::Static);
    ApplyStyleSize();
}

NyStaticMultiLine::NyStaticMultiLine(NyControl* parent, const NyString& id, NyContentHandle shown)
    : NyStatic(parent, id)
{
    shown.Edit().textFlags &= ~NyTextFlags::SingleLine;
    SetContentQuiet(shown);
    placing.ratio = {100, 100};
}
