/*
 * Measures the sound of NyMpegDecoder against that of mpg123 or ffmpeg, or against its own output
 * by another way. The input comes from encoders run as programs, or from Frames, which joins
 * headers, side information and random bits. Decoding turns such bytes into 16-bit samples, and
 * WorstDecibels gives the error of the worst stretch, which has to stay below MostError. Files
 * pass to the programs by name through the folder of the fixture, so lame, twolame, mpg123 and
 * ffmpeg have to be installed.
 */
#include "audiofiles/mpeg/NyMpegDecoder.h"

#include "audiofiles/mpeg/HuffmanCodes.h"
#include "audiofiles/mpeg/NyBitWriter.h"
#include "io/streams/NyMemoryStream.h"
#include "tests/audiofiles/AudioFilesTest.h"

#include <gmock/gmock.h>

#include <functional>
#include <random>

using namespace std::string_literals;

namespace {

using Samples = std::vector<std::int16_t>;
using Channels = NyMpegDecoder::Channels;

// The codes of a header.
enum Version { Mpeg25 = 0, Mpeg2 = 2, Mpeg1 = 3 };
enum Mode { Stereo, Joint, Dual, Single };
enum BlockType { Long, Start, Short, Stop };

// The members are made in the order of their declaration: Fill needs the finished stream, the
// source the filled one, and the decoder the source.
struct Decoding {
    explicit Decoding(const std::string& bytes, Channels channels = {}, NyMpegDecoder::Rate rate = {})
        : source(Fill(stream, bytes), NyByteSource::Access::Seekable)
        , decoder(source, channels, rate)
    {
    }
    static NyStream& Fill(NyMemoryStream& memory, const std::string& bytes)
    {
        memory.Write(bytes.data(), bytes.size());
        memory.Seek(0);
        return memory;
    }
    // Counts 16-bit values over all channels, while the decoder counts bytes: hence 2 * most and
    // the division by 2. A further call goes on where the last one ended.
    Samples Read(std::size_t most = 1 << 20)
    {
        Samples samples(most);
        samples.resize(decoder.Read(samples.data(), 2 * most) / 2);
        return samples;
    }

    NyMemoryStream stream;
    NyByteSource source;
    NyMpegDecoder decoder;
};

// Of the worst stretch, so that one wrong band in one frame shows. Rounding may differ by a step.
template <class Sample>
double WorstDecibels(const std::vector<Sample>& samples, const Samples& expected, double scale = 1)
{
    constexpr std::size_t Stretch = 2304;
    double worst = -200;
    // A tail shorter than a stretch is not compared, and without a whole stretch the result is
    // -200, so the length of the output needs a check of its own.
    for (std::size_t start = 0; start + Stretch <= expected.size(); start += Stretch) {
        double signal = 1e-9;
        double error = 0;
        for (std::size_t i = start; i < start + Stretch; ++i) {
            signal += std::pow(expected[i], 2);
            // Differences up to 1.01 count as none: 100 for 102 leaves 0.99. The call of at()
            // throws if the samples end before the expected ones.
            error += std::pow(std::max(std::abs(samples.at(i) * scale - expected[i]) - 1.01, 0.0), 2);
        }
        worst = std::max(worst, 10 * std::log10(error / signal));
    }
    return worst;
}

// Frames that no encoder would write: whatever the standard allows, filled by chance.
class Frames {
public:
    // One channel of one granule. A list holds the channels of the first granule, then those of
    // the second. The numbers have to fit their fields: bitCount 12 bits, pairs 9, gain 8 and a
    // table 5.
    struct Granule {
        int bitCount;
        int pairs;
        int gain;
        int compress = 0;
        BlockType type = Long;
        bool isMixed = false;
        std::array<int, 3> tables;
        bool isPlain = false; // no gains or flags besides
    };

    Frames(Version streamVersion, int streamLayer, int frequencyIndex)
        : version(streamVersion)
        , layer(streamLayer)
        , frequency(frequencyIndex)
    {
    }

