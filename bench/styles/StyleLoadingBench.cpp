#include "tests/support/Skin.h"

#include <benchmark/benchmark.h>

#include <vector>

// Loading the skin, beside the least that it takes: reading its file, decoding its pictures, opening its
// fonts.
namespace {

void DecodeMembers(benchmark::State& state)
{
    const NyString path = CombinePath(FromSystemPath(SKIN_FOLDER), "Silver (standard sliders).nyrf");
    for (auto _ : state) {
        NyResourcePack pack;
        pack.LoadFromFile(path);
        std::vector<NyBitmap> pictures;
        std::vector<NyFont> fonts;
        for (const auto& entry : pack.directory.GetRequiredSubItem("resources").children) {
            const NyString id = entry->GetRequiredAttribute("id");
            NyMemoryStream member = pack.Find(id).Open();
            if (id == "regular" || id == "medium" || id == "italic")
                fonts.emplace_back().LoadMemory(member.GetSharedBuffer());
            else
                pictures.emplace_back().LoadTGA(member);
        }
    }
}

void FirstLoad(benchmark::State& state)
{
    for (auto _ : state)
        MakeSkin()->Load(nullptr);
}

// One step of a drag in the colour editor. The fonts start anew, so the letters of a window are drawn again.
void ReloadForNewColor(benchmark::State& state)
{
    const auto style = MakeSkin(static_cast<double>(state.range(0)) / 100);
    style->Load(nullptr);
    for (auto _ : state) {
        ++style->GetMainColors()[1].red;
        style->StoreMainColors();
        style->Load(nullptr);
        for (const NyStdFont font : {NyStdFont::Normal, NyStdFont::Bold, NyStdFont::Small, NyStdFont::Large2})
            style->GetFont(font).GetTextWidth(
                "Five Quick Dancing Zebras jump Lightly over Wax: -1234567890 dB");
    }
}

} // namespace

BENCHMARK(DecodeMembers)->Unit(benchmark::kMillisecond);
BENCHMARK(FirstLoad)->Unit(benchmark::kMillisecond);
BENCHMARK(ReloadForNewColor)->ArgName("zoom")->Arg(100)->Arg(200)->Unit(benchmark::kMillisecond);
