#pragma once

#include "graphics/NyDrawnControl.h"
#include "gui/NyControlOptions.h"
#include "gui/NySystemEvent.h"

#include <optional>

class NyCaptionButton;
class NyContentHandle;
class NyControlSurface;
class NyStringList;
class NyStyle;
class NyTimer;
class NyTopLevel;
class NyXmlItem;
struct NyCursor;

// Whether the user is told when there is no help.
enum class NyHelpMode { Silent, Explicit };

// Everything that the user sees is a control. Controls form trees, and the root of a tree can be a window.
// These rules hold for all of them; NyStatic is a small one to learn from.
//
// Making.    A constructor takes the parent and an id first, sets the control type and the options, and ends
//            with ApplyStyleSize if it wants the style's size. `panel.Add<NyStatic>("Title", text)` makes
//            one. An id that is saved must be an XML name; an empty one becomes a number.
// Owning.    A parent deletes its children and layouts; deleting one earlier is fine. A root belongs
//            to whoever made it, and may live on the stack. NyWatched points to a control that may go first.
// Threads.   Only the GUI thread touches controls. Others post an event, or use a NyControlInvalidator.
// Changing.  A setter stores, calls Invalidate or Relayout, and tells nobody. When the user changed a value,
//            the control calls Actualise and then PostNotify. Nobody paints outside Paint.
// Events.    They are posted, so a handler may delete the control or its window. Who sends an event or runs
//            a modal window must expect to be gone afterwards, and ask a NyWatched.
// Input.     Override the one function for each kind of input, and return true for what you take. Hand the
//            rest to the base, which moves the focus and closes on Escape. Focus, capture, hover and the
//            click events are looked after before and after. A drag ends in OnButtonUp or in OnCaptureLost.
// Help.      SetHelp says what one control means. A class tells how its kind is used in GetHelpText.
// Saving.    A control with an id comes back as the user left it, text and all, when its window is made
//            anew. Not so without its saving.enableSaveState, or without autoSaveState of the window.
// Timers.    A control has one. It calls OnTimer until it is stopped or the control goes.
//
// Points are in the coordinates of the window, as in events, unless they are called local.
class NyControl : public NyEventTarget {
public:
    explicit NyControl(NyControl* parent, const NyString& id = {});
    ~NyControl() override;
    // Reads the attributes that all controls have, and makes the children that the element describes.
    virtual void LoadFromXml(const NyXmlItem& element);

    // ---- Events

    NyEvent<NyOnNotifyParams> NotifyEvent; // the user has changed something
    NyEvent<NyOnNotifyParams> HiddenEvent; // of a window; sent at once, not posted
    // With the place of the pointer. A click is a release within the content.
    NyEvent<NyOnClickParams> PressEvent, ClickEvent, RightClickEvent, MiddleClickEvent;
    NyEvent<NyOnClickParams> DoubleClickEvent, RightDoubleClickEvent, MiddleDoubleClickEvent;
    NyOnKeyboardShortcut ShortcutEvent; // heard while the focus is within the control
    NyCallback<NyOnNotifyParams> PaintedCallbacks;

    virtual bool PostNotify() { return NotifyEvent.Post(this); }
    virtual bool Notify() { return NotifyEvent.Send(this); }

    // ---- The tree

    template <class Control, class... Arguments>
    Control& Add(Arguments&&... arguments)
    {
        return *new Control(this, std::forward<Arguments>(arguments)...);
    }
    template <class Layout, class... Arguments>
    Layout& AddLayout(Arguments&&... arguments)
    {
        auto made = std::make_unique<Layout>(std::forward<Arguments>(arguments)...);
        return static_cast<Layout&>(AppendLayout(std::move(made)));
    }
    // The child that gets what the layouts leave.
    void SetClientControl(NyControl* child);
    // A control that is shown and enabled together with this one, such as its label.
    void SetLinkedControl(NyControl* control);
    // The next of a ring of controls that collapse together.
    void SetCollapseNext(NyControl* control);
    void ClearLayouts();
    // Those from the index on, and all layouts. True when one of them had the focus.
    bool DeleteChildren(int first = 0);

    NyControl* GetParent() const { return links.parent; }
    NyControl& GetRoot() const { return *links.root; }
    bool IsRoot() const { return !links.parent; }
    const NyList<NyControl*>& GetChildren() const { return links.children; }
    const NyList<std::unique_ptr<NyLayout>>& GetLayouts() const { return links.layouts; }
    NyControl* GetClientControl() const { return links.client; }
    // Whether the other is this control or lies somewhere within it.
    bool Contains(const NyControl* other) const;

