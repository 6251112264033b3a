#pragma once

#include "gui/NyControl.h"
#include "gui/content/NyContentHandle.h"
#include "values/NyValueBinding.h"

#include <array>

class NyProgressBar;
class NyStatic;

// Shows how far long work on the GUI thread has come. The work shows it with ShowModeless and then keeps
// calling it: each call lets waiting input and painting happen, and throws once the user has cancelled or the
// editor goes.
//
// Level 0 is the whole work. A full run of a deeper level counts as one unit of the level above.
class NyProgressWindow : public NyControl {
public:
    static constexpr int MaxLevels = 4;

    // All levels have the same range.
    NyProgressWindow(const NyContentHandle& information, NyControl* owner, double rangeMinimum,
        double rangeMaximum, double initialValue, bool showCancel = true, int levelCount = 1,
        const NyString& title = {});

    void SetProgress(double value, int level = 0);
    void AddProgress(double amount, int level = 0);
    void SetInfoText(const NyContentHandle& information, int level = 0);
    void CheckCancelled() const;
    void SetLevelCount(int count);

    NyFill GetFillFlags() const override { return {}; } // it cannot be resized

    NyValueBinding<bool> cancelled;
    NyString customStatistics; // is shown beside the times

protected:
    void OnTimer() override { UpdateStatistics(); }

private:
    struct Level {
        NyStatic* information = nullptr;
        NyProgressBar* bar = nullptr;
        double value = 0;
    };

    void AddStatistics();
    void AddLevels();
    Level& GetLevel(int level);
    void UpdateBars();
    void UpdateStatistics();
    void Refresh();
    void OnCancelClicked();

    const double minimum;
    const double maximum;
    std::array<Level, MaxLevels> levels;
    int shownLevels = 1;
    NyStatic* statisticsLine = nullptr;
    NyStatic* customStatisticsLine = nullptr;
    std::int64_t startTime; // in milliseconds
    std::int64_t lastRefresh = 0;
};
