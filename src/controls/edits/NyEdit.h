#pragma once

#include "controls/edits/NyEditLines.h"
#include "core/text/NyCharFilter.h"
#include "gui/windows/NyOwnedWindow.h"

class NyKeyboardControl;
class NyScrollBar;

// A text field of one line or many. NotifyEvent tells of each change that the user types, cuts or pastes.
//
// A position is the index of the character before which the caret stands.
class NyEdit : public NyControl {
public:
    struct Selection {
        int start = 0;
        int end = 0; // behind its last character

        int Length() const { return end - start; }
        bool IsEmpty() const { return end <= start; }
        bool operator==(const Selection&) const = default;
    };

    // The keyboard button opens a keyboard on the screen.
    explicit NyEdit(NyControl* parent, const NyString& id = {}, const NyString& initialText = {},
        bool withKeyboardButton = false);
    ~NyEdit() override;
    void LoadFromXml(const NyXmlItem& element) override;

    NyEvent<NyOnNotifyParams> EnterEvent; // of a single line; while nobody listens, the window gets the key

    // ---- The text

    const NyString& GetText() const { return text; }
    NyString GetDisplayText() const; // masked
    void SetText(const NyString& newText);
    // As the user would, but past the filter and the limit of the length.
    void InsertChar(char16_t character);
    void DeleteSelection();
    bool Copy(); // false when nothing went to the clipboard
    void Paste();

    // ---- Caret and selection

    int GetCursorPos() const { return cursor; }
    void SetCursorPos(int position);
    int GetCursorLine() const { return lines.FindLineOf(cursor); }
    void EnsureCursorVisible();
    int PositionFromPoint(NyPoint local);

    Selection GetSelection() const;
    bool HasSelection() const { return !GetSelection().IsEmpty(); }
    // The ends may come in any order and lie beyond the text. A negative end selects nothing.
    void SetSelectionRange(int anchor, int end);
    void SelectAll();
    void ExtendSelectionToCursor() { SetSelectionRange(selectionAnchor, cursor); }
    void ClearSelection() { SetSelectionRange(cursor, NoSelection); }

    // ---- Settings

    void SetMultiLine(bool isOn);
    void SetWrapLines(bool isOn);
    void SetCenterText(bool isOn); // the pointer does not move the caret of such an edit
    void SetReadOnly(bool isOn);
    void SetMaxLength(int length); // cuts a text that is longer
    void SetFilter(const NyCharFilter::Interface& newFilter) { settings.filter = &newFilter; }
    // Stands for every character of a single line. Such a text is neither copied nor saved. 0 is none.
    void SetMaskChar(char16_t character);
    void SetHint(const NyString& hint); // is shown while the edit is empty and has no focus
    void SetRequestedLines(int count) { settings.requestedLines = count; }
    void SetClipboardEnabled(bool isOn) { settings.clipboardEnabled = isOn; }
    // With the text, the caret and the selection.
    void CopySettingsTo(NyEdit& target) const;

    // ---- Lines and scrolling

    int GetFirstVisibleLine() const { return scroll.y; }
    // In pixels; of a single line, the first visible character.
    int GetHorizontalScroll() const { return scroll.x; }
    void SetHorizontalScroll(int offset);
    void UpdateTextLayout();
    void UpdateScrollBars();

    // ---- The keyboard on the screen

    // One that types into this edit, for the dialog to place.
    NyKeyboardControl& CreateKeyboard(NyControl& dialog);
    // A window of its own, in which a copy of the text is edited until it closes.
    void ShowKeyboardWindow();

    NySize ComputeContentSize() override;
    NyFill GetFillFlags() const override { return {true, settings.multiLine}; }
    void UpdateGeometry() override;
    void Paint(NyDrawer& drawer) override;
    NyStdCursor GetCursorAt(NyPoint) override { return NyStdCursor::IBeam; }
    void GetHelpText(NyXmlItem& description) const override;
    bool HasBuiltInHelp() const override { return true; }
    bool SaveState(NyXmlItem& element) const override;
    // Sends NotifyEvent.
    void LoadState(const NyXmlItem& element) override;

protected:
    // The room for the text within that for the content.
    virtual NyRect GetTextRect(const NyRect& contentRect) const { return contentRect; }

    bool OnButtonDown(const NySystemEvent& event) override;
    bool OnButtonUp(const NySystemEvent& event) override;
    bool OnDoubleClick(const NySystemEvent& event) override;
    bool OnPointerMove(const NySystemEvent& event) override;
    bool OnWheel(const NySystemEvent& event) override;
    bool OnKeyDown(const NySystemEvent& event) override;
    bool OnKeyUp(const NySystemEvent& event) override;
    bool OnCharacter(const NySystemEvent& event) override;
    void OnFocusGained() override { ShowCaret(); }
    void OnFocusLost() override { HideCaret(); }
    void OnTimer() override;

private:
    static constexpr int NoSelection = -1;
    enum class Command { Copy, Paste, Cut, Clear };

    // The text
    void Replace(Selection range, const NyString& with);
    void ReplaceForUser(Selection range, const NyString& with);
    NyString FilterInput(NyString input) const;
    bool HasRoomFor(char16_t character) const;
    bool MayCopy() const;

    // Input
    void MoveCursor(int position, bool extendsSelection);
    bool MoveCursorByLines(int distance, bool extendsSelection);
    bool HandleMovingKey(const NySystemEvent& event);
    bool HandleChangingKey(const NySystemEvent& event);
    bool HandleShortcut(int key);
    void ShowContextMenu();
    void OnContextMenuItem(Command command);
    void OnLinkedEditChanged(const NyEdit& linked);

    // The view
    NyRect GetTextArea() const { return GetTextRect(geometry.contentRect); }
    NyEditLines::Rules GetLineRules();
    void OnScrollBarChanged();
    void ScrollSingleLine(const NyString& shown);
    int MeasureCursorInLine();
    int FindPositionInLine(int index, int x);
    void PaintLine(
        NyDrawer& drawer, const NyString& shown, NyEditLines::Line line, NyRect row, bool hasCaret);
    void ShowCaret();
    void HideCaret();

    struct Settings {
        bool multiLine = false;
        bool wrapLines = true;
        bool centerText = false;
        bool clipboardEnabled = true;
        int maxLength = std::numeric_limits<int>::max();
        int requestedLines = 1;
        const NyCharFilter::Interface* filter = &NyCharFilter::AllFilter;
        char16_t maskChar = 0;
        NyString hint;
    } settings;
    bool readOnly = false;

    NyString text;
    int cursor = 0;
    int selectionAnchor = 0;
    int selectionEnd = NoSelection;

    NyEditLines lines; // one empty line while the edit is a single one or has no room
    bool hasLines = false;
    NyPoint scroll;
    int visibleLines = 1;
    bool caretShown = false;
    NyRect caretRect; // as it was last painted

    NyScrollBar& verticalBar;
    NyScrollBar& horizontalBar;
    NyControl* keyboardButton = nullptr;
    NyOwnedWindow<NyControl> contextMenu;
    NyOwnedWindow<NyControl> keyboardWindow;
};

// An edit of many lines, which takes the height that it is offered.
class NyMultiLineEdit : public NyEdit {
public:
    explicit NyMultiLineEdit(NyControl* parent, const NyString& id = {}, const NyString& initialText = {},
        bool withKeyboardButton = false);
};
