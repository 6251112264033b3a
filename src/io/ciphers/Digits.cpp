/*
 * Does schoolbook arithmetic on spans of digits, passing carries and borrows from digit to digit
 * in 64-bit steps. The simple functions read each digit of their operands before they write that
 * place, while Mult and Div work in scratch numbers on the stack, so a result may overwrite an
 * operand in both cases. Modular multiplication is Mult followed by Div, exponentiation repeats
 * it, and the prime test rests on exponentiation. Div in turn depends on shifting the divisor
 * until its top bit is set, without which its estimates would be too far off.
 */
#include "io/ciphers/Digits.h"

#include "core/NyException.h"
#include "io/ciphers/SystemRandom.h"

#include <algorithm>
#include <array>
#include <bit>
#include <limits>

namespace Digits {

namespace {

    constexpr Digit MaxDigit = std::numeric_limits<Digit>::max();

    // A number on the stack, 0 at first.
    template <std::size_t capacity = MaxLength>
    class Scratch {
    public:
        explicit Scratch(std::size_t digitCount)
            : length(digitCount)
        {
            if (length > capacity)
                throw NyException(NyError::InvalidArgument, "The number is too long.");
        }
        Number operator*() { return std::span(digits).first(length); }

    private:
        std::array<Digit, capacity> digits{};
        std::size_t length;
    };

    bool IsOne(ConstNumber number)
    {
        // The size is tested first, so an empty number is never indexed.
        return Significant(number).size() == 1 && number[0] == 1;
    }

    bool HasBit(ConstNumber number, std::size_t bit)
    {
        return (number[bit / DigitBits] >> (bit % DigitBits)) & 1;
    }

    // One step of long division, by a divisor whose top bit is set. The rest is one digit longer than it.
    Digit TakeMultiple(Number rest, ConstNumber divisor)
    {
        // The rest must be below the divisor moved up by one digit, so its top digit is at most
        // the divisor's. If both are equal the quotient of the leading digits would not fit, and
        // MaxDigit serves as the estimate.
        const std::size_t length = divisor.size();
        Digit& top = rest[length];
        Digit times = MaxDigit;
        Digit unused = 0;
        if (top < divisor.back())
            DigitDiv(times, unused, (std::uint64_t{top} << DigitBits) | rest[length - 1], divisor.back());

        // The estimate is at most two too large.
        const Number low = rest.first(length);
        // A top digit other than 0 means that too much was taken, so the divisor is added back
        // until a carry clears it. In decimal digits, 400 by 59: the estimate is 40 / 5 = 8, 400 -
        // 472 = -72, and adding 59 twice leaves 46 with times at 6.
        for (top = SubDigitMult(low, times, top, divisor); top != 0; --times)
            top += Add(low, low, divisor);
        return times;
    }

    bool HasSmallFactor(ConstNumber number)
    {
        constexpr Digit SmallPrimes[] = {2, 3, 5, 7, 11, 13, 17, 19, 23, 29, 31, 37, 41, 43, 47, 53, 59, 61,
            67, 71, 73, 79, 83, 89, 97, 101, 103, 107};
        Scratch quotient(number.size());
        // Zero leaves no remainder either and so counts as having a factor.
        return std::ranges::any_of(
            SmallPrimes, [&](Digit prime) { return DivDigit(*quotient, number, prime) == 0; });
    }