    const NyString& GetID() const { return traits.id; }
    void SetID(const NyString& id); // an empty one changes nothing
    // The ids from the root down, each cut to the length and joined with '_'.
    NyString GetPath(int maxIDLength = -1) const;

    // ---- Look and caption

    NyStyle& GetStyle() const;
    // For a window; null is the default style. The style must outlive it.
    void SetStyle(NyStyle* style);
    void UseStyleOf(const NyControl* other);
    // Makes the style forget the control and all within it, as is needed when it was loaded anew.
    void DropStyleData();
    int ScaleX(int styleUnits) const;
    int ScaleY(int styleUnits) const;

    NyControlType GetControlType() const { return traits.type; }
    void SetControlType(NyControlType type);
    NyStdFont GetStdFont() const { return traits.font; }
    void SetFont(NyStdFont font);
    NyFont& GetFont();
    virtual NyColor GetColor(NyStdColor color);
    virtual std::uint8_t GetStateFlags() const; // NyStateFlags

    const NyString& GetCaption() const { return traits.caption; }
    NyCaptionType GetCaptionType() const { return traits.captionType; }
    void SetCaption(const NyString& text, NyCaptionType type);
    void SetCaptionType(NyCaptionType type);
    // Shown in place of the text, until SetCaption.
    void SetCaptionContent(const NyContentHandle& content);
    bool HasCaptionContent() const { return traits.captionContent != nullptr; }
    NyContentHandle GetCaptionContent() const;                                // or the text as one
    std::uint8_t GetCaptionButtons() const { return traits.standardButtons; } // NyCaptionButtons
    void SetCaptionButtons(std::uint8_t buttons);
    NyCaptionButton& AddCaptionButton(std::unique_ptr<NyCaptionButton> button);
    const NyList<std::unique_ptr<NyCaptionButton>>& GetCaptionButtonList() const { return traits.ownButtons; }
    void ClearCaptionButtons();

    // ---- Visible, enabled, collapsed

    void SetVisible(bool visible);
    bool IsSetVisible() const { return status.visible; }
    bool IsVisible() const; // it and its ancestors are set visible, and it has a size
    void SetEnabled(bool enabled);
    bool IsSetEnabled() const { return status.enabled; }
    bool IsEnabled() const; // it is set enabled, and no ancestor disables it
    void SetCollapsed(bool collapsed);
    void ToggleCollapsed() { SetCollapsed(!IsCollapsed()); }
    bool IsCollapsed() const { return status.collapsed; }

    // ---- Size and place

    NySize GetEffectiveSize() const; // the collapsed one while it is collapsed
    NyRect GetLocalRect() const { return RectAt({}, GetEffectiveSize()); }
    NyRect GetContentRect(); // moved while a button is pressed
    const NyRect& GetClientRect() const { return geometry.clientRect; }
    NyPoint GetPosInParent() const;
    NyRect GetRectInParent() const { return RectAt(GetPosInParent(), GetEffectiveSize()); }
    NyPoint GetScreenOrigin() const;
    NyPoint ToLocal(NyPoint point) const { return point - geometry.origin; }
    NyPoint ToWindow(NyPoint local) const { return local + geometry.origin; }

    void SetSize(NySize newSize);
    void ApplyStyleSize();
    // Lays the control out again, at once, with the sizes that were measured. Nothing before it is shown.
    void Relayout();
    // For a window: measures everything again before that.
    void InvalidateMinimalSize();

    // Measuring goes up the tree, arranging goes down.
    virtual NySize ComputeContentSize() { return {}; }
    virtual NySize ComputeLayoutContentSize() { return ComputeContentSize(); }
    // For a plastic control: the extent of its content in the other axis. The second includes the borders.
    virtual int ComputePlasticSize(NyAxis given, int extent);
    int ComputePlasticControlSize(NyAxis given, int extent);
    virtual NyFill GetFillFlags() const;
    void ApplyStyleSizes();
    void ComputeMinimalSize();            // of all within it too
    virtual void ComputeOwnMinimalSize(); // from the sizes that its parts have now
    void AdaptSizes();
    NySize FitPlasticAspect(NySize atLeast);
    void PlaceInRectangle(const NyRect& rectInParent);
    void UpdateAbsolutePosition();
    virtual void UpdateGeometry();
    void UpdateGeometryAll();

    // ---- Painting

