#include "gui/windows/NyWindowSystem.h"

#include "gui/NyControlSurface.h"
#include "gui/windows/NyTopLevel.h"
#include "gui/windows/NyWindows.h"
#include "platform/window/NyDesktop.h"

std::uint8_t GetInputModifiers()
{
    return NyWindows::Get().GetSystem().GetInputModifiers();
}

NyRect NyWindowSystem::GetWorkArea(std::optional<NyPoint> near) const
{
    const NyWindowArea area = near ? desktop.WorkArea({near->x, near->y}) : desktop.WorkArea();
    return RectAt({area.x, area.y}, {area.width, area.height});
}

NyPoint NyWindowSystem::GetScreenCursorPos() const
{
    const NyWindowPoint point = desktop.Pointer().position;
    return {point.x, point.y};
}

std::uint8_t NyWindowSystem::GetInputModifiers() const
{
    return desktop.Pointer().modifiers;
}

NyControl* NyWindowSystem::GetForegroundControl() const
{
    return FindRootOf(desktop.ActiveWindow());
}

NyControl* NyWindowSystem::FindRootOf(const NySystemWindow* window) const
{
    const auto found = std::ranges::find_if(
        windows, [window](const NyControl* root) { return root->TopLevel().GetSystemWindow() == window; });
    return found != windows.end() ? *found : nullptr;
}

NyControl* NyWindowSystem::FindOwnerForDialog() const
{
    NyControl* owner = FindRootOf(desktop.LastActiveWindow());
    while (owner && (owner->TopLevel().IsPopup() || owner->WindowOptions().endsByItself))
        owner = owner->GetOwner();
    return owner;
}

void NyWindowSystem::CaptureWindowImage(NyControl& control, NyBitmap& image)
{
    NyControl& root = control.GetRoot();
    NyTopLevel& window = root.TopLevel();
    const bool wasVisible = std::exchange(root.status.visible, true);
    if (!window.isPrepared || !wasVisible)
        root.PrepareShow();
    root.surface->MarkDirty(root.GetLocalRect());
    window.Render();
    root.status.visible = wasVisible;
    image = window.backBuffer;
    image.SetAlpha(255);
}

void NyWindowSystem::SetInputEnabled(bool mouse, bool keyboard)
{
    mouseEnabled = mouse;
    keyboardEnabled = keyboard;
}

bool NyWindowSystem::ProcessMessages()
{
    return desktop.Pump();
}

void NyWindowSystem::RunMainLoop()
{
    desktop.Run();
}

void NyWindowSystem::Quit()
{
    desktop.Stop();
}

void NyWindowSystem::Wake()
{
    desktop.Wake();
}
