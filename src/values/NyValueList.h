#pragma once

#include "core/text/NyIdentifiers.h"
#include "values/NyValue.h"

#include <cmath>

// One of several names. The variable holds its index.
class NyValueList : public NyValue {
public:
    // What the variable holds becomes the default, after it was brought into the range.
    NyValueList(NyValueBinding<int> edited, NyStringList choices);

    int Get() const { return variable.Get(); }

    const NyCharFilter::Interface& GetCharFilter() const override;
    double GetNormalised() const override;
    bool SetNormalised(double place) override { return !std::isnan(place) && Assign(IndexAt(place)); }
    NyString GetTextAt(double place) const override { return NameOf(IndexAt(place)); }
    int GetStepCount() const override { return names.Count(); }
    bool SetDefault() override { return Assign(defaultIndex); }
    bool Step(int direction, int) override { return StepBy(direction); }
    bool StepBy(int amount) override;
    bool Clamp() override;
    // By name: the order of the names may change, unless somebody stores the variable itself.
    NyString ToText() const override { return FormatValue(); }
    void FromText(const NyString& text) override { Parse(text); }
    void Load(const NyXmlItem& item) override;
    void LoadDefinition(const NyXmlItem& item) override;

    int defaultIndex;

protected:
    // Below 0 when there is none.
    virtual int FindName(const NyString& text) const { return names.Find(text); }

private:
    NyString FormatValue() const override { return NameOf(Get()); }
    bool Parse(const NyString& text) override;
    NyString NameOf(int index) const;
    int IndexAt(double place) const;
    bool Assign(int index) { return Replace(Get(), index); }
    bool Replace(int before, int index);

    NyStringList names;
    NyValueBinding<int> variable;
};

// One value of an enumeration, by its identifiers. A text that names none means the first one.
template <class Enum>
class NyValueEnum final : public NyValueList {
public:
    explicit NyValueEnum(NyValueBinding<int> edited = {})
        : NyValueList(std::move(edited), ListIdentifiers(NyIdentifiersOf<Enum>))
    {
    }

    NyString ToText() const override { return GetText(); }
    void FromText(const NyString& text) override { SetFromText(text); }

private:
    int FindName(const NyString& text) const override
    {
        return static_cast<int>(ParseIdentifier<Enum>(text));
    }
};