    // These ask for a painting, which comes later and once for all.
    void Invalidate();
    void InvalidateRect(const NyRect& localRect);
    void Repaint(); // and paints before it returns
    // Shows what has changed in the data behind the control.
    virtual void Actualise() { Invalidate(); }
    void ActualiseAndRelayout();
    virtual void DrawBackground(NyDrawer& drawer);
    virtual void Paint(NyDrawer&) { }
    NyDrawer CreateDrawer();   // to measure with
    NyDrawnControl& AsDrawn(); // to bind another drawer to

    // ---- Input

    // Takes an event to where it belongs, from this control down. True when somebody took it.
    bool DispatchSystemEvent(const NySystemEvent& event);
    bool ForwardSystemEventTo(NyControl& target, NySystemEvent event) const; // also into another window
    bool DispatchDropFiles(const NyStringList& paths);
    // From now on OnRootEvent hears what nobody in the window takes.
    void AddRootEventHook();

    bool HitTest(NyPoint point) const;
    bool IsDragArea(NyPoint local) const;
    NyControl* FindChildAt(NyPoint point) const;
    NyControl& FindDeepestChildAt(NyPoint point);

    bool CanFocus() const;
    void SetFocus();
    void FocusNext();
    void FocusPrevious();
    bool IsFocused() const { return GetFocusedControl() == this; }
    bool IsFocusedByKeys() const; // and not by the pointer, which shows by itself where it is
    bool ContainsFocus() const { return Contains(GetFocusedControl()); }
    NyControl* GetFocusedControl() const; // of the window
    // Scrolls to a control within this one.
    virtual void BringIntoView(const NyControl&) { }

    // A press captures the pointer until the release.
    void Capture();
    void ReleaseCapture();
    bool HasCapture() const;
    bool IsMouseInside() const { return status.mouseInside; }
    // It went down on this control and is still held.
    bool IsButtonDown(NyMouseButton button) const { return status.buttonsDown & static_cast<int>(button); }

    NyPoint GetCursorPosition() const;
    NyPoint GetLocalCursorPosition() const { return ToLocal(GetCursorPosition()); }
    static NyPoint GetScreenCursorPosition();
    bool SetCursorPosition(NyPoint local); // false where the pointer cannot be moved
    virtual NyStdCursor GetCursorAt(NyPoint local);
    virtual NyCursor* GetCustomCursorAt(NyPoint) { return nullptr; } // comes before the standard one
    void SetCursorAt(NyPoint local);
    void UpdateCursor();

    void StartTimer(int milliseconds); // anew, when it runs
    void StopTimer();
    bool IsTimerRunning() const { return status.timerRunning; }

    // ---- Help

    const NyString& GetHelp() const { return traits.help; }
    void SetHelp(const NyString& markup) { traits.help = markup; }
    // Fills the description. An override calls its base and then DescribeUsage.
    virtual void GetHelpText(NyXmlItem& description) const;
    virtual bool HasBuiltInHelp() const { return false; }
    virtual void ShowHelp(NyHelpMode mode, NyControl& target);
    // What the help button of a caption does. With Ctrl, Alt and Shift it makes a manual and a screenshot.
    void OnHelpButtonClick();
    void OnHelpButtonRightClick();

    // ---- Saved state

    // True when something was written that is worth keeping. An override calls its base.
    virtual bool SaveState(NyXmlItem& element) const;
    // Tells nobody of what it changes.
    virtual void LoadState(const NyXmlItem& element);
    // For an override whose children must come back one after the other.
    void LoadStateWithout(NyControl& child, const NyXmlItem& element);
    // A window does this by itself when it is hidden, and before it is first shown. False when it failed.
    bool SaveStateFile() const;
    bool LoadStateFile();
    NyString GetStateFilePath() const; // empty when the id can name no file

    // ---- The window. Each of these acts on the root, whichever of its controls is asked.

    // Makes a window of a root. The size is in the style's units. Of the type Menu it becomes a popup.
    void CreateWindow(NyControl* owner, const NyString& caption = {},
        NyCaptionType captionType = NyCaptionType::None, NyPoint screenPosition = {},
        NySize styleSize = {1, 1});
    NyWindowOptions& WindowOptions() const;
    // An owned window stays above its owner and is hidden with it.
    void SetOwner(NyControl* owner);
    NyControl* GetOwner() const;
    // It will be shown inside this window of the host; 0 sets it free. One that is shown is hidden first.
    void SetParentWindow(std::uintptr_t hostWindow);
    bool IsEmbedded() const;
    // The size that the host gives it. It is taken a moment later, and OnWindowResized does not hear of it.
    void SuggestWindowSize(NySize hostSize);

