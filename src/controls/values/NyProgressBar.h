#pragma once

#include "gui/NyControl.h"

// Shows how far a long operation has got, as a bar and in percent.
class NyProgressBar : public NyControl {
public:
    NyProgressBar(NyControl* parent, const NyString& id, double lowest = 0, double highest = 100);

    double GetPosition() const { return position; }
    void SetPosition(double newPosition);
    // From 0 at the minimum to 1 at the maximum. 1 when they are the same.
    double ToRelative(double anyPosition) const;
    double GetRelativePosition() const { return ToRelative(position); }

    NyFill GetFillFlags() const override { return {true, false}; }
    void Paint(NyDrawer& drawer) override;
    void GetHelpText(NyXmlItem& description) const override;
    bool HasBuiltInHelp() const override { return true; }
    void LoadFromXml(const NyXmlItem& element) override;

    double minimum;
    double maximum;

private:
    double GetPercentage() const;

    double position;
};
