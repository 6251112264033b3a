/*
 * Declares the binary contract between host and plug-in: result codes, ids, abstract interfaces
 * and plain records. A host starts at the factory, creates a component, and reaches its other
 * interfaces through queryInterface, with reference counts governing lifetime. Audio, events and
 * parameter changes then travel together in ProcessData, while the controller and its view serve
 * the user interface. Both sides are compiled apart, so field order, field widths and the order of
 * virtual functions must stay as they are; the size assertions catch some slips in the records.
 */
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

// The interfaces and records that a VST 3 host and a plug-in exchange. Each interface is known by its id; the
// order of its operations is the interface.

namespace Steinberg {

using tresult = std::int32_t;
using TBool = std::uint8_t;
using String128 = char16_t[128];

// The failure codes have mixed signs, so a result has to be compared with kResultOk; a test for
// negative values would miss most of them.
inline constexpr tresult kNoInterface = -1;
inline constexpr tresult kResultOk = 0;
// Equal to kResultOk, so the two cannot be told apart by a caller.
inline constexpr tresult kResultTrue = 0;
// Not zero, so a bare if on the result would take this "no" for a yes.
inline constexpr tresult kResultFalse = 1;
inline constexpr tresult kInvalidArgument = 2;
inline constexpr tresult kNotImplemented = 3;
inline constexpr tresult kInternalError = 4;
inline constexpr tresult kNotInitialized = 5;
inline constexpr tresult kOutOfMemory = 6;

// The 16 bytes by which classes and interfaces are known.
struct Uid {
    // Raw bytes with no closing zero; string functions must not be used on them.
    char bytes[16];

    // Writes each word with its highest byte first, whatever the byte order of the machine:
    // 0x7A4D811C becomes 7A 4D 81 1C. Byte 5, for example, is word b shifted right by 16.
    constexpr Uid(std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d)
        : bytes{}
    {
        const std::uint32_t words[] = {a, b, c, d};
        for (int i = 0; i < 16; ++i)
            bytes[i] = static_cast<char>(words[i / 4] >> (24 - 8 * (i % 4)));
    }
    // The 17 counts the closing zero of a literal, so a text that is not 16 characters long does
    // not compile.
    explicit constexpr Uid(const char (&text)[17])
        : bytes{}
    {
        for (int i = 0; i < 16; ++i)
            bytes[i] = text[i];
    }
    // Reads 16 bytes from id, which therefore must not be null. memcmp is needed because ids may
    // contain zero bytes; that of FUnknown begins with them.
    bool Equals(const char* id) const { return std::memcmp(bytes, id, sizeof bytes) == 0; }
};

// The root of the interfaces. Its three operations fill the first places of every table derived
// from it, and a pointer obtained from queryInterface carries a reference that the receiver has to
// release.
class FUnknown {
public:
    static constexpr Uid Id{0x00000000, 0x00000000, 0xC0000000, 0x00000046};

    virtual tresult queryInterface(const char* id, void** object) = 0;
    virtual std::uint32_t addRef() = 0;
    virtual std::uint32_t release() = 0;

protected:
    // Not virtual, because a virtual destructor would take places in the table and shift the
    // operations declared after it. Protected, so that nobody deletes through an interface;
    // release ends an object's life.
    ~FUnknown() = default;
};

class IBStream : public FUnknown {
public:
    static constexpr Uid Id{0xC3BF6EA2, 0x30994752, 0x9B6BF990, 0x1EE33E9B};
    enum SeekMode : std::int32_t { kIBSeekSet, kIBSeekCur, kIBSeekEnd };

    // The default argument belongs to the caller's side and does not affect the table. A stream
    // may deliver fewer bytes than count, which shows in got.
    virtual tresult read(void* buffer, std::int32_t count, std::int32_t* got = nullptr) = 0;
    virtual tresult write(void* buffer, std::int32_t count, std::int32_t* done = nullptr) = 0;
    virtual tresult seek(std::int64_t position, std::int32_t mode, std::int64_t* result = nullptr) = 0;
    virtual tresult tell(std::int64_t* position) = 0;
};

// The texts are fixed arrays inside the record, so they need no ownership: the factory copies them
// in, cut to size and ended.
struct PFactoryInfo {
    enum Flags : std::int32_t { kUnicode = 16 };

