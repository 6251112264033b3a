#include "controls/containers/NySplitter.h"

#include "core/Rounding.h"
#include "gui/NyStyle.h"
#include "io/xml/NyAttributeReader.h"

namespace {

constexpr char RowAttribute[] = "row{0}";
constexpr char ColumnAttribute[] = "columns{0}";
constexpr int MaxBandsInXml = 256;

} // namespace

NySplitter::NySplitter(NyControl* parent, const NyString& id, bool withBackground)
    : NyPanel(parent, id, withBackground)
{
    look.hasStateLook = true;
    helping.isContainer = true;
    sizing.growToChildren = false; // the cells are fitted to the splitter
    SetControlType(withBackground ? NyControlType::Panel : NyControlType::NoBackground);
    ApplyStyleSize();
}

void NySplitter::SetCellCount(int columnCount, int rowCount)
{
    cells.Resize(columnCount, rowCount);
    columns.SetCount(cells.Columns());
    rows.SetCount(cells.Rows());
    Relayout();
}

void NySplitter::SetCellControl(int column, int row, NyControl* child)
{
    if (column < 0 || column >= cells.Columns() || row < 0 || row >= cells.Rows())
        throw NyException("Index out of range.");
    cells.At(column, row) = child;
    if (!child)
        return;
    child->ComputeMinimalSize();
    columns.list[column].size = child->placing.ratio.x;
    rows.list[row].size = child->placing.ratio.y;
}

template <class Visit>
void NySplitter::ForEachControl(Visit visit) const
{
    for (int row = 0; row < cells.Rows(); ++row) {
        for (int column = 0; column < cells.Columns(); ++column) {
            if (NyControl* const control = cells.At(column, row).Get())
                visit(*control, column, row);
        }
    }
}

void NySplitter::ComputeMinimums()
{
    columns.barSize = GetStyle().GetValue(NyStdValue::VSplitterSize);
    rows.barSize = GetStyle().GetValue(NyStdValue::HSplitterSize);
    for (Bands* bands : {&columns, &rows}) {
        for (Band& band : bands->list)
            band.minimum = 1;
    }
    ForEachControl([this](const NyControl& control, int column, int row) {
        const auto raise = [](Band& band, int needed) { band.minimum = std::max(band.minimum, needed + 1); };
        raise(columns.list[column], control.geometry.minSize.x);
        raise(rows.list[row], control.geometry.minSize.y);
    });
}

NySize NySplitter::ComputeContentSize()
{
    ComputeMinimums();
    return {columns.GetMinimalLength(), rows.GetMinimalLength()};
}

NyFill NySplitter::GetFillFlags() const
{
    NyFill fill;
    ForEachControl([&](const NyControl& control, int, int) {
        if (control.IsSetVisible())
            fill = fill | NyFill{control.placing.ratio.x > 0, control.placing.ratio.y > 0};
    });
    return fill;
}

void NySplitter::UpdateGeometry()
{
    NyPanel::UpdateGeometry();
    ComputeMinimums();
    columns.DistributeSizes(GetClientRect().Width());
    rows.DistributeSizes(GetClientRect().Height());
    ForEachControl([this](NyControl& control, int column, int row) {
        control.PlaceInRectangle({columns.GetStart(column), rows.GetStart(row),
            columns.GetBarStart(column) - 1, rows.GetBarStart(row) - 1});
    });
}

void NySplitter::Paint(NyDrawer& drawer)
{
    const NyRect client = GetClientRect();
    for (int i = 0; i < columns.list.Count() - 1; ++i) {
        const NyRect bar =
            RectAt({client.left + columns.GetBarStart(i), client.top}, {columns.barSize, client.Height()});
        GetStyle().DrawSplitter(*this, drawer, bar, true, i == columns.dragged);
    }
    for (int i = 0; i < rows.list.Count() - 1; ++i) {
        const NyRect bar =
            RectAt({client.left, client.top + rows.GetBarStart(i)}, {client.Width(), rows.barSize});
        GetStyle().DrawSplitter(*this, drawer, bar, false, i == rows.dragged);
    }
}

NyStdCursor NySplitter::GetCursorAt(NyPoint local)
{
    bool movesColumn = columns.IsDragged();
    bool movesRow = rows.IsDragged();
    if (!movesColumn && !movesRow && GetClientRect().Contains(local)) {
        movesColumn = columns.FindBar(ToClient(local).x) >= 0;
        movesRow = rows.FindBar(ToClient(local).y) >= 0;
    }
    if (movesColumn)
        return movesRow ? NyStdCursor::Size : NyStdCursor::ArrowLeftRight;
    return movesRow ? NyStdCursor::ArrowUpDown : NyPanel::GetCursorAt(local);
}

void NySplitter::GetHelpText(NyXmlItem& description) const
{
    NyPanel::GetHelpText(description);
    DescribeUsage(description, "Splitter",
        "Splitter is typically used to subdivide an area between multiple editors. ",
        {"<control>Drag a separator</control> to resize a row or column.",
            "<control>Drag a crossing of two separators</control> to resize all affected rows and columns."});
}

