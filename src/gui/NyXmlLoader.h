#pragma once

#include "core/text/NyString.h"

#include <span>
#include <string_view>
#include <variant>

class NyControl;
class NyLayout;
class NyXmlItem;

// An element that an interface may name, and what makes its control or its layout in a parent. That one then
// reads the element by itself, in LoadFromXml.
struct NyXmlElement {
    using MakeControl = NyControl& (*)(NyControl& parent);
    using MakeLayout = NyLayout& (*)(NyControl& parent);

    std::string_view name;
    std::variant<MakeControl, MakeLayout> make;
};

// Builds controls from a description such as
//
//     <panel caption="Export">
//         <bottom><button id="ok" text="OK"/></bottom>
//         <listbox clientlayout="1"/>
//     </panel>
//
// The children of a control's element become its children. Those within the element of a layout also join the
// newest layout of that control: layouts do not nest. CreateValue makes the values of value controls.
namespace NyXmlLoader {

// The floor that knows all controls hands its table down: see RegisterXmlElements. The table must stay.
void UseElements(std::span<const NyXmlElement> elements);
// Null for an unknown name. Names compare without case.
const NyXmlElement* FindCreator(const NyString& name);
// Skips unknown elements with all that is in them. When it throws, the controls made so far stay.
void LoadChildren(NyControl& parent, const NyXmlItem& element, bool addToLayout = false);

} // namespace NyXmlLoader
