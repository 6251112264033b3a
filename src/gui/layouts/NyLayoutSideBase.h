#pragma once

#include "gui/layouts/NyLayout.h"

// Stacks its visible controls along an axis. Those with a layout ratio share what the others leave.
class NyLayoutSideBase : public NyLayout {
public:
    void Add(NyControl& control) override { Add(control, 0); }
    // The space follows the control, on top of the spacing.
    void Add(NyControl& control, int spaceAfter);
    void SetSpaceAfter(NyControl& control, int space);
    void Remove(NyControl& control) override;
    void LoadControlAttributes(NyControl& control, const NyXmlItem& item) override;

protected:
    // What the controls need along the stack.
    struct Sum {
        int fixed = 0;          // with all spacing
        int plasticStretch = 0; // of plastic controls that have a ratio
        std::int64_t ratios = 0;
    };

    explicit NyLayoutSideBase(NyAxis stackAxis)
        : axis(stackAxis)
    {
    }
    // That of the thickest control. Nothing when none is visible.
    std::optional<int> GetThickness(Sizes sizes) const;
    // Gives plastic controls their length for that thickness.
    Sum SumLengths(int thickness, Sizes sizes);
    // The length at which each control with a ratio gets what it needs.
    int GetStackLength(int fixed, std::int64_t ratios, Sizes sizes) const;
    void Place(const NyRect& rect, Sum sum);

    const NyAxis axis;

private:
    template <class Visit>
    void ForEachVisible(Visit visit) const;
    bool Stretches(const NyControl& control) const;

    NyList<int> spacesAfter; // one for each control
};