    // At the highest bit rate. What is not written is 0.
    void Add(Mode mode, int extension, bool hasChecksum, const std::function<void()>& writeBody)
    {
        // The layer is stored as 4 minus its number, and the checksum bit is 1 when there is none:
        // MPEG-1, layer 3 without a checksum begins with 0xFFFB. Draw(2) pads some frames by
        // chance.
        const auto header = static_cast<std::uint32_t>(0x7FFu << 21 | version << 19 | (4 - layer) << 17
            | !hasChecksum << 16 | 14 << 12 | frequency << 10 | Draw(2) << 9 | mode << 6 | extension << 4);
        // Taken before the header is written, so the size covers header, checksum and body. The
        // zeros at the end of Add fill the frame up to here, and the next header stands where a
        // decoder looks for it.
        const std::int64_t end = bits.Count() + 8 * NyMpegHeader::Parse(header)->FrameSize();
        bits.Write(header, 32);
        bits.Write(0x1234, hasChecksum ? 16 : 0);
        writeBody();
        ASSERT_LE(bits.Count(), end);
        while (bits.Count() < end)
            bits.Write(0, 1);
    }

    void WriteSideInformation(const std::vector<Granule>& granules, int shared = 0)
    {
        const int channels = static_cast<int>(granules.size()) / (version == Mpeg1 ? 2 : 1);
        // The field that points back to earlier frames is 0, so the data of each frame lies in the
        // frame itself. The private bits are 0 too.
        bits.Write(0, version != Mpeg1 ? 8 + channels : channels == 1 ? 14 : 12);
        bits.Write(shared, version == Mpeg1 ? 4 * channels : 0);
        for (const Granule& granule : granules) {
            bits.Write(granule.bitCount, 12);
            bits.Write(granule.pairs, 9);
            bits.Write(granule.gain, 8);
            bits.Write(granule.compress, version == Mpeg1 ? 4 : 9);
            if (granule.type == Long) {
                bits.Write(granule.tables[0] << 10 | granule.tables[1] << 5 | granule.tables[2], 1 + 15);
                // At most 11 and 7. Each field is one less than its count of bands, so the two
                // regions end after 20 bands at most, within the 22 of a long block.
                bits.Write(Draw(12) << 3 | Draw(8), 7);
            } else {
                bits.Write(8 | granule.type << 1 | granule.isMixed, 4);
                bits.Write(granule.tables[0] << 5 | granule.tables[1], 10);
                // 0111 is octal and keeps one bit in each group of three, so each of the three
                // gains is 0 or 1.
                bits.Write(Draw(512) & 0111, 9);
            }
            bits.Write(granule.isPlain ? 0 : Draw(8), version == Mpeg1 ? 3 : 2);
        }
    }

    // Joint stereo. Any bits are words of a code, so only the side information has to make sense.
    void AddLayer3(int extension, const std::function<std::pair<BlockType, bool>()>& chooseTypeAndMix)
    {
        constexpr int Tables[]{0, 1, 3, 6, 9, 12, 13, 15, 16, 17};
        // Of each scheme, but no position of one bit: other decoders take a 1 there, which is illegal.
        constexpr int IntensityCompresses[]{0, 94, 156, 226, 255};

        // With intensity stereo the right channel ends well below the highest band, on which decoders differ.
        const int mostRightBits = extension % 2 == 1 ? 350 : 500;
        std::vector<Granule> granules;
        for (int i = 0; i < (version == Mpeg1 ? 2 : 1); ++i) {
            const auto [type, isMixed] = chooseTypeAndMix();
            // Leaves more than 16 bits for each pair: at most 78 pairs in 1400 bits and 3 in 200.
            // The braces also fix the order of the draws.
            for (const int bitCount : {1400, 200 + Draw(mostRightBits - 200)})
                granules.push_back({bitCount, Draw(bitCount / 16 - 8), 200, Draw(512), type,
                    isMixed && type == Short, {Tables[Draw(10)], Tables[Draw(10)], Tables[Draw(10)]}});
        }
        if (version != Mpeg1 && extension % 2 == 1)
            granules[1].compress = 2 * IntensityCompresses[Draw(5)] + Draw(2);
        // No positions of four bits: those above 7 mean nothing, and decoders differ on them.
        if (version == Mpeg1 && extension % 2 == 1)
            granules[1].compress = granules[3].compress = Draw(14);
        Add(Joint, extension, Draw(2), [&] {
            WriteSideInformation(
                granules, std::ranges::count(granules, Short, &Granule::type) > 0 ? 0 : Draw(256));
            for (const Granule& granule : granules) {
                // The sparse bits and the 24 ones add up to bitCount exactly, so the next channel
                // begins where the side information says.
                WriteSparseBits(granule.bitCount - 24, 2);
                bits.Write(~0u, 24); // silent quadruples, since the last may be cut
            }
        });
    }

