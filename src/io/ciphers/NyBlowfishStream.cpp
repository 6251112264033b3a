/*
 * Derives the cipher's starting tables from pi, mixes the key into them and codes blocks of 8
 * bytes with the result. Each way of setting a key ends in ScheduleKey, which fills the tables,
 * and until then the stream counts as not ready. The base class gathers and chains the blocks and
 * calls EncodeBlock or DecodeBlock, which share one routine and differ only in the order of the
 * round keys.
 */
#include "io/ciphers/NyBlowfishStream.h"

#include "io/ciphers/Digits.h"
#include "io/ciphers/SystemRandom.h"

#include <cstring>

namespace {

using Digits::Digit;

// factor * arctan(1 / x) by its power series. The highest digit is the whole part, the others the fraction.
std::vector<Digit> ArcTangentOfInverse(Digit x, Digit factor, std::size_t length)
{
    std::vector<Digit> sum(length), power(length), term(length);
    // One factor of x too many, which the first division by x * x turns into factor / x. For 16
    // and 5 this is 80, then 3.2, and the next term takes off 0.128 / 3.
    power.back() = factor * x;
    for (Digit k = 0; length > 0; ++k) {
        const auto used = std::span(power).first(length);
        Digits::DivDigit(used, used, x * x);
        Digits::DivDigit(std::span(term).first(length), used, 2 * k + 1);
        (k % 2 == 0 ? Digits::Add : Digits::Sub)(sum, sum, term);
        // Leading zeros of the power need no more work, and the loop ends when nothing is left.
        // The term is never larger than the power, so its digits above this length are 0 already.
        length = Digits::Significant(used).size();
    }
    return sum;
}

// The first digits behind the point, the most significant first: pi = 16 arctan(1/5) - 4 arctan(1/239).
std::vector<Digit> FractionOfPi(std::size_t count)
{
    constexpr std::size_t SpoiltByRounding = 2;
    const std::size_t length = 1 + count + SpoiltByRounding;
    std::vector<Digit> pi = ArcTangentOfInverse(5, 16, length);
    Digits::Sub(pi, pi, ArcTangentOfInverse(239, 4, length));
    // Leaves out the whole part, 3, and the lowest two digits, where the cut-off divisions add up
    // their errors.
    return {pi.rbegin() + 1, pi.rend() - SpoiltByRounding};
}

} // namespace

NyBlowfishStream::NyBlowfishStream(NyStream& codedSide, Direction use)
    : NyCryptoStream(codedSide, use)
{
    SetBlockModification(std::make_unique<CBCBlockModification>());
    SetBlockSizes(sizeof(Halves), sizeof(Halves));
}

void NyBlowfishStream::GenerateKeys(bool)
{
    FillFromSystemRandom(std::as_writable_bytes(std::span(key)));
    ScheduleKey();
}

void NyBlowfishStream::WriteKey(NyStream& target, bool) const
{
    target.Write(key.data(), key.size());
}

void NyBlowfishStream::ReadKey(NyStream& source, bool)
{
    source.Read(key.data(), key.size());
    ScheduleKey();
}

void NyBlowfishStream::SetKeyText(const NyString& text)
{
    // Writes all 56 bytes, so nothing of an earlier key remains. Further characters are ignored.
    for (int i = 0; i < std::ssize(key); ++i)
        key[i] = i < text.Length() ? static_cast<std::uint8_t>(text[i]) : 0;
    ScheduleKey();
}

std::uint32_t NyBlowfishStream::Tables::Scramble(std::uint32_t half) const
{
    // The highest byte selects from the first box: 0x01020304 picks entries 1, 256 + 2, 512 + 3
    // and 768 + 4.
    const auto box = [&](unsigned number) { return boxes[256 * number + (half >> (24 - 8 * number)) % 256]; };
    return ((box(0) + box(1)) ^ box(2)) + box(3);
}

// Deciphering is enciphering with the round keys in the opposite order.
template <NyBufferingStream::Direction way>
NyBlowfishStream::Halves NyBlowfishStream::Tables::Code(Halves block) const
{
    const auto roundKey = [&](std::size_t i) { return roundKeys[way == Writing ? i : Rounds + 1 - i]; };
    auto [left, right] = block;
    // Two rounds in each pass save swapping the halves. The 8 passes use round keys 1 to 16, while
    // 0 and 17 are applied before and after them.
    left ^= roundKey(0);
#pragma GCC unroll 8
    for (std::size_t round = 1; round < Rounds; round += 2) {
        right ^= Scramble(left) ^ roundKey(round);
        left ^= Scramble(right) ^ roundKey(round + 1);
    }
    return {right ^ roundKey(Rounds + 1), left};
}

template <NyBufferingStream::Direction way>
void NyBlowfishStream::CodeBlock(ConstBlock from, Block to) const
{
    Halves halves;
    // Copying avoids any demand on the alignment of the bytes.
    std::memcpy(halves.data(), from.data(), sizeof halves);
    halves = tables->Code<way>(halves);
    std::memcpy(to.data(), halves.data(), sizeof halves);
}

void NyBlowfishStream::EncodeBlock(ConstBlock plain, Block coded)
{
    CodeBlock<Writing>(plain, coded);
}

void NyBlowfishStream::DecodeBlock(ConstBlock coded, Block plain)
{
    CodeBlock<Reading>(coded, plain);
}

NyBlowfishStream::Tables NyBlowfishStream::TablesFromPi()
{
    Tables made;
    // 18 round keys and 1024 box entries take 1042 digits, in this order.
    const std::vector<Digit> digits = FractionOfPi(made.roundKeys.size() + made.boxes.size());
    std::copy_n(digits.begin(), made.roundKeys.size(), made.roundKeys.begin());
    std::copy_n(digits.begin() + std::ssize(made.roundKeys), made.boxes.size(), made.boxes.begin());
    return made;
}

void NyBlowfishStream::ScheduleKey()
{
    // Computed once, at the first key, and copied for each later one.
    static const Tables initial = TablesFromPi();
    tables = initial;
    // Goes through the 72 bytes of the round keys, highest byte of each word first. The key starts
    // over after 56, so round key 14 gets its first four bytes again.
    for (std::size_t i = 0; i < sizeof initial.roundKeys; ++i)
        tables->roundKeys[i / 4] ^= std::uint32_t{key[i % key.size()]} << (24 - 8 * (i % 4));

    Halves block{};
    const auto replaceInPairs = [&](std::span<std::uint32_t> words) {
        for (std::size_t i = 0; i < words.size(); i += 2) {
            // Each step uses the words replaced so far and enciphers the previous result, so
            // neither the order nor the running block may change.
            block = tables->Code<Writing>(block);
            std::ranges::copy(block, &words[i]);
        }
    };
    replaceInPairs(tables->roundKeys);
    replaceInPairs(tables->boxes);
}