    char vendor[64];
    char url[256];
    char email[128];
    std::int32_t flags;
};

struct PClassInfo {
    char cid[16];
    std::int32_t cardinality;
    char category[32];
    char name[64];
};

// Starts with the same four fields as PClassInfo at the same offsets; the additions follow behind
// them.
struct PClassInfo2 {
    char cid[16];
    std::int32_t cardinality;
    char category[32];
    char name[64];
    std::uint32_t classFlags;
    char subCategories[128];
    char vendor[64];
    char version[64];
    char sdkVersion[64];
};

// Wide characters are used for the name, vendor and version texts, while category and
// subCategories stay char. That is why PluginFactory copies them with two different functions.
struct PClassInfoW {
    char cid[16];
    std::int32_t cardinality;
    char category[32];
    char16_t name[64];
    std::uint32_t classFlags;
    char subCategories[128];
    char16_t vendor[64];
    char16_t version[64];
    char16_t sdkVersion[64];
};
// 64 + 256 + 128 + 4 is 452, and 16 + 4 + 32 + 64 is 116: there is no padding.
static_assert(sizeof(PFactoryInfo) == 452 && sizeof(PClassInfo) == 116);
// PClassInfo2 adds 4 + 128 + 3 * 64 to 116, which is 440. In PClassInfoW the four wide texts take
// 128 bytes instead of 64, hence 256 more.
static_assert(sizeof(PClassInfo2) == 440 && sizeof(PClassInfoW) == 696);

class IPluginFactory : public FUnknown {
public:
    static constexpr Uid Id{0x7A4D811C, 0x52114A1F, 0xAED9D2EE, 0x0B43BF9F};

    virtual tresult getFactoryInfo(PFactoryInfo* info) = 0;
    virtual std::int32_t countClasses() = 0;
    virtual tresult getClassInfo(std::int32_t index, PClassInfo* info) = 0;
    // cid chooses the class and iid the interface wanted on the new object. Both point to 16 raw
    // bytes, and the reference in object belongs to the caller.
    virtual tresult createInstance(const char* cid, const char* iid, void** object) = 0;
};

// Later factories extend earlier ones at the end of the table, so a host that knows just
// IPluginFactory can use a pointer to a newer one.
class IPluginFactory2 : public IPluginFactory {
public:
    static constexpr Uid Id{0x0007B650, 0xF24B4C0B, 0xA464EDB9, 0xF00B2ABB};

    virtual tresult getClassInfo2(std::int32_t index, PClassInfo2* info) = 0;
};

class IPluginFactory3 : public IPluginFactory2 {
public:
    static constexpr Uid Id{0x4555A2AB, 0xC1234E57, 0x9B122910, 0x36878931};

    virtual tresult getClassInfoUnicode(std::int32_t index, PClassInfoW* info) = 0;
    virtual tresult setHostContext(FUnknown* context) = 0;
};

// Base of both IComponent and IEditController. A class that implements both contains it twice, and
// one override of initialize or terminate serves both copies.
class IPluginBase : public FUnknown {
public:
    static constexpr Uid Id{0x22888DDB, 0x156E45AE, 0x8358B348, 0x08190625};

    virtual tresult initialize(FUnknown* context) = 0;
    virtual tresult terminate() = 0;
};

// Edges, not a size: the width is right - left and the height bottom - top.
struct ViewRect {
    std::int32_t left;
    std::int32_t top;
    std::int32_t right;
    std::int32_t bottom;
};

// With this type the parent given to attached is an X11 window id carried in the pointer, not an
// address to read from.
inline constexpr char kPlatformTypeX11EmbedWindowID[] = "X11EmbedWindowID";

// Frame and view refer to each other, so one of them has to be named ahead.
class IPlugView;

class IPlugFrame : public FUnknown {
public:
    static constexpr Uid Id{0x367FAF01, 0xAFA94693, 0x8D4DA2A0, 0xED0882A3};

    // The plug-in asks the host for a new size here; the host tells the view of a new size through
    // onSize.
    virtual tresult resizeView(IPlugView* view, ViewRect* size) = 0;
};

class IPlugView : public FUnknown {
public:
    static constexpr Uid Id{0x5BC32507, 0xD06049EA, 0xA6151B52, 0x2B755B29};

