/*
 * Gives the functions of Digits a number that owns its storage. The length is set by the user and
 * is kept by reading, randomizing and prime generation, so it must be chosen before these are
 * called.
 */
#include "io/ciphers/NyBigInteger.h"

#include "core/NyException.h"
#include "io/ciphers/SystemRandom.h"

void NyBigInteger::SetValue(Digits::Digit value)
{
    if (digits.empty())
        SetLength(1);
    Digits::AssignDigit(digits, value);
}

void NyBigInteger::Randomize()
{
    FillFromSystemRandom(std::as_writable_bytes(std::span(digits)));
}

void NyBigInteger::GeneratePrime(int rounds)
{
    constexpr Digits::Digit TwoHighestBits = 0xC0000000;
    if (digits.empty())
        throw NyException("Big integer object has not been initialized.");

    Randomize();
    // Makes the candidate odd, and the steps of 2 keep it so.
    digits.front() |= 1;
    do {
        Digits::AddDigit(digits, digits, 2); // past the largest number it starts again from below
        // Set again for each candidate, since a carry out of the top restarts near 0. Two such
        // primes have a product of full double length, as 0.75 * 0.75 is above 0.5.
        digits.back() |= TwoHighestBits;
    } while (!Digits::IsProbablePrime(digits, rounds));
}

void NyBigInteger::ModPow(const NyBigInteger& base, const NyBigInteger& exponent, const NyBigInteger& modulus)
{
    // Resizing comes before the spans are made, so any operand may be this number itself.
    SetLength(std::max({digits.size(), base.digits.size(), exponent.digits.size(), modulus.digits.size()}));
    Digits::ModExp(digits, base.digits, exponent.digits, modulus.digits);
}

NyString NyBigInteger::ToHexString() const
{
    NyString text;
    // Each digit fills 32 / 4 = 8 places, so zeros inside the number are not lost.
    for (auto digit = digits.rbegin(); digit != digits.rend(); ++digit)
        text += NyString::FromInt64(*digit, 16, Digits::DigitBits / 4, u'0');
    return text.ToUpper();
}

void NyBigInteger::Write(NyStream& target) const
{
    for (const Digits::Digit digit : digits)
        target.WriteLittleEndian(digit);
}

void NyBigInteger::Read(NyStream& source)
{
    for (Digits::Digit& digit : digits)
        digit = source.ReadLittleEndian<Digits::Digit>();
}
