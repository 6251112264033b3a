#pragma once

#include "gui/NyCaptionButton.h"
#include "gui/NyControl.h"
#include "gui/NyStyle.h"

// The control that shows the caption button of that name. It goes when the style is loaded anew.
inline NyControl& FindCaptionButton(NyControl& captioned, const NyString& name)
{
    for (const auto& button : captioned.GetCaptionButtonList()) {
        NyControl* const shown = captioned.GetStyle().GetCaptionButtonControl(captioned, *button);
        if (shown && button->name == name)
            return *shown;
    }
    throw std::runtime_error("There is no caption button \"" + name.ToUTF8String() + "\".");
}
