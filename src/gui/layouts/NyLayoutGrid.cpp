/*
 * Keeps controls in rows of cells and lays them out as a band at the top of a rectangle. Add puts
 * a control in the cell at the fill position and moves that on. A pass begins with MeasureRows,
 * which stores heights and ratios in the rows; the column widths are worked out with these, and
 * FitPlasticRows then replaces the height of rows that hold only plastic controls, as it follows
 * from the widths. So the order of the steps matters, and the row fields hold for one pass only.
 */
#include "gui/layouts/NyLayoutGrid.h"

#include "gui/layouts/LayoutSizes.h"
#include "io/xml/NyAttributeReader.h"

namespace {

// Of a column that nothing gives a width: it takes up the slack.
constexpr int FillerRatio = 100;

int GetPlasticWidth(NyControl& control, int height)
{
    return control.ComputePlasticControlSize(NyAxis::Vertical, height);
}

} // namespace

NyLayoutGrid::NyLayoutGrid(int columnCount, int rowCount)
{
    SetColumns(columnCount);
    SetRowCount(rowCount);
}

// Calls visit(cell, column) for each cell of the row that holds a control.
template <class Visit>
void NyLayoutGrid::ForEachCell(const Row& row, Visit visit) const
{
    for (int column = 0; column < columns; ++column) {
        if (row.cells[column].control)
            visit(row.cells[column], column);
    }
}

// ---- Filling the cells

void NyLayoutGrid::Add(NyControl& control)
{
    if (fillRow == rows.Count())
        AddRow();
    SetCell(fillColumn, fillRow, control);
    SkipCell();
}

void NyLayoutGrid::Add(NyControl& control, int columnSpan, int rowSpan)
{
    Add(control);
    SetSpan(control, columnSpan, rowSpan);
    // Add has moved on by one cell already. In a row of 4, a span of 3 from column 0 skips 2 more
    // and leaves column 3 next.
    SkipCells(std::min(columnSpan, MaxColumns) - 1);
}

void NyLayoutGrid::SetCell(int column, int row, NyControl& control)
{
    if (column < 0 || column >= columns || row < 0 || row >= rows.Count())
        throw NyException("Index out of range.");
    // Release only empties the old cell. Otherwise AddControl would call Remove, which may delete
    // a whole row and shift the others while the reference to the new cell is in use.
    if (control.placing.ownerLayout == this)
        Release(*Find(control).cell);
    Cell& cell = rows[row].cells[column];
    Release(cell);
    AddControl(control);
    cell.control = &control;
}

// Spans below 1 become 1. One that reaches past the last column is stored as given and cut where
// it is used, so it counts in full again when columns are added.
void NyLayoutGrid::SetSpan(NyControl& control, int columnSpan, int rowSpan)
{
    *Find(control).cell = {&control, std::max(columnSpan, 1), std::max(rowSpan, 1)};
}

void NyLayoutGrid::AddRow()
{
    fillRow = rows.Append({}) - 1;
    fillColumn = 0;
}

void NyLayoutGrid::SkipCell()
{
    if (fillRow == rows.Count())
        AddRow();
    if (++fillColumn == columns)
        FillNextRow();
}

void NyLayoutGrid::SkipCells(int count)
{
    for (int i = 0; i < count; ++i)
        SkipCell();
}

void NyLayoutGrid::FillNextRow()
{
    ++fillRow;
    fillColumn = 0;
}

NyLayoutGrid::Found NyLayoutGrid::Find(const NyControl& control)
{
    for (int row = 0; row < rows.Count(); ++row) {
        for (Cell& cell : rows[row].cells) {
            if (cell.control == &control)
                return {&cell, row};
        }
    }
    throw NyException("Index out of range.");
}

void NyLayoutGrid::Release(Cell& cell)
{
    // The row stays, even when empty. It must be the base class's Remove here, as that of this
    // class calls Release again before the cell is cleared, without end.
    if (cell.control)
        NyLayout::Remove(*cell.control);
    cell = {};
}

void NyLayoutGrid::Remove(NyControl& control)
{
    const auto [cell, row] = Find(control);
    Release(*cell);
    if (std::ranges::any_of(rows[row].cells, [](const Cell& other) { return other.control != nullptr; }))
        return;
    // The fill position must keep to its row: at row 2, it becomes row 1 when row 0 goes. When its
    // own row goes, it starts at the row that moves up.
    rows.RemoveAt(row);
    if (row == fillRow)
        fillColumn = 0;
    else if (row < fillRow)
        --fillRow;
}

void NyLayoutGrid::SetColumns(int count)
{
    if (count < 1 || count > MaxColumns)
        throw NyException(NyError::InvalidArgument, "A grid layout cannot have {0} columns.", count);
    // Gathered first, as Remove may delete a row, which must not happen while the loop runs over
    // them. The new count is set only afterwards, since ForEachCell needs the old one to reach
    // these cells.
    NyList<NyControl*> outside;
    for (const Row& row : rows) {
        ForEachCell(row, [&](const Cell& cell, int column) {
            if (column >= count)
                outside.Append(cell.control);
        });
    }
    for (NyControl* control : outside)
        Remove(*control);
    columns = count;
    if (fillColumn >= columns)
        FillNextRow();
}

