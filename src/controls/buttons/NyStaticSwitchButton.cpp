#include "controls/buttons/NyStaticSwitchButton.h"

NyStaticSwitchButton::NyStaticSwitchButton(
    NyControl* parent, const NyString& id, const NyString& text, NyValueBinding<bool> flag)
    : NyStatic(parent, id, NyContentHandle::FromString(text))
    , switched(std::move(flag))
{
    handling.mouseTransparent = false;
}

void NyStaticSwitchButton::UpdateGeometry()
{
    NyStatic::UpdateGeometry();
    GetContentHandle().Edit().textAlpha = IsSwitched() ? 255 : 80;
}

void NyStaticSwitchButton::OnClicked()
{
    switched.Set(!IsSwitched());
    PostNotify();
}

bool NyStaticSwitchButton::OnButtonDown(const NySystemEvent& event)
{
    if (event.button != NyMouseButton::Left)
        return false;
    OnClicked();
    return true;
}
