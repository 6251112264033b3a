/*
 * Reads the skin of all controls from the root of a definition and paints the parts that are made
 * of several elements: frames with captions, sliders and dials. The constructor binds the
 * pictures, main colours and zoom into one source, hands it to the Load of each record, and then
 * writes the sizes that the skin asks for back into the style tables. Colours and zoom must
 * therefore be in the tables beforehand. The drawing methods combine elements in a fixed order,
 * with clips where they share a rectangle. GetFrame and GetBackground lead from a type of control
 * to its record.
 */
#include "styles/NyTextureSet.h"

#include "styles/DefinitionReading.h"

#include <cmath>
#include <numbers>

namespace {

// The item has to be there. Callers that can do without it ask FindSubItem first.
NyTextureElement ReadElement(const NyXmlItem& parent, const NyString& name, const NyTextureSource& source)
{
    return {parent.GetRequiredSubItem(name), source};
}

// Between 0 and 1. What is no number counts as 0.
double WithinRange(double normalised)
{
    // NaN fails the comparison and so ends at 0, whereas std::clamp would let it through.
    return normalised > 0 ? std::min(normalised, 1.0) : 0;
}

// Larger or smaller, in its own shape, until it just fits.
NySize FitSize(NySize size, NySize room)
{
    // Without an extent on both sides there is no ratio, and a zero would end in a division by
    // zero below. The size then stays as it is.
    if (size.x <= 0 || size.y <= 0 || room.x <= 0 || room.y <= 0)
        return size;
    // The tighter side decides: 100 by 50 in a room of 60 by 60 has the ratios 1.67 and 0.83, so
    // the factor is 0.6 and the result 60 by 30.
    const double factor =
        1 / std::max(static_cast<double>(size.y) / room.y, static_cast<double>(size.x) / room.x);
    return {Zoomed(size.x, factor), Zoomed(size.y, factor)};
}

// Returns one of its arguments by reference, so they have to outlive the result. The callers pass
// their own members.
template <class Mark>
const Mark& ChooseMark(NyCheckBoxState check, const Mark& off, const Mark& on, const Mark& grayed)
{
    return check == NyCheckBoxState::Off ? off : check == NyCheckBoxState::Grayed ? grayed : on;
}

} // namespace

void NyTextureCaption::Load(const NyXmlItem& item, const NyTextureSource& source)
{
    // The bar is read from the caption's own item, so its states and pictures stand beside the
    // attributes below.
    bar = {item, source};
    textColor = NyColor::Parse(item.GetAttribute("captiontextcolor", "FFFFFFFF"));
    textOp = ParseColorOp(item.GetAttribute("captiontextop", {}));
    font = ParseIdentifier<NyStdFont>(item.GetAttribute("captionfont", {}));
    // The height is kept unzoomed because it is also the fallback for captionimageheight. Each use
    // is zoomed once: 20 at a zoom of 1.5 gives 30 for both. The borders and offsets below are not
    // zoomed.
    const int writtenHeight = ReadRequiredInteger(item, "captionheight");
    height = Zoomed(writtenHeight, source.zoom.y);
    topBorder = ReadInteger(item, "topborder");
    imageHeight = Zoomed(ReadInteger(item, "captionimageheight", writtenHeight), source.zoom.y);
    contentBorders = {ReadInteger(item, "contentleftborder"), ReadInteger(item, "contenttopborder"),
        ReadInteger(item, "contentrightborder"), ReadInteger(item, "contentbottomborder")};
    textOffset = ReadInteger(item, "captiontextoffset");
    isAboveBackground = ReadInteger(item, "backgroundundercaption");
    centersText = ReadInteger(item, "centertext", 1);
}

void NyTextureFrame::Load(const NyXmlItem& item, const NyTextureSource& source)
{
    image = ReadElement(item, "image", source);
    smallCaption.Load(item.GetRequiredSubItem("smallcaption"), source);
    normalCaption.Load(item.GetRequiredSubItem("normalcaption"), source);
    largeCaption.Load(item.GetRequiredSubItem("largecaption"), source);
}

