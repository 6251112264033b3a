/*
 * A named list of texts that can also be joined into one.
 */
#pragma once

#include "core/containers/NyNamedList.h"

class NyStringList : public NyNamedList<NyString> {
public:
    using NyNamedList<NyString>::NyNamedList;

    void Delete(int index) { RemoveAt(index); }
    NyString Join(const NyString& separator) const;
};
