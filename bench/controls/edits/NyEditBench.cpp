/*
 * Times a multi-line edit from a pressed key to the finished painting, on a desktop in memory. The
 * text, the cursor and the first painting are settled before the loop. Each round adds one
 * character and deletes it again, so the text is equally long in all rounds.
 */
#include "controls/edits/NyEdit.h"
#include "gui/windows/NyWindow.h"
#include "gui/windows/NyWindows.h"
#include "io/NyModule.h"
#include "platform/window/NyMemoryDisplay.h"
#include "tests/support/Skin.h"

#include <benchmark/benchmark.h>

namespace {

// A character and a Backspace in the middle of the text, each from the key to the pixels.
void Typing(benchmark::State& state)
{
    const NyModuleHold module;
    NyMemoryDesktop desktop;
    NyWindows windows(desktop, {.makeStyle = [] { return MakeSkin(); }});
    NyWindow window(nullptr, {}, "Edit");

    NyString text;
    // A word and its separator take 5 characters, so 100,000 characters are 20,000 words. With
    // 100,000 words per paragraph no line break is reached, and the text is one single paragraph.
    for (int word = 1; text.Length() < state.range(0); ++word)
        text.Append("word").Append(word % state.range(1) == 0 ? u'\n' : u' ');
    auto& edit = window.Add<NyMultiLineEdit>("", text);
    edit.geometry.minClientSize = {600, 400};
    window.SetClientControl(&edit);
    window.ShowWindow();
    edit.SetCursorPos(text.Length() / 2);
    edit.EnsureCursorVisible();
    desktop.Settle();

    const auto hit = [&](int key) {
        desktop.Server().HitKey(key);
        desktop.Settle();
        return edit.GetText().Length();
    };
    for (auto _ : state) {
        const int longer = hit('X');
        if (hit(NyKey::Backspace) != longer - 1)
            state.SkipWithError("The keys did not reach the edit.");
    }
}

} // namespace

BENCHMARK(Typing)
    ->ArgNames({"characters", "wordsPerParagraph"})
    ->Args({4'000, 100})
    ->Args({100'000, 100})
    ->Args({100'000, 100'000})
    ->Unit(benchmark::kMicrosecond);
