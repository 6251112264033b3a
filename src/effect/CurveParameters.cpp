#include "effect/CurveParameters.h"

#include "core/NyRandom.h"
#include "core/text/NyStringUtils.h"
#include "core/text/Quantities.h"
#include "modulation/ModulationEditors.h"
#include "modulation/NyADSR.h"
#include "values/UnitTexts.h"

ParameterCurveBase::ParameterCurveBase(
    NyPlugin& owningEffect, std::vector<Field> table, const NyRelaxed<NyCurveEditorLink*>& slot)
    : ParameterSpecialBase(owningEffect, std::move(table))
    , editor(slot)
{
}

void ParameterCurveBase::EditorCreated()
{
    NyCurveEditorLink* const link = editor;
    if (!link)
        return;
    link->ChangeEvent.DisconnectTarget(*this);
    link->ChangeEvent.Connect(this, [this] {
        if (!isShowingHostChange)
            SendAllAutomation();
    });
}

void ParameterCurveBase::UpdateEditor()
{
    NyCurveEditorLink* const link = editor;
    if (!link)
        return;
    link->ShowChangedCurve();
    isShowingHostChange = true;
    link->ChangeEvent.Send(this);
    isShowingHostChange = false;
}

ParameterADSR::ParameterADSR(NyPlugin& owningEffect, const NyPluginSpecialParameter::ADSR& record)
    : ParameterCurveBase(owningEffect, ListFields(*record.adsr, reserved), record.editor)
    , adsr(*record.adsr)
{
}

std::vector<ParameterSpecialBase::Field> ParameterADSR::ListFields(NyADSR& adsr, double& reserved)
{
    static constexpr double LongestSeconds = 10;
    static constexpr Mapping Duration{[](double value) { return LongestSeconds * std::pow(value, 4); },
        [](double seconds) { return std::pow(std::max(seconds, 0.0) / LongestSeconds, 0.25); },
        FormatMilliseconds, ParseMilliseconds};
    static constexpr Mapping Number{[](double value) { return value; }, [](double plain) { return plain; },
        [](double plain) { return NyStringUtils::DoubleToText(plain, 6); }, ParseNumber};

    return {
        {"Delay", &Duration, &adsr.delay},
        {"Attack", &Duration, &adsr.attack},
        {"Hold", &Duration, &adsr.hold},
        {"Decay", &Duration, &adsr.decay},
        {"Release", &Duration, &adsr.release},
        {"Sustain", &Fraction, &adsr.sustain},
        {"Smoothing", &Fraction, &adsr.smoothing},
        {"Attack shape", &Bipolar, &adsr.attackShape},
        {"Decay shape", &Bipolar, &adsr.decayShape},
        {"Release shape", &Bipolar, &adsr.releaseShape},
        {"Reserved", &Number, &reserved},
    };
}

bool ParameterADSR::Write(int local, double plain)
{
    ParameterSpecialBase::Write(local, plain);
    const bool isReserved = local == count - 1;
    if (!isReserved)
        adsr.Update();
    return !isReserved;
}

NySynchronizer* ParameterADSR::GetObjectLock() const
{
    return adsr.lock;
}

void ParameterADSR::Randomize(double)
{
    const auto drawSmall = [] { return std::pow(DrawRandomFraction(), 2); };
    Change([&] {
        adsr.attack = 0.1 * drawSmall();
        adsr.hold = 0.01 * drawSmall();
        adsr.decay = 0.1 * drawSmall();
        adsr.release = 10 * drawSmall();
        adsr.sustain = DrawRandomFraction();
        adsr.smoothing = drawSmall();
        for (double* const shape : {&adsr.attackShape, &adsr.decayShape, &adsr.releaseShape}) {
            const double size = drawSmall();
            *shape = DrawRandom() & 1 ? -size : size;
        }
        adsr.Update();
        return true;
    });
}

ParameterEnvelope::ParameterEnvelope(NyPlugin& owningEffect, const NyPluginSpecialParameter::Envelope& record)
    : ParameterCurveBase(owningEffect, ListFields(), record.editor)
    , envelope(*record.envelope)
{
}

std::vector<ParameterSpecialBase::Field> ParameterEnvelope::ListFields()
{
    constexpr int Points = 5;
    std::vector<Field> table;
    for (int number = 1; number <= Points; ++number) {
        table.push_back({FormatText("Point {0} X", number), &Fraction});
        table.push_back({FormatText("Point {0} Y", number), &Fraction});
        table.push_back({FormatText("Point {0} curvature", number), &Bipolar});
        table.push_back({FormatText("Point {0} smoothness", number), &Fraction});
    }
    return table;
}

std::optional<double> ParameterEnvelope::Read(int local) const
{
    if (local / PropertyCount >= envelope.Count())
        return std::nullopt;
    const auto partOf = [](double value, double low, double high) {
        return high > low ? (value - low) / (high - low) : 0;
    };
    const NyEnvelope::ControlPoint& point = envelope.points[local / PropertyCount];
    switch (local % PropertyCount) {
    case X:
        return partOf(point.x, envelope.minX, envelope.maxX);
    case Y:
        return partOf(point.y, envelope.minY, envelope.maxY);
    case Curvature:
        return point.c;
    default:
        return point.smoothX1;
    }
}

bool ParameterEnvelope::Write(int local, double plain)
{
    const int index = local / PropertyCount;
    if (index >= envelope.Count())
        return false;
    NyEnvelope::ControlPoint& point = envelope.points[index];
    if (point.isLocked)
        return true;

    const int property = local % PropertyCount;
    if (property == X && !point.isXFixed)
        MovePoint(index, std::lerp(envelope.minX, envelope.maxX, plain));
    else if (property == Y && !point.isYFixed)
        point.y = std::lerp(envelope.minY, envelope.maxY, plain);
    else if (property == Curvature)
        point.c = plain;
    else if (property == Smoothness)
        point.smoothX1 = point.smoothX2 = plain;
    return true;
}

// Never past a neighbour.
void ParameterEnvelope::MovePoint(int index, double x)
{
    auto& points = envelope.points;
    if (index > 0 && x <= points[index - 1].x)
        x = points[index - 1].x + NyEnvelope::SmallestGap;
    if (index + 1 < envelope.Count() && x >= points[index + 1].x)
        x = points[index + 1].x - NyEnvelope::SmallestGap;
    points[index].x = x;
    envelope.ClampPoints();
}