void NyLayoutGrid::SetRowCount(int count)
{
    while (rows.Count() < count)
        rows.Append({});
    while (rows.Count() > std::max(count, 0)) {
        for (Cell& cell : rows.Last().cells)
            Release(cell);
        rows.RemoveAt(rows.Count() - 1);
    }
    if (fillRow >= rows.Count()) {
        fillRow = rows.Count();
        fillColumn = 0;
    }
}

void NyLayoutGrid::LoadFromXml(const NyXmlItem& item)
{
    constexpr int MaxEmptyRows = 1000;
    NyLayout::LoadFromXml(item);
    const NyAttributeReader attributes(item);
    SetColumns(attributes.GetInteger("columns").value_or(columns));
    // The count of rows is read after SetColumns, which may delete some. Without the attribute it
    // stays as it is.
    SetRowCount(attributes.GetInteger("rows", 0, MaxEmptyRows).value_or(rows.Count()));
    attributes.Read("verticalfill", verticalFill);
    attributes.Read("columnspancount", columnSpanCount);
}

void NyLayoutGrid::LoadControlAttributes(NyControl& control, const NyXmlItem& item)
{
    const NyAttributeReader attributes(item);
    const int columnSpan = attributes.GetInteger("hspan", 1, MaxColumns).value_or(1);
    SetSpan(control, columnSpan, attributes.GetInteger("vspan").value_or(1));
    SkipCells(columnSpan - 1);
}

// ---- Measuring and arranging

int NyLayoutGrid::GetColumnSpan(const Cell& cell, int column) const
{
    // Cuts a span at the last column: 4 from column 3 of 5 columns count as 2.
    return std::min(cell.columnSpan, columns - column);
}

template <class GetSize>
void NyLayoutGrid::MeasureRows(GetSize getSize)
{
    for (Row& row : rows) {
        row.height = row.ratio = 0;
        row.isAllPlastic = true;
        ForEachCell(row, [&](const Cell& cell, int) {
            if (!cell.GivesHeight())
                return;
            row.isAllPlastic &= cell.control->sizing.plastic;
            row.height = std::max(row.height, getSize(*cell.control).y);
            row.ratio = std::max(row.ratio, cell.control->placing.ratio.y);
        });
    }
}

bool NyLayoutGrid::Cell::GivesHeight() const
{
    return control->IsSetVisible() && rowSpan == 1;
}

void NyLayoutGrid::FitPlasticRows(const NyGridColumns& widths)
{
    for (Row& row : rows) {
        if (!row.isAllPlastic)
            continue;
        row.height = 0;
        ForEachCell(row, [&](const Cell& cell, int column) {
            if (!cell.GivesHeight())
                return;
            const int width = widths.GetWidth(column, 1, 0);
            row.height =
                std::max(row.height, cell.control->ComputePlasticControlSize(NyAxis::Horizontal, width));
        });
    }
}

// Calls visit(control, row, column, span) for each control. It goes column by column, as each may widen
// the columns for the next.
template <class Visit>
void NyLayoutGrid::ForEachByColumns(bool withPlasticRows, Visit visit) const
{
    for (int column = 0; column < columns; ++column) {
        for (const Row& row : rows) {
            const Cell& cell = row.cells[column];
            if (cell.control && (withPlasticRows || !row.isAllPlastic))
                visit(*cell.control, row, column, GetColumnSpan(cell, column));
        }
    }
}

NyGridColumns NyLayoutGrid::MeasureColumns(Sizes sizes) const
{
    NyGridColumns widths(columns);
    // Controls of one column come first, so that those that span several find these widths in
    // place. Rows with only plastic controls are left out: they take the width that the others
    // give.
    ForEachByColumns(false, [&](NyControl& control, const Row& row, int column, int span) {
        if (!control.IsSetVisible() || span > 1)
            return;
        auto& [width, ratio] = widths[column];
        if (control.sizing.plastic) {
            width = std::max(width, GetPlasticWidth(control, row.height));
        } else {
            width = std::max(width, GetOuterSize(control, sizes).x);
            ratio = std::max(ratio, control.placing.ratio.x);
        }
    });
    ForEachByColumns(false, [&](NyControl& control, const Row&, int column, int span) {
        if (control.IsSetVisible() && span > 1)
            widths.MakeRoom(column, span, GetOuterSize(control, sizes).x);
    });
    widths.BalanceRatios();
    return widths;
}

