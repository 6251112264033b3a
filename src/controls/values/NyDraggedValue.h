#pragma once

#include "controls/values/NyControlValue.h"

// What the value controls share that are dragged: the drag itself, the wheel and the keys. The kinds decide
// which press starts a drag. In an interval, Alt means the upper value.
class NyDraggedValue : public NyControlValue {
public:
    using NyControlValue::NyControlValue;

    NyStdCursor GetCursorAt(NyPoint local) override;
    bool HasBuiltInHelp() const override { return true; }

protected:
    enum class Drag {
        None,
        Relative, // up and down, with the pointer hidden and held in its place
        Absolute, // the value lies where the pointer is
    };

    void BeginDrag(Drag kind, const NySystemEvent& press);
    // False when there was none.
    bool EndDrag();
    Drag GetDrag() const { return drag; }
    // Drags are measured on the screen: the value may move its own control, as the zoom does.
    NyPoint OnScreen(const NySystemEvent& event) const { return GetScreenOrigin() + ToLocal(event.position); }

    // Whether a click there, with these modifiers, is for typing the value.
    bool WantsEntry(NyPoint local, std::uint8_t modifiers) const;
    bool WantsEntry(const NySystemEvent& event) const
    {
        return WantsEntry(ToLocal(event.position), event.modifiers);
    }
    virtual bool IsInEntryArea(NyPoint /*local*/) const { return false; }
    virtual int GetStepsPerPixel(const NySystemEvent& move) const;
    // The lines of help that fit every control with one value.
    void DescribeDragging(NyXmlItem& description, const NyString& name, const NyString& purpose) const;

    bool OnPointerMove(const NySystemEvent& event) override;
    bool OnWheel(const NySystemEvent& event) override;
    bool OnKeyDown(const NySystemEvent& event) override;
    bool OnKeyUp(const NySystemEvent& event) override;
    void OnCaptureLost() override { EndDrag(); }

    int stepsPerNotch = 1;
    bool restoresOnEscape = true; // and on Backspace, during a drag

private:
    bool MeansMax(const NySystemEvent& event) const { return GetMaxValue() && event.Holds(NyModifier::Alt); }
    bool IsRestoreKey(int keyCode) const;
    void Restore();

    Drag drag = Drag::None;
    NyPoint anchor;         // on the screen; where a relative drag holds the pointer
    double placeBefore = 0; // of the values, when the drag began
    double maxPlaceBefore = 0;
};
