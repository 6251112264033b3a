/*
 * Sets up a row item, fills it from XML and converts the check numbers found there.
 */
#include "controls/lists/NyRowItem.h"

#include "io/xml/NyAttributeReader.h"

NyRowItem::NyRowItem()
{
    content.Edit().textFlags = NyContentHandle::OneLine;
    content.Edit().alignment = NyAlignment::Left;
}

void NyRowItem::LoadFromXml(const NyXmlItem& element)
{
    content.LoadFromXml(element);
    const NyAttributeReader attributes(element);
    // SetCheck is virtual, so an item that keeps its check elsewhere receives it too.
    if (const auto number = attributes.GetInteger("check"))
        SetCheck(CheckFromNumber(*number));
    attributes.Read("hascheckbox", hasCheckBox);
    attributes.Read("enabled", enabled);
}

NyCheckBoxState NyRowItem::GetToggledCheck() const
{
    return GetCheck() == NyCheckBoxState::Off ? NyCheckBoxState::On : NyCheckBoxState::Off;
}

NyCheckBoxState NyRowItem::CheckFromNumber(std::int64_t number)
{
    using enum NyCheckBoxState;
    constexpr NyCheckBoxState ByTwoLowBits[] = {Off, On, Grayed, On};
    // Only the two low bits count: 2 gives Grayed, 4 gives Off, 7 gives On.
    return ByTwoLowBits[number & 3];
}
