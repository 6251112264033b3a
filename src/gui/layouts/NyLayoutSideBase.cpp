/*
 * Measures and places a row of controls along one axis. SumLengths adds up the fixed lengths and
 * the ratios, and Place takes that Sum and divides the room left over by ratio. The extra gaps sit
 * in spacesAfter, which must keep the same order and length as the control list, because both are
 * read with one index.
 */
#include "gui/layouts/NyLayoutSideBase.h"

#include "gui/layouts/LayoutSizes.h"
#include "io/xml/NyAttributeReader.h"

void NyLayoutSideBase::Add(NyControl& control, int spaceAfter)
{
    AddControl(control);
    spacesAfter.Append(spaceAfter);
}

void NyLayoutSideBase::SetSpaceAfter(NyControl& control, int space)
{
    spacesAfter[IndexOf(control)] = space;
}

void NyLayoutSideBase::Remove(NyControl& control)
{
    // The index is looked up while the control is still in the list; the base class takes it out
    // afterwards.
    spacesAfter.RemoveAt(IndexOf(control));
    NyLayout::Remove(control);
}

void NyLayoutSideBase::LoadControlAttributes(NyControl& control, const NyXmlItem& item)
{
    NyAttributeReader(item).ReadPixels("space", spacesAfter[IndexOf(control)]);
}

// Collapsing takes only height away.
bool NyLayoutSideBase::Stretches(const NyControl& control) const
{
    return Along(axis, control.placing.ratio) > 0 && !(axis == NyAxis::Vertical && control.IsCollapsed());
}

// Calls visit(control, gap) for each visible control, with all the space that follows it.
template <class Visit>
void NyLayoutSideBase::ForEachVisible(Visit visit) const
{
    const int spacing = GetSpacing();
    // The last visible control gets a gap too, so GetStackLength and Place each correct for one
    // spacing.
    for (int i = 0; i < GetControls().Count(); ++i) {
        if (NyControl& control = *GetControls()[i]; control.IsSetVisible())
            visit(control, spacing + spacesAfter[i]);
    }
}

std::optional<int> NyLayoutSideBase::GetThickness(Sizes sizes) const
{
    std::optional<int> thickness;
    ForEachVisible([&](const NyControl& control, int) {
        // Starting from 0 makes a visible control count even without thickness, so an empty result
        // means that none is visible.
        thickness = std::max(thickness.value_or(0), Along(Across(axis), GetOuterSize(control, sizes)));
    });
    return thickness;
}

NyLayoutSideBase::Sum NyLayoutSideBase::SumLengths(int thickness, Sizes sizes)
{
    Sum sum;
    const auto add = [](int& total, int length) { total = BoundedSize(total + length); };
    ForEachVisible([&](NyControl& control, int gap) {
        const int ratio = std::max(0, Along(axis, control.placing.ratio));
        if (control.sizing.plastic) {
            // The border lies on both sides: a thickness of 100 and a border of 5 leave 90.
            const int room = thickness - 2 * Along(Across(axis), control.placing.border);
            const int length = control.ComputePlasticControlSize(Across(axis), room);
            Along(axis, control.geometry.size) = length;
            add(ratio > 0 ? sum.plasticStretch : sum.fixed, length);
            sum.ratios += ratio;
        } else if (Stretches(control)) {
            sum.ratios += ratio;
        } else {
            add(sum.fixed, Along(axis, GetOuterSize(control, sizes)));
        }
        add(sum.fixed, gap);
    });
    return sum;
}

int NyLayoutSideBase::GetStackLength(int fixed, std::int64_t ratios, Sizes sizes) const
{
    int shared = 0;
    ForEachVisible([&](const NyControl& control, int) {
        if (Stretches(control) && !control.sizing.plastic) {
            const int needed = Along(axis, GetOuterSize(control, sizes));
            // Turns one control's need into the room that all ratios need together: 30 for a ratio
            // of 1 out of 3 asks for 90.
            shared = std::max(shared, ShareOf(needed, ratios, Along(axis, control.placing.ratio)));
        }
    });
    return std::max(0, fixed + shared - GetSpacing());
}

// The last control that stretches gets what the divisions have left over.
void NyLayoutSideBase::Place(const NyRect& rect, Sum sum)
{
    int free = std::max(0, Extent(axis, rect) - sum.fixed + GetSpacing());
    NyRect cell = rect;
    ForEachVisible([&](NyControl& control, int gap) {
        int length = Along(axis, control.GetEffectiveSize());
        if (Stretches(control)) {
            const int ratio = Along(axis, control.placing.ratio);
            // Free room and ratios shrink together. With 90 for ratios 1 and 2, the first gets 30,
            // and the second 2/2 of the remaining 60.
            length = ShareOf(free, ratio, sum.ratios);
            free -= length;
            sum.ratios -= ratio;
        }
        // Edges are inclusive: from 10, a length of 20 ends at 29.
        HighEdge(axis, cell) = LowEdge(axis, cell) + length - 1;
        control.PlaceInRectangle(cell);
        LowEdge(axis, cell) = BoundedSize(LowEdge(axis, cell) + length + gap);
    });
}