    static constexpr std::nullopt_t KeepOwner = std::nullopt;
    // Returns when the window has ended. Cancel also when it cannot be shown, or the editor goes.
    virtual NyModalValue ShowModal(std::optional<NyControl*> owner = KeepOwner);
    // The whole window; a single control has SetVisible. Like a dialog, it keeps the input from its owner,
    // but this returns at once.
    virtual void Show(std::optional<NyControl*> owner = KeepOwner);
    void ShowModeless(); // and paints it
    bool ShowWindow();   // its owner keeps the input; false when there is no display
    void PrepareShow();  // measures and lays out; showing does it by itself
    bool IsWindowPrepared() const;
    bool IsWindowVisible() const;
    bool IsShownWithOwner() const; // by Show or ShowModal

    void EndModal(NyModalValue result);
    NyModalValue GetModalResult() const;
    void SetModalResult(NyModalValue result); // ends a modal run, and no other showing
    void RequestClose();                      // when QueryClose agrees
    virtual bool QueryClose();
    void Close(); // the whole window
    // The whole window; a single control has SetVisible. ~NyControl does this too, but the members of a
    // derived class are gone by then. A window whose controls are bound to such members calls it in its own
    // destructor.
    void Hide();
    void HideWindow(); // without HiddenEvent; it comes back when its owner is shown

    void ActivateWindow(); // or the dialog that stands before it
    bool IsWindowActive() const;
    NyControl* FindShownOwnedWindow() const;
    NyControl* FindActivationTarget() const;
    bool HasShownOwnedWindow() const { return FindActivationTarget() != nullptr; }

    void SetWindowPosition(NyPoint screenPosition);
    void SetWindowRect(const NyRect& screenRect);
    void MoveWindowInsideWorkArea(NyPoint screenPosition);
    void CenterOnScreen();
    NyRect GetWindowWorkArea() const;
    bool IsMovable() const;
    bool IsDragging() const;        // the user is moving or resizing it
    NySize GetMaxTrackSize() const; // the largest that the user can make it
    void Maximize();
    bool CanMaximize() const; // it can grow both ways
    void Restore();
    void ToggleMaximize() { IsMaximized() ? Restore() : Maximize(); }
    bool IsMaximized() const;
    void Minimize();
    bool CanMinimize() const;
    bool IsMinimized() const;

    void UpdateWindowNow();
    // For long work: lets waiting input and painting happen. False: give the work up.
    static bool ProcessMessages();

    // ---- Plain data

    NyControlGeometry geometry;
    NyControlPlacing placing;
    NyControlSizing sizing;
    NyControlHandling handling;
    NyControlLook look;
    NyControlHelping helping;
    NyControlSaving saving;
    std::unique_ptr<NyObject> styleData; // whatever the style keeps for the control

protected:
    // ---- What a control hears

    // Sees input before the child does that it is meant for. True keeps it from both.
    virtual bool PreprocessSystemEvent(NyControl* child, const NySystemEvent& event);
    // Calls one of the functions below. Override it only to treat many kinds alike.
    virtual bool ProcessSystemEvent(const NySystemEvent& event);

    virtual bool OnButtonDown(const NySystemEvent&) { return false; }
    virtual bool OnButtonUp(const NySystemEvent&) { return false; } // only after its own press
    // Also of one on a child that did not take it. When nobody does, it comes back as a press.
    virtual bool OnDoubleClick(const NySystemEvent&) { return false; }
    virtual bool OnPointerMove(const NySystemEvent&) { return false; }
    virtual bool OnWheel(const NySystemEvent&) { return false; }
    virtual bool OnKeyDown(const NySystemEvent& event);
    virtual bool OnKeyUp(const NySystemEvent& event);
    virtual bool OnCharacter(const NySystemEvent&) { return false; }
    virtual bool OnDropFiles(const NyStringList& paths);
    virtual void OnMouseEnter() { }
    virtual void OnMouseLeave() { }
    virtual void OnCaptureLost() { } // no release will come; OnMouseLeave follows
    virtual void OnFocusGained() { }
    virtual void OnFocusLost() { }
    virtual void OnCollapse() { }     // or expansion, before the new layout
    virtual void OnBecameHidden() { } // also with an ancestor or the window
    virtual void OnMenuClosed(const NySystemEvent&) { }
    virtual void OnTimer() { Repaint(); }
    // See AddRootEventHook.
    virtual bool OnRootEvent(const NySystemEvent& event) { return IsRoot() && BeginWindowDrag(event); }

