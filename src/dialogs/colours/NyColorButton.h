#pragma once

#include "controls/buttons/NyButton.h"

// A button that shows a colour, without its alpha.
class NyColorButton : public NyButton {
public:
    NyColorButton(NyControl* parent, const NyString& id, NyValueBinding<NyColor> edited = {});

    using NyButton::GetColor;
    NyColor GetColor() const { return color.Get(); }
    void SetColor(NyColor newColor);
    void BindColor(NyValueBinding<NyColor> edited);

    NySize ComputeContentSize() override { return {ScaleX(32), ScaleY(16)}; }
    void Paint(NyDrawer& drawer) override;
    void LoadFromXml(const NyXmlItem& element) override;
    bool SaveState(NyXmlItem& element) const override;
    void LoadState(const NyXmlItem& element) override;

private:
    void ReadColor(const NyXmlItem& element);

    NyValueBinding<NyColor> color;
};

// A click opens a colour editor. The button follows each change there, and goes back to its colour unless the
// user accepts; NotifyEvent tells of both.
class NyColorSelectButton : public NyColorButton {
public:
    using NyColorButton::NyColorButton;

protected:
    void OnClicked(NyPoint point) override;

private:
    void OnEditorColorChanged(NyColor chosen);
};
