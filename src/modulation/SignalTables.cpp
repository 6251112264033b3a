/*
 * Computes the tables of the built-in waves and step shapes, and hands out views of them by index.
 * The constructor of SignalTables fills both lists in a fixed order, from small functions that
 * give the value at a place in the period or the step. That order is the meaning of the numbers
 * kept in the settings, so new tables belong at the end. SignalShapeIndex turns a position between
 * two waves into an index and a share.
 */
#include "modulation/SignalTables.h"

#include "core/NyGlobal.h"
#include "core/NyRandom.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace {

using std::numbers::pi;
using StepTable = std::array<float, StepTypeLength>;

constexpr int Length = SignalPeriodLength;
constexpr int Half = Length / 2;
constexpr int Quarter = Length / 4;

template <class Function>
SignalPeriod ByIndex(Function valueAt)
{
    SignalPeriod period;
    for (int i = 0; i < Length; ++i)
        period[i] = static_cast<float>(valueAt(i));
    return period;
}

// A wave with the symmetry of a sine, from its rise.
template <class Function>
SignalPeriod Mirrored(Function rise, double power)
{
    // The index is folded into a quarter, so rise sees 0 to Quarter alone. The sign is put on
    // after the power, since an even power would lose it and a fractional power of a negative
    // number is NaN.
    return ByIndex([=](int i) {
        const double value = std::pow(rise(Quarter - std::abs(i % Half - Quarter)), power);
        return i > Half ? -value : value;
    });
}

double Ramp(int i)
{
    return static_cast<double>(i) / Quarter;
}

double Partial(int i, double frequency)
{
    return std::sin(frequency * (2 * pi * i / Length));
}

double Sine(int i)
{
    return Partial(i, 1);
}

double Harmonics(int i)
{
    return 0.5 * Sine(i) + 0.3 * Partial(i, 2) + 0.1 * Partial(i, 4);
}

double MoreHarmonics(int i)
{
    return static_cast<float>(Harmonics(i)) + 0.05 * Partial(i, 8) + 0.02 * Partial(i, 16);
}

// Rises over the first values of a stretch and falls over its last ones.
double Fade(int i, int stretch, int fadeLength)
{
    // With a fade of 16 values, i = 3 gives 0.2 and i = 15 gives 1; the end mirrors this.
    return std::min({i, stretch - 1 - i, fadeLength - 1}) / (fadeLength - 1.0);
}

double Disharmonics(int i)
{
    // The partials from 1.1 to 1.4 do not close after one period; the fade hides the jump where it
    // repeats.
    const double partials =
        0.3 * Sine(i) + 0.2 * (Partial(i, 1.1) + Partial(i, 1.2) + Partial(i, 1.3)) + 0.1 * Partial(i, 1.4);
    return partials * Fade(i, Length, 1024);
}

double Rectangle(int i)
{
    return (i < Half ? 1 : -1) * Fade(i % Half, Half, 16);
}

SignalPeriod Noise()
{
    // A fixed seed, drawn from in the order of the indices, gives the same noise in each run.
    NyRandomSequence<unsigned> sequence(0);
    return ByIndex([&](int) { return ((sequence.Next() >> 16) & 0x7FFF) * (2.0 / 32767) - 1; });
}

double Mess(int i)
{
    return ((static_cast<unsigned>(i) * 1111917978u) ^ 0xCCDD1122u) % 1000000 * 0.000002 - 1;
}

// Of a function from 0 to 1.
template <class Function>
StepTable Step(Function valueAt)
{
    StepTable table;
    for (int k = 0; k < StepTypeLength; ++k)
        table[k] = static_cast<float>(valueAt(k / (StepTypeLength - 1.0)));
    return table;
}

StepTable Reversed(StepTable table)
{
    std::ranges::reverse(table);
    return table;
}

StepTable Inverted(StepTable table)
{
    for (float& value : table)
        value = 1 - value;
    return table;
}

StepTable Wobble(int count, double power)
{
    // With a count of 1, fmod would turn the last entry, v = 1, into 0. Several ramps peak higher
    // one after another: two of them near 0.9 and near 1.
    return Step([=](double v) {
        return count == 1 ? std::pow(v, power) : std::pow(std::fmod(count * v, 1), power) * (0.8 + 0.2 * v);
    });
}

// In the order of their names.
struct SignalTables {
    SignalTables()
    {
        AddShapes();
        AddStepTypes();
    }

    void AddShapes()
    {
        shapes.reserve(SignalShapeCount);
        for (const double power : {4, 1})
            shapes.push_back(Mirrored(Ramp, power));
        // Ends at index 5, the plain sine that UsualShape selects.
        for (const double power : {8, 4, 2, 1})
            shapes.push_back(Mirrored(Sine, power));
        for (const auto wave : {Harmonics, MoreHarmonics, Disharmonics})
            shapes.push_back(ByIndex(wave));
        for (const double power : {0.5, 0.2})
            shapes.push_back(Mirrored(Sine, power));
        shapes.push_back(ByIndex(Rectangle));
        for (const double zeroAt : {Length, Half})
            shapes.push_back(ByIndex([=](int i) { return 1 - i / zeroAt; }));
        shapes.push_back(Noise());
        shapes.push_back(ByIndex(Mess));
    }

    void AddStepTypes()
    {
        const auto addBoth = [this](const StepTable& table, StepTable (*partner)(StepTable)) {
            stepTypes.push_back(table);
            stepTypes.push_back(partner(table));
        };

        // Type 0 has to stay the flat one, as RenderSteps treats it apart.
        stepTypes.push_back(Step([](double) { return 1; }));
        for (const double power : {1.0, 2.0, 4.0, 0.5, 0.25})
            addBoth(Step([=](double v) { return std::pow(v, power); }), Reversed);
        addBoth(Step([](double v) { return 0.5 - 0.5 * std::cos(pi * v); }), Reversed);
        addBoth(Step([](double v) { return std::pow(0.5 + 0.5 * std::sin(pi * v), 8); }), Reversed);
        addBoth(Step([](double v) { return v > 0.5; }), Reversed);
        // Reversing a symmetrical shape would give the same one again, so this and the next are
        // paired with their inversion.
        addBoth(Step([](double v) { return 1 - std::abs(2 * v - 1); }), Inverted);
        addBoth(Step([](double v) { return 0.5 - 0.5 * std::cos(2 * pi * v); }), Inverted);
        for (const bool isMirror : {false, true}) {
            for (const double power : {1.6, 0.625}) {
                for (const int count : {1, 2, 3, 4})
                    stepTypes.push_back(isMirror ? Reversed(Wobble(count, power)) : Wobble(count, power));
            }
        }
    }

    std::vector<SignalPeriod> shapes;
    std::vector<StepTable> stepTypes;
};

constinit NyGlobal<SignalTables> tables;

} // namespace

const SignalPeriod& GetSignalShapeTable(int shape)
{
    return tables->shapes[shape];
}

SignalShapeMix SignalShapeIndex(double position)
{
    const double limited = std::clamp(position, 0.0, SignalShapeCount - 1.0);
    // Stops one short of the last wave, so that index + 1 exists as well: 7.25 becomes 7 and 0.25,
    // but 15 becomes 14 and 1.
    const int index = std::min(static_cast<int>(limited), SignalShapeCount - 2);
    return {index, limited - index};
}

std::span<const float, StepTypeLength> GetStepTypeTable(int type)
{
    return tables->stepTypes[type];
}
