#pragma once

#include "controls/containers/NyStatic.h"

// A label for what the user has named: it asks for no width, so that a long name is cut off and moves nothing.
class NyCutLabel final : public NyStatic {
public:
    NyCutLabel(NyControl* parent, const NyString& id)
        : NyStatic(parent, id, NyContentHandle::FromString({}))
    {
    }

    NySize ComputeContentSize() override { return {0, NyStatic::ComputeContentSize().y}; }
};
