#pragma once

#include "controls/containers/NyStatic.h"

// A label on a ground that changes its colour from the top to the bottom. A left press posts NotifyEvent.
class NyPanelGradient : public NyStatic {
public:
    // A colour of the style, made brighter or darker.
    struct Tone {
        NyStdColor color;
        float brightness = 1;
    };

    NyPanelGradient(NyControl* parent, const NyString& id, const NyContentHandle& shown = {});

    void Paint(NyDrawer& drawer) override;
    NyStdCursor GetCursorAt(NyPoint local) override;

    Tone topTone{NyStdColor::Light};
    Tone bottomTone{NyStdColor::Dark};
    std::optional<NyColor> ownTopColor; // in place of the tones
    std::optional<NyColor> ownBottomColor;
    std::optional<Tone> leftEdge, topEdge, rightEdge, bottomEdge; // lines of one pixel

protected:
    virtual void OnClicked() { PostNotify(); }
    bool OnButtonDown(const NySystemEvent& event) override;
    // For a dark ground, whatever the style.
    void ShowWhiteOn(NyColor top, NyColor bottom);
};

// White on a ground from dark grey to black.
class NyPanelGradientBlack : public NyPanelGradient {
public:
    NyPanelGradientBlack(
        NyControl* parent, const NyString& id, const NyContentHandle& shown = {}, bool withBorders = false);
};

// White on a dark red ground.
class NyPanelGradientRed : public NyPanelGradient {
public:
    NyPanelGradientRed(NyControl* parent, const NyString& id, const NyContentHandle& shown = {});
};
