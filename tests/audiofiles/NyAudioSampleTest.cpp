/*
 * Loads sound files through NyAudioSample and checks sample values, rates, depths and error
 * messages. Intact files are made by ffmpeg or flac, and many are compared with ffmpeg's own
 * decoding, while small or broken ones are put together byte by byte with Bytes, Format and
 * OwnFile. The last test damages good files at random and asks only that loading ends or is
 * refused with a NyException.
 */
#include "tests/audiofiles/AudioFilesTest.h"

#include <gmock/gmock.h>

#include <random>

using namespace std::string_literals;
using testing::ElementsAre;
using testing::FloatNear;
using testing::HasSubstr;
using testing::Pointwise;

namespace {

// Joins the numbers as they lie in memory, so the type of each argument sets its width: short{0}
// adds two bytes, 0 four and 0.0 eight.
template <class... Numbers>
std::string Bytes(Numbers... numbers)
{
    return (std::string(reinterpret_cast<const char*>(&numbers), sizeof numbers) + ...);
}

// The fields after the length take 2 + 2 + 4 + 4 + 2 + 2 = 16 bytes, the default length; another
// value leaves the fields as they are.
std::string Format(short tag, short channels, short bits, int length = 16)
{
    return "fmt " + Bytes(length, tag, channels, 44100, 0, short{0}, bits);
}

std::string OwnFile(int channels, int samples, const std::string& data)
{
    return "YAF1" + std::string(32, '?') + Bytes(48000, channels, samples, -0.5f, 0.0) + data;
}

const std::string Wave = "RIFF....WAVE";
const std::string Aiff = "FORM....AIFF";
const std::string Common = "COMM\0\0\0\x12\0\1\0\0\0\0\0\x10"s; // but for the rate

} // namespace

TEST_F(AudioFilesTest, LosslessFilesHoldWhatFfmpegReads)
{
    const struct {
        const char* name;
        int channels;
        const char* options;
        int bits;
    } cases[]{
        {"a.wav", 1, "-c:a pcm_u8", 8},
        {"b.WAV", 2, "-c:a pcm_s16le", 16},
        {"c.wav", 8, "-c:a pcm_s24le", 24},
        {"d.wav", 3, "-c:a pcm_s32le", 32},
        {"wave.dat", 2, "-c:a pcm_f32le -f wav", 32},
        {"a.aiff", 2, "-c:a pcm_s8", 8},
        {"b.aif", 1, "-c:a pcm_s16be", 16},
        {"c.aifc", 2, "-c:a pcm_s24be -f aiff", 24},
        {"aiff", 6, "-c:a pcm_s32be -f aiff", 32},
        {"a.flac", 2, "-sample_fmt s16", 16},
        {"flac", 5, "-sample_fmt s32 -f flac", 24},
    };
    for (const auto& [name, channels, options, bits] : cases) {
        MakeSound(name, 22050, channels, options);
        Run("ffmpeg -y -i "s + name + " -f f32le expected");
        const NyAudioSample sample = Load(name);
        EXPECT_EQ(sample.sampleRate, 22050) << name;
        EXPECT_EQ(sample.bits, bits) << name;
        // 16 bits give 2^-15. More than 24 bits are treated as 24, as a float holds no finer steps
        // near full scale.
        const float step = std::ldexp(1.0f, 1 - std::min(bits, 24)); // full scale is one step lower here
        EXPECT_THAT(Interleave(sample), Pointwise(FloatNear(2 * step), ReadNumbers<float>("expected")))
            << name;
    }
}