// Other types have no caption and give null, which Draw takes as a frame without a bar.
const NyTextureCaption* NyTextureFrame::GetCaption(NyCaptionType type) const
{
    switch (type) {
    case NyCaptionType::Small:
        return &smallCaption;
    case NyCaptionType::Normal:
        return &normalCaption;
    case NyCaptionType::Large:
        return &largeCaption;
    default:
        return nullptr;
    }
}

void NyTextureFrame::Draw(
    NyDrawer& drawer, const NyRect& rect, NyCaptionType captionType, std::uint8_t state) const
{
    const NyTextureCaption* caption = GetCaption(captionType);
    if (!caption)
        return image.Draw(drawer, rect, state);

    // The height of the bar counts from 0 and not from rect.top, so the rectangle is expected to
    // start at the origin.
    const NyRect bar{rect.left, rect.top, rect.right, caption->imageHeight - 1};
    // With an imageHeight of 20 the bar takes rows 0 to 19 and the background starts at row 20, so
    // they do not overlap. Otherwise the background fills the whole rectangle, and the bar has to
    // come after it or it would be covered.
    if (caption->isAboveBackground) {
        caption->bar.DrawClipped(drawer, bar, state);
        image.Draw(drawer, {rect.left, caption->imageHeight, rect.right, rect.bottom}, state);
    } else {
        image.Draw(drawer, rect, state);
        caption->bar.DrawClipped(drawer, bar, state);
    }
}

void NyTextureButton::Load(const NyXmlItem& item, const NyTextureSource& source)
{
    image = ReadElement(item, "image", source);
    contentMove = {ReadInteger(item, "contentmovex"), ReadInteger(item, "contentmovey")};
}

void NyTextureCheck::Load(const NyXmlItem& item, const NyTextureSource& source)
{
    image = ReadElement(item, "image", source);
    on = ReadElement(item, "on", source);
    off = ReadElement(item, "off", source);
    grayed = ReadElement(item, "grayed", source);
}

const NyTextureElement& NyTextureCheck::GetMark(NyCheckBoxState check) const
{
    return ChooseMark(check, off, on, grayed);
}

void NyTextureSlider::Load(const NyXmlItem& item, const NyTextureSource& source)
{
    image = ReadElement(item, "image", source);
    selector = ReadElement(item, "selector", source);
    isSelectorOverlay = ReadInteger(item, "selectoroverlay");
    borderSize = ReadInteger(item, "bordersize");
    enablesValueButton = ReadInteger(item, "enablevaluebutton");
    // The item is demanded even if enablesValueButton is off.
    valueButton = ReadElement(item, "valuebutton", source);
    // The field grows with the text in it, which is as wide as it is high.
    if (std::vector<NyTextureImage>& pictures = valueButton.GetNormalState().images; !pictures.empty())
        pictures.front().minimalSize.x =
            Zoomed(pictures.front().minimalSize.x, std::max(source.zoom.x, source.zoom.y));
}

// Gives no width when the skin has the field turned off or when it would leave too little of the
// bar: a field 40 wide needs a control of at least 52.
std::optional<int> NyTextureSlider::GetValueButtonWidth(int controlWidth) const
{
    constexpr double NarrowestControl = 1.3; // in widths of the field
    const int width = valueButton.GetNaturalSize().x;
    if (!enablesValueButton || controlWidth < NarrowestControl * width)
        return {};
    return width;
}

