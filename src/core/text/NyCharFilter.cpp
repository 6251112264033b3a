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
        bool (*accepts)(char16_t);
        std::uint8_t classSet;
    };

    constexpr Filter all([](char16_t) { return true; }, 23);
    constexpr Filter letters(IsLetter, 1);
    constexpr Filter alpha(
        [](char16_t c) { return IsLetter(c) || IsDigit(c) || c == u' ' || c == u'-' || c == u'.'; }, 7);
    constexpr Filter alphaStrict([](char16_t c) { return IsLetter(c) || IsDigit(c); }, 3);
    constexpr Filter integerHexa(
        [](char16_t c) { return IsDigit(c) || (LowerASCII(c) >= u'a' && LowerASCII(c) <= u'f'); }, 10);
    constexpr Filter integer([](char16_t c) { return IsDigit(c) || c == u'-'; }, 2);
    constexpr Filter floating([](char16_t c) { return IsDigit(c) || c == u'-' || c == u'.'; }, 6);

} // namespace

const Interface& AllFilter = all;
const Interface& LettersFilter = letters;
const Interface& AlphaFilter = alpha;
const Interface& AlphaStrictFilter = alphaStrict;
const Interface& IntegerHexaFilter = integerHexa;
const Interface& IntegerFilter = integer;
const Interface& FloatFilter = floating;

} // namespace NyCharFilter
