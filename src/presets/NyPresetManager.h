#pragma once

#include "core/events/NyEvent.h"
#include "core/threads/NyRelaxed.h"
#include "presets/PresetOwner.h"
#include "presets/PresetPlace.h"

#include <functional>

struct NyStoreContext;

// Keeps the settings of its owner as presets, in a file that all owners with the same prefix share.
//
// Any thread but that of the audio may call it (see PresetStepThread), while it holds none of the owner's
// locks. A control is only handed on to the owner: the one over which the user is at work.
class NyPresetManager : public NyEventTarget {
public:
    explicit NyPresetManager(PresetOwner& presetOwner, const NyString& filePrefix = {})
        : owner(presetOwner)
        , prefix(filePrefix)
    {
    }

    // Loads the preset so many places after the current one, in the order of the file and round at its ends,
    // and makes it the current one. Where that has gone, or there was none, the step leads from the gap to
    // one beside it. False when there are no presets.
    bool StepPreset(int step, NyObject* control = nullptr);
    bool LoadRandomPreset(NyObject* control = nullptr);
    // Loads a mix of presets. Returns what MixRandomPresets does, 0 when nothing was loaded.
    int RandomizeFromPresets(NyObject* control = nullptr);
    // Loads a preset element of the file, which does not become the current one. False when the owner did
    // not take it.
    bool LoadPreset(const NyXmlItem& preset, NyObject* control = nullptr);

    // Saves the settings as a new preset behind all others of the top folder, unless the user gives up.
    void AppendPreset(NyObject* control = nullptr);

    // Stores which preset is the current one.
    void StoreCurrentIndex(const NyStoreContext& context);

    NyEvent<NyOnNotifyParams> PresetLoadedEvent; // the sender is that of the owner

    PresetOwner& owner;
    NyString prefix;                      // until it is set there is no file, and all that needs one throws
    NyRelaxed<PresetPlace> currentPreset; // the one loaded last
    NyString exchangeAddress; // of the online exchange; empty for none. Only the GUI thread uses it
    int exchangeInterval = 7; // the days from one automatic exchange to the next

private:
    using Presets = NyList<NyXmlItem*>;
    bool LoadChosen(const std::function<int(const Presets& presets)>& choose, NyObject* control);
};