// The rectangle comes by value because the field for the number is cut off its right end before
// the bar is laid out.
void NyTextureSlider::Draw(
    NyDrawer& drawer, NyRect rect, Selection selection, bool showsValueButton, std::uint8_t state) const
{
    if (const std::optional<int> width = GetValueButtonWidth(rect.Width()); width && showsValueButton) {
        // Both edges belong to the field, hence the 1 below: with a right edge of 199 and a width
        // of 40 it covers 159 to 199, and the bar ends at 158.
        valueButton.Draw(drawer, {rect.right - *width, rect.top, rect.right, rect.bottom}, state);
        rect.right -= *width + 1;
    }
    // Turns a value into a column between the borders. With edges 0 and 104 and a border of 2, the
    // values 0, 0.5 and 1 give 2, 52 and 102. The result counts from 0, so the rectangle has to
    // start there.
    const auto place = [&](double value) {
        return Zoomed(rect.right - rect.left - 2 * borderSize, WithinRange(value)) + borderSize;
    };
    // Each part is laid out over the whole bar and only clipped to its columns. Its pattern
    // therefore stays in place when the value moves, where a narrower rectangle would squeeze it.
    // The clip ends with the call, so that it does not limit the next part.
    const auto drawPart = [&](const NyTextureElement& element, int left, int right) {
        const NyDrawerClipGuard clip(
            drawer, {left, rect.top, right, rect.bottom}, NyDrawerClipGuard::Intersect);
        element.Draw(drawer, rect, state);
    };

    const int start = place(selection.start);
    const int end = place(selection.end);
    // An overlay lies on a complete background. Otherwise the background is left out beneath the
    // selector, so nothing shines through a translucent one: a selection from 30 to 60 leaves it
    // the columns up to 29 and from 61 on.
    if (isSelectorOverlay) {
        image.Draw(drawer, rect, state);
    } else {
        drawPart(image, rect.left, start - 1);
        drawPart(image, end + 1, rect.right);
    }
    drawPart(selector, start, end);
}

void NyTextureRotary::Load(const NyXmlItem& item, const NyTextureSource& source)
{
    // A part that is not named keeps its present element. One made by default draws nothing.
    const auto readIfThere = [&](NyTextureElement& element, const NyString& name) {
        if (item.FindSubItem(name))
            element = ReadElement(item, name, source);
    };
    readIfThere(image, "image");
    readIfThere(selector, "selector");
    readIfThere(valueButton, "valuebutton");
    baseAngle = ReadNumber(item, "baseangle", baseAngle);
    selectorRatio = ReadNumber(item, "selectorratio", selectorRatio);
}

void NyTextureRotary::DrawAsRotator(
    NyDrawer& drawer, const NyRect& rect, double value, std::uint8_t state) const
{
    // The height of the value field is kept free below the dial: in a rectangle 60 high, a field
    // of 16 puts the centre at row 22. The field itself is not drawn here.
    const NyPoint center{rect.Width() / 2, (rect.Height() - valueButton.GetNormalState().size.y) / 2};
    const NySize size = FitSize(image.GetNormalState().GetFirstImageSize(), {rect.Width(), rect.Height()});
    const NySize radii{size.x / 2, size.y / 2};
    image.Draw(
        drawer, {center.x - radii.x, center.y - radii.y, center.x + radii.x, center.y + radii.y}, state);
    DrawSelector(drawer, center, radii, value, state);
}

void NyTextureRotary::DrawAsKnob(NyDrawer& drawer, const NyRect& rect, double value, std::uint8_t state) const
{
    const int width = image.GetNormalState().GetFirstImageSize().x;
    // A zoomed knob is wider than its dial, which then stands in the middle of the square at the left.
    const int left = std::max(std::min(rect.Height(), rect.Width()) - width, 0) / 2;
    // The dial keeps the width of its picture and takes the full height. A picture 40 wide in a
    // rectangle of 100 by 60 starts at column (60 - 40) / 2 = 10 and ends at 49. The value field
    // goes over it, and the selector comes last so that neither covers it.
    image.Draw(drawer, {left, 0, left + width - 1, rect.bottom}, state);
    valueButton.Draw(drawer, rect, state);
    const NySize radii{width / 2, rect.Height() / 2};
    DrawSelector(drawer, {left + radii.x, radii.y}, radii, value, state);
}

