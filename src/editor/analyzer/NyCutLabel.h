#pragma once

#include "controls/containers/NyStatic.h"

// A label for what the user has named. It asks for the width of a usual name, so that a long one moves
// nothing, and ends that with an ellipsis.
class NyCutLabel final : public NyStatic {
public:
    NyCutLabel(NyControl* parent, const NyString& id, const NyString& usualText = {});

    NySize ComputeContentSize() override;
    void Paint(NyDrawer& drawer) override;

private:
    const NyString usual;
};
