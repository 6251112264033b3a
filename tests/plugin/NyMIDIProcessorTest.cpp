/*
 * Feeds MIDI bytes to the processor and checks the events that come out. ProcessMIDIEvent decodes
 * a message, keeps count of held keys and pedals for each channel, and calls virtual methods that
 * Recorder overrides to write down what arrives. Because of these counts the messages of a test
 * depend on each other, and their order matters. The last test is about HostTransport, which
 * supplies the song positions.
 */
#include "plugin/NyMIDIProcessor.h"

#include <gtest/gtest.h>

#include <random>
#include <vector>

namespace {

using Bytes = std::vector<std::uint8_t>;

// Each override that records an event calls the base method first, so the processor's own work is
// still done. GenerateNote ends in SendMIDIEvent, where the last message is kept.
class Recorder final : public NyMIDIProcessor {
public:
    void ProcessNote(const NyMIDINoteEvent& event) override
    {
        NyMIDIProcessor::ProcessNote(event);
        notes.push_back(event);
    }
    void ProcessAftertouch(const NyMIDITime& time, int channel, int key, double value) override
    {
        NyMIDIProcessor::ProcessAftertouch(time, channel, key, value);
        aftertouch.emplace_back(key, value);
    }
    void SendMIDIEvent(int, const NyMIDIMessage& message) override { sent = message; }

    // What the last message led to.
    std::vector<NyMIDINoteEvent> Play(const Bytes& message)
    {
        // Leaves just the events of this message, so an empty result means that it led to no note.
        notes.clear();
        ProcessMIDIEvent(0, message);
        return notes;
    }

    std::vector<NyMIDINoteEvent> notes;
    std::vector<std::pair<int, double>> aftertouch;
    NyMIDIMessage sent{};
};

const Bytes NoteOn = {0x90, 60, 127};
const Bytes NoteOff = {0x80, 60, 64};
const Bytes PedalDown = {0xB0, 64, 127};
const Bytes PedalUp = {0xB0, 64, 0};

} // namespace

TEST(NyMIDIProcessor, ANoteIsHeldUntilItsLastEnd)
{
    Recorder midi;
    // Velocities count from 1: (127 - 1) / 127.
    EXPECT_DOUBLE_EQ(midi.Play(NoteOn).at(0).velocity, 126 / 127.0);
    EXPECT_EQ(midi.Play(NoteOn).at(0).keyHeld, 2);
    // Two for key 60 and one for key 62.
    EXPECT_EQ(midi.Play({0x90, 62, 1}).at(0).channelHeld, 3);

    // A note on with velocity 0 is a release.
    const NyMIDINoteEvent end = midi.Play({0x90, 60, 0}).at(0);
    EXPECT_FALSE(end.isOn);
    EXPECT_EQ(end.velocity, 0);
    EXPECT_EQ(end.keyHeld, 1);
    EXPECT_EQ(end.channelHeld, 2);
    EXPECT_EQ(midi.Play(NoteOff).size(), 1u);
    EXPECT_TRUE(midi.Play(NoteOff).empty()) << "nothing is held any more";
    // Key 62 is still held, but on the first channel.
    EXPECT_TRUE(midi.Play({0x81, 62, 0}).empty()) << "another channel";
}

TEST(NyMIDIProcessor, ThePedalHoldsWhatHasEnded)
{
    Recorder midi;
    midi.Play(PedalDown);
    midi.Play(NoteOn);
    const NyMIDINoteEvent end = midi.Play(NoteOff).at(0);
    EXPECT_TRUE(end.isSustained);
    // The key is up but still counts as held, because the pedal is down.
    EXPECT_EQ(end.keyHeld, 1);
    EXPECT_TRUE(midi.Play(NoteOff).empty()) << "a key ends once for each time it was pressed";

    midi.Play({0x91, 60, 100});
    EXPECT_EQ(midi.Play({0x81, 60, 0}).at(0).keyHeld, 0) << "another channel has a pedal of its own";
    EXPECT_TRUE(midi.Play({0xB1, 64, 0}).empty());
    midi.Play(NoteOn);
    EXPECT_TRUE(midi.Play(NoteOff).at(0).isSustained);

    // One end for each of the two notes that the pedal held. The counts reach 0 with the last of
    // them.
    const auto released = midi.Play(PedalUp);
    ASSERT_EQ(released.size(), 2u);
    EXPECT_FALSE(released[1].isOn);
    EXPECT_EQ(released[1].keyHeld, 0);
    EXPECT_EQ(released[1].channelHeld, 0);
}

TEST(NyMIDIProcessor, AllNotesEndAtOnce)
{
    Recorder midi;
    // Both controllers end the notes of all channels, whichever channel they come on: two of key
    // 60 on the first channel and one of key 127 on the last.
    for (const Bytes& stop : {Bytes{0xB5, 123, 0}, Bytes{0xB5, 126, 0}}) {
        midi.Play(NoteOn);
        midi.Play(NoteOn);
        midi.Play({0x9F, 127, 100});
        EXPECT_EQ(midi.Play(stop).size(), 3u);
        EXPECT_EQ(midi.notes.back().channelHeld, 0);
        // The counts were cleared too, so a late release finds nothing to end.
        EXPECT_TRUE(midi.Play(NoteOff).empty());
    }
}

