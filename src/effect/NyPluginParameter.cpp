/*
 * Keeps a parameter's value in its own kind and turns it into the three forms others use: a plain
 * number, a host's number from 0 to 1, and text. Host changes run through SetNormalised, ToPlain
 * and StoreValue; loading runs through LoadValue, Limit and StoreValue; randomising ends with the
 * same last two. StoreValue does not check ranges, so whatever comes from outside is limited
 * before it gets there. While smoothing is on, host changes go to the ramp value, but reading,
 * saving and showing still use the value itself.
 */
#include "effect/NyPluginParameter.h"

#include "core/Negligible.h"
#include "core/NyRandom.h"
#include "core/Rounding.h"
#include "core/text/NyStringFormatter.h"
#include "core/text/NyStringUtils.h"
#include "io/xml/NyXmlItem.h"

#include <algorithm>
#include <cmath>

namespace {

// One function for each kind of value; the other kinds have none.
template <class... Functions>
struct ByKind : Functions... {
    using Functions::operator()...;
};
template <class... Functions>
ByKind(Functions...) -> ByKind<Functions...>; // clang 16 does not find it by itself

bool DrawBit()
{
    return DrawRandom() & 1;
}

} // namespace

// All kinds of value are told to the functions below as plain numbers: an index, and 0 or 1 for a switch.

double NyPluginParameter::CurrentValue() const
{
    // The generic function at the end takes the kinds without a number: the empty one, buttons and
    // texts. A group without a flag reads as 0 too.
    return std::visit(ByKind{
                          [](const Float& f) -> double { return f.value; },
                          [](const Integer& i) -> double { return i.value; },
                          [](const Enumeration& e) -> double { return e.index; },
                          [](const Switch& s) -> double { return s.value; },
                          [](const Group& g) -> double { return g.isOn && *g.isOn; },
                          [](const auto&) -> double { return 0; },
                      },
        value);
}

double NyPluginParameter::DefaultValue() const
{
    return std::visit(ByKind{
                          [](const Float& f) -> double { return f.defaultValue; },
                          [](const Integer& i) -> double { return i.defaultValue; },
                          [](const Enumeration& e) -> double { return e.defaultIndex; },
                          [](const Switch& s) -> double { return s.defaultValue; },
                          [](const Group& g) -> double { return g.defaultValue; },
                          [](const auto&) -> double { return 0; },
                      },
        value);
}

// Expects a number already within the range. The casts to int cut off fractions, so a caller that
// wants rounding does it first. Only floats and integers look at isRamp.
void NyPluginParameter::StoreValue(double plain, bool isRamp)
{
    std::visit(ByKind{
                   [&](Float& f) { (isRamp ? f.rampValue : f.value) = plain; },
                   [&](Integer& i) { (isRamp ? i.rampValue : i.value) = static_cast<int>(plain); },
                   [&](Enumeration& e) { e.index = static_cast<int>(plain); },
                   [&](Switch& s) { s.value = plain != 0; },
                   [&](Group& g) {
                       if (g.isOn)
                           *g.isOn = plain != 0;
                   },
                   [](auto&) {},
               },
        value);
}

// The value that a host's number stands for.
double NyPluginParameter::ToPlain(double normalised) const
{
    return std::visit(
        ByKind{
            [&](const Float& f) { return FromPlace(f.scale, normalised, f.minimum, f.maximum); },
            [&](const Integer& i) {
                // The maximum becomes a double before the subtraction, since a very wide range
                // would overflow an int. From -10 to 10, 0.26 gives -4.8 and so -5.
                return RoundHalfUp(i.minimum + normalised * (static_cast<double>(i.maximum) - i.minimum));
            },
            [&](const Enumeration& e) {
                // Each choice gets an equal share of the way from 0 to 1. With four names 0.5
                // gives 2; exactly 1 would give 4, which the clamp brings back to 3.
                return std::clamp(std::floor(e.count * normalised), 0.0, e.count - 1.0);
            },
            [&](const auto&) { return normalised >= 0.5 ? 1.0 : 0.0; },
        },
        value);
}

double NyPluginParameter::ToNormalised(double plain) const
{
    // Choices are spread so that the last one lands on 1, which is why there must be at least two.
    // Of four names, index 1 becomes 0.333, and ToPlain leads it back: 4 * 0.333 is 1.33, floored
    // to 1.
    return std::visit(ByKind{
                          [&](const Float& f) { return ToPlace(f.scale, plain, f.minimum, f.maximum); },
                          [&](const Integer& i) {
                              return (plain - i.minimum) / (static_cast<double>(i.maximum) - i.minimum);
                          },
                          [&](const Enumeration& e) { return plain / (e.count - 1); },
                          [&](const auto&) { return plain; },
                      },
        value);
}