    virtual tresult isPlatformTypeSupported(const char* type) = 0;
    // The parent window may be used from here until removed.
    virtual tresult attached(void* parent, const char* type) = 0;
    virtual tresult removed() = 0;
    virtual tresult onWheel(float distance) = 0;
    virtual tresult onKeyDown(char16_t key, std::int16_t keyCode, std::int16_t modifiers) = 0;
    virtual tresult onKeyUp(char16_t key, std::int16_t keyCode, std::int16_t modifiers) = 0;
    virtual tresult getSize(ViewRect* size) = 0;
    virtual tresult onSize(ViewRect* size) = 0;
    virtual tresult onFocus(TBool state) = 0;
    virtual tresult setFrame(IPlugFrame* frame) = 0;
    virtual tresult canResize() = 0;
    // The view may change rect in place to the nearest size that it accepts.
    virtual tresult checkSizeConstraint(ViewRect* rect) = 0;
};

namespace Linux {

    // Implemented by the plug-in and called from the host's loop once the descriptor has something
    // to handle.
    class IEventHandler : public FUnknown {
    public:
        static constexpr Uid Id{0x561E65C9, 0x13A0496F, 0x813A2C35, 0x654D7983};

        virtual void onFDIsSet(int descriptor) = 0;
    };

    class ITimerHandler : public FUnknown {
    public:
        static constexpr Uid Id{0x10BDD94F, 0x41424774, 0x821FAD8F, 0xECA72CA9};

        virtual void onTimer() = 0;
    };

    // The loop of the host's thread. It is asked of the frame.
    class IRunLoop : public FUnknown {
    public:
        static constexpr Uid Id{0x18C35366, 0x97764F1A, 0x9C5B8385, 0x7A871389};

        virtual tresult registerEventHandler(IEventHandler* handler, int descriptor) = 0;
        // Takes the handler without a descriptor, so the handler's address is what identifies a
        // registration and has to match the one registered.
        virtual tresult unregisterEventHandler(IEventHandler* handler) = 0;
        virtual tresult registerTimer(ITimerHandler* handler, std::uint64_t milliseconds) = 0;
        virtual tresult unregisterTimer(ITimerHandler* handler) = 0;
    };

} // namespace Linux

namespace Vst {

    using ParamID = std::uint32_t;
    using ParamValue = double;                // 0 to 1
    using SpeakerArrangement = std::uint64_t; // one bit a speaker

    inline constexpr SpeakerArrangement kStereo = 0x3;
    // In bits 0111 0011 0111, so eight speakers; std::popcount in AudioEffect makes 8 channels of
    // it.
    inline constexpr SpeakerArrangement k80Music = 0x737;
    // A value of getTailSamples for sound that does not end by itself.
    inline constexpr std::uint32_t kInfiniteTail = 0xFFFFFFFF;

    // AudioEffect uses these values and those of BusDirections as indexes into a table of two by
    // two, so they have to stay 0 and 1.
    enum MediaTypes : std::int32_t { kAudio, kEvent };
    enum BusDirections : std::int32_t { kInput, kOutput };
    enum BusTypes : std::int32_t { kMain, kAux };
    enum SymbolicSampleSizes : std::int32_t { kSample32, kSample64 };
    // Numbers 0 to 127 are the MIDI controllers; these two continue after them, and
    // kCountCtrlNumber is the bound, not a controller.
    enum ControllerNumbers : std::int16_t { kAfterTouch = 128, kPitchBend = 129, kCountCtrlNumber = 130 };
    enum RestartFlags : std::int32_t { kLatencyChanged = 8 };

    struct BusInfo {
        enum BusFlags : std::uint32_t { kDefaultActive = 1 };

        std::int32_t mediaType;
        std::int32_t direction;
        std::int32_t channelCount;
        String128 name;
        std::int32_t busType;
        std::uint32_t flags;
    };
    // Three numbers make 12 bytes, the name 256 and the last two fields 8.
    static_assert(sizeof(BusInfo) == 276);

    struct RoutingInfo {
        std::int32_t mediaType;
        std::int32_t busIndex;
        std::int32_t channel;
    };

    struct ProcessSetup {
        std::int32_t processMode;
        std::int32_t symbolicSampleSize;
        // An upper bound: a block may be shorter, so the length to work with is
        // ProcessData::numSamples.
        std::int32_t maxSamplesPerBlock;
        double sampleRate;
    };

