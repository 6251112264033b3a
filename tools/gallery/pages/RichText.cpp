/*
 * Shows what a content handle can display: marked-up text on one page, an icon beside a text on
 * the other. The first page formats one long string, turns it into content and gives it to a
 * single control that fills the window. The second builds a grid that crosses image placements
 * with alignments. Both fill the window they are given and leave nothing that has to be kept.
 */
#include "controls/containers/NyStatic.h"
#include "richtext/NySTML.h"
#include "tools/gallery/GalleryPage.h"

namespace {

// Passes through FormatText, so the {0} in it is a placeholder and any further braces would be
// read in the same way. The tag set for headings is defined at the start, before its first use.
constexpr char Markup[] =
    "<tagset name=heading><center><l2></tagset><heading>Rich text</heading>"
    "<justify>Text is <b>bold</b>, <i>italic</i>, <s>small</s> or <l1>large</l1>; <cred>red</cred>, "
    "<cgreen>green</cgreen>, <cblue>blue</cblue>, <clight>light</clight>, <cdark>dark</cdark>, "
    "<alpha value=110>faint</alpha> or <ci>highlighted</ci>. Its lines are justified, and an image such as "
    "<img icon=ok> stands in them like a letter. {0}</justify>"
    "<right>To the right</right><left invert=1>Inverted</left><p fillalpha=30>Tinted</p>"
    "<p fill=305080>Filled</p><hline/>"
    "<li size=1>A list</li><li>whose items wrap beside their bullets when they are longer than a line is "
    "wide<li size=3>and may be nested</li></li><hline width=50% align=center size=2 color=red/>"
    "<tr border=1 borderalpha=60 padding=2 cellspaces=4>"
    "<td autosize=1 valign=center><img bitmap=notice></td>"
    "<td width=30% valign=center fillalpha=20>30%, in the middle</td>"
    "<td valign=bottom border=1>The rest, at the bottom</td></tr>"
    "<tr><td width=60>Indicator</td><td><indicator width=100% height=16 min=-1 value=0.6 "
    "color=40a0e0></td></tr>"
    "<tr><td width=60>Rectangle</td><td><rectangle width=40 height=16 color=e0a040 "
    "bordercolor=ffffff></td></tr>";

const GalleryPage richText("Rich text", [](GalleryWindow& window) {
    // Only the inserted text is escaped. Without that, the part in angle brackets would be taken
    // for a tag, and if the whole string were escaped, the real tags would appear as text.
    const NyString markup = FormatText(Markup, EscapeSTML("Names like <Kick & Snare> are escaped."));
    auto& text = window.Add<NyStatic>("", NyContentHandle::FromSTMLText(markup), true);
    text.sizing.plastic = true;
    window.SetClientControl(&text);
    window.geometry.minClientSize = {420, 320};
});

const GalleryPage contents("Contents", [](GalleryWindow& window) {
    using enum NyAlignment;
    // Four columns for the four placements; the two alignments make the two rows.
    auto& grid = window.AddLayout<NyLayoutGrid>(4);
    // Takes the handle by value, because it sets the alignment in it before the control is made.
    const auto add = [&](NyContentHandle content, NyAlignment alignment) {
        content.Edit().alignment = alignment;
        auto& cell = window.Add<NyStatic>("", content, true);
        cell.SetControlType(NyControlType::Panel);
        // Larger than icon and text need, since an alignment can be seen only where there is room
        // to spare.
        cell.geometry.minClientSize = {110, 70};
        grid.Add(cell);
    };
    // The outer loop has to be the alignment: the first four cells are centred, the next four
    // stand at the bottom right. Swapped loops would scatter the placements over the columns.
    for (const NyAlignment alignment : {Center, NyAlignment::Right | Bottom}) {
        for (const auto placement : {NyImagePlacement::Left, NyImagePlacement::Right, NyImagePlacement::Above,
                 NyImagePlacement::Below})
            add(NyContentHandle::FromStringAndStdIcon("Save", NyStdIcon::Save, placement), alignment);
    }
});

} // namespace