    // Whether the base fails to show that an odd number is composite.
    bool PassesMillerRabin(ConstNumber number, Digit base)
    {
        Scratch minusOne(number.size()), oddPart(number.size()), power(number.size());
        SubDigit(*minusOne, number, 1);
        CopyDigits(*oddPart, *minusOne);
        int twos = 0;
        // Splits number - 1 into oddPart * 2^twos. It must not be 0, or this would not end, so the
        // caller rules out the number 1.
        for (; !HasBit(*oddPart, 0); ++twos)
            ShiftRight(*oddPart, *oddPart, 1);

        AssignDigit(*power, base);
        ModExp(*power, *power, *oddPart, number);
        if (IsOne(*power))
            return true;
        // Squares up to twos - 1 times, looking for number - 1. For 13 and base 2, 12 is 3 * 2^2:
        // 2^3 = 8, and one squaring gives 64 mod 13 = 12, so 13 passes. For 15, 14 is 7 * 2: 2^7
        // mod 15 = 8 is neither 1 nor 14, and no squaring is left.
        for (; twos > 1 && Compare(*power, *minusOne) != 0; --twos)
            ModMult(*power, *power, *power, number);
        return Compare(*power, *minusOne) == 0;
    }

} // namespace

ConstNumber Significant(ConstNumber number)
{
    while (!number.empty() && number.back() == 0)
        number = number.first(number.size() - 1);
    return number;
}

int Compare(ConstNumber a, ConstNumber b)
{
    a = Significant(a);
    b = Significant(b);
    if (a.size() != b.size())
        return a.size() > b.size() ? 1 : -1;
    // Both have the same length by now, so the second range needs no end. The first difference
    // from the top decides.
    const auto [ofA, ofB] = std::mismatch(a.rbegin(), a.rend(), b.rbegin());
    return ofA == a.rend() ? 0 : *ofA > *ofB ? 1 : -1;
}

void CopyDigits(Number result, ConstNumber number)
{
    for (std::size_t i = 0; i < result.size(); ++i)
        result[i] = i < number.size() ? number[i] : 0;
}

void AssignDigit(Number result, Digit digit)
{
    CopyDigits(result, {&digit, 1});
}

Digit Add(Number result, ConstNumber a, ConstNumber b)
{
    std::uint64_t carry = 0;
    for (std::size_t i = 0; i < result.size(); ++i) {
        const std::uint64_t sum = carry + a[i] + b[i];
        result[i] = static_cast<Digit>(sum);
        carry = sum >> DigitBits;
    }
    return static_cast<Digit>(carry);
}

Digit AddDigit(Number result, ConstNumber a, Digit digit)
{
    // After the first digit only a carry of 0 or 1 travels on.
    for (std::size_t i = 0; i < result.size(); ++i)
        digit = __builtin_add_overflow(a[i], digit, &result[i]);
    return digit;
}

Digit Sub(Number result, ConstNumber a, ConstNumber b)
{
    Digit borrow = 0;
    for (std::size_t i = 0; i < result.size(); ++i) {
        // Lies between -2^32 and 2^32 - 1. The cast below keeps it modulo 2^32, and a negative
        // value becomes the borrow.
        const std::int64_t difference = std::int64_t{a[i]} - b[i] - borrow;
        result[i] = static_cast<Digit>(difference);
        borrow = difference < 0;
    }
    return borrow;
}

Digit SubDigit(Number result, ConstNumber a, Digit digit)
{
    for (std::size_t i = 0; i < result.size(); ++i)
        digit = __builtin_sub_overflow(a[i], digit, &result[i]);
    return digit;
}

Digit ShiftLeft(Number result, ConstNumber a, int bits)
{
    Digit out = 0;
    for (std::size_t i = 0; i < result.size() && bits < DigitBits; ++i) {
        const std::uint64_t wide = std::uint64_t{a[i]} << bits;
        result[i] = static_cast<Digit>(wide) | out;
        out = static_cast<Digit>(wide >> DigitBits);
    }
    return out;
}

Digit ShiftRight(Number result, ConstNumber a, int bits)
{
    Digit out = 0;
    for (std::size_t i = result.size(); i > 0 && bits < DigitBits; --i) {
        // The upper half is the shifted digit, the lower half holds the lost bits where the next
        // digit needs them. Shifting 3 by one bit gives 1 and hands on 0x80000000. Going from the
        // top down allows for shifting in place.
        const std::uint64_t wide = std::uint64_t{a[i - 1]} << (DigitBits - bits);
        result[i - 1] = static_cast<Digit>(wide >> DigitBits) | out;
        out = static_cast<Digit>(wide);
    }
    return out;
}

Digit SubDigitMult(Number a, Digit digit, Digit top, ConstNumber b)
{
    Digit borrow = 0;
    for (std::size_t i = 0; i < a.size(); ++i) {
        const std::uint64_t taken = DigitMult(digit, b[i]) + borrow;
        const bool wasShort = __builtin_sub_overflow(a[i], static_cast<Digit>(taken), &a[i]);
        // This cannot overflow: the upper half reaches 2^32 - 1 only when the lower half is 0, and
        // then nothing was short.
        borrow = static_cast<Digit>(taken >> DigitBits) + wasShort;
    }
    // Wraps around when the top digit is too small, which TakeMultiple recognizes by a value other
    // than 0.
    return top - borrow;
}

bool DigitDiv(Digit& quotient, Digit& remainder, std::uint64_t dividend, Digit divisor)
{
    // A divisor of 0 has no top bit, so it never reaches the division.
    const bool hasTopBit = std::countl_zero(divisor) == 0;
    quotient = hasTopBit ? static_cast<Digit>(dividend / divisor) : 0;
    remainder = hasTopBit ? static_cast<Digit>(dividend % divisor) : 0;
    return hasTopBit;
}

Digit DivDigit(Number quotient, ConstNumber dividend, Digit divisor)
{
    if (divisor == 0) {
        AssignDigit(quotient, 0);
        return 0;
    }
    std::uint64_t rest = 0;
    for (std::size_t i = dividend.size(); i-- > 0;) {
        // The rest is below the divisor, so the quotient of each step fits into one digit.
        rest = (rest << DigitBits) | dividend[i];
        quotient[i] = static_cast<Digit>(rest / divisor);
        rest %= divisor;
    }
    return static_cast<Digit>(rest);
}

void Mult(Number product, ConstNumber a, ConstNumber b)
{
    Scratch<2 * MaxLength> scratch(a.size() + b.size());
    const Number sum = *scratch;
    for (std::size_t j = 0; j < b.size(); ++j) {
        if (b[j] == 0)
            continue;
        std::uint64_t carry = 0;
        for (std::size_t i = 0; i < a.size(); ++i) {
            // At most (2^32 - 1)^2 + 2 * (2^32 - 1) = 2^64 - 1, which just fits.
            carry += DigitMult(a[i], b[j]) + sum[i + j];
            sum[i + j] = static_cast<Digit>(carry);
            carry >>= DigitBits;
        }
        // Earlier rows did not reach this digit, so it is set rather than added to. A row skipped
        // for a zero leaves it at 0.
        sum[a.size() + j] = static_cast<Digit>(carry);
    }
    CopyDigits(product, sum);
}

void Div(Number quotient, Number remainder, ConstNumber dividend, ConstNumber divisor)
{
    divisor = Significant(divisor);
    const std::size_t length = divisor.size();
    Scratch shiftedDivisor(length);
    // The additional digit takes the bits that the shift pushes out of the dividend.
    Scratch<2 * MaxLength + 1> rest(std::max(dividend.size(), length) + 1);
    Scratch<2 * MaxLength + 1> times((*rest).size() - length);

    if (length > 0) {
        // Shifting both numbers alike leaves the quotient unchanged and multiplies the remainder,
        // which is therefore shifted back at the end. A top digit of 0x10 gives a shift of 27 and
        // becomes 0x80000000.
        const int shift = std::countl_zero(divisor.back());
        ShiftLeft(*shiftedDivisor, divisor, shift);
        CopyDigits(*rest, dividend);
        ShiftLeft(*rest, *rest, shift);
        for (std::size_t i = (*times).size(); i-- > 0;)
            (*times)[i] = TakeMultiple((*rest).subspan(i, length + 1), *shiftedDivisor);
        ShiftRight(*rest, *rest, shift);
    }
    CopyDigits(quotient, *times);
    CopyDigits(remainder, *rest);
}

void ModMult(Number result, ConstNumber a, ConstNumber b, ConstNumber modulus)
{
    Scratch<2 * MaxLength> product(a.size() + b.size());
    Mult(*product, a, b);
    Div({}, result, *product, modulus);
}

void ModExp(Number result, ConstNumber base, ConstNumber exponent, ConstNumber modulus)
{
    constexpr Digit One[] = {1};
    Scratch power(modulus.size());
    // Reducing the 1 as well makes the result 0 for a modulus of 1, even if the exponent is 0.
    Div({}, *power, One, modulus);
    // Squares for each bit from the top and multiplies where it is set: exponent 5, binary 101,
    // goes through base, base^2 and base^4 * base. Leading zero bits merely square the 1.
    for (std::size_t bit = Significant(exponent).size() * DigitBits; bit-- > 0;) {
        ModMult(*power, *power, *power, modulus);
        if (HasBit(exponent, bit))
            ModMult(*power, *power, base, modulus);
    }
    CopyDigits(result, *power);
}

// Euclid's algorithm, keeping track of how often each rest holds the number. Those factors alternate in sign.
void ModInv(Number result, ConstNumber number, ConstNumber modulus)
{
    const std::size_t length = modulus.size();
    Scratch rest(length), nextRest(length), factor(length), nextFactor(length), times(length);
    CopyDigits(*rest, number);
    CopyDigits(*nextRest, modulus);
    AssignDigit(*factor, 1);

    // The factors are stored without a sign, which this flag tracks instead. For 3 modulo 7 the
    // factor ends as 2 with the flag set, so the result is 7 - 2 = 5, and 3 * 5 = 15 leaves 1.
    bool isNegative = false;
    for (; !Significant(*nextRest).empty(); isNegative = !isNegative) {
        Div(*times, *rest, *rest, *nextRest);
        Mult(*times, *times, *nextFactor);
        Add(*factor, *factor, *times);
        std::ranges::swap_ranges(*rest, *nextRest);
        std::ranges::swap_ranges(*factor, *nextFactor);
    }
    if (isNegative)
        Sub(*factor, modulus, *factor);
    CopyDigits(result, *factor);
}

bool IsProbablePrime(ConstNumber number, int rounds)
{
    // These also keep 0, 1 and even numbers away from Miller-Rabin.
    if (HasSmallFactor(number) || IsOne(number))
        return false;
    // Bases run from 2 to number - 1, or to MaxDigit for longer numbers. A single digit that gets
    // here is at least 109, so the subtractions cannot wrap.
    const Digit highestBase = Significant(number).size() == 1 ? number[0] - 1 : MaxDigit;
    for (int round = 0; round < rounds; ++round) {
        if (!PassesMillerRabin(number, RandomWord(2, highestBase - 2)))
            return false;
    }
    return true;
}

Digit RandomWord(Digit low, Digit span)
{
    std::uint64_t drawn = 0;
    FillFromSystemRandom(std::as_writable_bytes(std::span(&drawn, 1)));
    // Adding 1 in 64 bits keeps the divisor from becoming 0 when the span is MaxDigit.
    return low + static_cast<Digit>(drawn % (std::uint64_t{span} + 1));
}

} // namespace Digits