// The way leads from the lower left over the top to the lower right.
void NyTextureRotary::DrawSelector(
    NyDrawer& drawer, NyPoint center, NySize radii, double value, std::uint8_t state) const
{
    using std::numbers::pi;
    // baseAngle is in radians, measured from straight down, and is left free on both sides. With
    // pi / 4 the angle runs from -pi / 4 at 0 through pi / 2 at 0.5 to 5 pi / 4 at 1. The negated
    // cosine and sine turn these into lower left, top and lower right, as y grows downwards.
    const double angle = baseAngle + 2 * (pi - baseAngle) * WithinRange(value) - pi / 2;
    // The ratio shortens the way from the centre: 1 puts the selector on the edge of the dial, 0.5
    // halfway.
    const NyPoint offset{Zoomed(Zoomed(radii.x, -std::cos(angle)), selectorRatio),
        Zoomed(Zoomed(radii.y, -std::sin(angle)), selectorRatio)};
    const NySize size = selector.GetNormalState().GetFirstImageSize();
    // Half of the picture is taken off so that its middle, not its corner, lies on the point.
    const NyPoint corner = center + offset - NyPoint{size.x / 2, size.y / 2};
    selector.Draw(drawer, RectAt(corner, size), state);
}

void NyTextureScrollBar::Load(const NyXmlItem& item, const NyTextureSource& source)
{
    image = ReadElement(item, "image", source);
    locator = ReadElement(item, "locator", source);
    arrowSize = ReadRequiredInteger(item, "arrowsize");
    // The size comes from the normal state of the locator, so the locator has to be read before.
    locatorSize = locator.GetNormalState().size.y;
}

void NyTextureTabs::Load(const NyXmlItem& item, const NyTextureSource& source)
{
    image = ReadElement(item, "image", source);
    plainItem = ReadElement(item, "item", source);
    selectedItem = ReadElement(item, "selecteditem", source);
    if (item.FindSubItem("focusmark"))
        focusMark = ReadElement(item, "focusmark", source);
}

void NyTextureCheckIcons::Load(const NyXmlItem& item, const NyTextureSource& source)
{
    // These pictures are taken as they are, without the filters and tints that a NyTextureImage
    // applies.
    on = source.pictures.Read(item.GetRequiredAttribute("iconon"));
    off = source.pictures.Read(item.GetRequiredAttribute("iconoff"));
    grayed = source.pictures.Read(item.GetRequiredAttribute("icongrayed"));
    alpha = ReadByte(item, "alpha", alpha);
}

const NyBitmap& NyTextureCheckIcons::Get(NyCheckBoxState check) const
{
    return ChooseMark(check, off, on, grayed);
}

void NyTextureRows::Load(const NyXmlItem& item, const NyTextureSource& source)
{
    selector = ReadElement(item, "selector", source);
    selectedItem = ReadElement(item, "selecteditem", source);
}

void NyTextureTree::Load(const NyXmlItem& item, const NyTextureSource&)
{
    // Nothing is demanded here: an attribute that is missing leaves the value that the field had.
    lineColor = ReadColor(item, "linecolor", lineColor);
    fillColor = ReadColor(item, "fillcolor", fillColor);
    crossOffset = ReadInteger(item, "parentcrossoffset", crossOffset);
}

void NyTextureSplitter::Load(const NyXmlItem& item, const NyTextureSource& source)
{
    vertical = ReadElement(item, "vimage", source);
    horizontal = ReadElement(item, "himage", source);
}