    // No two ones follow each other: that keeps clear of the values that a field must not have.
    void WriteSparseBits(int count, int oneIn)
    {
        for (int i = 0, last = 0; i < count; ++i)
            bits.Write(last = !last && Draw(oneIn) == 0, 1);
    }

    // Gives 0 to count - 1, so count has to be above 0. The seed is fixed, and one draw more
    // changes all the frames that follow.
    int Draw(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }
    std::string Bytes() const { return std::string(stream.GetSharedBuffer().Text()); }

    const Version version;
    NyMemoryStream stream;
    NyBitWriter bits{stream};

private:
    int layer;
    int frequency;
    std::mt19937 random{1};
};

class NyMpegDecoderTest : public AudioFilesTest {
protected:
    static constexpr double MostError = -55; // in decibels; the window alone makes -62

    Samples DecodeWithMpg123(const std::string& name, const std::string& options = {}) const
    {
        // The options keep the delay of the encoder and have the info frame decoded as sound, as
        // NyMpegDecoder does.
        Run("mpg123 --no-gapless --no-infoframe -O expected " + options + ' ' + name);
        return ReadNumbers<std::int16_t>("expected");
    }

    enum Peer { Mpg123, Ffmpeg };
    // All sides play at a sixteenth: volume=0.0625, -f 2048 and a gain of 2048 / 32768 are the
    // same. Random frames can be louder than 16 bits hold, and clipping would distort the
    // comparison.
    double Compare(const Frames& frames, Peer peer = Mpg123) const
    {
        folder.Write("frames.mp3", frames.Bytes());
        if (peer == Ffmpeg)
            Run("ffmpeg -y -f mp3 -i frames.mp3 -af volume=0.0625 -f s16le expected");
        const Samples expected = peer == Ffmpeg ? ReadNumbers<std::int16_t>("expected")
                                                : DecodeWithMpg123("frames.mp3", "-f 2048");
        EXPECT_GT(std::ranges::max(expected), 1000);
        Decoding decoding(frames.Bytes());
        decoding.decoder.gain = 2048 / 32768.0f;
        const Samples samples = decoding.Read();
        EXPECT_NEAR(static_cast<double>(samples.size()), static_cast<double>(expected.size()), 2 * 1152);
        return WorstDecibels(samples, expected);
    }
};

} // namespace

TEST_F(NyMpegDecoderTest, FilesOfEncodersSoundAsWithMpg123)
{
    const std::tuple<int, int, const char*> cases[]{
        {44100, 2, "lame -t -b 128"},
        {48000, 2, "lame -t -b 320 -m s -p"},
        {44100, 2, "lame -t -V 2"},
        {32000, 1, "lame -t -b 64 --resample 32"},
        {24000, 2, "lame -t -b 64 --resample 24"},
        {22050, 1, "lame -t -b 32 --resample 22.05"},
        {16000, 2, "lame -t -b 48 --resample 16"},
        {12000, 1, "lame -t -b 32 --resample 12"},
        {11025, 2, "lame -t -b 48 --resample 11.025"},
        {8000, 2, "lame -t -b 32 --resample 8"},
        {44100, 2, "twolame -b 384 -m s -p"},
        {48000, 2, "twolame -b 128 -m j"},
        {44100, 1, "twolame -b 48"},
        {32000, 2, "twolame -b 96 -m d"},
        {22050, 2, "twolame -b 160"},
    };
    for (const auto& [rate, channels, encoder] : cases) {
        MakeSound("in.wav", rate, channels);
        Run(encoder + " in.wav out.mp3"s);
        const std::string whole = folder.Read("out.mp3");
        // The second cut lands inside a frame: layer 3 at 48000 Hz and 320 kbit/s has 960 bytes in
        // each, so it falls 740 bytes into the second. Data that the next frames borrow from
        // earlier ones may then be gone.
        for (const std::size_t cut : {0, 1700}) {
            SCOPED_TRACE(encoder + " from "s + std::to_string(cut));
            folder.Write("out.mp3", whole.substr(cut));
            const NyAudioSample sample = Load("out.mp3");
            const Samples expected = DecodeWithMpg123("out.mp3");
            EXPECT_EQ(sample.sampleRate, rate);
            EXPECT_NEAR(sample.SampleCount(), static_cast<double>(expected.size()) / channels, 1152);
            EXPECT_LT(WorstDecibels(Interleave(sample), expected, 32767), MostError);
        }
    }
}

