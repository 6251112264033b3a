/*
 * Passes audio through, hands it to the track of this instance, and saves and loads what the
 * instance shows. The constructor enters the track in the global list, through which the instances
 * share their averaging, resolution, pause and disabling; the destructor takes it out again.
 * Process feeds the track, and ProcessUpdate refreshes the editor if there is one. On loading,
 * StoreCustom settles the shared values first, then the identity of the track, then which tracks
 * are shown, and ParametersLoaded applies the results.
 */
#include "analysis/QuellmereAudioEffectPlugin.h"

#include "io/xml/NyXmlItem.h"

#include <algorithm>

namespace {

using Origin = NyStoreContext::Origin;

constexpr char AveragingHelp[] =
    "<name>Averaging</name> makes the analyser show mean values over a specified period of time, which "
    "makes the values \"jump\" less and display more user-friendly value, which is however not so accurate "
    "in the time-domain. Note that this parameter is shared between all instances of the plugin, so when "
    "you change this value in one of them, others will be changed as well.";
constexpr char SmoothnessHelp[] =
    "<name>Smoothness</name> makes the analyser smooth out the curve, so it contains less buming. It "
    "approximates energy in each frequency and resulting graph may be easier to understand.";
constexpr char ResolutionHelp[] = "<name>Resolution</name> defines vertical range on the display.";
constexpr char GainHelp[] =
    "<name>Gain</name> makes all frequencies change magnitude by specified amount. This has no meaning "
    "when normalization is enabled.";
constexpr char SlopeHelp[] =
    "<name>Slope</name> makes the analyser increase magnitude of higher frequencies, since they are "
    "typically lower in energy. 3dB per octave is a typical value, which makes pink noise horizontal as "
    "pink noise contains equal energy in each octave. Therefore if you set slope to 3dB, the response "
    "would be the same for the FFT and 1/3 octave graphs.";
constexpr char DecayHelp[] =
    "<name>Decay</name> controls the speed the magnitudes return to minimum value, the silence. It is an "
    "alternative to averaging, which affects both the speed the frequencies gain and lose their "
    "magnitudes. For 0% the magnitude goes to minimum immediately. For 100% it stays the same forever, so "
    "it makes it basically compute the maximum.";
constexpr char DeharmonizeHelp[] =
    "<name>Deharmonize</name> tries to remove harmonics in the content and leave only fundamentals. This "
    "may help you find the dominant frequencies in the signal.";

// All parameters of the effect are made here, so none of them is automatable.
NyPluginParameter MakeParameter(const NyString& name, const NyString& shortName, const NyString& help,
    double minimum, double maximum, double defaultValue)
{
    NyPluginParameter parameter(
        name, shortName, help, NyPluginParameter::Float{minimum, maximum, defaultValue});
    parameter.automatable = false;
    return parameter;
}

NyPluginParameter InUnit(NyPluginParameter parameter, const NyUnit& unit)
{
    // Only the address is kept, so the unit must outlive the parameter.
    parameter.unit = &unit;
    return parameter;
}

NyPluginParameter InDecibels(NyPluginParameter parameter)
{
    parameter.format = "{+0.2} dB";
    return parameter;
}

std::array<NyPluginParameter, QuellmereAudioEffectPlugin::ParameterCount> MakeParameters()
{
    // The order must be that of the enum Parameter, whose values index this array. Averaging is
    // kept in seconds, as the analyser expects it: the default of 0.1 is 100 ms.
    std::array<NyPluginParameter, QuellmereAudioEffectPlugin::ParameterCount> parameters{
        InUnit(MakeParameter("Averaging", "Average", AveragingHelp, 0, 5, 0.1), NyUnit::Milliseconds),
        InUnit(MakeParameter("Smoothness", "Smoothness", SmoothnessHelp, 0, 0.2, 0.04), NyUnit::Percent),
        InDecibels(MakeParameter("Resolution", "Resolution", ResolutionHelp, -200, -10, -60)),
        InDecibels(MakeParameter("Gain", "Gain", GainHelp, -48, 48, 0)),
        InDecibels(MakeParameter("Slope", "Slope", SlopeHelp, -6, 6, 3)),
        InUnit(MakeParameter("Decay", "Decay", DecayHelp, 0, 1, 0), NyUnit::Percent),
        InUnit(MakeParameter("Deharmonize", "Deharmonize", DeharmonizeHelp, 0, 1, 0), NyUnit::Percent),
    };
    constexpr int columns[] = {4, 7, 7};
    std::copy(std::begin(columns), std::end(columns),
        parameters[QuellmereAudioEffectPlugin::Averaging].panelColumns);
    return parameters;
}

// Other threads may look at the value meanwhile. When there is a usual one, that is not written.
template <class Value, class... Usual>
void StoreNumber(
    const NyStoreContext& context, const NyString& key, Value& value, int maximum, Usual... usual)
{
    // The number passes through a local copy, so that a value which other threads read is written
    // once, and only on loading.
    int number = value;
    context.StoreNumber(key, number, 0, maximum, usual...);
    if (!context.isStoring)
        value = number;
}

void StoreLooks(const NyStoreContext& context, const NyString& nameKey, NyTrackLooks& looks)
{
    if (context.isStoring) {
        context.item.SetAttribute(nameKey, looks.name);
        context.item.SetAttribute("Color", looks.color.ToHexString());
    } else {
        // What is missing on loading stays as it is: the present name serves as the fallback, and
        // the colour is touched only if there is one.
        looks.name = context.item.GetAttribute(nameKey, looks.name);
        if (context.item.HasAttribute("Color"))
            looks.color = NyColor::Parse(context.item.GetAttribute());
    }
    StoreNumber(context, "ShowArea", looks.showArea, 1);
    StoreNumber(context, "ThickLine", looks.thickLine, 1);
}

} // namespace