    struct AudioBusBuffers {
        std::int32_t numChannels;
        // One bit a channel, the lowest for channel 0; 0x3 marks both channels of a stereo bus as
        // silent.
        std::uint64_t silenceFlags;
        // Indexed by channel first, then by sample.
        float** channelBuffers32; // 64-bit samples are never asked for
    };

    struct Chord {
        std::uint8_t keyNote;
        std::uint8_t rootNote;
        std::int16_t chordMask;
    };

    struct FrameRate {
        std::uint32_t framesPerSecond;
        std::uint32_t flags;
    };

    struct ProcessContext {
        // Two kinds of bits: playing, cycle and recording are states of the transport, while the
        // Valid bits tell which fields of the record may be read. A field whose bit is missing has
        // no dependable value.
        enum StatesAndFlags : std::uint32_t {
            kPlaying = 1 << 1,
            kCycleActive = 1 << 2,
            kRecording = 1 << 3,
            kProjectTimeMusicValid = 1 << 9,
            kTempoValid = 1 << 10,
            kBarPositionValid = 1 << 11,
            kCycleValid = 1 << 12,
            kTimeSigValid = 1 << 13,
        };

        std::uint32_t state;
        double sampleRate;
        std::int64_t projectTimeSamples;
        std::int64_t systemTime;
        std::int64_t continuousTimeSamples;
        double projectTimeMusic; // quarter notes, as all musical positions
        // Where the current bar starts. With projectTimeMusic at 9.5 and this at 8, the position
        // is 1.5 quarter notes into the bar.
        double barPositionMusic;
        double cycleStartMusic;
        double cycleEndMusic;
        double tempo;
        std::int32_t timeSigNumerator;
        std::int32_t timeSigDenominator;
        Chord chord;
        std::int32_t smpteOffsetSubframes;
        FrameRate frameRate;
        std::int32_t samplesToNextClock;
    };
    // Includes 4 bytes of padding after state and 4 at the end, both due to the 8-byte fields.
    static_assert(sizeof(ProcessContext) == 112);

    struct NoteOnEvent {
        std::int16_t channel;
        std::int16_t pitch;
        float tuning;
        float velocity;
        std::int32_t length;
        std::int32_t noteId;
    };

    // The fields are not in the order of NoteOnEvent: tuning comes last here, so values must not
    // be carried over by position.
    struct NoteOffEvent {
        std::int16_t channel;
        std::int16_t pitch;
        float velocity;
        std::int32_t noteId;
        float tuning;
    };

    struct DataEvent {
        std::uint32_t size;
        std::uint32_t type;
        // A pointer into the sender's memory, not a copy; a receiver that needs the bytes later
        // has to copy them.
        const std::uint8_t* bytes;
    };

    struct Event {
        enum EventTypes : std::uint16_t { kNoteOnEvent, kNoteOffEvent, kDataEvent, kPolyPressureEvent };

        std::int32_t busIndex;
        // Counted in samples from the start of the block, so that a note can begin in the middle
        // of it.
        std::int32_t sampleOffset;
        double ppqPosition;
        std::uint16_t flags;
        // Decides which member of the union may be read.
        std::uint16_t type;
        union {
            NoteOnEvent noteOn;
            NoteOffEvent noteOff;
            DataEvent data;
            // Fixes the union at 24 bytes, although the note events need just 20.
            std::uint64_t room[3];
        };
    };
    // The fields before the union end at byte 20 and are padded to 24; 24 more bytes make 48.
    static_assert(offsetof(Event, noteOn) == 24 && sizeof(Event) == 48);

    // The changes of one parameter within one block, as points of sample offset and value.
    class IParamValueQueue : public FUnknown {
    public:
        static constexpr Uid Id{0x01263A18, 0xED074F6F, 0x98C9D356, 0x4686F9BA};

        virtual ParamID getParameterId() = 0;
        virtual std::int32_t getPointCount() = 0;
        virtual tresult getPoint(std::int32_t index, std::int32_t& sampleOffset, ParamValue& value) = 0;
        virtual tresult addPoint(std::int32_t sampleOffset, ParamValue value, std::int32_t& index) = 0;
    };

