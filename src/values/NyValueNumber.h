#pragma once

#include "values/NyUnit.h"
#include "values/NyValue.h"

#include <cstdint>
#include <type_traits>

// A number within a range: double, float, or a whole number of 16, 32 or 64 bits.
//
//     NyValueNumber<double> cutoff(&filter.frequency, 20, 20000, &NyUnit::Frequency);
template <class T>
class NyValueNumber final : public NyValue {
public:
    // What the variable holds becomes the default, after it was brought into the range.
    NyValueNumber(NyValueBinding<T> edited, T lowest, T highest, const NyUnit* unitOfNumber = nullptr);

    T Get() const { return variable.Get(); }
    // Keeps the number on multiples.
    void SetGrid(double distance);

    const NyCharFilter::Interface& GetCharFilter() const override;
    double GetNormalised() const override { return PlaceOf(Get()); }
    bool SetNormalised(double place) override { return Assign(NumberAt(place)); }
    NyString GetTextAt(double place) const override { return TextOf(Limit(NumberAt(place))); }
    int GetStepCount() const override;
    int GetStepIndex() const override;
    bool SetDefault() override { return Assign(defaultValue); }
    bool Step(int direction, int level) override;
    bool StepBy(int amount) override;
    bool Clamp() override;
    NyString ToText() const override;
    void FromText(const NyString& text) override; // does not clamp
    void Store(NyXmlItem& item) const override;
    // Takes over any number. What must not be outside the range is clamped by its owner.
    void Load(const NyXmlItem& item) override;
    void LoadDefinition(const NyXmlItem& item) override;

    T minimum;
    T maximum;
    T defaultValue;
    T step = 1;
    T largeStep = 10;
    double grid = 0;         // 0 for none
    NyString format = "{0}"; // unless the unit makes the texts
    const NyUnit* unit;
    NyScale scale;

private:
    // Holds every T and the way between any two of them.
    using Wide = std::conditional_t<std::is_integral_v<T>, long double, double>;

    NyString FormatValue() const override { return TextOf(Get()); }
    bool Parse(const NyString& text) override;
    double PlaceOfStep(int index) const override
    {
        return PlaceOf(Limit(static_cast<Wide>(minimum) + index));
    }
    bool UsesFormat() const { return !unit || unit->format; }
    NyString TextOf(T number) const;
    double PlaceOf(T number) const;
    Wide NumberAt(double place) const;
    bool MoveBy(Wide way);
    T Limit(Wide number) const;
    bool Assign(Wide number);
    bool Replace(T before, T after);
    Wide Range() const { return static_cast<Wide>(maximum) - minimum; }
    void ChooseSteps(double small, double large);
    void LoadRange(const NyXmlItem& item);

    NyValueBinding<T> variable;
};

extern template class NyValueNumber<double>;
extern template class NyValueNumber<float>;
extern template class NyValueNumber<int>;
extern template class NyValueNumber<std::int64_t>;
extern template class NyValueNumber<std::int16_t>;
