/*
 * Turns pointer, wheel, key and character events into caret moves, selections and changes of an
 * edit's text. A key press is offered first to the moving keys, then with Ctrl to the shortcuts,
 * then, unless the edit is read only, to the changing keys, and last to the base class. Letters
 * and digits change nothing as keys: they are just claimed, and their text arrives with the
 * character event. Caret moves meet in MoveCursor, which keeps caret, selection and scrolling in
 * step, while erasing goes through ReplaceForUser.
 */
#include "controls/edits/NyEdit.h"
#include "controls/menus/NyMenu.h"
#include "controls/scrolling/NyScrollBar.h"
#include "core/NyException.h"
#include "core/text/ASCII.h"
#include "core/text/UTF8.h"

// What the pointer and the keys do to an edit.

namespace {

constexpr char Purpose[] = "Edit control provides standard way to specify any kind of text string. "
                           "It can have limited length or limited set of allowed characters. ";
constexpr char SelectHelp[] = "<control>Shift+arrows/home/end</control> modifies selection.";
constexpr char CopyHelp[] = "<control>Ctrl+C</control> copies selected text to clipboard.";
constexpr char PasteHelp[] = "<control>Ctrl+V</control> pastes text from clipboard replacing selected text "
                             "or inserting it into current cursor position.";
constexpr char SelectAllHelp[] = "<control>Ctrl+A</control> selects the whole text.";
constexpr char TabHelp[] =
    "<control>Ctrl+Tab</control> inserts a tabulator character. "
    "This combination is provided because tab key alone moves keyboard focus to the next control.";

bool IsWordCharacter(char16_t character)
{
    const char16_t folded = FoldChar(character);
    return IsLetter(folded) || IsDigit(folded);
}

// Ctrl+S, or its character, saves the session of the host. Of other letters it hears nothing: with Ctrl+X or
// Ctrl+Z it would cut or undo something of its own.
bool IsForHost(const NySystemEvent& event)
{
    // 83 - 64 = 19, the control character that Ctrl+S yields in ASCII, so the combination is known
    // both as a key and as a character.
    constexpr char16_t CharacterOfCtrlS = 'S' - '@';
    // Held pointer buttons are masked out and do not matter, but a further modifier does:
    // Ctrl+Shift+S is not for the host.
    return (event.modifiers & ~NyModifier::AnyButton) == NyModifier::Ctrl
        && (event.keyCode == 'S' || event.character == CharacterOfCtrlS);
}

// A key whose character will come as an event of its own. It is taken so that no shortcut hears it too.
bool IsTypingKey(const NySystemEvent& event)
{
    const int key = event.keyCode;
    return key == NyKey::Space || (key >= 'A' && key <= 'Z' && !IsForHost(event))
        || (key >= '0' && key <= '9');
}

// The direction serves twice, as the step and as the way out of a character of two halves. With
// halves at 3 and 4, going right from 3 reaches 4 and gives way to 5, and going left from 5 ends
// at 3. At either end of the text the position stays.
int GetNeighbor(const NyString& text, int position, int direction)
{
    return ClampPosition(text, position + direction, direction);
}

} // namespace

void NyEdit::GetHelpText(NyXmlItem& description) const
{
    NyControl::GetHelpText(description);
    DescribeUsage(description, "Edit", Purpose, {SelectHelp, CopyHelp, PasteHelp, SelectAllHelp, TabHelp});
}

void NyEdit::MoveCursor(int position, bool extendsSelection)
{
    // This must come before the caret moves: a Shift move from 4 to 7 has to start its selection
    // at 4. A selection that exists is left alone here, to be stretched or cleared below.
    if (!HasSelection())
        ClearSelection(); // a new one starts at the caret
    SetCursorPos(position);
    if (extendsSelection)
        ExtendSelectionToCursor();
    else
        ClearSelection();
    // Last, because it scrolls to where the caret is now.
    EnsureCursorVisible();
}

bool NyEdit::OnButtonDown(const NySystemEvent& event)
{
    if (event.button == NyMouseButton::Left)
        MoveCursor(PositionFromPoint(ToLocal(event.position)), event.Holds(NyModifier::Shift));
    // The right button is claimed too, though its menu opens only on release.
    return event.button != NyMouseButton::Middle;
}

bool NyEdit::OnButtonUp(const NySystemEvent& event)
{
    if (event.button != NyMouseButton::Right)
        return false;
    ShowContextMenu();
    return true;
}

