/*
 * Builds a keyboard of buttons and turns clicks on them into key and character events for a target
 * and an edit. The constructor picks the sections by the classes of the filter, and each button's
 * click handler holds its own character or key code. Clicks go through OnCharacterKey or
 * OnSpecialKey to Send, which completes the event and dispatches it. Controls are placed into the
 * layout their parent got last, so the order of AddLayout and Place matters.
 */
#include "controls/edits/NyKeyboardControl.h"

#include "controls/buttons/NyButton.h"
#include "controls/containers/NySpacer.h"
#include "controls/edits/KeyPictures.h"
#include "controls/edits/NyEdit.h"
#include "core/NyException.h"
#include "core/text/ASCII.h"
#include "gui/NyPanel.h"
#include "gui/layouts/Layouts.h"

namespace {

// Into the last layout of the parent.
template <class Control, class... Arguments>
Control& Place(NyControl& parent, Arguments&&... arguments)
{
    auto& control = parent.Add<Control>(std::forward<Arguments>(arguments)...);
    control.handling.tabStop = false;
    const auto& layouts = parent.GetLayouts();
    // A parent needs a layout before its first child is placed, otherwise the index would be -1.
    layouts[layouts.Count() - 1]->Add(control);
    return control;
}

NyControl& AddRow(NyControl& section, const NyString& id, int leftBorder, int rightBorder)
{
    auto& row = Place<NyContainer>(section, id);
    row.saving.enableSaveState = false;
    // Two layouts on one row: the first keeps the borders free, the second, being last, receives
    // the keys.
    row.AddLayout<NyLayoutOccupyBorder>(leftBorder, 0, rightBorder, 0);
    row.AddLayout<NyLayoutHorizontal>();
    return row;
}

bool EndsSentence(char16_t character)
{
    return character == u'.' || character == u'!' || character == u'?';
}

} // namespace

NyKeyboardControl::NyKeyboardControl(
    NyControl* parent, const NyString& id, const NyCharFilter::Interface& keyFilter, bool multiLine)
    : NyControl(parent, id)
    , topLayout(AddLayout<NyLayoutTop>())
    , bottomLayout(AddLayout<NyLayoutBottom>())
    , filter(keyFilter)
{
    using namespace NyCharFilter;
    SetControlType(NyControlType::Empty);
    handling.tabStop = false;
    // The top and bottom layouts were added by the initializers. This one must follow them, so
    // that the sections land in it.
    AddLayout<NyLayoutHorizontal>();
    const int classes = filter.GetClassSet();
    // Hexadecimal letters bring the full rows as well; AddKeyRow then disables the keys that the
    // filter refuses.
    if (classes & (Letters | HexLetters)) {
        AddCapsSection();
        AddLetters();
        AddSpacer();
    }
    if (classes & Digits) {
        AddKeyRows(AddSection("Numbers", 3), {"789", "456", "123", ".0-"});
        AddSpacer();
    }
    AddSpecialKeys(multiLine);
    // The comparison asks for all three classes. A filter that takes digits and signs but not the
    // others gets no such section.
    if (constexpr int Anything = Digits | Signs | Others; (classes & Anything) == Anything) {
        AddSpacer();
        AddKeyRows(AddSection("SpecChar", 0), {"+-/\\*=", ".,!?:", "`@#$%", "<>()~"});
    }
}

NyControl& NyKeyboardControl::AddSection(const NyString& id, int ratio)
{
    auto& section = Place<NyContainer>(*this, id);
    section.placing.ratio.x = ratio;
    section.AddLayout<NyLayoutVertical>();
    return section;
}

void NyKeyboardControl::AddSpacer()
{
    Place<NySpacer>(*this, "spacer", NySize{8, 8});
}

void NyKeyboardControl::AddCapsSection()
{
    NyControl& section = AddSection("SpecKeys1", 0);
    Place<NyContainer>(section, "Filler");
    const auto add = [&](const NyString& id, const NyString& name, NyValueBinding<int> state) {
        capsGroup.Add(Place<NyCheckBox>(section, id, NyContentHandle::FromString(Translate(name)), state));
    };
    // The first two boxes are bound to a flag each. The third has none and stands for neither
    // being wanted.
    add("AutoCapsLock", " Auto Caps ", &autoCaps);
    add("CapsLock", " Caps Lock ", &capsLock);
    add("NoCapsLock", " Disabled ", {});
}

