#pragma once

#include "core/threads/NyRelaxed.h"
#include "plugin/editor/HostKeys.h"
#include "plugin/editor/NyPluginEditor.h"

#include <functional>

// A plug-in's editor as the threads of a host see it, whatever the standard. What they ask becomes a job of
// the GUI thread, for which they wait a limited time and without any lock. Sizes are read from copies.
class EditorBridge {
public:
    explicit EditorBridge(NyAudioPlugin& ofPlugin)
        : plugin(ofPlugin)
    {
    }

    // Before the plug-in gets its host. Without a factory it has no editor, and nothing below may be called.
    void SetFactory(const NyEditorFactory& editors);
    bool IsOffered() const { return factory != nullptr; }

    // For the host. The first two build the editor, if need be, and fail when that does.
    bool Open(std::uintptr_t hostWindow);
    std::optional<NyEditorSize> GetSize();
    void Close();
    // Nothing before the editor is built.
    std::optional<NyEditorSize> GetMinimalSize() const;
    void SetSize(NyEditorSize newSize);
    bool PassKey(const HostKey& key);
    // A size that the editor has taken by itself and the host does not know yet. Each is given once.
    std::optional<NyEditorSize> TakeWantedSize();

    // On the GUI thread.
    void SizeChanged(NyEditorSize newSize);
    void CopyMinimalSize(); // when that may have changed alone
    void Destroy();

private:
    // False when the host's patience ends first.
    bool Call(const char* name, std::function<void()> job, int timeout);
    void Build();
    void Detach();

    NyAudioPlugin& plugin;
    const NyEditorFactory* factory = nullptr;

    // Of the GUI thread.
    std::unique_ptr<NyPluginEditor> editor;
    bool isBuilding = false;
    std::optional<NyEditorSize> suggestedSize;

    std::atomic<bool> isBuilt{false};
    NyRelaxed<bool> isOpen = false; // as the host thinks
    NyRelaxed<NyEditorSize> size;
    NyRelaxed<NyEditorSize> minimalSize;
    std::atomic<NyEditorSize> wantedSize; // empty for none
    std::atomic<NyEditorSize> hostSize;   // what the host has heard or said last; empty before
};
