#include "editor/analyzer/NyCutLabel.h"

NyCutLabel::NyCutLabel(NyControl* parent, const NyString& id, const NyString& usualText)
    : NyStatic(parent, id, NyContentHandle::FromString({}))
    , usual(usualText)
{
}

NySize NyCutLabel::ComputeContentSize()
{
    NyDrawer drawer = CreateDrawer();
    return {NyContentHandle::FromString(usual)->ComputeSize(drawer).x, NyStatic::ComputeContentSize().y};
}

void NyCutLabel::Paint(NyDrawer& drawer)
{
    const NyRect rect = GetContentRect();
    const int room = rect.Width() - 2 * drawer.GetStyleValue(NyStdValue::XBorderInNyContent);
    const NyString text = GetContent()->GetText();
    NyFont& font = GetFont();
    if (font.GetTextWidth(text) <= room)
        return NyStatic::Paint(drawer);
    const NyString ellipsis = NyString::FromChar(u'…');
    const int length = font.FitText(text, room - font.GetTextWidth(ellipsis)).length;
    NyContentHandle::FromString(text.Mid(0, length) + ellipsis)->Draw(drawer, rect);
}