double NyPluginParameter::Limit(double plain) const
{
    return std::visit(ByKind{
                          [&](const Float& f) { return std::clamp(plain, f.minimum, f.maximum); },
                          [&](const Integer& i) { return std::clamp<double>(plain, i.minimum, i.maximum); },
                          [&](const Enumeration& e) { return std::clamp(plain, 0.0, e.count - 1.0); },
                          [&](const auto&) { return plain != 0 ? 1.0 : 0.0; },
                      },
        value);
}

double NyPluginParameter::GetNormalised() const
{
    return ToNormalised(CurrentValue());
}

void NyPluginParameter::SetNormalised(double normalised)
{
    // Clamping would let a NaN through, because every comparison with it is false, and it would
    // end up in the value.
    if (!std::isnan(normalised))
        StoreValue(ToPlain(std::clamp(normalised, 0.0, 1.0)), smoothing);
}

void NyPluginParameter::SetSmoothing(bool isOn)
{
    if (!HasRamp())
        return;
    // The ramp value is filled before the flag goes up. The other way round, a change arriving
    // from another thread in between would be overwritten by the old value. Switching off also
    // sets the ramp value to the value, not the reverse.
    StoreValue(CurrentValue(), true);
    smoothing = isOn;
}

void NyPluginParameter::SyncPreviousValue()
{
    if (Float* number = std::get_if<Float>(&value))
        number->previousValue = number->value;
}

NyString NyPluginParameter::TextOfValue(double plain) const
{
    if (Is<Switch>() || Is<Group>())
        return plain != 0 ? NyString("On") : NyString("Off");
    // A unit comes before the names, so an enumeration that has one shows the unit's text.
    if (unit)
        return unit->toText(plain);
    // The index is not checked here: it has to be from 0 to count - 1, as ToPlain and CurrentValue
    // give it.
    if (const Enumeration* choice = std::get_if<Enumeration>(&value))
        return NyString::FromConstant(choice->names[static_cast<int>(plain)]);
    const auto whole = static_cast<std::int64_t>(plain);
    if (!format.IsEmpty())
        return Is<Integer>() ? FormatText(format, whole) : FormatText(format, plain);
    return Is<Integer>() ? NyString::FromInt64(whole) : NyString::FromDouble(plain, 6);
}

NyString NyPluginParameter::GetText() const
{
    return TextOfValue(CurrentValue());
}

NyString NyPluginParameter::GetTextOf(double normalised) const
{
    // NaN is shown as the text of 0, since there must be some text; SetNormalised ignores it
    // instead.
    return TextOfValue(ToPlain(std::isnan(normalised) ? 0 : std::clamp(normalised, 0.0, 1.0)));
}

// The index of a choice by its name, -1 when there is none.
int NyPluginParameter::FindName(const NyString& text) const
{
    // Throws for any other kind, so callers check the kind first. Case is ignored, and of two
    // equal names the first wins.
    const Enumeration& choice = As<Enumeration>();
    for (int i = 0; i < choice.count; ++i) {
        if (NyStringUtils::CompareNoCase(NyString::FromConstant(choice.names[i]), text) == 0)
            return i;
    }
    return -1;
}

double NyPluginParameter::ParseText(const NyString& text) const
{
    if (Is<Switch>() || Is<Group>()) {
        if (NyStringUtils::CompareNoCase(text, "On") == 0)
            return 1;
        // For a switch the plain and the normalised number are the same, so no conversion is
        // needed. A typed 0.7 stays 0.7 and counts as on once ToPlain compares it with 0.5.
        return NyStringUtils::TextToDouble(text);
    }
    if (unit) {
        const double number = unit->fromText(text);
        // Text that the unit cannot read gives the current value back, so a typing error changes
        // nothing.
        return std::isfinite(number) ? ToNormalised(number) : GetNormalised();
    }
    if (Is<Enumeration>())
        return ToNormalised(std::max(FindName(text), 0));
    const double number = NyStringUtils::TextToDouble(text);
    // The result may lie outside 0 to 1: with a range from 0 to 10, a typed 20 gives 2, and
    // SetNormalised limits it to 1.
    return ToNormalised(Is<Integer>() ? std::trunc(number) : number);
}

NyString NyPluginParameter::GetCategory() const
{
    return JoinWithDash(categoryPrefix, categorySuffix);
}

NyString NyPluginParameter::GetKey(bool sameInAllSections) const
{
    NyString key = "parameter" + shortName;
    // Gain2 and Gain3 both get the key parameterGain. Within one section, short names must
    // therefore differ in more than their closing digits.
    if (sameInAllSections)
        key.TrimRightDigits();
    return key;
}

