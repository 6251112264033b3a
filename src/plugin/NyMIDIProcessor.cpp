/*
 * Decodes raw channel messages into operations, most of which hand the message on to the enabled
 * children that take its channel. Notes first pass through a table of held keys, so each event can
 * tell how many remain. An event reaches a child through ProcessNote, which leaves the child's own
 * table alone. The sustain pedal turns a release into a mark in the table, and PressPedal settles
 * the marks when the pedal goes up.
 */
#include "plugin/NyMIDIProcessor.h"

#include <algorithm>

namespace {

// The bytes of a channel message. 0 for anything else.
std::size_t GetMessageLength(int status)
{
    using Midi = NyMIDIProcessor;
    // Lower values are data bytes with no status before them, so a message that relies on the
    // status of an earlier one is refused.
    if (status < Midi::NoteOff || status >= Midi::System)
        return 0;
    return status == Midi::ProgramChange || status == Midi::ChannelPressure ? 2 : 3;
}

} // namespace

bool NyMIDIProcessor::ProcessMIDIEvent(int offset, std::span<const std::uint8_t> message)
{
    const int status = message.empty() ? 0 : message[0] & 0xF0;
    const std::size_t length = GetMessageLength(status);
    // Checked before any data byte is read. Bytes beyond the length are ignored.
    if (length == 0 || message.size() < length)
        return false;

    const int channel = message[0] & 0x0F;
    const int first = message[1] & 0x7F;
    const int second = length > 2 ? message[2] & 0x7F : 0;
    const NyMIDITime time = TimeAt(std::max(offset - 1, 0));
    switch (status) {
    case NoteOff:
    case NoteOn:
        // A NoteOn with a velocity of 0 ends the note, as MIDI has it, so the status alone does
        // not decide.
        ProcessNotePerform(
            {time, channel, first, std::max(second - 1, 0) / LargestData, status == NoteOn && second > 0});
        return true;
    case KeyPressure:
        ProcessAftertouch(time, channel, first, second / LargestData);
        return true;
    case ControlChange:
        return ProcessMIDIController(time, channel, first, second / LargestData);
    case ProgramChange:
        ProcessProgramChange(time, channel, first);
        return false;
    case ChannelPressure:
        ProcessAftertouch(time, channel, WholeChannel, first / LargestData);
        return true;
    default:
        // The second data byte holds the upper seven of 14 bits. 0 gives -1 and 16383 gives 1.
        ProcessPitchBend(time, channel, (second << 7 | first) * 2 / 16383.0 - 1);
        return true;
    }
}

NyMIDITime NyMIDIProcessor::TimeAt(int offset) const
{
    // At a tempo of 120 and 44100 Hz, an offset of 22050 samples adds 22050 * 120 / 2646000 = 1
    // quarter note.
    return {offset, transport.song.position + offset * transport.song.tempo / (sampleRate * 60)};
}

void NyMIDIProcessor::ProcessNotePerform(NyMIDINoteEvent event)
{
    // Both numbers index the tables below, and callers other than ProcessMIDIEvent may bring ones
    // that are not masked.
    if (event.channel < 0 || event.channel >= ChannelCount || event.note < 0 || event.note >= KeyCount)
        return;

    Key& key = keys[event.channel][event.note];
    int& heldOnChannel = channelHeld[event.channel];
    if (event.isOn) {
        ++key.held;
        ++heldOnChannel;
    } else if (key.held == key.sustained) {
        return; // it ended before
    } else if (pedalIsDown[event.channel]) {
        // After a press, pedal down and release, held stays 1 and sustained becomes 1, and the
        // event says keyHeld 1 and isSustained. When the pedal goes up, both fall to 0 and a
        // second event ends the note.
        ++key.sustained;
    } else {
        --key.held;
        --heldOnChannel;
    }
    event.keyHeld = key.held;
    event.channelHeld = heldOnChannel;
    event.isSustained = pedalIsDown[event.channel];
    ProcessNote(event);
}

template <class Operation>
void NyMIDIProcessor::ForChildren(int channel, Operation operation)
{
    for (NyMIDIProcessor* child : children) {
        // Masking with 31 keeps the shift within the 32 bits of the mask; a longer one would be
        // undefined.
        if (child->isEnabled && (child->channelMask >> (channel & 31) & 1))
            operation(*child);
    }
}

void NyMIDIProcessor::ProcessNote(const NyMIDINoteEvent& event)
{
    ForChildren(event.channel, [&](NyMIDIProcessor& child) { child.ProcessNote(event); });
}

