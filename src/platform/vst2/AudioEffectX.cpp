/*
 * Connects the C-style record of a VST 2.4 host with the virtual methods of a C++ object. The
 * constructor fills the record with functions that find the object through its `object` field.
 * Audio and parameter calls go straight to their methods, while everything else arrives as an
 * opcode in Dispatch, which passes window and key calls on to DispatchToEditor. In the other
 * direction, requests to the host run through callHost. The record is part of the object, so both
 * end together at effClose.
 */
#include "platform/vst2/AudioEffectX.h"

#include <algorithm>
#include <cstring>

namespace {

// What hosts grant for each text, without the final zero.
constexpr std::size_t EffectNameLength = 31;
constexpr std::size_t VendorTextLength = 63;

constexpr std::int32_t VstVersion = 2400;

AudioEffectX& Of(AEffect* effect)
{
    // Relies on the constructor having stored an AudioEffectX pointer, as the cast from void*
    // cannot check the type.
    return *static_cast<AudioEffectX*>(effect->object);
}

// The buffer needs room for limit + 1 bytes. With a limit of 31, a text of 40 characters is cut to
// 31 and the zero goes to index 31.
std::intptr_t CopyText(void* buffer, const std::string& text, std::size_t limit)
{
    if (!buffer)
        return 0;
    const std::size_t length = std::min(text.size(), limit);
    std::memcpy(buffer, text.data(), length);
    static_cast<char*>(buffer)[length] = 0;
    return 1;
}

// Asks for a text that the plug-in may refuse; the buffer then holds an empty one.
template <class Ask>
std::intptr_t AnswerText(void* buffer, std::size_t limit, Ask ask)
{
    std::string text;
    const bool answered = ask(text);
    // CopyText stands first so that the buffer is written even after a refusal. The result is 1
    // only if there is a buffer and the plug-in answered.
    return CopyText(buffer, answered ? text : std::string(), limit) && answered;
}

} // namespace

AudioEffectX::AudioEffectX(Vst2HostCallback callback, int programs, int parameters)
    : host(callback)
{
    // Stored as the base class pointer, which is the type that Of casts back to. Inputs, outputs,
    // unique ID and the remaining flags keep their defaults until the derived class sets them.
    effect.object = this;
    effect.numPrograms = programs;
    effect.numParams = parameters;
    effect.version = 1;
    // A lambda without captures converts to a plain function pointer, so the object has to come
    // from the record.
    effect.dispatcher = [](AEffect* e, std::int32_t opcode, std::int32_t index, std::intptr_t value,
                            void* ptr, float opt) { return Of(e).Dispatch(opcode, index, value, ptr, opt); };
    effect.process = [](AEffect* e, float** inputs, float** outputs, std::int32_t count) {
        Of(e).process(inputs, outputs, count);
    };
    effect.processReplacing = [](AEffect* e, float** inputs, float** outputs, std::int32_t count) {
        Of(e).processReplacing(inputs, outputs, count);
    };
    effect.setParameter = [](AEffect* e, std::int32_t index, float value) {
        Of(e).setParameter(index, value);
    };
    effect.getParameter = [](AEffect* e, std::int32_t index) { return Of(e).getParameter(index); };
}

AudioEffectX::~AudioEffectX() = default;

void AudioEffectX::setEditor(std::unique_ptr<AEffEditor> newEditor)
{
    // The previous editor, if any, is destroyed here. The flag is then derived from the new state,
    // so passing null clears it and leaves the other flags alone.
    editor = std::move(newEditor);
    effect.flags = editor ? effect.flags | effFlagsHasEditor : effect.flags & ~effFlagsHasEditor;
}

std::intptr_t AudioEffectX::callHost(
    std::int32_t opcode, std::int32_t index, std::intptr_t value, void* ptr, float opt)
{
    return host ? host(&effect, opcode, index, value, ptr, opt) : 0;
}

void AudioEffectX::setParameterAutomated(int index, float value)
{
    setParameter(index, value);
    // The new value travels in `opt`; the integer `value` stays 0.
    callHost(audioMasterAutomate, index, 0, nullptr, value);
}

const VstTimeInfo* AudioEffectX::getTimeInfo(std::int32_t filter)
{
    // The filter goes into `value`, and the host returns an address as an integer. A 0, as without
    // a host, becomes null, so callers must check the result.
    return reinterpret_cast<const VstTimeInfo*>(callHost(audioMasterGetTime, 0, filter));
}

void AudioEffectX::sendEvents(std::span<VstMidiEvent> events)
{
    // Room for the header and one pointer per event: with 8-byte pointers, three events take 16 +
    // 24 = 40 bytes.
    eventList.resize(offsetof(VstEvents, events) + events.size() * sizeof(VstMidiEvent*));
    auto& list = *reinterpret_cast<VstEvents*>(eventList.data());
    list.numEvents = static_cast<std::int32_t>(events.size());
    list.reserved = 0;
    // Only addresses are stored, so the caller's events must stay alive until the host call
    // returns.
    for (std::size_t i = 0; i < events.size(); ++i)
        list.events[i] = &events[i];
    callHost(audioMasterProcessEvents, 0, 0, &list);
}