void NyKeyboardControl::AddLetters()
{
    NyControl& section = AddSection("Letters", 10);
    AddKeyRow(section, "QWERTYUIOP");
    // The left borders grow from row to row, 0, 10, 20 and 30, which staggers the keys as on a
    // real keyboard.
    AddKeyRow(section, "ASDFGHJKL", 10, 10);
    AddKeyRow(section, "ZXCVBNM", 20, 30);
    auto& space = Place<NyButton>(
        AddRow(section, "SpacebarContainer", 30, 40), "Spacebar", NyContentHandle::FromString({}));
    space.ClickEvent.Connect(this, [this] { OnCharacterKey(u' '); });
}

void NyKeyboardControl::AddSpecialKeys(bool multiLine)
{
    NyControl& section = AddSection("SpecKeys2", 0);
    const auto add = [&](const NyString& id, const NyString& name, const NyAlphaMask* picture, int key) {
        const NyContentHandle content = picture
            ? NyContentHandle::FromTextAndImage(Translate(name), picture, NyStdColor::Shape)
            : NyContentHandle::FromString(Translate(name));
        // The key code is captured by value, since the click comes long after `add` has returned.
        Place<NyButton>(section, id, content).ClickEvent.Connect(this, [this, key] { OnSpecialKey(key); });
    };
    add("BackSpace", "Backspace", &KeyPictures::Get().backspace, NyKey::Backspace);
    add("Delete", "Delete", nullptr, NyKey::Delete);
    // Without several lines there is neither a Tab nor an Enter key.
    if (multiLine) {
        add("Tab", "Tab", nullptr, NyKey::Tab);
        add("Enter", "Enter", &KeyPictures::Get().enter, NyKey::Enter);
    }
}

void NyKeyboardControl::AddKeyRows(NyControl& section, std::initializer_list<NyString> rows)
{
    for (const NyString& characters : rows)
        AddKeyRow(section, characters);
}

void NyKeyboardControl::AddKeyRow(
    NyControl& section, const NyString& characters, int leftBorder, int rightBorder)
{
    NyControl& row = AddRow(section, characters, leftBorder, rightBorder);
    for (const char16_t character : characters.ToU16String()) {
        const NyString name = NyString::FromChar(character);
        auto& key = Place<NyButton>(row, name, NyContentHandle::FromString(name));
        key.SetFont(NyStdFont::Large1);
        // A refused key stays in its place but cannot be clicked, so the rows look the same for
        // each filter.
        key.SetEnabled(filter.Accepts(character));
        key.ClickEvent.Connect(this, [this, character] { OnCharacterKey(character); });
    }
}

void NyKeyboardControl::OnCharacterKey(char16_t character)
{
    // The captions are capitals, so a capital goes out as it is and a small letter has to be made.
    Send({.kind = NySystemEvent::Kind::Character,
        .character = WantsCapital() ? character : LowerASCII(character)});
}

void NyKeyboardControl::OnSpecialKey(int key)
{
    const std::uint8_t modifiers = key == NyKey::Tab ? NyModifier::Ctrl : 0; // alone it would move the focus
    // Press and release are sent as a pair, with the same modifiers, so the receiver sees a whole
    // stroke. NyEdit inserts a tabulator only when Ctrl is held.
    Send({.kind = NySystemEvent::Kind::KeyDown, .modifiers = modifiers, .keyCode = key});
    Send({.kind = NySystemEvent::Kind::KeyUp, .modifiers = modifiers, .keyCode = key});
}

bool NyKeyboardControl::WantsCapital() const
{
    // While automatic capitals are on and there is an edit, capsLock is not asked. Without an edit
    // there is no text to judge by, so it decides alone.
    if (!autoCaps || !edit)
        return capsLock;
    const NyString& text = edit->GetText();
    // Looks back from the start of the selection, because typing will replace what is selected.
    // After "Hi. " the blank is skipped and the stop gives a capital; after "Hi, " blank and comma
    // are skipped and the i gives a small letter.
    for (int i = edit->GetSelection().start - 1; i >= 0; --i) {
        if (EndsSentence(text[i]))
            return true;
        if (IsLetter(FoldChar(text[i])) || IsDigit(text[i]))
            return false;
    }
    // Nothing but blanks or signs before the caret, or no text at all, counts as the start of a
    // sentence.
    return true;
}

void NyKeyboardControl::Send(NySystemEvent event)
{
    event.position = GetCursorPosition();
    // Added to the modifiers already set, so Tab keeps its Ctrl and a Shift held on the real
    // keyboard counts too.
    event.modifiers |= GetInputModifiers();
    if (target)
        target->DispatchSystemEvent(event);
    // Tested only after the target has handled the event, which may have changed what `edit`
    // refers to.
    if (edit)
        edit->DispatchSystemEvent(event);
}
