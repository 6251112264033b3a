#pragma once

#include "gui/NyControl.h"
#include "values/NyValueBinding.h"

// A circle with a pointer, with which the user sets a direction. Its vector has the length 1, or none.
class NyVector2DEditor : public NyControl {
public:
    using Vector = NyVector2DT<double>;

    NyVector2DEditor(NyControl* parent, const NyString& id, NyValueBinding<Vector> edited = {});

    Vector GetValue() const { return value.Get(); }
    // Both bring the vector to the length 1.
    void SetValue(Vector direction);
    void BindValue(NyValueBinding<Vector> edited);
    // As the user does.
    void SetFromPoint(NyPoint point);

    NySize ComputeContentSize() override { return {ScaleX(64), ScaleY(64)}; }
    void Paint(NyDrawer& drawer) override;
    void GetHelpText(NyXmlItem& description) const override;
    bool HasBuiltInHelp() const override { return true; }
    void LoadFromXml(const NyXmlItem& element) override;
    bool SaveState(NyXmlItem& element) const override;
    void LoadState(const NyXmlItem& element) override;

    bool yUp = false; // else y grows downward, as on the screen

protected:
    bool OnButtonDown(const NySystemEvent& event) override;
    bool OnPointerMove(const NySystemEvent& event) override;

private:
    NyPoint GetCenter() const { return CenterOf(geometry.contentRect); }

    NyValueBinding<Vector> value;
};