bool NyEdit::OnDoubleClick(const NySystemEvent& event)
{
    if (event.button != NyMouseButton::Left || FindChildAt(event.position)) // such as the scroll bar
        return false;
    MoveCursor(PositionFromPoint(ToLocal(event.position)), false);
    // Grows both ways from the caret. With the caret at 5 in "one two" it takes 4 to 7; between
    // two signs it stays empty.
    Selection word{cursor, cursor};
    while (word.start > 0 && IsWordCharacter(text[word.start - 1]))
        --word.start;
    while (word.end < text.Length() && IsWordCharacter(text[word.end]))
        ++word.end;
    SetSelectionRange(word.start, word.end);
    return true;
}

// A drag that stays at the caret's position is still claimed but changes nothing.
bool NyEdit::OnPointerMove(const NySystemEvent& event)
{
    if (!IsButtonDown(NyMouseButton::Left))
        return false;
    // A hand that trembles after a double click keeps its word.
    if (const int position = PositionFromPoint(ToLocal(event.position)); position != cursor)
        MoveCursor(position, true);
    return true;
}

bool NyEdit::OnWheel(const NySystemEvent& event)
{
    return settings.multiLine && verticalBar.OnWheel(event);
}

bool NyEdit::OnKeyDown(const NySystemEvent& event)
{
    // The moving keys come first and do not ask for Ctrl, so Ctrl+Left moves like Left. Shortcuts
    // must precede the changing keys, which would claim A, C and V as mere typing.
    if (HandleMovingKey(event) || (event.Holds(NyModifier::Ctrl) && HandleShortcut(event.keyCode)))
        return true;
    // A read-only edit skips the changing keys, so typing and erasing keys go on to the base
    // class.
    return (!readOnly && HandleChangingKey(event)) || NyControl::OnKeyDown(event);
}

bool NyEdit::HandleMovingKey(const NySystemEvent& event)
{
    const bool extends = event.Holds(NyModifier::Shift);
    // Without Shift, an arrow leaves a selection at its edge instead of stepping. With 3 to 8
    // selected, Left goes to 3 and Right to 8, at whichever end the caret is.
    const bool leavesSelection = !extends && HasSelection();
    switch (event.keyCode) {
    case NyKey::Left:
        MoveCursor(leavesSelection ? GetSelection().start : GetNeighbor(text, cursor, -1), extends);
        return true;
    case NyKey::Right:
        MoveCursor(leavesSelection ? GetSelection().end : GetNeighbor(text, cursor, 1), extends);
        return true;
    case NyKey::Home:
        MoveCursor(lines[GetCursorLine()].start, extends);
        return true;
    case NyKey::End:
        // Without broken lines there is just one empty placeholder, whose last position would be
        // 0, so the length of the text is taken instead.
        MoveCursor(hasLines ? lines.GetLastPosition(GetCursorLine()) : text.Length(), extends);
        return true;
    case NyKey::Up:
        return MoveCursorByLines(-1, extends);
    case NyKey::Down:
        return MoveCursorByLines(1, extends);
    case NyKey::PageUp:
        return MoveCursorByLines(-visibleLines, extends);
    case NyKey::PageDown:
        return MoveCursorByLines(visibleLines, extends);
    default:
        return false;
    }
}

// False for a single line, which leaves such keys to the window.
bool NyEdit::MoveCursorByLines(int distance, bool extendsSelection)
{
    const int target = std::clamp(GetCursorLine() + distance, 0, lines.Count() - 1);
    // The caret keeps its distance in pixels from the start of the line, not its count of
    // characters. On the first line, Up finds no other target and leaves caret and selection as
    // they are.
    if (target != GetCursorLine())
        MoveCursor(FindPositionInLine(target, MeasureCursorInLine()), extendsSelection);
    return settings.multiLine;
}

// A refused shortcut, such as Ctrl+C with the clipboard disabled, goes on in OnKeyDown, where a
// writable edit still claims it as a typing key.
bool NyEdit::HandleShortcut(int key)
{
    if (key == 'A')
        SelectAll();
    else if (key == 'C' && settings.clipboardEnabled)
        Copy();
    else if (key == 'V' && settings.clipboardEnabled && !readOnly)
        Paste();
    else
        return false;
    return true;
}

