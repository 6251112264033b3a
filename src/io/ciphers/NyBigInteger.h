#pragma once

#include "io/ciphers/Digits.h"
#include "io/streams/NyStream.h"

#include <vector>

// A number without a sign, of a length in 32-bit digits that its user chooses. Leading zeros count for the
// length, but not for the value.
class NyBigInteger {
public:
    explicit NyBigInteger(std::size_t length = 0)
        : digits(length)
    {
    }

    void SetLength(std::size_t length) { digits.resize(length); }
    void SetValue(Digits::Digit value);
    void Randomize();
    // A probable prime of the present length with its two highest bits set.
    void GeneratePrime(int rounds);
    // This becomes base ^ exponent mod modulus, and is lengthened to the longest of the three.
    void ModPow(const NyBigInteger& base, const NyBigInteger& exponent, const NyBigInteger& modulus);

    bool IsZero() const { return Digits::Significant(digits).empty(); }
    int Compare(const NyBigInteger& other) const { return Digits::Compare(digits, other.digits); }
    NyString ToHexString() const;

    // As many digits as the length says, in little-endian order.
    void Write(NyStream& target) const;
    void Read(NyStream& source);

    std::vector<Digits::Digit> digits; // the least significant first
};
