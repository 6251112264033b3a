#pragma once

#include "gui/layouts/NyGridColumns.h"
#include "gui/layouts/NyLayout.h"

#include <array>

// Rows and columns of cells, which are filled in reading order. The grid takes a band at the top.
class NyLayoutGrid : public NyLayout {
public:
    static constexpr int MaxColumns = NyGridColumns::MaxCount;

    explicit NyLayoutGrid(int columnCount = 1, int rowCount = 0);

    // Into the next cell.
    void Add(NyControl& control) override;
    // The next control comes behind the columns that this one spans. The rows below stay free for others.
    void Add(NyControl& control, int columnSpan, int rowSpan = 1);
    // A control that is in the cell leaves the grid.
    void SetCell(int column, int row, NyControl& control);
    void SetSpan(NyControl& control, int columnSpan, int rowSpan);
    // The next control starts a new last row.
    void AddRow();
    void SkipCell();
    void SkipCells(int count);
    // A row goes with its last control.
    void Remove(NyControl& control) override;

    // The controls of cells that go leave the grid. Throws for a count of columns outside 1..MaxColumns.
    void SetColumns(int count);
    void SetRowCount(int count);
    int GetColumns() const { return columns; }
    int GetRowCount() const { return rows.Count(); }

    void LoadFromXml(const NyXmlItem& item) override;
    void LoadControlAttributes(NyControl& control, const NyXmlItem& item) override;
    NyRect Arrange(const NyRect& rect) override;
    NyFill GetFillFlags() const override;

    bool verticalFill = false; // rows with a layout ratio share the height
    // For a grid that repeats after so many columns: a column stretches only when all of its kind do.
    int columnSpanCount = 0;

protected:
    void Measure(NyLayoutExtents& extents, Sizes sizes) override;

private:
    struct Cell {
        bool GivesHeight() const; // to its row

        NyControl* control = nullptr;
        int columnSpan = 1;
        int rowSpan = 1;
    };
    struct Row {
        std::array<Cell, MaxColumns> cells;
        // As the last pass found them.
        int height = 0;
        int ratio = 0;
        bool isAllPlastic = false; // then its height follows from the columns
    };
    struct Found {
        Cell* cell;
        int row;
    };

    template <class Visit>
    void ForEachCell(const Row& row, Visit visit) const;
    template <class Visit>
    void ForEachByColumns(bool withPlasticRows, Visit visit) const;
    Found Find(const NyControl& control);
    void Release(Cell& cell);
    void FillNextRow();

    int GetColumnSpan(const Cell& cell, int column) const;
    template <class GetSize>
    void MeasureRows(GetSize getSize);
    void ShareHeight(int height);
    NyGridColumns MeasureColumns(Sizes sizes) const;
    NyGridColumns GetCurrentColumns() const;
    void FitPlasticRows(const NyGridColumns& widths);
    int Place(const NyRect& rect, const NyGridColumns& widths);

    int columns = 1;
    NyList<Row> rows;
    // The next cell. Behind the last row there is only the first cell of a row to come.
    int fillRow = 0;
    int fillColumn = 0;
};