// Initialised at compile time, so that no later initialisation can overwrite a factory that was
// set during program start.
constinit std::atomic<QuellmereAudioEffectPlugin::EditorFactory> QuellmereAudioEffectPlugin::editorFactory{
    nullptr};

QuellmereAudioEffectPlugin::QuellmereAudioEffectPlugin()
    : parameters(MakeParameters())
{
    description.parameters = parameters;
    description.fillsPanel = true;
    loadedShown.fill(true);
    EnableParametersOfMode();
    // Add may replace the averaging with the shared one. It is therefore read back afterwards, or
    // the first ProcessUpdate would report a change that nobody made.
    NyTrackList::Global().Add(track, parameters[Averaging]);
    shownAveraging = GetValue(Averaging);
}

QuellmereAudioEffectPlugin::~QuellmereAudioEffectPlugin()
{
    // The editor refers to this effect and goes first. The track leaves the list while the
    // parameters still exist, because other instances write to the averaging through the list.
    editor.reset();
    NyTrackList::Global().Remove(*track);
}

void QuellmereAudioEffectPlugin::SetupProcessing(int channels, double rate)
{
    const NyLockGuard guard(effectLock);
    NyAudioEffectPlugin::SetupProcessing(channels, rate);
    track->frontChannels = int{description.hostState->frontChannels};
    track->Setup(channels, rate, GetSpectrumSettings());
}

void QuellmereAudioEffectPlugin::Process(
    const NyTransport&, float* const* inputs, float* const* outputs, int count)
{
    for (int channel = 0; channel < channelCount; ++channel) {
        // A host may give the same buffer for input and output, and then there is nothing to copy.
        // From here on the outputs hold the signal, and the track reads it there.
        if (outputs[channel] != inputs[channel])
            std::copy_n(inputs[channel], count, outputs[channel]);
    }
    // Set even when the analysis is disabled: an instance that has processed audio keeps its name
    // index and no longer follows the others when it loads a state.
    track->isInUse = true;
    const NyTrackList& all = NyTrackList::Global();
    // Disabling skips the track altogether, while a pause still passes the block on, with its flag
    // off.
    if (!all.disabled)
        track->AddBlock(outputs, count, !all.paused);
}

