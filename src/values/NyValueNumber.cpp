/*
 * Holds a number within a range and moves it by places, steps and typed texts. Those ways end in
 * Assign, which drops what is not finite, has Limit put the rest on the grid and into the range,
 * and lets Replace write only a change. Load, FromText and LoadDefinition write the variable
 * directly, so Clamp has to follow where the range matters.
 */
#include "values/NyValueNumber.h"

#include "core/Rounding.h"
#include "core/text/NyCharFilter.h"
#include "core/text/NyStringFormatter.h"
#include "core/text/NyStringScanner.h"
#include "io/xml/NyXmlItem.h"

#include <limits>
#include <optional>

namespace {

template <class T, class Wide>
T Narrow(Wide number)
{
    using Limits = std::numeric_limits<T>;
    return static_cast<T>(std::clamp<Wide>(number, Limits::lowest(), Limits::max()));
}

template <class T>
T TextToNumber(const NyString& text)
{
    if constexpr (std::is_integral_v<T>)
        return Narrow<T>(NyStringUtils::TextToInt64(text));
    else
        return Narrow<T>(NyStringUtils::TextToDouble(text));
}

// False when there is no such attribute.
template <class T>
bool ReadAttribute(const NyXmlItem& item, const NyString& attribute, T& number)
{
    if (!item.HasAttribute(attribute))
        return false;
    number = TextToNumber<T>(item.GetAttribute());
    return true;
}

// Without the blanks that copied texts bring along.
NyString Trimmed(NyString text)
{
    text.Trim();
    return text;
}

// The number in a text that was made with the format; nothing when there is none.
template <class T>
std::optional<T> ScanNumber(const NyString& format, const NyString& text)
{
    std::conditional_t<std::is_integral_v<T>, std::int64_t, double> number = 0;
    NyStringScanner fields(format, text);
    if constexpr (std::is_integral_v<T>)
        fields.ReadSaturated(number);
    else
        fields.Read(number);
    if (fields.FieldCount() != 1)
        return {};
    return Narrow<T>(number);
}

} // namespace

template <class T>
NyValueNumber<T>::NyValueNumber(NyValueBinding<T> edited, T lowest, T highest, const NyUnit* unitOfNumber)
    : minimum(lowest)
    , maximum(highest)
    , unit(unitOfNumber)
    , scale(unit ? unit->scale : NyScale::Linear)
    , variable(std::move(edited))
{
    Clamp();
    defaultValue = Get();
    if (unit && unit->format)
        format = NyString::FromConstant(unit->format);
    // The steps of the unit go first. Otherwise a thousandth of the range serves: 0 to 10000 gives
    // 10 and 100. Whole numbers with a range below 1000 get 0 there and keep 1 and 10.
    if (unit && unit->step > 0) {
        ChooseSteps(unit->step, unit->largeStep);
    } else if (const T part = static_cast<T>(Range() / 1000); part > 0) {
        step = part;
        largeStep = Narrow<T>(static_cast<Wide>(part) * 10);
    }
}

// The given steps, or smaller ones where the range is small.
template <class T>
void NyValueNumber<T>::ChooseSteps(double small, double large)
{
    const Wide range = Range();
    // A range of 50 with steps of 1 and 100: 50 / 100 = 0.5 is below 1, so a double gets 0.5 and
    // 5.
    const bool isSmall = range / 100 < small;
    step = static_cast<T>(isSmall ? range / 100 : small);
    largeStep = static_cast<T>(isSmall ? range / 10 : large);
}

template <class T>
void NyValueNumber<T>::SetGrid(double distance)
{
    grid = distance;
    ChooseSteps(grid, 10 * grid);
    Clamp();
}

template <class T>
const NyCharFilter::Interface& NyValueNumber<T>::GetCharFilter() const
{
    return std::is_integral_v<T> ? NyCharFilter::IntegerFilter : NyCharFilter::FloatFilter;
}

