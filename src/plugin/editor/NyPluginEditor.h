#pragma once

#include "core/NyObject.h"
#include "platform/window/NyDisplay.h"
#include "platform/window/NyWindowMessage.h"

class NyAudioPlugin;
class NyDesktop;

// In pixels.
struct NyEditorSize {
    int width = 0;
    int height = 0;

    bool operator==(const NyEditorSize&) const = default;
};

// All that a plug-in knows of its editor. It is made, called and destroyed on the GUI thread, without any
// lock of the plug-in, and lives from the host's first question until just before the plug-in goes. No call
// may wait for the user: the host is waiting. Any may throw.
//
// The editor for its part tells the plug-in of every new size (ChangeEditorSize), and that it is closed when
// its window was hidden without a Detach (SetEditorOpen).
class NyPluginEditor {
public:
    virtual ~NyPluginEditor() = default;

    // Shows it inside the host's window. False when that cannot be done.
    virtual bool Attach(std::uintptr_t hostWindow) = 0;
    // Hides it with all that it owns, and destroys no control: handlers may be on the stack.
    virtual void Detach() = 0;

    virtual NyEditorSize GetSize() const = 0;
    virtual NyEditorSize GetMinimalSize() const = 0;
    // The size of the host's window, for NySystemWindow::SuggestSize.
    virtual void SuggestSize(NyEditorSize size) = 0;

    // A KeyDown, KeyUp or Character that came by way of the host; it has no position. True when taken.
    virtual bool HandleKey(const NyWindowMessage& key) = 0;
};

// How the editors of a library are made. Both makers run on the GUI thread, and throw when they fail; they
// are called again when a host asks again.
struct NyEditorFactory {
    // What all editors share, before the first one. It is destroyed after the last.
    std::unique_ptr<NyObject> (*createWindows)(NyDesktop& desktop);
    // With its contents and its first size, not shown.
    std::unique_ptr<NyPluginEditor> (*createEditor)(NyAudioPlugin& plugin);
    // For hosts that cannot wait until it is built.
    NyEditorSize defaultSize;
    std::unique_ptr<NyDisplay> (*connect)() = ConnectToXServer;
    // What shows warnings. It is made before the windows, and stays when they fail.
    std::unique_ptr<NyObject> (*createWarningBoxes)(NyDesktop& desktop) = nullptr;
};