void QuellmereAudioEffectPlugin::ParameterChanged(int index)
{
    if (index != Averaging)
        return;
    // Noted before sharing, so that ProcessUpdate does not report to this instance its own change.
    // The other instances find the difference and report it to their controls.
    shownAveraging = GetValue(Averaging);
    NyTrackList::Global().ShareAveraging(parameters[Averaging]);
}

void QuellmereAudioEffectPlugin::ParametersChanged()
{
    // No index tells what has changed, so the averaging is shared in any case. The value shown is
    // left alone, and the next ProcessUpdate notices if it differs.
    NyTrackList::Global().ShareAveraging(parameters[Averaging]);
}

void QuellmereAudioEffectPlugin::ParametersLoaded()
{
    // StoreCustom writes the mode directly and not through SetMode, so the parameters are brought
    // in line with it here.
    EnableParametersOfMode();
    // The loaded settings may need a longer past than before, and this instance can show the
    // tracks of others, so each of them has to keep enough.
    for (const std::shared_ptr<NyAnalyzedTrack>& any : NyTrackList::Global().GetTracks())
        any->spectrum.Reserve(GetSpectrumSettings()); // all of them share these
    NyTrackList::Global().Report(NyTrackList::Change::Tracks);
}

void QuellmereAudioEffectPlugin::CreateGUI(NyObject* parent)
{
    // The factory is read once, so that the pointer tested is also the one called. Without a
    // factory the editor stays null, which its other users check for.
    if (const EditorFactory make = editorFactory)
        editor = make(*this, *parent);
}

void QuellmereAudioEffectPlugin::DestroyGUI(NyObject*)
{
    editor.reset();
}

void QuellmereAudioEffectPlugin::InitGUI()
{
    if (editor)
        editor->ProcessingChanged();
}

void QuellmereAudioEffectPlugin::ProcessUpdate()
{
    // Other instances change this parameter through the list without calling ParameterChanged
    // here, so a comparison has to find it out.
    if (const double averaging = GetValue(Averaging); averaging != shownAveraging) {
        shownAveraging = averaging;
        Notify(ControlsChanged, Averaging);
    }
    if (editor)
        editor->Refresh();
}

double QuellmereAudioEffectPlugin::GetValue(Parameter parameter) const
{
    return parameters[parameter].As<NyPluginParameter::Float>().value;
}

NySpectralAnalyzer::Settings QuellmereAudioEffectPlugin::GetSpectrumSettings() const
{
    return {GetValue(Averaging), NyTrackList::Global().superResolution};
}

NyCurveShaper::Settings QuellmereAudioEffectPlugin::GetCurveSettings() const
{
    // One entry for each View, in the order of the enum. A new view without an entry would
    // silently get 0, the value of the plain curve.
    constexpr int bands[ViewCount] = {0, 30, 10};
    return {GetValue(Slope), GetValue(Gain), GetValue(Smoothness), bands[view]};
}

void QuellmereAudioEffectPlugin::SetMode(Mode newMode)
{
    mode = newMode;
    EnableParametersOfMode();
}

void QuellmereAudioEffectPlugin::EnableParametersOfMode()
{
    // The mode is read once, so that all parameters are judged by the same one. Sonogram, for
    // instance, disables Decay and Smoothness and leaves the other five, while Loudness disables
    // all seven. Listeners are notified only if something has really changed.
    const Mode now = GetMode();
    bool hasChanged = false;
    for (int i = 0; i < ParameterCount; ++i) {
        const bool counts = i == Decay ? now == Spectrum
            : i == Smoothness          ? now == Spectrum || now == Collisions
                                       : now != Loudness;
        hasChanged |= parameters[i].enabled != counts;
        parameters[i].enabled = counts;
    }
    if (hasChanged)
        Notify(ParametersEnabled);
}