template <class T>
T NyValueNumber<T>::Limit(Wide number) const
{
    // Multiples count from 0, not from the minimum, and the range has the last word: with a grid
    // of 0.25 and a maximum of 0.9, the number 0.9 rounds to 1 and comes back as 0.9.
    if constexpr (!std::is_integral_v<T>) {
        if (grid > 0)
            number = RoundHalfUp(number / grid) * grid;
    }
    return static_cast<T>(std::max<Wide>(minimum, std::min<Wide>(maximum, number)));
}

template <class T>
bool NyValueNumber<T>::Assign(Wide number)
{
    return std::isfinite(number) && Replace(Get(), Limit(number));
}

template <class T>
bool NyValueNumber<T>::Clamp()
{
    const T held = Get();
    // Comparisons with NaN are false, so without a grid Limit would turn it into the maximum.
    return Replace(held, std::isnan(held) ? minimum : Limit(held));
}

// Another thread may have changed the variable since it was read: what has not changed is never written back.
template <class T>
bool NyValueNumber<T>::Replace(T before, T after)
{
    if (after == before)
        return false;
    variable.Set(after);
    // Read again, since a writer may refuse the number and a narrower variable may round it back.
    return Get() != before;
}

template <class T>
double NyValueNumber<T>::PlaceOf(T number) const
{
    if (minimum == maximum)
        return 0;
    number = std::max(minimum, std::min(maximum, number));
    if (scale == NyScale::Linear)
        return std::clamp(static_cast<double>((static_cast<Wide>(number) - minimum) / Range()), 0.0, 1.0);
    const auto real = [](T any) { return static_cast<double>(any); };
    return std::clamp(ToPlace(scale, real(number), real(minimum), real(maximum)), 0.0, 1.0);
}

template <class T>
auto NyValueNumber<T>::NumberAt(double place) const -> Wide
{
    const double scaled = FromPlace(scale, place, static_cast<double>(minimum), static_cast<double>(maximum));
    // Whole numbers on a linear scale are reckoned in Wide: 0 to 10 at 0.26 gives floor(3.1) = 3.
    // For fractions, a place next to that of 0 gives exactly 0. Where the range leaves 0 out,
    // PlaceOf(0) is one of its ends, and Limit turns the 0 into that end again.
    if constexpr (std::is_integral_v<T>)
        return scale == NyScale::Linear ? minimum + std::floor(Range() * place + 0.5L) : RoundHalfUp(scaled);
    else
        return std::abs(place - PlaceOf(0)) < 1e-9 ? 0 : scaled; // as in MoveBy
}

// Many steps miss 0 by a hair. It is made 0 again, or texts would show the sign of the rest.
template <class T>
bool NyValueNumber<T>::MoveBy(Wide way)
{
    const Wide reached = Get() + way;
    return Assign(std::abs(reached) < std::abs(way) * 1e-4 ? 0 : reached);
}

template <class T>
int NyValueNumber<T>::GetStepIndex() const
{
    // From -24 to 24 a held 0 has index 24. Limit comes first, since loading may leave a number
    // outside the range.
    return std::is_integral_v<T> ? Narrow<int>(static_cast<Wide>(Limit(Get())) - minimum) : 0;
}

template <class T>
int NyValueNumber<T>::GetStepCount() const
{
    return std::is_integral_v<T> ? Narrow<int>(std::max<Wide>(Range(), 0) + 1) : 0;
}

template <class T>
bool NyValueNumber<T>::Step(int direction, int level)
{
    // A step of 1 gives 8 at level 3; level 4 would give 16 and stops at a large step of 10. Less
    // than the grid would round back to where it was, so the grid is the least.
    const Wide amount = std::min<Wide>(std::ldexp(static_cast<Wide>(step), level), largeStep);
    return MoveBy(direction * std::max<Wide>(amount, grid));
}

