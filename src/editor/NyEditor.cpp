/*
 * Runs the window of a plug-in's editor inside a window of the host. Attach shows it and starts
 * the timer that drives ProcessUpdate; hiding it, by Detach or otherwise, stops the timer and
 * marks the editor as closed. Changes of size are reported to the host through the plug-in.
 * Contents are built by the derived class, at first from its constructor and later in a job that
 * waits until no handler runs.
 */
#include "editor/NyEditor.h"

#include "dialogs/help/HelpMarkup.h"
#include "gui/windows/NyTopLevel.h"
#include "gui/windows/NyWindows.h"
#include "io/NyModule.h"
#include "platform/window/NyDesktop.h"
#include "plugin/NyAudioPlugin.h"
#include "plugin/PluginConfiguration.h"

namespace {

constexpr int UpdatePeriod = 50; // in milliseconds

NyDesktop& GetDesktop()
{
    return NyWindows::Get().GetSystem().GetDesktop();
}

} // namespace

NyEditor::NyEditor(NyAudioPlugin& ofPlugin, NyEditorSize sizeOfProduct)
    : NyControl(nullptr, NyModule::Get().name)
    , audioPlugin(ofPlugin)
    , defaultSize(sizeOfProduct)
{
    NyWindows::Get().tabletMode = PluginConfiguration::TabletMode.IsOn();
    helping.mainEditor = true;
    CreateWindow(nullptr);
    handling.tabStop = true; // until the user chooses a control, none takes keys away from the host

    // Its place, and when it closes, are the host's business.
    NyWindowOptions& options = WindowOptions();
    options.closeOnEscape = options.closeOnDeactivate = false;
    options.movable = options.moveToScreenCenter = false;
    options.autoSaveState = false;
}

NyEditor::~NyEditor()
{
    // The jobs of CallOutsideHandlers hold a pointer to this editor and must not run after it is
    // gone.
    GetDesktop().DropJobs(this);
}

void NyEditor::Build()
{
    // After a failure the editor opens with as much as was built.
    GuardEntrance("Main CreateEditorContents", [this] { CreateEditorContents(); });
    PrepareEditorWindow();
}

// Measuring raises the size to the minimal one.
void NyEditor::PrepareEditorWindow()
{
    SetCaptionButtons(NyCaptionButtons::Help);
    // The stored size was taken from geometry.size and is used without scaling, but limited to the
    // work area of the screen with the cursor. The product's own size still has to be scaled.
    if (const std::optional<NySize> stored = PluginConfiguration::GetDefaultSize(audioPlugin.name)) {
        const NyRect screen = NyWindows::Get().GetSystem().GetWorkArea(GetScreenCursorPosition());
        geometry.size = SmallerOf(*stored, {screen.Width(), screen.Height()});
    } else {
        geometry.size = {ScaleX(defaultSize.width), ScaleY(defaultSize.height)};
    }
    // When contents are built anew, the flag may still stand for the old ones. Clearing it has the
    // minimal size computed again.
    WindowOptions().minimalSizeComputed = false;
    PrepareShow();
}

void NyEditor::DestroyEditorContents()
{
    DeleteChildren();
    ClearCaptionButtons();
}

void NyEditor::RecreateEditorContents()
{
    CallOutsideHandlers([this] {
        {
            // Ends before the host is told, so that the window is drawn only with its new
            // contents. The size is reported afterwards because Build may have changed it.
            const NyInvalidationSuspender suspender(*this);
            DestroyEditorContents();
            Build();
        }
        audioPlugin.EditorCreated();
        audioPlugin.ChangeEditorSize(GetSize());
    });
}

void NyEditor::CallOutsideHandlers(std::function<void()> job)
{
    // The job may run after the caller has returned, so it must not capture local variables by
    // reference. The guard is put around the job itself, as one around this call would not cover
    // it.
    GetDesktop().Call(
        this, [work = std::move(job)] { GuardEntrance("NyEditor::CallOutsideHandlers", work); },
        NyDesktop::When::OutsideHandlers, 0);
}

void NyEditor::StoreEditorSizeAsDefault() const
{
    PluginConfiguration::SetDefaultSize(audioPlugin.name, geometry.size);
}

void NyEditor::ResetDefaultSize() const
{
    // Without a stored size, PrepareEditorWindow goes back to the size of the product.
    PluginConfiguration::SetDefaultSize(audioPlugin.name, std::nullopt);
}

bool NyEditor::IsResizable() const
{
    return WindowOptions().resizable != NyFill{};
}

void NyEditor::ShowHelp(NyHelpMode mode, NyControl& target)
{
    // Climbs from parent to parent. The root ends the search and is shown even if it has no help
    // either.
    if (!target.IsRoot() && ComposeHelp(target).IsEmpty())
        ShowHelp(mode, *target.GetParent());
    else
        NyControl::ShowHelp(mode, target);
}

bool NyEditor::Attach(std::uintptr_t hostWindow)
{
    // The parent has to be known before the window is shown. If showing fails, no timer is
    // started.
    SetParentWindow(hostWindow);
    if (!ShowWindow())
        return false;
    StartTimer(UpdatePeriod);
    return true;
}

void NyEditor::Detach()
{
    Hide();
}

void NyEditor::OnHide()
{
    // Stands here and not in Detach, so that it also happens when the window is hidden in another
    // way.
    StopTimer();
    audioPlugin.SetEditorOpen(false);
    NyControl::OnHide();
}

NyEditorSize NyEditor::GetSize() const
{
    return {geometry.size.x, geometry.size.y};
}

NyEditorSize NyEditor::GetMinimalSize() const
{
    return {geometry.minSize.x, geometry.minSize.y};
}

void NyEditor::SuggestSize(NyEditorSize size)
{
    SuggestWindowSize({size.width, size.height});
}

bool NyEditor::HandleKey(const NyWindowMessage& key)
{
    // An open dialog gets the key before the editor does. The position is replaced by that of the
    // cursor, as seen from the window that receives the key.
    const NyControl* const dialog = FindActivationTarget();
    const NyControl& target = dialog ? *dialog : *this;
    const NyPoint pointer = target.GetCursorPosition();
    NyWindowMessage placed = key;
    placed.position = {pointer.x, pointer.y};
    return NyTopLevel::Of(target).Receive(placed);
}

void NyEditor::UpdateGeometry()
{
    NyControl::UpdateGeometry();
    audioPlugin.editor.CopyMinimalSize(); // another style may have changed it
}

// Some hosts only hide the window that the user closes.
void NyEditor::OnTimer()
{
    if (audioPlugin.IsEditorOpen() && NyTopLevel::Of(*this).GetSystemWindow()->IsViewable())
        ProcessUpdate();
}

void NyEditor::OnWindowResized(NySize, NySize)
{
    audioPlugin.ChangeEditorSize(GetSize());
}

// The host has to hear when its size was too small.
void NyEditor::OnSystemResize(NySize newSize)
{
    NyControl::OnSystemResize(newSize);
    audioPlugin.ChangeEditorSize(GetSize());
}
