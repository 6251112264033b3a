/*
 * Measures NyXmlItem against pugixml in both directions, on documents of 1,400 presets that are
 * built before the clock starts. The document depends on two choices, a Fill function for the
 * content of a preset and a layout for the writing. Loading parses the finished text into a new
 * tree each round; saving writes a tree that stays the same into a new stream. The last two
 * benchmarks work on the first preset alone and set its compressed saving beside a bare zlib call.
 */
#include "core/NyRandom.h"
#include "io/streams/NyMemoryStream.h"
#include "io/xml/NyXmlItem.h"

#include <benchmark/benchmark.h>
#include <malloc.h>
#include <pugixml.hpp>
#include <zlib.h>

#include <algorithm>
#include <vector>

// Documents of 5 MB, loaded and saved beside pugixml: the settings of many presets, and presets in their
// compressed form, which is one long text for each.

namespace {

// Freed memory stays with the process, so that nobody is measured by the pages that the system hands out.
const bool keepsMemory = mallopt(M_TRIM_THRESHOLD, 1 << 30) && mallopt(M_MMAP_THRESHOLD, 32 << 20);

double DrawUnit()
{
    // Scales a 32-bit draw by two to the 32nd power, so the result reaches 0 but stays below 1: a
    // draw of 1073741824 becomes 0.25.
    return NyRandom.Next() / 4294967296.0;
}

// As the plug-in stores itself: eight slots with the values of the effect.
void FillSlots(NyXmlItem& preset)
{
    // Each slot has 15 attributes and two empty items. With the 8 slots, their 16 items and the
    // preset itself, a preset comes to 25 elements, and the whole document to 35,001.
    for (int slot = 0; slot < 8; ++slot) {
        NyXmlItem& settings = preset.AddSubItem(FormatText("Preset{0}", slot));
        for (const char* parameter :
            {"Average", "Decay", "Deharmonize", "Gain", "Resolution", "Slope", "Smoothness"})
            settings.SetAttribute(FormatText("parameter{0}", parameter), DrawUnit());
        // These alternate between 0 and 1 from slot to slot, while the values above are drawn at
        // random.
        for (const char* choice :
            {"CurrentPresetIndex", "LoudnessMode", "Mode", "Normalize", "ShowArea", "ThickLine"})
            settings.SetAttribute(NyString::FromConstant(choice), slot % 2);
        settings.SetAttribute("NameOverride", "Lead vocal");
        settings.SetAttribute("EnableDefaults", "111111111111111111111111111111111111111111");
        settings.AddSubItem("Controllers");
        settings.AddSubItem("NoteControllers");
    }
}

void FillPayload(NyXmlItem& preset)
{
    // Random bytes leave a compressor nothing to gain. Each preset gets 640 numbers of 4 bytes, so
    // 2,560 bytes.
    std::vector<unsigned> bytes(640);
    std::ranges::generate(bytes, [] { return NyRandom.Next(); });
    preset.SetBinaryContent(bytes.data(), 4 * bytes.size(), NyPayload::Plain);
}

using Fill = void (*)(NyXmlItem& preset);

// The constructor fills the tree first and then writes it, so document is the text of root in the
// given layout.
struct Settings {
    Settings(Fill fill, NyXmlLayout layout)
    {
        // Must come before the first fill, as the fills draw from this shared generator. The fixed
        // seed lets NyXmlItem and pugixml work on equal documents.
        NyRandom.Restart(1);
        for (int i = 0; i < 1400; ++i) {
            NyXmlItem& preset = root.AddSubItem("preset");
            // The & must be written as an entity and turned back on loading, which brings escaping
            // into every preset.
            preset.SetAttribute("name", FormatText("Preset & sound {0}", i));
            fill(preset);
        }
        NyMemoryStream stream;
        root.WriteDocument(stream, layout);
        // Without the return to the start, ReadAll would begin where the writing ended.
        stream.Seek(0);
        document = stream.ReadAll();
    }

    NyXmlItem root{"settings"};
    std::string document;
};

void CountBytes(benchmark::State& state, std::size_t documentSize)
{
    // Needs the final number of iterations, so it is called after the loop.
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(documentSize));
}