void NySplitter::LoadFromXml(const NyXmlItem& element)
{
    NyPanel::LoadFromXml(element);
    const NyAttributeReader attributes(element);
    if (const std::optional<bool> withBackground = attributes.GetFlag("background"))
        SetControlType(*withBackground ? NyControlType::Control : NyControlType::NoBackground);
    SetCellCount(attributes.GetInteger("columns", 0, MaxBandsInXml).value_or(1),
        attributes.GetInteger("rows", 0, MaxBandsInXml).value_or(1));
    for (int i = 0; i < std::min(GetChildren().Count(), cells.Columns() * cells.Rows()); ++i)
        SetCellControl(i % cells.Columns(), i / cells.Columns(), GetChildren()[i]);
}

bool NySplitter::SaveState(NyXmlItem& element) const
{
    NyPanel::SaveState(element);
    rows.Save(element, RowAttribute);
    columns.Save(element, ColumnAttribute);
    return true;
}

void NySplitter::LoadState(const NyXmlItem& element)
{
    NyPanel::LoadState(element);
    rows.Load(element, RowAttribute);
    columns.Load(element, ColumnAttribute);
}

bool NySplitter::OnButtonDown(const NySystemEvent& event)
{
    if (event.button != NyMouseButton::Left)
        return false;
    const NyPoint local = ToLocal(event.position);
    if (GetClientRect().Contains(local)) {
        columns.Grab(ToClient(local).x);
        rows.Grab(ToClient(local).y);
        Invalidate();
    }
    return true;
}

bool NySplitter::OnPointerMove(const NySystemEvent& event)
{
    if (columns.IsDragged() || rows.IsDragged()) {
        const NyPoint place = ToClient(ToLocal(event.position));
        columns.ResizePair(place.x);
        rows.ResizePair(place.y);
        Relayout();
    }
    return true;
}

bool NySplitter::OnButtonUp(const NySystemEvent& event)
{
    if (event.button != NyMouseButton::Left)
        return false;
    EndDrag();
    return true;
}

void NySplitter::EndDrag()
{
    columns.dragged = rows.dragged = -1;
    Invalidate();
}

void NySplitter::Bands::SetCount(int count)
{
    list.Truncate(std::min(count, list.Count()));
    list.AppendCopies(count - list.Count(), {});
    dragged = -1;
}

int NySplitter::Bands::GetMinimalLength() const
{
    int length = 0;
    for (const Band& band : list)
        length += band.minimum + barSize;
    return std::max(length - barSize, 0);
}

// Shares the length in proportion to the sizes. Bands that end up below their minimum then take what they
// lack from the others, starting with the first, provided that those can spare it.
void NySplitter::Bands::DistributeSizes(int length)
{
    const double available = std::max(length - (list.Count() - 1) * barSize, 0);
    double sum = 0;
    for (const Band& band : list)
        sum += std::max(band.size, 1.0);

    double missing = 0;
    double spare = 0;
    for (Band& band : list) {
        band.size = std::max(std::max(band.size, 1.0) * available / sum, 1.0);
        (band.size < band.minimum ? missing : spare) += std::abs(band.size - band.minimum);
    }
    if (missing > spare + 1)
        return;
    for (Band& band : list) {
        const double given = std::min(band.size - band.minimum, missing);
        band.size -= given;
        missing -= std::max(given, 0.0);
    }
}

// Also for the band behind the last one. The sum is rounded, not each size, so that no pixel is lost.
int NySplitter::Bands::GetStart(int index) const
{
    double sizes = 0;
    for (int i = 0; i < index; ++i)
        sizes += list[i].size;
    return static_cast<int>(RoundHalfUp(sizes)) + index * barSize;
}

int NySplitter::Bands::FindBar(int place) const
{
    for (int i = 0; i < list.Count() - 1; ++i) {
        if (place >= GetBarStart(i) && place < GetStart(i + 1))
            return i;
    }
    return -1;
}

void NySplitter::Bands::Grab(int place)
{
    dragged = FindBar(place);
    if (IsDragged())
        grabOffset = place - GetBarStart(dragged);
}

// Only the two bands beside the bar change. Where they cannot both have their minimum, the first one has.
void NySplitter::Bands::ResizePair(int place)
{
    if (!IsDragged())
        return;
    Band& before = list[dragged];
    Band& behind = list[dragged + 1];
    const double both = before.size + behind.size;
    const double wanted = place - grabOffset - GetStart(dragged);
    before.size = std::max<double>(std::min(wanted, both - behind.minimum), before.minimum);
    behind.size = both - before.size;
}

void NySplitter::Bands::Save(NyXmlItem& element, const NyString& pattern) const
{
    for (int i = 0; i < list.Count(); ++i)
        element.SetAttribute(FormatText(pattern, i), list[i].size);
}

void NySplitter::Bands::Load(const NyXmlItem& element, const NyString& pattern)
{
    for (int i = 0; i < list.Count(); ++i) {
        double size = list[i].size;
        NyAttributeReader(element).Read(FormatText(pattern, i), size);
        if (size >= 0 && size <= NyAttributeReader::MaxPixels)
            list[i].size = size;
    }
}
