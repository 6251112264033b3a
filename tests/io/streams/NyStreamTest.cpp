/*
 * Drives the memory stream and the file stream with real bytes and checks content, position and
 * error code after the calls. ForwardStream overrides nothing but reading and the position, so
 * tests on it run the line, text, number and seek code of the NyStream base. CodeOf turns a thrown
 * NyException into a code that can be compared. The file tests work in a folder held by their
 * fixture and use Linux means such as sealed memory files and /proc/self/fd to bring about
 * failures.
 */
#include "io/streams/NyMemoryStream.h"
#include "io/streams/NyStdFileStream.h"

#include "core/NyException.h"
#include "tests/support/NyStringPrinter.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <fcntl.h>
#include <filesystem>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

using Origin = NyStream::Origin;

std::string Text(const NyMemoryStream& stream)
{
    const auto content = stream.GetContent();
    return {content.begin(), content.end()};
}

// Offers reading and nothing else, as a connection does.
class ForwardStream : public NyStream {
public:
    explicit ForwardStream(std::string_view text) { source.AttachConstant(text.data(), text.size()); }
    std::size_t Read(void* buffer, std::size_t size) override { return source.Read(buffer, size); }
    std::int64_t GetPosition() override { return source.GetPosition(); }

private:
    NyMemoryStream source;
};

// Exceptions of other types pass through to the test runner. When nothing is thrown the failure is
// recorded here, so the General returned afterwards cannot pass for an expected code.
template <class Action>
NyError CodeOf(Action action)
{
    try {
        action();
    } catch (const NyException& exception) {
        return exception.code;
    }
    ADD_FAILURE() << "nothing was thrown";
    return NyError::General;
}

} // namespace

TEST(NyStream, LinesEndAtLineFeedsAndLoseTheirCarriageReturns)
{
    // The length is given because the zero inside would otherwise end the literal early.
    constexpr std::string_view Source("ab\r\n\ncd\0e\n\r", 11);
    NyMemoryStream memory;
    memory.AttachConstant(Source.data(), Source.size());
    ForwardStream forward(Source);
    NyString line;
    for (const NyString& expected : {NyString("ab"), NyString(""), NyString("cd")}) {
        EXPECT_TRUE(forward.ReadLine(line));
        EXPECT_EQ(line, expected);
    }
    EXPECT_EQ(forward.ReadRequiredLine(), "e") << "a zero ends a line";
    EXPECT_FALSE(forward.ReadLine(line)) << "a lone carriage return is no line";
    EXPECT_EQ(CodeOf([&] { forward.ReadRequiredLine(); }), NyError::Data);

    memory.ReadRequiredLine();
    memory.ReadRequiredLine();
    EXPECT_EQ(memory.ReadRequiredLine().Length(), 4) << "in memory a zero is part of the line";
    // The lone carriage return left at the end does count as a line in memory, unlike in the
    // forward stream above.
    memory.ReadRequiredLine();
    EXPECT_FALSE(memory.ReadLine(line));
}

TEST(NyStream, AllTextIsReadWithoutControlCharacters)
{
    ForwardStream stream(std::string_view("-a\tb\r\nc\0\x01\xE9", 10));
    stream.Seek(1);
    // The zero and the \x01 after "c" leave a single line feed between them, while the tab and the
    // byte \xE9 are kept.
    EXPECT_EQ(stream.ReadAllText(), "a\tb\nc\n\xE9");
}

TEST(NyStream, AStreamWithoutSeekMovesForwardByReading)
{
    ForwardStream stream("0123456789");
    stream.Seek(3);
    stream.Seek(2, Origin::Current);
    // The two seeks add up to position 5, so the bytes read are '5' and '6', 0x35 and 0x36. That
    // leaves position 7, from which the next seek would have to go back.
    EXPECT_EQ(stream.ReadBigEndian<std::uint16_t>(), 0x3536);
    EXPECT_EQ(CodeOf([&] { stream.Seek(-1, Origin::Current); }), NyError::NotOffered);
    // Skipping past the end is no error: it stops at 10, and the failure comes with the next read
    // that needs bytes.
    stream.Seek(5000);
    EXPECT_EQ(stream.GetPosition(), 10);
    EXPECT_EQ(CodeOf([&] { stream.ReadLittleEndian<std::uint16_t>(); }), NyError::Data);
}

