/*
 * Lays out cells side by side and draws them in their frames. A cell has either a fixed width or a
 * percentage of what the fixed widths, the margins of the row and the spaces leave. ComputeColumns
 * settles this once for the row, and measuring, layout and drawing all derive their widths from
 * its result. Cells take their margins off before they ask the container they derive from, and add
 * them to its answer. Layout must come before drawing, which places the content of a cell by its
 * height.
 */
#include "richtext/NySTMLTableRow.h"

#include "io/xml/NyAttributeReader.h"

namespace {

// The width of which that percentage holds what a cell needs.
int WidthToShare(int needed, int percent)
{
    // Rounds up, so that GetCellWidth gives back at least what is needed: 50 pixels at 30 percent
    // ask for 167, of which 30 percent are 50 again, while 166 would give 49. The product is
    // formed in 64 bits, as it may not fit an int.
    return percent > 0 ? NySTMLItem::Bounded((std::int64_t{needed} * 100 + percent - 1) / percent) : 0;
}

} // namespace

// ---- Cell

void NySTMLTableCell::ReadAttributes(const NyAttributeReader& attributes)
{
    attributes.Read("width", widthRule);
    attributes.Read("valign", verticalAlign);
    attributes.ReadPixels("padding", padding);
    attributes.Read("autosize", isAutoSize);
    background.ReadBorder(attributes);
    background.ReadFill(attributes);
}

// A cell that sizes itself has its margins twice, which keeps its neighbours at a distance.
int NySTMLTableCell::GetFixedWidth(const NySTMLContext& context) const
{
    // A given width is that of the content: 40 with a margin of 2 makes a cell of 44. Content of
    // 40 in a cell that sizes itself measures 44 already and ends up as 48.
    const int width = isAutoSize ? SizeForWidth(context, MaxSize).x : widthRule.GetWidth(context.drawer);
    return Bounded(width + 2 * GetMargin());
}

NySTMLItem::Size NySTMLTableCell::SizeForWidth(const NySTMLContext& context, int width) const
{
    const int margins = 2 * GetMargin();
    return NySTMLContainer::SizeForWidth(context, width - margins) + Size{margins, margins};
}

int NySTMLTableCell::MinimalWidth(const NySTMLContext& context) const
{
    // A percentage depends on the row, so only a fixed width counts as asked for.
    const int asked = widthRule.IsPercent() ? 0 : widthRule.GetWidth(context.drawer);
    return std::max(NySTMLContainer::MinimalWidth(context), asked) + 2 * GetMargin();
}

int NySTMLTableCell::SingleLineHeight(const NySTMLContext& context) const
{
    return NySTMLContainer::SingleLineHeight(context) + 2 * GetMargin();
}

int NySTMLTableCell::ComputeHeight(const NySTMLContext& context, Size room) const
{
    const int margins = 2 * GetMargin();
    return NySTMLContainer::ComputeHeight(context, room - Size{margins, margins}) + margins;
}

// Content that is too high stays at the top.
void NySTMLTableCell::Draw(const NySTMLContext& context, const NyRect& rect, bool invert) const
{
    const bool invertContent = background.Draw(context, rect, invert);
    NyRect inner = rect.ShrunkBy(GetMargin());
    // With a margin of 2, a height of 24 gives 19. In an inner rectangle from 0 to 39 the content
    // then starts at 10 when centred and at 20 when at the bottom.
    const int lastRow = GetHeight() - 2 * GetMargin() - 1; // of the content
    if (verticalAlign == NyVerticalObjectLayout::Center)
        inner.top = std::max(inner.top, (inner.top + inner.bottom) / 2 - lastRow / 2);
    else if (verticalAlign == NyVerticalObjectLayout::Bottom)
        inner.top = std::max(inner.top, inner.bottom - lastRow);
    NySTMLContainer::Draw(context, inner, invertContent);
}

// ---- Row

void NySTMLTableRow::ReadAttributes(const NyAttributeReader& attributes)
{
    attributes.Read("height", heightRule);
    attributes.ReadPixels("padding", padding);
    attributes.ReadPixels("cellspaces", cellSpaces);
    background.ReadBorder(attributes);
}

