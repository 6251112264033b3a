#pragma once

#include "gui/NyControl.h"
#include "gui/windows/NyWindowDrag.h"
#include "platform/window/NySystemWindow.h"

// What only the root of a tree of controls carries: the state of its window, and the window of the system
// with its picture. It turns the messages of that window into events. Controls reach it through NyControl.
class NyTopLevel {
public:
    enum class Showing { Plain, Modeless, Modal };

    explicit NyTopLevel(NyControl& rootControl);
    NyTopLevel(const NyTopLevel&) = delete;
    NyTopLevel& operator=(const NyTopLevel&) = delete;
    ~NyTopLevel();

    static NyTopLevel& Of(const NyControl& control) { return control.TopLevel(); }

    void CreateSystemWindow();
    NySystemWindow* GetSystemWindow() const { return system.get(); }
    // False when the system refuses it.
    bool ShowSystemWindow();
    void HideSystemWindow();
    bool IsShown() const { return isShown; }
    bool IsPopup() const { return root.GetControlType() == NyControlType::Menu; }
    // From the system's window, or a key from the host. True when it was taken.
    bool Receive(const NyWindowMessage& message);

    // The system's window follows the place and the size of the root.
    void SendBounds();
    // Inside a host, the root learns its place only by asking.
    void FetchPosition();
    void UpdateShape();
    void SetCapture(bool captures);
    void SetCursor(NyCursor& cursor);
    NyPoint GetPointerPosition() const;

    void Invalidate(const NyRect& rect);
    // Brings the back buffer up to date, and tells which part of it has changed.
    NyRect Render();

    NyWindowOptions options;
    NyStyle* style = nullptr;
    NyBitmap backBuffer;
    bool isPrepared = false;
    NySize styleSize; // that it was made with, in the style's units

    NyWatched<> focused;
    bool showsFocus = false; // keys have moved it last
    NyList<NyWatched<>> hooks;
    NyWindowDrag drag;

    NyControl* owner = nullptr;
    NyList<NyControl*> ownedWindows;
    std::uintptr_t hostWindow = 0;
    Showing showing = Showing::Plain;
    bool showRequested = false; // it comes back with its owner
    NyModalValue modalResult = NyModalValue::None;
    std::optional<NyRect> rectBeforeMaximizing;
    bool stateLoaded = false;
    bool positionRestored = false;
    bool opensMaximized = false; // once it is measured

private:
    bool ReceivePointer(const NyWindowMessage& message, NySystemEvent::Kind kind);
    bool AdmitsPointer(const NySystemEvent& event);
    bool ReceiveKey(const NyWindowMessage& message, NySystemEvent::Kind kind);
    bool ReceiveFiles(const NyWindowMessage& message);
    void GainFocus();
    void LoseFocus(const NyWindowMessage& message);
    void Paint(NyWindowArea area);

    NyControl& root;
    std::unique_ptr<NySystemWindow> system;
    NyList<NyRect> shape;
    bool isShown = false;
    bool hasCapture = false;
};
