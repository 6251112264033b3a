#include "controls/edits/NyEdit.h"

#include "controls/buttons/NyButton.h"
#include "controls/edits/KeyPictures.h"
#include "controls/edits/NyKeyboardControl.h"
#include "controls/messages/NyMessageDialogWindow.h"
#include "controls/scrolling/NyScrollBar.h"
#include "gui/Clipboard.h"
#include "gui/layouts/NyLayoutSide.h"
#include "io/xml/NyAttributeReader.h"

// The text of an edit, its selection and its settings.

namespace {

const NyCharFilter::Interface& ParseFilter(const NyString& name)
{
    if (NyStringUtils::CompareNoCase(name, "int") == 0)
        return NyCharFilter::IntegerFilter;
    return NyStringUtils::CompareNoCase(name, "float") == 0 ? NyCharFilter::FloatFilter
                                                            : NyCharFilter::AllFilter;
}

} // namespace

NyEdit::NyEdit(NyControl* parent, const NyString& id, const NyString& initialText, bool withKeyboardButton)
    : NyControl(parent, id)
    , text(initialText)
    , verticalBar(Add<NyScrollBar>("VScrollBar", NyAxis::Vertical))
    , horizontalBar(Add<NyScrollBar>("HScrollBar", NyAxis::Horizontal))
{
    SetControlType(NyControlType::Edit);
    look.hasStateLook = true;
    placing.ratio.y = 0;
    AddLayout<NyLayoutRight>().Add(verticalBar);
    AddLayout<NyLayoutBottom>().Add(horizontalBar);
    for (NyScrollBar* bar : {&verticalBar, &horizontalBar}) {
        bar->NotifyEvent.Connect(this, &NyEdit::OnScrollBarChanged);
        bar->SetVisible(false);
    }
    ApplyStyleSize();

    if (withKeyboardButton) {
        keyboardButton = &Add<NyButton>("Key", NyContentHandle::FromAlphaMask(&KeyPictures::Get().keyboard));
        keyboardButton->SetControlType(NyControlType::NoBackground);
        keyboardButton->handling.tabStop = false;
        keyboardButton->ClickEvent.Connect(this, &NyEdit::ShowKeyboardWindow);
        AddLayout<NyLayoutRight>().Add(*keyboardButton);
    }
}

NyEdit::~NyEdit() = default;

void NyEdit::LoadFromXml(const NyXmlItem& element)
{
    NyControl::LoadFromXml(element);
    const NyAttributeReader attributes(element);
    SetWrapLines(attributes.GetFlag("wraplines").value_or(settings.wrapLines));
    SetReadOnly(attributes.GetFlag("readonly").value_or(readOnly));
    SetMultiLine(attributes.GetFlag("multiline").value_or(settings.multiLine));
    SetCenterText(attributes.GetFlag("centertext").value_or(settings.centerText));
    SetMaxLength(attributes.GetInteger("maxlength").value_or(settings.maxLength));
    SetText(element.GetAttribute("text", text));
    SetCursorPos(attributes.GetInteger("cursorpos").value_or(cursor));
    if (const NyString* mask = attributes.Find("showchar"); mask && !mask->IsEmpty())
        SetMaskChar((*mask)[0]);
    SetSelectionRange(attributes.GetInteger("selectionstart").value_or(selectionAnchor),
        attributes.GetInteger("selectionend").value_or(selectionEnd));
    if (const NyString* name = attributes.Find("filter"))
        SetFilter(ParseFilter(*name));
}

NyString NyEdit::GetDisplayText() const
{
    if (settings.multiLine || !settings.maskChar)
        return text;
    return NyString().Append(settings.maskChar, text.Length());
}

void NyEdit::SetText(const NyString& newText)
{
    if (newText == text)
        return;
    text = newText;
    SetCursorPos(cursor);
    ClearSelection();
    UpdateTextLayout();
}

// Leaves the caret behind what was inserted.
void NyEdit::Replace(Selection range, const NyString& with)
{
    text.Delete(range.start, range.Length());
    text.Insert(range.start, with);
    cursor = range.start + with.Length();
    ClearSelection();
    if (hasLines)
        lines.BreakChanged(text, GetLineRules(), range.start, range.Length(), with.Length());
    UpdateScrollBars();
    Invalidate();
}

void NyEdit::ReplaceForUser(Selection range, const NyString& with)
{
    Replace(range, with);
    EnsureCursorVisible();
    PostNotify();
}

void NyEdit::InsertChar(char16_t character)
{
    ReplaceForUser(GetSelection(), NyString::FromChar(character));
}

void NyEdit::DeleteSelection()
{
    if (HasSelection())
        Replace(GetSelection(), {});
}

// In a number a comma becomes a point: dropping it would make 65 of "6,5".
NyString NyEdit::FilterInput(NyString input) const
{
    if (settings.filter == &NyCharFilter::FloatFilter)
        input.ReplaceChar(u',', ".");
    input.KeepFiltered(*settings.filter);
    return input;
}

bool NyEdit::MayCopy() const
{
    return HasSelection() && settings.clipboardEnabled && !settings.maskChar;
}

bool NyEdit::Copy()
{
    if (!MayCopy())
        return false;
    try {
        const Selection selection = GetSelection();
        CopyTextToClipboard(text.Mid(selection.start, selection.Length()));
        return true;
    } catch (const NyException& failure) {
        ShowErrorMessage(failure.message, this);
        return false;
    }
}