void Load(benchmark::State& state, Fill fill, NyXmlLayout layout)
{
    // The temporary Settings ends with this statement; its text lives on for the loop, its tree
    // does not.
    const std::string document = Settings(fill, layout).document;
    for (auto _ : state) {
        NyMemoryStream stream;
        stream.AttachConstant(document.data(), document.size());
        NyXmlItem root;
        root.Load(stream);
        benchmark::DoNotOptimize(root);
    }
    CountBytes(state, document.size());
}

void LoadPugixml(benchmark::State& state, Fill fill, NyXmlLayout layout)
{
    const std::string document = Settings(fill, layout).document;
    for (auto _ : state) {
        pugi::xml_document root;
        // load_buffer leaves the given characters alone and parses a copy of its own, so each
        // round finds the same text, and the copy is part of the time.
        root.load_buffer(document.data(), document.size());
        benchmark::DoNotOptimize(root);
    }
    CountBytes(state, document.size());
}

void Save(benchmark::State& state, Fill fill, NyXmlLayout layout)
{
    const Settings settings(fill, layout);
    for (auto _ : state) {
        // The stream starts empty in each round, so the growing of its memory is timed too.
        NyMemoryStream stream;
        settings.root.WriteDocument(stream, layout);
    }
    CountBytes(state, settings.document.size());
}

void SavePugixml(benchmark::State& state, Fill fill, NyXmlLayout layout)
{
    // The adapter through which pugixml writes. It collects the pieces in a NyMemoryStream, as
    // Save does, so that the target makes no difference.
    struct Writer : pugi::xml_writer {
        void write(const void* data, std::size_t size) override { stream.Write(data, size); }
        NyMemoryStream stream;
    };
    const std::string document = Settings(fill, layout).document;
    pugi::xml_document root;
    root.load_buffer(document.data(), document.size());
    for (auto _ : state) {
        Writer writer;
        // The layout is translated to pugixml's flags, and the tab matters only for the indented
        // one.
        root.save(writer, "\t", layout == NyXmlLayout::Indented ? pugi::format_indent : pugi::format_raw);
    }
    CountBytes(state, document.size());
}

// The state of one plug-in, as a host asks for it, beside zlib alone.

void SaveCompressed(benchmark::State& state)
{
    const Settings settings(FillSlots, NyXmlLayout::Compact);
    // Refers into the tree of settings, which therefore has to live until the loop is over.
    const NyXmlItem& preset = *settings.root.children[0];
    for (auto _ : state) {
        NyMemoryStream stream;
        preset.SaveCompressed(stream);
    }
}

void CompressWithZLib(benchmark::State& state)
{
    const Settings settings(FillSlots, NyXmlLayout::Compact);
    NyMemoryStream document;
    // The writing is done once, ahead of the loop, so the zlib figure covers compression only,
    // whereas SaveCompressed starts from the tree.
    settings.root.children[0]->WriteDocument(document, NyXmlLayout::Compact);
    const auto content = document.GetContent();
    std::vector<Bytef> compressed(compressBound(content.size()));
    for (auto _ : state) {
        // Room on the way in, compressed length on the way out. A size kept from the round before
        // would tell zlib that the buffer is smaller than it is.
        uLongf size = compressed.size();
        // Level 9 is zlib's strongest and slowest compression.
        compress2(compressed.data(), &size, content.data(), content.size(), 9);
    }
}

} // namespace

BENCHMARK(SaveCompressed)->Unit(benchmark::kMicrosecond);
BENCHMARK(CompressWithZLib)->Unit(benchmark::kMicrosecond);

// Each use registers loading and saving for both libraries with equal arguments, so the four
// results belong to one document. The semicolon comes from the use.
#define BENCHMARK_BESIDE_PUGIXML(name, fill, layout)                                                         \
    BENCHMARK_CAPTURE(Load, name, fill, layout)->Unit(benchmark::kMillisecond);                              \
    BENCHMARK_CAPTURE(LoadPugixml, name, fill, layout)->Unit(benchmark::kMillisecond);                       \
    BENCHMARK_CAPTURE(Save, name, fill, layout)->Unit(benchmark::kMillisecond);                              \
    BENCHMARK_CAPTURE(SavePugixml, name, fill, layout)->Unit(benchmark::kMillisecond)

BENCHMARK_BESIDE_PUGIXML(Settings, FillSlots, NyXmlLayout::Compact);
BENCHMARK_BESIDE_PUGIXML(IndentedSettings, FillSlots, NyXmlLayout::Indented);
BENCHMARK_BESIDE_PUGIXML(CompressedPresets, FillPayload, NyXmlLayout::Indented);
