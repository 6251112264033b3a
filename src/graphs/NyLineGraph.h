#pragma once

#include "graphs/NyGraph.h"

// Shows one number of its owner as a line.
class NyLineGraphBase : public NyGraphWithRanges {
public:
    NyEvent<NyOnNotifyParams> ChangeEvent; // the user has moved it

    double* value = nullptr; // without one there is nothing to see
};

// A marker from the top of the area to its bottom, which the user drags sideways.
class NyLineGraphVertical : public NyLineGraphBase {
public:
    void Draw(NyGraphEditor& editor, NyDrawer& drawer) override;
    bool Mouse(NyGraphEditor& editor, const NySystemEvent& event) override;
    void CaptureLost(NyGraphEditor&) override { isDragged = false; }
    std::optional<NyStdCursor> GetCursor(NyGraphEditor& editor, NyPoint point) override;

    bool emphasized = false; // three pixels wide

protected:
    // For a number that is not itself its place on the axis.
    virtual double ValueToPosition(double number) const { return number; }
    virtual double PositionToValue(double position) const { return position; }

private:
    double GetPixel() const { return xScale.ToPixel(ValueToPosition(*value)); }
    bool IsHit(int x) const;

    bool isDragged = false;
};
