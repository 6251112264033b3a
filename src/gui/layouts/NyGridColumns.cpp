/*
 * Computes the widths of grid columns, where a ratio of 0 means a fixed width and the others share
 * what is left. MakeRoom widens columns for a cell that may span several, BalanceRatios brings the
 * shared widths into proportion, AlignGroups matches columns that repeat at a period, and Stretch
 * spreads a total width.
 */
#include "gui/layouts/NyGridColumns.h"

#include "gui/layouts/LayoutSizes.h"

std::int64_t NyGridColumns::SumRatios(std::span<const Column> range)
{
    std::int64_t sum = 0;
    for (const Column& column : range)
        sum += column.ratio;
    return sum;
}

int NyGridColumns::SumFixedWidths(std::span<const Column> range)
{
    int sum = 0;
    for (const Column& column : range)
        sum = BoundedSize(sum + (column.ratio == 0 ? column.width : 0));
    return sum;
}

int NyGridColumns::GetWidth(int first, int span, int spacing) const
{
    // Spacing lies only between the spanned columns, so one column has none.
    int width = spacing * (span - 1);
    for (int i = first; i < first + span; ++i)
        width = BoundedSize(width + columns[static_cast<std::size_t>(i)].width);
    return width;
}

void NyGridColumns::MakeRoom(int first, int span, int width)
{
    const std::span<Column> spanned = Range(first, span);
    int missing = width;
    for (const Column& column : spanned) {
        missing -= column.width;
        if (column.ratio > 0)
            break;
    }
    if (missing <= 0)
        return;

    const std::int64_t ratios = SumRatios(spanned);
    if (ratios == 0) {
        // Fixed columns split the lack evenly and the first takes the rest: three of 10 that must
        // hold 50 become 18, 16 and 16.
        for (Column& column : spanned)
            column.width += missing / span;
        spanned.front().width += missing % span;
        return;
    }
    const int shared = width - SumFixedWidths(spanned);
    for (Column& column : spanned)
        column.width = std::max(column.width, ShareOf(shared, column.ratio, ratios));
}

void NyGridColumns::BalanceRatios()
{
    const std::span<Column> all = Range(0, count);
    const std::int64_t ratios = SumRatios(all);
    int shared = 0;
    for (const Column& column : all) {
        // Finds the total at which each column's share covers its width. Widths 30 and 40 with
        // ratios 1 and 2 ask for 90 and 60, so 90 is shared out as 30 and 60.
        if (column.ratio > 0)
            shared = std::max(shared, ShareOf(column.width, ratios, column.ratio));
    }
    for (Column& column : all) {
        if (column.ratio > 0)
            column.width = ShareOf(shared, column.ratio, ratios);
    }
}

void NyGridColumns::AlignGroups(int period)
{
    // A period of 0, or one that reaches the count, changes nothing.
    for (int first = 0; first < period && period < count; ++first) {
        int widest = 0;
        bool hasFixed = false;
        for (int i = first; i < count; i += period) {
            widest = std::max(widest, (*this)[i].width);
            hasFixed |= (*this)[i].ratio == 0;
        }
        for (int i = first; i < count && hasFixed; i += period) {
            // One fixed column in a group makes those with a ratio fixed too, at the group's
            // largest width.
            if ((*this)[i].ratio > 0)
                (*this)[i] = {widest, 0};
        }
    }
}

void NyGridColumns::Stretch(int width)
{
    const std::span<Column> all = Range(0, count);
    int free = width - SumFixedWidths(all);
    std::int64_t ratios = SumRatios(all);
    for (Column& column : all) {
        if (column.ratio == 0)
            continue;
        // Each share is taken from what is still free, so rounding leaves no gap: 100 among three
        // equal ratios gives 33, 33 and 34. A column already wider than its share keeps its width,
        // and the later ones get less.
        column.width = std::max(column.width, ShareOf(free, column.ratio, ratios));
        free -= column.width;
        ratios -= column.ratio;
    }
}
