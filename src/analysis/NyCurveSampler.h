#pragma once

#include <cstdint>
#include <vector>

// Gives each pixel column of a view its value of a display curve. Where a column covers several points it
// shows the highest of those around it; where columns lie between the points, the nearest one shows a peak.
// So a peak is as high at any width.
class NyCurveSampler {
public:
    // The ends of the view lie between 0 and 1, and in the first and the last column.
    void SetView(double low, double high, int columnCount);
    int GetColumnCount() const { return static_cast<int>(columns.size()); }

    // One value for each column, between 0 and 1.
    void Sample(const float* heights, float* values) const;
    // The same, between 0 and 255.
    void SampleCoverages(const float* heights, std::uint8_t* coverages) const;

private:
    struct Column {
        int point;
        float next; // the share of the point after it
        int own;    // the point to which no other column is nearer, or 0
    };

    template <class Take>
    void ForEachColumn(const float* heights, Take take) const;

    std::vector<Column> columns;
    double pointsPerColumn = 1;
};