void NyMIDIProcessor::ProcessAllNotesOff(const NyMIDITime& time)
{
    // Goes past ForChildren on purpose of reach: children that are disabled or masked out get it
    // too, and can end notes that began earlier.
    for (NyMIDIProcessor* child : children)
        child->ProcessAllNotesOff(time);

    for (int channel = 0; channel < ChannelCount; ++channel) {
        for (int note = 0; note < KeyCount; ++note) {
            Key& key = keys[channel][note];
            // Cleared before the releases. A mark left here would make the next pedal up release a
            // key that is no longer held, and the counts would fall below 0.
            key.sustained = 0;
            while (key.held > 0)
                ReleaseKey(time, channel, note);
        }
    }
}

void NyMIDIProcessor::ReleaseKey(const NyMIDITime& time, int channel, int note)
{
    // The counts fall before the event is built, so it carries what remains after the release.
    const int keyHeld = --keys[channel][note].held;
    const int heldOnChannel = --channelHeld[channel];
    ProcessNote({time, channel, note, 0, false, keyHeld, heldOnChannel, false});
}

void NyMIDIProcessor::ProcessMonoMode(const NyMIDITime& time, int channel)
{
    ForChildren(channel, [&](NyMIDIProcessor& child) { child.ProcessMonoMode(time, channel); });
    // This ends the notes of all channels, not just of the one given.
    ProcessAllNotesOff(time);
}

void NyMIDIProcessor::ProcessAftertouch(const NyMIDITime& time, int channel, int key, double value)
{
    ForChildren(channel, [&](NyMIDIProcessor& child) { child.ProcessAftertouch(time, channel, key, value); });
}

void NyMIDIProcessor::ProcessProgramChange(const NyMIDITime& time, int channel, int program)
{
    ForChildren(channel, [&](NyMIDIProcessor& child) { child.ProcessProgramChange(time, channel, program); });
}

void NyMIDIProcessor::ProcessVolume(const NyMIDITime& time, int channel, double value)
{
    // One value serves the whole processor, so the last message of any channel wins. Pan and pitch
    // bend work the same way.
    volume = value;
    ForChildren(channel, [&](NyMIDIProcessor& child) { child.ProcessVolume(time, channel, value); });
}

void NyMIDIProcessor::ProcessPan(const NyMIDITime& time, int channel, double value)
{
    pan = value;
    ForChildren(channel, [&](NyMIDIProcessor& child) { child.ProcessPan(time, channel, value); });
}

void NyMIDIProcessor::ProcessPitchBend(const NyMIDITime& time, int channel, double value)
{
    pitchBend = value;
    ForChildren(channel, [&](NyMIDIProcessor& child) { child.ProcessPitchBend(time, channel, value); });
}

bool NyMIDIProcessor::ProcessMIDIController(const NyMIDITime& time, int channel, int controller, double value)
{
    // Children see the raw controller before this processor acts on it. Their answers are dropped:
    // the result tells only whether the controller has a meaning here.
    ForChildren(channel,
        [&](NyMIDIProcessor& child) { child.ProcessMIDIController(time, channel, controller, value); });
    switch (controller) {
    case Volume:
        ProcessVolume(time, channel, value);
        return true;
    case Pan:
        ProcessPan(time, channel, 2 * value - 1);
        return true;
    case Sustain:
        // A data byte of 64 gives 0.504 and presses the pedal; 63 gives 0.496 and lifts it.
        PressPedal(time, channel, value >= 0.5);
        return true;
    case AllNotesOff:
        ProcessAllNotesOff(time);
        return true;
    case MonoMode:
        ProcessMonoMode(time, channel);
        return true;
    default:
        return false;
    }
}

void NyMIDIProcessor::PressPedal(const NyMIDITime& time, int channel, bool isDown)
{
    pedalIsDown[channel] = isDown;
    if (isDown)
        return;
    for (int note = 0; note < KeyCount; ++note) {
        // A key struck several times under the pedal has several marks, and each gets its own
        // release. ReleaseKey lowers only held, so the mark has to be taken off here for the loop
        // to end.
        for (Key& key = keys[channel][note]; key.sustained > 0;) {
            --key.sustained;
            ReleaseKey(time, channel, note);
        }
    }
}

void NyMIDIProcessor::GenerateNote(int offset, int channel, int note, double velocity, bool isOn)
{
    // The channel must lie in 0 to 15, or it would spill into the status bits. The cast below cuts
    // the fraction off, so a velocity of 0.5 is sent as 63.
    const int status = (isOn ? NoteOn : NoteOff) | channel;
    SendMIDIEvent(offset,
        {static_cast<std::uint8_t>(status), static_cast<std::uint8_t>(note),
            static_cast<std::uint8_t>(velocity * LargestData), 1});
}