bool NyEdit::HandleChangingKey(const NySystemEvent& event)
{
    // A selection is erased in place of the neighbor. GetNeighbor makes a character of two halves
    // go as a whole, and at position 0 Backspace gets the empty range 0 to 0.
    const auto erase = [this](Selection withoutSelection) {
        ReplaceForUser(HasSelection() ? GetSelection() : withoutSelection, {});
    };
    switch (event.keyCode) {
    case NyKey::Backspace:
        erase({GetNeighbor(text, cursor, -1), cursor});
        return true;
    case NyKey::Delete:
        erase({cursor, GetNeighbor(text, cursor, 1)});
        return true;
    case NyKey::Tab:
        if (event.Holds(NyModifier::Ctrl))
            InsertChar(u'\t');
        return event.Holds(NyModifier::Ctrl);
    case NyKey::Enter:
        // A single line inserts nothing. The answer of the event decides whether the key counts as
        // taken.
        if (!settings.multiLine)
            return EnterEvent.Post(this);
        InsertChar(u'\n');
        return true;
    default:
        return IsTypingKey(event);
    }
}

bool NyEdit::OnKeyUp(const NySystemEvent& event)
{
    const int key = event.keyCode;
    // Matches the presses that HandleChangingKey takes, with Home and End added. Enter in a single
    // line is claimed only if somebody listens to it.
    const bool isOwnKey = IsTypingKey(event) || key == NyKey::Backspace || key == NyKey::Delete
        || key == NyKey::Home || key == NyKey::End
        || (key == NyKey::Enter && (settings.multiLine || EnterEvent.IsConnected()));
    return (isOwnKey && !readOnly) || NyControl::OnKeyUp(event); // which takes the arrows
}

// A character of two halves comes as two events. The first is taken only when there is room for both.
bool NyEdit::HasRoomFor(char16_t character) const
{
    // The second half looks for its partner instead of counting. If the first was refused for lack
    // of room, the second finds none before the caret and is refused as well.
    if (IsLowSurrogate(character))
        return cursor > 0 && IsHighSurrogate(text[cursor - 1]);
    // Typing replaces the selection, so its length counts as free. With a limit of 10, a full text
    // and 3 characters selected, 7 are left and there is room for 3.
    const int lengthLeft = text.Length() - GetSelection().Length();
    return settings.maxLength - lengthLeft >= (IsHighSurrogate(character) ? 2 : 1);
}

bool NyEdit::OnCharacter(const NySystemEvent& event)
{
    if (IsForHost(event))
        return false;
    // Refused characters are claimed all the same, so they do not travel on. Those below the
    // blank, such as the ones of Enter and Tab, were already dealt with as keys.
    if (readOnly || event.character < u' ' || !HasRoomFor(event.character))
        return true;
    // The filter may drop the character or hand back another one, so its result is inserted and
    // not the character of the event.
    if (const NyString typed = FilterInput(NyString::FromChar(event.character)); !typed.IsEmpty())
        InsertChar(typed[0]);
    return true;
}

void NyEdit::ShowContextMenu()
{
    auto menu = std::make_unique<NyMenu>();
    const auto add = [&](const NyString& name, NyStdIcon icon, Command command, bool isEnabled) {
        menu->AddItem(Translate(name), icon, static_cast<int>(command)).enabled = isEnabled;
    };
    add("Copy", NyStdIcon::ClipboardCopy, Command::Copy, MayCopy());
    add("Paste", NyStdIcon::ClipboardPaste, Command::Paste, !readOnly && settings.clipboardEnabled);
    add("Cut", NyStdIcon::Delete, Command::Cut, !readOnly && MayCopy());
    add("Clear", NyStdIcon::Cancel, Command::Clear, !readOnly && !text.IsEmpty());
    // The choice is read once the menu is hidden; closing it without one does nothing. The handler
    // keeps a plain pointer because `menu` gives up its ownership below.
    menu->HiddenEvent.Connect(this, [this, shown = menu.get()] {
        if (shown->GetChosenItem())
            OnContextMenuItem(static_cast<Command>(shown->GetChosenValue()));
    });
    // The edit takes the menu over before it is shown, so it does not end with this method. A
    // previous menu is destroyed here.
    contextMenu = std::move(menu);
    contextMenu->Show(this);
}

void NyEdit::OnContextMenuItem(Command command)
{
    switch (command) {
    case Command::Copy:
        Copy();
        return;
    case Command::Paste:
        return Paste();
    case Command::Cut:
        // The text is erased only after Copy has reported success, so a failed copy loses nothing.
        if (Copy())
            ReplaceForUser(GetSelection(), {});
        return;
    case Command::Clear:
        return ReplaceForUser({0, text.Length()}, {});
    }
}
