#pragma once

#include "io/ciphers/NyBigInteger.h"
#include "io/ciphers/NyBufferingStream.h"

// RSA on bare blocks: each plain block is a little-endian number half as long as the modulus.
//
// It guards nothing secret: without padding, equal blocks are coded alike.
class NyRSAStream : public NyCryptoStream {
public:
    static constexpr int MaxKeyLength = 6400;

    NyRSAStream(NyStream& codedSide, Direction use, int keyBits = 0);

    // Rounded up to a multiple of 64. The key is forgotten.
    void SetKeyLength(int bits) override;
    // With `newPublic` the public exponent is a random prime as long as the modulus, else 65537.
    void GenerateKeys(bool newPublic) override;
    // The modulus, then one exponent. Writing data takes the public one, reading the private one.
    void WriteKey(NyStream& target, bool privatePart) const override;
    void ReadKey(NyStream& source, bool privatePart) override;

private:
    bool IsReadyFor(Direction use) const override;
    void EncodeBlock(ConstBlock plain, Block coded) override { CodeBlock(plain, coded, publicExponent); }
    void DecodeBlock(ConstBlock coded, Block plain) override { CodeBlock(coded, plain, privateExponent); }
    void CodeBlock(ConstBlock from, Block to, const NyBigInteger& exponent);
    bool TryNewKeys(bool newPublic);

    NyBigInteger modulus;
    NyBigInteger publicExponent;
    NyBigInteger privateExponent;
    NyBigInteger block;
};