    class IParameterChanges : public FUnknown {
    public:
        static constexpr Uid Id{0xA4779663, 0x0BB64A56, 0xB44384A8, 0x466FEB9D};

        virtual std::int32_t getParameterCount() = 0;
        // The index runs over the parameters that changed in this block, not over the controller's
        // list; getParameterId tells which one a queue is for.
        virtual IParamValueQueue* getParameterData(std::int32_t index) = 0;
        virtual IParamValueQueue* addParameterData(const ParamID& id, std::int32_t& index) = 0;
    };

    class IEventList : public FUnknown {
    public:
        static constexpr Uid Id{0x3A2C4214, 0x346349FE, 0xB2C4F397, 0xB9695A44};

        virtual std::int32_t getEventCount() = 0;
        virtual tresult getEvent(std::int32_t index, Event& event) = 0;
        virtual tresult addEvent(Event& event) = 0;
    };

    // What one call of process works on. The change lists, event lists and context are optional,
    // so their pointers need a null test, and numSamples may be 0 when a host just delivers
    // parameter changes.
    struct ProcessData {
        std::int32_t processMode;
        std::int32_t symbolicSampleSize;
        std::int32_t numSamples;
        std::int32_t numInputs;
        std::int32_t numOutputs;
        AudioBusBuffers* inputs;
        AudioBusBuffers* outputs;
        IParameterChanges* inputParameterChanges;
        IParameterChanges* outputParameterChanges;
        IEventList* inputEvents;
        IEventList* outputEvents;
        ProcessContext* processContext;
    };
    // Five numbers take 20 bytes, padded to 24, and seven pointers take 56. This holds with 8-byte
    // pointers; a 32-bit build stops here.
    static_assert(offsetof(ProcessData, inputs) == 24 && sizeof(ProcessData) == 80);

    class IComponent : public IPluginBase {
    public:
        static constexpr Uid Id{0xE831FF31, 0xF2D54301, 0x928EBBEE, 0x25697802};

        // classId has room for 16 raw bytes. A component that is its own controller fills in
        // nothing and returns a failure, as AudioEffect does.
        virtual tresult getControllerClassId(char* classId) = 0;
        virtual tresult setIoMode(std::int32_t mode) = 0;
        virtual std::int32_t getBusCount(std::int32_t type, std::int32_t direction) = 0;
        virtual tresult getBusInfo(
            std::int32_t type, std::int32_t direction, std::int32_t index, BusInfo& bus) = 0;
        virtual tresult getRoutingInfo(RoutingInfo& in, RoutingInfo& out) = 0;
        virtual tresult activateBus(
            std::int32_t type, std::int32_t direction, std::int32_t index, TBool state) = 0;
        virtual tresult setActive(TBool state) = 0;
        virtual tresult setState(IBStream* state) = 0;
        virtual tresult getState(IBStream* state) = 0;
    };

    class IAudioProcessor : public FUnknown {
    public:
        static constexpr Uid Id{0x42043F99, 0xB7DA453C, 0xA569E79D, 0x9AAEC33D};

        // One arrangement a bus, numIns and numOuts of them, in the order of the bus indexes.
        virtual tresult setBusArrangements(SpeakerArrangement* inputs, std::int32_t numIns,
            SpeakerArrangement* outputs, std::int32_t numOuts) = 0;
        virtual tresult getBusArrangement(
            std::int32_t direction, std::int32_t index, SpeakerArrangement& arrangement) = 0;
        virtual tresult canProcessSampleSize(std::int32_t size) = 0;
        virtual std::uint32_t getLatencySamples() = 0;
        virtual tresult setupProcessing(ProcessSetup& setup) = 0;
        virtual tresult setProcessing(TBool state) = 0;
        // Runs on the host's audio thread, so it should neither block nor wait for the user
        // interface.
        virtual tresult process(ProcessData& data) = 0;
        virtual std::uint32_t getTailSamples() = 0;
    };

    struct ParameterInfo {
        enum ParameterFlags : std::int32_t {
            kCanAutomate = 1,
            kIsReadOnly = 2,
            kIsList = 8,
            kIsBypass = 1 << 16
        };