void NyEdit::Paste()
{
    NyString pasted;
    try {
        pasted = GetClipboardText();
    } catch (const NyException& failure) {
        return ShowErrorMessage(failure.message, this);
    }
    if (!settings.multiLine)
        pasted.BlankControlChars();
    pasted = FilterInput(pasted);

    const Selection selection = GetSelection();
    const int room = settings.maxLength - (text.Length() - selection.Length());
    if (room > 0 || !selection.IsEmpty())
        ReplaceForUser(selection, pasted.Mid(0, ClampPosition(pasted, room)));
}

void NyEdit::SetCursorPos(int position)
{
    position = ClampPosition(text, position);
    if (std::exchange(cursor, position) != position)
        Invalidate();
}

// An empty one lies at the caret.
NyEdit::Selection NyEdit::GetSelection() const
{
    const int anchor = ClampPosition(text, selectionAnchor);
    const int end = ClampPosition(text, selectionEnd);
    if (selectionEnd < 0 || anchor == end)
        return {cursor, cursor};
    return {std::min(anchor, end), std::max(anchor, end)};
}

void NyEdit::SetSelectionRange(int anchor, int end)
{
    const Selection before = GetSelection();
    selectionAnchor = anchor;
    selectionEnd = end;
    if (GetSelection() != before)
        Invalidate();
}

void NyEdit::SelectAll()
{
    SetCursorPos(text.Length());
    SetSelectionRange(0, cursor);
}

void NyEdit::SetMultiLine(bool isOn)
{
    if (std::exchange(settings.multiLine, isOn) == isOn)
        return;
    scroll = {};
    UpdateScrollBars();
    UpdateTextLayout();
}

void NyEdit::SetWrapLines(bool isOn)
{
    if (std::exchange(settings.wrapLines, isOn) == isOn)
        return;
    UpdateScrollBars();
    UpdateTextLayout();
}

void NyEdit::SetCenterText(bool isOn)
{
    settings.centerText = isOn;
    Invalidate();
}

void NyEdit::SetReadOnly(bool isOn)
{
    readOnly = isOn;
    if (keyboardButton)
        keyboardButton->SetVisible(!readOnly);
}

void NyEdit::SetMaxLength(int length)
{
    length = std::max(length, 0);
    if (std::exchange(settings.maxLength, length) != length)
        SetText(text.Mid(0, ClampPosition(text, length)));
}

void NyEdit::SetMaskChar(char16_t character)
{
    settings.maskChar = character;
    Invalidate();
}

void NyEdit::SetHint(const NyString& hint)
{
    settings.hint = hint;
    Invalidate();
}

void NyEdit::CopySettingsTo(NyEdit& target) const
{
    target.SetText(text);
    target.SetFont(GetStdFont());
    target.SetCursorPos(cursor);
    target.SetSelectionRange(selectionAnchor, selectionEnd);
    target.SetMultiLine(settings.multiLine);
    target.SetWrapLines(settings.wrapLines);
    target.settings = settings;
    target.geometry.minClientSize = geometry.minClientSize;
    target.Invalidate();
}

NyKeyboardControl& NyEdit::CreateKeyboard(NyControl& dialog)
{
    auto& keyboard = dialog.Add<NyKeyboardControl>("Keyboard", *settings.filter, settings.multiLine);
    keyboard.edit = this;
    return keyboard;
}

void NyEdit::ShowKeyboardWindow()
{
    if (keyboardWindow)
        keyboardWindow->Hide(); // its text is taken over
    keyboardWindow.reset();
    auto keyboard =
        std::make_unique<NyKeyboardControl>(nullptr, "Keyboard", *settings.filter, settings.multiLine);
    auto& copy = keyboard->Add<NyEdit>("Edit");
    CopySettingsTo(copy);
    copy.saving.enableSaveState = false;
    keyboard->topLayout.Add(copy);
    keyboard->edit = &copy;
    keyboard->bottomLayout.Add(keyboard->Add<NyButton>("Close", NyStandardButton::Close));

    keyboard->CreateWindow(this, Translate("Keyboard"));
    keyboard->SetCaptionType(NyCaptionType::None);
    keyboard->WindowOptions().moveToScreenCenter = false;
    keyboard->WindowOptions().saveWindowPos = false;
    keyboard->PrepareShow();
    const int overhang = (keyboard->geometry.size.x - geometry.size.x) / 2;
    keyboard->MoveWindowInsideWorkArea(GetScreenOrigin() - NyPoint{overhang, 0});
    keyboard->HiddenEvent.Connect(this, [this, &copy] { OnLinkedEditChanged(copy); });
    copy.SetFocus();
    keyboardWindow = std::move(keyboard);
    keyboardWindow->Show();
}

void NyEdit::OnLinkedEditChanged(const NyEdit& linked)
{
    linked.CopySettingsTo(*this);
    EnsureCursorVisible();
    PostNotify();
}

bool NyEdit::SaveState(NyXmlItem& element) const
{
    const bool hasWritten = NyControl::SaveState(element);
    if (settings.maskChar)
        return hasWritten;
    element.SetAttribute("text", text);
    return true;
}

void NyEdit::LoadState(const NyXmlItem& element)
{
    NyControl::LoadState(element);
    SetText(element.GetAttribute("text", text));
    Notify();
}

NyMultiLineEdit::NyMultiLineEdit(
    NyControl* parent, const NyString& id, const NyString& initialText, bool withKeyboardButton)
    : NyEdit(parent, id, initialText, withKeyboardButton)
{
    SetMultiLine(true);
    placing.ratio.y = 100;
}
