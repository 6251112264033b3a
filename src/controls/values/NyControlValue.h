#pragma once

#include "controls/menus/NyValueMenu.h"
#include "core/containers/NyPointerHolder.h"
#include "gui/content/NyControlContent.h"
#include "values/NyValue.h"

class NyEditTextDialog;

// What knobs, trackers and their kin share: they show a value and let the user change it. With a second
// value, the upper one, they edit an interval.
//
// A value is borrowed as a pointer, or owned when it comes as a std::unique_ptr. Whoever changes it behind
// the control's back calls Actualise.
class NyControlValue : public NyControlContent {
public:
    using Held = NyPointerHolder<NyValue>;

    NyControlValue(NyControl* parent, const NyString& id, Held lower = {}, Held upper = {});
    ~NyControlValue() override;

    // Either may be null.
    NyValue* GetValue() const { return value.Get(); }
    NyValue* GetMaxValue() const { return maxValue.Get(); }
    // It has one value, and that has steps.
    bool IsStepped() const;

    // These act for the user: a change is shown and NotifyEvent is posted. `onMax` means the upper value.
    void StepValue(int steps, bool onMax = false);
    void SetNormalizedValue(double place, bool onMax = false);
    void ResetToDefault();
    // For a stepped value. Cycling goes on at the other end.
    void ChooseStep(int index);
    void CycleStep(int delta);
    // Both open a window that changes the value later.
    void ShowValueMenu();
    void EnterValueAsText(bool onMax = false);

    NyFill GetFillFlags() const override { return {true, false}; }
    void UpdateGeometry() override;
    void Actualise() override;
    void Paint(NyDrawer& drawer) override;
    void LoadFromXml(const NyXmlItem& element) override;
    bool SaveState(NyXmlItem& element) const override;
    // Sends NotifyEvent.
    void LoadState(const NyXmlItem& element) override;

    bool menuAllowed = true;
    bool textEntryAllowed = true;
    std::uint8_t barAlpha = 0; // of a bar beneath the text, as long as the value is high

protected:
    static constexpr int CenteredLine = NyContentHandle::OneLine | NyTextFlags::Center;

    // After the user has changed something.
    void Announce();

    bool isTurned = false; // the ends of the interval have changed places, since a drag began

private:
    // Null when there is none.
    NyValue* GetTarget(bool onMax) const { return onMax ? GetMaxValue() : GetValue(); }
    NyContentHandle MakeCaption();
    void OnValueTextEntered(const NyString& text, bool onMax);

    Held value;
    Held maxValue;
    NyValueMenu valueMenu;
    std::unique_ptr<NyEditTextDialog> entryDialog; // the last one that was shown
};
