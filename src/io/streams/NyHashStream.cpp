#include "io/streams/NyHashStream.h"

#include "io/streams/NyMemoryStream.h"

#include <cstring>

void NyHashStream::Reset()
{
    words = InitialState;
    total = 0;
}

void NyHashStream::Write(const void* data, std::size_t size)
{
    const auto* bytes = static_cast<const std::uint8_t*>(data);
    while (size > 0) {
        const std::size_t fill = total % BlockSize;
        const std::size_t piece = std::min(size, BlockSize - fill);
        std::memcpy(pending.data() + fill, bytes, piece);
        if (fill + piece == BlockSize)
            ProcessBlock(std::bit_cast<Block>(pending), words);
        bytes += piece;
        size -= piece;
        total += piece;
    }
}

// The message ends in a single 1 bit, zeros up to the end of a block, and its length in bits.
void NyHashStream::Finish()
{
    const std::uint64_t bitCount = 8 * total;
    constexpr std::uint8_t OneBit = 0x80;
    Write(&OneBit, 1);
    WriteZeros((2 * BlockSize - sizeof bitCount - total % BlockSize) % BlockSize);
    WriteLittleEndian(bitCount);
}

void NyHashStream::WriteDigest(NyStream& target) const
{
    target.Write(words.data(), GetDigestSize());
}

NyString NyHashStream::GetDigestText() const
{
    NyMemoryStream digest;
    WriteDigest(digest);
    return digest.ReadAllAsHex(true);
}

void NyMD5Stream::ProcessBlock(const Block& block, Words& state) const
{
    static constexpr int Shifts[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};
    static constexpr std::uint32_t Sines[64] = {
        0xD76AA478,
        0xE8C7B756,
        0x242070DB,
        0xC1BDCEEE,
        0xF57C0FAF,
        0x4787C62A,
        0xA8304613,
        0xFD469501,
        0x698098D8,
        0x8B44F7AF,
        0xFFFF5BB1,
        0x895CD7BE,
        0x6B901122,
        0xFD987193,
        0xA679438E,
        0x49B40821,
        0xF61E2562,
        0xC040B340,
        0x265E5A51,
        0xE9B6C7AA,
        0xD62F105D,
        0x02441453,
        0xD8A1E681,
        0xE7D3FBC8,
        0x21E1CDE6,
        0xC33707D6,
        0xF4D50D87,
        0x455A14ED,
        0xA9E3E905,
        0xFCEFA3F8,
        0x676F02D9,
        0x8D2A4C8A,
        0xFFFA3942,
        0x8771F681,
        0x6D9D6122,
        0xFDE5380C,
        0xA4BEEA44,
        0x4BDECFA9,
        0xF6BB4B60,
        0xBEBFBC70,
        0x289B7EC6,
        0xEAA127FA,
        0xD4EF3085,
        0x04881D05,
        0xD9D4D039,
        0xE6DB99E5,
        0x1FA27CF8,
        0xC4AC5665,
        0xF4292244,
        0x432AFF97,
        0xAB9423A7,
        0xFC93A039,
        0x655B59C3,
        0x8F0CCC92,
        0xFFEFF47D,
        0x85845DD1,
        0x6FA87E4F,
        0xFE2CE6E0,
        0xA3014314,
        0x4E0811A1,
        0xF7537E82,
        0xBD3AF235,
        0x2AD7D2BB,
        0xEB86D391,
    };
    auto [a, b, c, d, unused] = state;
    // Sixteen steps, which take the words of the block in an order of their own.
    const auto run = [&](int round, int stride, int start, auto mix) {
        for (int i = 0; i < 16; ++i) {
            const std::uint32_t sum = a + mix() + block[(stride * i + start) % 16] + Sines[16 * round + i];
            a = d;
            d = c;
            c = b;
            b += std::rotl(sum, Shifts[round][i % 4]);
        }
    };
    run(0, 1, 0, [&] { return (b & c) | (~b & d); });
    run(1, 5, 1, [&] { return (b & d) | (c & ~d); });
    run(2, 3, 5, [&] { return b ^ c ^ d; });
    run(3, 7, 0, [&] { return c ^ (b | ~d); });
    state[0] += a;
    state[1] += b;
    state[2] += c;
    state[3] += d;
}

