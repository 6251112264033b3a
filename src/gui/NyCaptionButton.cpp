/*
 * Keeps the switched state of a caption button as 1 or 0 in an XML attribute.
 */
#include "gui/NyCaptionButton.h"

#include "io/xml/NyXmlItem.h"

NyCaptionButton::NyCaptionButton(
    const NyString& ownName, const NyContentHandle& shown, bool isSwitchable, NyValueBinding<bool> binding)
    : name(ownName)
    , content(shown)
    , switched(std::move(binding))
    , switchable(isSwitchable)
{
}

void NyCaptionButton::SaveState(NyXmlItem& element) const
{
    if (savesState)
        element.SetAttribute(name, switched.Get() ? 1 : 0);
}

void NyCaptionButton::LoadState(const NyXmlItem& element)
{
    // Without the attribute the switch keeps its present value; a nonzero number turns it on.
    if (savesState && element.HasAttribute(name))
        switched.Set(NyStringUtils::TextToInt64(element.GetAttribute()) != 0);
}