        ParamID id;
        String128 title;
        String128 shortTitle;
        String128 units;
        // The number of steps, one less than the number of values: 0 is continuous, 1 a switch, 3
        // gives four values.
        std::int32_t stepCount;
        ParamValue defaultNormalizedValue;
        std::int32_t unitId;
        std::int32_t flags;
    };
    // The id and three texts take 772 bytes; stepCount brings that to 776, a multiple of 8, so the
    // double follows without padding. The last 16 bytes make 792.
    static_assert(sizeof(ParameterInfo) == 792);

    class IHostApplication : public FUnknown {
    public:
        static constexpr Uid Id{0x58E595CC, 0xDB2D4969, 0x8B6AAF8C, 0x36A664E5};

        virtual tresult getName(String128& name) = 0;
        virtual tresult createInstance(char* classId, char* interfaceId, void** object) = 0;
    };

    class IComponentHandler : public FUnknown {
    public:
        static constexpr Uid Id{0x93A0BEA3, 0x0BD045DB, 0x8E890B0C, 0xC1E46AC6};

        // beginEdit and endEdit enclose the performEdit calls of one gesture, so that the host can
        // record a drag as a single change.
        virtual tresult beginEdit(ParamID id) = 0;
        virtual tresult performEdit(ParamID id, ParamValue value) = 0;
        virtual tresult endEdit(ParamID id) = 0;
        virtual tresult restartComponent(std::int32_t flags) = 0;
    };

    // Not every host has it. It is asked of the IComponentHandler.
    class IComponentHandler2 : public FUnknown {
    public:
        static constexpr Uid Id{0xF040B4B3, 0xA36045EC, 0xABCDC045, 0xB4D5A2CC};

        virtual tresult setDirty(TBool state) = 0;
        virtual tresult requestOpenEditor(char* name) = 0;
        // Joins edits of several parameters into one; finishGroupEdit has to follow.
        virtual tresult startGroupEdit() = 0;
        virtual tresult finishGroupEdit() = 0;
    };

    class IEditController : public IPluginBase {
    public:
        static constexpr Uid Id{0xDCD7BBE3, 0x7742448D, 0xA874AACC, 0x979C759E};

        // Receives the state that the component saved, so that a separate controller can show the
        // same values.
        virtual tresult setComponentState(IBStream* state) = 0;
        virtual tresult setState(IBStream* state) = 0;
        virtual tresult getState(IBStream* state) = 0;
        virtual std::int32_t getParameterCount() = 0;
        virtual tresult getParameterInfo(std::int32_t index, ParameterInfo& info) = 0;
        virtual tresult getParamStringByValue(ParamID id, ParamValue value, String128& text) = 0;
        virtual tresult getParamValueByString(ParamID id, char16_t* text, ParamValue& value) = 0;
        virtual ParamValue normalizedParamToPlain(ParamID id, ParamValue value) = 0;
        virtual ParamValue plainParamToNormalized(ParamID id, ParamValue value) = 0;
        virtual ParamValue getParamNormalized(ParamID id) = 0;
        virtual tresult setParamNormalized(ParamID id, ParamValue value) = 0;
        virtual tresult setComponentHandler(IComponentHandler* handler) = 0;
        // The new view comes with a reference that the caller has to release.
        virtual IPlugView* createView(const char* name) = 0;
    };

    // MIDI controllers reach the plug-in as parameter changes. The host asks here which parameter
    // stands for a controller on a given bus and channel.
    class IMidiMapping : public FUnknown {
    public:
        static constexpr Uid Id{0xDF0FF9F7, 0x49B74669, 0xB63AB732, 0x7ADBF5E5};

        virtual tresult getMidiControllerAssignment(
            std::int32_t busIndex, std::int16_t channel, std::int16_t controller, ParamID& id) = 0;
    };

    // Naming it is enough, since it appears here just behind a pointer.
    class IMessage;

    // Links component and controller when they are separate objects; what one sends arrives in the
    // other's notify.
    class IConnectionPoint : public FUnknown {
    public:
        static constexpr Uid Id{0x70A4156F, 0x6E6E4026, 0x989148BF, 0xAA60D8D1};

        virtual tresult connect(IConnectionPoint* other) = 0;
        virtual tresult disconnect(IConnectionPoint* other) = 0;
        virtual tresult notify(IMessage* message) = 0;
    };

} // namespace Vst
} // namespace Steinberg
