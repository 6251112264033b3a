/*
 * Times the decoding of an MP3 and a FLAC file by the library beside mpg123 and libFLAC. Each
 * benchmark first lets ffmpeg write its own file into a temporary folder, outside the timed loop.
 * Every round then opens that file anew, so that opening it and reading its headers are in the
 * time.
 */
#include "audiofiles/NyAudioSample.h"
#include "audiofiles/mpeg/NyMpegDecoder.h"
#include "io/streams/NyStdFileStream.h"
#include "tests/support/TemporaryFolder.h"

#include <FLAC/stream_decoder.h>
#include <benchmark/benchmark.h>
#include <mpg123.h>

// Half a minute of stereo noise and tones, encoded by ffmpeg. Layer III is decoded to 16 bits in blocks on
// both sides. libFLAC alone checks the sum and drops the samples; here they are converted and kept as well.
namespace {

struct EncodedFile {
    explicit EncodedFile(const std::string& name)
        : path(folder / name)
    {
        // The ending chooses the sample format as well as the encoder: sound.mp3 is made from
        // planar s16p, sound.flac from interleaved s16.
        const std::string command =
            "ffmpeg -v error -f lavfi -i 'aevalsrc=0.3*sin(2000*t)+random(0)/9|random(1)/9:d=30' "
            "-b:a 192k -sample_fmt "
            + std::string(name.ends_with("mp3") ? "s16p " : "s16 ") + path;
        if (std::system(command.c_str()) != 0)
            std::abort();
    }

    // Must stay before path, since members are initialised in this order and path is built from
    // folder.
    TemporaryFolder folder;
    std::string path;
};

void Mp3(benchmark::State& state)
{
    const EncodedFile file("sound.mp3");
    std::array<std::uint8_t, 16384> block;
    for (auto _ : state) {
        NyStdFileStream stream(FromSystemPath(file.path), NyStdFileStream::OpenRead);
        NyByteSource source(stream);
        while (!ProbeMpegHeader(source))
            source.Skip(1);
        for (NyMpegDecoder decoder(source); decoder.Read(block.data(), block.size()) > 0;) { }
    }
}

void Mp3Mpg123(benchmark::State& state)
{
    const EncodedFile file("sound.mp3");
    std::array<std::uint8_t, 16384> block;
    for (auto _ : state) {
        mpg123_handle* const decoder = mpg123_new(nullptr, nullptr);
        mpg123_open(decoder, file.path.c_str());
        // The first call reports a new format instead of plain success, so the loop waits for
        // MPG123_DONE and does not stop at other results.
        for (std::size_t size; mpg123_read(decoder, block.data(), block.size(), &size) != MPG123_DONE;) { }
        mpg123_delete(decoder);
    }
}

void Flac(benchmark::State& state)
{
    const EncodedFile file("sound.flac");
    for (auto _ : state)
        NyAudioSample().LoadFile(FromSystemPath(file.path));
}

void FlacAlone(benchmark::State& state)
{
    const EncodedFile file("sound.flac");
    const auto drop = [](auto...) { return FLAC__STREAM_DECODER_WRITE_STATUS_CONTINUE; };
    for (auto _ : state) {
        FLAC__StreamDecoder* const decoder = FLAC__stream_decoder_new();
        // libFLAC leaves this check off by default and accepts the setting only before the decoder
        // is initialised.
        FLAC__stream_decoder_set_md5_checking(decoder, true);
        FLAC__stream_decoder_init_file(
            decoder, file.path.c_str(), drop, nullptr, [](auto...) {}, nullptr);
        FLAC__stream_decoder_process_until_end_of_stream(decoder);
        FLAC__stream_decoder_delete(decoder);
    }
}

} // namespace

BENCHMARK(Mp3)->Unit(benchmark::kMillisecond);
BENCHMARK(Mp3Mpg123)->Unit(benchmark::kMillisecond);
BENCHMARK(Flac)->Unit(benchmark::kMillisecond);
BENCHMARK(FlacAlone)->Unit(benchmark::kMillisecond);