TEST(NyMemoryStream, PositionsStayInsideTheContent)
{
    NyMemoryStream stream;
    stream.WriteText("0123456789");
    constexpr std::int64_t Far = std::numeric_limits<std::int64_t>::max();
    // The order of the cases matters, since those from Origin::Current start where the one before
    // ended: -20 is applied to 4 and stops at 0. An offset of 1 << 32 would become 0 if cut to 32
    // bits, and 10 + Far would overflow a signed 64-bit sum.
    const struct {
        std::int64_t offset;
        Origin origin;
        std::int64_t position;
    } cases[] = {{4, Origin::Start, 4}, {-20, Origin::Current, 0}, {5, Origin::End, 10}, {-3, Origin::End, 7},
        {std::int64_t{1} << 32, Origin::Start, 10}, {Far, Origin::Current, 10}, {-Far - 1, Origin::End, 0}};
    for (const auto& [offset, origin, position] : cases) {
        stream.Seek(offset, origin);
        EXPECT_EQ(stream.GetPosition(), position) << offset;
    }
    const char byte = 0;
    stream.Seek(0, Origin::End);
    // Just one byte stands behind the pointer, so the size has to be refused before anything is
    // copied.
    EXPECT_THROW(stream.Write(&byte, NyMemoryStream::MaxSize), NyException);
    EXPECT_EQ(Text(stream), "0123456789");
}

TEST(NyMemoryStream, NobodyElseSeesWhatAStreamWrites)
{
    NyMemoryStream stream;
    stream.WriteText("abcd");
    const NySharedMemory held = stream.GetSharedBuffer();
    stream.Seek(1);
    // Four bytes written at position 1 also grow the content from 4 to 5. The buffer handed out
    // before must keep its own four bytes.
    stream.WriteText("XYZ!");
    EXPECT_EQ(held.Text(), "abcd");
    EXPECT_EQ(Text(stream), "aXYZ!");

    static constexpr char Constant[] = "fixed";
    NyMemoryStream lender;
    lender.AttachConstant(Constant, 5);
    // The buffer outlives the Clear of the stream that lent it. Its bytes are a constant array, so
    // the write below has to go to a copy.
    stream.SetShared(lender.GetSharedBuffer());
    lender.Clear();
    stream.WriteText("F");
    EXPECT_EQ(Text(stream), "Fixed");

    char own[] = "own";
    stream.Attach(own, 3);
    // An attached array is written in place as long as the text fits. The next write needs five
    // bytes where the array has three, so it moves to other memory and leaves the array at "Own".
    stream.WriteText("O");
    EXPECT_STREQ(own, "Own");
    stream.WriteText("ther");
    EXPECT_STREQ(own, "Own");
    EXPECT_EQ(Text(stream), "Other");
}

class NyStdFileStreamTest : public testing::Test {
protected:
    NyString Path(const char* file) const { return folder.Path(file); }

    TemporaryFolder folder;
};

TEST_F(NyStdFileStreamTest, OneFileIsReadAndWrittenInTurns)
{
    NyStdFileStream file(Path("\xFC.bin"), NyStdFileStream::OpenCreate);
    file.WriteText("0123456789");
    file.Seek(2);
    char two[2];
    file.ReadExactly(two, 2);
    // Reading has moved the position from 2 to 4, so "ab" replaces "45". The next read gives "67"
    // and ends at 8, which is where Truncate cuts.
    file.WriteText("ab");
    file.ReadExactly(two, 2);
    EXPECT_EQ(std::string_view(two, 2), "67");
    file.Truncate();
    EXPECT_EQ(file.GetSize(), 8);
    file.Close();

    // An empty name opens the file used before once more. Without an earlier file it is an error,
    // as a later test shows.
    file.Open("", NyStdFileStream::OpenRead);
    EXPECT_FALSE(file.IsEnd());
    EXPECT_EQ(file.ReadRequiredLine(), "0123ab67");
    EXPECT_TRUE(file.IsEnd());
    EXPECT_EQ(CodeOf([&] { file.WriteText("x"); }), NyError::Data);
    file.Seek(4);
    EXPECT_EQ(file.ReadRequiredLine(), "ab67") << "the error was one of writing";
}