TEST_F(NyMpegDecoderTest, ACutStreamMayBeginWithAFrameThatTellsOfIt)
{
    constexpr int FrameLength = 2 * 1152;
    MakeSound("in.wav", 44100, 2);
    Run("lame -b 128 in.wav whole.mp3 && ffmpeg -ss 0.3 -i whole.mp3 -c copy told.mp3"
        " && ffmpeg -i told.mp3 -c copy -write_xing 0 plain.mp3");
    const auto told = Interleave(Load("told.mp3"));
    const auto plain = Interleave(Load("plain.mp3"));
    // The info frame at the start of told.mp3 is played like any other and adds 2304 values. The
    // sizes have to agree first, since std::equal does not look for the end of plain.
    ASSERT_EQ(told.size(), plain.size() + FrameLength);
    EXPECT_TRUE(std::equal(told.begin() + FrameLength, told.end(), plain.begin()));
}

TEST_F(NyMpegDecoderTest, FramesAreFoundInWhatLiesAroundThem)
{
    MakeSound("plain.mp2", 44100, 2);
    Run("ffmpeg -i plain.mp2 -c copy -f mpeg program.mp3 && ffmpeg -i plain.mp2 -c copy -f wav wave.mp3");
    const std::string frames = folder.Read("plain.mp2");
    // The size in the tag has 7 bits to a byte: 0x10 * 128 + 1 = 2049. Those bytes are real frames
    // that have to be skipped with the tag, and the 0xFF in the last 128 bytes resemble the start
    // of a header.
    folder.Write("tags.mp3",
        "ID3\3\0\0\0\0\x10\1"s + frames.substr(0, 2049) + frames + "TAG" + std::string(125, '\xFF'));
    folder.Write("info.mp3", "INFO\0\0\x08\0"s + frames.substr(0, 2048) + frames);
    // A complete header, for a frame of 417 bytes. In pair.mp3 the second one comes after 504
    // bytes, so the two do not confirm each other.
    const std::string falseHeader = "\xFF\xFB\x90\0"s;
    folder.Write("junk.mp3", falseHeader + std::string(1720, '\xFF') + frames);
    folder.Write("pair.mp3", falseHeader + std::string(500, '?') + falseHeader + "???" + frames);
    folder.Write("cut.mp3", frames.substr(0, 4) + std::string(100, '?') + frames);
    MakeSound("single.mp2", 44100, 1);
    folder.Write("switching.mp3", frames + folder.Read("single.mp2").substr(0, 100));
    for (const char* const name : {"program.mp3", "wave.mp3", "tags.mp3", "info.mp3", "junk.mp3", "pair.mp3",
             "cut.mp3", "switching.mp3"})
        EXPECT_TRUE(Interleave(Load(name)) == Interleave(Load("plain.mp2"))) << name;

    Frames one(Mpeg1, 2, 0);
    one.Add(Single, 0, false, [] {});
    folder.Write("short.mp3", one.Bytes() + "TAG" + std::string(125, ' '));
    EXPECT_EQ(Load("short.mp3").SampleCount(), 1152);
    folder.Write("damaged.mp3", one.Bytes() + std::string(1500, '?') + one.Bytes());
    EXPECT_EQ(Load("damaged.mp3").SampleCount(), 2 * 1152);
}

TEST_F(NyMpegDecoderTest, LayersOneAndTwoInEveryMode)
{
    for (const int layer : {1, 2}) {
        for (const Version version : {Mpeg1, Mpeg2}) {
            for (const Mode mode : {Joint, Dual, Single}) {
                Frames frames(version, layer, mode - Joint);
                // The bits have to fit the smallest frame. In layer 1 that is 448 bytes at 48000
                // Hz, 3584 bits, of which header and checksum take 48.
                for (int i = 0; i < 24; ++i)
                    frames.Add(mode, i % 4, i % 3 == 0,
                        [&] { frames.WriteSparseBits(layer == 1 ? 3400 : 7000, 8); });
                EXPECT_LT(Compare(frames), MostError) << layer << ' ' << version << ' ' << mode;
            }
        }
    }
}

