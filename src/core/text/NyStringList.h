#pragma once

#include "core/containers/NyNamedList.h"

class NyStringList : public NyNamedList<NyString> {
public:
    using NyNamedList<NyString>::NyNamedList;

    NyString Join(const NyString& separator) const;
};
