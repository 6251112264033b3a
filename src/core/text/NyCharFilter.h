#pragma once

#include <cstdint>

// Decides which characters may go into a text: an edit asks it about each character typed or pasted.
// Filters judge single characters, and only ASCII passes the restricting ones.
namespace NyCharFilter {

// The kinds of keys that a keyboard on the screen needs for a filter.
enum Classes : std::uint8_t { Letters = 1, Digits = 2, Signs = 4, HexLetters = 8, Others = 16 };

class Interface {
public:
    virtual bool Accepts(char16_t character) const = 0;
    virtual std::uint8_t GetClassSet() const = 0;

protected:
    ~Interface() = default;
};

extern const Interface& AllFilter;
extern const Interface& LettersFilter;
extern const Interface& AlphaFilter;       // letters, digits, blank, '-' and '.'
extern const Interface& AlphaStrictFilter; // letters and digits
extern const Interface& IntegerHexaFilter;
extern const Interface& IntegerFilter; // digits and '-'
extern const Interface& FloatFilter;   // digits, '-' and '.'

} // namespace NyCharFilter