namespace {

// One of the two lines of RIPEMD-160: five rounds of sixteen steps.
struct RIPEMDLine {
    std::uint8_t order[80]; // of the block's words
    std::uint8_t shifts[80];
    std::uint32_t constants[5];
};

constexpr RIPEMDLine LeftLine = {{0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15,    //
                                     7, 4, 13, 1, 10, 6, 15, 3, 12, 0, 9, 5, 2, 14, 11, 8, //
                                     3, 10, 14, 4, 9, 15, 8, 1, 2, 7, 0, 6, 13, 11, 5, 12, //
                                     1, 9, 11, 10, 0, 8, 12, 4, 13, 3, 7, 15, 14, 5, 6, 2, //
                                     4, 0, 5, 9, 7, 12, 2, 10, 14, 1, 3, 8, 11, 6, 15, 13},
    {11, 14, 15, 12, 5, 8, 7, 9, 11, 13, 14, 15, 6, 7, 9, 8,    //
        7, 6, 8, 13, 11, 9, 7, 15, 7, 12, 15, 9, 11, 7, 13, 12, //
        11, 13, 6, 7, 14, 9, 13, 15, 14, 8, 13, 6, 5, 12, 7, 5, //
        11, 12, 14, 15, 14, 15, 9, 8, 9, 14, 5, 6, 8, 6, 5, 12, //
        9, 15, 5, 11, 6, 8, 13, 12, 5, 12, 13, 14, 11, 8, 5, 6},
    {0, 0x5A827999, 0x6ED9EBA1, 0x8F1BBCDC, 0xA953FD4E}};

constexpr RIPEMDLine RightLine = {{5, 14, 7, 0, 9, 2, 11, 4, 13, 6, 15, 8, 1, 10, 3, 12,    //
                                      6, 11, 3, 7, 0, 13, 5, 10, 14, 15, 8, 12, 4, 9, 1, 2, //
                                      15, 5, 1, 3, 7, 14, 6, 9, 11, 8, 12, 2, 10, 0, 4, 13, //
                                      8, 6, 4, 1, 3, 11, 15, 0, 5, 12, 2, 13, 9, 7, 10, 14, //
                                      12, 15, 10, 4, 1, 5, 8, 7, 6, 2, 13, 14, 0, 3, 9, 11},
    {8, 9, 9, 11, 13, 15, 15, 5, 7, 7, 8, 11, 14, 14, 12, 6,    //
        9, 13, 15, 7, 12, 8, 9, 11, 7, 7, 12, 7, 6, 15, 13, 11, //
        9, 7, 15, 11, 8, 6, 6, 14, 12, 13, 5, 14, 13, 13, 7, 5, //
        15, 5, 8, 11, 14, 14, 6, 14, 6, 9, 12, 9, 12, 5, 15, 8, //
        8, 5, 12, 9, 12, 5, 14, 6, 8, 13, 6, 5, 15, 13, 11, 11},
    {0x50A28BE6, 0x5C4DD124, 0x6D703EF3, 0x7A6D76E9, 0}};

std::uint32_t MixRIPEMD(int function, std::uint32_t x, std::uint32_t y, std::uint32_t z)
{
    switch (function) {
    case 0:
        return x ^ y ^ z;
    case 1:
        return (x & y) | (~x & z);
    case 2:
        return (x | ~y) ^ z;
    case 3:
        return (x & z) | (y & ~z);
    default:
        return x ^ (y | ~z);
    }
}

} // namespace

void NyRIPEMDStream::ProcessBlock(const Block& block, Words& state) const
{
    // The right line takes the mixing functions in the opposite order.
    const auto run = [&](const RIPEMDLine& line, bool isRight) {
        auto [a, b, c, d, e] = state;
        for (int i = 0; i < 80; ++i) {
            const int round = i / 16;
            const std::uint32_t sum = a + MixRIPEMD(isRight ? 4 - round : round, b, c, d)
                + block[line.order[i]] + line.constants[round];
            a = e;
            e = d;
            d = std::rotl(c, 10);
            c = b;
            b = std::rotl(sum, line.shifts[i]) + a;
        }
        return Words{a, b, c, d, e};
    };
    const Words left = run(LeftLine, false);
    const Words right = run(RightLine, true);
    const Words before = state;
    for (std::size_t i = 0; i < state.size(); ++i)
        state[i] = before[(i + 1) % 5] + left[(i + 2) % 5] + right[(i + 3) % 5];
}