TEST_F(AudioFilesTest, FlacOfAnyDepthHasFullScaleAndDamageIsNoticed)
{
    // A 24-bit container with 20 valid bits. 0x400000 is half of full scale and 0x800000 the
    // lowest value, hence 0.5 and -1.
    std::string wave = Wave + "fmt "
        + Bytes(40, short{-2}, short{1}, 44100, 3 * 44100, short{3}, short{24}, short{22}, short{20}, 4)
        + "\1\0\0\0\0\0\x10\0\x80\0\0\xAA\0\x38\x9B\x71"s + "data" + Bytes(6) + "\0\0\x40\0\0\x80"s;
    wave.replace(4, 4, Bytes(static_cast<int>(wave.size()) - 8));
    folder.Write("20.wav", wave);
    Run("flac 20.wav");
    EXPECT_THAT(Interleave(Load("20.flac")), ElementsAre(0.5, -1));

    MakeSound("good.flac", 44100, 2);
    std::string bytes = folder.Read("good.flac");
    folder.Write("cut.flac", bytes.substr(0, bytes.size() / 2));
    bytes[bytes.size() / 2] ^= 4;
    folder.Write("flipped.flac", bytes);
    MakeSound("slow.flac", 8000, 1);
    for (const char* const name : {"cut.flac", "flipped.flac", "slow.flac"})
        EXPECT_EQ(ErrorOfLoading(name), "Could not load flac file.") << name;
}

TEST(NyAudioSample, TakesNoMoreMemoryThanTheHostCanSpare)
{
    // 2^27 samples * 8 channels * 4 bytes are 4 GiB. The refused call must leave the one sample in
    // place.
    constexpr int SamplesOfFourGiB = 1 << 27;
    NyAudioSample sample;
    sample.SetSize(8, 1);
    EXPECT_THROW(sample.Extend(SamplesOfFourGiB), NyException);
    EXPECT_EQ(sample.SampleCount(), 1);
}

TEST_F(AudioFilesTest, ChunksAreWalkedAndTheOwnFormatIsScaledByItsPeak)
{
    // Chunks of odd length are followed by one padding byte: LIST has 1 byte and fmt 17. The
    // data's 10 bytes hold two frames of 4, and the 9 left over must not appear as a third.
    folder.Write("odd.wav",
        Wave + "LIST" + Bytes(1) + "xx" + Format(1, 2, 16, 17) + "xx" + "data"
            + Bytes(10, short{32767}, short{0}, 5, short{9}));
    const NyAudioSample wave = Load("odd.wav");
    ASSERT_EQ(wave.SampleCount(), 2);
    // Reads one value before and one after the samples as well, both of which must be 0.
    EXPECT_THAT(std::vector(wave.Channel(0) - 1, wave.Channel(0) + 3), ElementsAre(0, 1, testing::_, 0));

    // 0xAC45 is 44101, and the exponent halves it to 22050.5, which is rounded up. The sound data
    // starts after an offset of one byte, so x is skipped.
    folder.Write(
        "half.aif", Aiff + Common + "\x40\x0D\xAC\x45\0\0\0\0\0\0SSND\0\0\0\x0B\0\0\0\1\0\0\0\0x\x7F\xFF"s);
    EXPECT_EQ(Load("half.aif").sampleRate, 22051);
    EXPECT_THAT(Interleave(Load("half.aif")), ElementsAre(1));

    // The channels lie one after the other. With the peak -0.5, full scale becomes -0.5, and
    // -2^30, which is minus half, becomes 0.25.
    folder.Write("own", OwnFile(2, 2, Bytes(2147483647, 0, -1073741824, 0)));
    EXPECT_THAT(Interleave(Load("own")), ElementsAre(-0.5, 0.25, 0, 0));
}

