#pragma once

#include "gui/layouts/NyLayoutSideBase.h"

// Stacks its controls in all the room that there is, and leaves none.
class NyLayoutClient : public NyLayoutSideBase {
public:
    explicit NyLayoutClient(NyAxis stackAxis)
        : NyLayoutSideBase(stackAxis)
    {
    }

    NyRect Arrange(const NyRect& rect) override;
    NyFill GetFillFlags() const override;
    void Measure(NyLayoutExtents& extents, Sizes sizes) override;
};

// The same with its axis in its type, so that AddLayout needs no argument.
template <NyAxis stackAxis>
class NyLayoutAlong : public NyLayoutClient {
public:
    NyLayoutAlong()
        : NyLayoutClient(stackAxis)
    {
    }
};
using NyLayoutHorizontal = NyLayoutAlong<NyAxis::Horizontal>;
using NyLayoutVertical = NyLayoutAlong<NyAxis::Vertical>;