NySTMLTableRow::Columns NySTMLTableRow::ComputeColumns(const NySTMLContext& context) const
{
    // Every cell adds a space below, but there is one space less than there are cells, so one is
    // taken off beforehand.
    Columns result{.all = {}, .fixedWidth = 2 * GetMargin() - cellSpaces};
    int percentLeft = 100;
    int withoutPercent = 0;
    for (const auto& cell : cells) {
        const Column column = cell->IsSharing() ? Column{cell.get(), 0, cell->widthRule.value}
                                                : Column{cell.get(), cell->GetFixedWidth(context), 0};
        result.all.push_back(column);
        result.fixedWidth = Bounded(result.fixedWidth + column.fixedWidth + cellSpaces);
        percentLeft = Bounded(percentLeft - column.percent);
        withoutPercent += cell->IsSharing() && column.percent == 0;
    }
    for (Column& column : result.all) {
        if (column.cell->IsSharing() && column.percent == 0) {
            // Each cell takes its part of what is left, so no percent gets lost: 100 among three
            // become 33, 33 and 34. The count covers exactly the cells that come here, so it is
            // not 0 when it divides.
            column.percent = percentLeft / withoutPercent--;
            percentLeft -= column.percent;
        }
    }
    return result;
}

const NySTMLTableRow::Columns& NySTMLTableRow::GetColumns(const NySTMLContext& context) const
{
    return columns.Get(context, [&] { return ComputeColumns(context); });
}

// The pixels that the divisions lose stay free at the right.
int NySTMLTableRow::GetCellWidth(const NySTMLContext& context, const Column& column, int rowWidth) const
{
    // One of the two terms is 0, as a column has either a fixed width or a percentage. In a row of
    // 200 with 50 fixed, columns of 33, 33 and 34 percent get 49, 49 and 51 pixels, and one pixel
    // stays free.
    const std::int64_t shared = rowWidth - GetColumns(context).fixedWidth;
    return Bounded(column.fixedWidth + shared * column.percent / 100);
}

NySTMLItem::Size NySTMLTableRow::SizeForWidth(const NySTMLContext& context, int width) const
{
    // A fixed height does not depend on how the cells wrap, so they are not measured at this
    // width.
    if (HasFixedHeight())
        return {MinimalWidth(context), heightRule.GetHeight(context.drawer)};
    Size needed;
    for (const Column& column : GetColumns(context).all) {
        const Size size = column.cell->SizeForWidth(context, GetCellWidth(context, column, width));
        // The most demanding cell decides: two cells of 50 percent that need 30 and 40 pixels ask
        // for 60 and 80, so 80 are to be shared. A column without a percentage yields 0 here, as
        // its width is in the fixed total already.
        needed = {std::max(needed.x, WidthToShare(size.x, column.percent)), std::max(needed.y, size.y)};
    }
    return {Bounded(needed.x + GetColumns(context).fixedWidth), Bounded(needed.y + 2 * GetMargin())};
}

int NySTMLTableRow::MinimalWidth(const NySTMLContext& context) const
{
    int shared = 0;
    for (const Column& column : GetColumns(context).all) {
        if (column.percent > 0)
            shared = std::max(shared, WidthToShare(column.cell->MinimalWidth(context), column.percent));
    }
    return Bounded(shared + GetColumns(context).fixedWidth);
}

int NySTMLTableRow::SingleLineHeight(const NySTMLContext& context) const
{
    if (HasFixedHeight())
        return heightRule.GetHeight(context.drawer);
    int highest = 0;
    for (const auto& cell : cells)
        highest = std::max(highest, cell->SingleLineHeight(context));
    return Bounded(highest + 2 * GetMargin());
}

bool NySTMLTableRow::CanWrap() const
{
    return std::ranges::any_of(cells, [](const auto& cell) { return cell->CanWrap(); });
}

int NySTMLTableRow::ComputeHeight(const NySTMLContext& context, Size room) const
{
    const int margins = 2 * GetMargin();
    int highest = 0;
    for (const Column& column : GetColumns(context).all) {
        const Size cellRoom{GetCellWidth(context, column, room.x), room.y - margins};
        // Each cell must be laid out here, even one that is lower than the others, because its
        // Draw relies on its own height.
        highest = std::max(highest, column.cell->Layout(context, cellRoom));
    }
    const int content = Bounded(highest + margins);
    // A given height is only a minimum here: the row grows with higher content.
    return heightRule.IsGiven() ? std::max(content, heightRule.GetHeightIn(context.drawer, room.y)) : content;
}

void NySTMLTableRow::Draw(const NySTMLContext& context, const NyRect& rect, bool invert) const
{
    const bool invertContent = background.Draw(context, rect, invert);
    NyRect place = rect.ShrunkBy(GetMargin());
    for (const Column& column : GetColumns(context).all) {
        // Takes the width of the whole row and not that of the shrunken rectangle, because the
        // fixed total already contains the margins.
        place.right = place.left + GetCellWidth(context, column, rect.Width()) - 1;
        column.cell->Draw(context, place, invertContent);
        place.left = Bounded(place.right + 1 + cellSpaces);
    }
}