NyTextureSet::NyTextureSet(const NyXmlItem& root, PictureReader& pictures, NyStyleTables& tables)
{
    const NyTextureSource source{pictures, tables.mainColors, tables.zoom};
    // Demands the item, so a definition without one of the parts loaded directly through this
    // cannot make a set.
    const auto load = [&](auto& record, const NyString& name) {
        record.Load(root.GetRequiredSubItem(name), source);
    };
    // A skin may do without dials, and damaged ones do not spoil the rest of it.
    const auto loadDial = [&](NyTextureRotary& dial, const NyString& name, const char* entrance) {
        // The function gives true only once the dial has been read to its end. The knob below sets
        // its sizes on that condition.
        return GuardEntrance(entrance, false, [&] {
            load(dial, name);
            return true;
        });
    };

    load(window, "window");
    load(panel, "panel");
    load(control, "control");
    load(edit, "edit");
    load(menu, "menu");
    load(button, "button");
    load(captionButton, "captionbutton");
    load(checkBox, "checkbox");
    // Without an item of their own, radio buttons take a copy of the check boxes, which therefore
    // have to be loaded before.
    if (root.FindSubItem("radiobutton"))
        load(radioButton, "radiobutton");
    else
        radioButton = checkBox;
    load(tracker, "tracker");
    load(progressBar, "progressbar");
    loadDial(rotator, "rotator", "Load rotator");
    if (loadDial(knob, "knob", "Load knob")) {
        // The picture of the value field sets the size of the knob. At a zoom of 0.5 a picture of
        // 40 by 60 gives 40 by 30, and at 1.5 it gives 60 by 90. This replaces the sizes in the
        // tables, and RaiseSizes leaves knobs alone.
        const NySize picture = knob.valueButton.GetNormalState().GetFirstImageSize();
        // The dial keeps its width, but the text of the value would be cut in a knob that did.
        const NySize size{Zoomed(picture.x, std::max(tables.zoom.x, 1.0)), Zoomed(picture.y, tables.zoom.y)};
        tables.sizes[NyControlType::Knob] = {size, size};
    }
    load(hScrollBar, "hscrollbar");
    load(vScrollBar, "vscrollbar");
    load(tabSet, "tabset");
    load(menuBar, "menubar");
    load(checkIcons, "controlcheckbox");
    load(listRows, "listcontrol");
    // The menu item is read a second time: it holds the rows as well as the frame loaded above.
    load(menuRows, "menu");
    load(tree, "treecontrol");
    load(splitter, "splitter");
    // This comes last because it asks the loaded elements for their natural sizes.
    RaiseSizes(tables);
}

void NyTextureSet::RaiseSizes(NyStyleTables& tables) const
{
    using enum NyControlType;
    // The result of GetBackground is used unchecked, so a type may stand in this list only if it
    // has a background there.
    for (const NyControlType type : {Panel, Control, Edit, Menu, Button, CaptionButton, Tracker, ProgressBar,
             HScrollBar, VScrollBar, TabSet, MenuBar})
        tables.sizes[type].RaiseTo(GetBackground(type)->GetNaturalSize());
    // A tab set or menu bar also has to hold its items, so the plain one raises the size once more
    // where it is larger than the background.
    tables.sizes[TabSet].RaiseTo(tabSet.plainItem.GetNaturalSize());
    tables.sizes[MenuBar].RaiseTo(menuBar.plainItem.GetNaturalSize());
}

// Some types share a record: list boxes and trees look like a control, and switchers like an edit.
// The pointer leads into this set and must not outlive it.
const NyTextureFrame* NyTextureSet::GetFrame(NyControlType type) const
{
    switch (type) {
        using enum NyControlType;
    case Window:
        return &window;
    case Panel:
        return &panel;
    case Control:
    case ListBox:
    case TreeControl:
        return &control;
    case Edit:
    case Switcher:
        return &edit;
    case Menu:
        return &menu;
    default:
        return nullptr;
    }
}

const NyTextureElement* NyTextureSet::GetBackground(NyControlType type) const
{
    switch (type) {
        using enum NyControlType;
    case Button:
        return &button.image;
    case CaptionButton:
        return &captionButton.image;
    case CheckBox:
        return &checkBox.image;
    case Tracker:
        return &tracker.image;
    case Rotator:
        return &rotator.image;
    case Knob:
        return &knob.image;
    case HScrollBar:
        return &hScrollBar.image;
    case VScrollBar:
        return &vScrollBar.image;
    case ProgressBar:
        return &progressBar.image;
    case TabSet:
        return &tabSet.image;
    case MenuBar:
        return &menuBar.image;
    default:
        // Types without a case of their own use the image of their frame. Those without a frame
        // give null, which callers have to expect.
        const NyTextureFrame* frame = GetFrame(type);
        return frame ? &frame->image : nullptr;
    }
}