std::intptr_t AudioEffectX::Dispatch(
    std::int32_t opcode, std::int32_t index, std::intptr_t value, void* ptr, float opt)
{
    switch (opcode) {
    case effOpen:
        open();
        return 0;
    case effClose:
        close();
        // Requires an object made with new. The record goes with it, so nothing here or in the
        // host may touch either afterwards.
        delete this;
        return 1;
    case effSetProgram:
        setProgram(static_cast<int>(value));
        return 0;
    case effGetProgramName:
        // A limit of 0 writes just the final zero: the program name is empty.
        CopyText(ptr, {}, 0);
        return 0;
    case effGetParamLabel:
        CopyText(ptr, getParameterLabel(index), ParameterTextLength);
        return 0;
    case effGetParamDisplay:
        CopyText(ptr, getParameterDisplay(index), ParameterTextLength);
        return 0;
    case effGetParamName:
        CopyText(ptr, getParameterName(index), ParameterTextLength);
        return 0;
    case effSetSampleRate:
        setSampleRate(opt);
        return 0;
    case effSetBlockSize:
        setBlockSize(static_cast<int>(value));
        return 0;
    case effMainsChanged:
        // Any value but 0 switches the plug-in on.
        value ? resume() : suspend();
        return 0;
    case effEditGetRect:
    case effEditOpen:
    case effEditClose:
    case effEditIdle:
    case effEditKeyDown:
    case effEditKeyUp:
        // The key comes from three arguments: the character from `index`, the key number from
        // `value` and the modifiers from `opt`, where 2.0 becomes 2. Only the two key opcodes use
        // it.
        return DispatchToEditor(
            opcode, {index, static_cast<std::uint8_t>(value), static_cast<std::uint8_t>(opt)}, ptr);
    case effIdentify:
        return FourCharCode("NvEf");
    case effGetChunk:
        // A nonzero index asks for a single preset. The result is the number of bytes, 0 without a
        // place for the pointer.
        return ptr ? getChunk(static_cast<void**>(ptr), index != 0) : 0;
    case effSetChunk:
        // Clamped before narrowing, as a plain cast could turn a size beyond 32 bits into a small
        // or negative one. A null `ptr` is passed on as it is.
        return setChunk(ptr, static_cast<int>(std::clamp<std::intptr_t>(value, 0, INT32_MAX)), index != 0);
    case effProcessEvents:
        return ptr ? processEvents(*static_cast<const VstEvents*>(ptr)) : 0;
    case effCanBeAutomated:
        return index >= 0 && index < effect.numParams;
    case effGetInputProperties:
        return ptr && getInputProperties(index, *static_cast<VstPinProperties*>(ptr));
    case effGetOutputProperties:
        return ptr && getOutputProperties(index, *static_cast<VstPinProperties*>(ptr));
    case effSetSpeakerArrangement:
        // The input arrangement comes as an address in `value`, the output arrangement in `ptr`.
        return setSpeakerArrangement(reinterpret_cast<const VstSpeakerArrangement*>(value),
            static_cast<const VstSpeakerArrangement*>(ptr));
    case effGetSpeakerArrangement: // the plug-in prefers none
        // Here both arguments are addresses of pointers to fill, and each may be missing.
        for (void* const arrangement : {reinterpret_cast<void*>(value), ptr}) {
            if (arrangement)
                *static_cast<VstSpeakerArrangement**>(arrangement) = nullptr;
        }
        return 0;
    case effGetEffectName:
        return AnswerText(ptr, EffectNameLength, [&](std::string& text) { return getEffectName(text); });
    case effGetVendorString:
        return AnswerText(ptr, VendorTextLength, [&](std::string& text) { return getVendorString(text); });
    case effGetProductString:
        return AnswerText(ptr, VendorTextLength, [&](std::string& text) { return getProductString(text); });
    case effGetVendorVersion:
        return effect.version;
    case effCanDo:
        return ptr ? canDo(static_cast<const char*>(ptr)) : 0;
    case effGetVstVersion:
        return VstVersion;
    // Opcodes without a case, such as effGetProgram and effGetTailSize, get 0.
    default:
        return 0;
    }
}

std::intptr_t AudioEffectX::DispatchToEditor(std::int32_t opcode, const VstKeyCode& key, void* ptr)
{
    if (!editor)
        return 0;
    switch (opcode) {
    case effEditGetRect:
        return ptr && editor->getRect(static_cast<ERect**>(ptr));
    case effEditOpen:
        return editor->open(ptr);
    case effEditClose:
        editor->close();
        return 0;
    case effEditIdle:
        editor->idle();
        return 0;
    case effEditKeyDown:
        return editor->onKeyDown(key);
    // Dispatch sends six opcodes here, so effEditKeyUp is the one left.
    default:
        return editor->onKeyUp(key);
    }
}
