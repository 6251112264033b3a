#include "audiofiles/NyAudioSample.h"

#include "core/NyException.h"
#include "io/streams/NyStream.h"
#include "platform/vector/VectorArithmetic.h"

#include <FLAC/stream_decoder.h>

#include <cmath>
#include <exception>
#include <limits>
#include <memory>

// The reader of NyAudioSample for FLAC.

namespace {

// What libFLAC calls while it decodes a stream from its start to its end. No exception may cross it.
struct NyFlacClientData {
    static FLAC__StreamDecoderReadStatus FlacReadCallback(
        const FLAC__StreamDecoder*, FLAC__byte* buffer, size_t* size, void* client)
    {
        try {
            *size = static_cast<NyFlacClientData*>(client)->source.Read(buffer, *size);
            return *size > 0 ? FLAC__STREAM_DECODER_READ_STATUS_CONTINUE
                             : FLAC__STREAM_DECODER_READ_STATUS_END_OF_STREAM;
        } catch (...) {
            return FLAC__STREAM_DECODER_READ_STATUS_ABORT;
        }
    }

    static void FlacMetadataCallback(
        const FLAC__StreamDecoder*, const FLAC__StreamMetadata* block, void* client)
    {
        if (block->type == FLAC__METADATA_TYPE_STREAMINFO)
            static_cast<NyFlacClientData*>(client)->info = block->data.stream_info;
    }

    static FLAC__StreamDecoderWriteStatus FlacWriteCallback(const FLAC__StreamDecoder*,
        const FLAC__Frame* frame, const FLAC__int32* const* channels, void* client)
    {
        auto* const data = static_cast<NyFlacClientData*>(client);
        try {
            if (data->Append(frame->header, channels))
                return FLAC__STREAM_DECODER_WRITE_STATUS_CONTINUE;
        } catch (...) {
            data->failure = std::current_exception();
        }
        return FLAC__STREAM_DECODER_WRITE_STATUS_ABORT;
    }

    // An error in a frame is passed over: the checksum of the whole stream tells whether samples were lost.
    static void FlacErrorCallback(const FLAC__StreamDecoder*, FLAC__StreamDecoderErrorStatus, void*) { }

    bool IsSupported() const
    {
        constexpr unsigned LowestRate = 11000;
        return info.bits_per_sample >= 8 && info.total_samples > 0 && info.sample_rate >= LowestRate
            && info.channels >= 1 && info.channels <= NyAudioSample::MaxChannels;
    }

    // Room for what the file announces, as far as a file of its size is likely to hold it.
    void Prepare()
    {
        constexpr std::uint64_t MostSamplesPerByte = 4;
        const std::uint64_t likely =
            static_cast<std::uint64_t>(source.GetSize()) * MostSamplesPerByte / info.channels;
        sample.SetFormat(static_cast<int>(info.channels), info.sample_rate, 0, false);
        sample.bits = static_cast<int>(info.bits_per_sample);
        sample.isFloatSource = false;
        sample.Reserve(static_cast<int>(
            std::min<std::uint64_t>({info.total_samples, likely, std::numeric_limits<int>::max()})));
    }

    bool Append(const FLAC__FrameHeader& frame, const FLAC__int32* const* channels)
    {
        if (static_cast<int>(frame.channels) != sample.ChannelCount())
            return false;
        const int start = sample.Extend(frame.blocksize);
        const float scale = std::ldexp(1.0f, 1 - sample.bits);
        for (int channel = 0; channel < sample.ChannelCount(); ++channel)
            ConvertInt32ToFloat(
                sample.Channel(channel) + start, channels[channel], static_cast<int>(frame.blocksize), scale);
        return true;
    }

    NyStream& source;
    NyAudioSample& sample;
    FLAC__StreamMetadata_StreamInfo info{};
    std::exception_ptr failure{}; // to keep the samples, such as for want of memory
};

} // namespace

void NyAudioSample::LoadFlac(NyStream& stream)
{
    Clear();
    NyFlacClientData client{stream, *this};
    const std::unique_ptr<FLAC__StreamDecoder, decltype(&FLAC__stream_decoder_delete)> decoder(
        FLAC__stream_decoder_new(), FLAC__stream_decoder_delete);
    if (!decoder)
        throw NyException("Error allocating flac decoder.");
    FLAC__stream_decoder_set_md5_checking(decoder.get(), true);
    // Without the four callbacks for seeking: the stream is only read through.
    const auto status = FLAC__stream_decoder_init_stream(decoder.get(), client.FlacReadCallback, nullptr,
        nullptr, nullptr, nullptr, client.FlacWriteCallback, client.FlacMetadataCallback,
        client.FlacErrorCallback, &client);
    if (status != FLAC__STREAM_DECODER_INIT_STATUS_OK)
        throw NyException("Error initializing flac decoder.");

    if (FLAC__stream_decoder_process_until_end_of_metadata(decoder.get()) && client.IsSupported()) {
        client.Prepare();
        if (FLAC__stream_decoder_process_until_end_of_stream(decoder.get())
            && FLAC__stream_decoder_finish(decoder.get()))
            return;
    }
    if (client.failure)
        std::rethrow_exception(client.failure);
    throw NyException("Could not load flac file.");
}
