#pragma once

#include "plugin/HostTransport.h"

#include <array>
#include <cstdint>
#include <span>

// When a message takes effect.
struct NyMIDITime {
    int offset;      // samples from the start of the block
    double position; // in quarter notes
};

// A note that began or ended.
struct NyMIDINoteEvent {
    NyMIDITime time;
    int channel;     // 0 to 15
    int note;        // 0 to 127
    double velocity; // 0 to 1
    bool isOn;

    // After the event. A note that ended under the pedal still sounds: it ends once more when the pedal goes
    // up.
    int keyHeld = 0;     // how often this note is held
    int channelHeld = 0; // all notes of the channel
    bool isSustained = false;
};

using NyMIDIMessage = std::array<std::uint8_t, 4>;

// Turns MIDI messages into operations, knows which notes are held, and passes everything on to its children.
// Belongs to the thread that delivers the messages; nothing here allocates.
//
// Whoever overrides an operation calls it here first.
class NyMIDIProcessor {
public:
    static constexpr int ChannelCount = 16;
    static constexpr int KeyCount = 128;
    static constexpr int WholeChannel = -1; // in the place of a key

    // What a message is: its first byte without the channel.
    enum Status {
        NoteOff = 0x80,
        NoteOn = 0x90,
        KeyPressure = 0xA0,
        ControlChange = 0xB0,
        ProgramChange = 0xC0,
        ChannelPressure = 0xD0,
        PitchBend = 0xE0,
        System = 0xF0,
    };
    static constexpr double LargestData = 127; // of a byte after the first

    NyMIDIProcessor() = default;
    NyMIDIProcessor(const NyMIDIProcessor&) = delete;
    NyMIDIProcessor& operator=(const NyMIDIProcessor&) = delete;
    virtual ~NyMIDIProcessor() = default;

    // Takes a message as it comes from outside. False when it had no use, as a clock or half a message.
    bool ProcessMIDIEvent(int offset, std::span<const std::uint8_t> message);
    // Keeps count of the held notes and passes the event on to ProcessNote.
    void ProcessNotePerform(NyMIDINoteEvent event);
    NyMIDITime TimeAt(int offset) const;

    virtual void ProcessNote(const NyMIDINoteEvent& event);
    virtual void ProcessAllNotesOff(const NyMIDITime& time);
    virtual void ProcessMonoMode(const NyMIDITime& time, int channel);
    virtual void ProcessAftertouch(const NyMIDITime& time, int channel, int key, double value); // 0 to 1
    virtual void ProcessProgramChange(const NyMIDITime& time, int channel, int program);
    virtual void ProcessVolume(const NyMIDITime& time, int channel, double value);    // 0 to 1
    virtual void ProcessPan(const NyMIDITime& time, int channel, double value);       // -1 left to 1 right
    virtual void ProcessPitchBend(const NyMIDITime& time, int channel, double value); // -1 to 1
    // True when the controller has a meaning here.
    virtual bool ProcessMIDIController(const NyMIDITime& time, int channel, int controller, double value);

    // To the outside.
    void GenerateNote(int offset, int channel, int note, double velocity, bool isOn);
    virtual void SendMIDIEvent(int, const NyMIDIMessage&) { }

    HostTransport transport;
    NyRelaxed<double> sampleRate = 44100;

    double volume = 0.5;
    double pan = 0;
    double pitchBend = 0;

    NyList<NyMIDIProcessor*> children;
    std::uint32_t channelMask = ~0u; // a bit for each channel that the parent passes on
    bool isEnabled = true;           // likewise

private:
    enum Controller { Volume = 7, Pan = 10, Sustain = 64, AllNotesOff = 123, MonoMode = 126 };
    struct Key {
        int held = 0;
        int sustained = 0; // of the held ones, those that only the pedal holds
    };

    template <class Operation>
    void ForChildren(int channel, Operation operation);
    void ReleaseKey(const NyMIDITime& time, int channel, int note);
    void PressPedal(const NyMIDITime& time, int channel, bool isDown);

    std::array<std::array<Key, KeyCount>, ChannelCount> keys;
    std::array<int, ChannelCount> channelHeld{};
    std::array<bool, ChannelCount> pedalIsDown{};
};
