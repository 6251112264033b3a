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

// Space is a character only, so that none but a text field keeps it from the host's transport.
std::vector<NyWindowMessage> TranslateHostKey(const HostKey& key, std::uint8_t modifiers)
{
    using enum NyWindowMessage::Kind;
    char32_t character = key.character == 0 && key.virtualKey == VKEY_SPACE ? U' ' : key.character;
    if (modifiers & NyModifier::Shift)
        character = Shifted(character);

    std::vector<NyWindowMessage> messages;
    if (character != 0 && key.isDown)
        messages.push_back({.kind = Character, .modifiers = modifiers, .character = character});
    if (const int code = character != 0 ? KeyOfCharacter(character) : KeyOfVirtualKey(key.virtualKey))
        messages.push_back({.kind = key.isDown ? KeyDown : KeyUp, .modifiers = modifiers, .key = code});
    return messages;
}
