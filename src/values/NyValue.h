#pragma once

#include "values/NyStorable.h"
#include "values/NyValueBinding.h"

#include <functional>

namespace NyCharFilter {
class Interface;
}

// A value as the controls see it: a text, a place between 0 and 1, and steps. It edits a variable of its own
// or of its owner.
//
// What changes it answers whether the variable holds something else now; nobody else is told.
class NyValue : public NyStorable {
public:
    // Makes texts in place of the value, in the name of what it stands for. Without a typed text it returns
    // the text to show. A typed one it reads, and assigns what it says.
    using TextHook = std::function<NyString(const NyString& typed)>;

    NyValue() = default;
    NyValue(const NyValue&) = delete;
    NyValue& operator=(const NyValue&) = delete;

    // What people read and what they type. Each text that is shown is understood.
    NyString GetText() const { return textHook ? textHook({}) : FormatValue(); }
    bool SetFromText(const NyString& text);
    virtual const NyCharFilter::Interface& GetCharFilter() const = 0;

    virtual double GetNormalised() const = 0;
    virtual bool SetNormalised(double place) = 0;
    virtual NyString GetTextAt(double place) const = 0;

    // Values without steps have a count of 0.
    virtual int GetStepCount() const = 0;
    virtual int GetStepIndex() const;
    bool SetStep(int index) { return SetNormalised(PlaceOfStep(index)); }
    NyString GetTextOfStep(int index) const;             // empty where there is no such step
    virtual int GetMaxVisibleSteps() const { return 0; } // in a menu of them; 0 for no preference

    virtual bool Step(int direction, int level) = 0; // each level doubles the step, up to the large one
    virtual bool StepBy(int amount) = 0;             // as wheels and mice do
    // Brings a variable that somebody else has changed back into its range.
    virtual bool Clamp() = 0;

    // Takes over what the description of a user interface says about the value: key, range, default, steps.
    virtual void LoadDefinition(const NyXmlItem& item) = 0;

    TextHook textHook;

protected:
    virtual NyString FormatValue() const = 0;
    virtual bool Parse(const NyString& text) = 0;
    virtual double PlaceOfStep(int index) const;
};