TEST_F(NyStdFileStreamTest, AFileIsReplacedWholeOrNotAtAll)
{
    using File = NyStdFileStream;
    // Opens the file by name each time, so it sees what other readers would see and not what a
    // writer still holds back.
    const auto content = [&] { return File(Path("saved"), File::OpenRead).ReadAllText(); };
    File file(Path("saved"), File::OpenCreate);
    file.WriteText("old");
    file.Close();
    {
        File broken(Path("saved"), File::OpenCreate);
        broken.WriteText("half of the n");
        // Flushing does not yet put the new content in place. Close does that, and a stream
        // destroyed without it leaves the old file.
        broken.Flush();
        EXPECT_EQ(content(), "old");
    }
    EXPECT_EQ(content(), "old");
    file.Open("", File::OpenCreate);
    file.WriteText("new");
    file.Close();
    EXPECT_EQ(content(), "new");
}

TEST_F(NyStdFileStreamTest, WhatCannotBeOpenedOrWrittenIsReported)
{
    using File = NyStdFileStream;
    EXPECT_EQ(CodeOf([&] { File(Path("none"), File::OpenRead); }), NyError::Open);
    EXPECT_EQ(CodeOf([&] { File(Path("none"), File::OpenReadWrite); }), NyError::Open);
    EXPECT_EQ(CodeOf([&] { File(Path(""), File::OpenRead); }), NyError::Open) << "a folder is no file";
    EXPECT_EQ(CodeOf([&] { File(Path("no/file"), File::OpenCreate); }), NyError::Open);
    EXPECT_EQ(CodeOf([&] { File("", File::OpenCreate); }), NyError::Open);
    EXPECT_EQ(CodeOf([&] { File().WriteText("x"); }), NyError::NotReady);

    // The seal forbids the empty memory file to grow, so writing content to it fails as on a full
    // disk. The stream opens it by its /proc path and has a descriptor of its own, so this one may
    // be closed early.
    const int sealed = memfd_create("full", MFD_ALLOW_SEALING);
    ASSERT_EQ(fcntl(sealed, F_ADD_SEALS, F_SEAL_GROW), 0);
    File full(FormatText("/proc/self/fd/{0}", sealed), File::OpenReadWrite);
    close(sealed);
    full.WriteText("lost");
    EXPECT_EQ(CodeOf([&] { full.Close(); }), NyError::Data) << "a full disk is seen at the latest here";
}

TEST_F(NyStdFileStreamTest, APipeIsRefusedAndClosedAgain)
{
    // The count includes the descriptor that the listing itself uses. It is there both times, so
    // the comparison still holds.
    const auto countDescriptors = [] {
        return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {});
    };
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    const auto before = countDescriptors();
    const NyString path = FormatText("/proc/self/fd/{0}", ends[0]);
    EXPECT_EQ(CodeOf([&] { NyStdFileStream(path, NyStdFileStream::OpenRead); }), NyError::Open);
    EXPECT_EQ(countDescriptors(), before);
    close(ends[0]);
    close(ends[1]);
}

TEST_F(NyStdFileStreamTest, WhatWouldNeverBeginOrNeverEndIsRefused)
{
    using File = NyStdFileStream;
    // Opening a named pipe for reading normally waits for a writer, and there is none here, so a
    // plain blocking open would hang the test.
    ASSERT_EQ(mkfifo(ToSystemPath(Path("pipe")).c_str(), 0600), 0);
    EXPECT_THROW(File(Path("pipe"), File::OpenRead), NyException);
    EXPECT_THROW(File("/dev/zero", File::OpenRead), NyException);
}

TEST(NyMemoryStream, TakesItsOwnContentAndIsCutByAShorterReservation)
{
    NyMemoryStream stream;
    stream.Write("ab", 2);
    // Each round appends the stream's own content, so the source may move while the buffer grows.
    // Twenty doublings of 2 bytes give 2 << 20 bytes, half of them 'b'.
    for (int i = 0; i < 20; ++i)
        stream.Write(stream.GetContent().data(), stream.GetContent().size());
    EXPECT_EQ(std::ranges::count(stream.GetContent(), 'b'), 1 << 20);

    const NySharedMemory shared = stream.GetSharedBuffer();
    // A reservation below the size cuts the content to "aba" and pulls the position back from the
    // end to 3. The shared buffer taken before keeps its full size.
    stream.Reserve(3);
    EXPECT_EQ(stream.GetPosition(), 3);
    EXPECT_EQ(stream.ReadAllAsHex(true), "616261");
    EXPECT_EQ(shared.Size(), 2U << 20);
    stream.Reserve(100);
    EXPECT_EQ(stream.ReadAllText(true), "aba");
}