bool QuellmereAudioEffectPlugin::IsShown(const NyAnalyzedTrack& other) const
{
    // SetShown and GetShownFlags call this with the lock already held, so the lock must let the
    // same thread in again.
    const NyLockGuard guard(shownLock);
    // A choice made for this very track comes first. Without one, the flag of the index that it
    // loaded decides, and a track without such an index is shown.
    const int chosen = shownTracks.BinarySearch(other.id);
    if (chosen >= 0)
        return shownTracks[chosen].value != 0;
    const int index = other.loadedIndex;
    return index == NyAnalyzedTrack::Unknown || loadedShown[index];
}

void QuellmereAudioEffectPlugin::SetShown(const NyAnalyzedTrack& other, bool isShown)
{
    const NyLockGuard guard(shownLock);
    // The choices are gathered in a new list, because IsShown still reads the old one for the
    // other tracks. Marking each track as in use makes it keep its name index from now on.
    NySortedPairList choices;
    for (const std::shared_ptr<NyAnalyzedTrack>& any : NyTrackList::Global().GetTracks()) {
        any->isInUse = true;
        choices.InsertSorted({any->id, any.get() == &other ? isShown : IsShown(*any)});
    }
    shownTracks = std::move(choices);
    // Must follow the assignment above, since GetShownFlags asks IsShown, which has to see the new
    // choices.
    loadedShown = GetShownFlags();
}

// Where tracks share a name index, a reload hides none that was shown.
QuellmereAudioEffectPlugin::FlagsByNameIndex QuellmereAudioEffectPlugin::GetShownFlags() const
{
    const NyTrackList::Tracks tracks = NyTrackList::Global().GetTracks();
    // Starting from the loaded flags keeps those of indexes that no track has at present.
    FlagsByNameIndex flags = loadedShown;
    // All flags are cleared before any is set. In a single loop, a hidden track with index 5 could
    // wipe out the flag of a shown one with the same index.
    for (const std::shared_ptr<NyAnalyzedTrack>& any : tracks)
        flags[any->nameIndex] = false;
    for (const std::shared_ptr<NyAnalyzedTrack>& any : tracks)
        flags[any->nameIndex] |= IsShown(*any);
    return flags;
}

void QuellmereAudioEffectPlugin::StoreVisuals(const NyStoreContext& context)
{
    // Works on a copy, which replaces the looks of the track as a whole on loading. The name index
    // is not part of it and stays.
    NyTrackLooks looks = track->GetLooks();
    StoreLooks(context, "Name", looks);
    if (context.isStoring)
        return;
    track->SetLooks(looks);
    NyTrackList::Global().Report(NyTrackList::Change::Tracks);
}

bool QuellmereAudioEffectPlugin::NyVisualSettingsPresetBase::StorePreset(
    NyXmlItem& preset, const PresetStoring&)
{
    effect.StoreVisuals({true, preset});
    return true;
}

bool QuellmereAudioEffectPlugin::NyVisualSettingsPresetBase::LoadPreset(NyXmlItem& preset, NyObject*)
{
    effect.StoreVisuals({false, preset});
    return true;
}

void QuellmereAudioEffectPlugin::StoreCustom(const NyStoreContext& context)
{
    StoreNumber(context, "Normalize", normalize, 1);
    StoreNumber(context, "Mode", mode, ModeCount - 1);
    StoreNumber(context, "LoudnessMode", loudnessMode, NyLoudnessMeter::Integrated);
    StoreNumber(context, "ViewType", view, ViewCount - 1, Curve);
    // An instance that follows the others takes their averaging and skips the shared values of its
    // own state, so that loading it does not disturb the session.
    if (FollowsOthers(context))
        parameters[Averaging].As<NyPluginParameter::Float>().value = NyTrackList::Global().averaging;
    else
        StoreShared(context);
    StoreIdentity(context);
    // Which tracks are shown belongs to a session, so presets neither save nor change it.
    if (context.origin != Origin::Preset)
        StoreShown(context);
}

