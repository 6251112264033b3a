#pragma once

#include "core/containers/NyList.h"

#include <algorithm>
#include <type_traits>

// Removes the first element that equals the value, if there is one.
template <class T>
void RemoveFromList(NyList<T>& list, const std::type_identity_t<T>& value)
{
    const auto found = std::ranges::find(list, value);
    if (found != list.end())
        list.RemoveAt(static_cast<int>(found - list.begin()));
}
