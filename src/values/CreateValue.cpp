/*
 * Makes a value object from an XML definition. The type attribute is looked up in a table of names
 * and functions, the function found makes a value with usable defaults, and the definition is then
 * loaded over them. A new type needs only a row in the table.
 */
#include "values/CreateValue.h"

#include "core/threads/NyThread.h"
#include "io/xml/NyXmlItem.h"
#include "values/NyLocale.h"
#include "values/NyValueList.h"
#include "values/NyValueNumber.h"
#include "values/StandardEnumerations.h"

namespace {

using NewValue = std::unique_ptr<NyValue>;

template <class T>
NewValue MakeNumber()
{
    // It starts at 0, within 0 to 100. The braces keep all three arguments in the type T.
    return std::make_unique<NyValueNumber<T>>(T{0}, T{0}, T{100});
}

NewValue MakeUnit(const NyUnit& unit, double initial, double minimum, double maximum)
{
    return std::make_unique<NyValueNumber<double>>(initial, minimum, maximum, &unit);
}

template <class Enum>
NewValue MakeEnum()
{
    return std::make_unique<NyValueEnum<Enum>>();
}

NewValue MakeStepDouble()
{
    auto value = std::make_unique<NyValueNumber<double>>(0.0, 0.0, 100.0);
    // This is what sets it apart from "double", which has the same range but gets no grid here.
    value->grid = 0.01;
    return value;
}

NewValue MakeTime()
{
    auto value = std::make_unique<NyValueNumber<double>>(1.0, 0.0, 1.0, &NyUnit::Milliseconds);
    // The steps are a thousandth and a hundredth of the default range from 0 to 1.
    value->step = 0.001F;
    value->largeStep = 0.01F;
    return value;
}

// Each starts out complete; the definition changes what it mentions.
constexpr struct {
    // The rows hold functions, so each call makes an object of its own. MakeUnit takes the initial
    // value first, then the limits: a pitch starts at 1, between 0.25 and 4. For "frequencylog"
    // all three are logarithms to base 10, so the 2 means 100, between 20 and 20000.
    const char* type;
    NewValue (*make)();
} kinds[] = {
    {"int", MakeNumber<int>},
    {"int32", MakeNumber<int>},
    {"int64", MakeNumber<std::int64_t>},
    {"int16", MakeNumber<std::int16_t>},
    {"float", MakeNumber<float>},
    {"double", MakeNumber<double>},
    {"stepdouble", MakeStepDouble},
    {"percents", [] { return MakeUnit(NyUnit::Percent, 0, 0, 1); }},
    {"signalgeneratorshape", [] { return MakeUnit(NyUnit::SignalShape, 5, 0, 15); }},
    {"frequency", [] { return MakeUnit(NyUnit::Frequency, 1000, 20, 20000); }},
    {"frequencylog", [] { return MakeUnit(NyUnit::FrequencyLog, 2, std::log10(20), std::log10(20000)); }},
    {"frequencylinear", [] { return MakeUnit(NyUnit::FrequencyLinear, 1000, 20, 20000); }},
    {"volume", [] { return MakeUnit(NyUnit::Volume, 1, 0, 1); }},
    {"panorama", [] { return MakeUnit(NyUnit::Pan, 0, -1, 1); }},
    {"pitch", [] { return MakeUnit(NyUnit::Pitch, 1, 0.25, 4); }},
    {"timems", MakeTime},
    {"stdicon", MakeEnum<NyStdIcon>},
    {"stdbitmap", MakeEnum<NyStdBitmap>},
    {"stdcursor", MakeEnum<NyStdCursor>},
    {"stdfont", MakeEnum<NyStdFont>},
    {"stdcolor", MakeEnum<NyStdColor>},
    {"horizontalobjectlayout", MakeEnum<NyHorizontalObjectLayout>},
    {"verticalobjectlayout", MakeEnum<NyVerticalObjectLayout>},
    {"language", MakeEnum<NyLocale::Language>},
    {"country", MakeEnum<NyLocale::Country>},
    {"threadpriority", MakeEnum<NyThread::Priority>},
    {"controltype", MakeEnum<NyControlType>},
    {"captiontype", MakeEnum<NyCaptionType>},
    {"modalvalue", MakeEnum<NyModalValue>},
    {"checkboxstate", MakeEnum<NyCheckBoxState>},
};

} // namespace

std::unique_ptr<NyValue> CreateValue(const NyXmlItem& definition)
{
    const NyString type = definition.GetRequiredAttribute("type");
    for (const auto& kind : kinds) {
        // Case does not matter, but the whole name has to match: "Int32" finds "int32", not "int".
        if (NyStringUtils::CompareNoCase(type, NyString::FromConstant(kind.type)) != 0)
            continue;
        NewValue value = kind.make();
        // The definition has to come after the defaults, which would otherwise overwrite it.
        value->LoadDefinition(definition);
        return value;
    }
    // The caller must be ready for null, which means that no row has this type.
    return nullptr;
}
