#pragma once

#include <algorithm>
#include <utility>
#include <vector>

// A grid of values that keeps what still fits when its size changes.
template <class Cell>
class NyCellTable {
public:
    int Columns() const { return columns; }
    int Rows() const { return rows; }
    Cell& At(int column, int row) { return cells[IndexOf(column, row)]; }
    const Cell& At(int column, int row) const { return cells[IndexOf(column, row)]; }

    void Resize(int newColumns, int newRows)
    {
        NyCellTable resized;
        resized.columns = std::max(newColumns, 0);
        resized.rows = std::max(newRows, 0);
        resized.cells.resize(resized.IndexOf(0, resized.rows));
        for (int row = 0; row < std::min(rows, resized.rows); ++row) {
            for (int column = 0; column < std::min(columns, resized.columns); ++column)
                resized.At(column, row) = std::move(At(column, row));
        }
        *this = std::move(resized);
    }

private:
    std::size_t IndexOf(int column, int row) const
    {
        return static_cast<std::size_t>(row) * static_cast<std::size_t>(columns)
            + static_cast<std::size_t>(column);
    }

    int columns = 0;
    int rows = 0;
    std::vector<Cell> cells;
};
