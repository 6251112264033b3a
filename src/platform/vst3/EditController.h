#pragma once

#include "platform/vst3/Vst3.h"

#include <string>
#include <vector>

namespace Steinberg::Vst {

// The controller side of a plug-in: the parameters that the host sees, in the order in which it sees them.
class EditControllerEx1 : public IEditController {
public:
    tresult setComponentState(IBStream*) override { return kNotImplemented; }
    std::int32_t getParameterCount() override { return static_cast<std::int32_t>(parameters.size()); }
    tresult getParameterInfo(std::int32_t index, ParameterInfo& info) override;
    // A switch is "On" or "Off", anything else a number.
    tresult getParamStringByValue(ParamID id, ParamValue value, String128& text) override;
    tresult getParamValueByString(ParamID id, char16_t* text, ParamValue& value) override;
    ParamValue normalizedParamToPlain(ParamID, ParamValue value) override { return value; }
    ParamValue plainParamToNormalized(ParamID, ParamValue value) override { return value; }
    tresult setParamNormalized(ParamID id, ParamValue) override
    {
        return findParameter(id) ? kResultOk : kResultFalse;
    }

protected:
    ~EditControllerEx1() = default;

    void addParameter(
        const std::u16string& title, int stepCount, ParamValue defaultValue, std::int32_t flags, ParamID id);
    void removeAllParameters() { parameters.clear(); }
    // Null when there is no parameter of that id.
    const ParameterInfo* findParameter(ParamID id) const;

private:
    std::vector<ParameterInfo> parameters;
};

} // namespace Steinberg::Vst
