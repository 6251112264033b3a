/*
 * Translates one key event of a host at a time and compares the resulting window messages, written
 * out as text, with what is expected. Kind, value, order and number of the messages are thus
 * checked at once.
 */
#include "plugin/editor/HostKeys.h"

#include <gtest/gtest.h>

TEST(HostKeysTest, AKeyBecomesItsCharacterAndThenItsCode)
{
    constexpr int Keypad8 = 32;
    constexpr int F1 = 40;
    constexpr char32_t AltGrInServer = 0xFE03;
    constexpr char32_t Keypad8InServer = 0xFFB8;
    const struct {
        HostKey key;
        std::uint8_t modifiers;
        std::string messages;
    } cases[] = {
        {{true, 0, 'a'}, 0, "'a' down 65 "},
        {{false, 0, 'a'}, 0, "up 65 "},
        {{true, 0, 'a'}, NyModifier::Shift, "'A' down 65 "},
        {{true, 0, '3'}, NyModifier::Shift, "'#' "},
        {{true, Keypad8, '8'}, 0, "'8' down 56 "},
        {{true, VKEY_SPACE, 0}, 0, "' ' "},
        {{false, VKEY_SPACE, 0}, 0, ""},
        {{true, VKEY_PAGEUP, 0}, NyModifier::Shift, "down 33 "},
        {{true, F1, 0}, 0, ""},
        {{true, 0, 'c'}, NyModifier::Ctrl, "down 67 "},
        {{true, 0, 'f'}, NyModifier::Alt, "down 70 "},
        {{true, 0, AltGrInServer}, 0, ""},
        {{true, 0, '@'}, 0, "'@' "},
        {{true, 0, Keypad8InServer}, 0, "'8' down 56 "},
        {{true, VKEY_BACK, 8}, 0, "down 8 "},
        {{true, VKEY_RETURN, 13}, 0, "down 13 "},
        {{true, VKEY_ESCAPE, 27}, 0, "down 27 "},
    };
    for (const auto& [key, modifiers, expected] : cases) {
        std::string messages;
        for (const NyWindowMessage& message : TranslateHostKey(key, modifiers)) {
            EXPECT_EQ(message.modifiers, modifiers);
            // Characters appear in quotes, codes as numbers after down or up.
            if (message.kind == NyWindowMessage::Kind::Character)
                messages += {'\'', static_cast<char>(message.character), '\'', ' '};
            else
                messages += (message.kind == NyWindowMessage::Kind::KeyDown ? "down " : "up ")
                    + std::to_string(message.key) + " ";
        }
        EXPECT_EQ(messages, expected);
    }
}
