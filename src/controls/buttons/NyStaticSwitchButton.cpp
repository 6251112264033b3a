#include "controls/buttons/NyStaticSwitchButton.h"

namespace {

constexpr std::uint8_t AlphaWhileOn = 255;
constexpr std::uint8_t AlphaWhileOff = 80;

} // namespace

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
    GetContentHandle().Edit().textAlpha = IsSwitched() ? AlphaWhileOn : AlphaWhileOff;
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
