/*
 * Defines the binary interface between a VST 2.4 host and a plug-in. The host calls through the
 * function pointers in AEffect, and the plug-in calls back through a Vst2HostCallback; both pass
 * an opcode and general arguments whose meaning depends on it. The other records are what those
 * arguments point to. Order, types and sizes of the fields are a contract with separately built
 * programs, and static assertions guard several of them.
 */
#pragma once

#include <cstddef>
#include <cstdint>

// The records and numbers that a VST 2.4 host and a plug-in exchange.

struct AEffect;

using Vst2HostCallback = std::intptr_t (*)(
    AEffect* effect, std::int32_t opcode, std::int32_t index, std::intptr_t value, void* ptr, float opt);
using Vst2Dispatcher = Vst2HostCallback;
using Vst2Process = void (*)(AEffect* effect, float** inputs, float** outputs, std::int32_t count);
using Vst2ProcessDouble = void (*)(AEffect* effect, double** inputs, double** outputs, std::int32_t count);

// Packs four characters into a number, the first into the highest byte: "VstP" gives 0x56737450.
// The array of 5 counts the final zero, so a literal of another length does not compile.
constexpr std::int32_t FourCharCode(const char (&code)[5])
{
    std::uint32_t value = 0;
    // The cast to unsigned char keeps a character above 127 from being sign-extended over the
    // bytes already placed.
    for (int i = 0; i < 4; ++i)
        value = value << 8 | static_cast<unsigned char>(code[i]);
    return static_cast<std::int32_t>(value);
}

// What the entry point hands to the host: the host calls the plug-in through it.
struct AEffect {
    static constexpr std::int32_t Magic = FourCharCode("VstP");

    // The fields must keep their order, since the host reads them by offset.
    std::int32_t magic = Magic;
    Vst2Dispatcher dispatcher = nullptr;
    Vst2Process process = nullptr; // adds to the outputs
    void (*setParameter)(AEffect* effect, std::int32_t index, float value) = nullptr;
    float (*getParameter)(AEffect* effect, std::int32_t index) = nullptr;
    std::int32_t numPrograms = 0;
    std::int32_t numParams = 0;
    std::int32_t numInputs = 0;
    std::int32_t numOutputs = 0;
    // A combination of Vst2EffectFlags; AudioEffectX::setEditor changes only the editor bit.
    std::int32_t flags = 0;
    std::intptr_t reservedForHost[2] = {};
    std::int32_t initialDelay = 0;
    std::int32_t realQualities = 0;
    std::int32_t offQualities = 0;
    float ioRatio = 1;
    void* object = nullptr; // the AudioEffectX behind the record
    void* user = nullptr;
    std::int32_t uniqueID = 0;
    std::int32_t version = 0;
    Vst2Process processReplacing = nullptr;
    Vst2ProcessDouble processDoubleReplacing = nullptr;
    char reserved[56] = {};
};
// These offsets need pointers of 8 bytes: the magic number is padded to 8, and four function
// pointers bring numPrograms to 40. With 4-byte pointers the assertion stops the build.
static_assert(
    offsetof(AEffect, numPrograms) == 40 && offsetof(AEffect, object) == 96 && sizeof(AEffect) == 192);

// Single bits to be combined: an editor and replacing output together give 17.
enum Vst2EffectFlags : std::int32_t {
    effFlagsHasEditor = 1,
    effFlagsCanReplacing = 16,
    effFlagsProgramChunks = 32,
    effFlagsIsSynth = 256,
};

// From the host to the plug-in.
enum Vst2EffectOpcode : std::int32_t {
    // The numbers are fixed by the interface and have gaps, so each is written out. An opcode
    // listed here is not necessarily handled: AudioEffectX::Dispatch answers the rest with 0.
    effOpen = 0,
    effClose = 1,
    effSetProgram = 2,
    effGetProgram = 3,
    effGetProgramName = 5,
    effGetParamLabel = 6,
    effGetParamDisplay = 7,
    effGetParamName = 8,
    effSetSampleRate = 10,
    effSetBlockSize = 11,
    effMainsChanged = 12,
    effEditGetRect = 13,
    effEditOpen = 14,
    effEditClose = 15,
    effEditIdle = 19,
    effIdentify = 22,
    effGetChunk = 23,
    effSetChunk = 24,
    effProcessEvents = 25,
    effCanBeAutomated = 26,
    effGetInputProperties = 33,
    effGetOutputProperties = 34,
    effGetPlugCategory = 35,
    effSetSpeakerArrangement = 42,
    effGetEffectName = 45,
    effGetVendorString = 47,
    effGetProductString = 48,
    effGetVendorVersion = 49,
    effCanDo = 51,
    effGetTailSize = 52,
    effGetVstVersion = 58,
    effEditKeyDown = 59,
    effEditKeyUp = 60,
    effSetEditKnobMode = 61,
    effGetSpeakerArrangement = 69,
    effStartProcess = 71,
    effStopProcess = 72,
};

