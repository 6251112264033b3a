/*
 * Edits a direction by clicks and drags around the center of a circle. Whatever comes in, from the
 * mouse, XML, a saved state or a new binding, passes through ToDirection, so that a unit vector or
 * zero is written to the bound value. SetValue itself posts no notification; SetFromPoint, the
 * path of the mouse, does so after it.
 */
#include "graphs/NyVector2DEditor.h"

#include "graphics/NyDrawer.h"
#include "graphs/NyPixelScale.h"
#include "io/xml/NyAttributeReader.h"

namespace {

constexpr int HubRadius = 3;
constexpr int CircleOpacity = 120;

// What is no number points nowhere.
NyVector2DEditor::Vector ToDirection(NyVector2DEditor::Vector vector)
{
    // {3, 4} has the length 5 and becomes {0.6, 0.8}. A length that is zero, infinite or NaN gives
    // the zero vector instead of a division by it.
    const double length = std::hypot(vector.x, vector.y);
    if (length == 0 || !std::isfinite(length))
        return {};
    return {vector.x / length, vector.y / length};
}

} // namespace

NyVector2DEditor::NyVector2DEditor(NyControl* parent, const NyString& id, NyValueBinding<Vector> edited)
    : NyControl(parent, id)
{
    placing.ratio = {0, 0};
    BindValue(std::move(edited));
}

void NyVector2DEditor::SetValue(Vector direction)
{
    if (direction == value.Get())
        return;
    value.Set(ToDirection(direction));
    Invalidate();
}

void NyVector2DEditor::BindValue(NyValueBinding<Vector> edited)
{
    value = std::move(edited);
    // Writes back through the new binding at once: a bound {0, 5} becomes {0, 1} before the user
    // does anything.
    value.Set(ToDirection(value.Get()));
    Invalidate();
}

void NyVector2DEditor::SetFromPoint(NyPoint point)
{
    // With yUp, a click 10 pixels above the center has a way.y of -10 and gives {0, 1}. A click on
    // the very center gives the zero vector.
    const NyPoint way = ToLocal(point) - GetCenter();
    SetValue({1.0 * way.x, 1.0 * (yUp ? -way.y : way.y)});
    PostNotify();
}

void NyVector2DEditor::Paint(NyDrawer& drawer)
{
    const NyPoint center = GetCenter();
    const int radius = std::min(geometry.contentRect.Width(), geometry.contentRect.Height()) / 2;
    const NyColor color = drawer.GetStyleColor(NyStdColor::Shape);
    drawer.FillCircle(center, HubRadius, color.Faded(CircleOpacity), NyColorOp::Alphablend);
    drawer.Circle(center, radius, color.Faded(CircleOpacity), NyColorOp::Alphablend);

    const Vector direction = value.Get();
    // Undoes the flip of SetFromPoint, so that the pointer is drawn towards the place that was
    // clicked.
    const double down = yUp ? -direction.y : direction.y;
    drawer.MoveTo(center);
    drawer.LineTo(
        {TruncateToPixel(center.x + radius * direction.x), TruncateToPixel(center.y + radius * down)}, color,
        NyColorOp::Alphablend);
}

void NyVector2DEditor::GetHelpText(NyXmlItem& description) const
{
    NyControl::GetHelpText(description);
    DescribeUsage(description, "Vector editor",
        "Vector editor is a simple control used to specify a 2D vector.",
        {"<control>Click/drag using left mouse button</control> to set the vector direction."});
}

void NyVector2DEditor::LoadFromXml(const NyXmlItem& element)
{
    NyControl::LoadFromXml(element);
    if (element.HasAttribute("value"))
        SetValue(ParseVector2D<double>(element.GetAttribute()));
}

bool NyVector2DEditor::SaveState(NyXmlItem& element) const
{
    NyControl::SaveState(element);
    element.SetAttribute("x", value.Get().x);
    element.SetAttribute("y", value.Get().y);
    return true;
}

void NyVector2DEditor::LoadState(const NyXmlItem& element)
{
    NyControl::LoadState(element);
    // Both coordinates are gathered before SetValue is called, because it normalizes: setting them
    // one by one would scale the first before the second is known.
    Vector direction = value.Get();
    const NyAttributeReader attributes(element);
    attributes.Read("x", direction.x);
    attributes.Read("y", direction.y);
    SetValue(direction);
}

bool NyVector2DEditor::OnButtonDown(const NySystemEvent& event)
{
    if (event.button != NyMouseButton::Left)
        return false;
    SetFromPoint(event.position);
    return true;
}

bool NyVector2DEditor::OnPointerMove(const NySystemEvent& event)
{
    if (IsButtonDown(NyMouseButton::Left))
        SetFromPoint(event.position);
    return true;
}