TEST(NyMIDIProcessor, ControllersAreDecoded)
{
    Recorder midi;
    midi.ProcessMIDIEvent(0, Bytes{0xE0, 0, 64});
    // The 14 bits have no exact middle: 2 * 8192 / 16383 - 1 = 0.000061.
    EXPECT_NEAR(midi.pitchBend, 0.000061, 1e-6);
    midi.ProcessMIDIEvent(0, Bytes{0xE0, 127, 127});
    EXPECT_EQ(midi.pitchBend, 1);
    midi.ProcessMIDIEvent(0, Bytes{0xB0, 10, 0});
    EXPECT_EQ(midi.pan, -1);
    midi.ProcessMIDIEvent(0, Bytes{0xB0, 7, 127});
    EXPECT_EQ(midi.volume, 1);
    midi.ProcessMIDIEvent(0, Bytes{0xA0, 61, 127});
    midi.ProcessMIDIEvent(0, Bytes{0xD0, 127});
    // The pressure of a whole channel comes in a message of two bytes and is reported with
    // WholeChannel in place of a key.
    EXPECT_EQ(
        midi.aftertouch, (std::vector<std::pair<int, double>>{{61, 1}, {NyMIDIProcessor::WholeChannel, 1}}));

    midi.GenerateNote(0, 3, 60, 0.5, true);
    EXPECT_EQ(midi.sent, (NyMIDIMessage{0x93, 60, 63, 1}));
}

TEST(NyMIDIProcessor, AChildHearsTheChannelsOfItsMask)
{
    Recorder midi;
    Recorder child;
    // Bit 2 is the channel of status 0x92; bits and status bytes both count from 0.
    child.channelMask = 1 << 2;
    midi.children.Append(&child);
    midi.Play({0x92, 60, 100});
    midi.Play({0x91, 60, 100});
    EXPECT_EQ(child.notes.size(), 1u);
    // Nothing clears the child's list, so its size stays 1 if the third message does not reach it.
    child.isEnabled = false;
    midi.Play({0x92, 60, 100});
    EXPECT_EQ(child.notes.size(), 1u);
}

TEST(NyMIDIProcessor, PositionsFollowTheSong)
{
    Recorder midi;
    midi.transport.SetSong({.tempo = 60, .position = 8, .barStart = 8, .numerator = 4, .denominator = 4});
    midi.sampleRate = 100;
    midi.ProcessMIDIEvent(11, NoteOn);
    // The offset 11 is brought down to 10, and the position is taken from that: 8 + 10 / 100
    // seconds at one quarter a second = 8.1.
    EXPECT_EQ(midi.notes.at(0).time.offset, 10);
    EXPECT_DOUBLE_EQ(midi.notes[0].time.position, 8.1);
}

TEST(NyMIDIProcessor, WhatIsNoMessageDoesNothing)
{
    Recorder midi;
    // Too short for their status, without data, or without a status byte at all.
    for (const Bytes& message :
        {Bytes{}, Bytes{0x90}, Bytes{0x90, 60}, Bytes{0xD0}, Bytes{0xF8}, Bytes{60, 60, 60}})
        EXPECT_FALSE(midi.ProcessMIDIEvent(0, message));
    // One beyond each end of the 16 channels and 128 keys. These would fall outside the counts.
    for (const auto& [channel, note] : {std::pair{16, 0}, {-1, 0}, {0, 128}, {0, -1}})
        midi.ProcessNotePerform({{}, channel, note, 1, true});
    EXPECT_TRUE(midi.notes.empty());

    // A fixed seed, so a failure can be repeated.
    std::mt19937 random(1);
    for (int i = 0; i < 100000; ++i) {
        const auto bits = random();
        // The top bit makes the first byte a status. The other two are left as they are, so they
        // may exceed 127.
        midi.Play({static_cast<std::uint8_t>(bits | 0x80), static_cast<std::uint8_t>(bits >> 8),
            static_cast<std::uint8_t>(bits >> 16)});
        for (const NyMIDINoteEvent& event : midi.notes)
            ASSERT_TRUE(event.keyHeld >= 0 && event.channelHeld >= event.keyHeld);
    }
}

TEST(HostTransport, JumpsAndStartsAreNoticed)
{
    HostTransport transport;
    EXPECT_EQ(transport.ForEffect().tempo, 120);
    EXPECT_EQ(transport.ForEffect().position, -1);
    EXPECT_EQ(transport.ForEffect().numerator, -1);

    const auto play = [&](double position, bool isPlaying) {
        transport.SetSong({120, position, 3.3, 6, 8});
        transport.SetPlaying(isPlaying);
    };
    play(0.5, true);
    EXPECT_TRUE(transport.hasStartedOrStopped);
    // Two quarters forward still pass as playing on. The 2.5 quarters of the next step are a jump.
    play(2.5, true);
    EXPECT_FALSE(transport.hasStartedOrStopped || transport.hasJumped);
    play(5, true);
    EXPECT_TRUE(transport.hasJumped);
    EXPECT_TRUE(transport.isPlaying);
    play(50, false);
    // Moving while stopped is not a jump, however far it goes.
    EXPECT_FALSE(transport.hasJumped || transport.isPlaying);
    EXPECT_EQ(transport.ForEffect().position, 50);
    // An eighth is half a quarter, and 3.3 is nearest to 3.5.
    EXPECT_EQ(transport.ForEffect().barStart, 3.5) << "bars in eighths";

    transport.SetCycle(4, 8);
    EXPECT_EQ(transport.cycleEnd, 8);
    // A cycle without length is no cycle, so its start goes back to -1.
    transport.SetCycle(4, 4);
    EXPECT_EQ(transport.cycleStart, -1);
}
