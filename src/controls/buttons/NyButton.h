#pragma once

#include "gui/content/NyControlContent.h"
#include "values/NyValueBinding.h"

#include <optional>

class NyLayout;

// The buttons of dialogs, each with its text, its icon and its modal value.
enum class NyStandardButton { Ok, Cancel, Close, Yes, No, Process };

// A push button, a switch, or one of a group of switches of which one is on. It posts ClickEvent when the
// pointer is released over it and when Enter is released; a switch posts NotifyEvent before that.
class NyButton : public NyControlContent {
public:
    NyButton(NyControl* parent, const NyString& id, const NyContentHandle& shown = {});
    NyButton(NyControl* parent, const NyString& id, NyStandardButton kind);
    // With a handler for its clicks.
    template <class Target, class Handler>
    NyButton(
        NyControl* parent, const NyString& id, const NyContentHandle& shown, Target* target, Handler handler)
        : NyButton(parent, id, shown)
    {
        ClickEvent.Connect(target, handler);
    }

    bool IsSwitched() const;
    // A button of a group goes on whatever is asked for. One that is on goes off when it is unswitchable.
    void SetSwitched(bool on);
    // Whether it is on then lives in that variable. Given a plain bool, the button keeps it itself.
    void BindSwitchedValue(NyValueBinding<bool> flag);
    // The buttons of a group share a variable. Each is on while that holds its switched value.
    void BindGroupValue(std::optional<NyValueBinding<int>> variable);
    void SetSwitchedValue(int value);
    void SetUnswitchedValue(int value);
    // Shown in place of the content while the button is on.
    void SetSwitchedContent(const NyContentHandle& shown);
    void ClearSwitchedContent();

    // Enter clicks it from anywhere in the window, unless the control with the focus takes that key.
    void SetDefault();
    void SetShowBackground(bool show);

    NyContentHandle GetContent() const override;
    std::uint8_t GetStateFlags() const override;
    void DrawBackground(NyDrawer& drawer) override;
    NyStdCursor GetCursorAt(NyPoint) override { return NyStdCursor::Link; }
    void LoadFromXml(const NyXmlItem& element) override;
    bool SaveState(NyXmlItem& element) const override;
    void LoadState(const NyXmlItem& element) override;

    bool switchable = false;                      // a click switches it
    bool unswitchable = false;                    // in a group: a click also switches it off
    NyModalValue modalValue = NyModalValue::None; // any other: a click ends the modal window with it

protected:
    virtual void OnClicked(NyPoint point);
    // The pointer and Enter have each begun or ceased to hold the button.
    virtual void OnPress(NyPoint) { }
    virtual void OnRelease(NyPoint point);
    virtual void OnKeyPress(NyPoint) { }
    virtual void OnKeyRelease(NyPoint point) { OnClicked(point); }
    bool IsHeld() const { return heldByPointer || heldByKey; }
    bool IsHeldTwice() const { return heldByPointer && heldByKey; }
    void LetGo(); // without a click

    bool OnButtonDown(const NySystemEvent& event) override;
    bool OnButtonUp(const NySystemEvent& event) override;
    bool OnKeyDown(const NySystemEvent& event) override;
    bool OnKeyUp(const NySystemEvent& event) override;
    bool OnRootEvent(const NySystemEvent& event) override;
    void OnCaptureLost() override { LetGo(); }
    void OnFocusLost() override { LetGo(); }
    void OnBecameHidden() override { LetGo(); }
    void OnContentChanged(NyContentHandle& shown) override;

private:
    bool TakeEnter(const NySystemEvent& event);
    static void InvalidateGroups(NyControl& within);

    NyValueBinding<bool> switched;
    std::optional<NyValueBinding<int>> group;
    int switchedValue = 0;
    int unswitchedValue = -1;
    std::optional<NyContentHandle> switchedContent;
    bool heldByPointer = false;
    bool heldByKey = false;
};

// The row of standard buttons at the bottom of a dialog. Its first button is the default one.
struct NyDialogButtonBar {
    static NyDialogButtonBar CreateOkCancel(NyControl& window, bool withCancel = true);
    static NyDialogButtonBar CreateClose(NyControl& window);

    NyLayout* layout = nullptr;
    NyButton* first = nullptr;
    NyButton* second = nullptr;
};

// A button with an icon, a bold title and a description. Both texts are markup.
class NyButtonWithInfo : public NyButton {
public:
    NyButtonWithInfo(NyControl* parent, const NyString& id, const NyString& title,
        const NyString& description, std::optional<NyStdIcon> icon = {});
};
