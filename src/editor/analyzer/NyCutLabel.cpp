#include "editor/analyzer/NyCutLabel.h"

NyCutLabel::NyCutLabel(NyControl* parent, const NyString& id, const NyString& usualText)
    : NyStatic(parent, id, NyContentHandle::FromString({}))
    , usual(usualText)
{
}

NySize NyCutLabel::ComputeContentSize()
{
    return {GetFont().GetTextWidth(usual), NyStatic::ComputeContentSize().y};
}

void NyCutLabel::Paint(NyDrawer& drawer)
{
    const NyRect rect = GetContentRect();
    const NyString text = GetContent()->GetText();
    NyFont& font = GetFont();
    if (font.GetTextWidth(text) <= rect.Width())
        return NyStatic::Paint(drawer);
    const NyString ellipsis = NyString::FromChar(u'…');
    const int length = font.FitText(text, rect.Width() - font.GetTextWidth(ellipsis)).length;
    NyContentHandle::FromString(text.Mid(0, length) + ellipsis)->Draw(drawer, rect);
}