template <class T>
bool NyValueNumber<T>::StepBy(int amount)
{
    // On a logarithmic scale from 20 to 20000, a thousandth of the way leads from 20 to 20.14. As
    // a whole number that is still 20, so the second attempt makes it 21.
    if (scale != NyScale::Linear) {
        // So short a way along the scale may not reach the next whole number.
        return SetNormalised(std::clamp(GetNormalised() + amount * 0.001, 0.0, 1.0))
            || (std::is_integral_v<T> && Assign(static_cast<Wide>(Get()) + std::clamp(amount, -1, 1)));
    }
    // Cut to a quarter, but not to nothing: 10 gives 2, -3 gives -1.
    if constexpr (std::is_integral_v<T>) {
        if (amount != 0) // whole numbers would run away
            amount = amount / 4 != 0 ? amount / 4 : amount > 0 ? 1 : -1;
    }
    return MoveBy(amount * std::max<Wide>(step, grid));
}

template <class T>
NyString NyValueNumber<T>::TextOf(T number) const
{
    return UsesFormat() ? FormatText(format, number) : unit->toText(static_cast<double>(number));
}

template <class T>
bool NyValueNumber<T>::Parse(const NyString& text)
{
    if (!UsesFormat())
        return Assign(unit->fromText(Trimmed(text)));
    const std::optional<T> number = ScanNumber<T>(Trimmed(format), Trimmed(text));
    return number && Assign(*number);
}

template <class T>
NyString NyValueNumber<T>::ToText() const
{
    if constexpr (std::is_integral_v<T>)
        return NyString::FromInt64(Get());
    else
        return NyString::FromDouble(Get(), 6);
}

template <class T>
void NyValueNumber<T>::FromText(const NyString& text)
{
    variable.Set(TextToNumber<T>(text));
}

template <class T>
void NyValueNumber<T>::Store(NyXmlItem& item) const
{
    item.SetAttribute(key, Get());
}

template <class T>
void NyValueNumber<T>::Load(const NyXmlItem& item)
{
    // An attribute without a readable number leaves the variable as it is.
    if (!item.HasAttribute(key))
        SetDefault();
    else if (const std::optional<T> number = ScanNumber<T>("{0}", item.GetAttribute()))
        variable.Set(*number);
}

template <class T>
void NyValueNumber<T>::LoadDefinition(const NyXmlItem& item)
{
    key = item.GetAttribute("id", key);
    format = item.GetAttribute("format", format);
    LoadRange(item);

    // The value wins over the default: with a default of 50 and a value of 100 the variable holds
    // 100, and SetDefault goes back to 50. A value alone becomes the default as well; with
    // neither, the variable is not written.
    const bool hasDefault = ReadAttribute(item, "default", defaultValue);
    T initial = defaultValue;
    if (ReadAttribute(item, "value", initial) || hasDefault)
        variable.Set(initial);
    if (!hasDefault)
        defaultValue = initial;

    ReadAttribute(item, "inc", step);
    // Step stops at the large step, so an increment of 50 has to lift a large step of 10 with it.
    if (!ReadAttribute(item, "maxinc", largeStep))
        largeStep = std::max(step, largeStep);
    // Only a value that already has a grid takes another distance, and Limit divides by it, so it
    // must stay above 0.
    if (double distance = 0; grid > 0 && ReadAttribute(item, "step", distance) && distance > 0)
        grid = distance;
}

template <class T>
void NyValueNumber<T>::LoadRange(const NyXmlItem& item)
{
    T lowest = minimum;
    T highest = maximum;
    ReadAttribute(item, "min", lowest);
    ReadAttribute(item, "max", highest);
    // The logarithm needs both ends above 0. A minimum of 0 rejects the new maximum too, and the
    // old range stays whole.
    if (scale == NyScale::Logarithmic && (lowest <= 0 || highest <= 0))
        return;
    minimum = lowest;
    maximum = highest;
}

// The bodies are in this source file, so another type needs a line here and its extern partner in
// the header.
template class NyValueNumber<double>;
template class NyValueNumber<float>;
template class NyValueNumber<int>;
template class NyValueNumber<std::int64_t>;
template class NyValueNumber<std::int16_t>;
