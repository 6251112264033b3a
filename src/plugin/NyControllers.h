#pragma once

#include "core/text/NyIdentifiers.h"
#include "plugin/NyAudioPlugin.h"

#include <vector>

class ParameterBaseCustom;

// Where a movement comes from: the number of a controller, or one of these.
struct NyMIDISource {
    enum : int { Aftertouch = 128, PitchBend, NoteVelocity, NoteOnVelocity };

    // Whether a note counts for such a source.
    static bool IsNote(int source, bool isOn)
    {
        return source == NoteVelocity || (source == NoteOnVelocity && isOn);
    }
};

// How a controller moves its target.
enum class NyRangeMode {
    UpAndDown, // around the value, less far near the ends
    FullRange, // around the value, or as near to it as the whole range fits
    UpOnly,
    DownOnly,
    Interval, // from the value to the largest value
};
template <>
inline constexpr std::string_view NyIdentifiersOf<NyRangeMode>[] {
    "Up and down", "Full range", "Up only", "Down only", "Interval"
};

enum class NyNoteControllerMode {
    Linear,      // the target follows the frequency
    Logarithmic, // the target follows the pitch
    OnOff,       // the target is up while the note sounds
    OnOffAllOctaves,
    Switch, // each note turns the target over
    SwitchAllOctaves,
};
template <>
inline constexpr std::string_view NyIdentifiersOf<NyNoteControllerMode>[] {
    "Linear", "Logarithmic", "On/Off", "On/Off (all octaves)", "Switch", "Switch (all octaves)"
};

// What all that lets MIDI move a parameter has in common. The audio thread reads it while others write.
struct NyMIDIAssignment {
    bool TakesChannel(int midiChannel) const { return channel == 0 || channel == midiChannel + 1; }
    void FindTarget(const HostParameters& parameters);
    void StoreTarget(const NyStoreContext& context, const HostParameters& parameters);

    // Hosts can automate these.
    NyPluginParameter enabled;
    NyPluginParameter value{"Value", "Value", {}, NyPluginParameter::Float{0, 1, 0}};
    NyPluginParameter maxValue{"MaxValue", "MaxValue", {}, NyPluginParameter::Float{0, 1, 1}};

    NyRelaxed<int> parameterIndex = -1; // of the target; -1 for none
    NyString parameterName;             // its identifier, kept when there is no such parameter
    NyRelaxed<int> channel = 0;         // 1 to 16, 0 for all
};

struct NyControllerRecord : NyMIDIAssignment {
    double MapControllerValue(double moved) const; // from and to 0 to 1
    void Store(const NyStoreContext& context, const HostParameters& parameters);

    NyPluginParameter range{"Range", "Range", {}, NyPluginParameter::Float{0, 1, 1}};
    NyPluginParameter invert{"Invert", "Invert", {}, NyPluginParameter::Switch{false}};
    NyRelaxed<int> controller = 1; // the source
    NyRelaxed<NyRangeMode> rangeMode = NyRangeMode::Interval;
};

struct NyNoteControllerRecord : NyMIDIAssignment {
    // Where the frequency of a note lies between 20 Hz and 20 kHz, bent by as much as a semitone. Beyond
    // these it lies outside the range of the record.
    double NoteToValue(int played, double pitchBend) const;
    bool FollowsPitch() const { return mode <= NyNoteControllerMode::Logarithmic; }
    bool IsForNote(int played) const;
    void Store(const NyStoreContext& context, const HostParameters& parameters);

    NyRelaxed<NyNoteControllerMode> mode = NyNoteControllerMode::Logarithmic;
    NyRelaxed<int> note = 48; // of the modes that wait for one

    static constexpr int NoNote = -1;
    int followedNote = NoNote; // the last one; belongs to the thread of the messages
};

// Lets MIDI move the parameters of a plug-in. Messages come on the thread that delivers them; nothing there
// allocates or takes a lock.
class NyControllers {
public:
    static constexpr int Count = 32;
    // The place among all parameters of those that the plug-in itself keeps, the same in all versions.
    static constexpr int CompatibilityOrder = 73;

    explicit NyControllers(NyAudioPlugin& owner);

    // The parameters of all records, for hosts to automate.
    void AddParameters();
    void FindTargets(); // anew, after the set of parameters has changed

    // For the editor. These take the editor lock, which guards the names.
    NyString GetTargetName(const NyMIDIAssignment& assignment) const;
    void SetTarget(NyMIDIAssignment& assignment, int parameterIndex);
    // Sets a parameter of a record for the user, and tells the host: it would bring the old value back.
    void SetValue(NyPluginParameter& parameter, double normalised);
    void SendAllAutomation();
    // The handler runs on the GUI thread, for each parameter of a record that the host or MIDI has changed.
    void ConnectToChanges(NyEventTarget* target, const std::function<void()>& handler);

    // Channels count from 0. Each follows the plug-in's own handling of the message.
    void ApplyController(int channel, int source, double value);
    void ApplyNote(const NyMIDINoteEvent& event);
    void ApplyPitchBend(int channel);
    void ForgetNotes() { soundingNotes = 0; }

    void Store(const NyStoreContext& context);
    // Whether settings hold an assignment that is switched on and has a target.
    static bool HasEnabled(const NyXmlItem& settings);
    // Leaves of stored settings only what hosts cannot automate.
    static void RemoveAutomated(NyXmlItem& settings);

    NyRelaxed<bool> controllersEnabled = false;
    NyRelaxed<bool> noteControllersEnabled = false;
    std::array<NyControllerRecord, Count> records;
    std::array<NyNoteControllerRecord, Count> noteRecords;

private:
    // Apart from the records, so that a message finds the enabled ones in one glance.
    using Flags = std::array<NyRelaxed<bool>, Count>;

    void Add(NyPluginParameter& parameter, const NyString& group, const NyString& record);
    template <class Record, class Body>
    static void ForEnabled(const Flags& flags, std::array<Record, Count>& records, int channel, Body body);
    void Move(const NyMIDIAssignment& assignment, double value);
    void ApplyNoteTo(NyNoteControllerRecord& record, const NyMIDINoteEvent& event);

    NyAudioPlugin& plugin;
    std::vector<std::pair<const NyPluginParameter*, ParameterBaseCustom*>> adapters; // the plug-in owns them
    Flags enabledRecords;
    Flags enabledNoteRecords;
    NyRelaxed<int> soundingNotes = 0;
};

// Steps through presets: forward when its controller moves up or a note is played, else back.
struct NyPresetSwitch {
    // The step asked for, 0 for none.
    int ApplyController(int midiChannel, int source, double value);
    int ApplyNote(const NyMIDINoteEvent& event) const;
    void Store(const NyStoreContext& context);

    NyRelaxed<bool> enabled = false;
    NyRelaxed<bool> isLearning = false; // while it is, nothing steps
    NyRelaxed<int> controller = 0;      // the source
    NyRelaxed<int> channel = 0;         // 1 to 16, 0 for all

private:
    static constexpr int NoSource = -1;

    bool TakesChannel(int midiChannel) const;
    bool Steps() const { return enabled && !isLearning; }

    // These belong to the thread of the messages.
    int lastSource = NoSource;
    double lastValue = 0;
};
