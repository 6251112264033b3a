#pragma once

#include "gui/NyControl.h"

class NyButton;
class NyScrollBar;

// A scroll bar for a view that can be zoomed: it keeps a page within a range of real numbers, and has buttons
// that change the size of the page. NotifyEvent tells of each change that the user makes, and of those made
// with `notify`.
class NyZoomer : public NyControl {
public:
    enum Buttons : int {
        NoButtons = 0,
        ZoomInButton = 1,
        ZoomOutButton = 2,
        ZoomDefaultButton = 4,
        AllButtons = 7
    };

    // It starts with the whole range in view.
    NyZoomer(NyControl* parent, const NyString& id, NyAxis orientation, double rangeMinimum,
        double rangeMaximum, double smallestPage, int buttons = AllButtons);
    // Without its bar and buttons, which LoadFromXml makes.
    explicit NyZoomer(NyControl* parent, const NyString& id = {});
    void LoadFromXml(const NyXmlItem& element) override;

    void SetValues(
        double newMinimum, double newMaximum, double newPosition, double newPage, bool notify = false);
    void SetPosition(double newPosition, bool notify = false);
    void SetPage(double newPage, bool notify = false);
    void SetMinimalPage(double smallestPage, bool notify = false);
    double GetMinimum() const { return minimum; }
    double GetMaximum() const { return maximum; }
    double GetPosition() const { return position; }
    double GetPage() const { return page; }
    NyScrollBar& GetScrollBar() const { return *bar; }

    // The middle of the page stays where it is on the screen, or the given place of the range.
    void ZoomIn(bool notify = false) { ZoomInAt(position + page / 2, notify); }
    void ZoomOut(bool notify = false) { ZoomOutAt(position + page / 2, notify); }
    void ZoomInAt(double place, bool notify = false) { ScaleAt(place, zoomFactor, notify); }
    void ZoomOutAt(double place, bool notify = false) { ScaleAt(place, 1 / zoomFactor, notify); }
    void ZoomDefault(bool notify = false) { SetValues(minimum, maximum, minimum, maximum - minimum, notify); }
    // The share of the range that is in view.
    void SetZoomRatio(double ratio, bool notify = false);

    // Keeps the page within its limits, and shows it in the bar, the buttons and the outputs.
    void UpdateScrollBar(bool notify = false);

    void GetHelpText(NyXmlItem& description) const override;
    bool HasBuiltInHelp() const override { return true; }
    bool SaveState(NyXmlItem& element) const override;
    void LoadState(const NyXmlItem& element) override;

    double zoomFactor = 0.8;
    double stepFraction = 0.15; // of the page, for an arrow or a notch of the wheel
    // Variables of the owner that follow both ends of the page.
    double* viewStartOutput = nullptr;
    double* viewEndOutput = nullptr;
    NyWatched<> view; // is repainted with each notice

private:
    void CreateParts(NyAxis orientation, int buttons);
    NyButton& AddButton(const NyString& id, NyStdIcon icon, void (NyZoomer::*zoom)(bool));
    void ScaleAt(double place, double factor, bool notify);
    void KeepPageInRange();
    void OnScrollBar();

    NyScrollBar* bar = nullptr;
    NyButton* zoomInButton = nullptr;
    NyButton* zoomOutButton = nullptr;
    NyButton* zoomDefaultButton = nullptr;
    double minimum = 0;
    double maximum = 1;
    double minimalPage = 0.1;
    double position = 0;
    double page = 1;
};