TEST_F(NyMpegDecoderTest, EveryWordOfEveryCodeMeansWhatItShould)
{
    Frames frames(Mpeg2, 3, 2);
    for (int table = 0; table < 32; ++table) {
        const HuffmanCode& code = PairCodes[table];
        double space = 0;
        for (const int length : code.lengths)
            space += std::ldexp(1, -length);
        // The words of a complete prefix code fill the whole space, so the sum of 2^-length is 1,
        // or 0 for a table without words. Powers of two add up without rounding.
        EXPECT_EQ(space, code.size > 0) << table;

        // A row in each frame.
        for (int x = 0; x < code.size; ++x) {
            std::vector<std::pair<int, int>> fields;
            for (int y = 0; y < code.size; ++y) {
                fields.emplace_back(code.words[x * code.size + y], code.lengths[x * code.size + y]);
                // Behind the word a value above 0 has a sign bit, and a 15 may have extra bits
                // before that. A number from 0 to 3 then sets the sign and the lowest extra bit,
                // so the value is 15 or 16.
                for (const int value : {x, y})
                    fields.emplace_back(frames.Draw(4), (value == 15 ? code.extraBits : 0) + (value > 0));
            }
            int bitCount = 0;
            for (const auto& [number, length] : fields)
                bitCount += length;
            frames.Add(Single, 0, false, [&] {
                // The borders between the regions are still drawn by chance, so the three tables
                // have to be the same. With compress at 0 no scale factors stand before the words.
                frames.WriteSideInformation({{.bitCount = bitCount,
                    .pairs = code.size,
                    .gain = 190,
                    .tables = {table, table, table},
                    .isPlain = true}});
                for (const auto& [number, length] : fields)
                    frames.bits.Write(static_cast<std::uint32_t>(number), length);
            });
        }
    }
    EXPECT_LT(Compare(frames), MostError);
}

TEST_F(NyMpegDecoderTest, LayerThreeWithAllThatEncodersLeaveUnused)
{
    for (const Version version : {Mpeg1, Mpeg2, Mpeg25}) {
        for (int frequency = 0; frequency < 3; ++frequency) {
            for (int extension = 0; extension < 4; ++extension) {
                // mpg123 places a mixed block by intensity as if it had the long bands of MPEG-1.
                const bool mayMix = version == Mpeg1 || (version == Mpeg2 && extension % 2 == 0);
                Frames frames(version, 3, frequency);
                for (int i = 0; i < 40; ++i)
                    frames.AddLayer3(extension,
                        [&] { return std::pair(BlockType(frames.Draw(4)), mayMix && frames.Draw(2)); });
                EXPECT_LT(Compare(frames), MostError) << version << ' ' << frequency << ' ' << extension;
            }
        }
    }
    // Mixed blocks of MPEG-2 with intensity stereo, left out above, are measured against ffmpeg
    // instead.
    Frames frames(Mpeg2, 3, 0);
    for (int i = 0; i < 80; ++i)
        frames.AddLayer3(i % 4, [] { return std::pair(Short, true); });
    EXPECT_LT(Compare(frames, Ffmpeg), MostError);
}

// Other decoders err here, so the same sound by mid and side alone is the measure.
TEST_F(NyMpegDecoderTest, TheHighestBandStandsInTheMiddleWhenTheRightChannelSoundsBelowIt)
{
    constexpr int MidAndSide = 2;
    constexpr int AndIntensity = 3;
    const auto decode = [](Version version, int extension, int leftGain) {
        // So that only the band below the highest has a scale factor.
        const auto [compress, scaleFactorBits] = version == Mpeg1 ? std::pair{2, 20}
            : extension == AndIntensity                           ? std::pair{4, 14}
                                                                  : std::pair{2, 10};
        std::vector<Frames::Granule> granules;
        for (int i = 0; i < (version == Mpeg1 ? 2 : 1); ++i) {
            granules.push_back(
                {.bitCount = 282, .pairs = 280, .gain = leftGain, .tables = {1, 1, 1}, .isPlain = true});
            granules.push_back({.bitCount = scaleFactorBits + 252,
                .pairs = 250,
                .gain = 200,
                .compress = compress,
                .tables = {1, 1, 1},
                .isPlain = true});
        }
        Frames frames(version, 3, version == Mpeg1 ? 2 : 0);
        for (int i = 0; i < 10; ++i) {
            frames.Add(Joint, extension, false, [&] {
                frames.WriteSideInformation(granules);
                for (const Frames::Granule& granule : granules) {
                    // A 1 in so many bits leaves the scale factors at 0 but for the last. The left
                    // channel has none to write.
                    frames.bits.Write(1, granule.compress > 0 ? scaleFactorBits : 0);
                    for (int pair = 1; pair < granule.pairs; ++pair)
                        frames.bits.Write(1, 1); // 0 and 0
                    frames.bits.Write(2, 3);     // 1 and 0
                }
            });
        }
        return Decoding(frames.Bytes()).Read();
    };
    // Each side gets half of the left channel's lines, or at the lower frequencies all. Of a mid it gets 0.7.
    for (const auto& [version, gain] : {std::pair{Mpeg1, 198}, {Mpeg2, 202}}) {
        // A step of gain is a factor of 2^(1/4), so 198 instead of 200 is 0.71 and 202 is 1.41.
        // Times the 0.71 of a mid that makes 0.5 and 1, the shares that intensity stereo gives
        // each side.
        const Samples expected = decode(version, MidAndSide, gain);
        EXPECT_GT(std::ranges::max(expected), 1000);
        EXPECT_LT(WorstDecibels(decode(version, AndIntensity, 200), expected), MostError) << version;
    }
}

