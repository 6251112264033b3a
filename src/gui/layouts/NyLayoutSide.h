#pragma once

#include "gui/layouts/NyLayoutSideBase.h"

// Stacks its controls in a strip along one edge, which is as thick as the thickest of them.
class NyLayoutSide : public NyLayoutSideBase {
public:
    enum class Side { Left, Top, Right, Bottom };

    explicit NyLayoutSide(Side side);

    void ComputeMinimal(NyControl& owner, NyLayoutExtents& extents) override;
    NyRect Arrange(const NyRect& rect) override;
    NyFill GetFillFlags() const override;

protected:
    void Measure(NyLayoutExtents& extents, Sizes sizes) override;

private:
    void FitLonePlasticControl(int length);

    const bool isLeading; // left or top
};

// The same with its edge in its type, so that AddLayout needs no argument.
template <NyLayoutSide::Side side>
class NyLayoutAt : public NyLayoutSide {
public:
    NyLayoutAt()
        : NyLayoutSide(side)
    {
    }
};
using NyLayoutLeft = NyLayoutAt<NyLayoutSide::Side::Left>;
using NyLayoutTop = NyLayoutAt<NyLayoutSide::Side::Top>;
using NyLayoutRight = NyLayoutAt<NyLayoutSide::Side::Right>;
using NyLayoutBottom = NyLayoutAt<NyLayoutSide::Side::Bottom>;
