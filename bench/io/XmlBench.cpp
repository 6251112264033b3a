#include "core/NyRandom.h"
#include "io/NyMemoryStream.h"
#include "io/NyXmlItem.h"

#include <benchmark/benchmark.h>
#include <pugixml.hpp>

#include <sstream>

// A settings document of 5 MB, loaded and saved beside pugixml.

namespace {

void FillSettings(NyXmlItem& root)
{
    NyRandom.Restart(1);
    const auto drawUnit = [] { return NyRandom.Next() / 4294967296.0; };
    for (int preset = 0; preset < 1000; ++preset) {
        NyXmlItem& item = root.AddSubItem("preset");
        item.SetAttribute("name", FormatText("Preset & sound {0}", preset));
        for (int i = 0; i < 40; ++i) {
            NyXmlItem& parameter = item.AddSubItem("parameter");
            parameter.SetAttribute("id", FormatText("Param{0}", i));
            parameter.SetAttribute("value", drawUnit());
            parameter.SetAttribute("enabled", i % 2);
            parameter.SetAttribute("curve", "linear");
            parameter.SetAttribute("description", "What this parameter does, in a few words");
        }
    }
}

const std::string& Document(NyXmlLayout layout)
{
    static const auto write = [](NyXmlLayout form) {
        NyXmlItem root("settings");
        FillSettings(root);
        NyMemoryStream stream;
        root.WriteDocument(stream, form);
        const auto content = stream.GetContent();
        return std::string(content.begin(), content.end());
    };
    static const std::string indented = write(NyXmlLayout::Indented);
    static const std::string compact = write(NyXmlLayout::Compact);
    return layout == NyXmlLayout::Indented ? indented : compact;
}

void Load(benchmark::State& state, NyXmlLayout layout)
{
    const std::string& document = Document(layout);
    for (auto _ : state) {
        NyMemoryStream stream;
        stream.AttachConstant(document.data(), document.size());
        NyXmlItem root;
        root.Load(stream);
        benchmark::DoNotOptimize(root);
    }
    state.SetBytesProcessed(state.iterations() * static_cast<int64_t>(document.size()));
}

void LoadPugixml(benchmark::State& state, NyXmlLayout layout)
{
    const std::string& document = Document(layout);
    for (auto _ : state) {
        pugi::xml_document root;
        root.load_buffer(document.data(), document.size());
        benchmark::DoNotOptimize(root);
    }
    state.SetBytesProcessed(state.iterations() * static_cast<int64_t>(document.size()));
}

void Save(benchmark::State& state, NyXmlLayout layout)
{
    NyXmlItem root("settings");
    FillSettings(root);
    std::int64_t size = 0;
    for (auto _ : state) {
        NyMemoryStream stream;
        root.WriteDocument(stream, layout);
        size = stream.GetSize();
    }
    state.SetBytesProcessed(state.iterations() * size);
}

void SavePugixml(benchmark::State& state, NyXmlLayout layout)
{
    struct Writer : pugi::xml_writer {
        void write(const void* data, std::size_t size) override { stream.Write(data, size); }
        NyMemoryStream stream;
    };
    const std::string& document = Document(layout);
    pugi::xml_document root;
    root.load_buffer(document.data(), document.size());
    std::int64_t size = 0;
    for (auto _ : state) {
        Writer writer;
        root.save(writer, "\t", layout == NyXmlLayout::Indented ? pugi::format_indent : pugi::format_raw);
        size = writer.stream.GetSize();
    }
    state.SetBytesProcessed(state.iterations() * size);
}

} // namespace

BENCHMARK_CAPTURE(Load, Indented, NyXmlLayout::Indented)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LoadPugixml, Indented, NyXmlLayout::Indented)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Load, Compact, NyXmlLayout::Compact)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LoadPugixml, Compact, NyXmlLayout::Compact)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Save, Indented, NyXmlLayout::Indented)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SavePugixml, Indented, NyXmlLayout::Indented)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Save, Compact, NyXmlLayout::Compact)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(SavePugixml, Compact, NyXmlLayout::Compact)->Unit(benchmark::kMillisecond);
