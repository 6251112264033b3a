#pragma once

#include <cstdint>
#include <span>

// Arithmetic on numbers without a sign, written as 32-bit digits with the least significant first.
//
// The result comes first and may be an operand too. All numbers of a call have one length unless a comment
// says otherwise. Nothing allocates: from Mult on, a number longer than MaxLength is refused by an exception.
namespace Digits {

using Digit = std::uint32_t;
using Number = std::span<Digit>;
using ConstNumber = std::span<const Digit>;

constexpr int DigitBits = 32;
constexpr std::size_t MaxLength = 201;

ConstNumber Significant(ConstNumber number);        // without its leading zeros
int Compare(ConstNumber a, ConstNumber b);          // 1, 0 or -1, for any two lengths
void CopyDigits(Number result, ConstNumber number); // cut, or filled with zeros
void AssignDigit(Number result, Digit digit);

// These return the carry, the borrow, or the bits that were shifted out. A shift by 32 or more does nothing.
Digit Add(Number result, ConstNumber a, ConstNumber b);
Digit AddDigit(Number result, ConstNumber a, Digit digit);
Digit Sub(Number result, ConstNumber a, ConstNumber b);
Digit SubDigit(Number result, ConstNumber a, Digit digit);
Digit ShiftLeft(Number result, ConstNumber a, int bits);
Digit ShiftRight(Number result, ConstNumber a, int bits);

constexpr std::uint64_t DigitMult(Digit a, Digit b)
{
    return std::uint64_t{a} * b;
}
// Takes digit * b from a, above which stands the digit `top`. Returns what becomes of that one.
Digit SubDigitMult(Number a, Digit digit, Digit top, ConstNumber b);
// The quotient must fit into a digit. Without the divisor's top bit both results are 0, and this is false.
bool DigitDiv(Digit& quotient, Digit& remainder, std::uint64_t dividend, Digit divisor);
Digit DivDigit(Number quotient, ConstNumber dividend, Digit divisor); // returns the remainder

// The product is as long as both factors together.
void Mult(Number product, ConstNumber a, ConstNumber b);
// The dividend may be twice MaxLength long. A result that is too short is cut; division by 0 gives zeros.
void Div(Number quotient, Number remainder, ConstNumber dividend, ConstNumber divisor);
void ModMult(Number result, ConstNumber a, ConstNumber b, ConstNumber modulus);
void ModExp(Number result, ConstNumber base, ConstNumber exponent, ConstNumber modulus);
// Meaningful when the number and the modulus have no common factor.
void ModInv(Number result, ConstNumber number, ConstNumber modulus);

// Trial division, then rounds of Miller-Rabin. It is meant for large numbers: the primes up to 107 divide
// themselves, and fail.
bool IsProbablePrime(ConstNumber number, int rounds);
Digit RandomWord(Digit low, Digit span); // from low to low + span

} // namespace Digits
