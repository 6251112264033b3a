#pragma once

#include "graphs/signal/NySignalGeneratorBinding.h"
#include "gui/NyControl.h"
#include "values/NyValueBinding.h"

// Shows one period of a generator's output. With a phase, the user shifts that by dragging sideways.
class NySignalGeneratorViewer final : public NyControl {
public:
    NySignalGeneratorViewer(NyControl* parent, const NyString& id, NySignalGeneratorBinding shown = {});

    NyEvent<NyOnNotifyParams> PhaseChangedEvent; // follows NotifyEvent

    NySize ComputeContentSize() override { return {1, ScaleY(92)}; }
    NyFill GetFillFlags() const override { return {true, true}; }
    NyStdCursor GetCursorAt(NyPoint local) override;
    void Paint(NyDrawer& drawer) override;

    std::optional<NyValueBinding<double>> phase; // from -1 to 1

private:
    bool OnButtonDown(const NySystemEvent& event) override;
    bool OnButtonUp(const NySystemEvent& event) override;
    bool OnDoubleClick(const NySystemEvent& event) override;
    bool OnPointerMove(const NySystemEvent& event) override;
    bool OnWheel(const NySystemEvent& event) override;
    void OnCaptureLost() override { anchor.reset(); }

    void SetPhase(double value);

    NySignalGeneratorBinding generator;
    std::optional<NyPoint> anchor; // local; where a drag holds the pointer
};