// From the plug-in to the host.
enum Vst2HostOpcode : std::int32_t {
    // These numbers are separate from the effect opcodes: 1 means effClose in one direction and
    // audioMasterVersion in the other.
    audioMasterAutomate = 0,
    audioMasterVersion = 1,
    audioMasterWantMidi = 6,
    audioMasterGetTime = 7,
    audioMasterProcessEvents = 8,
    audioMasterIOChanged = 13,
    audioMasterSizeWindow = 15,
    audioMasterGetSampleRate = 16,
    audioMasterGetBlockSize = 17,
    audioMasterUpdateDisplay = 42,
};

struct VstTimeInfo {
    double samplePos;
    double sampleRate;
    double nanoSeconds;
    double ppqPos; // quarter notes, as all musical positions
    // In quarter notes per minute: at 120, ppqPos advances by 2 each second.
    double tempo;
    double barStartPos;
    double cycleStartPos;
    double cycleEndPos;
    std::int32_t timeSigNumerator;
    std::int32_t timeSigDenominator;
    std::int32_t smpteOffset;
    std::int32_t smpteFrameRate;
    std::int32_t samplesToNextClock;
    std::int32_t flags;
};
// Eight doubles and six 32-bit integers, 64 + 24 bytes, without padding.
static_assert(sizeof(VstTimeInfo) == 88);

// The low bits describe the transport and automation, while the Valid bits tell which fields of
// VstTimeInfo are filled in. Check the matching bit before using a field.
enum VstTimeInfoFlags : std::int32_t {
    kVstTransportChanged = 0x0001,
    kVstTransportPlaying = 0x0002,
    kVstTransportCycleActive = 0x0004,
    kVstAutomationWriting = 0x0040,
    kVstAutomationReading = 0x0080,
    kVstPpqPosValid = 0x0200,
    kVstTempoValid = 0x0400,
    kVstBarsValid = 0x0800,
    kVstCyclePosValid = 0x1000,
    kVstTimeSigValid = 0x2000,
};

inline constexpr std::int32_t kVstMidiType = 1;

struct VstMidiEvent {
    std::int32_t type = kVstMidiType;
    std::int32_t byteSize = 32;
    // Position in samples from the start of the current block.
    std::int32_t deltaFrames = 0;
    std::int32_t flags = 0;
    std::int32_t noteLength = 0;
    std::int32_t noteOffset = 0;
    std::uint8_t midiData[4] = {};
    std::int8_t detune = 0;
    std::int8_t noteOffVelocity = 0;
    std::int8_t reserved[2] = {};
};
// Six integers take 24 bytes and the single-byte fields 8, which agrees with the default of
// byteSize.
static_assert(sizeof(VstMidiEvent) == 32);

// `events` holds numEvents pointers: the record is as long as it needs to be.
struct VstEvents {
    std::int32_t numEvents;
    std::intptr_t reserved;
    // Declared with one element, but sendEvents allocates room for as many as it needs. Neither
    // sizeof nor a plain copy of the record covers more than the first.
    VstMidiEvent* events[1];
};

struct VstPinProperties {
    char label[64];
    std::int32_t flags;
    std::int32_t arrangementType;
    char shortLabel[8];
    char reserved[48];
};
// 64 + 4 + 4 + 8 + 48 bytes.
static_assert(sizeof(VstPinProperties) == 128);

enum VstPinFlags : std::int32_t {
    kVstPinIsActive = 1,
    kVstPinIsStereo = 2,
    kVstPinUseSpeaker = 4,
};

enum VstSpeakerArrangementType : std::int32_t {
    kSpeakerArrMono = 0,
    kSpeakerArrStereo = 1,
    kSpeakerArr80Music = 25,
};

struct VstSpeakerProperties {
    float azimuth;
    float elevation;
    float radius;
    float reserved;
    char name[64];
    std::int32_t type;
    char future[28];
};

struct VstSpeakerArrangement {
    std::int32_t type;
    // How many entries of `speakers` count; the array itself has a fixed size of 8.
    std::int32_t numChannels;
    VstSpeakerProperties speakers[8];
};
// Two integers, then eight speakers of 16 + 64 + 4 + 28 = 112 bytes each.
static_assert(sizeof(VstSpeakerArrangement) == 8 + 8 * 112);

struct ERect {
    // Edges rather than a size: the width is right - left and the height is bottom - top.
    std::int16_t top;
    std::int16_t left;
    std::int16_t bottom;
    std::int16_t right;
};

// A key press: the character, or the number of a key that has none.
struct VstKeyCode {
    // AudioEffectX::Dispatch fills this record by position, so a change in the order of the fields
    // would mix up its arguments.
    std::int32_t character;
    std::uint8_t virt;
    std::uint8_t modifier;
};
