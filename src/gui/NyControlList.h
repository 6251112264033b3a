#pragma once

#include "core/containers/NyList.h"

class NyControl;

// Some controls that belong together. It owns none of them.
class NyControlList : public NyList<NyControl*> {
public:
    void ActualiseAll() const;
};
