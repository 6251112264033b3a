#pragma once

#include "gui/NyControl.h"

// Takes one event through one control: to the style, to the child that it is meant for, to the control
// itself, and at last to shortcuts, hooks and help. Any of them may delete the control, so each step first
// asks whether it is still there.
class NyInputRouter {
public:
    NyInputRouter(NyControl& reached, const NySystemEvent& routed)
        : control(reached)
        , isThere(&reached)
        , event(routed)
    {
    }

    // True when somebody took the event.
    bool Route();

    // The pointer has left the control, and so all within it.
    static void Leave(NyControl& control);
    static void SetHoverChild(NyControl& control, NyControl* child);
    // Ends whatever drag runs in the window.
    static void LoseCapture(NyControl& root);

private:
    bool RoutePointer();
    bool RouteKey();
    bool IsFiltered();
    bool OfferLeftover();
    void TrackHover(NyControl* child);
    void ForgetButton();

    bool HandleItself();
    void PreprocessMouse();
    void PostprocessMouse();
    void Press(bool captures);
    void RepaintState();
    void PostClick(
        NyEvent<NyOnClickParams>& left, NyEvent<NyOnClickParams>& right, NyEvent<NyOnClickParams>& middle);
    bool IsOverContent() const
    {
        return control.geometry.contentRect.Contains(control.ToLocal(event.position));
    }

    NyControl& control;
    const NyWatched<> isThere;
    const NySystemEvent& event;
};
