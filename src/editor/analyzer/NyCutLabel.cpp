/*
 * Asks for room by a sample text instead of the content, and shortens the content with an ellipsis
 * when it is drawn.
 */
#include "editor/analyzer/NyCutLabel.h"

#include "gui/content/ContentRenderers.h"

NyCutLabel::NyCutLabel(NyControl* parent, const NyString& id, const NyString& usualText)
    : NyStatic(parent, id, NyContentHandle::FromString({}))
    , usual(usualText)
{
}

NySize NyCutLabel::ComputeContentSize()
{
    NyDrawer drawer = CreateDrawer();
    // Only the width comes from the sample; the height still follows the real content.
    return {NyContentHandle::FromString(usual)->ComputeSize(drawer).x, NyStatic::ComputeContentSize().y};
}

void NyCutLabel::Paint(NyDrawer& drawer)
{
    DrawWithEllipsis(GetContent(), drawer, GetContentRect());
}