    // Takes room for something that the style draws beside the content, such as a check mark.
    virtual void AddDecorationSize(NyRect& /*contentRect*/, NyRect& /*clientRect*/) { }
    // The name of a kind of control, what it is for, and one line for each way to use it. All is translated.
    static void DescribeUsage(NyXmlItem& description, const NyString& name, const NyString& purpose,
        std::initializer_list<NyString> lines);

    // ---- What only a window hears

    virtual void OnWindowDeactivated(const NySystemEvent& event);
    virtual void OnWindowResized(NySize /*oldSize*/, NySize /*newSize*/) { } // by SetSize
    virtual void OnSystemResize(NySize newSize);
    virtual void OnHide() { HiddenEvent.Send(this); }
    virtual bool BeginWindowDrag(const NySystemEvent& event); // true when it begins a move or a resize
    virtual NyEdges HitTestResizeBorder(NyPoint point) const;
    virtual void BeginResize(NyPoint point, NyEdges edges);
    virtual void BeginMove(NyPoint point);

private:
    friend class NyControlSurface;
    friend class NyInputRouter;
    friend class NyInvalidationSuspender;
    friend class NyTopLevel;
    friend class NyWindowSystem;
    template <class Control>
    friend class NyWatched;

    NyTopLevel& TopLevel() const;
    NyLayout& AppendLayout(std::unique_ptr<NyLayout> made);
    void Unlink();
    void NotifyHidden();
    void ClearCapturePath();
    void UpdateHelpButton();
    void ArrangeChildren();

    struct Links {
        NyControl* parent = nullptr;
        NyControl* root = nullptr;
        NyList<NyControl*> children;
        NyList<std::unique_ptr<NyLayout>> layouts;
        NyControl* client = nullptr;
        NyControl* hoverChild = nullptr;
        NyControl* captureChild = nullptr; // on the way to the control that has captured the pointer
        std::weak_ptr<NyControl> linked;
        std::weak_ptr<NyControl> collapseNext;
        std::shared_ptr<NyControl> self; // owns nothing: it tells watchers that the control is there
    } links;

    struct Traits {
        NyString id;
        bool idIsGiven = false;
        NyControlType type = NyControlType::Control;
        NyStdFont font = NyStdFont::Normal;
        NyString help;
        NyString caption;
        NyCaptionType captionType = NyCaptionType::None;
        std::unique_ptr<NyContentHandle> captionContent;
        std::uint8_t standardButtons = NyCaptionButtons::Standard;
        NyList<std::unique_ptr<NyCaptionButton>> ownButtons;
    } traits;

    struct Status {
        bool visible = true;
        bool enabled = true;
        bool collapsed = false;
        bool mouseInside = false;
        int buttonsDown = 0; // NyModifier
        bool timerRunning = false;
        bool knownToStyle = false;
    } status;

    std::unique_ptr<NyControlSurface> surface;
    std::unique_ptr<NyTimer> ownTimer;
    std::unique_ptr<NyTopLevel> topLevel; // of a root
};

// A pointer to a control that becomes null when the control goes.
template <class Control = NyControl>
class NyWatched {
public:
    NyWatched() = default;
    NyWatched(Control* control)
    {
        if (control)
            watched = static_cast<const NyControl*>(control)->links.self;
    }

    Control* Get() const { return static_cast<Control*>(watched.lock().get()); }
    Control* operator->() const { return Get(); }
    explicit operator bool() const { return !watched.expired(); }

private:
    std::weak_ptr<NyControl> watched;
};

// For walking over controls whose handlers may change the list, or delete them.
inline NyList<NyWatched<>> WatchAll(const NyList<NyControl*>& controls)
{
    NyList<NyWatched<>> watched;
    for (NyControl* control : controls)
        watched.Append(control);
    return watched;
}

// Until the end of its block, the window of the control neither lays out nor repaints. Whoever makes many
// changes that way calls Relayout afterwards.
class NyInvalidationSuspender {
public:
    explicit NyInvalidationSuspender(const NyControl& control);
    NyInvalidationSuspender(const NyInvalidationSuspender&) = delete;
    NyInvalidationSuspender& operator=(const NyInvalidationSuspender&) = delete;
    ~NyInvalidationSuspender();

private:
    NyWatched<> root;
    bool wasPrepared;
};
