#pragma once

#include "graphs/NyPixelScale.h"
#include "gui/NyGeometry.h"
#include "gui/content/NyContentHandle.h"

#include <vector>

// A place on an axis.
struct NyAxisTick {
    double position = 0; // from 0 at the low end of the whole axis to 1 at its high end
    double pixel = 0;
};

struct NyAxisLabel : NyAxisTick {
    NyContentHandle content;
    NyRect rect{};
};

// What there is to see of an axis, from its low end on.
struct NyAxisTickList {
    std::vector<NyAxisLabel> labels;
    // Without any, whoever draws a grid divides the gaps between the labels evenly.
    std::optional<std::vector<NyAxisTick>> minorTicks;
};

// How the labels and ticks of an axis are laid out. Lengths are in pixels.
struct NyAxisSettings {
    int minimumGap = 10; // between two labels
    bool ticksShown = true;
    bool mirrored = false; // the ticks stand at the top or on the left
    int tickLength = 2;
    std::optional<NyStdFont> font{}; // in place of the labels' own
};

// Chooses the labels that fit along an axis. The low end of a vertical one is at the bottom.
class NyAxisRenderer : public NyObject {
public:
    // The view is the part of the whole axis that the rectangle shows.
    virtual NyAxisTickList Render(NyDrawer& drawer, const NyRect& rect, NyAxis axis,
        const NyAxisSettings& settings, const NyInterval& view) const = 0;

    // The whole axis, with a tick at each label.
    void Draw(NyDrawer& drawer, const NyRect& rect, NyAxis axis, const NyAxisSettings& settings) const;
};

// Has a list of labels. Those at the very ends always stand there; the others get what room is left, from the
// high end down.
class NyAxisRendererList : public NyAxisRenderer {
public:
    // In ascending order. The minor positions lie between this label and the next.
    void AddLabel(double position, const NyContentHandle& content, std::vector<double> minorPositions = {});
    void Reverse();
    void Clear() { entries.clear(); }

    NyAxisTickList Render(NyDrawer& drawer, const NyRect& rect, NyAxis axis, const NyAxisSettings& settings,
        const NyInterval& view) const override;

    // Those of the labels, or the places of the labels that did not fit when there are such.
    bool hasMinorTicks = false;

protected:
    // A label for each step from the first number up to the last one. None for a step below 1.
    void SetSteps(int first, int last, int step, const NyInterval& range, const NyString& format);

private:
    struct Entry {
        double position;
        NyContentHandle content;
        std::vector<double> minorPositions;
    };

    std::vector<Entry> entries;
};

// Decibels. When 0 lies in the range, it is one of the labels.
class NyAxisRendererVolumedBValues final : public NyAxisRendererList {
public:
    NyAxisRendererVolumedBValues(double low, double high, int step, bool withUnit)
    {
        SetRange(low, high, step, withUnit);
    }
    void SetRange(double low, double high, int step, bool withUnit);
};

// 20 Hz to 20 kHz. The ends are decimal logarithms of frequencies.
class NyAxisRendererFrequencyLog final : public NyAxisRendererList {
public:
    NyAxisRendererFrequencyLog(double low, double high);
};

// Whole percents at even steps.
class NyAxisRendererPercents final : public NyAxisRendererList {
public:
    NyAxisRendererPercents(int low, int high, int step) { SetRange(low, high, step); }
    void SetRange(int low, int high, int step) { SetSteps(low, high, step, {1.0 * low, 1.0 * high}, "{0}%"); }
};

// Whole numbers at even steps.
class NyAxisRendererIntegers final : public NyAxisRendererList {
public:
    NyAxisRendererIntegers(int low, int high, int step) { SetRange(low, high, step); }
    void SetRange(int low, int high, int step) { SetSteps(low, high, step, {1.0 * low, 1.0 * high}, "{0}"); }
};
