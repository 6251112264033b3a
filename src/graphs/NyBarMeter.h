#pragma once

#include "graphs/NyPixelScale.h"
#include "gui/NyControl.h"
#include "values/NyValueBinding.h"

#include <vector>

class NyButton;

// A level as a bar of segments, along its longer side: dim all the way, and lit where its ranges say. It may
// have a cell for a text, whose click is its notification.
class NyBarMeter : public NyControl {
public:
    class Range;
    class Range3Colors;

    struct TextCell {
        bool isAtSide = false; // else it lies below the bar
        NyStdFont font = NyStdFont::Normal;
        NySize size{}; // in the style's units; only the extent that is taken from the bar counts
    };

    NyBarMeter(NyControl* parent, const NyString& id, const std::optional<TextCell>& cell = {});

    NyButton* GetTextButton() const { return textButton; } // null without a cell
    // For ranges: the segments from one value to another.
    void DrawRange(NyDrawer& drawer, double from, double to, NyColor color) const;

    // Repaints the bar when its ranges have come to other segments.
    void Actualise() override;
    NySize ComputeContentSize() override { return {10, 10}; }
    NyFill GetFillFlags() const override { return {true, true}; }
    void Paint(NyDrawer& drawer) override;

    NyInterval valueRange;
    int segmentPitch = 2;  // in pixels, with the gap
    NyList<Range*> ranges; // borrowed; the last one lies on top

private:
    bool IsHorizontal() const { return GetClientRect().Height() < GetClientRect().Width(); }
    int GetPitch() const { return std::max(segmentPitch, 1); }
    int SegmentOf(double value) const;
    void DrawSegment(NyDrawer& drawer, int segment, NyColor color) const;
    std::vector<int> UpdateRanges();

    NyButton* textButton = nullptr;
    std::vector<int> paintedSegments; // where the ranges began and ended
};

// A part of the bar that is lit, between two values that it reads before each painting.
class NyBarMeter::Range : public NyObject {
public:
    virtual void Update() { interval = {low.Get(), high.Get()}; }
    virtual void Draw(const NyBarMeter& meter, NyDrawer& drawer) const = 0;
    const NyInterval& GetInterval() const { return interval; }

    bool enabled = true;
    NyValueBinding<double> low;
    NyValueBinding<double> high;

private:
    NyInterval interval{0, 0};
};

// Changes its colour at two thresholds: normal, warning, over.
class NyBarMeter::Range3Colors : public Range {
public:
    void Draw(const NyBarMeter& meter, NyDrawer& drawer) const override;

    NyStdColor colorIndexes[3] = {NyStdColor::Shape, NyStdColor::Shape, NyStdColor::Red};
    NyColor ownColors[3]; // each takes the place of the style's, unless its alpha is 0
    double thresholds[2] = {1.0 / 3, 2.0 / 3};
};
