#pragma once

#include "core/events/NyCallbackArguments.h"
#include "core/events/NyEvent.h"
#include "core/threads/NyLock.h"
#include "effect/NyPluginParameter.h"
#include "effect/NyPluginSpecialParameter.h"

#include <iterator>
#include <limits>
#include <span>

class NyMIDIProcessor;
class NyPlugin;
class NyXmlItem;
struct NyStoreContext;

// What the plug-in around an effect lets the effect see.
struct NyEffectHostState {
    NyRelaxed<int> version = 0; // of the product, or of the state that was loaded
    NyRelaxed<bool> midSideMode = false;
    NyRelaxed<int> frontChannels = 3; // of those that the effect gets: surrounds follow them
    NyRelaxed<bool> editorOpen = false;
    NyRelaxed<int> editorMode = 0; // 0 sliders, 1 knobs, 2 buttons
};

// What an effect says of itself.
struct NyPluginDescription {
    std::span<NyPluginParameter> parameters;
    std::span<NyPluginSpecialParameter> specialParameters;
    // These come and go while the effect runs.
    NyList<NyPluginParameter*> changingParameters;
    NyList<NyPluginSpecialParameter*> changingSpecialParameters;
    bool hasChangingParameters = false;
    bool usesTransport = false;
    bool fillsPanel = false; // the panel needs no scroller
    // A split panel has a second place for the effect's own controls, on its right.
    enum class Split { None, Halves, NarrowRight, NarrowLeft } panelSplit = Split::None;
    NyObject* rightPanel = nullptr; // that place, from CreateGUI until DestroyGUI

    int inputGroups = 1; // the main input and its side-chains
    int longestBlock = std::numeric_limits<int>::max();
    NyMIDIProcessor* midiProcessor = nullptr;

    const NyEffectHostState* hostState = nullptr;
};

// The way to an effect: an operation by its number. Without an effect a new one is made.
using NyPluginFactory = std::intptr_t (*)(NyPlugin* effect, int opcode, const NyCallbackArguments& arguments);

// An effect: it declares its parameters, keeps its state, and knows nothing of hosts and their standards. The
// object around it calls it directly, or by number when it knows only the factory.
class NyPlugin : public NyEventTarget {
public:
    // From the object around the effect; the arguments stand with them.
    enum Opcode {
        OpSetHost = 0, // host, its callback; answers the effect
        OpDestroy = 1,
        OpGetDescription = 2, // answers the NyPluginDescription
        OpHostConnected = 3,
        OpParameterChanged = 4, // index
        OpCreateGUI = 5,        // parent
        OpDestroyGUI = 6,       // parent
        OpGetEffect = 7,        // answered by the factory
        OpSaveParameters = 11,  // NyXmlItem
        OpLoadParameters = 12,  // NyXmlItem
        OpSignal = 13,
        OpQuery = 14,         // a value
        OpRandomize = 15,     // pointer to the amount
        OpCustomRequest = 20, // two values
    };
    // From the effect to the object around it.
    enum Notification {
        ParameterGroupLoaded = 2,
        ParametersEnabled = ParameterGroupLoaded, // or disabled: the controls look at all of them again
        ControlsChanged = 3,                      // the index of a parameter whose value has changed
        TemporaryParametersGone = 4,
        ParametersReplaced = 5,
        ParameterEditorsChanged = 6,
        LongestBlockChanged = 7,
    };
    using HostCallback = std::intptr_t (*)(
        NyObject* host, int notification, const NyCallbackArguments& arguments);

    NyPlugin();

    // -1 for an operation that the effect does not have.
    virtual std::intptr_t Dispatch(int opcode, const NyCallbackArguments& arguments);
    void SetHost(NyObject* newHost, HostCallback callback);
    virtual void HostConnected() { }

    // The effect's own parameters, then those that come and go.
    int CountParameters() const;
    NyPluginParameter& GetParameter(int index) const;
    bool IsChangingParameter(int index) const { return index >= std::ssize(description.parameters); }

    virtual void ParameterChanged(int) { }
    // The effect prepares what depends on its parameters. Runs before the next block.
    virtual void ParametersChanged() { }
    // Forgets where float parameters were, so that nothing glides from an old value.
    void SyncPreviousValues();

    virtual void CreateGUI(NyObject*) { }
    virtual void DestroyGUI(NyObject*) { }

    void SaveParameters(NyXmlItem& item);
    void LoadParameters(const NyStoreContext& context);
    void LoadParameters(NyXmlItem& state);
    // The parameters from an index up to the next group: what one section saved fits the next.
    void SaveParameterGroup(int first, NyXmlItem& item);
    void LoadParameterGroup(int first, const NyXmlItem& item);
    virtual void ParametersLoaded() { }

    // An amount below 1 moves the values, 1 draws fresh ones.
    void Randomize(double amount);
    // Mix presets of the signal generators, and of the groups that have some. The caller holds no lock.
    void RandomizeGeneratorsFromPresets();
    void RandomizeGroupsFromPresets();

    // What these mean is between an effect and whoever has made it.
    virtual void Signal() { }
    virtual std::intptr_t Query(std::intptr_t) { return -1; }
    virtual std::intptr_t CustomRequest(std::intptr_t, std::intptr_t) { return -1; }

    NyPluginDescription description;
    NyRelaxed<bool> parametersChanged = false; // ParametersChanged is due

    // The lock of the effect's state. The object around the effect puts its own in this place.
    NySynchronizer* effectLock = &ownLock;

protected:
    // What an effect keeps besides its parameters, stored and loaded.
    virtual void StoreCustom(const NyStoreContext&) { }
    std::intptr_t Notify(Notification notification, std::intptr_t value = 0);

private:
    friend class NyPresetManagerPluginGroupBase;

    std::span<NyPluginParameter> GroupFrom(int first) const;
    void AfterLoading();

    NyObject* host = nullptr;
    HostCallback hostCallback = nullptr;
    NyLock ownLock;
    NyEffectHostState ownHostState;
};
