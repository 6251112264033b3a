/*
 * Builds a whole page from an XML description instead of calls. The text is read through a memory
 * stream into an item tree, from which the window then creates its controls and layouts. The
 * description covers side layouts, grids with spans, corners, borders and stacks.
 */
#include "graphs/XmlElements.h"
#include "io/streams/NyMemoryStream.h"
#include "io/xml/NyXmlItem.h"
#include "tools/gallery/GalleryPage.h"

namespace {

// The outer grid has two columns for four panels, so they form two rows. In the inner grid of
// three columns, the last row lists only two cells, because "Two rows" above reaches down into the
// third.
constexpr std::string_view Description = R"(<window><grid columns="2" verticalfill="1">
    <panel caption="Sides">
        <top><button text="Top"/><button text="twice as wide" layoutratiox="200"/></top>
        <left><button text="Left" layoutratioy="0" space="12"/><button text="after a space"/></left>
        <right><button icon="right"/></right>
        <bottom><button text="Bottom" layoutratiox="0"/></bottom>
        <listbox clientlayout="1" minclientsizey="60"/>
    </panel>
    <panel caption="Grid"><grid columns="3" verticalfill="1">
        <static text="Label"/><button text="Two columns" hspan="2"/>
        <static text="Longer label"/><button text="One"/><button text="Two rows" vspan="2"/>
        <static text="Last"/><button text="One"/>
    </grid></panel>
    <panel caption="Corner">
        <corner>
            <button target="corner0" icon="plus"/><button target="corner3" icon="minus"/>
            <button target="top" text="Top"/><button target="left" text="Left"/>
            <scrollbar target="right"/><button target="bottom" text="Bottom"/>
        </corner>
        <panel clientlayout="1" minclientsizey="40"/>
    </panel>
    <panel caption="Border and stacks">
        <occupyborder x1="20" y1="4" x2="20" y2="4"/>
        <vertical>
            <container><horizontal><button text="A"/><button text="B"/><button text="C"/></horizontal></container>
            <container><overlay><button text="Hidden" visible="0"/><button text="Shown"/></overlay></container>
            <knob><value type="frequency" value="440"/></knob>
        </vertical>
    </panel>
</grid></window>)";

const GalleryPage layouts("Layouts", [](GalleryWindow& window) {
    // Has to come before LoadFromXml, so that the element names used in the description are known
    // by then.
    RegisterXmlElements();
    NyMemoryStream stream;
    // The size is passed along, so the text is not searched for its end. It is a constant with
    // static storage and outlives the stream.
    stream.AttachConstant(Description.data(), Description.size());
    NyXmlItem description;
    description.Load(stream);
    window.LoadFromXml(description);
});

} // namespace
