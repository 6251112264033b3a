#include "plugin/editor/HostKeys.h"

namespace {

constexpr std::pair<int, int> Keys[] = {
    {VKEY_BACK, NyKey::Backspace},
    {VKEY_TAB, NyKey::Tab},
    {VKEY_RETURN, NyKey::Enter},
    {VKEY_ESCAPE, NyKey::Escape},
    {VKEY_NEXT, NyKey::PageDown},
    {VKEY_END, NyKey::End},
    {VKEY_HOME, NyKey::Home},
    {VKEY_LEFT, NyKey::Left},
    {VKEY_UP, NyKey::Up},
    {VKEY_RIGHT, NyKey::Right},
    {VKEY_DOWN, NyKey::Down},
    {VKEY_PAGEUP, NyKey::PageUp},
    {VKEY_PAGEDOWN, NyKey::PageDown},
    {VKEY_PRINT, NyKey::Print},
    {VKEY_ENTER, NyKey::Enter},
    {VKEY_INSERT, NyKey::Insert},
    {VKEY_DELETE, NyKey::Delete},
    {VKEY_HELP, NyKey::Help},
};

bool IsDigit(char32_t character)
{
    return character >= '0' && character <= '9';
}

char32_t Capital(char32_t character)
{
    return character >= 'a' && character <= 'z' ? character - 'a' + 'A' : character;
}

// As on an American keyboard.
char32_t Shifted(char32_t character)
{
    return IsDigit(character) ? U")!@#$%^&*("[character - '0'] : Capital(character);
}

// What the key types, or 0. Hosts may add a control character to the virtual key, and give keys that they do
// not know, such as AltGr and the keypad, by their numbers in the X server.
char32_t CharacterOf(const HostKey& key)
{
    enum : char32_t { Delete = 0x7F, FirstNumber = 0xFD00, KeypadStar = 0xFFAA, KeypadNine = 0xFFB9 };
    const char32_t given = key.character;
    if (given == 0 && key.virtualKey == VKEY_SPACE)
        return U' ';
    if (given >= KeypadStar && given <= KeypadNine)
        return U'*' + given - KeypadStar;
    return given >= U' ' && given != Delete && given < FirstNumber ? given : 0;
}

int KeyOfCharacter(char32_t character)
{
    const char32_t capital = Capital(character);
    return IsDigit(capital) || (capital >= 'A' && capital <= 'Z') ? static_cast<int>(capital) : NyKey::None;
}

int KeyOfVirtualKey(int virtualKey)
{
    const auto* const found = std::ranges::find(Keys, virtualKey, &std::pair<int, int>::first);
    return found == std::end(Keys) ? NyKey::None : found->second;
}

} // namespace

// Space is a character only, so that none but a text field keeps it from the host's transport. With Ctrl or
// Alt a key is a shortcut and types nothing; AltGr is neither.
std::vector<NyWindowMessage> TranslateHostKey(const HostKey& key, std::uint8_t modifiers)
{
    using enum NyWindowMessage::Kind;
    const bool isShortcut = modifiers & (NyModifier::Ctrl | NyModifier::Alt);
    char32_t character = CharacterOf(key);
    if (modifiers & NyModifier::Shift)
        character = Shifted(character);

    std::vector<NyWindowMessage> messages;
    if (character != 0 && key.isDown && !isShortcut)
        messages.push_back({.kind = Character, .modifiers = modifiers, .character = character});
    if (const int code = character != 0 ? KeyOfCharacter(character) : KeyOfVirtualKey(key.virtualKey))
        messages.push_back({.kind = key.isDown ? KeyDown : KeyUp, .modifiers = modifiers, .key = code});
    return messages;
}
