/*
 * Turns a host's calls about the editor into jobs for the GUI thread, and waits for them no longer
 * than a timeout. Open and GetSize build the editor on first need; isBuilt then lets sizes and
 * keys through. Answers travel in shared atomics, and sizes in copies that are read without a
 * lock. SetSize passes on the host's size, while SizeChanged leaves the editor's own in wantedSize
 * until TakeWantedSize fetches it.
 */
#include "plugin/editor/EditorBridge.h"

#include "plugin/NyAudioPlugin.h"
#include "plugin/editor/NyGUIThread.h"

namespace {

constexpr int WindowTimeout = 2000;
constexpr int KeyTimeout = 100;
constexpr int NoWaiting = 0;

// A length up to 4 counts as none: {4, 600} is reported as {0, 600}, while 5 stays 5.
NyEditorSize AsReported(NyEditorSize size)
{
    constexpr int LargestOfNoSize = 4;
    const auto report = [](int length) { return length > LargestOfNoSize ? length : 0; };
    return {report(size.width), report(size.height)};
}

// What a job answers. It is shared, since the job may outlast the wait. It starts as yes, which is what the
// host hears when the job begins a modal run.
using Answer = std::shared_ptr<std::atomic<bool>>;

Answer MakeAnswer()
{
    return std::make_shared<std::atomic<bool>>(true);
}

} // namespace

void EditorBridge::SetFactory(const NyEditorFactory& editors)
{
    factory = &editors;
    size = editors.defaultSize;
}

bool EditorBridge::Call(const char* name, std::function<void()> job, int timeout)
{
    NyGUIThread& thread = NyGUIThread::Global();
    thread.StartFor(*factory);
    return thread.Call(plugin, name, std::move(job), NyDesktop::When::NextTurn, timeout);
}

// Building may pump, and so meet the host's next job.
void EditorBridge::Build()
{
    // The exchange turns away a nested call while the first still builds. After a failure
    // isBuilding is false again and editor is empty, so the next request tries anew.
    if (editor || std::exchange(isBuilding, true))
        return;
    editor = GuardEntrance("NyAudioPlugin::CreateEditor", std::unique_ptr<NyPluginEditor>(),
        [&] { return NyGUIThread::Global().CreateEditor(plugin, *factory); });
    isBuilding = false;
    if (!editor)
        return;
    plugin.EditorCreated();
    plugin.StartEditorUpdates();
    SizeChanged(editor->GetSize());
    // Comes last, since other threads take it to mean that the editor exists and the size copies
    // are filled.
    isBuilt = true;
}

bool EditorBridge::Open(std::uintptr_t hostWindow)
{
    const Answer isShown = MakeAnswer();
    const auto open = [this, hostWindow, isShown] {
        *isShown = GuardEntrance("EditorBridge::Open", false, [&] {
            Build();
            return editor && editor->Attach(hostWindow);
        });
        plugin.SetEditorOpen(*isShown);
    };
    // The result of the wait is not needed: if it ends first, isShown is still true and the host
    // hears of success.
    Call("EditorBridge::Open", open, WindowTimeout);
    isOpen = isShown->load();
    return isOpen;
}

void EditorBridge::Close()
{
    if (!isOpen)
        return;
    // Cleared before the wait, so that PassKey and TakeWantedSize refuse at once and a second
    // Close does nothing.
    isOpen = false;
    const auto close = [this] { Detach(); };
    Call("EditorBridge::Close", close, WindowTimeout);
}

void EditorBridge::Detach()
{
    plugin.SetEditorOpen(false);
    if (editor)
        editor->Detach();
}

std::optional<NyEditorSize> EditorBridge::GetSize()
{
    const Answer exists = MakeAnswer();
    const auto build = [this, exists] {
        Build();
        *exists = editor || isBuilding;
    };
    if (!isBuilt)
        Call("EditorBridge::GetSize", build, WindowTimeout);
    if (!*exists)
        return std::nullopt;
    // If building outlasts the wait, this is still the default size. Say that is 800 by 600 and
    // the editor comes out at 900 by 700: hostSize holds the former, so TakeWantedSize later hands
    // over the latter.
    const NyEditorSize answer = AsReported(size);
    hostSize = answer;
    return answer;
}

std::optional<NyEditorSize> EditorBridge::GetMinimalSize() const
{
    return isBuilt ? std::optional<NyEditorSize>(minimalSize) : std::nullopt;
}

void EditorBridge::SetSize(NyEditorSize newSize)
{
    if (!isBuilt)
        return;
    size = newSize;
    hostSize = newSize;
    const auto suggest = [this, newSize] {
        suggestedSize = newSize;
        editor->SuggestSize(newSize);
    };
    Call("EditorBridge::SetSize", suggest, NoWaiting);
}

// A size from the host is never sent back to it: by then the host may have gone on to another.
void EditorBridge::SizeChanged(NyEditorSize newSize)
{
    CopyMinimalSize();
    // The suggestion is used up here. If the host suggests 300 by 200 and the editor settles on
    // 400 by 300, the two differ and the new size is kept for the host.
    if (std::exchange(suggestedSize, std::nullopt) == newSize)
        return;
    size = newSize;
    wantedSize = AsReported(newSize);
}

void EditorBridge::CopyMinimalSize()
{
    if (editor)
        minimalSize = editor->GetMinimalSize();
}

std::optional<NyEditorSize> EditorBridge::TakeWantedSize()
{
    constexpr NyEditorSize None;
    if (!isOpen || hostSize.load() == None) // a host that has not asked yet will
        return std::nullopt;
    const NyEditorSize wanted = wantedSize.exchange(None);
    if (wanted == None || hostSize.exchange(wanted) == wanted)
        return std::nullopt;
    return wanted;
}

bool EditorBridge::PassKey(const HostKey& key)
{
    if (!isOpen || !isBuilt)
        return false;
    const Answer isTaken = MakeAnswer();
    const auto pass = [this, key, isTaken] {
        *isTaken = GuardEntrance("ProcessVSTKeyDown", false, [&] {
            bool isHandled = false;
            // Each message goes to the editor, even when an earlier one was taken.
            for (const NyWindowMessage& message :
                TranslateHostKey(key, NyGUIThread::Global().GetInputModifiers()))
                isHandled |= editor->HandleKey(message);
            return isHandled;
        });
    };
    // A key without an answer in time counts as not taken, though its job may still run.
    return Call("ProcessVSTKeyDown", pass, KeyTimeout) && *isTaken;
}

void EditorBridge::Destroy()
{
    // Guarded by itself, so that a failing Detach can't keep the editor from being destroyed.
    GuardEntrance("NyAudioPlugin::DestroyEditor", [this] { Detach(); });
    editor.reset();
}
