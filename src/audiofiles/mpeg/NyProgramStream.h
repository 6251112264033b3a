#pragma once

#include "audiofiles/mpeg/NyByteSource.h"

// One of the streams whose packets take turns in an MPEG-1 program stream.
class NyProgramStream final : public NyStream {
public:
    static constexpr std::uint32_t PackStartCode = 0x1BA;
    static constexpr std::uint8_t FirstAudioStream = 0xC0;

    // Whether a stream is looked for that the program's list lacks.
    enum class SystemHeader { Believed, Skipped };

    NyProgramStream(
        NyByteSource& program, std::uint8_t streamID, SystemHeader systemHeader = SystemHeader::Believed);

    // Whether a first packet was found.
    bool IsOpen() override { return isOpen; }
    NyStream* GetSubstream() override { return &source; }
    std::size_t Read(void* buffer, std::size_t size) override;
    bool IsEnd() override { return hasEnded; }

private:
    bool FindPacket();
    bool EnterPacket();
    bool ReadSystemHeader();

    NyByteSource& source;
    std::uint8_t id;
    SystemHeader header;
    std::size_t payloadLeft = 0;
    bool isOpen = FindPacket();
    bool hasEnded = !isOpen;
};
