#pragma once

#include "values/NyValue.h"

#include <memory>

// Makes the value that an element of a user interface describes, such as
//
//     <value type="frequency" id="cutoff" max="500" value="100"/>
//
// Null when there is no such type.
std::unique_ptr<NyValue> CreateValue(const NyXmlItem& definition);
