#pragma once

#include "controls/values/NyDraggedValue.h"

// A slider. With two values it edits an interval: the left button moves the lower end of that, and the right
// button the upper end.
class NyTracker : public NyDraggedValue {
public:
    NyTracker(NyControl* parent, const NyString& id, Held lower = {}, Held upper = {});

    NyStdCursor GetCursorAt(NyPoint local) override;
    void GetHelpText(NyXmlItem& description) const override;

    bool showValueBox = true; // a field for the text beside the track, where the style has one

protected:
    bool IsInEntryArea(NyPoint local) const override;
    int GetStepsPerPixel(const NySystemEvent&) const override { return 1; }

    bool OnButtonDown(const NySystemEvent& event) override;
    bool OnButtonUp(const NySystemEvent& event) override;
    bool OnPointerMove(const NySystemEvent& event) override;

private:
    void MeasureTrack(const NySystemEvent& press);
    void FollowPointer(const NySystemEvent& event, bool onMax);

    // The track as it lay on the screen when the drag began.
    int pressX = 0;
    double placeAtPress = 0;
    double placePerPixel = 0;
};