// Who comes to a session that is in use takes over what all share.
bool QuellmereAudioEffectPlugin::FollowsOthers(const NyStoreContext& context) const
{
    const NyTrackList& all = NyTrackList::Global();
    // The constructor has already entered the track of this instance, so a count above 1 means
    // that there are others.
    if (context.origin == Origin::Defaults)
        return all.GetTracks().Count() > 1;
    // While no track is in use, as when nothing has played yet, each state that loads sets the
    // shared values. Later, only an instance that is in use itself can still do so.
    return !context.isStoring && context.origin == Origin::State && !track->isInUse && all.AreInUse();
}

void QuellmereAudioEffectPlugin::StoreShared(const NyStoreContext& context)
{
    NyTrackList& all = NyTrackList::Global();
    StoreNumber(context, "SuperResolution", all.superResolution, 1);
    // Presets and defaults leave the disabling as it is; only a state carries it.
    if (context.origin == Origin::State)
        StoreNumber(context, "GlobalDisable", all.disabled, 1);
    // The pause is never saved, so loading ends it.
    if (!context.isStoring)
        all.paused = false;
}

// States of old versions have one key for both the name and its index.
void QuellmereAudioEffectPlugin::StoreIdentity(const NyStoreContext& context)
{
    const bool isOld = !context.isStoring && !context.item.HasAttribute("NameOverride");
    const NyString indexKey = isOld ? NyString("Name") : NyString("NameIndex");
    int nameIndex = track->nameIndex;
    context.StoreNumber(indexKey, nameIndex, 0, NyTrackLooks::IndexCount - 1, 0);

    const NyTrackLooks before = track->GetLooks();
    NyTrackLooks looks = before;
    // StoreLooks falls back on this name, so it is cleared to keep the present name out of an old
    // state that has none.
    if (isOld)
        looks.name = NyString();
    StoreLooks(context, isOld ? NyString("Name") : NyString("NameOverride"), looks);
    if (context.isStoring)
        return;
    // A return to the defaults resets the area and the line, but the track keeps its name and
    // colour.
    if (context.origin == Origin::Defaults) {
        looks.name = before.name;
        looks.color = before.color;
    }
    // The looks must be in place before LoadNameIndex, which may read them and fill in an erased
    // name. Presets and defaults do not touch the index.
    track->SetLooks(looks);
    if (context.origin == Origin::State)
        NyTrackList::Global().LoadNameIndex(*track, nameIndex);
}

// A digit for each name index.
void QuellmereAudioEffectPlugin::StoreShown(const NyStoreContext& context)
{
    const NyLockGuard guard(shownLock);
    const NyString key = "EnableDefaults";
    if (context.isStoring) {
        NyString flags;
        for (const bool isShown : GetShownFlags())
            flags.Append(isShown ? u'1' : u'0');
        context.item.SetAttribute(key, flags);
        return;
    }
    // Indexes beyond the end of the text count as shown: "10" shows index 0, hides index 1 and
    // shows all the rest. Defaults pass no text and so show everything.
    const NyString flags = context.origin == Origin::Defaults ? NyString() : context.GetAttribute(key);
    for (int i = 0; i < NyTrackLooks::IndexCount; ++i)
        loadedShown[i] = i >= flags.Length() || flags[i] == u'1';
    // Earlier choices no longer count. Tracks in use get an entry by identity at once; for the
    // others IsShown goes by the flags, once they have loaded an index.
    shownTracks.Clear();
    for (const std::shared_ptr<NyAnalyzedTrack>& any : NyTrackList::Global().GetTracks()) {
        if (any->isInUse)
            shownTracks.InsertSorted({any->id, loadedShown[any->nameIndex]});
    }
}

std::intptr_t QuellmereAudioEffectPluginInterface(
    NyPlugin* effect, int opcode, const NyCallbackArguments& arguments)
{
    // Without an effect a new one is made, and OpGetEffect returns its address as a number. No
    // pointer is kept here, so the caller has to hold on to it and pass it in with later calls.
    if (!effect)
        effect = new QuellmereAudioEffectPlugin();
    return opcode == NyPlugin::OpGetEffect ? reinterpret_cast<std::intptr_t>(effect)
                                           : effect->Dispatch(opcode, arguments);
}
