/*
 * Builds constant filter objects, each a test function paired with a set of key classes, and
 * publishes them as references to the abstract interface. The objects are constexpr and the
 * references bind to them before any code runs, so static initialisers in other files can use
 * them. Callers see just the interface, which leaves the concrete class private here.
 */
#include "core/text/NyCharFilter.h"

#include "core/text/ASCII.h"

namespace NyCharFilter {
namespace {

    class Filter final : public Interface {
    public:
        constexpr Filter(bool (*test)(char16_t), std::uint8_t classes)
            : accepts(test)
            , classSet(classes)
        {
        }
        bool Accepts(char16_t character) const override { return accepts(character); }
        std::uint8_t GetClassSet() const override { return classSet; }

    private:
        // A plain function pointer, so a lambda given as the test must not capture anything.
        bool (*accepts)(char16_t);
        std::uint8_t classSet;
    };

    constexpr Filter all([](char16_t) { return true; }, Letters | Digits | Signs | Others);
    constexpr Filter letters(IsLetter, Letters);
    constexpr Filter alpha(
        [](char16_t c) { return IsLetter(c) || IsDigit(c) || c == u' ' || c == u'-' || c == u'.'; },
        Letters | Digits | Signs);
    constexpr Filter alphaStrict([](char16_t c) { return IsLetter(c) || IsDigit(c); }, Letters | Digits);
    // LowerASCII folds the character first, so 'A' to 'F' pass like 'a' to 'f'. A minus sign does
    // not pass.
    constexpr Filter integerHexa(
        [](char16_t c) { return IsDigit(c) || (LowerASCII(c) >= u'a' && LowerASCII(c) <= u'f'); },
        Digits | HexLetters);
    constexpr Filter integer([](char16_t c) { return IsDigit(c) || c == u'-'; }, Digits);
    constexpr Filter floating(
        [](char16_t c) { return IsDigit(c) || c == u'-' || c == u'.'; }, Digits | Signs);

} // namespace

const Interface& AllFilter = all;
const Interface& LettersFilter = letters;
const Interface& AlphaFilter = alpha;
const Interface& AlphaStrictFilter = alphaStrict;
const Interface& IntegerHexaFilter = integerHexa;
const Interface& IntegerFilter = integer;
const Interface& FloatFilter = floating;

} // namespace NyCharFilter
