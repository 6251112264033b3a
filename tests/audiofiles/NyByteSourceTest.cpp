/*
 * Sets a NyByteSource on a memory stream, a file or a NyByteWindow and compares its bytes, its
 * position and its error flags with the stream below. Sources over one stream share that stream's
 * position, so one has to stop reading before the next begins. A window is itself a stream over a
 * source, which lets sources be nested. Access decides whether a source may go back.
 */
#include "audiofiles/mpeg/NyByteSource.h"

#include "audiofiles/mpeg/NyBitWriter.h"
#include "audiofiles/mpeg/NyByteWindow.h"
#include "core/NyException.h"
#include "io/streams/NyMemoryStream.h"
#include "io/streams/NyStdFileStream.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

using Access = NyByteSource::Access;

TEST(NyByteSource, FillsWhatIsMissingAndGivesBackWhatItReadAhead)
{
    NyMemoryStream stream;
    stream.Write("abcdef", 6);
    stream.Seek(0);
    NyByteSource seekable(stream, Access::Seekable);
    seekable.Skip(2);
    seekable.StopReading();
    // The position is 2 and no further, so the next source over this stream begins with the c.
    EXPECT_EQ(stream.GetPosition(), 2);
    EXPECT_FALSE(seekable.hasReadError);

    NyByteSource forward(stream);
    forward.readBufferSize = 3;
    forward.fillByte = '-';
    std::string text(6, ' ');
    EXPECT_EQ(forward.Read(text.data(), text.size()), 4u);
    EXPECT_EQ(text, "cdef--");
    EXPECT_TRUE(std::exchange(forward.hasReadError, false));

    text = "stays";
    forward.StopReading();
    EXPECT_EQ(forward.Read(text.data(), text.size()), 0u);
    EXPECT_EQ(text, "stays");
    EXPECT_FALSE(forward.hasReadError);
}

TEST(NyByteSource, ForwardItHasAWindowOnlyWhereItStands)
{
    // The source stands at 2, so a window at 1 lies behind it and one at 3 ahead of it. Neither
    // opens.
    for (const auto& [offset, content] : {std::pair{1, ""}, {2, "cde"}, {3, ""}}) {
        NyMemoryStream stream;
        stream.Write("abcdef", 6);
        stream.Seek(0);
        NyByteSource forward(stream);
        forward.Skip(2);
        NyByteWindow window(forward, offset, 3);
        EXPECT_EQ(window.IsOpen(), offset == 2);
        EXPECT_THROW(window.Write("x", 1), NyException);
        EXPECT_EQ(window.ReadAll(), content);
        window.Seek(0);
        EXPECT_TRUE(window.IsEnd());
    }
}

TEST(NyByteSource, WritesAtItsPositionWhateverItHasReadAhead)
{
    const TemporaryFolder folder;
    folder.Write("file", "abcdef");
    NyStdFileStream file(folder.Path("file"), NyStdFileStream::OpenReadWrite);
    NyByteSource source(file, Access::Seekable);
    source.Skip(1);
    source.Write("BC", 2);
    EXPECT_EQ(source.TakeNumber(1), 'd');
    source.Seek(0, NyStream::Origin::End);
    source.Write("gh", 2);
    EXPECT_EQ(source.GetSize(), 8);

    // The window covers places 4 and 5. E and F fit, G does not: it raises the flag, and the count
    // stays at 2.
    NyByteWindow window(source, 4, 2);
    NyByteSource narrow(window, Access::Seekable);
    narrow.Write("E", 1);
    EXPECT_FALSE(narrow.hasWriteError);
    narrow.Write("FG", 2);
    EXPECT_TRUE(narrow.hasWriteError);
    EXPECT_EQ(narrow.CountWritten(), 2);
    narrow.Flush();
    EXPECT_EQ(folder.Read("file"), "aBCdEFgh");

    source.Seek(0);
    source.StopWriting();
    source.Write("A", 1);
    EXPECT_TRUE(source.hasWriteError);
    EXPECT_EQ(source.TakeNumber(1), 'a');
}

TEST(NyByteSource, ForwardItWritesThroughAndCounts)
{
    NyMemoryStream stream;
    NyByteSource forward(stream);
    forward.Write("abc", 3);
    forward.Write("d", 1);
    EXPECT_EQ(stream.GetContent().size(), 4u);
    EXPECT_EQ(forward.CountWritten(), 4);
    EXPECT_FALSE(forward.hasWriteError);

    NyStream readOnly;
    NyByteSource refused(readOnly);
    EXPECT_THROW(refused.Write("a", 1), NyException);
    EXPECT_TRUE(refused.hasWriteError);
}

TEST(NyByteSource, ASeekMovesTheCopyAlong)
{
    NyMemoryStream stream;
    stream.Write("abcdef", 6);
    stream.Seek(1);
    NyMemoryStream copy;
    NyByteSource source(stream, Access::Seekable);
    source.copyTarget = &copy;
    // Skipping copies too, here bcde. The seek to 2 moves the copy back to its own place 1, so
    // cdef goes over cde and adds the f. Without that the copy would be bcdecdef.
    source.Skip(4);
    source.Seek(2);
    source.Skip(4);
    copy.Seek(0);
    EXPECT_EQ(copy.NyStream::ReadAll(), "bcdef");
}

TEST(NyByteSource, TakesBitsInTheOrderInWhichTheyWereWritten)
{
    // Highest first, 001, 110100101 and four fill bits of 1 make 0x3A5F. Lowest first, 1 + (0x1A5
    // << 3) is 0xD29, the fill bits make it 0xFD29, and the low byte comes first.
    for (const auto& [order, bytes] :
        {std::pair{BitOrder::HighestFirst, 0x3A5Fu}, {BitOrder::LowestFirst, 0x29FDu}}) {
        NyMemoryStream stream;
        NyBitWriter writer(stream, order);
        writer.Write(1, 3);
        writer.Write(0x1A5, 9);
        writer.Flush(true);
        writer.Write(0x89ABCDEF, 32);
        stream.Seek(0);

        NyByteSource source(stream);
        source.bitOrder = order;
        EXPECT_EQ(source.PeekNumber(2), bytes);
        EXPECT_EQ(source.TakeBits(3), 1u);
        EXPECT_EQ(source.TakeBits(9), 0x1A5u);
        // This takes one of the four fill bits, and AlignToByte drops the other three.
        source.SkipBits(1);
        source.AlignToByte();
        EXPECT_EQ(source.GetPosition(), 2);
        EXPECT_EQ(source.TakeBits(32), 0x89ABCDEFu);
        EXPECT_TRUE(source.IsEnd());
    }
}
