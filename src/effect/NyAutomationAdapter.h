#pragma once

#include "core/containers/NyList.h"
#include "core/events/NyEvent.h"
#include "core/text/NyString.h"

#include <atomic>
#include <memory>

class NyAutomationAdapter;

// The plug-in that lists the adapters, as they see it.
class NyAutomationOwner {
public:
    // Tells the host about a change, by the parameter's index in the whole plug-in.
    virtual void SendAutomation(int index, double value) = 0;
    // Asks for UpdateEditor on the GUI thread, soon. Callable from any thread.
    virtual void NeedUpdateEditor(NyAutomationAdapter& adapter) = 0;

protected:
    ~NyAutomationOwner() = default;
};

// A block of parameters that the host sees one after the other, each as a number from 0 to 1. `local` counts
// within the block. The audio thread sets and reads values: that allocates nothing and never waits long.
class NyAutomationAdapter : public NyEventTarget {
public:
    enum class Type { Float = 1, Integer, Enumeration, Switch };

    // A silent change is not reported: the host made it, or a ramp passes through it.
    virtual void SetValue(int local, double value, bool silent) = 0;
    void SetValueIfChanged(int local, double value, bool silent);
    virtual double GetValue(int local) const = 0;
    virtual double GetDefaultValue(int) const { return 0.5; }
    virtual Type GetType(int) const { return Type::Float; }

    virtual NyString GetName(int local) const = 0;
    virtual NyString GetShortName(int local) const { return GetName(local); }
    virtual NyString GetUnitsName(int) const { return {}; }
    virtual NyString GetValueName(int local) const = 0;
    virtual NyString GetValueNameFrom01(int local, double value) const = 0;
    virtual double ParseValueName(int local, const NyString& text) const;
    // The name by which hosts and stored states know the parameter: its groups and its name, joined by
    // dashes.
    NyString GetParameterID(int local) const;

    virtual bool IsSmoothed(int) const { return false; }
    virtual void SetSmoothing(int, bool) { }
    virtual bool IsRandomizable() const { return true; }
    // An amount of 1 or more draws fresh values, a smaller one moves each by at most as much. Silent: who
    // asks for it prepares the effect anew.
    virtual void Randomize(double amount);
    // On the GUI thread: the editor's controls were built, and they are to be brought up to date.
    virtual void EditorCreated() { }
    virtual void UpdateEditor() { }

    // To the host; nothing without an owner.
    void SendAutomation(int local);
    void SendAutomationValue(int local, double value);
    // Sends a slightly different value first. The adapters of hosts pass on only the newest one, so that a
    // host hears of it once.
    void SendAutomationValueWithChange(int local, double value);
    void SendAllAutomation();

    int count = 1;
    int firstIndex = 0; // in the whole plug-in
    int compatibilityOrder = 0;
    bool temporary = false;                     // goes when the effect's set of parameters changes
    std::atomic<bool> needsEditorUpdate{false}; // kept by the owner
    NyAutomationOwner* owner = nullptr;
    NyString automationPrefix;
    NyString idPrefix; // the category and the group
};

// An effect may keep a share in an adapter that it has made itself.
using NyAutomationAdapters = NyList<std::shared_ptr<NyAutomationAdapter>>;