void NyLayoutGrid::Measure(NyLayoutExtents& extents, Sizes sizes)
{
    MeasureRows([=](const NyControl& control) { return GetOuterSize(control, sizes); });
    // With no other control to give a width, the grid asks for no room. This holds for a grid
    // without rows too, as all_of is true for an empty range.
    if (std::ranges::all_of(rows, &Row::isAllPlastic))
        return;
    NyGridColumns widths = MeasureColumns(sizes);
    FitPlasticRows(widths);
    widths.AlignGroups(columnSpanCount);

    const int spacing = GetSpacing();
    // Each row adds a spacing of its own, so the sum starts one spacing short: rows of 20 and 30
    // with a spacing of 4 go from -4 to 20 and then 54.
    int height = -spacing;
    for (const Row& row : rows)
        height = BoundedSize(height + (row.height > 0 ? row.height + spacing : 0));
    AddSideStrip(
        extents, NyAxis::Vertical, true, std::max(height, 0), spacing, widths.GetWidth(0, columns, spacing));
}

void NyLayoutGrid::ShareHeight(int height)
{
    const int spacing = GetSpacing();
    // Starts with one spacing more, as each row that counts takes one off. With a height of 100, a
    // spacing of 4, a fixed row of 20 and two rows with ratios 1 and 3, 72 are free.
    int free = height + spacing;
    std::int64_t ratios = 0;
    for (const Row& row : rows) {
        ratios += row.ratio;
        if (row.ratio > 0 || row.height > 0)
            free = BoundedSize(free - spacing - (row.ratio > 0 ? 0 : row.height));
    }
    for (Row& row : rows) {
        if (row.ratio == 0)
            continue;
        // Each share leaves the rest and its ratios to the next rows, so the last one gets all
        // that remains and rounding loses nothing: 18 of 72, then 54 of 54.
        row.height = ShareOf(free, row.ratio, ratios);
        free -= row.height;
        ratios -= row.ratio;
    }
}

// Hidden controls keep their columns open.
NyGridColumns NyLayoutGrid::GetCurrentColumns() const
{
    const auto widthOf = [](NyControl& control, const Row& row) {
        return control.sizing.plastic ? GetPlasticWidth(control, row.height) : GetPlacedSize(control).x;
    };
    NyGridColumns widths(columns);
    std::array<bool, MaxColumns> startsSpan{};
    ForEachByColumns(false, [&](NyControl& control, const Row& row, int column, int span) {
        auto& [width, ratio] = widths[column];
        if (span > 1)
            startsSpan[column] = true;
        else if (control.sizing.plastic || control.placing.ratio.x <= 0)
            width = std::max(width, widthOf(control, row));
        else
            ratio = std::max(ratio, control.placing.ratio.x);
    });
    // An empty column takes up slack when a span starts in it or the column to its left has a
    // width. With widths 80, 0, 0 and no span, the second becomes a filler and the third stays
    // closed.
    for (int column = 0; column < columns; ++column) {
        const bool isEmpty = widths[column].width == 0 && widths[column].ratio == 0;
        if (isEmpty && (startsSpan[column] || (column > 0 && widths[column - 1].width > 0)))
            widths[column].ratio = FillerRatio;
    }
    // This follows the fillers, as MakeRoom prefers columns that stretch. Here the plastic rows
    // count too.
    ForEachByColumns(true, [&](NyControl& control, const Row& row, int column, int span) {
        if (span > 1 && control.placing.ratio.x <= 0)
            widths.MakeRoom(column, span, widthOf(control, row));
    });
    return widths;
}

// Returns the top of what is left below.
int NyLayoutGrid::Place(const NyRect& rect, const NyGridColumns& widths)
{
    const int spacing = GetSpacing();
    int top = rect.top;
    for (int row = 0; row < rows.Count(); ++row) {
        if (rows[row].height <= 0)
            continue;
        ForEachCell(rows[row], [&](const Cell& cell, int column) {
            const int left = rect.left + widths.GetWidth(0, column, spacing) + spacing;
            NySize size{widths.GetWidth(column, GetColumnSpan(cell, column), spacing), -spacing};
            for (int spanned = 0; spanned < std::min(cell.rowSpan, rows.Count() - row); ++spanned)
                size.y = BoundedSize(size.y + rows[row + spanned].height + spacing);
            cell.control->PlaceInRectangle(RectAt({left, top}, size));
        });
        top = BoundedSize(top + rows[row].height + spacing);
    }
    // One spacing below the last row, so what comes next keeps its distance.
    return top;
}

NyRect NyLayoutGrid::Arrange(const NyRect& rect)
{
    // ShareHeight comes before the columns, as the width of a plastic control in a mixed row
    // follows from the row's height. FitPlasticRows comes after Stretch, when the widths are
    // final.
    MeasureRows(GetPlacedSize);
    if (verticalFill)
        ShareHeight(rect.Height());
    NyGridColumns widths = GetCurrentColumns();
    widths.AlignGroups(columnSpanCount);
    widths.Stretch(rect.Width() - GetSpacing() * (columns - 1));
    FitPlasticRows(widths);
    return {rect.left, Place(rect, widths), rect.right, rect.bottom};
}

NyFill NyLayoutGrid::GetFillFlags() const
{
    const NyFill fill = GetStretchingFill(GetControls());
    return {fill.x, fill.y && verticalFill};
}
