/*
 * Turns XML elements into controls and layouts through a table of creators set by UseElements.
 * LoadChildren makes each known child in the parent and lets it read its own element; until a
 * table is set, every name is unknown and skipped.
 */
#include "gui/NyXmlLoader.h"

#include "gui/NyControl.h"
#include "gui/layouts/NyLayout.h"
#include "io/xml/NyXmlItem.h"

namespace {

constinit std::span<const NyXmlElement> knownElements;

void LoadControl(NyControl& control, const NyXmlItem& element, bool addToLayout)
{
    control.LoadFromXml(element);
    NyControl& parent = *control.GetParent();
    // The client control is left out of the layout.
    if (!addToLayout || parent.GetClientControl() == &control)
        return;
    NyLayout& layout = *parent.GetLayouts().Last();
    // Added first, so that the layout already knows the control when it reads the attributes for
    // it.
    layout.Add(control);
    layout.LoadControlAttributes(control, element);
}

} // namespace

void NyXmlLoader::UseElements(std::span<const NyXmlElement> elements)
{
    knownElements = elements;
}

const NyXmlElement* NyXmlLoader::FindCreator(const NyString& name)
{
    const auto found = std::ranges::find_if(knownElements, [&](const NyXmlElement& element) {
        // The span holds one name, so index 0 means a match.
        return FindIdentifier({&element.name, 1}, name) == 0;
    });
    return found == knownElements.end() ? nullptr : &*found;
}

void NyXmlLoader::LoadChildren(NyControl& parent, const NyXmlItem& element, bool addToLayout)
{
    for (const auto& child : element.children) {
        const NyXmlElement* creator = FindCreator(child->name);
        if (!creator)
            continue;
        if (const auto* makeControl = std::get_if<NyXmlElement::MakeControl>(&creator->make)) {
            LoadControl((*makeControl)(parent), *child, addToLayout);
        } else {
            std::get<NyXmlElement::MakeLayout>(creator->make)(parent).LoadFromXml(*child);
            // A layout is no parent: its children are made in the same control and join the layout
            // just added.
            LoadChildren(parent, *child, true);
        }
    }
}
