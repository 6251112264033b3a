#pragma once

#include "gui/NyControl.h"

// Moves a page through a range of whole numbers. The bar keeps the numbers; the style draws it and knows how
// long its arrows are. NotifyEvent tells of each move that the user makes, and of those made with `notify`.
class NyScrollBar : public NyControl {
public:
    // Both ends belong to the range.
    explicit NyScrollBar(NyControl* parent, const NyString& id = {}, NyAxis orientation = NyAxis::Vertical,
        int rangeMinimum = 0, int rangeMaximum = 100, int startPosition = 0, int pageSize = 10,
        int stepSize = 1);
    void LoadFromXml(const NyXmlItem& element) override;

    void SetOrientation(NyAxis orientation);
    bool IsHorizontal() const { return GetControlType() == NyControlType::HScrollBar; }

    // Keeps the page within the range, and enables the bar only when there is more than one page.
    void SetValues(int newMinimum, int newMaximum, int newPosition, int newPage, bool notify = false);
    void SetPosition(std::int64_t newPosition, bool notify = false);
    void SetStep(int newStep) { step = newStep; }
    void Disable(bool notify = false);
    int GetMinimum() const { return minimum; }
    int GetMaximum() const { return maximum; }
    int GetPosition() const { return position; }
    int GetPage() const { return page; }

    void StepBackward(bool notify = false) { MoveBy(-std::int64_t{step}, notify); }
    void StepForward(bool notify = false) { MoveBy(step, notify); }
    void PageBackward(bool notify = false) { MoveBy(-std::int64_t{page}, notify); }
    void PageForward(bool notify = false) { MoveBy(page, notify); }
    void MoveToStart(bool notify = false) { SetPosition(minimum, notify); }
    void MoveToEnd(bool notify = false) { SetPosition(maximum, notify); }
    // Also for an owner, with the wheel events that it gets itself.
    bool OnWheel(const NySystemEvent& event) override;

    // For the style. Lengths and places are pixels along the bar.
    struct Thumb {
        int start = 0;
        int end = 0;
    };
    Thumb ComputeThumb(int arrowLength, int minimalLength);
    void HandleMouse(int arrowLength, const NySystemEvent& event);
    NyStdCursor GetPartCursor(int arrowLength, NyPoint local) const;

    NyStdCursor GetCursorAt(NyPoint local) override;
    bool SaveState(NyXmlItem& element) const override;
    void LoadState(const NyXmlItem& element) override;

protected:
    bool OnButtonDown(const NySystemEvent& event) override;
    bool OnButtonUp(const NySystemEvent& event) override;
    bool OnPointerMove(const NySystemEvent& event) override;
    void OnCaptureLost() override { grab.reset(); }
    bool OnKeyDown(const NySystemEvent& event) override;
    bool OnKeyUp(const NySystemEvent& event) override;

private:
    enum class Part { FirstArrow, TrackBefore, Thumb, TrackBehind, SecondArrow };
    // Where the pointer has taken the thumb, and the position at that moment.
    struct Grab {
        int place;
        int position;
    };

    void MoveBy(std::int64_t distance, bool notify) { SetPosition(position + distance, notify); }
    int ClampPosition(std::int64_t wanted) const;
    std::int64_t CountPositions() const { return std::int64_t{maximum} - minimum + 1; }
    int Along(NyPoint point) const { return IsHorizontal() ? point.x : point.y; }
    Part FindPart(int arrowLength, int place) const;
    void Press(int arrowLength, int place);
    void DragThumb(int arrowLength, int place);
    bool PassToStyle(const NySystemEvent& event);

    int minimum;
    int maximum;
    int position;
    int page;
    int step;
    Thumb thumb; // as it was last drawn
    std::optional<Grab> grab;
};
