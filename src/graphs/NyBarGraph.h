#pragma once

#include "graphs/NyGraph.h"

#include <span>
#include <vector>

class NySynchronizer;

// A row of bars over the whole width. The left button draws them, the right one resets them. Bars that would
// be narrower than a pixel are neither drawn nor edited.
class NyBarGraph : public NyGraph {
public:
    NyEvent<NyOnItemParams<int>> ItemEvent; // the user has changed the bar with this index

    void UpdateView(NyGraphEditor& editor) override;
    void Draw(NyGraphEditor& editor, NyDrawer& drawer) override;
    bool Mouse(NyGraphEditor& editor, const NySystemEvent& event) override;

    // Both belong to the owner.
    std::span<float> values;
    const int* count = nullptr;     // of the values that are in use
    NySynchronizer* lock = nullptr; // guards both, where other threads touch them

    NyInterval valueRange; // from the bottom of the whole view to its top
    double baseValue = 0;  // the bars grow from it

protected:
    // For the user; ItemEvent follows.
    virtual void SetValue(int index, float value);

private:
    // The values in use. None when their bars would be too narrow.
    std::vector<float> GetBars() const;
    int RowOf(double value) const;

    NyRect area;
    // In pixels: the size of the whole view, and how much of it lies left of the area and below it.
    NyVector2DT<double> wholeSize;
    NyVector2DT<double> shift;
};
