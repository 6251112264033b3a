/*
 * Times loading and saving of XML with NyXmlItem and pugixml on the same documents. Settings
 * builds a tree of 1,000 presets with one of the Fill functions and keeps it together with its
 * written text; loading starts from the text, saving from a tree. All this is done before the
 * timed loop. Two more benchmarks compress a single preset, once through NyXmlItem and once with
 * zlib on text that is already written.
 */
#include "core/NyRandom.h"
#include "io/NyMemoryStream.h"
#include "io/NyXmlItem.h"

#include <benchmark/benchmark.h>
#include <malloc.h>
#include <pugixml.hpp>
#include <zlib.h>

#include <algorithm>
#include <vector>

// Documents of 5 MB, loaded and saved beside pugixml: the parameters of many presets, and presets in their
// compressed form, which is one long text for each.

namespace {

// Freed memory stays with the process, so that nobody is measured by the pages that the system hands out.
const bool keepsMemory = mallopt(M_TRIM_THRESHOLD, 1 << 30) && mallopt(M_MMAP_THRESHOLD, 32 << 20);

double DrawUnit()
{
    // The divisor is two to the 32nd power, so a 32-bit draw becomes a number from 0 up to, but
    // not including, 1. A draw of 2147483648 gives 0.5.
    return NyRandom.Next() / 4294967296.0;
}

void FillParameters(NyXmlItem& preset)
{
    // With 40 parameters in each of 1,000 presets, the document has 41,001 elements, the root
    // included.
    for (int i = 0; i < 40; ++i) {
        NyXmlItem& parameter = preset.AddSubItem("parameter");
        parameter.SetAttribute("id", FormatText("Param{0}", i));
        parameter.SetAttribute("value", DrawUnit());
        parameter.SetAttribute("enabled", i % 2);
        parameter.SetAttribute("curve", "linear");
        parameter.SetAttribute("description", "What this parameter does, in a few words");
    }
}

void FillPayload(NyXmlItem& preset)
{
    // 640 numbers of 4 bytes are 2,560 bytes for each preset, and the length passed below relies
    // on that size of unsigned.
    std::vector<unsigned> bytes(640);
    std::ranges::generate(bytes, [] { return NyRandom.Next(); });
    preset.SetBinaryContent(bytes.data(), 4 * bytes.size(), NyPayload::Plain);
}

using Fill = void (*)(NyXmlItem& preset);

// Holds the tree and its text, so that each benchmark can take the side it needs.
struct Settings {
    Settings(Fill fill, NyXmlLayout layout)
    {
        // The generator is shared by the whole program. Starting it afresh with a fixed seed gives
        // every benchmark the same values, in whatever order they run.
        NyRandom.Restart(1);
        for (int i = 0; i < 1000; ++i) {
            NyXmlItem& preset = root.AddSubItem("preset");
            // The ampersand has to be escaped in XML, so every name takes the writer and the
            // reader through that case.
            preset.SetAttribute("name", FormatText("Preset & sound {0}", i));
            fill(preset);
        }
        NyMemoryStream stream;
        root.WriteDocument(stream, layout);
        // Reading goes on from the current position, so the stream returns to the start after the
        // writing.
        stream.Seek(0);
        document = stream.ReadAll();
    }

    NyXmlItem root{"settings"};
    std::string document;
};

void CountBytes(benchmark::State& state, std::size_t documentSize)
{
    // The library divides this total by the time, which gives a rate in bytes per second.
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(documentSize));
}

void Load(benchmark::State& state, Fill fill, NyXmlLayout layout)
{
    // Only the text is kept. The tree it was written from is gone before the timing begins.
    const std::string document = Settings(fill, layout).document;
    for (auto _ : state) {
        NyMemoryStream stream;
        stream.AttachConstant(document.data(), document.size());
        // A new tree in each round means that building and freeing its items are both in the time.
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
        // pugixml parses in a copy that it makes itself, so the document stays unchanged for the
        // next round and the copying counts.
        root.load_buffer(document.data(), document.size());
        benchmark::DoNotOptimize(root);
    }
    CountBytes(state, document.size());
}

void Save(benchmark::State& state, Fill fill, NyXmlLayout layout)
{
    const Settings settings(fill, layout);
    for (auto _ : state) {
        NyMemoryStream stream;
        settings.root.WriteDocument(stream, layout);
    }
    CountBytes(state, settings.document.size());
}

void SavePugixml(benchmark::State& state, Fill fill, NyXmlLayout layout)
{
    // pugixml hands over its output in pieces. They go into the same kind of stream that Save
    // uses, so both savers pay for the same target.
    struct Writer : pugi::xml_writer {
        void write(const void* data, std::size_t size) override { stream.Write(data, size); }
        NyMemoryStream stream;
    };
    const std::string document = Settings(fill, layout).document;
    pugi::xml_document root;
    root.load_buffer(document.data(), document.size());
    for (auto _ : state) {
        Writer writer;
        // The tab is used only with format_indent; format_raw writes neither indents nor line
        // breaks.
        root.save(writer, "\t", layout == NyXmlLayout::Indented ? pugi::format_indent : pugi::format_raw);
    }
    CountBytes(state, document.size());
}

// The state of one plug-in, as a host asks for it, beside zlib alone.

void SaveCompressed(benchmark::State& state)
{
    const Settings settings(FillParameters, NyXmlLayout::Compact);
    const NyXmlItem& preset = *settings.root.children[0];
    for (auto _ : state) {
        NyMemoryStream stream;
        preset.SaveCompressed(stream);
    }
}

void CompressWithZLib(benchmark::State& state)
{
    const Settings settings(FillParameters, NyXmlLayout::Compact);
    NyMemoryStream document;
    settings.root.children[0]->WriteDocument(document, NyXmlLayout::Compact);
    const auto content = document.GetContent();
    // compressBound gives the largest size that the result can have, so the buffer suffices for
    // any content.
    std::vector<Bytef> compressed(compressBound(content.size()));
    for (auto _ : state) {
        // compress2 reads the room from size and then stores the compressed length in it, so it
        // must be set again in each round.
        uLongf size = compressed.size();
        compress2(compressed.data(), &size, content.data(), content.size(), 9);
    }
}

} // namespace

BENCHMARK(SaveCompressed)->Unit(benchmark::kMicrosecond);
BENCHMARK(CompressWithZLib)->Unit(benchmark::kMicrosecond);

// The name becomes part of the benchmark's name, as in Load/Parameters, and one use registers all
// four benchmarks for the same document.
#define BENCHMARK_BESIDE_PUGIXML(name, fill, layout)                                                         \
    BENCHMARK_CAPTURE(Load, name, fill, layout)->Unit(benchmark::kMillisecond);                              \
    BENCHMARK_CAPTURE(LoadPugixml, name, fill, layout)->Unit(benchmark::kMillisecond);                       \
    BENCHMARK_CAPTURE(Save, name, fill, layout)->Unit(benchmark::kMillisecond);                              \
    BENCHMARK_CAPTURE(SavePugixml, name, fill, layout)->Unit(benchmark::kMillisecond)

BENCHMARK_BESIDE_PUGIXML(Parameters, FillParameters, NyXmlLayout::Compact);
BENCHMARK_BESIDE_PUGIXML(IndentedParameters, FillParameters, NyXmlLayout::Indented);
BENCHMARK_BESIDE_PUGIXML(CompressedPresets, FillPayload, NyXmlLayout::Indented);
