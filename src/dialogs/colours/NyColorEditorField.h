#pragma once

#include "bitmaps/NyBitmap.h"
#include "gui/NyControl.h"

// The pictures of a colour editor: a slider for one of hue, saturation and value, beside a square for the two
// others. Each pixel is one step, whatever the zoom. A drag posts NotifyEvent.
class NyColorEditorField : public NyControl {
public:
    enum class Mode { Hue, Saturation, Value }; // what the slider shows

    NyColorEditorField(NyControl* parent, const NyString& id);

    NyHSV GetHSV() const { return selection; }
    void SetHSV(NyHSV hsv);
    using NyControl::GetColor;
    NyColor GetColor() const; // opaque
    // A grey keeps the hue, and black the saturation too.
    void SetColor(NyColor color);
    Mode GetMode() const { return mode; }
    void SetMode(Mode newMode);

    NySize ComputeContentSize() override;
    void Paint(NyDrawer& drawer) override;

protected:
    bool OnButtonDown(const NySystemEvent& event) override;
    bool OnPointerMove(const NySystemEvent& event) override;

private:
    void FollowPointer(NyPoint point);
    void RenderFieldBitmap();
    void RenderSliderBitmap();

    NyHSV selection{0, 128, 128};
    Mode mode = Mode::Hue;

    NyBitmap fieldBitmap;
    NyBitmap sliderBitmap;
    std::optional<std::uint8_t> renderedLevel; // the slider's, for which the square was rendered
};
