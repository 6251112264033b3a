/*
 * Times the scrolling and repainting of lists and trees in a window on a desktop in memory. One
 * template does the measuring and takes the function that fills the window, so every kind of row
 * control goes through the same steps. The selection at half the count is made before the window
 * is shown.
 */
#include "controls/lists/NyListBox.h"
#include "controls/trees/NyTreeControl.h"
#include "dialogs/WindowServices.h"
#include "gui/windows/NyWindow.h"
#include "io/NyModule.h"
#include "platform/window/NyMemoryDisplay.h"
#include "tests/support/SettingsFolder.h"
#include "tests/support/Skin.h"

#include <benchmark/benchmark.h>

// One notch of the wheel with the painting that follows, in the middle of 100 rows and of 100,000.

namespace {

NyContentHandle RowText(int number)
{
    // The remainder keeps the texts alike for both sizes: row 99,999 reads like row 99.
    return NyContentHandle::FromString(FormatText("Row number {0}", number % 100));
}

NyRowControl& List(NyWindow& window, int count)
{
    auto& list = window.Add<NyListBox>();
    for (int i = 0; i < count; ++i)
        list.NewItem(RowText(i));
    list.SelectItem(count / 2);
    return list;
}

NyRowControl& ListOfOwnHeights(NyWindow& window, int count)
{
    NyRowControl& list = List(window, count);
    list.SetItemHeight(0);
    return list;
}

NyRowControl& Tree(NyWindow& window, int count)
{
    auto& tree = window.Add<NyTreeControl>();
    NyTreeControlItem& root = tree.CreateDefaultRoot();
    // Every tenth row goes under the root and the next nine under that row, so 100 rows make 10
    // branches of 9. Row 0 creates the first branch, so Last() has one to find.
    for (int i = 0; i < count; ++i)
        (i % 10 == 0 ? root : *root.GetChildren().Last()).NewChild(RowText(i));
    tree.SetSelected(tree.GetItemAtIndex(count / 2));
    return tree;
}

template <auto make>
void ScrollAndPaint(benchmark::State& state)
{
    const SettingsFolder home;
    const NyModuleHold module;
    NyMemoryDesktop desktop([] { NyEventProcessor::Global().ProcessEvents(); });
    const NyWindows windows(desktop, MakeWindowServices([] { return MakeSkin(); }));
    NyWindow window(nullptr, "Rows", "Rows");
    NyRowControl& rows = make(window, static_cast<int>(state.range(0)));
    rows.geometry.minClientSize = {300, 400};
    window.SetClientControl(&rows);
    window.ShowWindow();
    desktop.Settle();

    std::int64_t scrolls = 0;
    rows.OnScroll.Connect(&rows, [&] { ++scrolls; });
    const NyPoint inside = rows.GetScreenOrigin() + NyPoint{50, 50};
    desktop.Server().MovePointer({inside.x, inside.y});
    int notches = 1;
    for (auto _ : state) {
        // The sign flips each time, -1, then 1, then -1, so the rows go back and forth and never
        // drift to an end, where a notch would move nothing.
        desktop.Server().TurnWheel(notches = -notches);
        desktop.Settle();
    }
    // Exactly one scroll is expected for each round, otherwise the time would not be that of a
    // scroll with its painting.
    if (scrolls != state.iterations())
        state.SkipWithError("The rows did not scroll.");
}

BENCHMARK(ScrollAndPaint<List>)->Arg(100)->Arg(100'000);
BENCHMARK(ScrollAndPaint<ListOfOwnHeights>)->Arg(100)->Arg(100'000);
BENCHMARK(ScrollAndPaint<Tree>)->Arg(100)->Arg(100'000);

} // namespace
