/*
 * Lets the host read, write, name and parse numbers that live inside another object, by a table of
 * rows. A value from the host is clamped, turned into the object's own unit by the row's mapping
 * and written within Change, which then reports it; reading goes the opposite way through
 * ReadGuarded. Derived classes supply the table and may replace Read, Write and the object's lock.
 */
#include "effect/ParameterSpecialBase.h"

#include "values/UnitTexts.h"

#include <algorithm>
#include <cmath>

constinit const ParameterSpecialBase::Mapping ParameterSpecialBase::Fraction{
    [](double value) { return value; }, [](double plain) { return plain; }, FormatPercent, ParsePercent};
// A normalised 0.25 is -0.5 here, shown as a percentage, and (-0.5 + 1) / 2 leads back to 0.25.
constinit const ParameterSpecialBase::Mapping ParameterSpecialBase::Bipolar{
    [](double value) { return 2 * value - 1; }, [](double plain) { return (plain + 1) / 2; }, FormatPercent,
    ParsePercent};

ParameterSpecialBase::ParameterSpecialBase(NyPlugin& owningEffect, std::vector<Field> table)
    : effect(owningEffect)
    , fields(std::move(table))
{
    // Counted from the member, since the argument has been moved from by now.
    count = static_cast<int>(fields.size());
}

void ParameterSpecialBase::SetValue(int local, double value, bool)
{
    // NaN has to be refused first: std::clamp lets it through, and it would end up in the object.
    if (Has(local) && !std::isnan(value))
        Change([&] { return Write(local, fields[local].mapping->toPlain(std::clamp(value, 0.0, 1.0))); });
}

double ParameterSpecialBase::GetValue(int local) const
{
    const std::optional<double> plain = ReadGuarded(local);
    return plain ? fields[local].mapping->toNormalised(*plain) : 0;
}

NyString ParameterSpecialBase::GetName(int local) const
{
    return Has(local) ? fields[local].name : NyString();
}

NyString ParameterSpecialBase::GetValueName(int local) const
{
    const std::optional<double> plain = ReadGuarded(local);
    return plain ? fields[local].mapping->toText(*plain) : NyString();
}

NyString ParameterSpecialBase::GetValueNameFrom01(int local, double value) const
{
    // Needs no lock, as it reads the table and never the object.
    if (!Has(local) || std::isnan(value))
        return {};
    const Mapping& mapping = *fields[local].mapping;
    return mapping.toText(mapping.toPlain(std::clamp(value, 0.0, 1.0)));
}

double ParameterSpecialBase::ParseValueName(int local, const NyString& text) const
{
    if (!Has(local))
        return 0;
    const Mapping& mapping = *fields[local].mapping;
    const double plain = mapping.fromText(text);
    // Text without a finite number yields the present value, so it changes nothing. A result
    // outside 0 to 1 is not cut here but in SetValue.
    return std::isfinite(plain) ? mapping.toNormalised(plain) : GetValue(local);
}

std::optional<double> ParameterSpecialBase::Read(int local) const
{
    const auto read = []<class Place>(Place place) -> std::optional<double> {
        if constexpr (std::is_pointer_v<Place>)
            return *place;
        return std::nullopt;
    };
    return std::visit(read, fields[local].place);
}

bool ParameterSpecialBase::Write(int local, double plain)
{
    const auto write = [&]<class Place>(Place place) {
        // For a byte the cast drops the fraction, so the row's mapping has to deliver whole
        // numbers that fit.
        if constexpr (std::is_pointer_v<Place>)
            *place = static_cast<std::remove_pointer_t<Place>>(plain);
        return std::is_pointer_v<Place>;
    };
    return std::visit(write, fields[local].place);
}

std::optional<double> ParameterSpecialBase::ReadGuarded(int local) const
{
    // The effect's lock comes before the object's, as in Change. Taking them in the opposite order
    // in one place could make two threads wait for each other for ever.
    const NyLockGuard effectGuard(effect.effectLock);
    const NyLockGuard objectGuard(GetObjectLock());
    return Has(local) ? Read(local) : std::nullopt;
}

void ParameterSpecialBase::ReportChange()
{
    // Change has released the object's lock by now but still holds the effect's.
    effect.ParameterChanged(-1);
    if (owner && HasEditor())
        owner->NeedUpdateEditor(*this);
}