void NyPluginParameter::Save(NyXmlItem& item, bool sameInAllSections) const
{
    const NyString key = GetKey(sameInAllSections);
    std::visit(ByKind{
                   [&](const Float& f) { item.SetAttribute(key, static_cast<double>(f.value)); },
                   [&](const Integer& i) { item.SetAttribute(key, static_cast<int>(i.value)); },
                   [&](const Enumeration& e) {
                       // Stored by name rather than by index, so that choices can be moved or
                       // added without changing what a saved state means. Renaming one makes older
                       // states load the default.
                       item.SetAttribute(key + "Enum", NyString::FromConstant(e.names[e.index]));
                   },
                   [&](const Switch& s) { item.SetAttribute(key, s.value ? 1 : 0); },
                   [&](const Group& g) {
                       if (g.isOn)
                           item.SetAttribute(key, *g.isOn ? 1 : 0);
                   },
                   [&](const Text& t) { item.SetAttribute(key, t.text); },
                   [](const auto&) {},
               },
        value);
}

void NyPluginParameter::Load(const NyXmlItem& item, bool sameInAllSections)
{
    const NyString key = GetKey(sameInAllSections);
    if (Text* text = std::get_if<Text>(&value)) {
        text->text = item.GetAttribute(key, {});
        return;
    }
    // Goes to the value even while smoothing is on.
    StoreValue(Limit(LoadValue(item, key)), false);
}

double NyPluginParameter::LoadValue(const NyXmlItem& item, const NyString& key) const
{
    // The name is tried first; without it, a number under the plain key is read as an index.
    // GetAttribute without a key belongs to the HasAttribute just before it, so nothing should
    // come between them.
    if (const Enumeration* choice = std::get_if<Enumeration>(&value);
        choice && item.HasAttribute(key + "Enum")) {
        const int index = FindName(item.GetAttribute());
        return index >= 0 ? index : choice->defaultIndex;
    }
    if (!item.HasAttribute(key))
        return DefaultValue();
    const NyString& text = item.GetAttribute();
    if (Is<Float>())
        return NyStringUtils::TextToDouble(text, DefaultValue());
    // The count of digits tells a stored 0 from text that holds no number; only the latter gives
    // the default.
    int digits = 0;
    const auto whole = static_cast<double>(NyStringUtils::TextToInt64(text, 10, &digits));
    return digits > 0 ? whole : DefaultValue();
}

void NyPluginParameter::Randomize(bool always, double amount)
{
    if (!randomizable && !always)
        return;
    const bool hasRange = HasRamp() || Is<Enumeration>();
    const bool isFresh = hasRange && std::abs(amount - 1) < Negligible;
    // A fresh draw goes through ToPlain, so it is spread along the control's scale. Switches and
    // groups have no range and go to DrawNear even at 1.
    const double drawn = isFresh ? ToPlain(DrawRandomFraction()) : DrawNear(amount);
    // Limiting comes last because both steps can leave the range: an integer 9 of 0 to 10 may be
    // moved to 14, and rounding can lift 2.5 to 3 above a maximum of 2.5.
    StoreValue(Limit(wholeNumbers ? RoundHalfUp(drawn) : drawn), false);
    SyncPreviousValue();
}

double NyPluginParameter::DrawNear(double amount) const
{
    // Moves either way by at most amount * range. A drawn 0.75 with an amount of 0.2 gives 0.1 of
    // the range. Floats move in normalised terms, so a step is equally long anywhere on the
    // control.
    const auto drawDistance = [&](double range) { return (2 * DrawRandomFraction() - 1) * amount * range; };
    // A switch cannot move a little: below one half it stays as it is, from there on it is drawn
    // anew.
    const bool turnsSwitches = amount + Negligible >= 0.5;
    return std::visit(
        ByKind{
            [&](const Float& f) {
                return ToPlain(std::clamp(ToNormalised(f.value) + drawDistance(1), 0.0, 1.0));
            },
            [&](const Integer& i) {
                return i.value + RoundHalfUp(drawDistance(static_cast<double>(i.maximum) - i.minimum));
            },
            [&](const Enumeration& e) { return e.index + RoundHalfUp(drawDistance(e.count)); },
            [&](const Switch& s) -> double { return turnsSwitches ? DrawBit() : bool(s.value); },
            [&](const Group& g) -> double { return turnsSwitches && g.isOn ? DrawBit() : CurrentValue(); },
            [](const auto&) -> double { return 0; },
        },
        value);
}
