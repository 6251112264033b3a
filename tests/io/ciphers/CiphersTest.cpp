/*
 * Two cipher streams and the big number arithmetic are checked here by known results and by round
 * trips. Text goes through a writing stream into memory, the key travels through a second memory
 * stream, and a reading stream has to give the text back. The arithmetic is tested on vectors of
 * 32-bit digits, the lowest digit first.
 */
#include "core/NyException.h"
#include "io/ciphers/NyBlowfishStream.h"
#include "io/ciphers/NyRSAStream.h"
#include "io/streams/NyMemoryStream.h"
#include "tests/support/NyStringPrinter.h"

#include <gtest/gtest.h>

#include <random>

namespace {

using Number = std::vector<Digits::Digit>;

// Reports a failure of its own if the action throws nothing; the default code returned then only
// lets the test go on.
NyError ErrorOf(const auto& action)
{
    try {
        action();
    } catch (const NyException& exception) {
        return exception.code;
    }
    ADD_FAILURE() << "nothing was thrown";
    return {};
}

void WriteInTwoPieces(NyBufferingStream& stream, std::string_view text)
{
    // The cut at a third falls inside a cipher block: 20 bytes are written as 6 and 14, so the
    // stream has to carry an unfinished block from one call to the next. Finish then deals with
    // what is left over.
    stream.Write(text.data(), text.size() / 3);
    stream.Write(text.data() + text.size() / 3, text.size() - text.size() / 3);
    stream.Finish();
}

std::string ReadByteByByte(NyStream& stream)
{
    std::string text;
    // A read that delivers no byte ends the loop, so the end of the text must show as a count of 0
    // and not as an exception.
    for (char byte = 0; stream.Read(&byte, 1) == 1;)
        text += byte;
    return text;
}

// The coded bytes are those of OpenSSL's bf-cbc, with each four bytes turned round.
TEST(NyBlowfishStream, CodesAsOthersDoAndReadsItBack)
{
    const struct {
        NyString key;
        std::string plain;
        NyString coded;
    } cases[] = {
        {NyString().Append(u'\u01FF', 60), std::string(8, '\xFF'), "D56F86518ACB5EB8"},
        {"abcdefghabcdefghabcdefghabcdefghabcdefghabcdefghabcdefgh", "Twenty bytes of text",
            "C708FEEA2A746B5EB65C38401EF98E8F0D111D07"},
        {"key", "abc", "616263"},
    };
    for (const auto& [key, plain, expected] : cases) {
        NyMemoryStream coded;
        NyBlowfishStream writer(coded, NyBlowfishStream::Writing);
        writer.SetKeyText(key);
        WriteInTwoPieces(writer, plain);
        EXPECT_EQ(coded.ReadAllAsHex(true), expected);

        // The reader gets its key only by way of the key file, so WriteKey and ReadKey are tested
        // along with the cipher.
        NyMemoryStream keyFile;
        writer.WriteKey(keyFile);
        keyFile.Seek(0);
        coded.Seek(0);
        NyBlowfishStream reader(coded, NyBlowfishStream::Reading);
        reader.ReadKey(keyFile);
        EXPECT_EQ(ReadByteByByte(reader), plain);
    }
}

TEST(NyBlowfishStream, HasNoKeyUntilOneIsMadeAndNeverMakesOneTwice)
{
    NyMemoryStream coded, keys;
    NyBlowfishStream stream(coded, NyBlowfishStream::Writing);
    EXPECT_EQ(ErrorOf([&] { stream.Write("a", 1); }), NyError::NotReady);
    for (int i = 0; i < 2; ++i) {
        stream.GenerateKeys();
        stream.WriteKey(keys);
    }
    const NySharedMemory both = keys.GetSharedBuffer();
    // This relies on WriteKey writing 56 bytes for a key; the two halves of the buffer are then
    // the two keys.
    EXPECT_NE(both.Text().substr(0, 56), both.Text().substr(56));
}

// Digits at the ends of their range make the estimate of a quotient digit go wrong.
TEST(Digits, DivisionUndoesMultiplication)
{
    // The fixed seed gives the same 20000 divisions in each run, so a failure can be repeated.
    std::mt19937 random(1);
    const auto draw = [&](std::size_t length) {
        // Three digits in four are drawn from these edges, the others from the whole range.
        const Digits::Digit edges[] = {0, 1, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFE, 0xFFFFFFFF};
        Number number(length);
        for (auto& digit : number)
            digit = random() % 4 ? edges[random() % std::size(edges)] : static_cast<Digits::Digit>(random());
        return number;
    };
    for (int i = 0; i < 20000; ++i) {
        const Number dividend = draw(6), divisor = draw(1 + random() % 6);
        // A divisor of nothing but zero digits can be drawn, and there is no quotient for it.
        if (Digits::Significant(divisor).empty())
            continue;
        // A quotient of 6 digits times a divisor of up to 6 needs at most 12, which sets the
        // length of the product.
        Number quotient(6), remainder(12), product(12);
        Digits::Div(quotient, remainder, dividend, divisor);
        // Without this check a quotient of 0 with the whole dividend as remainder would pass the
        // comparison below.
        ASSERT_EQ(Digits::Compare(remainder, divisor), -1);
        Digits::Mult(product, quotient, divisor);
        Digits::Add(product, product, remainder);
        ASSERT_EQ(Digits::Compare(product, dividend), 0);
    }
}

TEST(Digits, KnowsPowersInversesAndPrimes)
{
    NyBigInteger result(2);
    Digits::ModExp(result.digits, Number{4}, Number{13}, Number{497});
    // 4 to the 13th leaves 445 when divided by 497, which is 1BD; two digits of 32 bits print as
    // 16 hexadecimal ones.
    EXPECT_EQ(result.ToHexString(), "00000000000001BD");
    Digits::ModExp(result.digits, Number{4}, Number{0}, Number{497});
    EXPECT_EQ(result.digits, (Number{1, 0}));
    Digits::ModInv(result.digits, Number{3}, Number{7});
    // 3 * 5 = 15 = 2 * 7 + 1, so 5 is the inverse; the unused upper digit has to be cleared.
    EXPECT_EQ(result.digits, (Number{5, 0}));

    // 3215031751 passes for the bases 2, 3, 5 and 7; the last one is 2^64 + 1.
    for (const Number& composite : {Number{0}, {1}, {9}, {109 * 113}, {3215031751}, {1, 0, 1}})
        EXPECT_FALSE(Digits::IsProbablePrime(composite, 30)) << composite[0];
    // The zero on top of 109 must not matter, and the last number is 2^61 - 1.
    for (const Number& prime : {Number{109, 0}, {65537}, {0xFFFFFFFF, 0x1FFFFFFF}})
        EXPECT_TRUE(Digits::IsProbablePrime(prime, 30)) << prime[0];

    const Number tooLong(Digits::MaxLength + 1, 1);
    EXPECT_EQ(
        ErrorOf([&] { Digits::ModExp(result.digits, tooLong, tooLong, tooLong); }), NyError::InvalidArgument);
}

TEST(NyRSAStream, OnlyThePrivateHalfReadsWhatThePublicHalfWrote)
{
    for (const bool newPublic : {false, true}) {
        NyMemoryStream coded, keyFile;
        NyRSAStream writer(coded, NyRSAStream::Writing, 500);
        writer.GenerateKeys(newPublic);
        // The halves lie in the file one after the other and have to be read back in this order.
        writer.WriteKey(keyFile, false);
        writer.WriteKey(keyFile, true);
        const std::string plain(50, '\xFF');
        WriteInTwoPieces(writer, plain);
        EXPECT_EQ(coded.GetSize(), 128);

        keyFile.Seek(0);
        coded.Seek(0);
        NyRSAStream reader(coded, NyRSAStream::Reading, 512);
        reader.ReadKey(keyFile, false);
        // The refused read must not use up coded bytes, since the full text is read below without
        // another Seek.
        EXPECT_EQ(ErrorOf([&] { reader.ReadAll(); }), NyError::NotReady);
        reader.ReadKey(keyFile, true);
        // Both halves are used up, so a third ReadKey meets the end of the file. It has to leave
        // the loaded key intact, because the next line still decodes with it.
        EXPECT_EQ(ErrorOf([&] { reader.ReadKey(keyFile, true); }), NyError::Data);
        // The 50 bytes come back as 64, filled up with zeros, so a caller has to know the length
        // of the text by other means.
        EXPECT_EQ(ReadByteByByte(reader), plain + std::string(14, '\0'));

        coded.Seek(100);
        EXPECT_EQ(ErrorOf([&] { reader.ReadAll(); }), NyError::Data); // a block that is cut short
        EXPECT_EQ(ErrorOf([&] { reader.SetKeyLength(6401); }), NyError::InvalidArgument);
    }
}

} // namespace
