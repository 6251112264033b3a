#pragma once

#include "richtext/NySTMLContainer.h"

// A container with a frame, which its row gives a width.
class NySTMLTableCell : public NySTMLContainer {
public:
    void ReadAttributes(const NyAttributeReader& attributes);
    // Whether it gets a percentage of what the other cells leave.
    bool IsSharing() const { return widthRule.IsPercent() && !isAutoSize; }
    // That of a cell that does not share.
    int GetFixedWidth(const NySTMLContext& context) const;

    Size SizeForWidth(const NySTMLContext& context, int width) const override;
    int MinimalWidth(const NySTMLContext& context) const override;
    int SingleLineHeight(const NySTMLContext& context) const override;
    void Draw(const NySTMLContext& context, const NyRect& rect, bool invert) const override;

    NySTMLSize widthRule{NySTMLSize::Mode::Percent, 0}; // those with 0% share the percents that are left
    bool isAutoSize = false;                            // as wide as its content is on one line
    NyVerticalObjectLayout verticalAlign = NyVerticalObjectLayout::Top;

private:
    int ComputeHeight(const NySTMLContext& context, Size room) const override;
    int GetMargin() const { return padding + background.border; }

    NySTMLBackground background;
    int padding = 2;
};

// Cells side by side. A table is nothing but rows with cells of the same widths.
class NySTMLTableRow : public NySTMLItem {
public:
    void ReadAttributes(const NyAttributeReader& attributes);
    NySTMLTableCell& AppendCell() { return *cells.emplace_back(std::make_unique<NySTMLTableCell>()); }
    // Null when it has none.
    NySTMLTableCell* GetLastCell() { return cells.empty() ? nullptr : cells.back().get(); }

    Size SizeForWidth(const NySTMLContext& context, int width) const override;
    int MinimalWidth(const NySTMLContext& context) const override;
    int SingleLineHeight(const NySTMLContext& context) const override;
    bool CanWrap() const override;
    void Draw(const NySTMLContext& context, const NyRect& rect, bool invert) const override;

private:
    // What a cell gets: a width, or a percentage of what the widths leave.
    struct Column {
        const NySTMLTableCell* cell;
        int fixedWidth;
        int percent;
    };
    struct Columns {
        std::vector<Column> all;
        int fixedWidth = 0; // with the margins of the row and the spaces between the cells
    };

    int ComputeHeight(const NySTMLContext& context, Size room) const override;
    int GetMargin() const { return padding + background.border; }
    bool HasFixedHeight() const { return heightRule.IsGiven() && !heightRule.IsPercent(); }
    Columns ComputeColumns(const NySTMLContext& context) const;
    const Columns& GetColumns(const NySTMLContext& context) const;
    int GetCellWidth(const NySTMLContext& context, const Column& column, int rowWidth) const;

    std::vector<std::unique_ptr<NySTMLTableCell>> cells;
    NySTMLBackground background;
    NySTMLSize heightRule;
    int padding = 0;
    int cellSpaces = 0;
    NySTMLMemo<Columns> columns;
};
