/*
 * Treats each block as one large number and raises it modulo the product of two primes, to the
 * public exponent when writing and to the private one when reading. SetKeyLength sizes the blocks
 * and all the numbers and drops the key, so it has to come before GenerateKeys or ReadKey. The
 * base stream supplies the blocks, and IsReadyFor tells it whether the exponent for a direction is
 * there.
 */
#include "io/ciphers/NyRSAStream.h"

#include "core/NyException.h"

#include <cstring>

namespace {

constexpr int PrimeTestRounds = 50;
constexpr Digits::Digit UsualPublicExponent = 65537;

} // namespace

NyRSAStream::NyRSAStream(NyStream& codedSide, Direction use, int keyBits)
    : NyCryptoStream(codedSide, use)
{
    NyRSAStream::SetKeyLength(keyBits);
}

void NyRSAStream::SetKeyLength(int bits)
{
    if (bits < 0 || bits > MaxKeyLength)
        throw NyException(NyError::InvalidArgument, "A key cannot be {0} bits long.", bits);
    // 100 bits round up to 2 digits, which gives plain blocks of 2 digits and coded blocks and a
    // modulus of 4.
    const auto plainDigits = static_cast<std::size_t>(bits + 63) / 64;
    SetBlockSizes(plainDigits * sizeof(Digits::Digit), 2 * plainDigits * sizeof(Digits::Digit));
    modulus = publicExponent = privateExponent = block = NyBigInteger(2 * plainDigits);
}

void NyRSAStream::GenerateKeys(bool newPublic)
{
    while (!TryNewKeys(newPublic)) { }
}

// Fails when the primes give the public exponent no inverse.
bool NyRSAStream::TryNewKeys(bool newPublic)
{
    const std::size_t length = modulus.digits.size();
    NyBigInteger p(length / 2), q(length / 2);
    p.GeneratePrime(PrimeTestRounds);
    // Equal primes would make the totient below wrong, so the second is drawn again.
    do
        q.GeneratePrime(PrimeTestRounds);
    while (q.Compare(p) == 0);
    Digits::Mult(modulus.digits, p.digits, q.digits);

    NyBigInteger totient(length);
    Digits::SubDigit(p.digits, p.digits, 1);
    Digits::SubDigit(q.digits, q.digits, 1);
    Digits::Mult(totient.digits, p.digits, q.digits);

    if (newPublic)
        publicExponent.GeneratePrime(PrimeTestRounds + static_cast<int>(length));
    else
        publicExponent.SetValue(UsualPublicExponent);
    Digits::ModInv(privateExponent.digits, publicExponent.digits, totient.digits);

    NyBigInteger product(length), one;
    one.SetValue(1);
    // Multiplying back proves the inverse: the product is 1 only if the exponents undo each other.
    Digits::ModMult(product.digits, publicExponent.digits, privateExponent.digits, totient.digits);
    return product.Compare(one) == 0;
}

void NyRSAStream::WriteKey(NyStream& target, bool privatePart) const
{
    modulus.Write(target);
    (privatePart ? privateExponent : publicExponent).Write(target);
}

void NyRSAStream::ReadKey(NyStream& source, bool privatePart)
{
    // Both numbers are read before either is stored, so a failed read leaves the old key whole.
    NyBigInteger newModulus(modulus.digits.size()), exponent(modulus.digits.size());
    newModulus.Read(source);
    exponent.Read(source);
    modulus = std::move(newModulus);
    (privatePart ? privateExponent : publicExponent) = std::move(exponent);
}

bool NyRSAStream::IsReadyFor(Direction use) const
{
    return !modulus.IsZero() && !(use == Reading ? privateExponent : publicExponent).IsZero();
}

void NyRSAStream::CodeBlock(ConstBlock from, Block to, const NyBigInteger& exponent)
{
    // A plain block fills only the lower half, so the upper digits must be cleared of the previous
    // result.
    block.SetValue(0);
    std::memcpy(block.digits.data(), from.data(), from.size());
    block.ModPow(block, exponent, modulus);
    std::memcpy(to.data(), block.digits.data(), to.size());
}
