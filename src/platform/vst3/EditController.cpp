/*
 * Holds the parameter list of a plug-in and turns parameter values into text and back. Host calls
 * come either by index, which is the order of the addParameter calls, or by id, which
 * findParameter looks up from the front. Current values are not kept here, just the descriptions.
 */
#include "platform/vst3/EditController.h"

#include "platform/vst3/Text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace Steinberg::Vst {

namespace {

    constexpr int Decimals = 4;

} // namespace

tresult EditControllerEx1::getParameterInfo(std::int32_t index, ParameterInfo& info)
{
    if (index < 0 || index >= getParameterCount())
        return kInvalidArgument;
    info = parameters[index];
    return kResultOk;
}

tresult EditControllerEx1::getParamStringByValue(ParamID id, ParamValue value, String128& text)
{
    const ParameterInfo* info = findParameter(id);
    if (!info)
        return kInvalidArgument;
    // One step means two states. Exactly 0.5 reads as "Off".
    if (info->stepCount == 1) {
        CopyText(text, value > 0.5 ? u"On" : u"Off");
        return kResultOk;
    }
    // The largest double has 309 digits before the point; with sign, point and decimals that is
    // 315, so the buffer suffices.
    char digits[400];
    const auto written =
        std::to_chars(digits, digits + sizeof digits, value, std::chars_format::fixed, Decimals);
    CopyText(text, std::u16string(digits, written.ptr));
    return kResultOk;
}

tresult EditControllerEx1::getParamValueByString(ParamID id, char16_t* text, ParamValue& value)
{
    const ParameterInfo* info = findParameter(id);
    if (!info || !text)
        return kInvalidArgument;
    const std::u16string_view whole(text);
    if (info->stepCount == 1 && (whole == u"On" || whole == u"Off")) {
        value = whole == u"On";
        return kResultOk;
    }
    std::string digits;
    // A plain cast would keep the low byte and turn U+0131 into the digit 1; the question mark
    // ends the number instead.
    for (const char16_t c : whole.substr(0, 127))
        digits.push_back(c < 0x80 ? static_cast<char>(c) : '?');
    double number = 0;
    // Text after the number is ignored, so "0.5 x" gives 0.5. NaN is refused here because clamp
    // would let it through.
    if (std::from_chars(digits.data(), digits.data() + digits.size(), number).ec != std::errc()
        || std::isnan(number))
        return kResultFalse;
    value = std::clamp(number, 0.0, 1.0);
    return kResultOk;
}

void EditControllerEx1::addParameter(
    const std::u16string& title, int stepCount, ParamValue defaultValue, std::int32_t flags, ParamID id)
{
    ParameterInfo info{};
    info.id = id;
    CopyText(info.title, title);
    info.stepCount = stepCount;
    info.defaultNormalizedValue = defaultValue;
    info.flags = flags;
    parameters.push_back(info);
}

const ParameterInfo* EditControllerEx1::findParameter(ParamID id) const
{
    const auto found = std::find_if(
        parameters.begin(), parameters.end(), [&](const ParameterInfo& info) { return info.id == id; });
    // The pointer is good until the list next changes.
    return found == parameters.end() ? nullptr : &*found;
}

} // namespace Steinberg::Vst
