#pragma once

#include <array>
#include <cstdint>
#include <span>

// The widths of a grid's columns, while one pass works them out.
class NyGridColumns {
public:
    static constexpr int MaxCount = 32;

    struct Column {
        int width = 0;
        int ratio = 0; // above 0 for one that stretches
    };

    explicit NyGridColumns(int columnCount)
        : count(columnCount)
    {
    }
    Column& operator[](int index) { return columns[static_cast<std::size_t>(index)]; }
    int GetWidth(int first, int span, int spacing) const;

    // Widens the columns beneath a control that spans them: those that stretch, or else all alike.
    void MakeRoom(int first, int span, int width);
    // Widens the columns that stretch until their widths are as their ratios.
    void BalanceRatios();
    // Columns that lie a period apart stretch only when all of them do.
    void AlignGroups(int period);
    // Those that stretch share what the others leave of the width.
    void Stretch(int width);

private:
    std::span<Column> Range(int first, int span) { return {&(*this)[first], static_cast<std::size_t>(span)}; }
    static std::int64_t SumRatios(std::span<const Column> range);
    static int SumFixedWidths(std::span<const Column> range);

    std::array<Column, MaxCount> columns{};
    int count;
};
