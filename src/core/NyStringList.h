#pragma once

#include "core/NyNamedList.h"

class NyStringList : public NyNamedList<NyString> {
public:
    using NyNamedList<NyString>::NyNamedList;

    NyString Join(const NyString& separator) const;
};
