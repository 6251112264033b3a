/*
 * Keeps two things in step: the list of a layout's controls and, in each control, the pointer back
 * to that layout. AddControl sets both and Remove clears both, so a control is in one layout at a
 * time. The derived layouts do the measuring and placing, with the spacing from here.
 */
#include "gui/layouts/NyLayout.h"

#include "gui/NyControl.h"
#include "gui/NyStyle.h"
#include "io/xml/NyAttributeReader.h"

namespace {

void SetOwnerLayout(NyControl& control, NyLayout* layout)
{
    control.placing.ownerLayout = layout;
    control.placing.layoutPlaced = layout != nullptr;
}

// A negative one means none.
void ReadDefaultBorder(const NyAttributeReader& attributes, const NyString& name, std::optional<int>& border)
{
    if (const std::optional<int> given = attributes.GetInteger(name, -1, NyAttributeReader::MaxPixels))
        border = *given < 0 ? std::nullopt : given;
}

} // namespace

NyLayout::~NyLayout()
{
    // The controls live on, so none may keep a pointer to this layout.
    for (NyControl* control : controls)
        SetOwnerLayout(*control, nullptr);
}

void NyLayout::AddControl(NyControl& control)
{
    NyControlPlacing& placing = control.placing;
    // This Remove is virtual, so the old layout also clears its cell or corner. It comes before
    // Append, so a control added again moves to the end instead of standing in the list twice.
    if (placing.ownerLayout)
        placing.ownerLayout->Remove(control);
    controls.Append(&control);
    SetOwnerLayout(control, this);
    placing.border = {defaultBorderX.value_or(placing.border.x), defaultBorderY.value_or(placing.border.y)};
}

void NyLayout::Remove(NyControl& control)
{
    controls.RemoveAt(IndexOf(control));
    SetOwnerLayout(control, nullptr);
}

int NyLayout::IndexOf(const NyControl& control) const
{
    const auto found = std::ranges::find(controls, &control);
    if (found == controls.end())
        throw NyException("Index out of range.");
    return static_cast<int>(found - controls.begin());
}

void NyLayout::LoadFromXml(const NyXmlItem& item)
{
    const NyAttributeReader attributes(item);
    attributes.ReadPixels("layoutspace", extraSpace);
    ReadDefaultBorder(attributes, "deflayoutborderx", defaultBorderX);
    ReadDefaultBorder(attributes, "deflayoutbordery", defaultBorderY);
}

void NyLayout::ComputeMinimal(NyControl&, NyLayoutExtents& extents)
{
    Measure(extents, Sizes::Minimal);
}

int NyLayout::GetSpacing() const
{
    return controls.IsEmpty() ? 0 : controls[0]->GetStyle().GetValue(NyStdValue::DefLayoutSpace) + extraSpace;
}
