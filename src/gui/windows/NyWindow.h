#pragma once

#include "gui/NyControl.h"

// A control that is a window from the start. Its id names the file in which it remembers its place.
//
//     NyWindow window(owner, "Settings", Translate("Settings"));
//     window.SetClientControl(&window.Add<NyStatic>("Text", content));
//     const NyModalValue answer = window.ShowModal();
class NyWindow : public NyControl {
public:
    NyWindow(NyControl* owner, const NyString& id, const NyString& caption,
        NyCaptionType captionType = NyCaptionType::Large)
        : NyControl(nullptr, id)
    {
        CreateWindow(owner, caption, captionType);
    }
};