TEST_F(NyMpegDecoderTest, SeekingGivesTheSamplesThatReadingDoes)
{
    for (const auto& [rate, encoder] : {std::pair{44100, "lame -t -b 96 --resample 44.1"},
             {22050, "lame -t -b 64"}, {44100, "twolame -b 192 --padding"}}) {
        MakeSound("in.wav", rate, 2);
        Run(encoder + " in.wav out.mp3"s);
        Decoding decoding(folder.Read("out.mp3"));
        const Samples all = decoding.Read();
        EXPECT_NEAR(
            static_cast<double>(decoding.decoder.GetSize()), 2.0 * static_cast<double>(all.size()), 4608);
        // The places are even, since they count the values of two channels. After 100 values read
        // at 40000, 40002 is a short step back; 36864 is 16 * 2304, the start of a frame; 33334 is
        // a jump ahead.
        for (const int place : {40000, 40002, 36864, 2, 0, 33334}) {
            decoding.decoder.Seek(2 * place);
            EXPECT_EQ(decoding.decoder.GetPosition(), 2 * place);
            EXPECT_EQ(decoding.Read(100), Samples(&all[place], &all[place + 100])) << encoder << ' ' << place;
        }
    }
}

TEST_F(NyMpegDecoderTest, TheOutputIsMixedEqualisedAndThinnedOut)
{
    // The frequencies are in radians per second: 318 Hz on the left, 14324 Hz on the right. Half
    // or a quarter of 44100 Hz has no room for the right one, hence its weight of 0 there.
    Run("ffmpeg -f lavfi -i 'aevalsrc=0.5*sin(2000*t)|0.5*sin(90000*t):d=0.5' in.wav && lame -t -b 320 "
        "in.wav out.mp3");
    const std::string bytes = folder.Read("out.mp3");
    const Samples both = Decoding(bytes).Read();
    const auto expect = [&](const Samples& samples, int stride,
                            const std::vector<std::array<double, 2>>& mixes) {
        ASSERT_EQ(samples.size() / mixes.size(), both.size() / 2 / stride);
        for (std::size_t i = 4000; i < 5000; ++i) {
            const auto [left, right] = mixes[i % mixes.size()];
            // With two mixes and a stride of 1, i = 4001 is the second channel of pair 2000, so at
            // is 4000. With one mix and a stride of 4 it is 32008.
            const std::size_t at = 2 * (i / mixes.size() * stride);
            ASSERT_NEAR(samples[i], left * both[at] + right * both[at + 1], 200) << i;
        }
    };
    expect(Decoding(bytes, Channels::One).Read(), 1, {{0.5, 0.5}});
    expect(Decoding(bytes, Channels::One, NyMpegDecoder::Rate::Quarter).Read(), 4, {{0.5, 0}});

    Decoding thinned(bytes, Channels::One, NyMpegDecoder::Rate::Half);
    thinned.decoder.SetEqualizer({0, 1}); // the lowest subband takes their mean
    expect(thinned.Read(), 2, {{0.25, 0}});

    Decoding swapped(bytes);
    std::swap(swapped.decoder.stereoMix[0], swapped.decoder.stereoMix[1]);
    NyHybridFilter::Lines lowOnly{};
    // 100 of the 576 lines reach to about 3800 Hz, which keeps the left tone at half and drops the
    // right one. The swap puts what is left into the second channel.
    std::fill_n(lowOnly.begin(), 100, 0.5f);
    swapped.decoder.SetLineEqualizer(lowOnly);
    expect(swapped.Read(), 1, {{0, 0}, {0.5, 0}});
}