TEST_F(AudioFilesTest, WhatCannotBeReadIsRefusedWithItsReason)
{
    const std::string sound = "SSND\0\0\0\x0A\0\0\0\0\0\0\0\0xx"s;
    // Lengths in the headers may promise more than follows: 0x7FFFFFFF bytes are announced where
    // four are given. Two bytes of 16-bit stereo are less than one frame, hence the empty file.
    const std::tuple<const char*, std::string, const char*> cases[]{
        {"a.wav", "RIFF", "Invalid file contents. No WAVe header found."},
        {"a.wav", "RIFF....AVI ", "Note a WAVe file."},
        {"a.wav", Wave + "loop" + Bytes(-8), "No chunk identifier found."},
        {"a.wav", Wave + Format(1, 1, 16, 0) + "data" + Bytes(2, 0), "No format chunk found."},
        {"a.wav", Wave + Format(-2, 1, 16) + "data" + Bytes(2, 0), "Invalid WAVe file format tag contents."},
        {"a.wav", Wave + Format(3, 1, 64) + "data" + Bytes(8, 0.0), "Invalid source bitrate."},
        {"a.wav", Wave + Format(1, 9, 8) + "data" + Bytes(9, 0.0, 0), "1 to 8 channels"},
        {"a.wav", Wave + "data" + Bytes(2, 0), "No format chunk found."},
        {"a.wav", Wave + Format(1, 1, 16) + "data" + Bytes(0), "Invalid data chunk length."},
        {"a.wav", Wave + Format(1, 1, 8) + "data" + Bytes(0x7FFFFFFF, 0), "Could not load WAV samples."},
        {"a.wav", Wave + Format(1, 2, 16) + "data" + Bytes(2, 0), "Empty audio file."},
        {"a.aif", "FORM....AIFC", "not an AIFF standard file."},
        {"a.aif", Aiff + Common + "\x7F\xFF\x80\0\0\0\0\0\0\0"s + sound, "Invalid sample rate."},
        {"a.aif", Aiff + Common + "\x40\x0E\xAC\x44\0\0\0\0\0\0"s,
            "Could not read required data from stream."},
        {"a.nyaf", OwnFile(1, 0, {}), "Invalid YAF header."},
        {"a.nyaf", OwnFile(8, 0x7FFFFFFF, "xxxx"), "Could not load samples."},
        {"a.mp3", std::string(2000, '\0') + "\xFF\xFB\x90\0"s, "Error initializing MPEG decoder."},
        {"a.mp3", "\xFF\xE5\x90\0"s,
            "Error initializing MPEG decoder."}, // layer II at the lowest frequencies
        {"a.mp3", Wave + Format(1, 1, 16), "Invalid MPEG header in WAVe file."},
        {"a.mp3", "\0\0\1\xBA........\0\0\1\xC0\0\x09\x80........"s, "MPEG stream header error."},
        {"a.mp3", "\0\0\1\xBA........\0\0\1\xBB\0\x09......\xE0..\0\0\1\xC0\0\5\x0F\xFF\xFB\x90\0"s,
            "MPEG stream header error."},
        {"a.txt", "Some words.", "Unknown audio format"},
        {"a.txt", "\xFF\xFEW\0o\0r\0d\0s\0"s, "Unknown audio format"}, // begins like a frame of layer I
    };
    for (const auto& [name, contents, reason] : cases) {
        folder.Write(name, contents);
        EXPECT_THAT(ErrorOfLoading(name), HasSubstr(reason));
    }
}

// For the sanitisers to watch.
TEST_F(AudioFilesTest, DamagedFilesAreReadOrRefused)
{
    std::mt19937 random(1);
    for (const char* const name : {"a.wav", "a.aif", "a.flac", "a.mp3", "a.mp2", "a.mpg"}) {
        MakeSound(name, 32000, 2, "-t 0.1");
        const std::string whole = folder.Read(name);
        for (int round = 0; round < 100; ++round) {
            // Every fourth round also cuts the file but leaves at least one byte. Odd rounds then
            // hit only the first 100 bytes, and even ones the whole file, as -1 becomes the
            // largest size.
            std::string bytes = whole.substr(0, whole.size() - random() % whole.size() * (round % 4 == 0));
            for (int i = 0; i < 8; ++i)
                bytes[random() % std::min<std::size_t>(bytes.size(), round % 2 ? 100 : -1)] =
                    static_cast<char>(random());
            folder.Write("damaged", bytes);
            // ErrorOfLoading catches NyException, so only another exception fails here.
            EXPECT_NO_THROW(ErrorOfLoading("damaged"));
        }
    }
}
