#pragma once

#include "io/xml/NyAttributeReader.h"
#include "io/xml/NyXmlItem.h"

// Where a page stands in its range, as the saved state of a scroll bar or a zoomer has it.
template <class Number>
void SaveScrollState(NyXmlItem& element, Number minimum, Number maximum, Number position, Number page)
{
    element.SetAttribute("mmin", minimum);
    element.SetAttribute("mmax", maximum);
    element.SetAttribute("pos", position);
    element.SetAttribute("pagesize", page);
}

// What is missing stays as it is.
template <class Number>
void LoadScrollState(
    const NyXmlItem& element, Number& minimum, Number& maximum, Number& position, Number& page)
{
    const NyAttributeReader attributes(element);
    attributes.Read("mmin", minimum);
    attributes.Read("mmax", maximum);
    attributes.Read("pos", position);
    attributes.Read("pagesize", page);
}
