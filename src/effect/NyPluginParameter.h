#pragma once

#include "core/text/NyString.h"
#include "core/threads/NyRelaxed.h"
#include "values/NyUnit.h"

#include <functional>
#include <variant>

class NyBitmap;
class NyPresetManager;
class NyXmlItem;

// One parameter of an effect. The effect declares it and reads its value, the host automates it as a number
// from 0 to 1, and the user sees it as a control. Values are read and written on any thread, without a lock.
class NyPluginParameter {
public:
    using Scale = NyScale;

    struct Float {
        double minimum;
        double maximum;
        double defaultValue;
        Scale scale = Scale::Linear;
        NyRelaxed<double> value = defaultValue;
        NyRelaxed<double> rampValue = defaultValue; // takes the changes while smoothing
        NyRelaxed<double> previousValue = defaultValue;
    };
    struct Integer {
        int minimum;
        int maximum;
        int defaultValue;
        NyRelaxed<int> value = defaultValue;
        NyRelaxed<int> rampValue = defaultValue;
    };
    struct Enumeration {
        const char* const* names; // at least two
        int count;
        int defaultIndex;
        NyRelaxed<int> index = defaultIndex;
    };
    struct Switch {
        bool defaultValue;
        NyRelaxed<bool> value = defaultValue;
    };
    // Heads the parameters after it. The flag says whether the section is on; it belongs to the effect.
    struct Group {
        NyRelaxed<bool>* isOn = nullptr;
        bool defaultValue = true;
        const NyBitmap* icon = nullptr;
    };
    struct Button {
        std::function<void(int index)> onClick; // on the GUI thread
    };
    struct Text {
        NyString text;
    };
    using Value = std::variant<std::monostate, Float, Integer, Enumeration, Switch, Group, Button, Text>;

    NyPluginParameter() = default;
    // The short name is the key under which the value is stored.
    NyPluginParameter(
        const NyString& longName, const NyString& keyName, const NyString& help, const Value& kind)
        : name(longName)
        , shortName(keyName)
        , helpText(help)
        , value(kind)
    {
    }

    template <class Kind>
    Kind& As()
    {
        return std::get<Kind>(value);
    }
    template <class Kind>
    const Kind& As() const
    {
        return std::get<Kind>(value);
    }
    template <class Kind>
    bool Is() const
    {
        return std::holds_alternative<Kind>(value);
    }

    // The value as hosts see it, 0 to 1. What is no number changes nothing.
    double GetNormalised() const;
    double GetDefaultNormalised() const { return ToNormalised(DefaultValue()); }
    void SetNormalised(double normalised);
    // While smoothing, changes go to the ramp value, which starts from the value.
    bool HasRamp() const { return Is<Float>() || Is<Integer>(); }
    void SetSmoothing(bool isOn);

    // The texts that people read and type. Every text that is shown is understood.
    NyString GetText() const;
    NyString GetTextOf(double normalised) const;
    NyString TextOfValue(double plain) const;
    double ParseText(const NyString& text) const; // normalised, not limited

    // With `sameInAllSections` the key has no number at its end, so that one section's state fits another.
    void Save(NyXmlItem& item, bool sameInAllSections) const;
    // What is missing or unreadable gives the default, what is outside the range its nearest end.
    void Load(const NyXmlItem& item, bool sameInAllSections);

    // An amount of 1 draws a fresh value, a smaller one moves the value by at most that part of its range.
    // Without `always` only parameters that are meant for it take part.
    void Randomize(bool always, double amount);
    void SyncPreviousValue();

    NyString GetCategory() const;

    NyString name;
    NyString shortName;
    NyString helpText;
    NyString categorySuffix;
    NyString categoryPrefix;
    NyString format;              // such as "{+0.2} dB"; a plain number without it
    const NyUnit* unit = nullptr; // its texts go before the format
    int compatibilityOrder = 0;   // the place among the host's parameters, the same in all versions

    bool automatable = true;
    bool smoothed = false;
    bool needsSetup = true; // a change prepares the effect anew
    bool randomizable = true;
    bool wholeNumbers = false; // random values of a float are whole
    bool startsNewGroup = false;
    bool isGain = false;                     // in decibels: the plug-in adds its own gain corrections to it
    NyPresetManager* groupPresets = nullptr; // of a group that has presets of its own

    // How the panel shows it.
    bool hidden = false;
    NyRelaxed<bool> enabled = true;
    bool inMainPanel = true;
    bool inAdvancedPanel = false;
    bool emphasized = false;
    bool hasBackground = true; // of a group
    enum class Control {
        Usual,
        Switcher,      // for an integer
        Selector,      // for an enumeration
        Button,        // for a switch
        CaptionButton, // for a switch in a group that has a caption
    } control = Control::Usual;
    // Each of these for sliders, knobs and buttons.
    int panelColumns[3] = {};         // above 0 a new grid begins here
    int panelOffset[3] = {};          // it stands so many places later
    bool startsMainContainer[3] = {}; // of a group: it and those after it stand side by side in a new row

private:
    NyString GetKey(bool sameInAllSections) const;
    double DefaultValue() const;
    double CurrentValue() const;
    void StoreValue(double plain, bool isRamp);
    double ToPlain(double normalised) const;
    double ToNormalised(double plain) const;
    double Limit(double plain) const;
    int FindName(const NyString& text) const;
    double LoadValue(const NyXmlItem& item, const NyString& key) const;
    double DrawNear(double amount) const;

    Value value;
    NyRelaxed<bool> smoothing = false;
};
