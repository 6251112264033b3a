// The state of a plug-in, as hosts, presets and slots keep it.

#include "plugin/NyAudioEffectPluginToAudioPluginAdapter.h"
#include "plugin/StoredValues.h"

// Loading runs as one change inside ChangeSettings, and both flags are set there too.
// hasLoadedSince tells the next RememberState that a difference came in by way of Store.
void NyAudioEffectPluginToAudioPluginAdapter::Store(const NyStoreContext& context)
{
    if (!context.isStoring) {
        return ChangeSettings([&] {
            StoreState(context);
            restoresTriggers = true;
            hasLoadedSince = true;
        });
    }
    // Keeps others from loading, and no block has to do without the effect.
    const NyLockGuard guard(editorLock);
    StoreState(context);
}

// Makes a fresh snapshot, swaps it for the last one and compares the two. True needs an earlier
// snapshot, no load since and different content. So the first call answers false, as does the
// first one after a load, yet both leave their snapshot for the next comparison.
bool NyAudioEffectPluginToAudioPluginAdapter::RememberState()
{
    auto state = std::make_unique<NyXmlItem>();
    bool isOfHost = false;
    {
        const NyLockGuard guard(editorLock);
        StoreState({true, *state});
        // Cleared as it is read, so a load excuses one comparison and no more.
        isOfHost = std::exchange(hasLoadedSince, false);
    }
    // Of the rest the host hears anyway.
    state->DeleteAttribute("Bypass");
    NyControllers::RemoveAutomated(*state);
    const auto before = std::exchange(rememberedState, std::move(state));
    return before && !isOfHost && !before->HasSameContent(*rememberedState);
}

void NyAudioEffectPluginToAudioPluginAdapter::StoreState(const NyStoreContext& context)
{
    constexpr int OldestVersion = 0x050300;
    if (context.isStoring)
        context.item.SetAttribute("Version", int{hostState.version});
    else
        hostState.version = ReadValue(context.item, "Version", OldestVersion);
    StoreChannelMode(context);
    StoreValue(context, "ControllersEnabled", controllers.controllersEnabled, false);
    StoreValue(context, "NoteControllersEnabled", controllers.noteControllersEnabled, false);
    presetSwitch.Store({context.isStoring, context.item.GetOrAddSubItem("PreviousNextPresetController")});
    // Defaults neither write nor read the bypass, so loading them leaves it as it is.
    if (context.origin != NyStoreContext::Origin::Defaults)
        StoreValue(context, "Bypass", isBypassed, false);
    constexpr int UsualGlidingPart = 256;
    StoreValue(context, "MaxLFOBlockSize", blocks.stage.longestGlidingPart, UsualGlidingPart);
    // A stored 0 or negative number becomes 256, so the length is at least 1 from here on.
    if (blocks.stage.longestGlidingPart < 1)
        blocks.stage.longestGlidingPart = UsualGlidingPart;
    StoreSettings(context);
}

void NyAudioEffectPluginToAudioPluginAdapter::StoreChannelMode(const NyStoreContext& context)
{
    NyXmlItem& item = context.item;
    if (context.isStoring)
        item.SetAttribute("ChannelMode", GetIdentifier(ChannelMode{channelMode}));
    else if (item.HasAttribute("ChannelMode"))
        channelMode = ParseChannelMode(item.GetAttribute());
    if (channelMode == ChannelMode::Surround)
        StoreSurroundChannels(context);
    if (!context.isStoring && item.HasAttribute("EnableSurroundProcessing")) // of older versions
        channelMode = NyStringUtils::TextToInt64(item.GetAttribute()) != 0 ? ChannelMode::Surround
                                                                           : ChannelMode::LeftAndRight;
}

// A digit for each channel.
void NyAudioEffectPluginToAudioPluginAdapter::StoreSurroundChannels(const NyStoreContext& context)
{
    const NyString key = "SurroundChannelsEnable";
    if (context.isStoring) {
        NyString digits;
        for (const bool isProcessed : surroundChannels)
            digits.Append(isProcessed ? u'1' : u'0');
        context.item.SetAttribute(key, digits);
        return;
    }
    const NyString digits = context.GetAttribute(key);
    // Text shorter than the channels leaves the rest unchanged, and what is longer is ignored:
    // "101" sets the first three to on, off, on. Any character but 0 counts as on.
    for (int i = 0; i < std::min<int>(digits.Length(), std::size(surroundChannels)); ++i)
        surroundChannels[i] = digits[i] != u'0';
}

// The part of the state that presets and slots share. Channel mode and bypass stay out, so a
// preset leaves them alone. It takes no lock itself; that is up to the callers.
void NyAudioEffectPluginToAudioPluginAdapter::StoreSettings(const NyStoreContext& context)
{
    if (context.isStoring)
        effect.SaveParameters(context.item);
    else
        effect.LoadParameters(context);
    controllers.Store(context);
    presets.StoreCurrentIndex(context);
}

void NyAudioEffectPluginToAudioPluginAdapter::CopySettingsTo(NyXmlItem& settings)
{
    const NyLockGuard guard(editorLock);
    StoreSettings({true, settings});
}

bool NyAudioEffectPluginToAudioPluginAdapter::StorePreset(NyXmlItem& preset, const PresetStoring& storing)
{
    // The name is asked for before CopySettingsTo takes the lock, so nobody waits on editorLock
    // for the answer. After a refusal no settings are copied.
    if (!AskNewPresetName(preset, storing))
        return false;
    CopySettingsTo(preset);
    return true;
}

bool NyAudioEffectPluginToAudioPluginAdapter::LoadPreset(NyXmlItem& preset, NyObject*)
{
    ChangeSettings([&] {
        // The current controllers are written into the caller's preset itself, so that the load
        // below reads them back unchanged.
        if (!NyControllers::HasEnabled(preset)) // it was made without MIDI, which goes on as it is
            controllers.Store({true, preset});
        StoreSettings({false, preset, NyStoreContext::Origin::Preset});
    });
    // Comes after ChangeSettings, when the new values are in place.
    SendAllAutomation();
    return true;
}
