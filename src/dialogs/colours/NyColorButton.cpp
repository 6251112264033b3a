/*
 * Paints a bound colour as a framed swatch, and lets the derived button change it in a modal
 * editor. While the editor is open, its notifications go through OnEditorColorChanged, which
 * writes the binding and posts a notification in turn; the final result takes the same way.
 * Loading from XML and from a saved state share one reader, which leaves the colour alone when the
 * attribute is absent.
 */
#include "dialogs/colours/NyColorButton.h"

#include "dialogs/colours/NyColorEditor.h"
#include "graphics/NyDrawer.h"
#include "io/xml/NyXmlItem.h"

namespace {

constexpr int SwatchMargin = 4;

} // namespace

NyColorButton::NyColorButton(NyControl* parent, const NyString& id, NyValueBinding<NyColor> edited)
    : NyButton(parent, id)
    , color(std::move(edited))
{
}

void NyColorButton::SetColor(NyColor newColor)
{
    if (newColor == color.Get())
        return;
    color.Set(newColor);
    Invalidate();
}

void NyColorButton::BindColor(NyValueBinding<NyColor> edited)
{
    color = std::move(edited);
    Invalidate();
}

void NyColorButton::Paint(NyDrawer& drawer)
{
    const NyRect frame = GetContentRect().ShrunkBy(SwatchMargin);
    const NyColor outline = GetColor(NyStdColor::Shape);
    NyColor swatch = color.Get();
    // With the outline's alpha, a colour whose own alpha is 0 still shows, and swatch and frame
    // fade alike.
    swatch.alpha = outline.alpha;
    drawer.Rectangle(frame, outline, NyColorOp::Alphablend);
    drawer.FillRectangle(frame.ShrunkBy(1), swatch, NyColorOp::Alphablend);
}

void NyColorButton::LoadFromXml(const NyXmlItem& element)
{
    NyButton::LoadFromXml(element);
    ReadColor(element);
}

bool NyColorButton::SaveState(NyXmlItem& element) const
{
    NyControl::SaveState(element);
    element.SetAttribute("color", color.Get().ToHexString());
    return true;
}

void NyColorButton::LoadState(const NyXmlItem& element)
{
    NyControl::LoadState(element);
    ReadColor(element);
}

void NyColorButton::ReadColor(const NyXmlItem& element)
{
    if (element.HasAttribute("color"))
        SetColor(NyColor::Parse(element.GetAttribute()));
}

void NyColorSelectButton::OnClicked(NyPoint point)
{
    NyButton::OnClicked(point);
    // Taken before the editor opens, because the previews overwrite the bound colour.
    const NyColor before = GetColor();

    NyColorEditor editor(nullptr, GetID() + "Editor", before);
    editor.AddOkCancelButtons();
    editor.CreateWindow(this, Translate("Select a color"), NyCaptionType::Normal);
    editor.SetControlType(NyControlType::Window);
    editor.NotifyEvent.Connect(this, [this, &editor] { OnEditorColorChanged(editor.GetColor()); });

    // Other events run during the modal loop and may destroy this button, so the watch is tested
    // before a member is touched again.
    const NyWatched<> self(this);
    const bool isAccepted = editor.ShowModal() == NyModalValue::Ok;
    if (self)
        OnEditorColorChanged(isAccepted ? editor.GetColor() : before);
}

void NyColorSelectButton::OnEditorColorChanged(NyColor chosen)
{
    SetColor(chosen);
    PostNotify();
}
